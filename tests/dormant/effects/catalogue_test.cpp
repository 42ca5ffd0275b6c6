#include "catalogue/FilterCatalogue.h"

#include "framework/core/SxRect.h"

#include <gtest/gtest.h>

TEST (EveryFilter, TakesTinyRastersAlsoInPlace)
{
    for (auto& entry : getFilterCatalogue())
    {
        for (auto [width, height] : { std::pair (1, 1), { 1, 7 }, { 7, 1 }, { 2, 2 } })
        {
            const auto scene = makeScene (width, height);
            scene->pixels[0].alpha = 0;
            const auto result = entry.run (*scene, true, nullptr);
            EXPECT_EQ (std::pair (result->width, result->height), std::pair (width, height)) << entry.name;

            if (entry.kind != CatalogueEntry::slow && entry.kind != CatalogueEntry::varies)
            {
                EXPECT_TRUE (result->equals (*entry.run (*scene, false, nullptr)))
                    << entry.name << " " << width << " x " << height;
            }
        }
    }
}

TEST (EveryFilter, ChangesAPictureTheSameWayInPlace)
{
    const auto scene = makeScene (330, 41);
    SxImageRgbaBytes grey (330, 41);
    grey.copyFromAlpha (SxImageAlphaByte (*scene));

    for (auto& entry : getFilterCatalogue())
    {
        const auto result = entry.run (*scene, false, nullptr);
        EXPECT_FALSE (result->equals (*scene) || result->equals (grey)) << entry.name;

        if (entry.kind != CatalogueEntry::slow && entry.kind != CatalogueEntry::varies)
        {
            EXPECT_TRUE (result->equals (*entry.run (*scene, true, nullptr))) << entry.name;
        }
    }
}

TEST (EveryFilter, WritesOnlyInsideItsRectangle)
{
    const auto scene = makeScene (40, 30);

    for (auto& entry : getFilterCatalogue())
    {
        if (entry.kind != CatalogueEntry::limited)
            continue;

        SxImageRgbaBytes untouched (*scene);

        if (entry.name.startsWith ("mask "))
            untouched.copyFromAlpha (SxImageAlphaByte (*scene));

        for (SxRect outside : { SxRect (40, 0, 90, 20), SxRect (-9, -9, -1, 50), SxRect (3, 1.0e20f, 9, 1.0e30f) })
            EXPECT_TRUE (entry.run (*scene, true, &outside)->equals (untouched)) << entry.name;

        const auto whole = entry.run (*scene, true, nullptr);
        EXPECT_TRUE (entry.run (*scene, true, &kUnsetRect)->equals (*whole)) << entry.name;

        const SxRect upperHalf (-5, -5, 100, 14.5f);
        const auto half = entry.run (*scene, true, &upperHalf);
        EXPECT_TRUE (std::equal (half->pixels, half->getRowPointer (10), whole->pixels)) << entry.name;
        EXPECT_TRUE (std::equal (half->getRowPointer (15), half->getRowPointer (30), untouched.getRowPointer (15)))
            << entry.name;
    }
}
