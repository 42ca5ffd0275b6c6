#pragma once

#include "framework/core/toolkit.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

class DocumentHost;
class LayerCallback;
class SxImageRgbaBytes;
struct SxRect;
class SxTool;

/** The main component as controls, layers and tools see it, so that they are built and tested without the frame.
    Everything has a harmless default; a test overrides what it watches. Message thread only. */
class AppHost : public SxControlChangedCallback
{
public:
    AppHost() = default;
    virtual ~AppHost();

    /** null without a main component, as in most tests */
    static AppHost* getInstance() noexcept;
    static void setInstance (AppHost*) noexcept;

    /** The component that dialogs, alerts and call-outs are added to. */
    virtual Component* getMainComponent() { return nullptr; }
    virtual Component* getMainWindow() { return nullptr; }
    /** the right-hand column, and the tab pages inside it */
    virtual Component* getEffectControlPanel() { return nullptr; }
    virtual Component* getMainTabController() { return nullptr; }
    virtual DocumentHost* getDocumentHost() { return nullptr; }
    virtual LayerCallback* getLayerCallback() { return nullptr; }

    /** A panel becomes modal and the main controls are blocked until the last one has ended. kind 1 for dialogs and
        alerts, 0 for everything else. Ending a panel twice is harmless. */
    virtual void beginModalPanel (Component* panel, int kind = 0) {}
    virtual void endModalPanel (Component* panel) {}
    /** The kind that was begun last; 1 again once no panel is modal. */
    virtual int getModalPanelKind() const { return 1; }
    /** true while the program is going down: call-outs then stay until they are deleted */
    virtual bool isQuitRequested() const { return false; }

    /** Lets the user choose a file to open; an empty file when the dialog is cancelled. */
    virtual void chooseFile (const String& title, const String& patterns, std::function<void (const File&)> chosen)
    {
        chosen ({});
    }

    /** Does a job that may take seconds on another thread, and returns when it is done. The window goes on turning. */
    virtual void runWithSpinner (const String& message, std::function<void()> job) { job(); }

    virtual PropertiesFile* getUserSettings() { return nullptr; }
    virtual void setUseImageLocation (bool) {}
    virtual void applyTooltipSetting() {}
    virtual void disableTooltips() {}
    virtual void rebuildDefaultPresets() {}

    virtual String getProductDisplayName() const { return {}; }
    virtual String getShortProductName() const { return getProductDisplayName(); }
    virtual bool isLaunchKind (int kind) const { return kind == 0; } /**< see LaunchKind; 0 is a plain start */
    /** layers above the base; -1 for no limit */
    virtual int getMaximumLayerCount() const { return -1; }
    virtual bool isLayeredFrameForCrop() const { return false; }

    /** the frame's own tools in strip order, and the one that is active when no other is */
    virtual std::vector<SxTool*> getFrameTools() const { return {}; }
    virtual SxTool* getDefaultTool() { return nullptr; }

    /** The last flattened preview, borrowed; null before the first one. */
    virtual SxImageRgbaBytes* getFlattenedImage() { return nullptr; }
    virtual void renderArea (const SxRect& area, bool interactive = false) {}
    virtual void prepareWorkingImage() {}
};
