#include "Product.h"

#include "engine/laser/LaserJobs.h"
#include "engine/laser/simulators/GrblOnTerminal.h"
#include "engine/sheetbuild/GeosArea.h"
#include "framework/core/OutsideText.h"
#include "framework/image/BinaryPack.h"
#include "framework/image/ImageDecoder.h"
#include "framework/image/ImageEncoder.h"
#include "framework/presets/PresetFolders.h"
#include "framework/presets/PresetManager.h"
#include "studio/editor/KelvaneDesignEditor.h"
#include "studio/laserdialog/KelvaneLaserDialog.h"
#include "studio/vectorpanel/KelvaneVectorizeWizard.h"

// One piece from an empty home folder to the laser, step by step as a maker goes.

namespace
{
using Lines = std::vector<Line<double>>;

/** The cut edges below the layer of that name, in the drawing's millimetres. */
void collectEdges (const XmlElement& element, const String& layer, AffineTransform outer, bool inLayer, Lines& edges)
{
    const auto m =
        StringArray::fromTokens (element.getStringAttribute ("transform").removeCharacters ("matrix()"), false);
    const auto n = [&m] (int i) { return m[i].getFloatValue(); };
    const auto transform =
        m.isEmpty() ? outer : AffineTransform (n (0), n (2), n (4), n (1), n (3), n (5)).followedBy (outer);
    inLayer = inLayer || element.getStringAttribute ("inkscape:label").endsWith (layer);

    if (inLayer && element.hasTagName ("path") && ! element.getBoolAttribute ("data-engrave"))
    {
        const auto path = Drawable::parseSVGPath (element.getStringAttribute ("d"));

        for (PathFlatteningIterator edge (path, transform, 0.002f); edge.next();)
            edges.emplace_back (edge.x1, edge.y1, edge.x2, edge.y2);
    }

    for (auto* child : element.getChildIterator())
        collectEdges (*child, layer, transform, inLayer, edges);
}

/** The feed moves of a job. */
Lines readCuts (const StringArray& gcode)
{
    Lines cuts;
    Point<double> head;

    for (auto& line : gcode)
    {
        const auto word = [&line] (const char* letter)
        { return line.fromFirstOccurrenceOf (letter, false, false).getDoubleValue(); };
        const Point<double> target (line.contains ("X") ? word ("X") : head.x,
                                    line.contains ("Y") ? word ("Y") : head.y);

        if (line.startsWith ("G1") && target != head)
            cuts.emplace_back (head, target);

        head = target;
    }

    return cuts;
}

Point<double> getCorner (const Lines& lines)
{
    auto corner = lines.at (0).getStart();

    for (auto& line : lines)
        corner = { jmin (corner.x, line.getStartX()), jmin (corner.y, line.getStartY()) };

    return corner;
}

/** How far a corner of the one lies from the other at most, when both are moved to the origin. */
double getLargestGap (const Lines& from, const Lines& to)
{
    const auto shift = getCorner (to) - getCorner (from);
    double largest = 0;

    for (auto& line : from)
    {
        auto nearest = std::numeric_limits<double>::max();
        Point<double> foot;

        for (auto& other : to)
            nearest = jmin (nearest, other.getDistanceFromPoint (line.getStart() + shift, foot));

        largest = jmax (largest, nearest);
    }

    return largest;
}

struct WholePiece : Product
{
    template <class Type>
    Type& find (const String& name)
    {
        return findChild<Type> (*app, name);
    }

    void press (const String& name)
    {
        ASSERT_TRUE (waitUntil ([&] { return find<Button> (name).isEnabled(); }, 120000)) << name;
        find<Button> (name).triggerClick();
        runMessages();
    }

    void finishWork()
    {
        ASSERT_TRUE (waitUntil ([this] { return ! app->isBusy() && app->areMainControlsEnabled(); }, 120000));
    }

    void applyBundledPreset()
    {
        const auto pack = File (KELVANE_PROGRAM).getSiblingFile ("Kelvane.bin");
        setBinaryPackSource ([pack] { return pack.createInputStream(); });
        app->rebuildEffectPresets();
        newProject (120, 90);
        finishWork();
        app->presetManager->presetChosen (getEffectPresetsFolder().getChildFile ("Landscapes/Old Oak.pre"));
        ASSERT_TRUE (waitUntil ([this] { return app->getDesignSheets().size() >= 3; }, 120000));
        finishWork();
    }

    void letterTheFrontSheet()
    {
        app->openDesignEditor (app->getDesignSheets().back());
        app->getOpenEditor()->addItem (KelvaneDesignItem::text);
        app->getOpenEditor()->generateBridges (true);
        finishWork();
        app->getDesignSheets().back()->name = "Lettered";
    }

    void bringInAPicture()
    {
        Image picture (Image::ARGB, 120, 90, true);
        picture.clear ({ 10, 10, 30, 20 }, Colours::orange);
        const auto file = folder.getChildFile ("Sun.png");

        {
            FileOutputStream stream (file);
            encodePng (picture, stream);
        }

        app->vectorizePicture (file);
        press ("traceBuild");
        finishWork();
    }

    void saveAndReopen()
    {
        dialogs->file = folder.getChildFile ("Gift.tkv");
        app->showSaveProjectDialog (false);
        ASSERT_TRUE (waitUntil ([this] { return isClean(); }));
        const auto numSheets = app->getSheets().size();

        newProject();
        app->openProjectWithPrompt (dialogs->file);
        ASSERT_TRUE (waitUntil ([&] { return app->getSheets().size() == numSheets; }, 120000));
        finishWork();
    }

    Lines exportAndReadTheFrontSheet()
    {
        dialogs->file = folder.getChildFile ("Gift");
        app->startExport();
        press ("svgExportApply");
        finishWork();

        Lines edges;

        if (const auto drawing = parseXmlText (dialogs->file.getChildFile ("SVG Files/Gift.svg").loadFileAsString()))
            collectEdges (*drawing, "Lettered", {}, false, edges);

        return edges;
    }

    Lines cutTheFrontSheet()
    {
        GrblOnTerminal grbl;
        forgetLaser (grbl.getPort());
        grbl.get()->speedUp = 200;
        app->getUserSettings()->setValue ("KelvaneLaserDevice",
                                          writeLaserDeviceText ({ 2, usbSerial, grbl.getPort() }));
        app->getUserSettings()->setValue ("KelvaneLaserDefaults", R"(<LaserDefaults speed="600" power="80"/>)");
        app->openLaserDialog();
        press ("laserStart");

        EXPECT_TRUE (waitUntil ([&] { return grbl.get()->burntMM > 0; }));
        EXPECT_TRUE (
            waitUntil ([&] { return find<Button> ("laserStart").isEnabled() && grbl.get()->isAtRest(); }, 240000));
        EXPECT_FALSE (grbl.get()->isBeamOn());

        const auto cuts = readCuts (grbl.get()->executed);
        const auto length = std::accumulate (cuts.begin(), cuts.end(), 0.0,
                                             [] (double sum, auto& cut) { return sum + cut.getLength(); });
        EXPECT_NEAR (grbl.get()->burntMM, length, length / 100);
        return cuts;
    }
};
} // namespace

TEST_F (WholePiece, whatIsBurntIsWhatWasExported)
{
    ASSERT_NO_FATAL_FAILURE (applyBundledPreset());
    const auto itemsBefore = app->getDesignSheets().back()->getDesign().items.size();
    ASSERT_NO_FATAL_FAILURE (letterTheFrontSheet());
    ASSERT_NO_FATAL_FAILURE (bringInAPicture());
    ASSERT_NO_FATAL_FAILURE (saveAndReopen());

    EXPECT_EQ (app->getSheets().back()->kind, SheetKind::image);
    const auto& front = *app->getDesignSheets().back();
    EXPECT_EQ (front.getDesign().items.size(), itemsBefore + 1);
    EXPECT_EQ (GeosArea (front.buildResult.outline).parts().size(), 1u);

    const auto exported = exportAndReadTheFrontSheet();
    ASSERT_GT (exported.size(), 100u);

    dialogs->file = folder.getChildFile ("Lit.png");
    app->getCommandManager().invokeDirectly (saveBoxPictureCommand, false);
    press ("boxPictureSave");
    finishWork();
    EXPECT_EQ (decodeImage (dialogs->file).getWidth(), app->pictureSizes.saved);

    const auto burnt = cutTheFrontSheet();
    ASSERT_FALSE (burnt.empty());
    EXPECT_LT (getLargestGap (burnt, exported), 0.02);
    EXPECT_LT (getLargestGap (exported, burnt), 0.02);
}
