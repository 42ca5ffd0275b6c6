#include "framework/appframe/panels/SxProShareSendToAppController.h"

#include "framework/appframe/GenericAppComponent.h"
#include "framework/appframe/threads/ThreadedActivityWindow.h"
#include "framework/image/ImageDecoder.h"
#include "framework/platform/ProgramIcon.h"
#include "framework/services/MakerPrograms.h"
#include "framework/services/MakerWeb.h"

namespace
{
/** Writes the picture and starts the program behind the busy overlay. */
class SaveFileActivityWindow : public ThreadedActivityWindow
{
public:
    SaveFileActivityWindow (const SxImageRgbaBytes& result, const String& name, const File& programToStart)
        : ThreadedActivityWindow ("Saving...")
        , picture (result)
        , pictureName (name)
        , program (programToStart)
    {
    }

    ~SaveFileActivityWindow() override { endThread(); }

private:
    void run() override
    {
        Image image;
        picture.toJuceImage (image);
        const auto folder = File::getSpecialLocation (File::userPicturesDirectory).getChildFile ("Tamsonic");

        if (const auto file = writePictureToHandOver (image, folder, pictureName); file != File())
            launchProgram (file, program);
    }

    const SxImageRgbaBytes& picture;
    const String pictureName;
    const File program;
};
} // namespace

SxProShareSendToAppController::SxProShareSendToAppController (GenericAppComponent& mainComponent)
    : owner (mainComponent)
    , scan (std::async (std::launch::async | std::launch::deferred, // where the system has no thread left
                        scanPrograms, getServiceSetting ("makerProgramsFolder")))
{
}

SxProShareSendToAppController::Found SxProShareSendToAppController::scanPrograms (const String& folderPath)
{
    Found found { findMakerPrograms (folderPath), {} };

    for (auto& program : found.programs)
        found.programIcons.add (decodeImage (findProgramIconFile (program)));

    return found;
}

SxProShareSendToAppController::Found SxProShareSendToAppController::getFound() const
{
    return scan.wait_for (std::chrono::seconds (0)) == std::future_status::ready ? scan.get() : Found();
}

Array<File> SxProShareSendToAppController::getPrograms() const { return getFound().programs; }

Image SxProShareSendToAppController::getProgramIcon (const String& path) const
{
    const auto found = getFound();
    return found.programIcons[found.programs.indexOf (File (path))];
}

void SxProShareSendToAppController::sendToProgram (int targetId)
{
    if (const auto program = getPrograms()[targetId - firstTargetId]; program != File())
        saveAndSend (owner.getCurrentPictureFile().getFileNameWithoutExtension(), program);
}

void SxProShareSendToAppController::saveAndSend (const String& pictureName, const File& program)
{
    if (const auto result = owner.renderHighResolution (true))
        SaveFileActivityWindow (*result, pictureName, program).runThread();
}
