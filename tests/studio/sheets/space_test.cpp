#include "SheetScene.h"

// Page, layer pixels, sheet fractions and design millimetres against matrices written out here.

namespace
{
struct Matrix
{
    double a = 1, b = 0, tx = 0, c = 0, d = 1, ty = 0;

    /** This one first, then the other. */
    Matrix then (const Matrix& m) const
    {
        return { m.a * a + m.b * c, m.a * b + m.b * d, m.a * tx + m.b * ty + m.tx,
                 m.c * a + m.d * c, m.c * b + m.d * d, m.c * tx + m.d * ty + m.ty };
    }

    Point<double> apply (double x, double y) const { return { a * x + b * y + tx, c * x + d * y + ty }; }
};

Matrix moved (double x, double y) { return { 1, 0, x, 0, 1, y }; }
Matrix scaled (double x, double y) { return { x, 0, 0, 0, y, 0 }; }

/** Counter-clockwise on the screen, where y grows downwards. */
Matrix turned (double radians)
{
    return { std::cos (radians), std::sin (radians), 0, -std::sin (radians), std::cos (radians), 0 };
}

struct Place
{
    float x, y, width, height;
    double angle;
};

void put (KelvaneEffect& sheet, const Place& place)
{
    sheet.sheetItem.center = { place.x, place.y };
    sheet.sheetItem.scale = { place.width, place.height };
    sheet.sheetItem.orientation = place.angle;
    sheet.sheetItem.updateCorners();
}

Matrix toLayer (const Place& place)
{
    return moved (-0.5, -0.5)
        .then (scaled (place.width, place.height))
        .then (turned (place.angle))
        .then (moved (place.x, place.y));
}

const Place places[] = {
    { 297, 210, 594, 420, 0 },      // as it comes
    { 100, 250, 200, 300, 0 },      // moved and resized
    { 310, 180, 400, 150, 0.7 },    // turned
    { 310, 180, -400, 150, -2.1 },  // mirrored and turned
    { 200, 200, 0.5f, 0.25f, 1.0 }, // hardly there
};

const Point<double> fractions[] = { { 0, 0 }, { 1, 0 }, { 0, 1 }, { 0.3, 0.8 }, { -0.5, 1.25 } };
}

class SpaceTest : public SheetScene
{
};

TEST_F (SpaceTest, sheetFractionsComeToTheRightPlaceOnThePage)
{
    setCanvas (891, 420); // 3 pixels a millimetre across, 2 down
    auto& sheet = addDesign();
    sheet.design.widthMM = 150;
    sheet.design.heightMM = 80;

    for (const auto& place : places)
    {
        put (sheet, place);
        const auto expected = toLayer (place).then (scaled (1 / 3.0, 1 / 2.0));
        const auto toPage = sheet.getSheetToPageTransform();

        for (const auto& f : fractions)
        {
            const auto on = expected.apply (f.x, f.y);
            const auto is = f.toFloat().transformedBy (toPage);
            EXPECT_NEAR (is.x, on.x, 1e-3);
            EXPECT_NEAR (is.y, on.y, 1e-3);
        }

        // And back: a path on the page lies in the design where its fractions say.
        Path onPage, inDesign;
        onPage.startNewSubPath (expected.apply (0, 0).toFloat());
        inDesign.startNewSubPath (0, 0);

        for (const auto& f : fractions)
        {
            onPage.lineTo (expected.apply (f.x, f.y).toFloat());
            inDesign.lineTo ((float) (f.x * 150), (float) (f.y * 80));
        }

        const auto mapped = sheet.pageToDesignPath (onPage);
        const float tolerance = std::abs (place.width) < 1 ? 0.05f : 0.002f;
        Path::Iterator is (mapped), should (inDesign);

        while (should.next())
        {
            ASSERT_TRUE (is.next());
            EXPECT_NEAR (is.x1, should.x1, tolerance);
            EXPECT_NEAR (is.y1, should.y1, tolerance);
        }
    }
}

TEST_F (SpaceTest, bridgesAndSizesOnThePage)
{
    auto& sheet = addDesign();
    const Place place { 310, 180, 400, 150, 0.7 };
    put (sheet, place);
    sheet.buildResult.solvedBridges = { { 0.1f, 0.2f, 0.3f, 0.4f } };
    sheet.design.textSheet.bridges = { { 0.9f, 0.8f, 0.7f, 0.6f } };

    const auto lines = sheet.getBridgesOnPage();
    ASSERT_EQ (lines.size(), 2u);
    const auto toPage = toLayer (place).then (scaled (0.5, 0.5));
    EXPECT_LT (lines[0].getStart().toDouble().getDistanceFrom (toPage.apply (0.1, 0.2)), 1e-3);
    EXPECT_LT (lines[1].getEnd().toDouble().getDistanceFrom (toPage.apply (0.7, 0.6)), 1e-3);

    EXPECT_NEAR (sheet.getSizeOnPage().x, 200, 1e-6);
    EXPECT_NEAR (sheet.getSizeOnPage().y, 75, 1e-6);
    EXPECT_NEAR (sheet.getDesignScale(), 75.0 / 210, 1e-6);
}

TEST_F (SpaceTest, hitsFollowTheOutlineOfEveryKind)
{
    const Place place { 300, 200, 200, 100, 0.5 };

    for (const auto kind : { SheetKind::vector, SheetKind::design, SheetKind::text })
    {
        auto& sheet = kind == SheetKind::design ? addDesign() : add (kind);
        put (sheet, place);

        if (kind == SheetKind::design)
        {
            sheet.outline.clear();
            sheet.outline.addEllipse (0, 0, 1, 1);
        }
        else if (kind == SheetKind::text)
        {
            sheet.lettering.outline.clear();
            sheet.lettering.outline.addEllipse (0, 0, 1000, 300);
        }
        else
        {
            sheet.outline = makeShapePath (3);
        }

        const auto at = [&] (double u, double v)
        { return sheet.hitTestOutline (toLayer (place).apply (u, v).toFloat()); };

        EXPECT_TRUE (at (0.5, 0.5));
        EXPECT_TRUE (at (0.95, 0.5));
        EXPECT_FALSE (at (0.95, 0.95)) << (int) kind;
        EXPECT_FALSE (at (1.1, 0.5));
    }
}

TEST_F (SpaceTest, pictureUnderASheetComesUprightAtTheSizeOfTheDesign)
{
    auto& sheet = addDesign();
    const auto sizeOf = [&] (double width, double height)
    {
        sheet.design.widthMM = width;
        sheet.design.heightMM = height;
        return sheet.resampleImageToDesign (Image (Image::ARGB, 594, 420, true)).getBounds();
    };

    EXPECT_EQ (sizeOf (297, 210), Rectangle<int> (2200, 1556));
    EXPECT_EQ (sizeOf (10, 10), Rectangle<int> (2000, 2000));

    // The left half of the turned sheet is red.
    const Place place { 300, 200, 200, 200, MathConstants<double>::halfPi };
    put (sheet, place);
    Image canvasImage (Image::ARGB, 594, 420, true);
    Graphics g (canvasImage);
    g.setColour (Colours::red);
    const auto corner = toLayer (place).apply (0, 0), opposite = toLayer (place).apply (0.5, 1);
    g.fillRect (Rectangle<double> (corner, opposite).toFloat());

    const auto upright = sheet.resampleImageToDesign (canvasImage);
    EXPECT_EQ (upright.getPixelAt (500, 1000), Colours::red);
    EXPECT_EQ (upright.getPixelAt (1500, 1000).getAlpha(), 0);
}
