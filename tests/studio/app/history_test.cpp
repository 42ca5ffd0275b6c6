#include "Product.h"

#include "framework/appframe/document/SxUndo.h"
#include "framework/layers/LayerController.h"
#include "framework/layers/LayerManager.h"

// Undo states, the canvas and the preview.

namespace
{
int getLargestDifference (const SxImageRgbaBytes& a, const SxImageRgbaBytes& b)
{
    if (a.width != b.width || a.height != b.height)
        return 256;

    int largest = 0;

    for (size_t i = 0; i < a.getNumPixels(); ++i)
        for (auto part : { &SxRgbaPixel::alpha, &SxRgbaPixel::red, &SxRgbaPixel::green, &SxRgbaPixel::blue })
            largest = jmax (largest, std::abs (a.pixels[i].*part - b.pixels[i].*part));

    return largest;
}
}

TEST_F (Product, undoesCanvasSizesToo)
{
    newProject (120, 80);
    addDesignSheet (Colours::orange);
    const auto before = takePicture();
    const auto pixels = Point<int> (app->originalImage->width, app->originalImage->height);

    auto page = app->getDocument();
    page.widthMM = 200;
    page.displayUnit = 1;
    app->applyDocument (page);
    const auto wide = takePicture();
    EXPECT_NEAR (wide->width / (double) wide->height, 200 / 80.0, 0.01);
    EXPECT_EQ (app->getSheets().size(), 2u);

    app->undo();
    EXPECT_EQ (app->getPageWidthMM(), 120);
    EXPECT_EQ (Point<int> (app->originalImage->width, app->originalImage->height), pixels);
    EXPECT_TRUE (takePicture()->equals (*before));
    app->redo();
    EXPECT_TRUE (app->showsInches());
    EXPECT_LE (getLargestDifference (*takePicture(), *wide), 1); // places are stored with six digits

    // The same again changes nothing, an impossible canvas neither.
    const auto position = app->undoHistory->position;
    app->applyDocument (page);
    page.heightMM = 0.2;
    app->applyDocument (page);
    EXPECT_EQ (app->undoHistory->position, position);
}

TEST_F (Product, keepsASourcePictureWhileAStateNeedsIt)
{
    newProject();
    auto& sheet = addDesignSheet (Colours::orange);
    const auto picture = makeRef<SxImageRgbaBytes> (40, 30);
    picture->fill ({ 255, 10, 20, 30 });
    sheet.customImageChosen (picture.get(), {});
    const auto name = sheet.sourceUri;
    ASSERT_NE (app->getUndoImageAsset (name), nullptr);

    sheet.customImageRemoved();
    EXPECT_NE (app->getUndoImageAsset (name), nullptr);
    app->undo();
    ASSERT_NE (app->getSheets().back()->sourcePicture, nullptr);
    EXPECT_TRUE (app->getSheets().back()->sourcePicture->equals (*picture));

    app->redo();

    for (int i = 0; i < SxUndo::maximumStates; ++i)
        app->pushUndoState();

    EXPECT_EQ (app->getUndoImageAsset (name), nullptr);
}

TEST_F (Product, undoBringsTheSelectionBack)
{
    newProject();
    const auto first = addDesignSheet (Colours::orange).artworkId;
    addDesignSheet (Colours::teal);
    app->undo();
    auto* selected = dynamic_cast<KelvaneEffect*> (app->layerManager->getSelectedLayer());
    ASSERT_NE (selected, nullptr);
    EXPECT_EQ (selected->artworkId, first);
}

TEST_F (Product, undoKeepsTheSheetThatWasChosenInTheLayerPanel)
{
    newProject();
    const auto first = addDesignSheet (Colours::orange).artworkId;
    addDesignSheet (Colours::teal);
    app->layerController->selectLayer (app->getSheets()[1], false);
    runMessages();

    app->getSheets()[1]->opacity = 0.5f;
    app->pushUndoState();
    app->undo();
    auto* selected = dynamic_cast<KelvaneEffect*> (app->layerManager->getSelectedLayer());
    ASSERT_NE (selected, nullptr);
    EXPECT_EQ (selected->artworkId, first);
}

TEST_F (Product, drawsChangedAreasOnceAndTogether)
{
    newProject (300, 200);
    auto& sheet = addDesignSheet (Colours::orange);
    const auto before = takePicture();
    sheet.fillColour = { 255, 0, 0, 0 };
    sheet.design.colour = Colours::black;
    sheet.invalidateRender();

    const SxRect left (10.4f, 10.4f, 20.2f, 20), right (before->width - 30.0f, 30, before->width + 500.0f, 40);
    app->renderArea (left);
    app->renderArea (right);
    EXPECT_TRUE (app->previewPending);
    runMessages();
    EXPECT_FALSE (app->previewPending);

    const auto changed = [&] (int x, int y) { return app->previewImage->getPixel (x, y) != before->getPixel (x, y); };
    EXPECT_TRUE (changed (10, 10));
    EXPECT_TRUE (changed (before->width - 1, 35));
}
