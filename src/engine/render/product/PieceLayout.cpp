#include "engine/render/product/PieceLayout.h"

namespace KelvaneAssemblyRender
{
PieceLayout packPieceRows (const std::vector<Rectangle<double>>& pieces, double gap, double rowWidth)
{
    struct Row
    {
        size_t count;
        double width, height;
    };

    constexpr double leastHeightRatio = 0.55;
    std::vector<Row> rows;
    PieceLayout layout;

    for (const auto& piece : pieces)
    {
        const auto width = piece.getWidth(), height = piece.getHeight();
        const auto fitsInto = [&] (const Row& row)
        {
            return gap + row.width + width <= rowWidth + 1e-6
                   && jmin (height, row.height) >= leastHeightRatio * jmax (height, row.height);
        };

        if (rows.empty() || ! fitsInto (rows.back()))
            rows.push_back ({ 1, width, height });
        else
            rows.back() = { rows.back().count + 1, rows.back().width + gap + width, jmax (rows.back().height, height) };

        layout.width = jmax (layout.width, rows.back().width);
    }

    double top = 0;

    for (const auto& row : rows)
    {
        auto x = (layout.width - row.width) / 2;

        for (size_t i = 0; i < row.count; ++i)
        {
            const auto& piece = pieces[layout.positions.size()];
            layout.positions.emplace_back (x, top + (row.height - piece.getHeight()) / 2);
            x += piece.getWidth() + gap;
        }

        layout.height = top + row.height;
        top = layout.height + gap;
    }

    return layout;
}

PieceLayout layoutScenePieces (const std::vector<Rectangle<double>>& pieces, double gap, double targetAspect)
{
    double widest = 0, area = 0;

    for (const auto& piece : pieces)
    {
        widest = jmax (widest, piece.getWidth());
        area += piece.getWidth() * piece.getHeight();
    }

    PieceLayout best;
    auto bestScore = std::numeric_limits<double>::infinity();
    auto firstPiecesWidth = -gap;

    for (size_t i = 0; i < pieces.size(); ++i)
    {
        firstPiecesWidth += gap + pieces[i].getWidth();

        for (const auto rowWidth : { jmax (widest, firstPiecesWidth), (double) (i + 1) * widest + (double) i * gap })
        {
            auto layout = packPieceRows (pieces, gap, rowWidth);

            if (layout.width <= 0 || layout.height <= 0)
                continue;

            const auto score = std::abs (std::log (layout.width / layout.height / targetAspect))
                               + 0.6 * (1 - area / (layout.width * layout.height));

            if (score < bestScore - 1e-9)
            {
                bestScore = score;
                best = std::move (layout);
            }
        }
    }

    return best;
}
}
