#include "framework/core/ProductFolder.h"
#include "framework/image/ImageEncoder.h"
#include "framework/services/CrashReports.h"
#include "framework/services/MakerPrograms.h"
#include "framework/services/MakerWeb.h"
#include "framework/services/SxAdvertisementCallback.h"
#include "framework/services/SxAdvertisementClass.h"
#include "framework/services/SxEmailSignupDialog.h"
#include "framework/services/SxGlobalRandomizeHintGlow.h"
#include "framework/services/SxProShareController.h"
#include "framework/widgets/Stage.h"
#include "framework/widgets/buttons/SxRoundRectangleButton.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "support/WebServer.h"

#include <gtest/gtest.h>

namespace
{
constexpr auto feedPath = "/notify/WinOS.tamsoNotification";

String makePlist (const std::map<String, String>& pairs)
{
    String text = "<plist><dict>";

    for (auto& [key, value] : pairs)
        text << "<key>" << key << "</key><string>" << value << "</string>";

    return text + "</dict></plist>";
}

MemoryBlock makePng (int width, int height)
{
    MemoryOutputStream png;
    encodePng (Image (Image::RGB, width, height, true), png);
    return png.getMemoryBlock();
}

struct Services : testing::Test, Stage, SxAdvertisementCallback
{
    Services()
        : Stage (900, 700)
    {
        setenv ("no_proxy", "127.0.0.1", 1);
        setProductFolder (home.getChildFile ("Product"));
        settings = std::make_unique<PropertiesFile> (home.getChildFile ("settings"), PropertiesFile::Options());
        settings->setValue ("notificationAddress", server.address);
        advertisement.advertisementCallback = this;
        server.answer ("/wide.png", makePng (1024, 512));
    }

    ~Services() override
    {
        settings = nullptr;
        home.deleteRecursively();
    }

    String getProductDisplayName() const override { return "Product"; }
    void openAdvertisementURL (const String& address) override { opened.add (address); }

    void offer (std::map<String, String> pairs, WebServer::Manner manner = WebServer::Manner::atOnce)
    {
        pairs.insert ({ { "notificationID", "news" },
                        { "imageURL", server.address + "/wide.png" },
                        { "navigateToURL", "https://example.org/news" } });
        server.answer (feedPath, makePlist (pairs), manner);
    }

    /** The panel that holds the picture, or null when nothing comes up. */
    Component* check()
    {
        advertisement.checkForNotification();
        const auto getBox = [] { return dynamic_cast<SxCallOutBox*> (Component::getCurrentlyModalComponent()); };
        EXPECT_TRUE (waitUntil ([&] { return getBox() != nullptr || ! advertisement.isBusy(); }));
        return getBox() != nullptr ? getBox()->getChildComponent (0) : nullptr;
    }

    const File home = File::createTempFile ("home");
    WebServer server;
    SxAdvertisementClass advertisement { "com.tamsonic.Kelvane" };
    StringArray opened;
};
} // namespace

TEST_F (Services, showAMessageOnceAndOpenItsPage)
{
    offer ({}, WebServer::Manner::late);
    advertisement.checkForNotification();
    auto* panel = check();
    ASSERT_NE (panel, nullptr);
    EXPECT_EQ (panel->getLocalBounds(), juce::Rectangle<int> (513, 257));
    EXPECT_EQ (server.getRequests().size(), 2); // the second check came while the first was under way

    click (*panel);
    EXPECT_EQ (opened, StringArray ("https://example.org/news"));
    EXPECT_EQ (Component::getCurrentlyModalComponent(), nullptr);
    EXPECT_EQ (check(), nullptr);
}

TEST_F (Services, showNothingThatIsBrokenOrNotMeantForThisProduct)
{
    home.createDirectory();
    const auto local = home.getChildFile ("local.png");
    local.replaceWithData (makePng (4, 4).getData(), makePng (4, 4).getSize());
    server.answer ("/text.png", "no picture");

    for (auto [key, value] : std::vector<std::pair<String, String>> { { "blacklist", "photo, kelvane" },
                                                                      { "blacklist", "photo," },
                                                                      { "notificationID", "" },
                                                                      { "notificationID", "../../x" },
                                                                      { "notificationID", "..\\x" },
                                                                      { "notificationID", "~root" },
                                                                      { "imageURL", server.address + "/text.png" },
                                                                      { "imageURL", server.address + "/missing.png" },
                                                                      { "imageURL", URL (local).toString (false) } })
    {
        offer ({ { key, value } });
        EXPECT_EQ (check(), nullptr) << key << " = " << value;
    }

    for (const auto& nonsense : { String(), String ("{}"), String::repeatedString ("<a>", 60000) })
    {
        server.answer (feedPath, nonsense);
        EXPECT_EQ (check(), nullptr);
    }
}

TEST_F (Services, openOnlyWebPages)
{
    for (auto link : { "file:///etc/passwd", "$(reboot)", "mailto:a@b.c", "--help" })
    {
        offer ({ { "notificationID", String (String (link).hash()) }, { "navigateToURL", link } });
        auto* panel = check();
        ASSERT_NE (panel, nullptr);
        click (*panel);
    }

    EXPECT_EQ (opened, StringArray());
}

TEST_F (Services, takeRemindersBeforeTheFeedLastOneFirst)
{
    const auto folder = home.getChildFile ("Application Support/Product/RemindNotifications");
    folder.createDirectory();

    for (auto [id, width] : { std::pair ("a", 900), std::pair ("b", 300) })
    {
        SxTamsoNotification entry;
        entry.notificationID = id;
        entry.image = Image (Image::RGB, width, 900, true);
        SxPropertySet set;
        entry.saveToPropertySet (set);
        set.createPlist()->writeTo (folder.getChildFile (id + String (".tamsoNotification")));
    }

    for (auto width : { 171, 513 })
    {
        auto* panel = check();
        ASSERT_NE (panel, nullptr);
        EXPECT_EQ (panel->getLocalBounds(), juce::Rectangle<int> (width, 513));
        Component::getCurrentlyModalComponent()->keyPressed (KeyPress (KeyPress::escapeKey));
        ASSERT_TRUE (waitUntil ([this] { return ! advertisement.isBusy(); }));
    }

    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 0);
    EXPECT_TRUE (readPropertyList (folder.getSiblingFile ("Notifications/notification.plist")).getBoolValue ("a"));
    EXPECT_EQ (opened.size() + server.getRequests().size(), 0);
}

TEST_F (Services, giveUpOnRepliesWithoutEnd)
{
    server.answer ("/drip", "", WebServer::Manner::dripping);
    server.answer ("/huge", MemoryBlock (9 << 20, true));

    for (auto path : { "/drip", "/huge" })
        EXPECT_TRUE (requestFromWeb (URL (server.address + path)).isEmpty()) << path;

    // The advertisement goes while its thread waits.
    offer ({}, WebServer::Manner::never);
    advertisement.checkForNotification();
    EXPECT_TRUE (waitUntil ([this] { return server.getRequests().size() == 3; }));
}

TEST_F (Services, sendEachCrashDumpOnceAndOnlyWithAnAddress)
{
    const auto dump = getProductFolder().getChildFile ("CrashDumps/one.dmp");
    dump.create();
    dump.replaceWithText ("the stack");
    EXPECT_EQ (takeNewCrashDump (*settings), File());

    settings->setValue ("crashReportAddress", server.address + "/crash");
    EXPECT_EQ (takeNewCrashDump (*settings), dump);
    EXPECT_EQ (takeNewCrashDump (*settings), File());

    SxEmailCrashesThread ("Crash", dump).run();
    const auto request = server.getRequests()[0];
    EXPECT_TRUE (request.matchesWildcard ("POST /crash *\"message\"*Product*\"filename\"*one.dmp*\"sysinfo\"*"
                                          "App Architecture : x64\r\nCPU Vendor*\"crashdump\"*text/plain*the stack*",
                                          false))
        << request;
}

TEST_F (Services, signUpAfterOkOnly)
{
    settings->setValue ("newsletterSignupAddress", server.address + "/signup");

    for (auto key : { KeyPress::escapeKey, KeyPress::returnKey })
    {
        const Component::SafePointer<Component> dialog (new SxEmailSignupDialog (main));

        for (auto* child : dialog->getChildren())
            if (auto* prompt = dynamic_cast<TextEditor*> (child); prompt != nullptr && prompt->isReadOnly())
                EXPECT_LE (prompt->getTextHeight(), prompt->getHeight());

        for (auto c : std::string ("a+b@c.de"))
            pressKey (KeyPress (c, {}, c));

        pressKey (KeyPress (key));
        ASSERT_TRUE (waitUntil ([&] { return dialog == nullptr; }));
    }

    ASSERT_EQ (server.getRequests().size(), 1);
    EXPECT_EQ (server.getRequests()[0].upToFirstOccurrenceOf (" HTTP", false, false),
               "GET /signup?email=a%2Bb%40c.de&message=InApp%20Email%20Signup%3AProduct");
}

TEST_F (Services, recommendThreeOfTheAppsThatAreMeantForThisProduct)
{
    server.answer ("/apps/list.plist", makePlist ({ { "amountOfRecommendedApps", "2000000000" } }));

    for (int i = 0; i < 6; ++i)
        server.answer ("/apps/" + String (i) + ".plist",
                       makePlist ({ { "bundleID", i == 0 ? "../escaped" : "app" + String (i) },
                                    { "productName", "App " + String (i) },
                                    { "IconURL", server.address + "/wide.png" },
                                    { "blacklistString", i == 5 ? "other, KELVANE" : "other" } }));

    SxProShareController list (nullptr);
    list.setSize (280, 450);
    list.startLoadingRecommendedApps (server.address + "/apps/list.plist", "com.tamsonic.kelvane");
    ASSERT_TRUE (waitUntil ([&] { return ! list.isLoadingRecommendedApps(); }));
    list.beginDialog();
    list.addRecommendedApps();

    std::set<String> titles;

    for (auto& row : list.getShareTargets())
    {
        EXPECT_EQ (row.targetId, 15050 + (int) titles.size());
        EXPECT_EQ (row.icon.getWidth(), 1024);
        titles.insert (row.title);
    }

    EXPECT_EQ (titles.size(), 3);
    EXPECT_EQ (home.findChildFiles (File::findFiles, true, "*.png").size(), 4);

    const auto again = loadRecommendedApps (server.address + "/apps/list.plist", "com.tamsonic.kelvane", {});
    ASSERT_EQ (again.size(), 5);
    EXPECT_TRUE (again[1].iconFromCache);
}

TEST_F (Services, handOverNoPictureThatWasNotWritten)
{
    const Image picture (Image::RGB, 2, 2, true);

    for (auto name : { "~a.png", "~a(1).png", "~a(2).png" })
        EXPECT_EQ (writePictureToHandOver (picture, home, "~a").getFullPathName(), home.getFullPathName() + "/" + name);

    EXPECT_EQ (writePictureToHandOver (picture, File ("/proc/nowhere"), "a"), File());
}

TEST_F (Services, glowForTwelveSecondsAndGiveTheColoursBack)
{
    const SxRgbaPixel black (255, 0, 0, 0);
    SxRoundRectangleButton button ("b", "Randomize", {}, 3, black, black, black, black);
    button.getProperties().set ("randomizeHintFillColour", (int) 0xffc80000);
    SxGlobalRandomizeHintGlow glow;
    glow.start (&button);
    std::map<int, int> reds;

    for (int tick = 1; tick <= 240; ++tick)
    {
        glow.timerCallback();
        reds[tick] = button.fillNormal.red;
    }

    for (auto [tick, red] : { std::pair (10, 40), std::pair (25, 200), std::pair (50, 0), std::pair (230, 40) })
        EXPECT_NEAR (reds[tick], red, 1) << tick;

    EXPECT_EQ (button.fillPressed, black);
    EXPECT_EQ (button.getCaptionLabel()->findColour (Label::textColourId), Colour (250, 250, 250));
    EXPECT_FALSE (glow.isVisible() || glow.isTimerRunning());
}

TEST_F (Services, tellOfACrashAndPassTheWritersResultOn)
{
    for (const bool succeeded : { true, false })
    {
        String shown;

        MessageManager::callAsync (
            [&]
            {
                auto* box = Component::getCurrentlyModalComponent();
                ASSERT_NE (box, nullptr);
                shown = box->getDescription();
                box->exitModalState (0);
            });

        EXPECT_EQ (crashDumpWritten (succeeded), succeeded);
        ASSERT_TRUE (waitUntil ([&] { return shown.isNotEmpty(); }));
        EXPECT_EQ (shown, "Exception. The Application has encountered an error and will now close.");
    }
}
