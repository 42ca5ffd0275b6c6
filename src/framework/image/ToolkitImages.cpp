// The crossing between the rasters (straight alpha; alpha, red, green, blue) and the toolkit's images (premultiplied;
// blue, green, red, alpha).

#include "framework/core/CheckedImage.h"
#include "framework/image/ImageDecoder.h"
#include "framework/image/PixelArea.h"
#include "framework/image/RasterMemory.h"
#include "framework/image/RasterTools.h"

namespace
{
struct ToolkitPixel
{
    uint8 blue, green, red, alpha;
};

ToolkitPixel premultiplied (SxRgbaPixel p)
{
    const float f = (float) p.alpha / 255.0f;
    return { (uint8) ((float) p.blue * f), (uint8) ((float) p.green * f), (uint8) ((float) p.red * f), p.alpha };
}

/** The quicker rule for the document view: it divides by 256. */
ToolkitPixel premultipliedByShift (SxRgbaPixel p)
{
    const auto scaled = [a = (int) p.alpha] (int c) { return (uint8) ((c * a + 127) >> 8); };
    return p.alpha == 0 ? ToolkitPixel {} : ToolkitPixel { scaled (p.blue), scaled (p.green), scaled (p.red), p.alpha };
}

SxRgbaPixel unpremultiplied (ToolkitPixel p) { return divideByAlpha ({ p.alpha, p.red, p.green, p.blue }); }

template <class Pixel, class Convert>
void convertRows (const Image::BitmapData& bitmap, Pixel* dest, Convert&& convert)
{
    forEachRow (0, bitmap.height - 1, bitmap.width,
                [&] (int y)
                {
                    auto* in = bitmap.getLinePointer (y);
                    auto* out = dest + (size_t) y * (size_t) bitmap.width;

                    for (int x = 0; x < bitmap.width; ++x, in += bitmap.pixelStride)
                        out[x] = convert (in);
                });
}

ToolkitPixel readToolkitPixel (const uint8* bytes) { return { bytes[0], bytes[1], bytes[2], bytes[3] }; }

/** A toolkit image over four-byte pixels that are already premultiplied. */
class RasterPixelData : public ImagePixelData
{
public:
    using ImagePixelData::ImagePixelData;

    std::unique_ptr<LowLevelGraphicsContext> createLowLevelContext() override
    {
        return std::make_unique<LowLevelGraphicsSoftwareRenderer> (Image (*this));
    }

    std::unique_ptr<ImageType> createType() const override { return std::make_unique<SoftwareImageType>(); }

    void initialiseBitmapData (Image::BitmapData& bitmap, int x, int y, Image::BitmapData::ReadWriteMode) override
    {
        const auto lineStride = (size_t) width * 4;
        const auto offset = (size_t) x * 4 + (size_t) y * lineStride;
        bitmap.data = getData() + offset;
        bitmap.size = lineStride * (size_t) height - offset;
        bitmap.pixelFormat = pixelFormat;
        bitmap.lineStride = (int) lineStride;
        bitmap.pixelStride = 4;
    }

private:
    virtual uint8* getData() = 0;
};

/** Owns a premultiplied copy, so that it outlives the raster it was made from. */
class ImageRGBAPixelData final : public RasterPixelData
{
public:
    ImageRGBAPixelData (int w, int h)
        : RasterPixelData (Image::ARGB, w, h)
    {
        data.malloc ((size_t) w * (size_t) jmax (1, h));
    }

    explicit ImageRGBAPixelData (const SxImageRgbaBytes& source)
        : ImageRGBAPixelData (source.width, source.height)
    {
        forEachRow (0, height - 1, width,
                    [&] (int y)
                    {
                        std::transform (source.getRowPointer (y), source.getRowPointer (y) + width,
                                        data + (size_t) y * (size_t) width, premultiplied);
                    });
    }

    ImagePixelData::Ptr clone() override
    {
        auto* copy = new ImageRGBAPixelData (width, height);
        std::memcpy (copy->data, data, (size_t) width * (size_t) height * sizeof (ToolkitPixel));
        return copy;
    }

private:
    uint8* getData() override { return reinterpret_cast<uint8*> (data.get()); }

    HeapBlock<ToolkitPixel, true> data; // throws when there is no memory
};

/** Shows the raster's own memory, which already holds toolkit pixels; the raster has to outlive it. */
class ImageRGBAPixelDataNoCopy final : public RasterPixelData
{
public:
    explicit ImageRGBAPixelDataNoCopy (SxImageRgbaBytes& source)
        : RasterPixelData (Image::ARGB, source.width, source.height)
        , raster (source)
    {
    }

    ImagePixelData::Ptr clone() override { return new ImageRGBAPixelDataNoCopy (raster); }

private:
    uint8* getData() override { return reinterpret_cast<uint8*> (raster.pixels); }

    SxImageRgbaBytes& raster;
};
} // namespace

SxImageRgbaBytes::SxImageRgbaBytes (const Image& image)
    : SxImageRgbaBytes (image.getWidth(), image.getHeight())
{
    if (pixels == nullptr)
        return;

    const Image::BitmapData bitmap (image, Image::BitmapData::readOnly);

    if (bitmap.pixelFormat == Image::ARGB)
        convertRows (bitmap, pixels, [] (const uint8* p) { return unpremultiplied (readToolkitPixel (p)); });
    else if (bitmap.pixelFormat == Image::RGB)
        convertRows (bitmap, pixels, [] (const uint8* p) { return SxRgbaPixel (255, p[2], p[1], p[0]); });
    else if (bitmap.pixelFormat == Image::SingleChannel)
        convertRows (bitmap, pixels, [] (const uint8* p) { return SxRgbaPixel (255, *p, *p, *p); });
}

SxImageAlphaByte::SxImageAlphaByte (const Image& image)
    : SxImageAlphaByte (image.getWidth(), image.getHeight())
{
    if (pixels == nullptr)
        return;

    const Image::BitmapData bitmap (image, Image::BitmapData::readOnly);
    const auto mean = [] (const uint8* p) { return (uint8) ((p[0] + p[1] + p[2]) / 3); };

    if (bitmap.pixelFormat == Image::ARGB)
        convertRows (bitmap, pixels, [&] (const uint8* p) { return p[3] != 0 ? mean (p) : (uint8) 0; });
    else if (bitmap.pixelFormat == Image::RGB)
        convertRows (bitmap, pixels, mean);
    else if (bitmap.pixelFormat == Image::SingleChannel)
        convertRows (bitmap, pixels, [] (const uint8* p) { return *p; });
}

void SxImageRgbaBytes::toJuceImage (Image& out) const { out = Image (new ImageRGBAPixelData (*this)); }

void SxImageRgbaBytes::convertToJuceImageInPlace (Image& out)
{
    forEachRow (0, height - 1, width,
                [this] (int y)
                {
                    auto* row = getRowPointer (y);

                    for (int x = 0; x < width; ++x)
                    {
                        const auto pixel = premultiplied (row[x]);
                        row[x] = { pixel.blue, pixel.green, pixel.red, pixel.alpha }; // no SxRgbaPixel any more
                    }
                });

    out = Image (new ImageRGBAPixelDataNoCopy (*this));
}

void SxImageAlphaByte::toJuceImage (Image& out) const
{
    Image image = createCheckedImage (Image::ARGB, width, height, false);

    {
        const Image::BitmapData bitmap (image, Image::BitmapData::writeOnly);

        for (int y = 0; y < height; ++y)
        {
            auto* line = bitmap.getLinePointer (y);
            auto* greys = getRowPointer (y);

            for (int x = 0; x < width; ++x)
            {
                const ToolkitPixel pixel { greys[x], greys[x], greys[x], 255 };
                std::memcpy (line + (size_t) x * 4, &pixel, sizeof (pixel));
            }
        }
    }

    out = image;
}

void SxImageRgbaBytes::writeToJuceImage (Image& image, SxRect rect, bool notify) const
{
    if (pixels == nullptr || ! image.isValid())
        return;

    {
        const Image::BitmapData bitmap (image, Image::BitmapData::readWrite);

        if (bitmap.pixelFormat != Image::ARGB)
            return;

        const auto area = PixelArea::ofSet (&rect, width, height).within (bitmap.width, bitmap.height);

        forEachRow (area.top, area.bottom, area.getWidth(),
                    [&] (int y)
                    {
                        auto* row = getRowPointer (y);
                        auto* line = bitmap.getLinePointer (y);

                        for (int x = area.left; x <= area.right; ++x)
                        {
                            const auto pixel = premultipliedByShift (row[x]);
                            std::memcpy (line + (size_t) x * 4, &pixel, sizeof (pixel));
                        }
                    });
    }

    if (notify)
        image.getPixelData()->sendDataChangeMessage();
}

void SxImageRgbaBytes::readFromJuceImage (const Image& image, SxRect rect)
{
    if (pixels == nullptr || image.getFormat() != Image::ARGB)
        return;

    const Image::BitmapData bitmap (image, Image::BitmapData::readOnly);
    const auto area = PixelArea::ofSet (&rect, width, height).within (bitmap.width, bitmap.height);

    forEachRow (area.top, area.bottom, area.getWidth(),
                [&] (int y)
                {
                    auto* row = getRowPointer (y);
                    auto* line = bitmap.getLinePointer (y);

                    for (int x = area.left; x <= area.right; ++x)
                        row[x] = unpremultiplied (readToolkitPixel (line + (size_t) x * 4));
                });
}

SxRef<SxImageRgbaBytes> SxImageRgbaBytes::createFromImageData (const void* data, int length, InputStream* stream)
{
    NamedValueSet properties;

    if (stream != nullptr)
        return decodePicture (*stream, properties);

    if (data == nullptr || length <= 0)
        return nullptr;

    MemoryInputStream memory (data, (size_t) length, false);
    return decodePicture (memory, properties);
}

SxRef<SxImageAlphaByte> loadAlphaImageFromData (const void* data, int length, InputStream* stream)
{
    const auto picture = SxImageRgbaBytes::createFromImageData (data, length, stream);

    if (picture == nullptr)
        return nullptr;

    auto grey = makeRef<SxImageAlphaByte>();
    grey->assignGreyFromRgba (*picture);
    return grey;
}
