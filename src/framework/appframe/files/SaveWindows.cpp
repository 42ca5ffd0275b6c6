#include "framework/appframe/files/SaveWindows.h"

#include "framework/appframe/GenericAppComponent.h"
#include "framework/core/Attempt.h"

SaveProjectActivityWindow::SaveProjectActivityWindow (GenericAppComponent& app, const File& target)
    : ThreadedActivityWindow ("Saving Project...")
    , owner (app)
    , file (target)
{
}

SaveProjectActivityWindow::~SaveProjectActivityWindow() { endThread(); }

void SaveProjectActivityWindow::run()
{
    attempt (nothingSaved, [this] { succeeded = owner.saveProject (file); });
}

SavePresetActivityWindow::SavePresetActivityWindow (GenericAppComponent& app, const String& target, bool flagToPass)
    : ThreadedActivityWindow ("Saving Preset...")
    , owner (app)
    , path (target)
    , flag (flagToPass)
{
}

SavePresetActivityWindow::~SavePresetActivityWindow() { endThread(); }

void SavePresetActivityWindow::run()
{
    attempt (nothingSaved, [this] { succeeded = owner.writePresetFile (path, flag); });
}
