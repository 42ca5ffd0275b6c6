#include "engine/design/ShapeCatalogue.h"
#include "framework/image/BinaryPack.h"

namespace
{
bool holdsOtherContent (const String& group)
{
    static const StringArray others {
        "EffectPresets", "Generic_Shared_Content", "ScrapbookPapers", "WoodTextures",
        "Shapes",        "Reflection_Maps",        "Canvas",          "Paper_Texture_Maps"
    };

    return group.isEmpty() || group.startsWithChar ('.') || group.startsWith ("EffectPresets/")
           || group.startsWithIgnoreCase ("Thumbnail_") || group.endsWithIgnoreCase ("_Preview")
           || others.contains (group);
}

bool holdsPresets (const String& group)
{
    for (const auto& name : getBinaryPackEntryNames (group, true))
        if (name.endsWithIgnoreCase (".pre") || name.endsWithIgnoreCase (".prel"))
            return true;

    return false;
}

/** "WildAnimals" reads "Wild Animals", "SVGIcons" reads "SVG Icons". */
String getDisplayName (const String& group)
{
    String name;

    for (int i = 0; i < group.length(); ++i)
    {
        const auto c = group[i];
        const bool startsWord =
            i > 0 && CharacterFunctions::isUpperCase (c)
            && (CharacterFunctions::isLowerCase (group[i - 1])
                || (CharacterFunctions::isUpperCase (group[i - 1]) && CharacterFunctions::isLowerCase (group[i + 1])));

        if (startsWord)
            name << ' ';

        name << String::charToString (c == '_' || c == '-' ? ' ' : c);
    }

    return name.trim();
}

std::vector<ShapeCategory> collectShapeGroups()
{
    auto groups = getBinaryPackGroupNames();

    for (int i = groups.size(); --i >= 0;)
        if (holdsPresets (groups[i]))
            groups.remove (i);

    return listShapeCategories (groups);
}
} // namespace

const std::vector<ShapeCategory>& getShapeCategories()
{
    static const auto categories = collectShapeGroups();
    return categories;
}

std::vector<ShapeCategory> listShapeCategories (const StringArray& groupNames)
{
    auto names = groupNames;
    names.removeDuplicates (false);
    std::vector<ShapeCategory> categories;

    for (const auto& name : names)
        if (! holdsOtherContent (name))
            categories.push_back ({ getDisplayName (name), name });

    std::sort (categories.begin(), categories.end(),
               [] (const ShapeCategory& a, const ShapeCategory& b)
               {
                   const bool aIsFirst = a.groupName == "Essentials", bIsFirst = b.groupName == "Essentials";

                   if (aIsFirst || bIsFirst)
                       return aIsFirst && ! bIsFirst;

                   const auto order = a.displayName.compareIgnoreCase (b.displayName);
                   return order != 0 ? order < 0 : a.groupName < b.groupName;
               });

    return categories;
}
