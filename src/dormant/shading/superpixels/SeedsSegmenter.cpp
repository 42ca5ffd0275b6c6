#include "dormant/shading/superpixels/SeedsSegmenter.h"

#include "dormant/effects/support/PixelLoops.h"

#include <numeric>

namespace
{
// Within these limits block sizes and bin numbers fit an int.
constexpr int mostLevels = 16, largestMinimumBlock = 1 << 15, mostBinsPerChannel = 256;

/** Below, above, right and left, as rows and columns. */
constexpr std::array<std::array<int, 2>, 4> sides { { { 1, 0 }, { -1, 0 }, { 0, 1 }, { 0, -1 } } };
}

SeedsSegmenter::SeedsSegmenter (SeedsPicture picture, int levels, int blockWidth, int blockHeight, int bins, int radius,
                                float margin)
    : image (std::move (picture.lab))
    , width (image->width)
    , height (image->height)
{
    setLevelCount (levels);
    setMinimumBlockSize (blockWidth, blockHeight);
    setBinsPerChannel (bins);
    setSmoothingRadius (radius);
    setMoveMargin (margin);
}

SeedsSegmenter::SeedsSegmenter (SeedsPicture picture, int superpixelCount, int bins, int radius, float margin)
    : SeedsSegmenter (std::move (picture), 2, 2, 2, bins, radius, margin)
{
    chooseGeometry (superpixelCount);
}

void SeedsSegmenter::setLevelCount (int levels)
{
    if (! labelsBuilt)
        levelCount = jlimit (1, mostLevels, levels);
}

void SeedsSegmenter::setMinimumBlockSize (int blockWidth, int blockHeight)
{
    if (labelsBuilt)
        return;

    minBlockWidth = jlimit (1, largestMinimumBlock, blockWidth);
    minBlockHeight = jlimit (1, largestMinimumBlock, blockHeight);
}

void SeedsSegmenter::setBinsPerChannel (int bins) { binsPerChannel = jlimit (1, mostBinsPerChannel, bins); }

void SeedsSegmenter::chooseGeometry (int superpixelCount)
{
    auto smallestDifference = std::numeric_limits<int64>::max();

    for (int blockWidth = 2; blockWidth <= 4; ++blockWidth)
    {
        for (int blockHeight = jmax (2, blockWidth - 1); blockHeight <= jmin (4, blockWidth + 1); ++blockHeight)
        {
            for (int levels = 2; levels <= 12; ++levels)
            {
                const auto count =
                    (int64) (height / (blockHeight << (levels - 1))) * (width / (blockWidth << (levels - 1)));

                if (const auto difference = std::abs (superpixelCount - count);
                    count > 0 && difference < smallestDifference)
                {
                    smallestDifference = difference;
                    setMinimumBlockSize (blockWidth, blockHeight);
                    setLevelCount (levels);
                }
            }
        }
    }
}

void SeedsSegmenter::initialize()
{
    buildLabelGrid();
    buildHistograms();
}

void SeedsSegmenter::enterLevel (int level)
{
    currentLevel = level;
    gridColumns = gridColumnsAtLevel (level);
    gridRows = gridRowsAtLevel (level);
}

void SeedsSegmenter::buildLabelGrid()
{
    enterLevel (levelCount);
    superpixelColumns = gridColumns;
    superpixelRows = gridRows;
    updateFlags = Plane<uint8> (width, height, 1);
    labelsBuilt = true;

    // Without room for a superpixel all pixels have one label, and so there is no border to move.
    if (superpixelColumns == 0 || superpixelRows == 0)
    {
        labels = LabelPlane (width, height, 0);
        return enterLevel (0);
    }

    labels = LabelPlane (width, height, -1);

    for (int row = 0; row < superpixelRows; ++row)
        std::iota (labels.getRowPointer (row), labels.getRowPointer (row) + superpixelColumns, row * superpixelColumns);

    descendLevel();
}

void SeedsSegmenter::descendLevel()
{
    if (currentLevel <= 0)
        return;

    const int lastRow = gridRows - 1, lastColumn = gridColumns - 1;
    const int across = currentLevel > 1 ? 2 : minBlockWidth, down = currentLevel > 1 ? 2 : minBlockHeight;
    enterLevel (currentLevel - 1);

    // From the end, so that no label is overwritten before its last use.
    for (int row = gridRows - 1; row >= 0; --row)
    {
        const auto* parents = labels.getRowPointer (jmin (row / down, lastRow));

        for (int column = gridColumns - 1; column >= 0; --column)
            pixelAt (labels, column, row) = parents[jmin (column / across, lastColumn)];
    }
}

// Each channel is cut at its own quantiles.
void SeedsSegmenter::quantisePixels()
{
    constexpr int sampleStep = 5;
    std::array<int, 256> blues {}, greens {}, reds {};
    int samples = 0;

    for (int y = 0; y < height; y += sampleStep)
    {
        for (int x = 0; x < width; x += sampleStep, ++samples)
        {
            const auto pixel = pixelAt (*image, x, y);
            ++blues[pixel.blue];
            ++greens[pixel.green];
            ++reds[pixel.red];
        }
    }

    const int step = (samples + binsPerChannel) / binsPerChannel;
    histogramSize = 1;

    for (auto* table : { &blues, &greens, &reds })
    {
        std::partial_sum (table->begin(), table->end(), table->begin());

        for (auto& entry : *table)
            entry = entry / step * histogramSize;

        histogramSize *= binsPerChannel;
    }

    pixelBins = Plane<int> (width, height);
    pixelsOf (pixelBins, *image)
        .inOrder ([&] (int& bin, SxRgbaPixel pixel)
                  { bin = blues[pixel.blue] + greens[pixel.green] + reds[pixel.red]; });
}

SeedsSegmenter::BlockLevel SeedsSegmenter::sumBlocks (int level) const
{
    const int columns = gridColumnsAtLevel (level), rows = gridRowsAtLevel (level);
    const int childColumns = gridColumnsAtLevel (level - 1), childRows = gridRowsAtLevel (level - 1);
    const int across = level > 1 ? 2 : minBlockWidth, down = level > 1 ? 2 : minBlockHeight;

    BlockLevel blocks;
    std::vector<int> counts ((size_t) histogramSize), met;

    const auto add = [&] (size_t bin, int count)
    {
        if (counts[bin] == 0)
            met.push_back ((int) bin);

        counts[bin] += count;
    };

    const auto addChild = [&] (int x, int y)
    {
        if (level > 1)
            blockLevels[(size_t) level - 2].forEachBin ((size_t) y * (size_t) childColumns + (size_t) x, add);
        else
            add ((size_t) pixelAt (pixelBins, x, y), 1);
    };

    const auto sumBlock = [&] (int column, int row)
    {
        forEachPositionInOrder ({ column * across, row * down,
                                  (column + 1 < columns ? (column + 1) * across : childColumns) - 1,
                                  (row + 1 < rows ? (row + 1) * down : childRows) - 1 },
                                addChild);
        std::sort (met.begin(), met.end());
        auto& total = blocks.pixelCounts.emplace_back();

        for (int bin : met)
            total += blocks.histograms.emplace_back (BinCount { bin, std::exchange (counts[(size_t) bin], 0) }).count;

        blocks.histogramStarts.push_back (blocks.histograms.size());
        met.clear();
    };

    forEachPositionInOrder (PixelArea::whole (columns, rows), sumBlock);
    return blocks;
}

void SeedsSegmenter::buildHistograms()
{
    quantisePixels();
    blockLevels.clear();

    for (int level = 1; level <= levelCount; ++level)
        blockLevels.push_back (sumBlocks (level));

    superpixelSizes = blockLevels.back().pixelCounts;
    superpixelHistograms = Plane<int> (histogramSize, (int) superpixelSizes.size());

    for (int superpixel = 0; superpixel < superpixelHistograms.height; ++superpixel)
        blockLevels.back().forEachBin ((size_t) superpixel, [&] (size_t bin, int count)
                                       { superpixelHistograms.getRowPointer (superpixel)[bin] = count; });

    histogramsBuilt = true;
}

void SeedsSegmenter::iterate (int passes)
{
    refineBlockLevels (passes);
    refinePixelLevel (passes);
}

void SeedsSegmenter::refineBlockLevels (int passes)
{
    for (; isReady() && currentLevel > 0; descendLevel())
    {
        markAllForUpdate();

        for (int pass = 0; pass < passes; ++pass)
            forEachPositionInOrder (PixelArea::whole (gridColumns, gridRows),
                                    [this] (int column, int row) { refineBlock (row, column); });
    }
}

void SeedsSegmenter::refinePixelLevel (int passes)
{
    markAllForUpdate();

    for (int64 pass = 0; isReady() && pass < 2 * (int64) passes; ++pass)
        forEachPositionInOrder (PixelArea::whole (width, height),
                                [this] (int column, int row) { refinePixel (row, column); });
}

void SeedsSegmenter::markAllForUpdate()
{
    for (int row = 0; row < gridRows; ++row)
        std::fill_n (updateFlags.getRowPointer (row), gridColumns, 1);
}

/** Clears the cell's flag; true when it was set and the cell touches another superpixel. */
bool SeedsSegmenter::takeBorderCell (Cell cell)
{
    if (std::exchange (pixelAt (updateFlags, cell.column, cell.row), (uint8) 0) == 0)
        return false;

    const int label = labelAt (cell);

    for (auto [down, right] : sides)
        if (const Cell next { cell.row + down, cell.column + right }; isInGrid (next) && labelAt (next) != label)
            return true;

    return false;
}

/** Whether the cell is all that joins those beside and behind it that share its label. */
bool SeedsSegmenter::wouldCutOwn (Cell cell, Cell towards) const
{
    const auto isOwn = [&] (int back, int aside)
    {
        const Cell other { cell.row - back * towards.row + aside * towards.column,
                           cell.column - back * towards.column + aside * towards.row };
        return isInGrid (other) && labelAt (other) == labelAt (cell);
    };

    if (! isOwn (1, 0))
        return isOwn (0, -1) && isOwn (0, 1);

    return (isOwn (0, -1) && ! isOwn (1, -1)) || (isOwn (0, 1) && ! isOwn (1, 1));
}

/** The label of the neighbour with the highest score (neighbour) above 0, or -1. */
template <class Score>
int SeedsSegmenter::findBetterLabel (Cell cell, Score&& score) const
{
    int better = -1;
    float best = 0;

    for (auto [down, right] : sides)
    {
        const Cell next { cell.row + down, cell.column + right };

        if (! isInGrid (next) || labelAt (next) == labelAt (cell) || wouldCutOwn (cell, { down, right }))
            continue;

        if (const float value = score (next); value > best)
        {
            best = value;
            better = labelAt (next);
        }
    }

    return better;
}

void SeedsSegmenter::relabel (Cell cell, int label)
{
    pixelAt (labels, cell.column, cell.row) = label;
    pixelAt (updateFlags, cell.column, cell.row) = 1;

    for (auto [down, right] : sides)
        if (const Cell next { cell.row + down, cell.column + right }; isInGrid (next) && labelAt (next) != label)
            pixelAt (updateFlags, next.column, next.row) = 1;
}

void SeedsSegmenter::refineBlock (int row, int column)
{
    const Cell cell { row, column };
    const int label = labelAt (cell);

    if (! takeBorderCell (cell) || sizeOf (label) / currentBlocks().pixelCounts[indexOf (cell)] <= minimumUnitRatio)
        return;

    const float needed = blockAffinityToOwn (cell, label) + moveMargin;
    const auto score = [&] (Cell next)
    {
        const float affinity = blockAffinityToOther (cell, labelAt (next));
        return affinity > needed ? affinity : 0;
    };

    if (const int better = findBetterLabel (cell, score); better >= 0)
        moveBlock (cell, label, better);
}

void SeedsSegmenter::refinePixel (int row, int column)
{
    const Cell cell { row, column };

    if (! takeBorderCell (cell) || sizeOf (labelAt (cell)) <= minimumUnitRatio)
        return;

    const float own = pixelAffinityToOwn (cell, labelAt (cell));
    const auto score = [&] (Cell next)
    { return pixelMoveScore (cell, next, own, pixelAffinityToOther (cell, labelAt (next))); };

    if (const int better = findBetterLabel (cell, score); better >= 0)
        movePixel (cell, labelAt (cell), better);
}

float SeedsSegmenter::overlap (Cell cell, int superpixel, bool leaveBlockOut) const
{
    const int blockSize = currentBlocks().pixelCounts[indexOf (cell)], leftOut = leaveBlockOut ? 1 : 0;
    const auto size = (float) (sizeOf (superpixel) - leftOut * blockSize);
    const auto* histogram = superpixelHistograms.getRowPointer (superpixel);
    float sum = 0;

    currentBlocks().forEachBin (
        indexOf (cell), [&] (size_t bin, int count)
        { sum += jmin ((float) count / (float) blockSize, (float) (histogram[bin] - leftOut * count) / size); });
    return sum;
}

float SeedsSegmenter::blockAffinityToOwn (Cell cell, int superpixel) const { return overlap (cell, superpixel, true); }
float SeedsSegmenter::blockAffinityToOther (Cell cell, int superpixel) const
{
    return overlap (cell, superpixel, false);
}

void SeedsSegmenter::moveBlock (Cell cell, int from, int to)
{
    currentBlocks().forEachBin (indexOf (cell),
                                [&] (size_t bin, int count)
                                {
                                    superpixelHistograms.getRowPointer (from)[bin] -= count;
                                    superpixelHistograms.getRowPointer (to)[bin] += count;
                                    superpixelSizes[(size_t) from] -= count;
                                    superpixelSizes[(size_t) to] += count;
                                });
    relabel (cell, to);
}

float SeedsSegmenter::pixelAffinityToOwn (Cell cell, int superpixel) const
{
    return (float) pixelAt (superpixelHistograms, pixelAt (pixelBins, cell.column, cell.row), superpixel)
           / (float) sizeOf (superpixel);
}

SeedsSegmenter::Support SeedsSegmenter::supportOf (Cell cell, Cell candidate) const
{
    if (smoothingRadius <= 0)
        return {};

    const PixelArea window { jmin (cell.column, candidate.column) - smoothingRadius,
                             jmin (cell.row, candidate.row) - smoothingRadius,
                             jmax (cell.column, candidate.column) + smoothingRadius,
                             jmax (cell.row, candidate.row) + smoothingRadius };
    const int ownLabel = labelAt (cell), otherLabel = labelAt (candidate);
    int own = 0, other = 0;

    forEachPositionInOrder (window.within (gridColumns, gridRows),
                            [&] (int x, int y)
                            {
                                own += pixelAt (labels, x, y) == ownLabel;
                                other += pixelAt (labels, x, y) == otherLabel;
                            });

    return { (float) own, (float) other };
}

float SeedsSegmenter::pixelMoveScore (Cell cell, Cell candidate, float own, float other) const
{
    const auto support = supportOf (cell, candidate);
    return other * support.other - own * support.own;
}

void SeedsSegmenter::movePixel (Cell cell, int from, int to)
{
    const int bin = pixelAt (pixelBins, cell.column, cell.row);
    --pixelAt (superpixelHistograms, bin, from);
    ++pixelAt (superpixelHistograms, bin, to);
    --superpixelSizes[(size_t) from];
    ++superpixelSizes[(size_t) to];
    relabel (cell, to);
}
