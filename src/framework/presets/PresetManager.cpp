#include "framework/presets/PresetManager.h"

#include "framework/core/ProductFolder.h"
#include "framework/presets/PresetManagerCallback.h"
#include "framework/widgets/base/RelativeBounds.h"

/** Lies under the bar, which covers it exactly. */
struct PresetManager::Dock : public Component
{
    explicit Dock (PresetManager& b)
        : Component ("presetBarDock")
        , bar (&b)
    {
        setInterceptsMouseClicks (false, false);
    }

    void moved() override { placeBar(); }
    void resized() override { placeBar(); }

    void placeBar()
    {
        if (bar != nullptr)
            bar->setBounds (getBounds());
    }

    Component::SafePointer<PresetManager> bar;
};

PresetManager::PresetManager() { setOpaque (false); }

PresetManager::~PresetManager()
{
    deleteAllChildren();
    delete dock.getComponent();
}

void PresetManager::createDock()
{
    if (getParentComponent() == nullptr || dock != nullptr)
        return;

    dock = new Dock (*this);
    dock->setBounds (getBounds());
    getParentComponent()->addChildComponent (dock);
    setComponentID ("presetManagerPanel");
}

Component* PresetManager::getDockComponent() { return dock != nullptr ? dock.getComponent() : this; }

File PresetManager::getPresetRootFolder() const { return getProductFolder().getChildFile ("EffectPresets"); }
File PresetManager::getCategoryFolder() const { return getPresetRootFolder(); }
File PresetManager::getLayerPresetFolder() const { return getProductFolder().getChildFile ("Layer_Presets"); }

void PresetManager::applyPreset (const String& path)
{
    if (callback != nullptr)
        callback->applyPreset (path);
}

std::vector<File> PresetManager::listAllPresetFiles() const
{
    const auto files = getPresetRootFolder().findChildFiles (File::findFiles, true, "*.pre;*.prel");
    return { files.begin(), files.end() };
}

void PresetManager::slideOpen()
{
    if (getNumChildComponents() == 0)
        return; // nothing to show

    const auto height = getDockComponent()->getHeight();
    setRelativeBounds (*getDockComponent(),
                       "0, parent.height - " + String (height) + ", left + parent.width, top + " + String (height));
}
