#pragma once

#include "framework/core/toolkit.h"

/** A text property that takes a file dropped on it: its text becomes the file's path as seen from a folder, ready to be
    edited. */
class FilePropertyComponent : public TextPropertyComponent, public FileDragAndDropTarget
{
public:
    FilePropertyComponent (const Value& value, const String& name, const File& baseFolder)
        : TextPropertyComponent (value, name, 4096, false)
        , folder (baseFolder)
    {
        setInterestedInFileDrag (false); // else the text inside takes the drop
    }

    bool isInterestedInFileDrag (const StringArray&) override { return true; }

    void filesDropped (const StringArray& files, int, int) override
    {
        setText (File (files[0]).getRelativePathFrom (folder));

        if (auto* label = dynamic_cast<Label*> (getChildComponent (0)))
            label->showEditor();
    }

private:
    const File folder;
};
