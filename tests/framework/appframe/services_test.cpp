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

TEST_F (Frame, sendsThePictureToAnotherProgramAsOneArgument)
{
    const auto program = folder.getChildFile ("programs/Other Studio"), heard = folder.getChildFile ("heard");
    program.create();
    program.getSiblingFile ("readme.txt").create();
    program.replaceWithText ("#!/bin/sh\nprintf '%s|' \"$@\" > '" + heard.getFullPathName() + "'\n", false, false,
                             "\n");
    program.setExecutePermission (true);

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
