// How most fragment shaders begin.
precision highp float;

varying vec2 v_texCoord;
uniform highp sampler2D u_source;

vec4 sourceAt (vec2 coord) { return swizzleIn (texture2D (u_source, coord)); }
