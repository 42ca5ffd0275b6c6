#pragma once

#include "framework/appframe/application/TamsoMainWindow.h"
#include "framework/core/SxPropertySet.h"
#include "studio/app/KelvaneStudioAppComponent.h"
#include "studio/sheets/KelvaneEffect.h"
#include "support/EventLoop.h"
#include "support/TestDialogs.h"

#include <gtest/gtest.h>

/** The first component of that name inside another one. */
template <class Type>
Type& findChild (Component& parent, const String& name)
{
    std::function<Component*(Component&)> find = [&] (Component& component) -> Component*
    {
        for (auto* child : component.getChildren())
            if (auto* found = child->getName() == name ? child : find (*child))
                return found;

        return nullptr;
    };

    auto* found = dynamic_cast<Type*> (find (parent));
    EXPECT_NE (found, nullptr) << name;
    return *found;
}

/** The product in its window, with a home folder of its own and answered dialogs. */
class Product : public testing::Test
{
protected:
    Product();
    ~Product() override;

    static void runMessages (int milliseconds = 50) { runFor (milliseconds); }

    void newProject (double widthMM = 120, double heightMM = 80);

    /** A frame as large as the page. */
    KelvaneDesign makeDesign (Colour) const;

    /** The box is in fractions of the sheet. */
    static void addShape (KelvaneDesign&, int shape, Rectangle<float> box);

    static void addLettering (KelvaneDesign&, const String& text, Point<float> scale);

    /** On top of the others; records an undo state. */
    KelvaneEffect& addSheet (const KelvaneDesign&);

    /** A sheet with a frame and a shape in it, on top of the others; records an undo state. */
    KelvaneEffect& addDesignSheet (Colour, int shape = 3);

    /** What the user sees. */
    SxRef<SxImageRgbaBytes> takePicture();

    /** The layers as a project holds them, for comparing. */
    StringPairArray saveStack() const;

    bool isClean() const { return app->getUserSettings()->getBoolValue ("freshProject", true); }

    const File folder;
    TestDialogs* dialogs;
    std::unique_ptr<KelvaneStudioAppComponent> app;
    std::unique_ptr<TamsoMainWindow> window;
};
