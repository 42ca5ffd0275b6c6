#include "core/toolkit.h"
#include "image/SxImageRgbaBytes.h"

#include <cstdlib>
#include <gtest/gtest.h>

// Whole programs, started as the user starts them.

namespace
{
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

    ~Programs() override { folder.deleteRecursively(); }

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

        for (int i = 0; i < 200 && lines.size() < count; ++i)
        {
            Thread::sleep (50);
            lines = StringArray::fromLines (log.loadFileAsString().trim());
            lines.removeEmptyStrings();
        }

        return lines;
    }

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
        EXPECT_TRUE (second->waitForProcessToFinish (10000));
        EXPECT_EQ (waitForLines (2), StringArray ("started", project.getFullPathName()));

        if (round == 0)
        {
            first->kill(); // the next start has to get over what is left behind
            first->waitForProcessToFinish (10000);
        }
        else
        {
            start ({ folder.getChildFile ("quit.test").getFullPathName() })->waitForProcessToFinish (10000);
            EXPECT_TRUE (first->waitForProcessToFinish (10000));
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
    EXPECT_TRUE (process->waitForProcessToFinish (10000));
    EXPECT_EQ (process->getExitCode(), 0u);
    EXPECT_EQ (PNGImageFormat().loadFrom (output).getBounds(), Rectangle<int> (0, 0, 90, 60));

    process = start ({ "-r", input.getFullPathName() + "," + folder.getChildFile ("no/out.png").getFullPathName() });
    EXPECT_TRUE (process->waitForProcessToFinish (10000));
    EXPECT_EQ (process->getExitCode(), 1u);
    EXPECT_EQ (log.getSize(), 0);
}
