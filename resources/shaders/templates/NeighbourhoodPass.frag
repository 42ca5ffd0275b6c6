// The median of 3 x 3, each channel for itself.
#include "Source.glsl"
#include "NineTaps.glsl"

vec4 middle (vec4 a, vec4 b, vec4 c) { return max (min (a, b), min (max (a, b), c)); }

void sortRow (vec2 left, vec2 centre, vec2 right, out vec4 low, out vec4 mid, out vec4 high)
{
    vec4 a = texture2D (u_source, left), b = texture2D (u_source, centre), c = texture2D (u_source, right);
    low = min (a, min (b, c));
    mid = middle (a, b, c);
    high = max (a, max (b, c));
}

void main()
{
    vec4 low[3], mid[3], high[3];
    sortRow (tapTopLeft, tapTop, tapTopRight, low[0], mid[0], high[0]);
    sortRow (tapLeft, v_texCoord, tapRight, low[1], mid[1], high[1]);
    sortRow (tapBottomLeft, tapBottom, tapBottomRight, low[2], mid[2], high[2]);
    gl_FragColor = middle (max (low[0], max (low[1], low[2])), middle (mid[0], mid[1], mid[2]), min (high[0], min (high[1], high[2])));
}
