highp vec4 swizzleOut(in highp vec4 c) { return vec4 (c.a, c.r, c.g, c.b);} highp vec4 swizzleIn(in highp vec4 c) { return vec4 (c.g, c.b, c.a, c.r);}
