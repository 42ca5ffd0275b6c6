#include "dormant/extras/addons/EllipseAddon.h"

#include "dormant/controls/RowParts.h"
#include "dormant/effects/records/StoredRecords.h"
#include "dormant/extras/addons/AddonParts.h"
#include "framework/core/SharedHelpers.h"
#include "framework/tools/RepaintRegisteredView.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/host/LaunchKind.h"
#include "framework/widgets/host/LayerCallback.h"

namespace
{
/** The mask fades out beyond the outline that the tool shows. */
constexpr float ellipseRadiusGrowth = 1.2f;

/** Ellipses are stored as they would lie on a picture of this size. */
constexpr SxPoint storedCanvas { 1000, 1000 };

SxPoint sizeOf (const SxImageRgbaBytes& image) { return { (float) image.width, (float) image.height }; }

void rescaleAll (std::vector<SxEllipseShape>& ellipses, const SxPoint& newSize, const SxPoint& oldSize)
{
    for (auto& ellipse : ellipses)
    {
        ellipse.rescale (newSize, oldSize, 1);
        ellipse.updateAngleCache();
    }
}

/** The middle of a wide picture, since the tool strip's buttons are square. */
Image squarePicture (const String& name)
{
    const Image wide = getInterfaceImage (name);
    return wide.getClippedImage (wide.getBounds().withSizeKeepingCentre (wide.getHeight(), wide.getHeight()));
}

String keyFor (const char* name, int index) { return index == 0 ? String (name) : name + String (index); }

void drawFalloff (SxImageAlphaByte& mask, SxEllipseShape ellipse, bool inverted)
{
    ellipse.radius = { ellipse.radius.x * ellipseRadiusGrowth, ellipse.radius.y * ellipseRadiusGrowth };
    ellipse.renderFalloffMask (mask, inverted, false);
}

void mergeInto (SxImageAlphaByte& mask, const SxImageAlphaByte& other)
{
    std::transform (mask.pixels, mask.pixels + mask.getNumPixels(), other.pixels, mask.pixels,
                    [] (uint8 held, uint8 added) { return (uint8) (held + (255 - held) * added / 255); });
}
}

// The list

SxPoint EllipseAddon::getDocumentSize() const
{
    auto* document = findDocumentOf (*ownerLayer);
    auto* image = document != nullptr ? document->getSourceImage() : nullptr;
    return image != nullptr && image->getNumPixels() > 0 ? sizeOf (*image) : storedCanvas;
}

int EllipseAddon::getMaxEllipses() const
{
    return ellipseTool != nullptr ? ellipseTool->maxEllipses : SxEllipseTool::usualMaxEllipses;
}

void EllipseAddon::deselectAll()
{
    for (auto& ellipse : ellipses)
        ellipse.marked = false;
}

SxEllipseShape EllipseAddon::makeDefaultEllipse() const
{
    const SxPoint size = getDocumentSize();
    const bool upright =
        AppHost::getInstance() != nullptr && AppHost::getInstance()->isLaunchKind (LaunchKind::anyBackdropHost);

    SxEllipseShape ellipse;
    ellipse.center = { std::trunc (size.x / 2), std::trunc (size.y / 2) };
    ellipse.radius = { jmax (1.0f, std::trunc (size.x / 5)), jmax (1.0f, std::trunc (size.y / 5)) };
    ellipse.angle = upright ? 0 : randomUnitFloat() * 0.2 - 0.1;
    ellipse.inner = 0.4;
    ellipse.marked = true;
    ellipse.updateAngleCache();
    return ellipse;
}

void EllipseAddon::ellipsesChanged()
{
    ownerLayer->updateEffectUI();
    ownerLayer->pushUndoState();
}

// The mask

void EllipseAddon::renderMask (SxImageAlphaByte& mask) const
{
    if (ellipses.empty())
        return;

    if (ellipses.size() == 1)
        return drawFalloff (mask, ellipses.front(), invertMask);

    // It is the insides that add up: each ellipse's outside would cover the others.
    SxImageAlphaByte insides (mask.width, mask.height), inside (mask.width, mask.height);

    for (auto& ellipse : ellipses)
    {
        drawFalloff (inside, ellipse, true);
        mergeInto (insides, inside);
    }

    if (! invertMask)
        insides.invert();

    mergeInto (mask, insides);
}

void EllipseAddon::render (LayerRenderParams& request)
{
    if (! maskEnabled || request.input == nullptr)
        return;

    detailMask = makeRef<SxImageAlphaByte> (request.input->width, request.input->height);
    renderMask (*detailMask);
}

void EllipseAddon::beginFullResolution (SxImageRgbaBytes* preview, SxImageRgbaBytes* full)
{
    rescaleAll (ellipses, sizeOf (*full), sizeOf (*preview));
}

void EllipseAddon::endFullResolution (SxImageRgbaBytes* preview, SxImageRgbaBytes* full)
{
    rescaleAll (ellipses, sizeOf (*preview), sizeOf (*full));
}

// Persistence

void EllipseAddon::saveToPropertySet (SxPropertySet& set, LayerSaveOptions)
{
    auto stored = ellipses;
    rescaleAll (stored, storedCanvas, getDocumentSize());

    if (! stored.empty())
        set.setIntValue ("numberEllipses", (int) stored.size());

    for (int i = 0; i < (int) stored.size(); ++i)
    {
        const auto& ellipse = stored[(size_t) i];
        set.setFloatValue (keyFor ("ellipseXValue", i), ellipse.center.x);
        set.setFloatValue (keyFor ("ellipseYValue", i), ellipse.center.y);
        set.setFloatValue (keyFor ("ellipseRadiusXValue", i), ellipse.radius.x);
        set.setFloatValue (keyFor ("ellipseRadiusYValue", i), ellipse.radius.y);
        set.setFloatValue (keyFor ("mOrientation", i), (float) ellipse.angle);
    }
}

void EllipseAddon::loadFromPropertySet (SxPropertySet& set, LayerSaveOptions)
{
    // Only a damaged set goes beyond these, with numbers that could not be drawn.
    constexpr float largest = 100000, leastRadius = 0.001f;
    ellipses.clear();

    for (int i = 0, count = jmin (set.getIntValue ("numberEllipses"), getMaxEllipses()); i < count; ++i)
    {
        const auto read = [&] (const char* name)
        { return jlimit (-largest, largest, readFloat (set, keyFor (name, i))); };

        SxEllipseShape ellipse;
        ellipse.center = { read ("ellipseXValue"), read ("ellipseYValue") };
        ellipse.radius = { read ("ellipseRadiusXValue"), read ("ellipseRadiusYValue") };
        ellipse.angle = read ("mOrientation");

        if (jmin (ellipse.radius.x, ellipse.radius.y) >= leastRadius)
            ellipses.push_back (ellipse);
    }

    rescaleAll (ellipses, getDocumentSize(), storedCanvas);
    enableButtons();
}

// The tool

void EllipseAddon::attach (Layer* layer)
{
    if (! hasTool())
        return;

    ellipseTool = new SxEllipseTool ("ellipseTool", squarePicture ("tool_ellipse"),
                                     squarePicture ("tool_ellipse_hover"), squarePicture ("tool_ellipse_active"));
    ellipseTool->ellipseCallback = this;
    ellipseTool->setBounds (115, 0, 50, 27);
    ellipseTool->setTooltip ("Show or hide the detail tool ellipse. Move and resize the ellipse to an area where fine "
                             "detail or focus is needed.");
    layer->addTool (ellipseTool, true);

    addOptions (*layer);
    enableButtons();
}

void EllipseAddon::addOptions (Layer& layer)
{
    auto& options = getOptionsOf (*ellipseTool);

    addRowCaption (options, "Add Detail", "Add Detail:", "0, 2, left + 90, top + 23");
    addEllipseButton = addPictureButton (options, layer, "addEllipseTool", "tool_ellipseadd", "tool_ellipseadd_hover",
                                         "Add a detail tool ellipse or several. Move and resize each ellipse to the "
                                         "area where fine detail or focus is needed.",
                                         "52, 0, left + 52, top + 27");

    addRowCaption (options, "Delete Detail", "Delete Detail:", "103, 2, left + 99, top + 23");
    removeEllipseButton =
        addPictureButton (options, layer, "removeEllipseTool", "tool_ellipsedelete", "tool_ellipsedelete_hover",
                          "Use this to delete the detail tool ellipse(s).", "167, 0, left + 50, top + 27");

    addTextButton (options, layer, "invertEllipseButton", "Invert", "Invert the strokes in the image.",
                   "220, 5, left + 65, top+20");

    // The layer renders after any control's change, so nothing answers this one here.
    addTextButton (options, layer, "applyButton", "Apply",
                   "Apply your ellipse changes to the image. You can also see the changes by changing any other "
                   "control in the adjust area.",
                   "412, 6, left + 75, top + 18", { 0xd4c34fff, 0xd4c34fff, 0xd4c451ff, 0xc0b03dff });
}

void EllipseAddon::enableButtons()
{
    if (addEllipseButton == nullptr)
        return;

    addEllipseButton->setEnabled ((int) ellipses.size() < getMaxEllipses());
    removeEllipseButton->setEnabled (! ellipses.empty());
}

void EllipseAddon::showTool()
{
    enableButtons();
    ellipseTool->overlayHidden = false;

    if (! ellipseTool->isActive())
    {
        activateTool (*ownerLayer, nullptr);
        activateTool (*ownerLayer, ellipseTool);
    }

    repaintRegisteredView();
}

bool EllipseAddon::controlChanged (Component* control)
{
    const String name = control != nullptr ? control->getName() : String();

    if (name == "invertEllipseButton")
    {
        toggleInvert();
    }
    else if (name == "addEllipseTool" && ellipseTool != nullptr && (int) ellipses.size() < getMaxEllipses())
    {
        ellipseTool->addEllipse (makeDefaultEllipse());
        showTool();
    }
    else if (name == "removeEllipseTool" && ellipseTool != nullptr)
    {
        ellipseTool->removeSelectedEllipses (true);
        showTool();
    }

    return false;
}
