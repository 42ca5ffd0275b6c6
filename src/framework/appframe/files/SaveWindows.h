#pragma once

#include "framework/appframe/threads/ThreadedActivityWindow.h"

class GenericAppComponent;

/** For the log, when a save breaks off without memory. */
constexpr auto nothingSaved = "Nothing was saved";

/** Whoever presses Ctrl+S goes on working: clicks a sheet, say, and then changes it. A save that ended between the two
    would have swallowed the first one only. Most take less than this, also to a slow disk. */
constexpr int shortSaveMs = 1000;

/** Writes the prepared project into a file behind the busy overlay. */
class SaveProjectActivityWindow : public ThreadedActivityWindow
{
public:
    SaveProjectActivityWindow (GenericAppComponent&, const File&);
    ~SaveProjectActivityWindow() override;

    bool succeeded = false;

private:
    void run() override;

    GenericAppComponent& owner;
    const File file;
};

/** Writes the prepared preset into a file behind the busy overlay. */
class SavePresetActivityWindow : public ThreadedActivityWindow
{
public:
    SavePresetActivityWindow (GenericAppComponent&, const String& path, bool flag);
    ~SavePresetActivityWindow() override;

    bool succeeded = false;

private:
    void run() override;

    GenericAppComponent& owner;
    const String path;
    const bool flag;
};
