#pragma once

#include <gtest/gtest.h>

#include <tuple>

/** Compares all fields of a record that was saved and loaded, given as tuples. None may have its default: such a field
    looks the same when it is not stored at all. */
template <typename Fields>
void expectStored (const Fields& saved, const Fields& loaded, const Fields& defaults)
{
    const auto check = [] (int index, auto& savedField, auto& loadedField, auto& defaultField)
    {
        EXPECT_TRUE (loadedField == savedField) << "field " << index;
        EXPECT_FALSE (defaultField == savedField) << "field " << index << " has its default";
    };

    std::apply (
        [&] (auto&... savedFields)
        {
            std::apply (
                [&] (auto&... loadedFields)
                {
                    std::apply (
                        [&] (auto&... defaultFields)
                        {
                            int index = 0;
                            (check (index++, savedFields, loadedFields, defaultFields), ...);
                        },
                        defaults);
                },
                loaded);
        },
        saved);
}
