#include "TestFrame.h"
#include "framework/appframe/files/PluginExchange.h"
#include "framework/appframe/files/PluginExchangeFile.h"
#include "framework/core/ProductFolder.h"
#include "framework/image/ImageDecoder.h"
#include "framework/services/SxProShareController.h"
#include "support/WebServer.h"

TEST_F (Frame, asksOnceBeforeItSendsACrashReport)
{
    setenv ("no_proxy", "127.0.0.1", 1);
    WebServer server;
    getProductFolder().getChildFile ("CrashDumps/one.dmp").create();
    app->getUserSettings()->setValue ("crashReportAddress", server.address + "/crash");

    for (int start = 0; start < 2; ++start)
        app->GenericAppComponent::startUp();

    EXPECT_TRUE (dialogs->takeShown().joinIntoString ("|").matchesWildcard ("Send Crash Report?: *computer.", false));
    EXPECT_EQ (server.getRequests().size(), 1);
}

TEST_F (Frame, asksForNewsOnlyAfterTheSixthSavedPicture)
{
    setenv ("no_proxy", "127.0.0.1", 1);
    WebServer server;
    auto& settings = *app->getUserSettings();

    for (const int saved : { 5, 6 })
    {
        settings.setValue ("notificationAddress", server.address + "/" + String (saved));
        settings.setValue ("currentSaveCount_v2", saved);
        newDocument (40, 30);
    }

    ASSERT_TRUE (waitUntil ([&] { return ! server.getRequests().isEmpty(); }));
    EXPECT_TRUE (server.getRequests()[0].contains ("/6/notify/")) << server.getRequests()[0];
}

TEST_F (Frame, sendsThePictureToAnotherProgramAsOneArgument)
{
    const auto program = folder.getChildFile ("programs/Other Studio"), heard = folder.getChildFile ("heard");
    program.create();
    program.getSiblingFile ("readme.txt").create();
    program.replaceWithText ("#!/bin/sh\nprintf '%s|' \"$@\" > '" + heard.getFullPathName() + "'\n", false, false,
                             "\n");
    program.setExecutePermission (true);

    const auto icon = folder.getChildFile ("icon.png"),
               entry = folder.getChildFile (".local/share/applications/other.desktop");
    PNGImageFormat().writeImageToStream (Image (Image::RGB, 48, 48, true), *icon.createOutputStream());
    unsetenv ("XDG_DATA_HOME");
    entry.create();
    entry.replaceWithText ("Exec=" + program.getFullPathName().quoted() + "\nIcon=" + icon.getFullPathName());

    auto& settings = *app->getUserSettings();
    settings.setValue ("makerProgramsFolder", program.getParentDirectory().getFullPathName());
    app->startUp();
    newDocument (40, 30);
    settings.setValue ("ImagePath", folder.getChildFile ("my $(picture).jpg").getFullPathName());

    ASSERT_TRUE (waitUntil (
        [this]
        {
            app->closeShareDialog();
            app->showSaveCallout (*app);
            return app->shareController->getShareTargets().back().targetId == 100;
        }));
    EXPECT_EQ (app->shareController->getShareTargets().back().title, "Other Studio");
    EXPECT_EQ (app->shareController->getShareTargets().back().icon.getWidth(), 48);

    app->shareToApp (101);
    app->shareToApp (100);
    ASSERT_TRUE (waitUntil ([&] { return heard.getSize() > 0; }));

    const auto picture =
        File::getSpecialLocation (File::userPicturesDirectory).getChildFile ("Tamsonic/my $(picture).png");
    EXPECT_EQ (heard.loadFileAsString(), picture.getFullPathName() + "|");
    EXPECT_EQ (decodeImage (picture).getBounds(), juce::Rectangle<int> (40, 30));
}

TEST (PluginExchangeFile, writesTheHostsDescriptionInTheOrderOfTheFile)
{
    MemoryOutputStream out;
    PluginExchangeFile (out).writeHostImageInfo ({ 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14 });
    MemoryInputStream in (out.getMemoryBlock());

    for (int value = 1; value <= 14; ++value)
        EXPECT_EQ (in.readInt(), value);

    EXPECT_TRUE (in.isExhausted());
}

TEST (HostRequest, takesTheMaskInvertedUnlessItsRowsAreMissing)
{
    for (const int maskRowBytes : { 3, 4 })
    {
        const TemporaryFile file;
        {
            FileOutputStream out (file.getFile());
            PluginExchangeFile request (out);
            request.writeString ("Paint");
            request.writeBlock (nullptr, 0);
            request.writeHostImageInfo ({ 0, 0, 0, 0, 2, 2, HostImageInfo::grey8, 2, 1, 0, 0, 2, 2, maskRowBytes });
            request.writeBlock (nullptr, 0);
            request.writeBlock ("abcd", 4);
            request.writeBlock ("\xff\x05-\0\x80", 5);
        }

        HostRequest request;
        ASSERT_EQ (readHostRequest (file.getFile(), request), maskRowBytes == 3);

        if (maskRowBytes == 3)
            EXPECT_EQ (std::vector<int> (request.mask->pixels, request.mask->pixels + 4),
                       (std::vector<int> { 0, 250, 255, 127 }));
    }
}

TEST (HostRequest, isAnsweredInItsOwnSizeAndPlanes)
{
    const auto reply = [] (int mode, int planes, const SxImageRgbaBytes& result)
    {
        HostRequest request;
        request.info = { planes - 1, 0, 0, 0, 2, 1, mode, 2 * planes, 0, 0, 0, 0, 0, 0 };
        request.mask = makeRef<SxImageAlphaByte> (2, 1);
        const TemporaryFile file;
        EXPECT_TRUE (writeHostReply (file.getFile(), request, result, {}, {}));
        MemoryBlock bytes;
        file.getFile().loadFileAsData (bytes);
        return std::vector<int> ((juce::uint8*) bytes.end() - 2 * planes, (juce::uint8*) bytes.end());
    };

    // What is transparent has a colour, too, which only an alpha plane keeps from being seen.
    SxImageRgbaBytes cut (2, 1);
    cut.setPixel ({ 255, 10, 20, 30 }, 0, 0);
    cut.setPixel ({ 0, 1, 2, 3 }, 1, 0);
    EXPECT_EQ (reply (HostImageInfo::rgb8, 3, cut), (std::vector<int> { 10, 20, 30, 255, 255, 255 }));
    EXPECT_EQ (reply (HostImageInfo::rgb8, 4, cut), (std::vector<int> { 10, 20, 30, 255, 1, 2, 3, 0 }));
    EXPECT_EQ (reply (HostImageInfo::grey8, 1, cut), (std::vector<int> { 20, 255 }));

    SxImageRgbaBytes larger (20, 10);
    larger.fill ({ 255, 7, 7, 7 });
    EXPECT_EQ (reply (HostImageInfo::grey8, 1, larger), (std::vector<int> { 7, 7 }));
}

TEST (HostRequest, keepsTheMaskPlaneApartFromASeparateMask)
{
    const TemporaryFile file;
    {
        FileOutputStream out (file.getFile());
        PluginExchangeFile request (out);
        request.writeString ({});
        request.writeBlock (nullptr, 0);
        request.writeHostImageInfo ({ 4, 0, 0, 0, 1, 1, HostImageInfo::rgb8, 5, 1, 0, 0, 1, 1, 1 });
        request.writeBlock (nullptr, 0);
        request.writeBlock ("abcde", 5);
        request.writeBlock ("z", 1);
    }

    HostRequest request;
    ASSERT_TRUE (readHostRequest (file.getFile(), request));
    EXPECT_EQ (request.mask->pixels[0], 255 - 'e');
}

TEST_F (Frame, opensTheMakersPagesThatHaveAnAddress)
{
    auto& settings = *app->getUserSettings();
    const auto chooseAll = [this]
    {
        for (int target : { 5, 8, 9, 10, 11 })
            app->shareToApp (target);

        app->controlChanged (app->findChildWithID ("productsButton"));
        return dialogs->takeShown().joinIntoString (" ");
    };

    EXPECT_EQ (chooseAll(), "");
    EXPECT_TRUE (app->areMainControlsEnabled());

    for (String page : { "store", "social", "newsletter", "products" })
        settings.setValue (page + "Address", "https://" + page);

    settings.setValue ("supportAddress", "a@b");
    EXPECT_TRUE (chooseAll().matchesWildcard ("https://store https://social https://newsletter "
                                              "mailto:a@b?subject=Request%20For%20Service*&Body=  https://products",
                                              false));
}
