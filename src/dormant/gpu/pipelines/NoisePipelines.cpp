#include "dormant/gpu/pipelines/Pipelines.h"

#include "dormant/gpu/chain/SxGpuWindowStage.h"

namespace
{
constexpr int permutationUnit = 4;

// Ken Perlin's reference permutation.
constexpr uint8 permutation[256] = {
    151, 160, 137, 91,  90,  15,  131, 13,  201, 95,  96,  53,  194, 233, 7,   225, 140, 36,  103, 30,  69,  142,
    8,   99,  37,  240, 21,  10,  23,  190, 6,   148, 247, 120, 234, 75,  0,   26,  197, 62,  94,  252, 219, 203,
    117, 35,  11,  32,  57,  177, 33,  88,  237, 149, 56,  87,  174, 20,  125, 136, 171, 168, 68,  175, 74,  165,
    71,  134, 139, 48,  27,  166, 77,  146, 158, 231, 83,  111, 229, 122, 60,  211, 133, 230, 220, 105, 92,  41,
    55,  46,  245, 40,  244, 102, 143, 54,  65,  25,  63,  161, 1,   216, 80,  73,  209, 76,  132, 187, 208, 89,
    18,  169, 200, 196, 135, 130, 116, 188, 159, 86,  164, 100, 109, 198, 173, 186, 3,   64,  52,  217, 226, 250,
    124, 123, 5,   202, 38,  147, 118, 126, 255, 82,  85,  212, 207, 206, 59,  227, 47,  16,  58,  17,  182, 189,
    28,  42,  223, 183, 170, 213, 119, 248, 152, 2,   44,  154, 163, 70,  221, 153, 101, 155, 167, 43,  172, 9,
    129, 22,  39,  253, 19,  98,  108, 110, 79,  113, 224, 232, 178, 185, 112, 104, 218, 246, 97,  228, 251, 34,
    242, 193, 238, 210, 144, 12,  191, 179, 162, 241, 81,  51,  145, 235, 249, 14,  239, 107, 49,  192, 214, 31,
    181, 199, 106, 157, 184, 84,  204, 176, 115, 121, 50,  45,  127, 4,   150, 254, 138, 236, 205, 93,  222, 114,
    67,  29,  24,  72,  243, 141, 128, 195, 78,  66,  215, 61,  156, 180
};

constexpr int gradients[16][3] = { { 0, 1, 1 },  { 0, 1, -1 },  { 0, -1, 1 }, { 0, -1, -1 },
                                   { 1, 0, 1 },  { 1, 0, -1 },  { -1, 0, 1 }, { -1, 0, -1 },
                                   { 1, 1, 0 },  { 1, -1, 0 },  { -1, 1, 0 }, { -1, -1, 0 },
                                   { 1, 0, -1 }, { -1, 0, -1 }, { 0, -1, 1 }, { 0, 1, 1 } };

/** Made once, by the first caller that has the context. */
GLuint getPermutationTexture()
{
    static auto& texture = *new GlTexture(); // lives as long as the context

    if (! texture)
    {
        std::vector<uint8> texels;

        for (const auto rowStart : permutation)
        {
            for (int column = 0; column < 256; ++column)
            {
                const auto value = permutation[(rowStart + column) % 256];

                for (const int component : gradients[value % 16])
                    texels.push_back ((uint8) (component * 64 + 64));

                texels.push_back (value);
            }
        }

        glActiveTexture (GL_TEXTURE0 + permutationUnit);
        texture = makeTexture ({ texels.data(), 256, 256 }, GL_NEAREST);
    }

    return texture.get();
}

/** Seven that sum to 1, each the same multiple of the one before. */
void setOctaveWeights (SxGpuStage& filter, float persistence)
{
    std::array<float, 7> weights { 1 };

    for (size_t i = 1; i < weights.size(); ++i)
        weights[i] = weights[i - 1] * (0.3f * persistence + 0.55f);

    const float sum = std::accumulate (weights.begin(), weights.end(), 0.0f);

    for (size_t i = 0; i < weights.size(); ++i)
        filter.setFloatUniform (weights[i] / sum, "weight" + String (i + 1));
}

bool addNoise (SxImageRgbaBytes& image, const SxGpuShaderTemplate& body, float scale, float strength, float persistence,
               float seed)
{
    const ScopedGLContext context;
    SxGpuWindowStage filter;
    filter.initWithFragmentShader (fragmentShader (body));
    filter.setFloatUniform (seed, "seed");
    filter.setFloatUniform (scale * 0.325f, "scale");
    filter.setFloatUniform ((float) image.width, "imageWidth");
    filter.setFloatUniform ((float) image.height, "imageHeight");
    filter.setStrength (strength);
    setOctaveWeights (filter, persistence);
    filter.getUniforms().setTexture ("permTexture", permutationUnit, getPermutationTexture());
    return runGpuFilterTiled (&image, &filter, &filter, 0, standardTileEdge);
}
}

void SxImageRgbaBytes::fractalNoiseOnGpu (float scale, float strength, float persistence, float seed)
{
    addNoise (*this, sxGpuNoiseText, scale, strength, persistence, seed);
}

void SxImageRgbaBytes::fractalNoiseVariantOnGpu (float scale, float strength, float persistence, float seed)
{
    addNoise (*this, sxGpuNoiseVariantText, scale, strength, persistence, seed);
}

void SxImageAlphaByte::fractalNoiseOnGpu (float scale, float persistence, float seed)
{
    SxImageRgbaBytes noise (width, height);

    if (addNoise (noise, sxGpuMaskNoiseText, scale, 1, persistence, seed))
        noise.extractChannel (*this, 1);
}
