#include "engine/design/SvgGeometry.h"
#include "engine/sheetbuild/SharedCancel.h"

namespace
{
using Position = Point<double>;

/** Adds a part of an ellipse to a path that has come to its start; angles are those of the circle that it was.
    @param pieces  for half a turn */
void addArc (Path& path, Position centre, Position radii, double rotation, double start, double sweep, int pieces = 4)
{
    const auto pointAt = [&, cosine = std::cos (rotation), sine = std::sin (rotation)] (double x, double y)
    {
        return Position (centre.x + radii.x * x * cosine - radii.y * y * sine,
                         centre.y + radii.x * x * sine + radii.y * y * cosine)
            .toFloat();
    };

    const int count = jmax (1, (int) std::ceil (std::abs (sweep) / MathConstants<double>::pi * pieces - 1e-6));
    const auto step = sweep / count;
    const auto handle = 4.0 / 3 * std::tan (step / 4);

    for (int i = 0; i < count; ++i)
    {
        const auto from = start + i * step, to = start + (i + 1) * step;
        path.cubicTo (pointAt (std::cos (from) - handle * std::sin (from), std::sin (from) + handle * std::cos (from)),
                      pointAt (std::cos (to) + handle * std::sin (to), std::sin (to) - handle * std::cos (to)),
                      pointAt (std::cos (to), std::sin (to)));
    }
}

/** Draws what the "d" attribute says, up to the first mistake in it. */
class PathData
{
public:
    PathData (const String& text, SvgOutline outlineUse)
        : scanner (text)
        , use (outlineUse)
    {
        int numCommands = 0;

        for (scanner.skipSeparators(); ! scanner.isAtEnd(); scanner.skipSeparators())
        {
            if (++numCommands % 4096 == 0)
                SharedCancel::checkCurrent();

            if (! scanner.isAtNumber())
                command = scanner.readCharacter();

            if (! drawNext())
                break;
        }

        finishSubPath();
    }

    Path path;

private:
    bool drawNext()
    {
        const auto previousHandle = handle;
        const auto previousKind = std::exchange (handleKind, ' ');
        const auto mirrored = [&] (char kind)
        { return previousKind == kind ? position * 2.0 - previousHandle : position; };

        switch (command)
        {
            case 'Z':
            case 'z': return close();
            case 'M':
            case 'm': return move();
            case 'L':
            case 'l': return readPoints (1) && lineTo (points[0]);
            case 'H':
            case 'h': return readCoordinate (position.x) && lineTo ({ coordinate, position.y });
            case 'V':
            case 'v': return readCoordinate (position.y) && lineTo ({ position.x, coordinate });
            case 'C':
            case 'c': return readPoints (3) && cubicTo (points[0], points[1], points[2]);
            case 'S':
            case 's': return readPoints (2) && cubicTo (mirrored ('C'), points[0], points[1]);
            case 'Q':
            case 'q': return readPoints (2) && quadraticTo (points[0], points[1]);
            case 'T':
            case 't': return readPoints (1) && quadraticTo (mirrored ('Q'), points[0]);
            case 'A':
            case 'a': return readArc();
            default: return false;
        }
    }

    bool isRelative() const { return command >= 'a'; }

    bool readPoints (size_t count)
    {
        for (size_t i = 0; i < count; ++i)
        {
            const auto x = scanner.readNumber(), y = x ? scanner.readNumber() : std::nullopt;

            if (! y)
                return false;

            points[i] = Position (*x, *y) + (isRelative() ? position : Position());
        }

        return hasStarted;
    }

    bool readCoordinate (double start)
    {
        const auto number = scanner.readNumber();
        coordinate = number.value_or (0) + (isRelative() ? start : 0);
        return number && hasStarted;
    }

    bool move()
    {
        hasStarted = true;

        if (! readPoints (1))
            return false;

        finishSubPath();
        position = subPathStart = points[0];
        path.startNewSubPath (position.toFloat());
        command = isRelative() ? 'l' : 'L'; // for the points that follow
        return true;
    }

    bool close()
    {
        if (! hasStarted)
            return false;

        // A mere point can have a line, too.
        if (! isOpen && ! isClosed)
            path.lineTo (position.toFloat());

        path.closeSubPath();
        isOpen = false;
        isClosed = true;
        position = subPathStart;
        command = ' ';
        return true;
    }

    /** Without a new move the next sub-path starts where the last one was closed. */
    void startDrawing()
    {
        if (std::exchange (isClosed, false))
            path.startNewSubPath (position.toFloat());

        isOpen = true;
    }

    void finishSubPath()
    {
        if (isOpen && use == SvgOutline::fill)
            path.closeSubPath();

        isOpen = isClosed = false;
    }

    bool lineTo (Position end)
    {
        startDrawing();
        path.lineTo (end.toFloat());
        position = end;
        return true;
    }

    bool cubicTo (Position first, Position second, Position end)
    {
        startDrawing();
        path.cubicTo (first.toFloat(), second.toFloat(), end.toFloat());
        handle = second;
        handleKind = 'C';
        position = end;
        return true;
    }

    bool quadraticTo (Position control, Position end)
    {
        startDrawing();
        path.quadraticTo (control.toFloat(), end.toFloat());
        handle = control;
        handleKind = 'Q';
        position = end;
        return true;
    }

    bool readArc()
    {
        const auto width = scanner.readNumber(), height = scanner.readNumber(), degrees = scanner.readNumber();
        const auto isLarge = scanner.readFlag(), isClockwise = scanner.readFlag();

        if (! (width && height && degrees && isLarge && isClockwise && readPoints (1)))
            return false;

        const auto end = points[0];

        if (end != position && *width != 0 && *height != 0)
            arcTo (end, { std::abs (*width), std::abs (*height) }, degreesToRadians (*degrees), *isLarge, *isClockwise);

        return lineTo (end);
    }

    void arcTo (Position end, Position radii, double rotation, bool isLarge, bool isClockwise)
    {
        // Turned and squeezed so that the ellipse becomes a circle of radius 1.
        const auto cosine = std::cos (rotation), sine = std::sin (rotation);
        const auto half = (position - end) * 0.5;
        auto x = (cosine * half.x + sine * half.y) / radii.x, y = (cosine * half.y - sine * half.x) / radii.y;
        const auto distance = std::hypot (x, y);

        if (! (distance > 0 && std::isfinite (distance)))
            return;

        if (distance > 1)
        {
            radii *= distance;
            x /= distance;
            y /= distance;
        }

        const auto toCentre =
            std::sqrt (jmax (0.0, 1 / square (jmin (distance, 1.0)) - 1)) * (isLarge == isClockwise ? -1 : 1);
        const Position centre (toCentre * y, -toCentre * x);
        const auto start = std::atan2 (y - centre.y, x - centre.x);
        auto sweep = std::atan2 (-y - centre.y, -x - centre.x) - start;

        if (isClockwise && sweep < 0)
            sweep += MathConstants<double>::twoPi;
        else if (! isClockwise && sweep > 0)
            sweep -= MathConstants<double>::twoPi;

        const auto middle = (position + end) * 0.5
                            + Position (cosine * radii.x * centre.x - sine * radii.y * centre.y,
                                        sine * radii.x * centre.x + cosine * radii.y * centre.y);
        startDrawing();

        // Areas are placed by a box around all handles: those of short pieces stay close to the ellipse.
        addArc (path, middle, radii, rotation, start, sweep, use == SvgOutline::fill ? 32 : 4);
    }

    SvgScanner scanner;
    const SvgOutline use;

    char command = ' ';
    Position position, subPathStart;
    bool hasStarted = false, isOpen = false, isClosed = false;

    Position handle; // of the last curve, with the kind of the curve that may go on from it
    char handleKind = ' ';

    std::array<Position, 3> points;
    double coordinate = 0;
};

//==============================================================================
Path readPolygon (const XmlElement& element, bool isClosed)
{
    const auto numbers = readSvgNumbers (element.getStringAttribute ("points"));
    Path path;

    for (size_t i = 0; i + 1 < numbers.size(); i += 2)
    {
        const auto point = Position (numbers[i], numbers[i + 1]).toFloat();

        if (i == 0)
            path.startNewSubPath (point);
        else
            path.lineTo (point);
    }

    if (isClosed && ! path.isEmpty())
        path.closeSubPath();

    return path;
}

Path makeEllipse (Position centre, Position radii, SvgOutline use)
{
    Path path;

    if (! (radii.x > 0 && radii.y > 0))
        return path;

    if (use == SvgOutline::fill)
    {
        path.addEllipse (Rectangle<double> (centre - radii, centre + radii).toFloat());
        return path;
    }

    path.startNewSubPath (centre.translated (radii.x, 0).toFloat());
    addArc (path, centre, radii, 0, 0, MathConstants<double>::twoPi);
    path.closeSubPath();
    return path;
}

Path makeRectangle (Rectangle<double> area, Position radii, SvgOutline use)
{
    Path path;

    if (area.isEmpty())
        return path;

    const bool isRound = radii.x > 0 && radii.y > 0;

    if (use == SvgOutline::fill && isRound)
    {
        path.addRoundedRectangle ((float) area.getX(), (float) area.getY(), (float) area.getWidth(),
                                  (float) area.getHeight(), (float) radii.x, (float) radii.y);
        return path;
    }

    const Position r =
        isRound ? Position (jmin (radii.x, area.getWidth() / 2), jmin (radii.y, area.getHeight() / 2)) : Position();
    const auto inner = area.reduced (r.x, r.y);
    const Position corners[] = { inner.getTopRight(), inner.getBottomRight(), inner.getBottomLeft(),
                                 inner.getTopLeft() };
    auto angle = -MathConstants<double>::halfPi;

    path.startNewSubPath (Position (inner.getX(), area.getY()).toFloat());

    for (auto& corner : corners)
    {
        path.lineTo ((corner + Position (r.x * std::cos (angle), r.y * std::sin (angle))).toFloat());

        if (isRound)
            addArc (path, corner, r, 0, angle, MathConstants<double>::halfPi);

        angle += MathConstants<double>::halfPi;
    }

    path.closeSubPath();
    return path;
}
}

//==============================================================================
bool isSvgShape (const String& name)
{
    static const StringArray shapes { "path", "rect", "circle", "ellipse", "polygon", "polyline", "line" };
    return shapes.contains (name);
}

Path readSvgOutline (const XmlElement& element, const SvgViewport& viewport, SvgOutline use)
{
    const auto length = [&] (const char* name, double whole)
    { return readSvgLength (element.getStringAttribute (name), whole); };
    const auto x = [&] (const char* name) { return length (name, viewport.width).value_or (0); };
    const auto y = [&] (const char* name) { return length (name, viewport.height).value_or (0); };

    /** One radius alone holds for both. */
    const auto readRadii = [&]
    {
        const auto first = length ("rx", viewport.width), second = length ("ry", viewport.height);
        return Position (first.value_or (second.value_or (0)), second.value_or (first.value_or (0)));
    };

    const auto name = element.getTagNameWithoutNamespace();

    if (name == "path")
        return PathData (element.getStringAttribute ("d"), use).path;

    if (name == "polygon" || name == "polyline")
        return readPolygon (element, name == "polygon" || use == SvgOutline::fill);

    if (name == "ellipse")
        return makeEllipse ({ x ("cx"), y ("cy") }, readRadii(), use);

    if (name == "rect")
        return makeRectangle ({ x ("x"), y ("y"), x ("width"), y ("height") }, readRadii(), use);

    if (name == "circle")
    {
        const auto radius = length ("r", viewport.getDiagonal()).value_or (0);
        return makeEllipse ({ x ("cx"), y ("cy") }, { radius, radius }, use);
    }

    Path path;

    if (name == "line")
    {
        path.startNewSubPath (Position (x ("x1"), y ("y1")).toFloat());
        path.lineTo (Position (x ("x2"), y ("y2")).toFloat());
    }

    return path;
}
