#include "engine/design/KelvaneDesign.h"
#include "engine/design/SurfaceRelief.h"
#include "engine/design/TiledTexture.h"
#include "framework/core/CheckedImage.h"
#include "framework/core/Numbers.h"
#include "framework/core/OpenCv.h"
#include "framework/core/Parallel.h"
#include "framework/image/BinaryPack.h"

#include <mutex>
#include <optional>

namespace
{
constexpr double woodPixelMM = 0.0975;
constexpr double plainPixelMM = 0.15;
constexpr double maxPixels = 4000000;

bool isSame (const Image& a, const Image& b) { return a.getPixelData() == b.getPixelData(); }

int roundedSize (double size) { return jmax (1, (int) std::nearbyint (size)); }

uint8 roundedByte (float value) { return (uint8) jlimit (0.0f, 255.0f, std::nearbyint (value)); }

/** For each sum of red, green and blue the colour in that brightness, 1 being the mean of the wood. */
std::vector<PixelRGB> makeTintTable (Colour colour, double meanBrightness)
{
    std::vector<PixelRGB> table (766);

    for (size_t sum = 0; sum < table.size(); ++sum)
    {
        const auto scale = (float) ((double) sum / jmax (meanBrightness, 1.0));
        table[sum].setARGB (255, roundedByte (colour.getRed() * scale), roundedByte (colour.getGreen() * scale),
                            roundedByte (colour.getBlue() * scale));
    }

    return table;
}

/** For each height of the relief and each channel value the value in that light. */
std::vector<std::array<uint8, 256>> makeReliefTable (float strength)
{
    std::vector<std::array<uint8, 256>> table (256);

    for (size_t height = 0; height < 256; ++height)
        for (size_t value = 0; value < 256; ++value)
        {
            const auto k = ((float) height - 128) * (strength * 0.5f) * 0.00511811f;
            table[height][value] =
                roundedByte (k < 0 ? (1 + k) * (float) value : (float) value + (255 - (float) value) * k);
        }

    return table;
}

void fillWithTile (Image& image, const Image& tile)
{
    Image::BitmapData dest (image, Image::BitmapData::writeOnly);
    const Image::BitmapData source (tile, Image::BitmapData::readOnly);

    parallelFor (dest.height,
                 [&] (int y)
                 {
                     for (int x = 0; x < dest.width; x += source.width)
                         std::memcpy (dest.getPixelPointer (x, y), source.getLinePointer (y % source.height),
                                      (size_t) jmin (source.width, dest.width - x) * sizeof (PixelARGB));
                 });
}

/** A quarter turn clockwise. */
Image turned (const Image& picture)
{
    Image result (picture.getFormat(), picture.getHeight(), picture.getWidth(), false);
    const Image::BitmapData source (picture, Image::BitmapData::readOnly), dest (result, Image::BitmapData::writeOnly);
    const auto matrixOf = [] (const Image::BitmapData& bitmap) {
        return cv::Mat (bitmap.height, bitmap.width, CV_8UC (bitmap.pixelStride), bitmap.data,
                        (size_t) bitmap.lineStride);
    };

    cv::rotate (matrixOf (source), matrixOf (dest), cv::ROTATE_90_CLOCKWISE);
    return result;
}

double measureBrightness (const Image& picture)
{
    const Image::BitmapData pixels (picture, Image::BitmapData::readOnly);
    int64 sum = 0;

    for (int y = 0; y < pixels.height; ++y)
    {
        const auto* line = reinterpret_cast<const PixelARGB*> (pixels.getLinePointer (y));

        for (int x = 0; x < pixels.width; ++x)
        {
            auto pixel = line[x];
            pixel.unpremultiply();
            sum += pixel.getRed() + pixel.getGreen() + pixel.getBlue();
        }
    }

    return (double) sum / ((double) pixels.width * pixels.height);
}

/** What was last made from a wood picture. It lives in the picture's properties, so that the sheets of a project, which
    are mostly of one wood and one size, make it once between them. */
struct SharedWood : ReferenceCountedObject
{
    /** Any thread; valid as long as the picture. */
    static SharedWood& of (const Image& picture)
    {
        static std::mutex propertiesLock;
        static const Identifier key ("sharedWood");
        const std::lock_guard guard (propertiesLock);
        auto& properties = *picture.getProperties();

        if (! properties.contains (key))
            properties.set (key, new SharedWood());

        return static_cast<SharedWood&> (*properties[key].getObject());
    }

    std::mutex lock; // for all below
    Image rotated, tile;
    std::array<int, 4> tileParameters {};
    std::optional<double> meanBrightness;
};

Image asARGB (const Image& image)
{
    return image.getFormat() == Image::ARGB ? image : image.convertedToFormat (Image::ARGB);
}
} // namespace

//==============================================================================
bool KelvaneDesign::setWood (const String& name)
{
    if (name.isNotEmpty())
    {
        const auto cacheKey = ("KelvaneWood/" + name).hashCode64();
        auto picture = ImageCache::getFromHashCode (cacheKey);

        if (! picture.isValid())
        {
            picture = loadBinaryPackImage ("WoodTextures", name);

            if (! picture.isValid())
                return false;

            picture = asARGB (picture);
            ImageCache::addImageToCache (picture, cacheKey);
        }

        wood = name;
        woodImage = picture;
    }

    useWood = name.isNotEmpty();
    missingWood.clear();
    return true;
}

void KelvaneDesign::clearMaterialCache()
{
    // The mean brightness depends on nothing but its picture.
    MaterialCache empty;
    empty.meanSource = cache.meanSource;
    empty.meanBrightness = cache.meanBrightness;
    cache = std::move (empty);
}

KelvaneDesign::MaterialGeometry KelvaneDesign::getMaterialGeometry() const
{
    const bool hasWood = useWood && woodImage.isValid();

    if (! hasWood && surfaceStrength <= 0)
        return {};

    const auto width = jmax (widthMM, 0.001), height = jmax (heightMM, 0.001);
    auto pixelMM = hasWood ? woodPixelMM : plainPixelMM;
    pixelMM *= std::sqrt (jmax (1.0, width * height / (pixelMM * pixelMM) / maxPixels));

    MaterialGeometry geometry { roundedSize (width / pixelMM), roundedSize (height / pixelMM), 0, 0 };

    if (hasWood)
    {
        const auto scale = woodPixelMM / pixelMM;
        geometry.tileWidth = roundedSize (scale * woodImage.getWidth());
        geometry.tileHeight = roundedSize (scale * woodImage.getHeight());

        if (grainHorizontal)
            std::swap (geometry.tileWidth, geometry.tileHeight);
    }

    return geometry;
}

Image KelvaneDesign::getMaterialImage() const
{
    const auto woodPicture = useWood && woodImage.isValid() ? asARGB (woodImage) : Image();

    if (! woodPicture.isValid() && surfaceStrength <= 0)
        return {};

    const auto tint = woodPicture.isValid() ? tintStrength : 0.0f;
    const auto geometry = getMaterialGeometry();
    const auto sizeText = [] (const String& width, const String& height) { return width + "x" + height; };

    const auto key = StringArray { woodPicture.isValid() ? "1" : "0",
                                   colour.toString(),
                                   generalNumber (tint, 8),
                                   generalNumber (surfaceStrength, 8),
                                   String (surfaceSeed),
                                   sizeText (String (geometry.imageWidth), String (geometry.imageHeight)),
                                   sizeText (fixedNumber (widthMM, 6), fixedNumber (heightMM, 6)),
                                   sizeText (String (geometry.tileWidth), String (geometry.tileHeight)),
                                   grainHorizontal ? "h" : "v" }
                         .joinIntoString (":");

    if (key == cache.materialKey && isSame (cache.materialWoodSource, woodImage))
        return cache.materialImage;

    Image material = createCheckedImage (Image::ARGB, geometry.imageWidth, geometry.imageHeight, false);

    if (woodPicture.isValid())
        fillWithTile (material, getTiledWood (getRotatedWood (woodPicture), geometry));
    else
        material.clear (material.getBounds(), colour);

    const auto tintAmount = (uint32) std::nearbyint (tint * 256);
    const bool hasRelief = surfaceStrength > 0;
    const auto tintTable =
        tintAmount > 0 ? makeTintTable (colour, getWoodMeanBrightness (woodPicture)) : std::vector<PixelRGB>();
    const auto reliefTable = hasRelief ? makeReliefTable (surfaceStrength) : std::vector<std::array<uint8, 256>>();
    const auto relief = hasRelief ? getReliefMap (geometry.imageWidth, geometry.imageHeight) : Image();

    if (tintAmount > 0 || hasRelief)
    {
        Image::BitmapData pixels (material, Image::BitmapData::readWrite);
        const auto heights =
            hasRelief ? std::make_unique<Image::BitmapData> (relief, Image::BitmapData::readOnly) : nullptr;

        parallelFor (
            pixels.height,
            [&] (int y)
            {
                auto* pixel = reinterpret_cast<PixelARGB*> (pixels.getLinePointer (y));
                const auto* height = heights != nullptr ? heights->getLinePointer (y) : nullptr;

                for (int x = 0; x < pixels.width; ++x, ++pixel)
                {
                    const uint32 alpha = pixel->getAlpha();

                    if (alpha == 0)
                        continue;

                    uint32 channels[] = { pixel->getRed(), pixel->getGreen(), pixel->getBlue() };

                    if (alpha != 255)
                        for (auto& c : channels)
                            c = jmin (255u, c * 255 / alpha);

                    if (tintAmount > 0)
                    {
                        const auto& target = tintTable[channels[0] + channels[1] + channels[2]];
                        const uint32 targets[] = { target.getRed(), target.getGreen(), target.getBlue() };

                        for (int i = 0; i < 3; ++i)
                            channels[i] = (channels[i] * (256 - tintAmount) + tintAmount * targets[i] + 128) >> 8;
                    }

                    if (height != nullptr)
                        for (auto& c : channels)
                            c = reliefTable[height[x * heights->pixelStride]][c];

                    if (alpha != 255)
                        for (auto& c : channels)
                            c = (c * alpha + 127) >> 8;

                    pixel->setARGB ((uint8) alpha, (uint8) channels[0], (uint8) channels[1], (uint8) channels[2]);
                }
            });
    }

    cache.materialKey = key;
    cache.materialWoodSource = woodImage;
    cache.materialImage = material;
    return material;
}

Image KelvaneDesign::getTiledWood (const Image& picture, const MaterialGeometry& geometry) const
{
    if (picture.getWidth() == geometry.tileWidth && picture.getHeight() == geometry.tileHeight)
        return picture;

    const std::array<int, 4> parameters { geometry.tileWidth, geometry.tileHeight,
                                          jmin (geometry.imageWidth, geometry.tileWidth),
                                          jmin (geometry.imageHeight, geometry.tileHeight) };

    if (! cache.tiledWood.isValid() || ! isSame (cache.tiledWoodSource, picture) || cache.tileParameters != parameters)
    {
        auto& shared = SharedWood::of (picture);
        const std::lock_guard guard (shared.lock);

        if (shared.tileParameters != parameters)
        {
            shared.tile = resampleTiled (picture, parameters[0], parameters[1], parameters[2], parameters[3]);
            shared.tileParameters = parameters;
        }

        cache.tiledWood = shared.tile;
        cache.tiledWoodSource = picture;
        cache.tileParameters = parameters;
    }

    return cache.tiledWood;
}

double KelvaneDesign::getWoodMeanBrightness (const Image& picture) const
{
    if (! isSame (cache.meanSource, picture))
    {
        auto& shared = SharedWood::of (picture);
        const std::lock_guard guard (shared.lock);

        if (! shared.meanBrightness)
            shared.meanBrightness = measureBrightness (asARGB (picture));

        cache.meanBrightness = *shared.meanBrightness;
        cache.meanSource = picture;
    }

    return cache.meanBrightness;
}

Image KelvaneDesign::getReliefMap (int width, int height) const
{
    const auto key = "KelvaneRelief/v2/" + String (surfaceSeed) + "/" + String (width) + "x" + String (height) + "/"
                     + fixedNumber (widthMM, 6) + "x" + fixedNumber (heightMM, 6);

    if (key == cache.reliefKey && cache.reliefImage.isValid())
        return cache.reliefImage;

    auto relief = ImageCache::getFromHashCode (key.hashCode64());

    if (! relief.isValid())
    {
        relief = createCheckedImage (Image::SingleChannel, width, height, false);

        {
            Image::BitmapData pixels (relief, Image::BitmapData::writeOnly);
            synthesiseSurfaceRelief (surfaceSeed, jmax (widthMM, 0.001), jmax (heightMM, 0.001), width, height,
                                     pixels.data, pixels.lineStride);
        }

        ImageCache::addImageToCache (relief, key.hashCode64());
    }

    cache.reliefKey = key;
    cache.reliefImage = relief;
    return relief;
}

Image KelvaneDesign::getRotatedWood (const Image& picture) const
{
    if (! grainHorizontal || ! picture.isValid())
        return picture;

    if (! isSame (cache.rotatedWoodSource, picture))
    {
        auto& shared = SharedWood::of (picture);
        const std::lock_guard guard (shared.lock);

        if (! shared.rotated.isValid())
            shared.rotated = turned (picture);

        cache.rotatedWood = shared.rotated;
        cache.rotatedWoodSource = picture;
    }

    return cache.rotatedWood;
}

//==============================================================================
FillType KelvaneDesign::getMaterialFill (const AffineTransform& transform) const
{
    const auto material = getMaterialImage();

    if (! material.isValid())
        return colour;

    const auto width = (float) widthMM, height = (float) heightMM;
    auto toSheet = AffineTransform::scale (width / (float) material.getWidth(), height / (float) material.getHeight());

    if (paperFlipX)
        toSheet = toSheet.scaled (-1, 1).translated (width, 0);

    if (paperFlipY)
        toSheet = toSheet.scaled (1, -1).translated (0, height);

    return { material, toSheet.followedBy (transform) };
}

void KelvaneDesign::drawMaterial (Graphics& g, const Path& path, const AffineTransform& transform) const
{
    const Graphics::ScopedSaveState state (g);
    g.setImageResamplingQuality (Graphics::highResamplingQuality);
    g.setFillType (getMaterialFill (transform));
    g.fillPath (path, transform);
}
