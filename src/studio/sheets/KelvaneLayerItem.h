#pragma once

#include "framework/layers/LayerItem.h"

class KelvaneEffect;

/** The row of a sheet layer. That of a Design sheet has a button that opens the Sheet Editor, but not in the editor's
   own panel. */
class KelvaneLayerItem : public LayerItem
{
public:
    explicit KelvaneLayerItem (KelvaneEffect&);

    void buildContent() override;
    void updateComponent() override;

private:
    KelvaneEffect& sheet;
    SxImageButton* editButton = nullptr; // child
};
