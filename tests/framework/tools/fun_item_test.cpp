#include "framework/tools/SxFunItem.h"

#include "framework/core/SxPropertySet.h"
#include "support/EventLoop.h"
#include "support/TestView.h"

#include <gtest/gtest.h>

namespace
{
class EditableItem : public SxFunItem
{
public:
    explicit EditableItem (int& countToUse)
        : count (countToUse)
    {
    }

    void showItemEditor() override { ++count; }

    int& count;
};
}

TEST (FunItem, ComesBackScaledToTheDocument)
{
    TestView small (1.0f, {}, { 1000, 500 }), large (1.0f, {}, { 2000, 1000 });
    SxFunItem item;
    item.documentView = &small;
    item.center = { 200, 100 };
    item.scale = { 50, 40 };
    item.orientation = 0.5;
    item.locked = true;
    SxPropertySet set;
    item.saveToPropertySet (set);

    SxFunItem loaded;
    loaded.documentView = &large;
    loaded.loadFromPropertySet (set);
    EXPECT_EQ (loaded.center.x, 400);
    EXPECT_EQ (loaded.scale.y, 80);
    EXPECT_EQ (loaded.orientation, 0.5);
    EXPECT_TRUE (loaded.locked);

    set.setStringValue ("centerX", "nan");
    set.setStringValue ("imageSize.x", "inf");
    loaded.loadFromPropertySet (set);
    EXPECT_EQ (loaded.center.x, 400);
}

TEST (FunItem, CopiesItsOwnPictureAndSharesOthers)
{
    SxFunItem item;
    item.picture = makeRef<SxImageRgbaBytes> (4, 4);
    item.ownsPicture = true;

    const std::unique_ptr<SxFunItem> copy (item.clone());
    copy->copyFrom (item);
    EXPECT_NE (copy->getDisplayImage(), item.getDisplayImage());
    EXPECT_TRUE (copy->getDisplayImage()->equals (*item.getDisplayImage()));

    item.ownsPicture = false;
    EXPECT_EQ (SxFunItem (item).getDisplayImage(), item.getDisplayImage());
}

TEST (FunItem, OpensNoEditorAfterItsEnd)
{
    int opened = 0;
    EditableItem item (opened);
    item.openEditMenu();

    {
        EditableItem gone (opened);
        gone.openEditMenu();
    }

    runFor (20);
    EXPECT_EQ (opened, 1);

    item.createEditPanel();
    item.createEditPanel();
    EXPECT_NE (item.editPanel, nullptr);
}
