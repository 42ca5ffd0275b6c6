#include "engine/export/pictures/PrintPicture.h"

#include "framework/core/CheckedImage.h"

namespace
{
constexpr double inchMM = 25.4;

/** A clear picture of an area of the page, at 300 dots to the inch or what the longest side allows. */
struct PrintSheet
{
    PrintSheet (Rectangle<float> areaMM, double mostPixels)
    {
        const auto longerSide = jmax ((double) areaMM.getWidth(), (double) areaMM.getHeight(), 1.0);
        const auto pixelsPerMM = jmin (300.0 / inchMM, mostPixels / longerSide);
        const auto toPixels = [=] (float sizeMM) { return jmax (1, (int) std::ceil (sizeMM * pixelsPerMM)); };

        picture = createCheckedImage (Image::ARGB, toPixels (areaMM.getWidth()), toPixels (areaMM.getHeight()), true);
        picture.getProperties()->set ("resX", pixelsPerMM * inchMM); // so that it is printed at its size
        picture.getProperties()->set ("resY", pixelsPerMM * inchMM);
        fromPage = AffineTransform::translation (-areaMM.getPosition()).scaled ((float) pixelsPerMM);
    }

    Image picture;
    AffineTransform fromPage;
};
}

Image renderTransferPrint (const std::vector<KelvaneExportLayer>& layers, const Path& piece)
{
    if (layers.empty() || piece.isEmpty())
        return {};

    const auto [print, toPrint] = PrintSheet (piece.getBounds(), 4000);
    Graphics g (print);

    for (const auto& layer : layers)
    {
        g.setColour (layer.colour);
        g.fillPath (layer.outline, toPrint);
    }

    return print;
}

Image renderPrintImage (const Image& documentPicture, Rectangle<float> pageMM, const Path& piece, const Path& cutLine,
                        bool mirrored)
{
    if (documentPicture.isNull() || cutLine.isEmpty())
        return {};

    auto [print, toPrint] = PrintSheet (cutLine.getBounds(), 8000);

    if (mirrored)
        toPrint = toPrint.scaled (-1, 1).translated ((float) print.getWidth(), 0);

    Graphics g (print);
    g.setColour (Colours::white);
    g.fillPath (cutLine, toPrint);
    g.reduceClipRegion (piece, toPrint);
    g.setImageResamplingQuality (Graphics::highResamplingQuality);
    g.drawImageTransformed (documentPicture,
                            AffineTransform::scale (pageMM.getWidth() / (float) documentPicture.getWidth(),
                                                    pageMM.getHeight() / (float) documentPicture.getHeight())
                                .followedBy (toPrint));
    return print;
}
