#include "engine/sheetbuild/SupportModes.h"

String getSupportPatternLabel (int pattern)
{
    switch (pattern)
    {
        case 1: return "Automatic - 1 horizontal";
        case 2: return "Automatic - 2 horizontal";
        case 3: return "Automatic - 4 sides";
        case 4: return "Automatic - 1 vertical";
        case 5: return "Automatic - 2 vertical";
        case 10: return "Each piece - 1 horizontal";
        case 11: return "Each piece - 2 horizontal";
        case 12: return "Each piece - 1 vertical";
        case 13: return "Each piece - 2 vertical";
        case 14: return "Each piece - 1 horizontal + 1 vertical";
        case 20: return "Automatic - Stronger";
        case 21: return "Automatic - Strong";
        case 22: return "Automatic - Smart";
        default: return "Automatic - shortest";
    }
}

const std::vector<SupportModeChoice>& supportModeChoices()
{
    static const std::vector<SupportModeChoice> choices { { 24, getSupportPatternLabel (22) },
                                                          { 23, getSupportPatternLabel (21) },
                                                          { 22, getSupportPatternLabel (20) },
                                                          { 0, {} },
                                                          { 2, "Manual supports" } };
    return choices;
}
