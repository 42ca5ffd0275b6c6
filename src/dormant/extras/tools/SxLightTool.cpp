#include "dormant/extras/tools/SxLightTool.h"

#include "dormant/extras/tools/CanvasAreas.h"
#include "dormant/extras/tools/HandleButtons.h"
#include "dormant/shading/relief/SxShading.h"
#include "framework/core/ExpandBounds.h"
#include "framework/core/Resources.h"
#include "framework/core/SharedHelpers.h"
#include "framework/widgets/host/DocumentHost.h"
#include "framework/widgets/host/WaitForPreview.h"

namespace
{
constexpr double root2 = 1.4142133, turn = MathConstants<double>::twoPi, quarterTurn = turn / 4;

// In pixels of the view
constexpr float grabDistance = 25, leastMovement = 5;

SxRect bulbRect (const SxPoint& bulb) { return { bulb.x - 55, bulb.y - 58, bulb.x + 54, bulb.y + 57 }; }
}

SxLightTool::SxLightTool (const String& name, const Image& normal, const Image& over, const Image& down,
                          SxLightToolCallback* callback, SxShading* shading)
    : SingleInputTool (name, normal, over, down)
    , lightCallback (callback)
    , shadingModel (shading)
{
}

void SxLightTool::setActive (bool on)
{
    SingleInputTool::setActive (on);

    if (on)
    {
        handlesHidden = false;
        reportSelection();
    }
}

// The lights

size_t SxLightTool::countLights() const { return shadingModel != nullptr ? shadingModel->lights.size() : 0; }

SxLight* SxLightTool::getSelectedLight()
{
    if (shadingModel != nullptr)
        for (auto& light : shadingModel->lights)
            if (light->selected)
                return light.get();

    return nullptr;
}

void SxLightTool::selectOnly (const SxLight& chosen)
{
    for (auto& light : shadingModel->lights)
        light->selected = light.get() == &chosen;

    buildEditControls (getSelectedLight());
    repaintCanvas();
}

void SxLightTool::reportChange()
{
    if (lightCallback != nullptr)
        lightCallback->lightChanged (getSelectedLight());
}

void SxLightTool::reportSelection()
{
    if (lightCallback != nullptr)
        lightCallback->lightSelected (getSelectedLight());
}

void SxLightTool::setShading (SxShading* shading)
{
    shadingModel = shading;
    buildEditControls (getSelectedLight());
}

void SxLightTool::duplicateSelectedLight()
{
    auto* selected = getSelectedLight();

    if (selected == nullptr)
        return;

    auto& copy = *shadingModel->lights.emplace_back (std::make_unique<SxLight> (*selected));

    for (float* angle : { &copy.lightDirection.azimuth, &copy.lightDirection.elevation })
        *angle += randomUnitFloat() * 0.05f - 0.0025f;

    selectOnly (copy);
    reportChange();
    reportSelection();
}

void SxLightTool::deleteSelectedLight()
{
    if (getSelectedLight() == nullptr || countLights() < 2)
        return;

    auto& lights = shadingModel->lights;
    lights.erase (std::find_if (lights.begin(), lights.end(), [] (auto& light) { return light->selected; }));
    selectOnly (*lights.front());
    reportChange();
    reportSelection();
}

void SxLightTool::resetLights()
{
    waitForPreview();
    shadingModel->clearLights();
    selectOnly (*shadingModel->lights.emplace_back (std::make_unique<SxLight>()));
}

// Directions as places

SxRect SxLightTool::getPictureRect() const
{
    if (documentView == nullptr)
        return {};

    const SxPoint size = documentView->getImageSize();
    const auto corner = documentView->getOffset();
    const float zoom = documentView->getZoom();
    return { corner.x, corner.y, corner.x + std::trunc (size.x * zoom) - 1, corner.y + std::trunc (size.y * zoom) - 1 };
}

SxPoint SxLightTool::getHandlePosition (const SxLight* light) const
{
    const SxRect picture = getPictureRect();
    const auto pixels = pixelsOf (picture);
    const double azimuth = light->lightDirection.azimuth * turn;
    const double reach = root2 * std::cos (light->lightDirection.elevation * quarterTurn);

    return { (float) (pixels.getWidth() * reach * std::cos (azimuth) + picture.left + picture.right) / 2,
             (float) (pixels.getHeight() * reach * std::sin (azimuth) + picture.top + picture.bottom) / 2 };
}

void SxLightTool::setDirectionFromPoint (SxLight* light, const SxPoint& point) const
{
    const SxRect picture = getPictureRect();
    const auto pixels = pixelsOf (picture);
    const double x = (point.x - (picture.left + picture.right) / 2.0) / jmax (1, pixels.getWidth() / 2) / root2;
    const double y = (point.y - (picture.top + picture.bottom) / 2.0) / jmax (1, pixels.getHeight() / 2) / root2;
    const double reach = std::hypot (x, y);

    light->lightDirection.elevation = (float) (std::acos (jmin (reach, 0.99999)) / quarterTurn);

    if (reach > 0)
        light->lightDirection.azimuth = (float) (std::atan2 (y, x) / turn);
}

void SxLightTool::syncFirstLightToHandle()
{
    if (countLights() > 0)
        setDirectionFromPoint (shadingModel->lights.front().get(),
                               getHandlePosition (shadingModel->lights.front().get()));
}

// The buttons of a bulb

bool SxLightTool::showsButtonsFor (const SxLight* light) const { return light->selected && ! hideLightButtons; }

SxRect SxLightTool::getButtonRect (const SxPoint& bulb, int kind) const
{
    switch (kind)
    {
        case deleteButton:
            return HandleButtons::rectAt (bulb, showEditButton ? HandleButtons::above : HandleButtons::left);
        case editButton: return HandleButtons::rectAt (bulb, HandleButtons::left);
        case duplicateButton: return HandleButtons::rectAt (bulb, HandleButtons::right);
        default: return HandleButtons::rectAt (bulb, {});
    }
}

std::vector<SxLightTool::ButtonKind> SxLightTool::getButtonsOf (const SxLight& light) const
{
    if (! showsButtonsFor (&light) || handlesHidden)
        return {};

    std::vector<ButtonKind> kinds;

    if (countLights() > 1)
        kinds.push_back (deleteButton);

    kinds.push_back (duplicateButton);

    if (showEditButton)
        kinds.push_back (editButton);

    return kinds;
}

void SxLightTool::useButton()
{
    if (pressedButton == deleteButton)
        deleteSelectedLight();
    else if (pressedButton == duplicateButton)
        duplicateSelectedLight();
    else if (editedLight != nullptr && editedLight == getSelectedLight())
        showEditCallout (editedLight);
}

// Gestures

bool SxLightTool::pressButtonOf (const SxLight& light)
{
    for (auto kind : getButtonsOf (light))
    {
        if (getButtonRect (getHandlePosition (&light), kind).containsInclusive (pressPosition))
        {
            pressMode = Press::button;
            pressedButton = kind;
            return true;
        }
    }

    return false;
}

bool SxLightTool::grab (const SxLight& light)
{
    grabOffset = differenceOf (getHandlePosition (&light), pressPosition);
    pressMode = vectorLength (grabOffset) < grabDistance ? Press::bulb : Press::nothing;
    return pressMode == Press::bulb;
}

void SxLightTool::inputPressed (const MouseEvent& event)
{
    pressMode = Press::nothing;
    pressPosition = dragPosition = viewPointOf (event);
    editedLight = getSelectedLight();

    if (shadingModel == nullptr || handlesHidden)
        return;

    for (auto& light : shadingModel->lights)
        if (light->selected && (pressButtonOf (*light) || grab (*light)))
            return;

    for (auto& light : shadingModel->lights)
    {
        if (grab (*light))
        {
            selectOnly (*light);
            return reportSelection();
        }
    }
}

void SxLightTool::inputDragged (const MouseEvent& event)
{
    if (pressMode != Press::bulb)
        return;

    SxRect area = grownBounds (bulbRect (sumOf (dragPosition, grabOffset)), 10);
    dragPosition = viewPointOf (event);
    expandBounds (area, bulbRect (sumOf (dragPosition, grabOffset)));
    repaintViewArea (documentView, area);
}

void SxLightTool::inputReleased (const MouseEvent& event)
{
    const Press press = std::exchange (pressMode, Press::nothing);
    auto* light = getSelectedLight();
    repaintCanvas();

    if (press == Press::nothing)
    {
        handlesHidden = ! handlesHidden;
    }
    else if (press == Press::button)
    {
        useButton();
    }
    else if (light != nullptr && pointDistance (viewPointOf (event), pressPosition) >= leastMovement)
    {
        setDirectionFromPoint (light, sumOf (viewPointOf (event), grabOffset));
        reportChange();
    }
}

// Painting

void SxLightTool::paintBulb (Graphics& g, const SxLight& light) const
{
    const bool dragged = light.selected && pressMode == Press::bulb;
    const SxPoint bulb = dragged ? sumOf (dragPosition, grabOffset) : getHandlePosition (&light);
    const char* picture = useAlternateBulbPictures ? (light.selected ? "tool_M_light-bulb_active" : "tool_M_light-bulb")
                                                   : (light.selected ? "tool_light-bulb_active" : "tool_light-bulb");

    g.setOpacity (light.selected ? 0.85f : 1.0f);
    g.drawImage (getInterfaceImage (picture), pixelsOf (bulbRect (bulb)).toFloat());

    for (auto kind : getButtonsOf (light))
        HandleButtons::draw (g,
                             kind == deleteButton ? "butn_close"
                             : kind == editButton ? "butn_edit"
                                                  : "butn_clone",
                             getButtonRect (bulb, kind));
}

void SxLightTool::paintOverlay (Graphics& g, const SxRect&)
{
    if (handlesHidden || shadingModel == nullptr)
        return;

    const Graphics::ScopedSaveState state (g);

    for (auto& light : shadingModel->lights)
        paintBulb (g, *light);
}
