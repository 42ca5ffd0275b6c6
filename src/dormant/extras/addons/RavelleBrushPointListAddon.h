#pragma once

#include "dormant/extras/addons/StrokeListAddon.h"
#include "dormant/extras/addons/SxRavelleStroke.h"
#include "dormant/extras/tools/SxEyeDropperTool.h"
#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/colour/SxColorPickerCallback.h"
#include "framework/widgets/host/SxToolCallback.h"

class SxLabelColorPickerWithColorHistory;
class SxLayoutComponent;
class SxTabController;

/** Gives a layer a colour brush, an eraser and an eye-dropper, with a settings page for each. It records the strokes
    and draws them into masks; what colour they and the eye-dropper's picks come to is the layer's matter. The brush's
    colour is kept in the user's settings too. */
class RavelleBrushPointListAddon : public StrokeListAddon<SxRavelleStroke>,
                                   public SxColorPickerCallback,
                                   public SxToolCallback,
                                   public Button::Listener,
                                   public Slider::Listener,
                                   public SxEyeDropperToolCallback
{
public:
    /** Hears of segments, of the ends of lines and of picks. */
    struct Observer : SxBrushLineToolCallback, SxEyeDropperToolCallback
    {
    };

    /** The numbers are stored. */
    enum Tool
    {
        noTool = -1,
        paintTool,
        eraseTool,
        selectionTool
    };

    RavelleBrushPointListAddon (Layer*, int fillState);
    ~RavelleBrushPointListAddon() override;

    void drawLineSegment (SxBrushLineTool*, const SxPoint& to, const SxPoint& from, SxBrush*, bool erases) override;
    void lineFinished (SxBrushLineTool*, const std::vector<SxPoint>&) override;
    bool keyPressed (int keyCode) override;

    virtual bool isPaintToolSelected() const { return brushOnTool != nullptr && selectedTool == paintTool; }
    virtual bool isEraseToolSelected() const { return brushOffTool != nullptr && selectedTool == eraseTool; }
    virtual void activateSelectedTool();

    /** The layer lays the page out afterwards. */
    virtual void buildEffectUI (SxLayoutComponent* page);

    void updateEffectUI() override;
    bool controlChanged (Component*) override;
    void createTools (Layer*) override;
    void attach (Layer*) override;
    void loadFromPropertySet (SxPropertySet&, LayerSaveOptions) override;
    void saveToPropertySet (SxPropertySet&, LayerSaveOptions) override;
    void destroyEffectUI() override;

    void colourChanged (Component* picker, SxRgbaPixel) override;
    void toolControlChanged (Component* control) override { controlChanged (control); }
    void toolActivated (Component* tool, bool on) override;
    void buttonClicked (Button* button) override { controlChanged (button); }
    void sliderValueChanged (Slider* slider) override { controlChanged (slider); }
    void colourPicked (SxEyeDropperTool*, const SxPoint&, bool shiftDown) override;

    // One for all of these add-ons
    static float sharedBrushSize, sharedBrushOpacity, sharedHueVariance;
    static constexpr float sharedBrushSoftness = 1;
    static int selectedTool;

    SxRgbaPixel currentColour { 255, 255, 128, 128 };
    String paletteLabelText;
    Observer* strokeObserver = nullptr;

    Component::SafePointer<SxEyeDropperTool> eyeDropperTool;

    /** Disabled until the layer has a colour selection and enables it. */
    Component::SafePointer<Button> clearSelectionButton;

protected:
    void createToolsWith (const String& paintTooltip, const String& paintPicture);

private:
    /** Controls report through an operation that has the name of the add-on's own, but no result. */
    struct ControlListener : SxControlChangedCallback
    {
        explicit ControlListener (AddonCallback& addonToTell)
            : addon (addonToTell)
        {
        }
        void controlChanged (Component* control) override { addon.controlChanged (control); }
        AddonCallback& addon;
    };

    void drawInto (SxImageAlphaByte&, const std::vector<SxRavelleStroke>&) const override;

    /** In the order of Tool; null while there are none. */
    std::array<SxTool*, 3> getTools() const { return { brushOnTool, brushOffTool, eyeDropperTool }; }

    void addToolOptions (SxTool&, Layer&);
    void addBrushRows (SxLayoutComponent&, const String& suffix, const String& sizeTooltip);
    void addColourRow (SxLayoutComponent&);
    void addSelectionRows (SxLayoutComponent&);
    void leaveColourHistory();
    void saveColourSetting() const;

    ControlListener controlListener { *this };
    Component::SafePointer<SxLabelColorPickerWithColorHistory> colourPickerRow;
    Component::SafePointer<SxLayoutComponent> settingsPanel;
    Component::SafePointer<SxTabController> toolTabs;
    bool uiBuilt = false;
};

/** The same for painting with the picture's own colours: there is no colour to choose. */
class RavelleColorizeBrushPointListAddon : public RavelleBrushPointListAddon
{
public:
    using RavelleBrushPointListAddon::RavelleBrushPointListAddon;

    int paintStyle() const override { return 2; }

    void createTools (Layer*) override
    {
        createToolsWith ("Paint using the original color : keyboard ( B )", "icon_Mtab_brush_orig");
    }
};
