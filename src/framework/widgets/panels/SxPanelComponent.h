#pragma once

#include "framework/widgets/base/SxComponent.h"

/** The framed panel under dialogs and side panels: title band, body with a dark well, bottom band. Construct it, set
    size and title, call buildFrame once, then add the content. */
class SxPanelComponent : public SxComponent
{
public:
    SxPanelComponent (bool noTitleBand, bool extraBottomMargin);
    ~SxPanelComponent() override;

    void setTitle (const String&);

    virtual void buildFrame();
    /** Builds the title band into the container and the title label. */
    virtual void buildDecoration (Component& container);

private:
    bool noTitleBand, extraBottomMargin;
    String title;
    Label* titleLabel = nullptr; /**< absent until the frame is built */
};
