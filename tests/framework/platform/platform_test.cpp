#include "framework/platform/ComputerAwake.h"
#include "framework/platform/DesktopScale.h"
#include "framework/platform/FileRights.h"
#include "framework/platform/InstanceChannel.h"
#include "framework/platform/ParentProcess.h"
#include "framework/platform/ProgramIcon.h"
#include "framework/platform/StartProgram.h"
#include "support/ScopedVariable.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

namespace
{
struct Folder
{
    Folder() { folder.createDirectory(); }
    ~Folder() { folder.deleteRecursively(); }
    File getChildFile (const String& name) const { return folder.getChildFile (name); }

    const File folder = File::createTempFile ("platform");
};
}

TEST (ComputerAwake, holdsNoWorkUpWhenTheDesktopHangs)
{
    const Folder folder;
    const auto path = folder.getChildFile ("bus").getFullPathName();
    sockaddr_un address { AF_UNIX, {} };
    path.copyToUTF8 (address.sun_path, sizeof (address.sun_path));
    const int bus = socket (AF_UNIX, SOCK_STREAM, 0);
    ASSERT_EQ (bind (bus, (const sockaddr*) &address, sizeof (address)), 0);
    ASSERT_EQ (listen (bus, 1), 0);

    const ScopedVariable variable ("DBUS_SESSION_BUS_ADDRESS", "unix:path=" + path);
    const auto startMs = Time::getMillisecondCounterHiRes();
    const auto awake = keepComputerAwake();
    EXPECT_LT (Time::getMillisecondCounterHiRes() - startMs, 5000);
    close (bus);
}

TEST (DesktopScale, isThatOfOtherProgramsInQuarters)
{
    const Folder folder;
    const auto resources = folder.getChildFile ("resources");
    const ScopedVariable file ("XENVIRONMENT", resources.getFullPathName());

    const struct
    {
        const char *gdkScale, *dpi;
        double scale;
    } cases[] = {
        { "", "", 1 },          { "", "144", 1.5 }, { "1", "120", 1.25 }, { "2", "192", 2 },
        { "1.75", "96", 1.75 }, { "", "100", 1 },   { "-3", "none", 1 },  { "99999999999999999999", "", 8 },
    };

    for (auto& c : cases)
    {
        const ScopedVariable variable ("GDK_SCALE", c.gdkScale);
        resources.replaceWithText ("Xft.dpi: " + String (c.dpi) + "\n");
        EXPECT_EQ (getDesktopScale(), c.scale) << c.gdkScale << " " << c.dpi;
    }
}

TEST (FileRights, keepEachMembersFilesInAFolderForAll)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can be two members";

    const Folder folder;
    const auto file = folder.getChildFile ("deer.tkv");
    ASSERT_TRUE (file.replaceWithText ("deer"));
    ASSERT_EQ (chown (file.getFullPathName().toRawUTF8(), 1, 1), 0);

    for (auto [rights, member, may] : { std::tuple (0777, 2, true), { 01777, 2, false }, { 01777, 1, true } })
    {
        ASSERT_EQ (chmod (folder.folder.getFullPathName().toRawUTF8(), (mode_t) rights), 0);
        ASSERT_EQ (seteuid ((uid_t) member), 0);
        EXPECT_EQ (mayReplace (file), may) << rights << " " << member;
        ASSERT_EQ (seteuid (0), 0);
    }
}

TEST (InstanceChannel, handsTextsOverAlsoAfterACrash)
{
    Folder folder;
    const auto socket = folder.getChildFile ("test.socket");
    socket.create(); // a stale entry of an instance that did not end well

    EXPECT_FALSE (sendToInstance (socket, "nobody listens"));

    std::vector<String> texts;
    CriticalSection lock;
    {
        InstanceListener listener (socket,
                                   [&] (String text)
                                   {
                                       const ScopedLock scope (lock);
                                       texts.push_back (text);
                                   });
        ASSERT_TRUE (listener.isListening());

        EXPECT_TRUE (sendToInstance (socket, String::fromUTF8 ("/tmp/\xc3\xa4 b.tkv")));
        EXPECT_TRUE (sendToInstance (socket, {}));
        EXPECT_TRUE (sendToInstance (socket, String::repeatedString ("x", 60000)));
    }

    ASSERT_EQ (texts.size(), 3u);
    EXPECT_EQ (texts[0], String::fromUTF8 ("/tmp/\xc3\xa4 b.tkv"));
    EXPECT_EQ (texts[2].length(), 60000);
    EXPECT_FALSE (socket.exists());
}

TEST (StartProgram, passesArgumentsWithoutAShell)
{
    Folder folder;
    const auto copy = folder.getChildFile ("copy"), source = folder.getChildFile ("$(touch x)");
    source.replaceWithText ("text");

    EXPECT_TRUE (startProgram ({ "cp", source.getFullPathName(), copy.getFullPathName() }));

    for (int i = 0; i < 3000 && copy.getSize() < 4; ++i)
        Thread::sleep (20);

    EXPECT_EQ (copy.loadFileAsString(), "text");
    EXPECT_FALSE (startProgram ({ "no-such-program-anywhere" }));
}

TEST (ParentProcess, isNamed) { EXPECT_TRUE (getParentProcessName().isNotEmpty()); }

TEST (ProgramIcon, isTheOneThatItsDesktopEntryNames)
{
    const Folder own, shared;
    const ScopedVariable ownData ("XDG_DATA_HOME", own.folder.getFullPathName());
    const ScopedVariable sharedData ("XDG_DATA_DIRS", "relative:" + shared.folder.getFullPathName());

    const auto entry = shared.getChildFile ("applications/paint.desktop");
    const auto themed = own.getChildFile ("icons/hicolor/48x48/apps/brush.png");
    const auto plain = shared.getChildFile ("pixmaps/pen.png");

    for (auto& file : { entry, themed, plain })
        file.create();

    const std::pair<String, File> cases[] = {
        { "Exec=\"/opt/my maker/paint\" %f\nIcon=brush", themed },
        { "Icon[de]=brush\nIcon = pen\nExec=paint\n[Desktop Action new]\nIcon=brush", plain },
        { "Exec=paint\nIcon=" + plain.getFullPathName(), plain },
        { "Exec=/usr/bin/paint\nIcon=brush", {} },
        { "Exec=paint\nIcon=missing", {} },
        { "Exec=paint", {} }
    };

    for (auto& [lines, icon] : cases)
    {
        entry.replaceWithText ("[Desktop Entry]\n" + lines);
        EXPECT_EQ (findProgramIconFile (File ("/opt/my maker/paint")), icon) << lines;
    }
}
