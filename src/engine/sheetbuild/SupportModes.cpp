#include "engine/sheetbuild/SupportModes.h"

String getSupportPatternLabel (int pattern)
{
    switch (pattern)
    {
        case SupportPattern::oneHorizontal: return "Automatic - 1 horizontal";
        case SupportPattern::twoHorizontal: return "Automatic - 2 horizontal";
        case SupportPattern::fourSides: return "Automatic - 4 sides";
        case SupportPattern::oneVertical: return "Automatic - 1 vertical";
        case SupportPattern::twoVertical: return "Automatic - 2 vertical";
        case SupportPattern::eachOneHorizontal: return "Each piece - 1 horizontal";
        case SupportPattern::eachTwoHorizontal: return "Each piece - 2 horizontal";
        case SupportPattern::eachOneVertical: return "Each piece - 1 vertical";
        case SupportPattern::eachTwoVertical: return "Each piece - 2 vertical";
        case SupportPattern::eachBothWays: return "Each piece - 1 horizontal + 1 vertical";
        case SupportPattern::stronger: return "Automatic - Stronger";
        case SupportPattern::strong: return "Automatic - Strong";
        case SupportPattern::smart: return "Automatic - Smart";
        default: return "Automatic - shortest";
    }
}

int getModeOfPattern (int pattern)
{
    return pattern == SupportPattern::shortest ? shortestBridgesMode : pattern + drawnBridgesMode;
}

std::optional<int> getPatternOfMode (int mode)
{
    const auto pattern = mode == shortestBridgesMode ? (int) SupportPattern::shortest : mode - drawnBridgesMode;
    return mode != drawnBridgesMode && SupportPattern::isKnown (pattern) ? std::optional (pattern) : std::nullopt;
}

const std::vector<SupportModeChoice>& supportModeChoices()
{
    const auto choiceOf = [] (int pattern) {
        return SupportModeChoice { getModeOfPattern (pattern), getSupportPatternLabel (pattern) };
    };

    static const std::vector<SupportModeChoice> choices { choiceOf (SupportPattern::smart),
                                                          choiceOf (SupportPattern::strong),
                                                          choiceOf (SupportPattern::stronger),
                                                          { 0, {} },
                                                          { drawnBridgesMode, "Manual supports" } };
    return choices;
}
