#include "framework/core/SxPlistDictionary.h"
#include "framework/core/SxPropertySet.h"

#include <gtest/gtest.h>
#include <zlib.h>

namespace
{
// Written by a few lines of another language: a = b, title = Grüße, empty = "", then a once more, = c.
const char* const bodyHex = "04000000610062007469746c65004772c3bcc39f6500656d707479000061006300";
const char* const compressedHex = "78da636160604864486228c92cc94965702f3abce7f0fc5486d4dc82924a90443203009c1f09dc";

MemoryBlock bytes (const String& hex)
{
    MemoryBlock block;
    block.loadFromHexString (hex);
    return block;
}

SxPropertySet read (const MemoryBlock& data)
{
    SxPropertySet set;
    MemoryInputStream in (data, false);
    set.readFromStream (in);
    return set;
}

String textOf (const SxPropertySet& set)
{
    return SxPropertySet (set).getAllProperties().getDescription().dropLastCharacters (2);
}

SxPropertySet sample()
{
    SxPropertySet set;
    set.setStringValue ("a", "c");
    set.setStringValue ("title", String::fromUTF8 ("Grüße"));
    set.setStringValue ("empty", "");
    return set;
}
}

TEST (SxPropertySet, storesTypedValuesAsText)
{
    SxPropertySet set;
    set.setFloatValue ("third", 1.0f / 3.0f);
    set.setFloatValue ("big", 1234567.0f);
    set.setIntValue ("int", -12);
    set.setBoolValue ("on", true);
    set.setStringValue ("", "refused");
    set.setColourValue ("c", { 255, 10, 20, 30 });
    EXPECT_EQ (textOf (set),
               "third = 0.333333, big = 1.23457e+06, int = -12, on = 1, c.r = 10, c.g = 20, c.b = 30, c.a = 255");
    EXPECT_EQ (set.getColourValue ("c", {}).getPacked(), 0x1E140AFFu);
    EXPECT_EQ (set.getColourValue ("none", SxRgbaPixel (0x01020304u)).getPacked(), 0x01020304u);
    EXPECT_TRUE (set.getBoolValue ("on"));
}

TEST (SxPropertySet, speaksTheBinaryForm)
{
    EXPECT_EQ (textOf (read (bytes (bodyHex))), textOf (sample()));
    EXPECT_EQ (SxPropertySet().writeToMemory(), bytes ("00000000"));

    SxPropertySet one;
    one.setStringValue ("a", "b");
    EXPECT_EQ (one.writeToMemory(), bytes ("0100000061006200"));

    // What is there keeps its place and gets the new value; an empty key is skipped.
    auto merged = one;
    merged.setStringValue ("z", "1");
    const auto data = bytes ("03000000 61003200 007800 7A003300");
    MemoryInputStream in (data, false);
    merged.readFromStream (in);
    EXPECT_EQ (textOf (merged), "a = 2, z = 3");
}

TEST (SxPropertySet, speaksTheCompressedForm)
{
    auto data = bytes ("43505250" + String (compressedHex));
    EXPECT_EQ (textOf (read (data)), textOf (sample()));

    MemoryOutputStream out;
    sample().writeCompressedToStream (out);
    ASSERT_EQ (std::memcmp (out.getData(), "CPRP", 4), 0);
    const auto plain = sample().writeToMemory();
    MemoryBlock inflated (1000);
    auto size = (uLongf) inflated.getSize();
    ASSERT_EQ (uncompress ((Bytef*) inflated.getData(), &size, (const Bytef*) out.getData() + 4, out.getDataSize() - 4),
               Z_OK);
    inflated.setSize (size);
    EXPECT_EQ (inflated, plain);

    // A compressed set inside a compressed set is read to the fourth level.
    for (int level = 2; level <= 5; ++level)
    {
        MemoryOutputStream outer;
        outer.write ("CPRP", 4);
        GZIPCompressorOutputStream (outer).write (data.getData(), data.getSize());
        data = outer.getMemoryBlock();
        EXPECT_EQ (read (data).getAllProperties().size(), level <= 4 ? 3 : 0);
    }
}

TEST (SxPropertySet, survivesDamagedData)
{
    MemoryOutputStream out;
    sample().writeCompressedToStream (out);
    Random random (3);

    for (auto& good : { sample().writeToMemory(), out.getMemoryBlock() })
    {
        for (int i = 0; i < 2000; ++i)
        {
            MemoryBlock damaged (good.getData(), i < (int) good.getSize() ? (size_t) i : good.getSize());

            if (i >= (int) good.getSize())
                damaged[random.nextInt ((int) damaged.getSize())] = (char) random.nextInt (256);

            SxPropertySet set;
            MemoryInputStream in (damaged, false);
            const bool accepted = set.readFromStream (in);

            // A cut may take no more than the checksum with it.
            if (accepted && damaged.getSize() < good.getSize())
            {
                EXPECT_EQ (textOf (set), textOf (sample())) << i;
            }
        }
    }

    EXPECT_EQ (textOf (read (bytes ("09000000"
                                    "610062006300"))),
               "a = b, c = ");
}

TEST (SxPropertySet, savesAndLoadsFiles)
{
    const auto file = File::createTempFile (".set");

    for (auto compressed : { false, true })
    {
        ASSERT_TRUE (sample().saveToFile (file, compressed));
        EXPECT_EQ (textOf (SxPropertySet::loadFromFile (file)), textOf (sample()));
    }

    ASSERT_TRUE (SxPropertySet().saveToFile (file, false));
    MemoryBlock content;
    file.loadFileAsData (content);
    EXPECT_EQ (content, bytes ("50524F5000000000"));

    file.deleteFile();
    EXPECT_EQ (textOf (SxPropertySet::loadFromFile (file)), "");
    EXPECT_FALSE (sample().saveToFile (file.getChildFile ("no/folder"), true));
}

TEST (SxPropertySet, readsAnyPropertyList)
{
    struct
    {
        const char *xml, *pairs;
    } cases[] = {
        { "<plist><dict><key>n</key><integer>5</integer><key>t</key><true/></dict></plist>", "n = 5, t = " },
        { "<x><y><key>a</key><real>1.5</real><key>last</key></y></x>", "a = 1.5, last = " },
        { "<plist><dict><key>a</key><string>1</string><key>b</key><string>2</string><key>a</key><string>3</string></"
          "dict></plist>",
          "a = 3, b = 2" },
        { "<plist/>", "" },
        { "<plist><dict><key>propertyImageCount</key><string>2000000000</string></dict></plist>",
          "propertyImageCount = 2000000000" },
    };

    for (auto& c : cases)
    {
        auto set = sample();
        set.restoreFromPlist (*parseXML (c.xml));
        EXPECT_EQ (textOf (set), c.pairs);
    }

    SxPropertySet outer;
    outer.setPropertySetValue ("child", sample());
    EXPECT_EQ (textOf (outer.getPropertySetValue ("child")), textOf (sample()));
    EXPECT_EQ (textOf (outer.getPropertySetValue ("none")), "");
    EXPECT_EQ (
        sample().createPlist ("any")->toString (XmlElement::TextFormat().singleLine().withoutHeader()),
        String::fromUTF8 ("<plist><dict><key>a</key><string>c</string><key>title</key><string>Gr&#252;&#223;e</string>"
                          "<key>empty</key><string></string></dict></plist>"));
}

TEST (SxPropertySet, keepsDeepCopiesOfChildSets)
{
    struct Counting : SxPropertySet
    {
        void propertyChanged() override { ++changes; }
        int changes = 0;
    };

    Counting set;
    auto child = sample();
    set.addChildSet (child, "x");
    child.setStringValue ("a", "changed");
    set.addChildSet (child, "x");
    EXPECT_EQ (textOf (set.getChildSet ("x")), textOf (sample()));

    SxPropertySet copy;
    copy = set;
    EXPECT_EQ (textOf (copy.getChildSet ("x")), textOf (sample()));
    EXPECT_EQ (textOf (copy.getChildSet ("X")), "");

    SxPropertySet& same = set;
    same = set;
    EXPECT_EQ (set.changes, 0);
    same = copy;
    EXPECT_EQ (set.changes, 1);
}

TEST (SxPlistDictionary, keepsTypedValues)
{
    SxPlistDictionary dictionary;
    dictionary.setString ("s", "n"); // a value that reads like a key
    dictionary.setInt ("n", 5);
    dictionary.setFloat ("f", 0.1f);
    dictionary.setBool ("b", true);
    dictionary.setInt ("n", 6);

    const auto file = File::createTempFile (".plist");
    ASSERT_TRUE (dictionary.saveToFile (file.getFullPathName()));
    EXPECT_TRUE (file.loadFileAsString().contains ("<key>n</key>"));
    EXPECT_TRUE (file.loadFileAsString().contains ("<bool>1</bool>"));

    SxPlistDictionary loaded;
    ASSERT_TRUE (loaded.loadFromFile (file.getFullPathName()));
    EXPECT_EQ (loaded.getInt ("n"), 5);
    EXPECT_EQ (loaded.getFloat ("f"), 0.1f);
    EXPECT_TRUE (loaded.getBool ("b"));
    EXPECT_EQ (loaded.getIntAt (4), 6);
    EXPECT_EQ (loaded.getStringAt (5), "");
    EXPECT_EQ (loaded.getString ("none"), "");
    file.deleteFile();
    EXPECT_FALSE (loaded.loadFromFile (file.getFullPathName()));

    EXPECT_FALSE (loaded.parse ("<plist><array/></plist>"));
    EXPECT_FALSE (loaded.parse ("not xml"));
    EXPECT_EQ (loaded.getInt ("n"), 5);
    EXPECT_TRUE (
        loaded.parse ("<plist><dict><key>a</key><bool>yes</bool><key>a</key><bool>TRUE</bool></dict></plist>"));
    EXPECT_TRUE (loaded.getBool ("a"));
}

TEST (SxPropertySet, answersFalseWhenTheLastValueIsDamaged)
{
    MemoryBlock noise (300000);
    Random (1).fillBitsRandomly (noise.getData(), noise.getSize());
    SxPropertySet set;
    set.setStringValue ("picture", noise.toBase64Encoding());
    MemoryOutputStream out;
    set.writeCompressedToStream (out);

    for (int percent : { 10, 30, 50, 70, 90 })
    {
        auto data = out.getMemoryBlock();
        data[data.getSize() * (size_t) percent / 100] ^= 1;
        MemoryInputStream in (data, false);
        EXPECT_FALSE (SxPropertySet().readFromStream (in)) << percent;
    }
}

TEST (SxPropertySet, stopsReadingAnEndlessValue)
{
    struct Endless : MemoryInputStream
    {
        using MemoryInputStream::MemoryInputStream;

        int read (void* buffer, int size) override
        {
            std::memset (buffer, 'x', (size_t) size);
            given += size;
            return given < (1 << 30) ? size : 0;
        }

        int64 given = 0;
    } in (nullptr, 0, false);

    EXPECT_FALSE (SxPropertySet().readFromStream (in));
    EXPECT_LT (in.given, 1 << 30);
}

TEST (SxPropertySet, takesHostileXmlForNone)
{
    SxPropertySet set;
    set.setStringValue ("deep", String::repeatedString ("<a>", 60000));
    EXPECT_EQ (set.getPropertySetValue ("deep").getAllProperties().size(), 0);
}
