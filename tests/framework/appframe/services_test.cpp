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
