#include "dormant/shading/superpixels/SeedsMeanSegmenter.h"

#include "dormant/effects/support/PixelLoops.h"

SeedsMeanSegmenter::SeedsMeanSegmenter (SeedsPicture picture, int blockWidth, int blockHeight, int bins, int levels,
                                        int radius, float margin, float share)
    : SeedsSegmenter (std::move (picture), levels, blockWidth, blockHeight, bins, radius, margin)
    , spatialShare (share)
{
}

SeedsMeanSegmenter::SeedsMeanSegmenter (SeedsPicture picture, int superpixelCount, int bins, int radius, float margin,
                                        float share)
    : SeedsSegmenter (std::move (picture), superpixelCount, bins, radius, margin)
    , spatialShare (share)
{
}

void SeedsMeanSegmenter::iterate (int passes)
{
    refineBlockLevels (passes);

    if (isReady() && ! meansBuilt)
        buildMeans();

    refinePixelLevel (passes);
}

SeedsMeanSegmenter::Features SeedsMeanSegmenter::featuresOf (Cell cell) const
{
    const auto pixel = pixelAt (*image, cell.column, cell.row);
    return { pixel.blue, pixel.green, pixel.red, cell.column, cell.row };
}

void SeedsMeanSegmenter::addToMean (int superpixel, Cell cell, int sign)
{
    const auto features = featuresOf (cell);

    for (size_t i = 0; i < features.size(); ++i)
        means[(size_t) superpixel][i] += sign * features[i];
}

void SeedsMeanSegmenter::buildMeans()
{
    means.assign ((size_t) getSuperpixelCount(), {});
    forEachPositionInOrder (PixelArea::whole (width, height),
                            [this] (int column, int row) {
                                addToMean (labelAt ({ row, column }), { row, column }, 1);
                            });
    spatialNorm = squared ((float) width) + squared ((float) height);
    meansBuilt = true;
}

float SeedsMeanSegmenter::pixelAffinityToOwn (Cell cell, int superpixel) const
{
    const auto features = featuresOf (cell);
    const auto& sums = means[(size_t) superpixel];
    const auto gap = [&, size = (float) sizeOf (superpixel)] (size_t i)
    { return squared ((float) sums[i] / size - (float) features[i]); };
    const float colour = (gap (0) + gap (1) + gap (2)) / colourNorm;
    return spatialShare > 0 ? spatialShare * (gap (3) + gap (4)) / spatialNorm + (1 - spatialShare) * colour : colour;
}

float SeedsMeanSegmenter::pixelMoveScore (Cell cell, Cell candidate, float own, float other) const
{
    const auto support = supportOf (cell, candidate);
    return own / support.own - other / support.other;
}

void SeedsMeanSegmenter::movePixel (Cell cell, int from, int to)
{
    SeedsSegmenter::movePixel (cell, from, to);
    addToMean (from, cell, -1);
    addToMean (to, cell, 1);
}
