#include "ExampleScenes.h"

#include "engine/design/KelvaneDesign.h"
#include "framework/image/BinaryPack.h"

#include <ctime>

// render_examples FOLDER SIZE SAMPLES [NAME...] renders the example scenes for looking at them: all, or those named.

using namespace KelvaneAssemblyRender;

namespace
{
Image loadWood (const String& name)
{
    KelvaneDesign design;
    design.setWood (name);
    return design.woodImage;
}

ExamplePiece inWood (ExamplePiece piece)
{
    std::vector<FillType> fills;

    for (const auto* wood : { "light_maple_t", "natural_birch_t", "red_cherry_t", "dark_walnut_t", "white_oak_t" })
    {
        KelvaneDesign design;
        design.widthMM = piece.widthMM;
        design.heightMM = piece.heightMM;
        design.setWood (wood);
        fills.push_back (design.getMaterialFill ({}));
    }

    piece.material = [fills] (int sheet) { return fills[(size_t) sheet % fills.size()]; };
    return piece;
}

class Examples
{
public:
    Examples (int pictureSize, int samplesPerAxis)
        : size (pictureSize)
        , samples (samplesPerAxis)
    {
        addBox ("box", piece, [] (auto&) {});
        addBox ("box-pucks-front", piece, [] (auto& s) { s.lightStyle = puckLights, s.view = frontView; });
        addBox ("box-each-layer", piece, [] (auto& s) { s.lightFrom = lightsBelow, s.litLayers = s.spacerLayers; });
        addBox ("box-all-round", piece,
                [] (auto& s) { s.lightFrom = lightsAllRound, s.studio = brightStudio, s.view = frontView; });
        addBox ("box-unlit", piece, [] (auto& s) { s.studio = brightStudio, s.litLayers.clear(); });
        addBox ("box-workbench", piece, [] (auto& s) { s.studio = brightStudio, s.inFrontScene = workbenchBackdrop; });
        addBox ("box-offcuts", piece,
                [this] (auto& s) { s.studio = brightStudio, s.leftovers = piece.makeLeftovers (3); });
        addBox ("box-twelve-sheets", inWood ({ 12, 600, 400 }), [] (auto&) {});
        addBox ("box-ten-metres", { 5, 10000, 10000 }, [] (auto&) {});

        pictures["stack"] = [this] { return renderStack (piece.makeStack(), size, samples); };
        pictures["papercut"] = [this] { return renderPapercut (false); };
        pictures["papercut-lit"] = [this] { return renderPapercut (true); };
        pictures["sign"] = [this] { return renderEdgeLitSign (piece.makeSign(), size); };
        pictures["sign-on-wood"] = [this] { return renderSignOnWood(); };

        addProduct ("pieces", piece.makeLaidOutSheets());
        addProduct ("sticker", { { makeSticker() }, 0.2, {}, slabSurface, printedPieceScene, Colour (0xfff4f2ee) });
        addProduct ("magnet",
                    { { makeSticker() }, 2.5, {}, tableSurface, printedPieceScene, Colour (0xff201e1c), 0.16 });
        addProduct ("pale", { { makeSticker() }, 2.5, {}, paleSurface, printedPieceScene, Colour (0xff201e1c) });
        addProduct ("cling", { { makeSticker() }, 0.2, {}, glassSurface, printedPieceScene, Colour (0xfff4f2ee) });

        const Colour cloth (0xff9cbcd9);
        addProduct ("transfer", { { makeTransferBlankPiece (piece.makePrint(), 200, 150, cloth) },
                                  1.2,
                                  {},
                                  tableSurface,
                                  transferBlankScene,
                                  cloth.darker (0.25f),
                                  0.1 });
    }

    std::map<String, std::function<Image()>> pictures;

private:
    void addBox (const String& name, ExamplePiece boxed, std::function<void (KelvaneBoxScene&)> change)
    {
        pictures[name] = [=]
        {
            KelvaneBoxScene scene;
            const auto pieces = boxed.makeBox (scene);
            change (scene);
            return renderOnOak (pieces, scene);
        };
    }

    void addProduct (const String& name, KelvaneProductScene scene)
    {
        if (scene.surfaceKind == tableSurface)
            scene.surfaceTexture = loadWood ("golden_teak_t");

        pictures[name] = [=] { return render (prepareScene (scene, size, samples)); };
    }

    Image renderOnOak (const ExamplePiece::Pieces& pieces, KelvaneBoxScene scene) const
    {
        scene.tableTexture = loadWood ("white_oak_t");
        return render (prepareLitBox (pieces, scene, size, samples, size < 1000));
    }

    Image renderPapercut (bool lit) const
    {
        KelvaneBoxScene scene;
        const auto pieces = piece.makePapercut (scene);
        scene.innerShadowSoftness = 0.35;
        scene.shadowStrength = 1.7;
        scene.seenShadowDistance = 1.05;
        scene.studio = lit ? darkStudio : brightStudio;

        if (lit)
            scene.litLayers = { scene.spacerLayers.front() };
        else
            scene.leftovers = piece.makeLeftovers (0);

        return renderOnOak (pieces, scene);
    }

    Image renderSignOnWood() const
    {
        auto sign = piece.makeSign();
        sign.baseWidthMM = 220;
        sign.baseHeightMM = 30;
        sign.baseTexture = loadWood ("natural_birch_t");
        return renderEdgeLitSign (sign, size);
    }

    KelvaneScenePiece makeSticker() const
    {
        Path cutLine;
        cutLine.addRoundedRectangle (-3, -3, 86, 66, 5);
        const Image print (Image::ARGB, 1032, 792, true);
        Graphics g (print);
        g.addTransform (AffineTransform::translation (3, 3).scaled (12));
        g.setColour (Colours::white);
        g.fillPath (cutLine);
        g.drawImage (piece.makePrint(), Rectangle<float> (80, 60));
        return { cutLine, {}, FillType (print, AffineTransform::scale (1.0f / 12).translated (-3, -3)) };
    }

    const int size, samples;
    const ExamplePiece piece = inWood ({});
};
}

int main (int argc, char** argv)
{
    if (argc < 4)
    {
        std::cerr << "usage: render_examples FOLDER SIZE SAMPLES [NAME...]" << std::endl;
        return 1;
    }

    ScopedJuceInitialiser_GUI toolkit;
    setBinaryPackSource ([] { return File (CONTENT_PACK).createInputStream(); });
    const auto folder = File::getCurrentWorkingDirectory().getChildFile (String::fromUTF8 (argv[1]));
    const StringArray names (argv + 4, argc - 4);
    const Examples examples (String (argv[2]).getIntValue(), String (argv[3]).getIntValue());

    for (const auto& [name, makePicture] : examples.pictures)
    {
        if (! names.isEmpty() && ! names.contains (name))
            continue;

        const auto start = Time::getMillisecondCounterHiRes();
        const auto startClock = std::clock();
        const auto picture = makePicture();
        std::printf ("%-20s %6.1f s, %6.1f s of all cores together\n", name.toRawUTF8(),
                     (Time::getMillisecondCounterHiRes() - start) / 1000,
                     (double) (std::clock() - startClock) / CLOCKS_PER_SEC);

        MemoryOutputStream png;
        PNGImageFormat().writeImageToStream (picture, png);

        if (! folder.createDirectory()
            || ! folder.getChildFile (name + ".png").replaceWithData (png.getData(), png.getDataSize()))
            return 1;
    }

    return 0;
}
