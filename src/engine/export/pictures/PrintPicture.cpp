#include "engine/export/pictures/PrintPicture.h"

Image renderPrintPicture (const Image& documentPicture, Rectangle<float> pageMM, const Path& piece, const Path& cutLine,
                          bool mirrored)
{
    if (documentPicture.isNull() || cutLine.isEmpty())
        return {};

    constexpr double inchMM = 25.4;
    const auto area = cutLine.getBounds();
    const auto longerSide = jmax ((double) area.getWidth(), (double) area.getHeight(), 1.0);
    const auto pixelsPerMM = jmin (300.0 / inchMM, 8000.0 / longerSide);
    const auto toPixels = [=] (float sizeMM) { return jmax (1, (int) std::ceil (sizeMM * pixelsPerMM)); };

    Image print (Image::ARGB, toPixels (area.getWidth()), toPixels (area.getHeight()), true, SoftwareImageType());
    print.getProperties()->set ("resX", pixelsPerMM * inchMM); // so that it is printed at its size
    print.getProperties()->set ("resY", pixelsPerMM * inchMM);

    auto toPrint = AffineTransform::translation (-area.getPosition()).scaled ((float) pixelsPerMM);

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
