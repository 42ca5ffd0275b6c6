#pragma once

#include "framework/presets/PresetImageList.h"

/** The list of a bar whose categories are folders: categoryName is a path below the presets' folder. In the folder
    "Projects" it shows saved projects, too, where the frame offers that. */
class PresetImageListCategory : public PresetImageList
{
public:
    static constexpr auto projectsFolderName = "Projects";

    using PresetImageList::PresetImageList;

    File getPresetFolder (const String& name) const override;
    Array<File> listPresetFiles (const String& name) const override;
};
