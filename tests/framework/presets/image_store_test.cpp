#include "framework/presets/ImageStore.h"

#include "framework/core/ProductFolder.h"

#include <gtest/gtest.h>
#include <sqlite3.h>
#include <thread>

namespace
{
class Store : public testing::Test
{
protected:
    Store()
    {
        folder.createDirectory();
        setProductFolder (folder);
    }

    ~Store() override
    {
        folder.deleteRecursively();
        setProductFolder (oldFolder);
    }

    static SxRef<SxImageRgbaBytes> makePicture (int width, SxRgbaPixel colour)
    {
        auto picture = makeRef<SxImageRgbaBytes> (width, 2);
        std::fill_n (picture->pixels, picture->getNumPixels(), colour);
        return picture;
    }

    const File oldFolder = getProductFolder();
    const File folder = File::createTempFile ("store");
};
} // namespace

TEST_F (Store, TakesWhatSeveralWriteAtOnce)
{
    constexpr int writers = 4, pictures = 25;
    std::vector<std::thread> threads;

    for (int writer = 0; writer < writers; ++writer)
        threads.emplace_back (
            [=]
            {
                for (int i = 0; i < pictures; ++i)
                    ImageStore::writeBlob ("x", 1, String (writer * pictures + i), "list", "woods.db");
            });

    for (auto& thread : threads)
        thread.join();

    EXPECT_EQ (ImageStore::countKeys ("list", "woods.db"), writers * pictures);
}

TEST_F (Store, KeepsPicturesInTheirOrderUnderAnyName)
{
    const StringArray names { "zebra", "oak's \"best\"; DROP TABLE x", String::fromUTF8 ("Gr\xc3\xbcn") };

    for (int i = 0; i < names.size(); ++i)
        ImageStore::writeRgbaImage (*makePicture (3 + i, { 255, 255, 0, 0 }), names[i], "my list", "woods.db");

    EXPECT_EQ (ImageStore::listKeys ("my list", "woods.db"), names);
    EXPECT_EQ (ImageStore::countKeys ("other", "woods.db"), 0);

    // a second picture of the same name does not replace the first
    ImageStore::writeRgbaImage (*makePicture (9, { 255, 0, 0, 0 }), names[1], "my list", "woods.db");
    EXPECT_EQ (ImageStore::readImage (names[1], "my list", "woods.db").getWidth(), 4);
    EXPECT_EQ (ImageStore::readGreyImage (names[1], "my list", "woods.db")->pixels[0], 85);

    ImageStore::deleteKey (names[1], "my list", "woods.db");
    EXPECT_EQ (ImageStore::listKeys ("my list", "woods.db"), StringArray (names[0], names[2]));
    EXPECT_EQ (ImageStore::readRgbaImage (names[1], "my list", "woods.db"), nullptr);
}

TEST_F (Store, ScramblesEveryByteWithOneKey)
{
    ImageStore::writeBlob ("\x89PNG", 4, "a", "list", "store");

    sqlite3* database = nullptr;
    sqlite3_stmt* statement = nullptr;
    ASSERT_EQ (sqlite3_open (folder.getChildFile ("store").getFullPathName().toRawUTF8(), &database), SQLITE_OK);
    ASSERT_EQ (sqlite3_prepare_v2 (database, "SELECT value FROM list", -1, &statement, nullptr), SQLITE_OK);
    ASSERT_EQ (sqlite3_step (statement), SQLITE_ROW);

    const std::string stored ((const char*) sqlite3_column_blob (statement, 0), 4);
    const char key = (char) (stored[0] ^ '\x89');
    EXPECT_NE (key, 0);
    EXPECT_EQ (stored[1] ^ key, 'P');
    EXPECT_EQ (stored[3] ^ key, 'G');
    sqlite3_finalize (statement);
    sqlite3_close (database);

    MemoryBlock read ("x", 1);
    ImageStore::readBlob ("a", "list", "store", read);
    EXPECT_EQ (read, MemoryBlock ("x\x89PNG", 5));
    EXPECT_TRUE (ImageStore::readImage ("a", "list", "store").isNull());
}

TEST_F (Store, WithoutItsFolderIsEmptyAndMakesNoFile)
{
    folder.deleteRecursively();
    ImageStore::writeBlob ("abc", 3, "a", "list", "store");
    EXPECT_TRUE (ImageStore::listKeys ("list", "store").isEmpty());
    EXPECT_TRUE (ImageStore::readImage ("a", "list", "store").isNull());
    EXPECT_FALSE (folder.exists());
}
