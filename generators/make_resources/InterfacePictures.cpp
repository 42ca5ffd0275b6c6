#include "InterfacePictures.h"

namespace
{
const Colour panel (0xff414141), base (0xff2d2d2d), well (0xff202020), accent (0xff4fc3d4), text (0xfffafafa),
    line (0xff969696), idle (0xffc8c8c8);

struct Surface
{
    Colour top, bottom, edge; // edge: the hairline along the border, transparent for none
};

Surface surfaceNamed (const String& name, const String& state)
{
    const bool active = state == "active", down = state == "down", hover = state == "hover";
    const Colour none (0x00000000);

    const auto pressed = [=] (Surface s)
    {
        if (down)
            return Surface { s.bottom.darker (0.25f), s.top.darker (0.25f), s.edge };

        return hover ? Surface { s.top.brighter (0.12f), s.bottom.brighter (0.12f), s.edge } : s;
    };

    if (name == "panel")
        return { panel, panel, none };
    if (name == "well")
        return { well, Colour (0xff242424), none };
    if (name == "window")
        return { Colour (0xf2383838), Colour (0xf22f2f2f), Colour (0x30ffffff) };
    if (name == "accent")
        return pressed ({ accent, accent.darker (0.15f), none });
    if (name == "accentbutton")
        return pressed (active ? Surface { Colour (0xff62d0e0), Colour (0xff3fa9ba), none }
                               : Surface { Colour (0xff3b9fb0), Colour (0xff2d8292), none });
    if (name == "highlight")
        return { Colour (0x1effffff), Colour (0x1effffff), none };
    if (name == "row")
        return active ? Surface { Colour (0xff31626b), Colour (0xff2c5760), none }
                      : Surface { Colour (0xff4a4a4a), Colour (0xff454545), none };
    if (name == "segment")
        return active ? Surface { Colour (0xff37909f), Colour (0xff2f7c8a), none }
                      : Surface { Colour (0xff5a5a5a), Colour (0xff525252), none };
    if (name == "lighttab")
        return { Colour (0xffe8e8e8), Colour (0xffd6d6d6), none };
    if (name == "tab")
        return active ? Surface { accent, accent.darker (0.12f), none }
                      : Surface { Colour (0xff505050), Colour (0xff494949), none };
    if (name == "clear")
        return { none, none, none };

    return active ? pressed ({ Colour (0xff37909f), Colour (0xff2f7c8a), none })
                  : pressed ({ Colour (0xff626262), Colour (0xff545454), none });
}

Colour glyphColour (const String& state)
{
    if (state == "hover")
        return Colours::white;
    if (state == "active")
        return accent;

    return state == "down" ? idle.darker (0.4f) : idle;
}

// "raised:lt": the surface, then the sides whose corners are round: "l", "r", "t", "b" or all; "tl" with "!" is the one
// corner at the top left.
void drawPlate (Graphics& g, const PictureRow& row, Rectangle<float> area)
{
    const auto surface = surfaceNamed (row.motif.upToFirstOccurrenceOf (":", false, false), row.state);
    const auto sides = row.motif.fromFirstOccurrenceOf (":", false, false);
    const bool l = sides.containsChar ('l'), r = sides.containsChar ('r'), t = sides.containsChar ('t'),
               b = sides.containsChar ('b'), single = sides.containsChar ('!');
    const auto rounded = [=] (bool x, bool y) { return single ? x && y : x || y; };
    const auto radius = jmin (12.0f, area.getHeight() / 2, area.getWidth());

    Path shape;
    shape.addRoundedRectangle (area.getX(), area.getY(), area.getWidth(), area.getHeight(), radius, radius,
                               rounded (l, t), rounded (r, t), rounded (l, b), rounded (r, b));
    g.setGradientFill (ColourGradient::vertical (surface.top, area.getY(), surface.bottom, area.getBottom()));
    g.fillPath (shape);

    if (! surface.edge.isTransparent())
    {
        g.setColour (surface.edge);
        g.drawRoundedRectangle (area.reduced (1), radius, 2);
    }
}

// Soft shadows: the distance to the rectangle that casts it decides the darkness. Motifs "t", "bl", ... are the parts
// around a page, "around" is a whole frame.
void drawShadow (Image& image, const String& motif)
{
    const auto w = (float) image.getWidth(), h = (float) image.getHeight(), reach = jmin (w, h) * 0.8f;
    Image::BitmapData pixels (image, Image::BitmapData::writeOnly);

    for (int y = 0; y < image.getHeight(); ++y)
    {
        for (int x = 0; x < image.getWidth(); ++x)
        {
            const auto px = x + 0.5f, py = y + 0.5f;
            float dx = 0, dy = 0, full = reach;

            if (motif == "around")
            {
                full = jmin (w, h) * 0.1f;
                dx = jmax (0.0f, full - px, px - (w - full));
                dy = jmax (0.0f, full - py, py - (h - full));
            }
            else
            {
                dx = motif.containsChar ('l') ? w - px : motif.containsChar ('r') ? px : 0;
                dy = motif.containsChar ('t') ? h - py : motif.containsChar ('b') ? py : 0;
            }

            const auto fade = jmax (0.0f, 1 - std::hypot (dx, dy) / full);
            pixels.setPixelColour (x, y, Colours::black.withAlpha (0.55f * fade * fade));
        }
    }
}

void drawSpinner (Graphics& g, Rectangle<float> area, float first)
{
    const auto centre = area.getCentre();
    const auto radius = area.getWidth() / 2;

    for (int i = 0; i < 12; ++i)
    {
        Path spoke;
        spoke.addRoundedRectangle (-radius * 0.06f, -radius * 0.9f, radius * 0.12f, radius * 0.38f, radius * 0.06f);
        g.setColour (text.withAlpha (first > 0 ? 0.15f + 0.85f * (float) i / 11 : 0.35f));
        g.fillPath (spoke,
                    AffineTransform::rotation (MathConstants<float>::twoPi * (float) i / 12).translated (centre));
    }
}

void drawDropHint (Graphics& g, Rectangle<float> area, const String& caption)
{
    const auto size = area.getWidth();
    const auto thickness = jmax (2.0f, size / 120);
    Path border, dashed;
    border.addRoundedRectangle (area.reduced (size * 0.04f), size * 0.06f);
    const float dashes[] = { size * 0.05f, size * 0.035f };
    PathStrokeType (thickness, PathStrokeType::curved, PathStrokeType::rounded)
        .createDashedStroke (dashed, border, dashes, 2);

    g.setColour (line);
    g.fillPath (dashed);
    const bool captioned = caption != "-";
    g.fillPath (iconPath ("add_photo_alternate", area.getCentre().translated (0, captioned ? -size * 0.07f : 0),
                          size * (captioned ? 0.3f : 0.5f)));

    if (captioned)
    {
        g.setColour (idle);
        g.setFont (size * 0.062f);
        g.drawText (caption, area.withTop (size * 0.64f).withHeight (size * 0.12f), Justification::centred);
    }
}

// The check box control turns the dark of a ticked square into the accent colour and outlines an empty one itself.
void drawCheck (Graphics& g, Rectangle<float> area, bool circle, bool on)
{
    const auto box = area.reduced (circle ? 2.0f : on ? 0.0f : 1.0f); // the outline reaches the edge
    const auto corner = circle ? box.getWidth() / 2 : 3.0f;
    g.setColour (on && circle ? accent : well);
    g.fillRoundedRectangle (box, corner);

    if (circle && ! on)
    {
        g.setColour (line);
        g.drawRoundedRectangle (box.reduced (1), corner, 2);
    }

    if (! on)
        return;

    Path tick;
    tick.startNewSubPath (0.24f, 0.52f);
    tick.lineTo (0.43f, 0.71f);
    tick.lineTo (0.77f, 0.32f);
    g.setColour (circle ? well : Colours::white);
    tick.applyTransform (AffineTransform::scale (box.getWidth()).translated (box.getPosition()));
    g.strokePath (tick, PathStrokeType (box.getWidth() * 0.12f, PathStrokeType::curved, PathStrokeType::rounded));
}

void drawGround (Graphics& g, Rectangle<float> area, const String& motif)
{
    if (motif == "panel")
        return g.fillAll (panel);

    const auto top = motif == "board" ? Colour (0xff3a4642) : Colour (0xff4c4c4c);
    g.setGradientFill (ColourGradient (top, area.getTopLeft(), base, area.getBottomRight(), false));
    g.fillAll();

    if (motif == "brushed")
    {
        Random random (7);

        for (float y = 0; y < area.getHeight(); ++y)
        {
            g.setColour (Colours::white.withAlpha (random.nextFloat() * 0.05f));
            g.fillRect (0.0f, y, area.getWidth(), 1.0f);
        }
    }
    else if (motif == "brush")
    {
        Path stroke;
        stroke.startNewSubPath (area.getWidth() * 0.1f, area.getHeight() * 0.7f);
        stroke.cubicTo (area.getWidth() * 0.35f, area.getHeight() * 0.1f, area.getWidth() * 0.6f,
                        area.getHeight() * 1.1f, area.getWidth() * 0.9f, area.getHeight() * 0.3f);
        g.setColour (accent.withAlpha (0.6f));
        g.strokePath (stroke,
                      PathStrokeType (area.getHeight() * 0.08f, PathStrokeType::curved, PathStrokeType::rounded));
    }
}

void drawThumb (Graphics& g, Rectangle<float> area, bool pointer)
{
    const auto size = jmin (area.getWidth(), area.getHeight());
    const auto disc = Rectangle<float> (size, size).withCentre ({ area.getCentreX(), size / 2 }).reduced (size * 0.1f);
    g.setColour (Colours::black.withAlpha (0.35f));
    g.fillEllipse (disc.translated (0, size * 0.04f).expanded (size * 0.03f));

    if (pointer)
    {
        Path tip;
        tip.addTriangle (disc.getX() + size * 0.12f, disc.getCentreY() + size * 0.2f, disc.getRight() - size * 0.12f,
                         disc.getCentreY() + size * 0.2f, disc.getCentreX(), area.getBottom() - 2);
        g.setColour (Colour (0xffd8d8d8));
        g.fillPath (tip);
    }

    g.setGradientFill (
        ColourGradient::vertical (Colour (0xfff4f4f4), disc.getY(), Colour (0xffcfcfcf), disc.getBottom()));
    g.fillEllipse (disc);
}

void drawGlyph (Graphics& g, const PictureRow& row, Rectangle<float> area)
{
    // "flip/90" is the icon turned by a quarter.
    const auto size = jmin (area.getWidth(), area.getHeight());
    const auto turn = degreesToRadians (row.motif.fromFirstOccurrenceOf ("/", false, false).getFloatValue());
    auto icon = iconPath (row.motif.upToFirstOccurrenceOf ("/", false, false), area.getCentre(),
                          size * (size > 100 ? 0.7f : 0.86f));
    icon.applyTransform (AffineTransform::rotation (turn, area.getCentreX(), area.getCentreY()));
    g.setColour (glyphColour (row.state));
    g.fillPath (icon);
}

// A round handle at the corner of an item on the canvas.
void drawHandle (Graphics& g, const PictureRow& row, Rectangle<float> area)
{
    const auto size = jmin (area.getWidth(), area.getHeight());
    const auto disc = Rectangle<float> (size, size).withCentre (area.getCentre()).reduced (size * 0.06f);
    g.setColour (row.state == "hover" ? accent : Colour (0xf02d2d2d));
    g.fillEllipse (disc);
    g.setColour (text);
    g.drawEllipse (disc.reduced (size * 0.02f), size * 0.045f);
    g.fillPath (iconPath (row.motif, area.getCentre(), size * 0.5f));
}

const std::map<String, juce_wchar>& iconCodes()
{
    // The font's style sheet lists every icon as "name": hexadecimal code.
    static const auto codes = []
    {
        std::map<String, juce_wchar> result;
        const File sheet ("/usr/share/fonts-material-design-icons-iconfont/scss/_variables.scss");

        for (auto& entry : StringArray::fromLines (sheet.loadFileAsString()))
            if (entry.containsChar (':'))
                result[entry.fromFirstOccurrenceOf ("\"", false, false).upToFirstOccurrenceOf ("\"", false, false)] =
                    (juce_wchar) entry.fromLastOccurrenceOf (":", false, false).getHexValue32();

        return result;
    }();
    return codes;
}

Typeface& iconFont()
{
    static const auto font = []
    {
        MemoryBlock data;
        File ("/usr/share/fonts/truetype/material-design-icons-iconfont/MaterialIcons-Regular.ttf")
            .loadFileAsData (data);
        return Typeface::createSystemTypefaceFor (data.getData(), data.getSize());
    }();
    return *font;
}
}

Path iconPath (const String& name, Point<float> centre, float size)
{
    const auto code = iconCodes().find (name);

    if (code == iconCodes().end())
    {
        std::cerr << "no icon named " << name << std::endl;
        std::exit (1);
    }

    Array<int> glyphs;
    Array<float> offsets;
    Path outline;
    iconFont().getGlyphPositions (String::charToString (code->second), glyphs, offsets);
    iconFont().getOutlineForGlyph (glyphs[0], outline);

    outline.applyTransform (
        AffineTransform::translation (-outline.getBounds().getCentre()).scaled (size).translated (centre));
    return outline;
}

Image newPicture (int width, int height) { return { Image::ARGB, width, height, true, SoftwareImageType() }; }

Image drawInterfacePicture (const PictureRow& row)
{
    auto image = newPicture (row.width, row.height);

    if (row.kind == "shadow")
    {
        drawShadow (image, row.motif);
        return image;
    }

    Graphics g (image);
    const auto area = image.getBounds().toFloat();
    const auto motifColour = row.motif == "accent"   ? accent
                             : row.motif == "alert"  ? Colour (0xffe0564a)
                             : row.motif == "raised" ? Colour (0xff626262)
                                                     : line;

    if (row.kind == "glyph")
        drawGlyph (g, row, area);
    else if (row.kind == "handle")
        drawHandle (g, row, area);
    else if (row.kind == "plate")
        drawPlate (g, row, area);
    else if (row.kind == "check")
        drawCheck (g, area, row.motif == "circle", row.state == "active");
    else if (row.kind == "drop")
        drawDropHint (g, area, row.motif);
    else if (row.kind == "thumb")
        drawThumb (g, area, row.motif == "pointer");
    else if (row.kind == "spinner")
        drawSpinner (g, area, row.motif.getFloatValue());
    else if (row.kind == "ground")
        drawGround (g, area, row.motif);
    else if (row.kind == "disc")
    {
        g.setColour (motifColour);
        g.fillEllipse (area.reduced (1));
    }
    else if (row.kind == "ring")
    {
        g.setColour (text.withAlpha (0.9f));
        g.drawEllipse (area.reduced (4.0f), 3);
        g.setFont (Font (area.getHeight() * 0.5f));
        g.drawText (row.motif, area, Justification::centred, false);
    }
    else if (row.kind == "frame")
    {
        g.setColour (motifColour);
        g.drawRoundedRectangle (area.reduced (2), 4, 3);
    }
    else if (row.kind == "line")
    {
        g.setColour (Colour (0xff5c5c5c));
        g.fillRect (row.motif == "v" ? area.withSizeKeepingCentre (jmin (2.0f, area.getWidth()), area.getHeight())
                                     : area.withSizeKeepingCentre (area.getWidth(), jmin (2.0f, area.getHeight())));
    }
    else if (row.kind == "fade")
    {
        const auto dark = Colours::black.withAlpha (0.4f), clear = Colours::transparentBlack;
        const bool down = row.motif == "down";
        g.setGradientFill (ColourGradient::vertical (down ? dark : clear, 0, down ? clear : dark, area.getBottom()));
        g.fillAll();
    }
    else if (row.kind == "hue")
    {
        for (int x = 0; x < row.width; ++x)
        {
            g.setColour (Colour ((float) x / (float) row.width, 1.0f, 1.0f, 1.0f));
            g.fillRect (x, 0, 1, row.height);
        }
    }
    else if (row.kind == "text")
    {
        g.setColour (idle);
        g.setFont (area.getHeight() * (area.getHeight() < 20 ? 0.95f : 0.7f));
        g.drawText (row.motif, area, Justification::centred, false);
    }
    else
    {
        std::cerr << row.name << ": no such kind: " << row.kind << std::endl;
        std::exit (1);
    }

    return image;
}

std::vector<PictureRow> readPictureRows (const File& table)
{
    std::vector<PictureRow> rows;

    for (auto& text : StringArray::fromLines (table.loadFileAsString()))
    {
        const auto fields = StringArray::fromTokens (text, "\t", {});

        if (fields.size() == 7 && ! text.startsWithChar ('#'))
            rows.push_back ({ fields[0], fields[1].getIntValue(), fields[2].getIntValue(), fields[3] == "jpeg",
                              fields[4], fields[5], fields[6] });
    }

    return rows;
}
