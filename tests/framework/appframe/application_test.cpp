#include "framework/core/toolkit.h"
#include "framework/image/SxImageRgbaBytes.h"

#include <cstdlib>
#include <gtest/gtest.h>

// Whole programs, started as the user starts them.

namespace
{
constexpr int patienceMs = 60000;

class Programs : public testing::Test
{
protected:
    Programs()
    {
        folder.createDirectory();
        log.create();
        setenv ("HOME", folder.getFullPathName().toRawUTF8(), 1);
        setenv ("XDG_RUNTIME_DIR", folder.getFullPathName().toRawUTF8(), 1);
        setenv ("FRAME_LOG", log.getFullPathName().toRawUTF8(), 1);
    }

    ~Programs() override
    {
        workingFolder.setAsCurrentWorkingDirectory();
        folder.deleteRecursively();
    }

    std::unique_ptr<ChildProcess> start (const StringArray& arguments) const
    {
        StringArray all { FRAME_APP };
        all.addArray (arguments);
        auto process = std::make_unique<ChildProcess>();
        EXPECT_TRUE (process->start (all, 0));
        return process;
    }

    StringArray waitForLines (int count) const
    {
        StringArray lines;

        for (int i = 0; i < patienceMs / 50 && lines.size() < count; ++i)
        {
            Thread::sleep (50);
            lines = StringArray::fromLines (log.loadFileAsString().trim());
            lines.removeEmptyStrings();
        }

        return lines;
    }

    const File workingFolder = File::getCurrentWorkingDirectory();
    const File folder = File::createTempFile ("programs");
    const File log = folder.getChildFile ("log");
};
}

TEST_F (Programs, oneInstanceGetsEveryFile)
{
    const auto project = folder.getChildFile ("a b.test");
    project.replaceWithText ("x");
    folder.setAsCurrentWorkingDirectory();

    for (int round = 0; round < 2; ++round)
    {
        log.replaceWithText ("");
        auto first = start ({});
        EXPECT_EQ (waitForLines (1), StringArray ("started"));

        auto second = start ({ "a b.test" });
        EXPECT_TRUE (second->waitForProcessToFinish (patienceMs));
        EXPECT_EQ (waitForLines (2), StringArray ("started", project.getFullPathName()));

        if (round == 0)
        {
            first->kill(); // the next start has to get over what is left behind
            first->waitForProcessToFinish (patienceMs);
        }
        else
        {
            start ({ folder.getChildFile ("quit.test").getFullPathName() })->waitForProcessToFinish (patienceMs);
            EXPECT_TRUE (first->waitForProcessToFinish (patienceMs));
        }
    }
}

TEST_F (Programs, processesOnePictureByItself)
{
    const auto input = folder.getChildFile ("my-room.jpg"), output = folder.getChildFile ("out.png");
    {
        FileOutputStream out (input);
        JPEGImageFormat().writeImageToStream (Image (Image::RGB, 90, 60, true), out);
    }

    auto process = start ({ "-r", input.getFullPathName() + "," + output.getFullPathName() });
    EXPECT_TRUE (process->waitForProcessToFinish (patienceMs));
    EXPECT_EQ (process->getExitCode(), 0u);
    EXPECT_EQ (PNGImageFormat().loadFrom (output).getBounds(), Rectangle<int> (0, 0, 90, 60));

    const auto spaced = folder.getChildFile ("a, b.jpg"), spacedOutput = folder.getChildFile ("o 3.png");
    input.copyFileTo (spaced);
    process = start ({ "-r", spaced.getFullPathName() + ",", spacedOutput.getFullPathName() });
    EXPECT_TRUE (process->waitForProcessToFinish (patienceMs));
    EXPECT_TRUE (spacedOutput.existsAsFile());
    EXPECT_FALSE (folder.getChildFile (".config/Frame Test/origBeforeEdit.tmp").exists());

    process = start ({ "-r", input.getFullPathName() + "," + folder.getChildFile ("no/out.png").getFullPathName() });
    EXPECT_TRUE (process->waitForProcessToFinish (patienceMs));
    EXPECT_EQ (process->getExitCode(), 1u);
    EXPECT_EQ (log.getSize(), 0);
}

TEST_F (Programs, answersAHostInItsOwnLayout)
{
    struct Layout
    {
        int mode, planes, bytesPerPixel;
    };

    const auto file = [&] (const char* name) { return folder.getChildFile (name); };
    folder.getChildFile (".config/Frame Test").createDirectory();
    folder.getChildFile (".config/Frame Test/Frame Test.settings")
        .replaceWithText ("<?xml version=\"1.0\"?><PROPERTIES><VALUE name=\"pluginHosts\" "
                          "val=\"other=9;appframe_tests=2\"/></PROPERTIES>");
    file (".TamsoFlag.dat").create();
    file (".TamsoActionData.dat")
        .replaceWithText ("<plist><dict><key>layerCount</key><string>0</string></dict></plist>");

    // Without a request the program ends at once.
    auto process = start ({});
    EXPECT_TRUE (process->waitForProcessToFinish (patienceMs));
    EXPECT_EQ (process->getExitCode(), 174u);

    constexpr int width = 7, height = 5;

    for (auto layout : { Layout { 1, 1, 1 },
                         { 1, 2, 2 },
                         { 3, 3, 3 },
                         { 3, 4, 4 },
                         { 3, 5, 5 },
                         { 10, 1, 2 },
                         { 11, 3, 6 },
                         { 11, 4, 8 },
                         { 11, 5, 10 } })
    {
        const bool isWide = layout.mode >= 10;
        const int rowBytes = width * layout.bytesPerPixel + 3;
        std::vector<juce::uint8> pixels ((size_t) (rowBytes * height));
        Random random (layout.mode * 10 + layout.planes);

        for (int y = 0; y < height; ++y)
        {
            for (int i = 0; i < width * layout.bytesPerPixel; ++i)
            {
                auto& value = pixels[(size_t) (y * rowBytes + i)];
                value = (juce::uint8) random.nextInt (isWide && i % 2 == 1 ? 128 : 256);
            }
        }

        const auto writeRequest = [&] (int statedRowBytes)
        {
            file (".TamsoImg.dat").deleteFile();
            FileOutputStream out (file (".TamsoImg.dat"));
            out.writeInt (1); // no category
            out.writeByte (0);
            out.writeInt (1); // an earlier run is repeated
            out.writeByte (1);

            for (int value :
                 { layout.planes - 1, 0, 2, 3, 2 + width, 3 + height, layout.mode, statedRowBytes, 0, 0, 0, 0, 0, 0 })
                out.writeInt (value);

            out.writeInt (0); // no profile
            out.writeInt ((int) pixels.size());
            out.write (pixels.data(), pixels.size());
            out.writeInt (0); // no mask
        };

        writeRequest (rowBytes);
        process = start ({});
        EXPECT_TRUE (process->waitForProcessToFinish (patienceMs));
        EXPECT_EQ (process->getExitCode(), 0u);

        FileInputStream done (file (".TamsoData.dat")), reply (file (".TamsoImg.dat"));
        ASSERT_TRUE (done.openedOk());
        EXPECT_EQ (done.readInt(), 32);

        for (int text = 0; text < 2; ++text)
            reply.skipNextBytes (reply.readInt());

        ASSERT_EQ (reply.readInt(), (int) pixels.size());
        std::vector<juce::uint8> result (pixels.size());
        reply.read (result.data(), (int) result.size());

        for (int y = 0; y < height; ++y)
        {
            for (int i = 0; i < width * layout.bytesPerPixel; i += isWide ? 2 : 1)
            {
                const auto at = (size_t) (y * rowBytes + i);
                const auto read = [&] (auto& data) { return isWide ? data[at] | data[at + 1] << 8 : data[at]; };
                EXPECT_NEAR (read (result), read (pixels), isWide ? 129 : 1) << layout.mode << " " << layout.planes;
            }
        }

        // Rows that reach past the data are refused.
        writeRequest (rowBytes * 100);
        process = start ({});
        EXPECT_TRUE (process->waitForProcessToFinish (patienceMs));
        EXPECT_EQ (process->getExitCode(), 174u);
    }
}
