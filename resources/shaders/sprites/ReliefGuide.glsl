precision highp float;

varying vec2 v_texCoord;
uniform highp sampler2D u_reliefGuide;
uniform vec2 u_resolution;
uniform float u_reliefDepthGain, u_reliefGuideEnabled;

// How far the gain of the relief counts at a place.
float guideAt (vec2 place) { return u_reliefGuideEnabled > 0.5 ? texture2D (u_reliefGuide, place).r : 1.0; }
float gainAt (vec2 place) { return mix (1.0, u_reliefDepthGain, guideAt (place)); }
