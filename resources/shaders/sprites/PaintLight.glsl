// One light on the relief of paint. A surface that lies flat keeps its colour.
uniform vec4 lightColor;
uniform vec3 lightNormal;
uniform float u_depth, lightAdjuster, shadowAdjuster;

vec3 deepened (vec3 normal) { return normalize (mix (vec3 (0.0, 0.0, 1.0), normal, u_depth)); }
vec3 normalFrom (vec4 texel) { return deepened (normalize (vec3 (texel.rg - 0.5, 0.5))); }

// Above 0 where the surface faces the light more than a flat one does.
float facing (vec3 normal) { return dot (lightNormal, normal) - lightNormal.z; }
float shadowShare (float facing) { return clamp (-facing / max (lightNormal.z + 1.0, 0.00001), 0.0, 1.0); }

vec4 shadePixel (vec4 colour, float light, float shadow, float strength)
{
    float change = max (light, 0.0) * lightAdjuster - max (shadow, 0.0) * shadowAdjuster;
    return vec4 (colour.rgb + lightColor.rgb * lightColor.a * change * strength, colour.a);
}

// For a brush whose picture is a normal map: its lights are sharp.
vec4 shadeByBrush (vec4 colour, vec4 brush, float strength)
{
    float f = facing (normalFrom (brush));
    return shadePixel (colour, f * f * f * 16.0, -f, strength);
}
