#include "Product.h"

#include "framework/layers/LayerController.h"
#include "framework/layers/LayerManager.h"

#include <cstdlib>

Product::Product()
    : folder (File::createTempFile ("product"))
{
    folder.createDirectory();
    setenv ("HOME", folder.getFullPathName().toRawUTF8(), 1);
    dialogs = TestDialogs::install();
    app = std::make_unique<KelvaneStudioAppComponent>();
    app->pictureSizes = { 64, 64, 96 };
    window = std::make_unique<TamsoMainWindow> (app.get());
    app->startUp();
    runMessages (200);
}

Product::~Product()
{
    if (app != nullptr)
        app->prepareForShutdown();

    window = nullptr;
    app = nullptr;
    AppDialogs::replace (nullptr);
    folder.deleteRecursively();
}

void Product::newProject (double widthMM, double heightMM)
{
    KelvaneDocument page;
    page.widthMM = widthMM;
    page.heightMM = heightMM;

    SxNewProjectChoice choice;
    choice.width = page.getPixelSize().x;
    choice.height = page.getPixelSize().y;
    choice.colour = { 255, 250, 240, 230 };
    app->newProjectFromChoice (choice, page);
    runMessages();
}

KelvaneDesign Product::makeDesign (Colour colour) const
{
    KelvaneDesign design;
    design.widthMM = app->getPageWidthMM();
    design.heightMM = app->getPageHeightMM();
    design.fullSheet = false;
    design.colour = colour;
    return design;
}

void Product::addShape (KelvaneDesign& design, int shape, Rectangle<float> box)
{
    auto& item =
        design.items.emplace_back (makeDesignItem (KelvaneDesignItem::shapeItem, design.widthMM, design.heightMM));
    item.setShape (shape);
    item.placement.center = { box.getCentreX(), box.getCentreY() };
    item.placement.scale = { box.getWidth(), box.getHeight() };
    item.placement.updateCorners();
}

void Product::addLettering (KelvaneDesign& design, const String& text, Point<float> scale)
{
    auto& item = design.items.emplace_back (makeDesignItem (KelvaneDesignItem::text, design.widthMM, design.heightMM));
    item.modifyTextDesign ([&] (KelvaneTextDesign& lettering) { lettering.text = text; });
    item.placement.scale = { scale.x, scale.y };
    item.placement.updateCorners();
}

KelvaneEffect& Product::addSheet (const KelvaneDesign& design)
{
    KelvaneEffect prototype (SheetKind::design);
    auto newSheet = app->createLayer (&prototype);
    auto* const sheet = static_cast<KelvaneEffect*> (newSheet.get());
    sheet->applyBuiltDesign (design, design.buildSheet(), false);
    EXPECT_TRUE (sheet->lastBuildValid) << sheet->buildResult.error;
    app->layerController->addLayer (std::move (newSheet));
    runMessages();
    return *sheet;
}

KelvaneEffect& Product::addDesignSheet (Colour colour, int shape)
{
    auto design = makeDesign (colour);
    addShape (design, shape, { 0.25f, 0, 0.5f, 1 });
    return addSheet (design);
}

SxRef<SxImageRgbaBytes> Product::takePicture()
{
    runMessages();
    return makeRef<SxImageRgbaBytes> (*app->previewImage);
}

StringPairArray Product::saveStack() const
{
    SxPropertySet set;
    app->layerManager->saveToPropertySet (set, {});
    return set.getAllProperties();
}
