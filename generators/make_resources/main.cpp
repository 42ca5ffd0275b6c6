#include "AppIcon.h"
#include "AssemblyJig.h"
#include "InterfacePictures.h"
#include "ItemPictures.h"

#include <thread>

// make_resources TABLE FOLDER writes resources.bin, all data one after the other, and index.inc, a line for each:
// list (interface, item or large), name, offset, length.

static MemoryBlock encoded (const Image& image, bool jpeg)
{
    MemoryOutputStream out;

    if (jpeg)
        JPEGImageFormat().writeImageToStream (image, out);
    else
        PNGImageFormat().writeImageToStream (image, out);

    return out.getMemoryBlock();
}

int main (int argc, char** argv)
{
    if (argc != 3)
    {
        std::cerr << "usage: make_resources TABLE FOLDER" << std::endl;
        return 1;
    }

    ScopedJuceInitialiser_GUI toolkit;
    const auto current = File::getCurrentWorkingDirectory();
    const auto rows = readPictureRows (current.getChildFile (String::fromUTF8 (argv[1])));
    const auto folder = current.getChildFile (String::fromUTF8 (argv[2]));

    FileOutputStream data (folder.getChildFile ("resources.bin"));
    data.setPosition (0);
    data.truncate();
    String index;

    const auto add = [&] (const String& list, const String& name, const MemoryBlock& block)
    {
        index << "{ ResourceList::" << list << ", \"" << name << "\", " << data.getPosition() << ", "
              << (int64) block.getSize() << " },\n";
        data << block;
    };

    // Fonts are not safe to use from several threads at once, compressing is, and takes the time.
    std::vector<Image> pictures;
    std::vector<MemoryBlock> blocks (rows.size());
    std::vector<std::thread> threads;
    std::atomic<size_t> next { 0 };

    for (auto& row : rows)
        pictures.push_back (drawInterfacePicture (row));

    for (int i = 0; i < 4; ++i)
        threads.emplace_back (
            [&]
            {
                for (auto n = next++; n < rows.size(); n = next++)
                    blocks[n] = encoded (pictures[n], rows[n].jpeg);
            });

    for (auto& thread : threads)
        thread.join();

    for (size_t i = 0; i < rows.size(); ++i)
        add ("interface", rows[i].name, blocks[i]);

    for (auto& [name, picture] : drawItemPictures())
        add ("item", name, encoded (picture, false));

    add ("large", "icon_png", encoded (drawAppIcon (1024), false));
    add ("large", "Assembly_Jig_3D_Print_stl", makeAssemblyJig());

    data.flush();

    if (data.getStatus().wasOk() && folder.getChildFile ("index.inc").replaceWithText (index))
        return 0;

    std::cerr << "make_resources: cannot write to " << folder.getFullPathName() << std::endl;
    return 1;
}
