#pragma once

#include "dormant/shading/superpixels/LabelTools.h"

/** What a segmentation works on: a picture in L*a*b* bytes that nobody changes meanwhile. */
struct SeedsPicture
{
    /** A converted copy. Its body lies in dormant/gpu; without GL the copy stays red, green and blue. */
    SeedsPicture (const SxImageRgbaBytes& picture);

    /** One that has been converted already. */
    explicit SeedsPicture (SxRef<const SxImageRgbaBytes> converted)
        : lab (std::move (converted))
    {
    }

    SxRef<const SxImageRgbaBytes> lab;
};

/** Divides a picture into a fixed number of connected superpixels. It starts from a grid and hands blocks, ever smaller
    ones and at last pixels, to a neighbouring superpixel whose colours they fit better.

    Level 0 are the pixels, level 1 the smallest blocks, and each further one has blocks twice as wide and high, up to
    the superpixels; the last column and row of blocks reach to the picture's edges. A picture smaller than a superpixel
    is one superpixel. Call initialize, then iterate once, then getLabels. One thread at a time. */
class SeedsSegmenter
{
public:
    SeedsSegmenter (SeedsPicture, int levelCount, int minBlockWidth, int minBlockHeight, int binsPerChannel,
                    int smoothingRadius, float moveMargin);

    /** With the blocks and levels that come nearest to that many superpixels. */
    SeedsSegmenter (SeedsPicture, int superpixelCount, int binsPerChannel, int smoothingRadius, float moveMargin);

    virtual ~SeedsSegmenter() = default;

    // Before initialize
    void setLevelCount (int);
    void setMinimumBlockSize (int blockWidth, int blockHeight);
    void setBinsPerChannel (int);
    void setSmoothingRadius (int radius) { smoothingRadius = jmin (radius, jmax (width, height)); }
    void setMoveMargin (float margin) { moveMargin = margin; }

    virtual void initialize();
    void buildLabelGrid(); // its first half, which ends a level below the superpixels
    void buildHistograms();

    /** So many passes over each level of blocks, and twice as many over the pixels. */
    virtual void iterate (int passes);

    // Its steps, on the current level
    virtual void markAllForUpdate();
    virtual void refineBlock (int row, int column);
    virtual void refinePixel (int row, int column);
    void descendLevel();

    /** The labels of the current level's cells lie in the top left corner. */
    const LabelPlane& getLabels() const { return labels; }
    int getCurrentLevel() const { return currentLevel; }
    int getSuperpixelCount() const { return jmax (1, gridRowsAtLevel (levelCount) * gridColumnsAtLevel (levelCount)); }

    int blockWidthAtLevel (int level) const { return level > 0 ? minBlockWidth << (level - 1) : 1; }
    int blockHeightAtLevel (int level) const { return level > 0 ? minBlockHeight << (level - 1) : 1; }
    int gridColumnsAtLevel (int level) const { return width / blockWidthAtLevel (level); }
    int gridRowsAtLevel (int level) const { return height / blockHeightAtLevel (level); }

protected:
    struct Cell
    {
        int row, column;
    };

    /** The cells near a cell and a candidate beside it that have the label of the one, and of the other. */
    struct Support
    {
        float own = 1, other = 1;
    };

    static constexpr int channelCount = 3;

    // The overlap of a block's histogram with a superpixel's, from which its own superpixel leaves it out.
    virtual float blockAffinityToOwn (Cell, int superpixel) const;
    virtual float blockAffinityToOther (Cell, int superpixel) const;
    virtual void moveBlock (Cell, int from, int to);

    // The share of a superpixel's pixels that lie in this pixel's bin.
    virtual float pixelAffinityToOwn (Cell, int superpixel) const;
    virtual float pixelAffinityToOther (Cell cell, int superpixel) const
    {
        return pixelAffinityToOwn (cell, superpixel);
    }

    /** Above 0 when the pixel is better off with the candidate's label. */
    virtual float pixelMoveScore (Cell, Cell candidate, float own, float other) const;
    virtual void movePixel (Cell, int from, int to);

    void refineBlockLevels (int passes);
    void refinePixelLevel (int passes);
    Support supportOf (Cell, Cell candidate) const;
    int labelAt (Cell cell) const { return labels.getRowPointer (cell.row)[cell.column]; }
    int sizeOf (int superpixel) const { return superpixelSizes[(size_t) superpixel]; }
    bool isReady() const { return labelsBuilt && histogramsBuilt; }

    const SxRef<const SxImageRgbaBytes> image;
    const int width, height;

private:
    struct BinCount
    {
        int bin, count;
    };

    /** The fixed blocks of one level, row by row. Small blocks meet few bins, so only those are listed, in order. */
    struct BlockLevel
    {
        std::vector<BinCount> histograms;
        std::vector<size_t> histogramStarts { 0 }; // and the end of the last one
        std::vector<int> pixelCounts;

        template <class Visit>
        void forEachBin (size_t block, Visit&& visit) const
        {
            for (auto i = histogramStarts[block]; i < histogramStarts[block + 1]; ++i)
                visit ((size_t) histograms[i].bin, histograms[i].count);
        }
    };

    void chooseGeometry (int superpixelCount);
    void enterLevel (int level);
    void quantisePixels();
    BlockLevel sumBlocks (int level) const;
    float overlap (Cell, int superpixel, bool leaveBlockOut) const;
    bool takeBorderCell (Cell);
    bool wouldCutOwn (Cell, Cell towards) const;
    void relabel (Cell, int label);

    template <class Score>
    int findBetterLabel (Cell, Score&&) const;

    bool isInGrid (Cell cell) const
    {
        return cell.row >= 0 && cell.column >= 0 && cell.row < gridRows && cell.column < gridColumns;
    }
    size_t indexOf (Cell cell) const { return (size_t) cell.row * (size_t) gridColumns + (size_t) cell.column; }
    const BlockLevel& currentBlocks() const { return blockLevels[(size_t) currentLevel - 1]; }

    static constexpr int minimumUnitRatio = 1; // a superpixel gives a unit away only when it holds more of them

    int levelCount = 2, minBlockWidth = 2, minBlockHeight = 2, binsPerChannel = 1;
    int smoothingRadius = 0; // of the window in which labels vote on a pixel; none from 0 down
    float moveMargin = 0;    // by how much a block has to fit a neighbour better

    int currentLevel = 0, gridColumns = 0, gridRows = 0;
    int superpixelColumns = 0, superpixelRows = 0;
    bool labelsBuilt = false, histogramsBuilt = false;
    LabelPlane labels;
    Plane<uint8> updateFlags; // set for cells to be looked at again

    int histogramSize = 0;
    Plane<int> pixelBins;
    std::vector<BlockLevel> blockLevels; // from level 1 up
    Plane<int> superpixelHistograms;     // a row for each; they and the sizes follow the moves
    std::vector<int> superpixelSizes;
};
