#pragma once

#include "framework/core/toolkit.h"

class GenericAppComponent;
class KeyboardNavigation;

/** The one top-level window. It builds the main component while it is made, remembers its place, and does not own what
   it shows. */
class TamsoMainWindow : public DocumentWindow, private Timer
{
public:
    explicit TamsoMainWindow (GenericAppComponent*, bool onScreen = true);
    ~TamsoMainWindow() override;

    void resized() override;
    void moved() override;
    void closeButtonPressed() override;
    void activeWindowStatusChanged() override;

    /** The display gives the keyboard to the window itself, but keys are meant for what it shows. */
    void focusGained (FocusChangeType) override;

    /** All that the toolkit does when the keyboard arrives while a dialog is open, which has to take it here. */
    void broughtToFront() override;

    static constexpr Point<int> smallestSize { 1024, 660 }; // with its frame

    GenericAppComponent* const mainComponent;

private:
    void limitSize (Point<int> smallest);
    void growToSmallestSize();
    void keepWindowState();
    void timerCallback() override;

    std::unique_ptr<LookAndFeel> windowLookAndFeel;
    std::unique_ptr<KeyboardNavigation> keyboardNavigation;
    String savedWindowState;
    bool windowStatePending = false;
    bool windowStateSavingEnabled = false; // once the saved state was read
};

/** What a start with these arguments opens: "-r input, output" processes one picture without a window's help, anything
    else is the path of a file. */
void applyCommandLine (TamsoMainWindow&, const StringArray& parameters);

/** Opens a file that another start has handed over. */
void openFileFromCommandLine (TamsoMainWindow&, const String& path);

void openDroppedFiles (TamsoMainWindow&, StringArray& files);

/** The size of the main component on a desktop of that width. */
Point<int> getInitialWindowSize (int desktopWidth);
