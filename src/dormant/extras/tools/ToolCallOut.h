#pragma once

#include "framework/core/toolkit.h"

class DocumentHost;
class SxCallOutBox;
class SxControlChangedCallback;
class SxLayoutComponent;
struct SxPoint;

/** The modal bubble in which a canvas tool shows a column of controls, and that column. */
class ToolCallOut
{
public:
    ToolCallOut();
    ~ToolCallOut();

    /** An empty column, in place of whatever was there. */
    SxLayoutComponent* createContent (int height);

    /** Points at a place of the view: from that far below it when there is room, else from that far above. The listener
        hears of its closing, under the name, and then calls close. */
    void show (const String& name, SxControlChangedCallback* listener, DocumentHost&, const SxPoint& viewPoint,
               int distanceBelow, int distanceAbove);

    void close();

private:
    std::unique_ptr<SxLayoutComponent> content;
    Component::SafePointer<SxCallOutBox> box; // the main component may delete it first
};
