#pragma once

/** The bounds of three sliders that share the width of a row below their captions. */
namespace SliderThirds
{
constexpr auto first = "5, 10, left + parent.width - (parent.width / 3 * 2), top + 34";
constexpr auto second = "5 + (parent.width / 3), 10, left + parent.width - 5 - (parent.width / 3 * 2), top + 34";
constexpr auto third = "(parent.width / 3 * 2), 10, left + parent.width - (parent.width / 3 * 2), top + 34";
} // namespace SliderThirds
