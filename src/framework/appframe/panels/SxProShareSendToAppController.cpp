#include "framework/appframe/panels/SxProShareSendToAppController.h"

#include "framework/appframe/GenericAppComponent.h"
#include "framework/appframe/threads/ThreadedActivityWindow.h"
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
    , programs (std::async (std::launch::async, findMakerPrograms, getServiceSetting ("makerProgramsFolder")))
{
}

Array<File> SxProShareSendToAppController::getPrograms() const
{
    return programs.wait_for (std::chrono::seconds (0)) == std::future_status::ready ? programs.get() : Array<File>();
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
