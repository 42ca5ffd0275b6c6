#pragma once

#include "framework/presets/PresetHost.h"

class GenericAppComponent;

/** The main component as its preset bar sees it. */
class FramePresetHost : public PresetHost
{
public:
    explicit FramePresetHost (GenericAppComponent& owner)
        : frame (owner)
    {
    }

    bool isLayeredFrame() const override;
    bool hasProjectsPresetCategory() const override;
    String getProjectFileExtension() const override;
    bool hasSourceImage() const override;
    StringArray getEffectTypeNames() const override;
    StringArray getEffectDefaultNames() const override;
    String getActiveEffectDefaultName() const override;
    Image readThumbnail (const File&) const override;
    void showSavePresetDialog() override;
    void offerNewDocument() override;
    void confirm (const String& title, const String& text, std::function<void()> confirmed) const override;
    bool canRestorePreset (const File&) const override;
    void showActivityContainer (const String& message) override;
    void removeActivityContainer() override;
    void openProjectWithPrompt (const File&) override;
    void saveProject (const File&) override;

private:
    GenericAppComponent& frame;
};
