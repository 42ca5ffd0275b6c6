#include "engine/render/KelvaneAssemblyRender.h"
#include "framework/core/CheckedImage.h"

namespace KelvaneAssemblyRender
{
namespace
{
// The shirt is drawn 1.16 wide and 1.25 high.
constexpr double printWidth = 0.46, printHeight = 0.62, printCentreX = 0.58, printTop = 0.24;

Path makeNeckline()
{
    Path path;
    path.startNewSubPath (0.4f, 0);
    path.quadraticTo (0.58f, 0.19f, 0.76f, 0);
    return path;
}

Path makeShirt()
{
    auto path = makeNeckline();
    path.lineTo (0.98f, 0.06f);
    path.lineTo (1.16f, 0.31f);
    path.lineTo (1.03f, 0.43f);
    path.lineTo (0.94f, 0.35f);
    path.quadraticTo (0.93f, 0.8f, 0.95f, 1.25f);
    path.lineTo (0.21f, 1.25f);
    path.quadraticTo (0.23f, 0.8f, 0.22f, 0.35f);
    path.lineTo (0.13f, 0.43f);
    path.lineTo (0, 0.31f);
    path.lineTo (0.18f, 0.06f);
    path.closeSubPath();
    return path;
}
}

KelvaneScenePiece makeTransferBlankPiece (const Image& artwork, double artworkWidthMM, double artworkHeightMM,
                                          Colour blankColour)
{
    const auto unitMM = jmax (artworkHeightMM / printHeight, artworkWidthMM / printWidth, 1.0);
    auto outline = makeShirt();
    outline.applyTransform (AffineTransform::scale ((float) unitMM));

    const auto bounds = outline.getBounds().toDouble();
    const auto pixelsPerMm = jmin (4000 / jmax (bounds.getWidth(), bounds.getHeight(), 1.0), 6.0);
    const Image cloth = createCheckedImage (Image::ARGB, jmax ((int) std::ceil (bounds.getRight() * pixelsPerMm), 1),
                                            jmax ((int) std::ceil (bounds.getBottom() * pixelsPerMm), 1), true);
    const auto colour = blankColour.withAlpha (1.0f);

    Graphics g (cloth);
    g.fillAll (colour);

    if (artwork.isValid())
    {
        g.setImageResamplingQuality (Graphics::highResamplingQuality);
        g.drawImageTransformed (artwork, AffineTransform::scale ((float) (artworkWidthMM / artwork.getWidth()),
                                                                 (float) (artworkHeightMM / artwork.getHeight()))
                                             .translated ((float) (printCentreX * unitMM - 0.5 * artworkWidthMM),
                                                          (float) (printTop * unitMM))
                                             .scaled ((float) pixelsPerMm));
    }

    const auto unitPixels = (float) (unitMM * pixelsPerMm);
    g.setColour (colour.darker (0.08f));
    g.strokePath (makeNeckline(), PathStrokeType (0.025f * unitPixels), AffineTransform::scale (unitPixels));

    return { outline, {}, FillType (cloth, AffineTransform::scale ((float) (1 / pixelsPerMm))) };
}
}
