#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

/** Base of lists of pictures in categories; a class that derives from it implements the listeners. */
class CategoryImageList : public SxComponent,
                          public Button::Listener,
                          public MultiTimer,
                          public ChangeListener,
                          public AsyncUpdater,
                          public SxControlChangedCallback,
                          public KeyListener
{
public:
    ~CategoryImageList() override { deleteAllChildren(); }

    /** The focused child's keys and the component's own are told apart by the originating component. */
    using KeyListener::keyPressed;
    using KeyListener::keyStateChanged;
    using SxComponent::keyPressed;
    using SxComponent::keyStateChanged;
};
