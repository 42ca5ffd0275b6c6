#pragma once

#include "framework/core/toolkit.h"

// The few fields of the ONNX format that a network of one layer needs.
namespace onnxFields
{
inline std::string varint (uint64 value)
{
    std::string bytes;

    for (; value >= 128; value >>= 7)
        bytes += (char) (value | 128);

    return bytes + (char) value;
}

inline std::string number (int field, uint64 value) { return varint ((uint64) field << 3) + varint (value); }

inline std::string text (int field, const std::string& content)
{
    return varint ((uint64) field << 3 | 2) + varint (content.size()) + content;
}

inline std::string tensorType (const std::string& name, std::initializer_list<uint64> sizes)
{
    std::string shape;

    for (auto size : sizes)
        shape += text (1, number (1, size));

    return text (1, name) + text (2, text (1, number (1, 1) + text (2, shape)));
}
}

/** Sees the red in a picture. */
inline std::string makeRedDetector()
{
    using namespace onnxFields;
    constexpr float weights[] = { 1, 0, 0 };
    const auto weightTensor = number (1, 1) + number (1, 3) + number (1, 1) + number (1, 1) + number (2, 1)
                              + text (8, "w") + text (9, { reinterpret_cast<const char*> (weights), sizeof (weights) });
    const auto kernel = text (1, "kernel_shape") + number (8, 1) + number (8, 1) + number (20, 7);
    const auto layer = text (1, "in") + text (1, "w") + text (2, "out") + text (4, "Conv") + text (5, kernel);
    const auto graph = text (1, layer) + text (2, "g") + text (5, weightTensor)
                       + text (11, tensorType ("in", { 1, 3, 320, 320 }))
                       + text (12, tensorType ("out", { 1, 1, 320, 320 }));
    return number (1, 7) + text (7, graph) + text (8, number (2, 11));
}

/** Lies beside the test program as the model that finds subjects. */
struct ModelFile
{
    explicit ModelFile (const std::string& content) { file.replaceWithData (content.data(), content.size()); }
    ~ModelFile() { file.deleteFile(); }

    const File file = File::getSpecialLocation (File::currentExecutableFile).getSiblingFile ("u2netp.onnx");
};
