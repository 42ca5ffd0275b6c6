#include "framework/services/MakerPrograms.h"

#include "framework/core/ReplaceFile.h"
#include "framework/image/ImageEncoder.h"
#include "framework/platform/StartProgram.h"

#include <iostream>

Array<File> findMakerPrograms (const String& folderPath)
{
    if (! File::isAbsolutePath (folderPath))
        return {};

    const auto self = File::getSpecialLocation (File::currentExecutableFile);
    auto programs = File (folderPath).findChildFiles (File::findFiles | File::ignoreHiddenFiles, false);
    programs.removeIf ([&] (const File& file) { return file.getLinkedTarget() == self || ! isProgram (file); });
    programs.sort();
    return programs;
}

File writePictureToHandOver (const Image& picture, const File& folder, const String& pictureName)
{
    const auto stem = File::addTrailingSeparator (folder.getFullPathName()) + pictureName;
    File file (stem + ".png");

    for (int n = 1; file.exists(); ++n)
        file = File (stem + "(" + String (n) + ").png");

    const bool written =
        folder.createDirectory() && replaceFile (file, [&] (OutputStream& out) { return encodePng (picture, out); });
    return written ? file : File();
}

bool launchProgram (const File& picture, const File& program)
{
    const bool started = startProgram ({ program.getFullPathName(), picture.getFullPathName() });
    std::cout << (started ? "Yohoo!" : "The process could not be started...") << std::endl;
    return started;
}
