#pragma once

#include "dormant/shading/superpixels/SeedsSegmenter.h"

/** Moves blocks as its base does, but pixels by their distance from each superpixel's mean colour and centre. The
    spatial share, from 0 to 1, is the weight of the centre. */
class SeedsMeanSegmenter : public SeedsSegmenter
{
public:
    SeedsMeanSegmenter (SeedsPicture, int minBlockWidth, int minBlockHeight, int binsPerChannel, int levelCount,
                        int smoothingRadius, float moveMargin, float spatialShare);
    SeedsMeanSegmenter (SeedsPicture, int superpixelCount, int binsPerChannel, int smoothingRadius, float moveMargin,
                        float spatialShare);

    void setSpatialShare (float share) { spatialShare = share; }

    void iterate (int passes) override;

    /** On reaching the pixel level, before any pixel is refined. */
    virtual void buildMeans();

protected:
    /** A distance: the smaller, the better. */
    float pixelAffinityToOwn (Cell, int superpixel) const override;
    float pixelMoveScore (Cell, Cell candidate, float own, float other) const override;
    void movePixel (Cell, int from, int to) override;

private:
    static constexpr int featureCount = channelCount + 2;
    static constexpr float colourNorm = channelCount * 255 * 255;

    using Features = std::array<int64, featureCount>; // the channels, then column and row

    Features featuresOf (Cell) const;
    void addToMean (int superpixel, Cell, int sign);

    float spatialShare, spatialNorm = 1;
    std::vector<Features> means; // each times its superpixel's size
    bool meansBuilt = false;
};
