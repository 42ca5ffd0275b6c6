#pragma once

// OpenCV's headers define int64 and uint64 globally, which clash with the toolkit's. Include them here, and this header
// in source files only: it is slow.

#define int64 cvInt64
#define uint64 cvUint64
#include <opencv2/core.hpp>
#include <opencv2/imgproc.hpp>
#undef int64
#undef uint64
