#pragma once

// Stands in front of the system's png.h for the toolkit's graphics module only. That module keeps its own jump
// buffer behind the error pointer and returns from its error callback, which libpng does not allow; with this the
// library's own jump goes to the toolkit's buffer and a damaged picture gives a null image.

#include_next <png.h>

inline __jmp_buf_tag* kelvaneJumpToToolkit (png_structp png) { longjmp (*(jmp_buf*) png_get_error_ptr (png), 1); }

#undef png_jmpbuf
#define png_jmpbuf(png) (kelvaneJumpToToolkit (png))
