#include "framework/widgets/looks/SxMainLookAndFeel.h"
#include "studio/vectorpanel/KelvaneVectorizeWizard.h"

// vectorpanel_window [WIDTHxHEIGHT] [PICTURE]: Build writes the pieces to vectorpanel.svg in the folder for temporary
// files.
class PanelWindow : public DocumentWindow
{
public:
    PanelWindow (int width, int height, const File& picture)
        : DocumentWindow ("Vectorize Image", Colours::black, allButtons)
        , panel ([] (const auto& result, const auto&, const auto&, const String& name) { write (result, name); },
                 [] { JUCEApplicationBase::quit(); })
    {
        setUsingNativeTitleBar (true);
        setResizable (true, false);
        setContentNonOwned (&panel, false);
        setContentComponentSize (width, height);
        setVisible (true);
        panel.open ({}, {}, {}, false);
        panel.grabKeyboardFocus();

        if (picture != File())
            panel.loadImageFile (picture);
    }

    void closeButtonPressed() override { JUCEApplicationBase::quit(); }

private:
    static void write (const KelvaneTraceResult& result, const String& name)
    {
        String svg;
        svg << "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 " << result.width << " " << result.height
            << "\"><title>" << name << "</title>\n";

        for (const auto& piece : result.pieces)
            svg << "<path fill-rule=\"evenodd\" fill=\"#" << piece.colour.toDisplayString (false) << "\" d=\""
                << piece.outline.toString().toUpperCase().removeCharacters ("A") << "\"/>\n";

        File::getSpecialLocation (File::tempDirectory)
            .getChildFile ("vectorpanel.svg")
            .replaceWithText (svg + "</svg>\n");
    }

    KelvaneVectorizeWizard panel;
    TooltipWindow tooltips;
};

class PanelApplication : public JUCEApplication
{
public:
    const String getApplicationName() override { return "Vectorize Image"; }
    const String getApplicationVersion() override { return "1"; }
    bool moreThanOneInstanceAllowed() override { return true; }

    void initialise (const String&) override
    {
        LookAndFeel::setDefaultLookAndFeel (&look);
        auto size = Point<int> (1280, 800);
        File picture;

        for (const auto& argument : getCommandLineParameterArray())
            if (argument.containsOnly ("0123456789x"))
                size = { argument.getIntValue(), argument.fromFirstOccurrenceOf ("x", false, false).getIntValue() };
            else
                picture = File::getCurrentWorkingDirectory().getChildFile (argument);

        window = std::make_unique<PanelWindow> (size.x, size.y, picture);
    }

    void shutdown() override
    {
        window = nullptr;
        LookAndFeel::setDefaultLookAndFeel (nullptr);
    }

private:
    SxMainLookAndFeel look;
    std::unique_ptr<PanelWindow> window;
};

START_JUCE_APPLICATION (PanelApplication)
