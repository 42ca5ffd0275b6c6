#include "framework/appframe/files/SaveWindows.h"

#include "framework/appframe/GenericAppComponent.h"

SaveProjectActivityWindow::SaveProjectActivityWindow (GenericAppComponent& app, const File& target)
    : ThreadedActivityWindow ("Saving Project...")
    , owner (app)
    , file (target)
{
}

SaveProjectActivityWindow::~SaveProjectActivityWindow() { endThread(); }

void SaveProjectActivityWindow::run() { succeeded = owner.saveProject (file); }

SavePresetActivityWindow::SavePresetActivityWindow (GenericAppComponent& app, const String& target, bool flagToPass)
    : ThreadedActivityWindow ("Saving Preset...")
    , owner (app)
    , path (target)
    , flag (flagToPass)
{
}

SavePresetActivityWindow::~SavePresetActivityWindow() { endThread(); }

void SavePresetActivityWindow::run() { succeeded = owner.writePresetFile (path, flag); }
