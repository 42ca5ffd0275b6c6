#pragma once

#include "framework/appframe/AppDialogs.h"

/** Answers every question at once and keeps what was shown. */
class TestDialogs : public AppDialogs
{
public:
    /** Takes the place of the toolkit's boxes until AppDialogs::replace (nullptr). */
    static TestDialogs* install()
    {
        auto answering = std::make_unique<TestDialogs>();
        auto* dialogs = answering.get();
        AppDialogs::replace (std::move (answering));
        return dialogs;
    }

    void showMessage (MessageBoxIconType, const String& title, const String& text) override
    {
        shown.add (title + ": " + text);
    }

    void ask (const String& title, const String& text, bool, std::function<void (int)> answered) override
    {
        shown.add (title + ": " + text);
        answered (answer);
    }

    void confirm (const String& title, const String& text, const String&, const String&,
                  std::function<void (bool)> answered) override
    {
        shown.add (title + ": " + text);
        answered (answer == 1);
    }

    void chooseFile (const String& title, const File& start, const String& patterns, bool save,
                     std::function<void (File)> chosen) override
    {
        shown.add (title);
        proposed = start;
        chosen (save ? withFinalExtension (file, patterns) : file);
    }

    void chooseFolderName (const String& title, const File& start, std::function<void (File)> chosen) override
    {
        chooseFile (title, start, {}, true, std::move (chosen));
    }

    bool openAddress (const String& address) override
    {
        shown.add (address);
        return isAllowedAddress (address);
    }

    /** What was shown since the last call. */
    StringArray takeShown() { return std::exchange (shown, {}); }

    StringArray shown; // "title: text"
    int answer = 1;    // 1 yes, 2 no, 0 cancel
    File file;         // what a chooser gives
    File proposed;     // where the last chooser started
};
