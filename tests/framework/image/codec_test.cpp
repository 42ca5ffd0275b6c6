#include "framework/core/OpenCv.h"
#include "framework/image/ImageDecoder.h"
#include "framework/image/ImageEncoder.h"
#include "support/WideProfile.h"

#include <gtest/gtest.h>
#include <jpeglib.h>
#include <opencv2/imgcodecs.hpp>

namespace
{
/** Colours that change everywhere, with every alpha value when there are four channels. */
cv::Mat makePicture (int width, int height, int channels)
{
    cv::Mat picture (height, width, CV_8UC (channels));

    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            for (int c = 0; c < channels; ++c)
                picture.ptr (y, x)[c] = (uint8) (c == 3 ? x * 7 + y : 40 * c + x * 3 + y * 2);

    return picture;
}

std::vector<uint8> encodeWithOpenCv (const cv::Mat& picture, const std::string& extension,
                                     std::vector<int> options = {})
{
    std::vector<uint8> file;
    cv::imencode (extension, picture, file, options);
    return file;
}

Image decode (const std::vector<uint8>& file)
{
    MemoryInputStream stream (file.data(), file.size(), false);
    return decodeImage (stream);
}

std::vector<uint8> bytesOf (const MemoryOutputStream& stream)
{
    auto* start = static_cast<const uint8*> (stream.getData());
    return { start, start + stream.getDataSize() };
}

std::vector<uint8> fromHex (const char* text)
{
    MemoryBlock block;
    block.loadFromHexString (text);
    return { static_cast<uint8*> (block.getData()), static_cast<uint8*> (block.getData()) + block.getSize() };
}

int getInt (const Image& image, const String& property) { return image.getProperties()->getWithDefault (property, -1); }

/** The file without its picture data, with these markers behind the start marker. */
std::vector<uint8> insertMarkers (std::vector<uint8> jpeg, const std::vector<std::pair<uint8, std::string>>& markers)
{
    std::vector<uint8> bytes;

    for (auto& [code, payload] : markers)
    {
        const auto length = payload.size() + 2;
        bytes.insert (bytes.end(), { 0xff, code, (uint8) (length >> 8), (uint8) length });
        bytes.insert (bytes.end(), payload.begin(), payload.end());
    }

    jpeg.insert (jpeg.begin() + 2, bytes.begin(), bytes.end());
    return jpeg;
}

} // namespace

TEST (ImageDecoder, readsWhatAnotherEncoderWrote)
{
    for (int channels : { 1, 3, 4 })
    {
        const auto picture = makePicture (37, 23, channels);
        const auto image = decode (encodeWithOpenCv (picture, ".png"));
        ASSERT_EQ (image.getBounds(), juce::Rectangle<int> (37, 23));
        EXPECT_EQ (image.hasAlphaChannel(), channels == 4);
        EXPECT_EQ (getInt (image, "originalImageHadAlpha"), channels == 4 ? 1 : 0);

        for (int y = 0; y < 23; ++y)
        {
            for (int x = 0; x < 37; ++x)
            {
                const auto* p = picture.ptr (y, x);
                const auto colour = image.getPixelAt (x, y);
                const int alpha = channels == 4 ? p[3] : 255;
                // The toolkit's pixels are premultiplied.
                const int tolerance = alpha == 255 ? 0 : alpha == 0 ? 255 : 1 + 255 / alpha;
                ASSERT_EQ (colour.getAlpha(), alpha);
                ASSERT_NEAR (colour.getBlue(), p[0], tolerance);
                ASSERT_NEAR (colour.getRed(), p[channels == 1 ? 0 : 2], tolerance);
            }
        }
    }

    const auto picture = makePicture (61, 40, 3);

    for (auto options :
         { std::vector<int> {}, { cv::IMWRITE_JPEG_PROGRESSIVE, 1 }, { cv::IMWRITE_JPEG_RST_INTERVAL, 2 } })
    {
        const auto file = encodeWithOpenCv (picture, ".jpg", options);
        const auto expected = cv::imdecode (file, cv::IMREAD_COLOR);
        const auto image = decode (file);
        ASSERT_EQ (image.getBounds(), juce::Rectangle<int> (61, 40));

        for (int y = 0; y < 40; ++y)
            for (int x = 0; x < 61; ++x)
                ASSERT_EQ (image.getPixelAt (x, y),
                           Colour (expected.ptr (y, x)[2], expected.ptr (y, x)[1], expected.ptr (y, x)[0]));
    }
}

TEST (ImageDecoder, readsGifPictures)
{
    const auto transparent = decode (fromHex ("47494638396105000200f00000ff000000000021f90401000001002c0000"
                                              "00000500020000020484130658003b"));
    ASSERT_EQ (transparent.getBounds(), juce::Rectangle<int> (5, 2));
    EXPECT_EQ (getInt (transparent, "originalImageHadAlpha"), 1);

    for (int y = 0; y < 2; ++y)
        for (int x = 0; x < 5; ++x)
            EXPECT_EQ (transparent.getPixelAt (x, y), x < 3 ? Colours::red : Colour()) << x << " " << y;

    // Red at the top, blue at the bottom, the rows stored in four passes.
    const auto interlaced =
        decode (fromHex ("47494638396105000900f30000ff0000df0020bf00409f006060009f4000bf2000df0000ff80"
                         "008000000000000000000000000000000000000000000021f90400000000002c0000000005000900"
                         "4004141048796a45188bbd8bf741180e24499ca7a1aa11003b"));
    ASSERT_EQ (interlaced.getBounds(), juce::Rectangle<int> (5, 9));

    for (int y = 0; y < 9; ++y)
        EXPECT_NEAR (interlaced.getPixelAt (4, y).getRed(), 255 - 255 * y / 8, 1) << y;
}

TEST (ImageDecoder, carriesResolutionsThroughFiles)
{
    Image image (Image::RGB, 8, 8, true);
    image.getProperties()->set ("resX", 300);
    image.getProperties()->set ("resY", 150.4);

    MemoryOutputStream png, jpeg;
    ASSERT_TRUE (encodePng (image, png));
    ASSERT_TRUE (encodeJpeg (image, jpeg));
    EXPECT_NEAR ((double) decode (bytesOf (png)).getProperties()->getWithDefault ("resX", 0), 300, 0.01);
    EXPECT_NEAR ((double) decode (bytesOf (png)).getProperties()->getWithDefault ("resY", 0), 150.4, 0.02);
    EXPECT_EQ (getInt (decode (bytesOf (jpeg)), "resX"), 300);
    EXPECT_EQ (getInt (decode (bytesOf (jpeg)), "resY"), 150);

    // 0x70 0x48 0x59 0x73 is "pHYs"; 300 dots per inch are 11811 a metre.
    const std::string text ((const char*) png.getData(), png.getDataSize());
    EXPECT_NE (text.find (std::string ("pHYs\0\0\x2e\x23\0\0\x17\x21\1", 13)), std::string::npos);

    image.getProperties()->set ("resX", 70000);
    jpeg.reset();
    ASSERT_TRUE (encodeJpeg (image, jpeg));
    EXPECT_EQ (getInt (decode (bytesOf (jpeg)), "resX"), 72);
    EXPECT_EQ (getInt (decode (bytesOf (jpeg)), "resY"), 72);
}

TEST (ImageDecoder, carriesJpegMarkersThroughFilesAndTurnsTheOrientationOff)
{
    // One directory with one entry: orientation 6, a short, big-endian.
    const std::string exif ("Exif\0\0MM\0\x2a\0\0\0\x08\0\1\x01\x12\0\3\0\0\0\1\0\6\0\0\0\0\0\0", 32);
    auto upright = exif;
    upright[25] = 1;

    const auto file =
        insertMarkers (encodeWithOpenCv (makePicture (16, 16, 3), ".jpg"),
                       { { 0xe1, exif }, { 0xee, "Adobe\0\x64" }, { 0xe2, "profile" }, { 0xfe, "hello" } });
    const auto image = decode (file);
    ASSERT_TRUE (image.isValid());

    MemoryOutputStream saved;
    ASSERT_TRUE (encodeJpeg (image, saved));
    const auto again = decode (bytesOf (saved));

    std::vector<std::pair<int, std::string>> kept;

    for (int i = 0; i < getInt (again, "markerCount"); ++i)
    {
        MemoryBlock data;
        data.fromBase64Encoding (again.getProperties()->getWithDefault ("MarkerData" + String (i), {}).toString());
        kept.emplace_back (getInt (again, "Marker" + String (i)),
                           std::string ((const char*) data.getData(), data.getSize()));
    }

    ASSERT_EQ (kept.size(), 4u);
    EXPECT_EQ (kept[0].first, 0xe0); // the new JFIF header, once
    EXPECT_EQ (kept[1], std::pair (0xe1, upright));
    EXPECT_EQ (kept[2], std::pair (0xe2, std::string ("profile")));
    EXPECT_EQ (kept[3], std::pair (0xfe, std::string ("hello")));
}

TEST (ImageDecoder, keepsAJpegsProfileOnlyWhereItFitsRgb)
{
    auto greyProfile = makeWideProfile();
    greyProfile.copyFrom ("GRAY", 16, 4);

    for (const int channels : { 1, 3 })
    {
        const auto marker = toProfileMarker (channels == 1 ? greyProfile : makeWideProfile());
        const auto file = insertMarkers (encodeWithOpenCv (makePicture (16, 16, channels), ".jpg"),
                                         { { 0xe2, { marker.begin(), marker.end() } } });
        MemoryOutputStream saved;
        ASSERT_TRUE (encodeJpeg (decode (file), saved));

        const std::string_view bytes (static_cast<const char*> (saved.getData()), saved.getDataSize());
        EXPECT_EQ (bytes.find ("ICC_PROFILE") != bytes.npos, channels == 3);
    }
}

TEST (ImageDecoder, refusesAJpegWithMoreMarkersThanAnyCameraWrites)
{
    const auto plain = encodeWithOpenCv (makePicture (16, 16, 3), ".jpg");

    for (const size_t count : { 1000, 6000 })
        EXPECT_EQ (decode (insertMarkers (plain, { count, { 0xfe, "" } })).isValid(), count == 1000);
}

// Cut at every length and with single bits turned over. Under the address sanitizer this finds reads beyond the data.
TEST (ImageDecoder, survivesDamagedFiles)
{
    const auto picture = makePicture (48, 40, 3);
    MemoryOutputStream raw;
    encodeRawImage (decode (encodeWithOpenCv (picture, ".png")), raw);

    const auto profile = toProfileMarker (makeWideProfile());
    const std::vector<std::vector<uint8>> files {
        encodeWithOpenCv (picture, ".png"),
        encodeWithOpenCv (makePicture (20, 20, 4), ".png"),
        encodeWithOpenCv (picture, ".jpg"),
        encodeWithOpenCv (picture, ".jpg", { cv::IMWRITE_JPEG_PROGRESSIVE, 1 }),
        insertMarkers (encodeWithOpenCv (picture, ".jpg"), { { 0xe2, { profile.begin(), profile.end() } } }),
        fromHex ("47494638396105000200f00000ff000000000021f90401000001002c000000000500020000020484130658003b"),
        bytesOf (raw)
    };
    Random random (1);

    for (auto& file : files)
    {
        ASSERT_TRUE (decode (file).isValid());

        for (size_t length = 0; length + 20 < file.size(); length += 1 + file.size() / 300)
            EXPECT_TRUE (decode ({ file.begin(), file.begin() + (int) length }).isNull())
                << length << " of " << file.size();

        for (int i = 0; i < 2000; ++i)
        {
            auto damaged = file;

            for (int j = 0; j <= i % 3; ++j)
                damaged[(size_t) random.nextInt ((int) file.size())] ^= (uint8) (1 << random.nextInt (8));

            decode (damaged);
        }
    }
}

TEST (ImageDecoder, refusesSizesThatTheFileCannotHold)
{
    auto png = encodeWithOpenCv (makePicture (8, 8, 3), ".png");
    // A valid header of 60000 x 60000: width and height at 16, the checksum over 12 to 28.
    const std::vector<uint8> side { 0, 0, 0xea, 0x60 };
    std::copy (side.begin(), side.end(), png.begin() + 16);
    std::copy (side.begin(), side.end(), png.begin() + 20);
    uint32 crc = 0xffffffff;

    for (size_t i = 12; i < 29; ++i)
    {
        crc ^= png[i];

        for (int bit = 0; bit < 8; ++bit)
            crc = (crc >> 1) ^ ((crc & 1) != 0 ? 0xedb88320 : 0);
    }

    for (int i = 0; i < 4; ++i)
        png[(size_t) (29 + i)] = (uint8) (~crc >> (24 - 8 * i));

    EXPECT_TRUE (decode (png).isNull());
    EXPECT_TRUE (decode (fromHex ("4a5241ffffff7fffffff7f0100000000000000")).isNull());
}

TEST (ImageDecoder, doesWithoutTheEndMarkerOfAJpeg)
{
    for (const int progressive : { 0, 1 })
    {
        auto file = encodeWithOpenCv (makePicture (48, 40, 3), ".jpg", { cv::IMWRITE_JPEG_PROGRESSIVE, progressive });
        const auto whole = decode (file);
        file.resize (file.size() - 2);
        EXPECT_EQ (decode (file).getPixelAt (47, 39), whole.getPixelAt (47, 39));

        // What ends between two scans lacks detail everywhere.
        const std::array<uint8, 2> scan { 0xff, 0xda };
        file.erase (std::find_end (file.begin(), file.end(), scan.begin(), scan.end()), file.end());
        EXPECT_TRUE (decode (file).isNull());
    }
}

TEST (ImageDecoder, readsNoFurtherThanAForeignSignature)
{
    const MemoryBlock zeros (100000, true);
    MemoryInputStream stream (zeros, false);
    EXPECT_TRUE (decodeImage (stream).isNull());
    EXPECT_LE (stream.getPosition(), 8);
}

TEST (ImageDecoder, readsInksAsAdobeStoresThem)
{
    jpeg_compress_struct jpeg;
    jpeg_error_mgr errors;
    unsigned char* data = nullptr;
    unsigned long size = 0;
    jpeg.err = jpeg_std_error (&errors);
    jpeg_create_compress (&jpeg);
    jpeg_mem_dest (&jpeg, &data, &size);
    jpeg.image_width = jpeg.image_height = 1;
    jpeg.input_components = 4;
    jpeg.in_color_space = JCS_CMYK;
    jpeg_set_defaults (&jpeg);
    jpeg_set_quality (&jpeg, 100, TRUE);
    jpeg_start_compress (&jpeg, TRUE);

    // Inverted: no cyan, 60 % magenta, all yellow, 20 % black.
    JSAMPLE inks[] = { 255, 102, 0, 204 }, *row = inks;
    jpeg_write_scanlines (&jpeg, &row, 1);
    jpeg_finish_compress (&jpeg);
    jpeg_destroy_compress (&jpeg);

    EXPECT_EQ (decode ({ data, data + size }).getPixelAt (0, 0), Colour (204, 81, 0));
    std::free (data);
}

TEST (JpegCodec, writesAFileOfManyBuffers)
{
    Image noise (Image::RGB, 600, 400, false);
    Random random (1);

    for (int y = 0; y < 400; ++y)
        for (int x = 0; x < 600; ++x)
            noise.setPixelAt (x, y, Colour::greyLevel (random.nextFloat()));

    MemoryOutputStream file;
    ASSERT_TRUE (encodeJpeg (noise, file, 1.0f));
    EXPECT_GT (file.getDataSize(), 200000u);
    const auto read = cv::imdecode (bytesOf (file), cv::IMREAD_GRAYSCALE);
    ASSERT_EQ (read.size(), cv::Size (600, 400));

    for (int y = 0; y < 400; ++y)
        ASSERT_NEAR (read.at<uint8> (y, y), noise.getPixelAt (y, y).getRed(), 3) << y;
}

TEST (JpegCodec, passesOverASegmentThatItHasNoUseFor)
{
    // This one holds what looks like the end of the file.
    const auto plain = encodeWithOpenCv (makePicture (20, 10, 3), ".jpg");
    const auto image = decode (insertMarkers (plain, { { 0xdc, "ab\xff\xd9" } }));
    ASSERT_TRUE (image.isValid());
    EXPECT_EQ (image.getPixelAt (19, 9), decode (plain).getPixelAt (19, 9));
}
