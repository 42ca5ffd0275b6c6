#include "framework/core/OpenCv.h"
#include "framework/core/ProductFolder.h"
#include "framework/image/ImageCacheFile.h"
#include "framework/image/ImageDecoder.h"
#include "framework/image/ImageEncoder.h"
#include "framework/image/ImageFiles.h"
#include "framework/image/JpegDiagnostics.h"
#include "framework/image/JpegEditing.h"
#include "framework/image/JpegListing.h"
#include "support/EventLoop.h"
#include "support/WideProfile.h"

#include <fstream>
#include <gtest/gtest.h>
#include <opencv2/imgcodecs.hpp>
#include <sys/stat.h>

#define TIFF_DISABLE_DEPRECATED // its integer names clash with those of the toolkit
#include <tiffio.h>

namespace
{
/** Photographs in a folder of their own, with their EXIF data written by exiftool. */
struct Photographs : testing::Test
{
    Photographs() { folder.createDirectory(); }
    ~Photographs() override { folder.deleteRecursively(); }

    /** Red on the left, blue on the right, black at the top of both. */
    File write (const String& name, int width = 60, int height = 40)
    {
        cv::Mat picture (height, width, CV_8UC3, cv::Scalar (0, 0, 255));
        picture (cv::Rect (width / 2, 0, width - width / 2, height)) = cv::Scalar (255, 0, 0);
        picture (cv::Rect (0, 0, width, height / 4)) = cv::Scalar (0, 0, 0);
        const auto file = folder.getChildFile (name);
        cv::imwrite (file.getFullPathName().toStdString(), picture, { cv::IMWRITE_JPEG_QUALITY, 80 });
        return file;
    }

    String runExifTool (StringArray arguments)
    {
        arguments.insert (0, "exiftool");
        ChildProcess process;
        EXPECT_TRUE (process.start (arguments));
        const auto output = process.readAllProcessOutput();
        EXPECT_EQ (process.getExitCode(), 0u) << output;
        return output.trim();
    }

    File folder = File::createTempFile ("photographs");
};

JpegMetadata readMetadata (const File& file)
{
    JpegFile jpeg;
    EXPECT_TRUE (jpeg.readJpegFile (file.getFullPathName()));
    return jpeg.metadata;
}

/** A JPEG of nothing but markers. */
JpegMetadata readMarkers (const std::string& markers)
{
    const auto file = File::createTempFile (".jpg");
    file.replaceWithData ((std::string ("\xff\xd8") + markers).data(), markers.size() + 2);
    const auto metadata = readMetadata (file);
    file.deleteFile();
    return metadata;
}

std::string makeMarker (char code, const std::string& payload)
{
    const auto length = payload.size() + 2;
    return std::string ("\xff") + code + (char) (length >> 8) + (char) length + payload;
}
}

TEST_F (Photographs, tellWhatExifToolWroteInBothByteOrders)
{
    for (auto byteOrder : { "II", "MM" })
    {
        const auto file = write (String (byteOrder) + ".jpg");
        runExifTool ({ "-q",
                       "-n",
                       "-overwrite_original",
                       "-ExifByteOrder=" + String (byteOrder),
                       "-Make=Maker",
                       "-Model=Model 7",
                       "-Orientation=6",
                       "-XResolution=300",
                       "-YResolution=240",
                       "-ResolutionUnit=3",
                       "-DateTimeOriginal=2009:12:25 10:30:05",
                       "-ModifyDate=2010:01:01 00:00:00",
                       "-ExposureTime=0.004",
                       "-FNumber=5.6",
                       "-ISO=400",
                       "-FocalLength=35",
                       "-ExposureCompensation=-0.5",
                       "-EXIF:Flash=9",
                       "-SubjectDistance=2.5",
                       "-UserComment=a comment",
                       "-GPSLatitude=48.5",
                       "-GPSLatitudeRef=N",
                       "-GPSLongitude=16.25",
                       "-GPSLongitudeRef=W",
                       "-GPSAltitude=171.5",
                       "-GPSAltitudeRef=1",
                       file.getFullPathName() });

        const auto photo = readMetadata (file);
        JpegFile listed;
        listed.metadata = photo;
        EXPECT_TRUE (
            describeJpeg (listed, false)
                .matchesWildcard ("*GPS Latitude : N 48*\nGPS Longitude: W 16*\nGPS Altitude : -171.5*", false))
            << describeJpeg (listed, false);

        EXPECT_EQ (photo.cameraMake, "Maker");
        EXPECT_EQ (photo.cameraModel, "Model 7");
        EXPECT_EQ (photo.orientation, 6);
        EXPECT_EQ (photo.xResolution, 300);
        EXPECT_EQ (photo.yResolution, 240);
        EXPECT_EQ (photo.resolutionUnit, 3);
        EXPECT_EQ (photo.dateTime, "2009:12:25 10:30:05");
        EXPECT_FLOAT_EQ (photo.exposureTime, 0.004f);
        EXPECT_FLOAT_EQ (photo.apertureFNumber, 5.6f);
        EXPECT_EQ (photo.isoEquivalent, 400);
        EXPECT_EQ (photo.focalLength, 35);
        EXPECT_EQ (photo.exposureBias, -0.5f);
        EXPECT_EQ (photo.flashUsed, 9);
        EXPECT_EQ (photo.distance, 2.5f);
        EXPECT_EQ (photo.comments, "a comment");
        EXPECT_EQ (photo.gpsLatitude.substr (0, 10), "N 48d 30m ");
        EXPECT_EQ (photo.gpsLongitude.substr (0, 10), "W 16d 15m ");
        EXPECT_EQ (photo.gpsAltitude, "-171.50m");
        EXPECT_EQ (photo.width, 60u);
        EXPECT_EQ (photo.height, 40u);
        EXPECT_TRUE (photo.isColor);
        EXPECT_EQ (photo.qualityGuess, 80);

        NamedValueSet properties;
        EXPECT_NE (loadImageFile (file, properties), nullptr);
        EXPECT_FLOAT_EQ ((float) properties["resX"], 300 * 2.54f);
        EXPECT_FLOAT_EQ ((float) properties["resY"], 240 * 2.54f);
    }
}

TEST_F (Photographs, areTurnedUprightOnceAndStaySo)
{
    // Where the picture's red and blue halves and its black top come to lie.
    const std::map<int, std::pair<Point<int>, Point<int>>> redAndBlue {
        { 1, { { 2, 37 }, { 57, 37 } } }, { 2, { { 57, 37 }, { 2, 37 } } }, { 3, { { 57, 2 }, { 2, 2 } } },
        { 4, { { 2, 2 }, { 57, 2 } } },   { 5, { { 37, 2 }, { 37, 57 } } }, { 6, { { 2, 2 }, { 2, 57 } } },
        { 7, { { 2, 57 }, { 2, 2 } } },   { 8, { { 37, 57 }, { 37, 2 } } }
    };

    for (auto& [number, places] : redAndBlue)
    {
        const auto orientation = String (number);
        const auto file = write (orientation + ".jpg"), thumbnail = write ("thumbnail.jpg", 16, 12);
        const auto other = folder.getChildFile (orientation + ".png"),
                   scan = folder.getChildFile (orientation + ".tif");

        for (auto& copy : { other, scan })
            cv::imwrite (copy.getFullPathName().toStdString(), cv::imread (file.getFullPathName().toStdString()));

        runExifTool ({ "-q", "-n", "-overwrite_original", "-Orientation=" + orientation,
                       "-XMP-tiff:Orientation=" + orientation, "-ThumbnailImage<=" + thumbnail.getFullPathName(),
                       file.getFullPathName() });
        runExifTool ({ "-q", "-n", "-overwrite_original", "-IFD0:Orientation=" + orientation, other.getFullPathName(),
                       scan.getFullPathName() });

        for (auto& each : { file, other, scan })
        {
            const auto image = loadImageFile (each);
            ASSERT_EQ (image->width, number < 5 ? 60 : 40) << each.getFileName();
            const auto red = image->getPixel (places.first.x, places.first.y),
                       blue = image->getPixel (places.second.x, places.second.y);
            EXPECT_TRUE (red.red > 200 && red.blue < 50) << each.getFileName();
            EXPECT_TRUE (blue.blue > 200 && blue.red < 50) << each.getFileName();
        }

        // Saved upright, with the same markers, it must not ask to be turned again.
        auto upright = decodeImage (file);
        const auto saved = folder.getChildFile ("saved.jpg");
        saved.deleteFile();
        {
            FileOutputStream stream (saved);
            ASSERT_TRUE (encodeJpeg (upright, stream));
        }
        EXPECT_EQ (runExifTool ({ "-n", "-s3", "-EXIF:Orientation", "-XMP:Orientation", "-ThumbnailLength",
                                  saved.getFullPathName() }),
                   number == 1 ? "1\n1\n" + String (thumbnail.getSize()) : "1\n1");
    }
}

TEST_F (Photographs, comeFromTiffFilesWithStraightAlpha)
{
    cv::Mat picture (30, 20, CV_8UC4, cv::Scalar (100, 100, 100, 128));
    picture.at<cv::Vec4b> (0, 3) = { 10, 20, 30, 255 };
    const auto file = folder.getChildFile ("scan.TIFF");
    cv::imwrite (folder.getChildFile ("scan.tiff").getFullPathName().toStdString(), picture);
    folder.getChildFile ("scan.tiff").moveFileTo (file);

    const auto image = loadImageFile (file);
    ASSERT_NE (image, nullptr);
    EXPECT_EQ (image->getPixel (3, 0), SxRgbaPixel (255, 30, 20, 10));
    EXPECT_EQ (image->getPixel (5, 29), SxRgbaPixel (128, 100, 100, 100));
    EXPECT_EQ (loadImageFile (folder.getChildFile ("none.tif")), nullptr);

    // Lying on its side, to be turned clockwise.
    runExifTool ({ "-q", "-n", "-overwrite_original", "-Orientation=6", "-XResolution=100", "-YResolution=100",
                   "-ResolutionUnit=3", file.getFullPathName() });
    NamedValueSet properties;
    const auto turned = loadImageFile (file, properties);
    ASSERT_EQ (turned->width, 30);
    EXPECT_FLOAT_EQ ((float) properties["resX"], 254);
    EXPECT_EQ (turned->getPixel (29, 3), SxRgbaPixel (255, 30, 20, 10));
}

TEST_F (Photographs, surviveDamage)
{
    exifWarningsSuppressed = true;
    const auto photo = write ("photo.jpg", 16, 12);
    runExifTool ({ "-q", "-n", "-overwrite_original", "-Make=Canon", "-Orientation=6", "-XResolution=300",
                   "-UserComment=a comment", "-GPSLatitude=48.5", "-GPSAltitude=171.5",
                   "-DateTimeOriginal=2009:12:25 10:30:05", "-FocalPlaneXResolution=100", photo.getFullPathName() });
    cv::imwrite (folder.getChildFile ("scan.tif").getFullPathName().toStdString(),
                 cv::Mat (12, 16, CV_8UC3, cv::Scalar (1, 2, 3)));
    Random random (1);

    for (auto name : { "photo.jpg", "scan.tif" })
    {
        MemoryBlock good;
        ASSERT_TRUE (folder.getChildFile (name).loadFileAsData (good));
        const auto damagedFile = folder.getChildFile ("damaged_" + String (name));
        const int header = jmin (700, (int) good.getSize());

        for (int i = 0; i < 1500; ++i)
        {
            auto damaged = good;

            if (i % 4 == 0)
                damaged.setSize ((size_t) random.nextInt ((int) good.getSize()));
            else
                for (int j = 0; j < i % 4; ++j)
                    damaged[(size_t) random.nextInt (header)] = (char) (random.nextBool() ? random.nextInt (256) : -1);

            // Replacing a file, and the toolkit's own writing, would wait for the disk each time.
            damagedFile.deleteFile();
            std::ofstream (damagedFile.getFullPathName().toStdString(), std::ios::binary)
                .write (static_cast<const char*> (damaged.getData()), (std::streamsize) damaged.getSize());
            JpegFile().readJpegFile (damagedFile.getFullPathName());
            loadImageFile (damagedFile);
        }
    }

    exifWarningsSuppressed = false;
}

TEST_F (Photographs, areEditedWithoutTouchingTheImage)
{
    const auto file = write ("photo.jpg", 200, 150);
    const auto thumbnail = write ("thumbnail.jpg", 16, 12);
    const auto path = file.getFullPathName();
    runExifTool ({ "-q", "-n", "-overwrite_original", "-Orientation=6", "-DateTimeOriginal=2009:12:25 10:30:05",
                   "-IPTC:By-line=Somebody", "-IPTC:Caption-Abstract=At the sea",
                   "-ThumbnailImage<=" + thumbnail.getFullPathName(), path });
    const auto complaints = runExifTool ({ "-validate", "-warning", "-a", path });
    const auto before = cv::imread (path.toStdString(), cv::IMREAD_COLOR | cv::IMREAD_IGNORE_ORIENTATION);

    JpegFile jpeg;
    ASSERT_TRUE (jpeg.readJpegFile (path, readJpegMetadata | readJpegImage));
    EXPECT_STREQ (clearOrientation (jpeg), "rotate 90");

    auto* iptc = findJpegSection (jpeg, 0xed);
    ASSERT_NE (iptc, nullptr);
    EXPECT_TRUE (describeIptcSection (*iptc).contains ("Byline        : Somebody\nCaption       : At the sea\n"));
    EXPECT_TRUE (describeJpeg (jpeg, false).contains ("Resolution   : 200 x 150\nOrientation  : rotate 90\n"));

    // Cut off anywhere, it lists what is whole and no more.
    exifWarningsSuppressed = true;

    for (auto cut = *iptc; ! cut.data.empty();)
    {
        cut.data.pop_back();
        cut.data.shrink_to_fit();
        EXPECT_TRUE (describeIptcSection (*iptc).startsWith (describeIptcSection (cut))) << cut.data.size();
    }

    exifWarningsSuppressed = false;
    testing::internal::CaptureStdout();
    printJpegInfo (jpeg, true);
    printJpegInfoConcise (jpeg);
    printIptcSection (*iptc);
    EXPECT_EQ (String (testing::internal::GetCapturedStdout()),
               describeJpeg (jpeg, true) + describeJpegConcisely (jpeg) + describeIptcSection (*iptc));

    const auto saved = folder.getChildFile ("saved.jpg");
    ASSERT_TRUE (saveThumbnail (jpeg, saved.getFullPathName()));
    EXPECT_TRUE (saved.hasIdenticalContentTo (thumbnail));

    const auto other = write ("other.jpg", 24, 8);
    ASSERT_TRUE (replaceThumbnail (jpeg, other.getFullPathName()));
    insertJpegSection (jpeg, { 0xfe, { 0, 4, 'h', 'i' } });
    EXPECT_FALSE (removeJpegSection (jpeg, JpegSection::imageData));
    ASSERT_TRUE (writeJpegFile (jpeg, path));

    EXPECT_EQ (runExifTool ({ "-n", "-s3", "-Orientation", "-Comment", "-DateTimeOriginal", path }),
               "1\nhi\n2009:12:25 10:30:05");
    EXPECT_EQ (runExifTool ({ "-validate", "-warning", "-a", path }), complaints);
    EXPECT_EQ (cv::norm (before, cv::imread (path.toStdString()), cv::NORM_INF), 0);

    JpegFile again;
    ASSERT_TRUE (again.readJpegFile (path, readJpegMetadata | readJpegImage));
    saveThumbnail (again, saved.getFullPathName());
    EXPECT_TRUE (saved.hasIdenticalContentTo (other));

    createExifSection (again);
    ASSERT_TRUE (writeJpegFile (again, path));
    EXPECT_EQ (runExifTool ({ "-n", "-s3", "-Orientation", "-DateTimeOriginal", path }), "2009:12:25 10:30:05");
}

TEST (JpegEditing, understandsDatesAndPaths)
{
    for (auto text : { "12.25.2009 10:30", "2009:12:25 10:30:00" })
    {
        std::tm date {};
        ASSERT_TRUE (parseExifDate (date, text));
        EXPECT_EQ (std::vector<int> ({ date.tm_year, date.tm_mon, date.tm_mday, date.tm_hour, date.tm_min }),
                   (std::vector<int> { 109, 11, 25, 10, 30 }));
    }

    EXPECT_EQ (joinPath ("C:\\a", "b"), "C:\\a\\b");
    EXPECT_EQ (joinPath ("C:\\a", "D:\\b"), "D:\\b");
    EXPECT_EQ (joinPath ("/a/", "b"), "/a/b");
    EXPECT_EQ (joinPath ("", "b"), "b");
}

TEST_F (Photographs, comeBackFromTheDiskCache)
{
    const auto before = getProductFolder();
    setProductFolder (folder);
    Image image (Image::ARGB, 5, 4, true);
    image.setPixelAt (2, 2, Colours::red);

    ImageCacheFile::addImageToCache (image, "../a");
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 0);
    EXPECT_EQ (folder.getChildFile ("ImageCache").getNumberOfChildFiles (File::findFiles), 1);
    EXPECT_EQ (ImageCacheFile::getFromCache ("../a"), image);

    image = {};
    ImageCacheFile::releaseUnusedImages();
    EXPECT_EQ (ImageCacheFile::getFromCache ("../a").getPixelAt (2, 2), Colours::red);
    EXPECT_TRUE (ImageCacheFile::getFromCache ("b").isNull());

    // With the files gone, only what stays in memory comes back: the image that is in use.
    image = ImageCacheFile::getFromCache ("../a");
    ImageCacheFile::addImageToCache (image.createCopy(), "unused");
    folder.getChildFile ("ImageCache").deleteRecursively();
    EXPECT_TRUE (ImageCacheFile::getFromCache ("unused").isValid());
    ImageCacheFile::setCacheTimeout (0);
    EXPECT_TRUE (waitUntil ([] { return ImageCacheFile::getFromCache ("unused").isNull(); }));
    EXPECT_EQ (ImageCacheFile::getFromCache ("../a"), image);
    setProductFolder (before);
}

TEST (JpegFile, readsCommentsAndPlainFiles)
{
    EXPECT_EQ (readMarkers (makeMarker ('\xfe', std::string ("a\r\nb\rc\1", 7))).comments, "a\nb?c?");

    const auto png = File::createTempFile (".jpg");
    png.replaceWithText ("\x89PNG");
    JpegFile file;
    EXPECT_TRUE (file.readJpegFile (png.getFullPathName()));
    EXPECT_TRUE (file.sections.empty());
    png.deleteFile();
}

TEST (JpegFile, endsWithCircularDirectories)
{
    exifWarningsSuppressed = true;

    // Forty pointers in the first directory, all back to itself, and the next directory is the same one again.
    std::string exif ("Exif\0\0MM\0\x2a\0\0\0\x08\0\x28", 16);

    for (int i = 0; i < 40; ++i)
        exif += std::string ("\x87\x69\0\4\0\0\0\1\0\0\0\x08", 12);

    exif += std::string ("\0\0\0\x08", 4);
    const auto start = std::clock(); // other programs do not count
    readMarkers (makeMarker ('\xe1', exif));
    EXPECT_LT (std::clock() - start, CLOCKS_PER_SEC);
    exifWarningsSuppressed = false;
}

TEST (ImageFiles, findPicturesByName)
{
    const auto icon = loadNamedImage ("icon_png");
    ASSERT_NE (icon, nullptr);
    EXPECT_EQ (icon->width, 1024);
    EXPECT_EQ (loadNamedImage ("no such picture"), nullptr);
    EXPECT_EQ (getCachedEmbeddedImage ("icon_tab_home"), getCachedEmbeddedImage ("icon_tab_home"));
    EXPECT_NE (getCachedEmbeddedImage ("icon_tab_home"), nullptr);

    const auto colour = getCachedEmbeddedImage ("ui_bar-gradient")->getPixel (0, 5);
    EXPECT_EQ (getCachedEmbeddedAlphaImage ("ui_bar-gradient")->getRowPointer (5)[0],
               (colour.red + colour.green + colour.blue) / 3);
}

TEST_F (Photographs, areDividedByTheirAlphaOnlyWhereTheyWereMultiplied)
{
    struct Case
    {
        uint16_t alphaKind;
        std::vector<uint8> pixel;
        int bits = 8;
    };

    const auto file = folder.getChildFile ("a.tif");

    for (auto [alphaKind, pixel, bits] :
         { Case { EXTRASAMPLE_UNASSALPHA, { 100, 128 } }, Case { EXTRASAMPLE_ASSOCALPHA, { 50, 128 } },
           Case { EXTRASAMPLE_UNASSALPHA, { 100, 100, 100, 128 } },
           Case { EXTRASAMPLE_ASSOCALPHA, { 50, 50, 50, 128 } },
           Case { EXTRASAMPLE_UNASSALPHA, { 100, 100, 128, 128 }, 16 },
           Case { EXTRASAMPLE_ASSOCALPHA, { 50, 50, 128, 128 }, 16 } })
    {
        auto* tiff = TIFFOpen (file.getFullPathName().toRawUTF8(), "w");
        TIFFSetField (tiff, TIFFTAG_IMAGEWIDTH, 1);
        TIFFSetField (tiff, TIFFTAG_IMAGELENGTH, 1);
        const int samples = (int) pixel.size() * 8 / bits;
        TIFFSetField (tiff, TIFFTAG_BITSPERSAMPLE, bits);
        TIFFSetField (tiff, TIFFTAG_SAMPLESPERPIXEL, samples);
        TIFFSetField (tiff, TIFFTAG_EXTRASAMPLES, 1, &alphaKind);
        TIFFSetField (tiff, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
        TIFFSetField (tiff, TIFFTAG_PHOTOMETRIC, samples == 2 ? PHOTOMETRIC_MINISBLACK : PHOTOMETRIC_RGB);
        TIFFWriteScanline (tiff, pixel.data(), 0, 0);
        TIFFClose (tiff);

        const auto read = loadImageFile (file)->getPixel (0, 0);
        EXPECT_NEAR (read.green, 100, 1) << alphaKind << " " << samples << " " << bits;
        EXPECT_EQ (read.alpha, 128) << alphaKind << " " << samples << " " << bits;
    }
}

TEST_F (Photographs, comeInTheColoursOfTheirProfile)
{
    const auto profile = folder.getChildFile ("wide.icc");
    const auto data = makeWideProfile();
    profile.replaceWithData (data.getData(), data.getSize());

    for (auto* name : { "a.jpg", "a.png", "a.tif" })
    {
        const auto file = folder.getChildFile (name);
        cv::imwrite (file.getFullPathName().toStdString(),
                     cv::Mat (8, 8, CV_8UC3, cv::Scalar (wideColour.blue, wideColour.green, wideColour.red)));
        runExifTool (
            { "-q", "-overwrite_original", "-ICC_Profile<=" + profile.getFullPathName(), file.getFullPathName() });

        const auto pixel = loadImageFile (file)->getPixel (4, 4);
        EXPECT_NEAR (pixel.red, plainColour.red, 3) << name;
        EXPECT_NEAR (pixel.blue, plainColour.blue, 3) << name;
    }
}

TEST_F (Photographs, comeFromTiffFilesInTiles)
{
    const auto file = folder.getChildFile ("tiles.tif");
    auto* tiff = TIFFOpen (file.getFullPathName().toRawUTF8(), "w");
    TIFFSetField (tiff, TIFFTAG_IMAGEWIDTH, 20);
    TIFFSetField (tiff, TIFFTAG_IMAGELENGTH, 16);
    TIFFSetField (tiff, TIFFTAG_TILEWIDTH, 16);
    TIFFSetField (tiff, TIFFTAG_TILELENGTH, 16);
    TIFFSetField (tiff, TIFFTAG_BITSPERSAMPLE, 16);
    TIFFSetField (tiff, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISBLACK);

    for (uint32_t left : { 0u, 16u })
    {
        std::vector<uint16_t> greys (16 * 16);

        for (size_t i = 0; i < greys.size(); ++i)
            greys[i] = (uint16_t) ((i / 16 * 10 + i % 16 + left) * 257);

        TIFFWriteTile (tiff, greys.data(), left, 0, 0, 0);
    }

    TIFFClose (tiff);
    const auto picture = loadImageFile (file);

    for (int y = 0; y < 16; ++y)
        for (int x = 0; x < 20; ++x)
            ASSERT_EQ (picture->getPixel (x, y).red, y * 10 + x) << x << " " << y;
}

TEST_F (Photographs, comeFromRegularFilesOnly)
{
    const auto pipe = folder.getChildFile ("pipe.tif").getFullPathName();
    ASSERT_EQ (mkfifo (pipe.toRawUTF8(), 0600), 0);

    for (auto& name : { pipe, String ("/dev/zero") })
    {
        EXPECT_EQ (loadNamedImage (name), nullptr);
        EXPECT_EQ (loadNamedAlphaImage (name), nullptr);
    }
}

TEST_F (Photographs, areListedAsDeepAsTheSwitchesSay)
{
    const auto photo = write ("photo.jpg");
    runExifTool ({ "-q", "-n", "-overwrite_original", "-Make=Maker", "-GPSAltitude=171.5", "-XMP:Title=Harbour",
                   photo.getFullPathName() });

    const auto list = [&] (int level, bool map)
    {
        const ScopedValueSetter<JpegDiagnostics> switches (jpegDiagnostics, { level, map, false, {} });
        testing::internal::CaptureStdout();
        readMetadata (photo);
        return String (testing::internal::GetCapturedStdout());
    };

    EXPECT_EQ (list (0, false), "");
    EXPECT_TRUE (list (0, true).contains ("Map: 00000  4d 4d 00 2a 00 00 00 08"));

    const std::pair<int, const char*> firstLevels[] = {
        { 1, "JPEG image is 60w * 40h, 3 color components, 8 bits per sample\n" },
        { 1, "    Make = \"Maker\"\n" },
        { 1, "        GPSAltitude =171.5\n" },
        { 1, "Harbour" },
        { 1, "Approximate quality factor for qtable 0: 80 " },
        { 2, "DQT:  table 1 precision 8\n" },
        { 2, "DHT (length 31 bytes)\n  table 0\n" },
        { 3, "  bits  2 (codes=  1)   $00 \n" },
    };

    for (auto [level, text] : firstLevels)
    {
        EXPECT_TRUE (list (level, false).contains (text)) << text;
        EXPECT_FALSE (list (level - 1, false).contains (text)) << text;
    }
}

TEST_F (Photographs, areNamedInWarningsAndWhenRenamedAsTheSwitchesSay)
{
    for (const bool quiet : { false, true })
    {
        const ScopedValueSetter<JpegDiagnostics> switches (jpegDiagnostics, { 0, false, quiet, "a.jpg" });
        const auto photo = write ("photo.jpg"), renamed = photo.getSiblingFile (quiet ? "quiet" : "loud");

        testing::internal::CaptureStdout();
        renameCompanionFiles (photo.getFullPathName(), renamed.getFullPathName());
        EXPECT_EQ (testing::internal::GetCapturedStdout().empty(), quiet);
        EXPECT_TRUE (renamed.withFileExtension ("jpg").existsAsFile());

        testing::internal::CaptureStderr();
        reportExifWarning ("tag %d of %d", 1, 2);
        EXPECT_EQ (testing::internal::GetCapturedStderr(), "\nEXIF warning: 'a.jpg' tag 1 of 2\n");
    }
}

TEST_F (Photographs, areDescribedLineByLine)
{
    const auto file = write ("photo.jpg");
    runExifTool (StringArray::fromTokens (
        "-q -n -overwrite_original -Make=Maker -Model=Seven -EXIF:Flash=25 -FocalLength=10 -ExifImageWidth=600 "
        "-FocalPlaneXResolution=50 -FocalPlaneResolutionUnit=4 -DigitalZoomRatio=2 -ShutterSpeedValue=0.0078125 "
        "-ApertureValue=4 -ExposureIndex=200 -EXIF:WhiteBalance=1 -LightSource=11 -MeteringMode=9 -ExposureProgram=3 "
        "-ExposureMode=2 -SubjectDistanceRange=1 -XPComment=Hi "
            + file.getFullPathName(),
        false));

    JpegFile jpeg;
    ASSERT_TRUE (jpeg.readJpegFile (file.getFullPathName()));
    jpeg.metadata.fileName = "photo.jpg";
    jpeg.metadata.fileSize = 700;
    jpeg.metadata.fileDateTime = Time (2009, 11, 25, 10, 30, 5);

    // The sensor is 600 / 50 mm wide, which makes 10 mm a lens of 10 / 12 x 36 mm.
    EXPECT_EQ (describeJpeg (jpeg, true), "File name    : photo.jpg\n"
                                          "File size    : 700 bytes\n"
                                          "File date    : 2009:12:25 10:30:05\n"
                                          "Camera make  : Maker\n"
                                          "Camera model : Seven\n"
                                          "Resolution   : 60 x 40\n"
                                          "Flash used   : Yes (auto)\n"
                                          "Focal length : 10.0mm  (35mm equivalent: 30mm)\n"
                                          "Digital Zoom : 2.000x\n"
                                          "CCD width    : 12.00mm\n"
                                          "Exposure time: 0.0078 s  (1/128)\n"
                                          "Aperture     : f/4.0\n"
                                          "ISO equiv.   : 200\n"
                                          "Whitebalance : Manual\n"
                                          "Light Source : Shade\n"
                                          "Metering Mode: unknown (9)\n"
                                          "Exposure     : aperture priority (semi-auto)\n"
                                          "Exposure Mode: Auto bracketing\n"
                                          "Focus range  : macro\n"
                                          "JPEG Quality : 80\n"
                                          "Comment      : Hi\n");
    EXPECT_EQ (describeJpegConcisely (jpeg), "\"photo.jpg\" 60x40 (1/128) f/4.0 f(35)=30mm (flash)\n");
}

TEST (JpegFile, readsSpeedLightAndDistanceFromAMakersNote)
{
    MemoryOutputStream exif;

    const auto writeEntry = [&] (int tag, short format, int components, int offset)
    {
        exif.writeShort ((short) tag);
        exif.writeShort (format);
        exif.writeInt (components);
        exif.writeInt (offset);
    };

    // The maker's name at 38, the note at 44, and at 70 the twenty values that both its entries point at.
    exif.write ("Exif\0\0II\x2a\0\x08\0\0\0\2\0", 16);
    writeEntry (0x010f, 2, 6, 38);
    writeEntry (0x927c, 7, 66, 44);
    exif.write ("\0\0\0\0Canon\0\2\0", 12);
    writeEntry (1, 3, 20, 70);
    writeEntry (4, 3, 20, 70);

    for (int i = 0; i < 20; ++i)
        exif.writeShort (i == 7 ? 4 : i == 16 ? 19 : i == 19 ? 250 : 0);

    const auto photo = readMarkers (makeMarker ('\xe1', { (const char*) exif.getData(), exif.getDataSize() }));
    EXPECT_EQ (photo.isoEquivalent, 400);
    EXPECT_EQ (photo.lightSource, 2);
    EXPECT_EQ (photo.distance, 2.5f);

    // The same note of another maker means nothing; a listing shows how it begins.
    std::string other ((const char*) exif.getData(), exif.getDataSize());
    other.replace (6 + 38, 5, "Other");
    const ScopedValueSetter<JpegDiagnostics> switches (jpegDiagnostics, { 1, false, false, {} });
    testing::internal::CaptureStdout();
    EXPECT_EQ (readMarkers (makeMarker ('\xe1', other)).isoEquivalent, 0);
    const String listing (testing::internal::GetCapturedStdout());
    EXPECT_TRUE (listing.contains (" 02 00 01 00 03 00 14 00 00 00 46... (66 bytes)\n")) << listing;
}

TEST_F (Photographs, keepTheirResolutionWhenAllElseIsTakenOut)
{
    const auto path = write ("photo.jpg").getFullPathName();
    runExifTool ({ "-q", "-n", "-overwrite_original", "-EXIF:XResolution=120", "-EXIF:YResolution=80",
                   "-EXIF:ResolutionUnit=3", "-Comment=hi", "-XMP:Title=Harbour", path });

    JpegFile jpeg;
    ASSERT_TRUE (jpeg.readJpegFile (path, readJpegMetadata | readJpegImage));

    auto notes = jpeg;
    discardAllButExif (notes);
    std::vector<int> types;

    for (auto& section : notes.sections)
        types.push_back (section.type);

    EXPECT_EQ (types, (std::vector<int> { 0xe1, 0xfe, JpegSection::xmp }));

    insertJpegSection (jpeg, { 0xe5, { 0, 2 } });
    EXPECT_TRUE (removeUnknownJpegSections (jpeg));
    EXPECT_FALSE (removeUnknownJpegSections (jpeg));
    EXPECT_TRUE (removeJpegSection (jpeg, 0xe1) && removeJpegSection (jpeg, JpegSection::xmp));

    const auto bare = folder.getChildFile ("new/deep/bare.jpg").getFullPathName();
    EXPECT_FALSE (ensurePathExists (path + "/deep/bare.jpg"));
    ASSERT_TRUE (ensurePathExists (bare) && writeJpegFile (jpeg, bare));
    EXPECT_EQ (
        runExifTool ({ "-s3", "-JFIF:ResolutionUnit", "-JFIF:XResolution", "-JFIF:YResolution", "-Title", bare }),
        "cm\n120\n80");

    discardJpegSections (jpeg);
    EXPECT_FALSE (writeJpegFile (jpeg, bare));
}
