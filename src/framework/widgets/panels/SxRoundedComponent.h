#pragma once

#include "framework/widgets/base/SxComponent.h"

/** The rounded ground of dialogs and editors, with an optional header, footer and soft shadow around it. */
class SxRoundedComponent : public SxComponent
{
public:
    SxRoundedComponent (const String& name, float sizeValue, bool header, bool topCornersOnly, bool dropShadow,
                        bool footer);
    ~SxRoundedComponent() override;

    void paint (Graphics&) override;
    void resized() override;

    virtual void rebuildShapes();

protected:
    float outlineThickness = 3.0f;
    int footerHeight = 30;
    int sizeValue;
    bool header, topCornersOnly, footer;
    bool squareBody = false;
    bool dropShadow; /**< leaves 30 pixels around the body */

private:
    Path bodyPath, headerPath, footerPath;
    Image shadowImage; /**< built at the first size and stretched from then on */
};
