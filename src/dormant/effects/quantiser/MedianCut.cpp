#include "dormant/effects/quantiser/MedianCut.h"

namespace
{
using Item = QuantHistogramItem;

/** Items that lie side by side. */
struct Items
{
    Item* begin() const { return first; }
    Item* end() const { return first + count; }

    Item* first;
    size_t count;
};

struct QuantBox
{
    Items items;
    QuantColor mean;
    std::array<float, 4> variance;
    double sum; // of the search weights
    double maximumError;
    double totalError = -1; // until it is needed
};

/** Colours far from middle grey count more, so that the palette keeps its contrast. */
QuantColor meanBoxColour (Items items, float opaqueLimit)
{
    double a = 0, r = 0, g = 0, b = 0, total = 0;
    float largestAlpha = 0;

    for (auto& item : items)
    {
        const auto& c = item.colour;
        const double weight = (1 + squared (0.5 - c.r) + squared (0.5 - c.g) + squared (0.5 - c.b)) * item.searchWeight;
        a += c.a * weight;
        r += c.r * weight;
        g += c.g * weight;
        b += c.b * weight;
        total += weight;
        largestAlpha = jmax (largestAlpha, c.a);
    }

    total = total != 0 ? total : 1;
    const bool isOpaque = a / total >= opaqueLimit && largestAlpha >= 255.0f / 256;
    return { isOpaque ? 1 : (float) (a / total), (float) (r / total), (float) (g / total), (float) (b / total) };
}

/** Differences that can hardly be seen count half. */
double discounted (double squaredGap, double visible) { return squaredGap < visible ? squaredGap / 2 : squaredGap; }

std::array<float, 4> boxSpread (const QuantBox& box)
{
    constexpr double visible[] { squared (2.0 / 256), squared (1.0 / 256), squared (1.0 / 256), squared (1.0 / 256) };
    const auto mean = box.mean.getChannels();
    double sums[4] = {};

    for (auto& item : box.items)
        for (size_t c = 0; c < 4; ++c)
            sums[c] +=
                discounted (squared ((double) item.colour.getChannels()[c] - mean[c]), visible[c]) * item.searchWeight;

    return { (float) (sums[0] * 4 / 16), (float) (sums[1] * 7 / 16), (float) (sums[2] * 9 / 16),
             (float) (sums[3] * 5 / 16) };
}

double boxLargestError (const QuantBox& box)
{
    float largest = 0;

    for (auto& item : box.items)
        largest = jmax (largest, colourDifference (box.mean, item.colour));

    return largest;
}

template <class Value>
double sumOver (Items items, Value&& valueOf)
{
    double sum = 0;

    for (auto& item : items)
        sum += std::invoke (valueOf, item);

    return sum;
}

double boxErrorSum (const QuantBox& box)
{
    return sumOver (box.items, [&] (const Item& item)
                    { return (double) colourDifference (box.mean, item.colour) * item.countedWeight; });
}

QuantBox makeBox (Items items, float opaqueLimit)
{
    QuantBox box { items, meanBoxColour (items, opaqueLimit), {}, sumOver (items, &Item::searchWeight) };
    box.variance = boxSpread (box);
    box.maximumError = boxLargestError (box);
    return box;
}

/** Null when none can be split. */
QuantBox* chooseBoxToSplit (std::vector<QuantBox>& boxes, double errorLimit)
{
    QuantBox* chosen = nullptr;
    double highest = 0;

    for (auto& box : boxes)
    {
        double score = box.sum * *std::max_element (box.variance.begin(), box.variance.end());

        if (box.maximumError > errorLimit)
            score *= box.maximumError / jmax (errorLimit, 1.0e-30);

        if (box.items.count >= 2 && score > highest)
        {
            highest = score;
            chosen = &box;
        }
    }

    return chosen;
}

/** Puts the items there that would stand at those places if the ranks fell from first to last. */
Items selectMedianRange (Items items, size_t start, size_t count)
{
    for (size_t i = 0; i < count; ++i)
        std::nth_element (items.first + (i == 0 ? 0 : start + i), items.first + start + i, items.end(),
                          [] (const Item& a, const Item& b) { return a.rankValue > b.rankValue; });

    return { items.first + start, count };
}

/** Ranks the items along the box's widest channel, weighs them by their distance from the median, and returns half of
    all that weight. */
double rankBoxItems (const QuantBox& box)
{
    std::array<size_t, 4> order { 0, 1, 2, 3 };
    std::stable_sort (order.begin(), order.end(),
                      [&] (size_t a, size_t b) { return box.variance[a] > box.variance[b]; });

    for (auto& item : box.items)
    {
        const auto c = item.colour.getChannels();
        item.rankValue = (uint32) (c[order[0]] * 65535.0) << 16
                         | (uint32) ((c[order[1]] * 0.5 + c[order[2]] + c[order[3]] * 0.25) * 65535);
    }

    const auto middle = selectMedianRange (box.items, (box.items.count - 1) / 2, 2 - box.items.count % 2);
    const auto median = middle.count == 1 ? middle.first->colour : meanBoxColour (middle, 1);

    for (auto& item : box.items)
        item.splitWeight = (float) (std::sqrt (discounted (colourDifference (median, item.colour), 2.0 / 256 / 256))
                                    * (std::sqrt (item.searchWeight + 1.0) - 1));

    return sumOver (box.items, &Item::splitWeight) / 2;
}

/** The number of items, by falling rank, up to the one at which the split weights pass the half; at least one is left.
 */
size_t splitAtHalfWeight (Items items, double half)
{
    if (! (half > 0))
        return items.count / 2;

    auto candidates = items;

    while (candidates.count > 1)
    {
        const Items front { candidates.first, candidates.count / 2 };
        selectMedianRange (candidates, front.count, 1);

        if (const double weight = sumOver (front, &Item::splitWeight); weight > half)
        {
            candidates = front;
        }
        else
        {
            half -= weight;
            candidates = { front.end(), candidates.count - front.count };
        }
    }

    return jmin (items.count - 1, (size_t) (candidates.first - items.first) + 1);
}

bool errorExceeds (std::vector<QuantBox>& boxes, double target)
{
    double sum = 0;

    for (auto& box : boxes)
        sum += jmax (0.0, box.totalError);

    for (auto& box : boxes)
        if (sum <= target && box.totalError < 0)
            sum += box.totalError = boxErrorSum (box);

    return sum > target;
}

std::vector<QuantPaletteEntry> makeBoxPalette (const std::vector<QuantBox>& boxes)
{
    std::vector<QuantPaletteEntry> entries;

    for (auto& box : boxes)
        entries.push_back ({ box.mean, (float) sumOver (box.items, &Item::countedWeight) });

    return entries;
}
}

QuantPalette medianCutPalette (QuantHistogram& histogram, float opaqueLimit, uint32 maxColours, double wantedError,
                               double largestError)
{
    const auto earlySize = (size_t) std::ceil (std::pow ((float) maxColours, 0.7f));
    std::vector boxes { makeBox ({ histogram.items.data(), histogram.items.size() }, opaqueLimit) };
    QuantPalette palette;

    while (boxes.size() < maxColours)
    {
        if (boxes.size() == earlySize)
            palette.early = makeBoxPalette (boxes);

        auto* box = chooseBoxToSplit (boxes, largestError + (double) boxes.size() / maxColours * 16 * largestError);

        if (box == nullptr)
            break;

        const auto items = box->items;
        const auto kept = splitAtHalfWeight (items, rankBoxItems (*box));
        *box = makeBox ({ items.first, kept }, opaqueLimit);
        boxes.push_back (makeBox ({ items.first + kept, items.count - kept }, opaqueLimit));

        if (! errorExceeds (boxes, wantedError * histogram.totalCountedWeight))
            break;
    }

    palette.entries = makeBoxPalette (boxes);

    for (auto& box : boxes)
        for (auto& item : box.items)
            item.searchWeight *= std::sqrt (1 + colourDifference (box.mean, item.colour) / 4);

    return palette;
}
