#include "framework/presets/ImageStore.h"

#include "framework/core/ProductFolder.h"
#include "framework/image/ImageDecoder.h"
#include "framework/image/ImageEncoder.h"

#include <sqlite3.h>

namespace
{
/** Existing stores are read with this value, so it stays. */
constexpr char scrambleKey = 0x35;

void scramble (MemoryBlock& block)
{
    for (auto& byte : block)
        byte = (char) (byte ^ scrambleKey);
}

String quoted (const String& identifier) { return "\"" + identifier.replace ("\"", "\"\"") + "\""; }

/** A connection to a store, with the table there. Statements on one that could not be opened do nothing. */
class Connection
{
public:
    Connection (const String& table, const String& store)
    {
        // Another program or thread may be writing.
        if (sqlite3_open (ImageStore::databasePath (store).getFullPathName().toRawUTF8(), &database) == SQLITE_OK)
            sqlite3_busy_timeout (database, 2000);

        run ("CREATE TABLE IF NOT EXISTS " + quoted (table) + "(key TEXT PRIMARY KEY, value BLOB)");
    }

    ~Connection() { sqlite3_close (database); }

    /** Binds the key and the value to the statement's parameters and reports every row. */
    void run (const String& sql, const String* key = nullptr, const MemoryBlock* value = nullptr,
              const std::function<void (sqlite3_stmt*)>& row = {})
    {
        sqlite3_stmt* statement = nullptr;

        if (sqlite3_prepare_v2 (database, sql.toRawUTF8(), -1, &statement, nullptr) != SQLITE_OK)
            return;

        if (key != nullptr)
            sqlite3_bind_text (statement, 1, key->toRawUTF8(), -1, SQLITE_TRANSIENT);

        if (value != nullptr)
            sqlite3_bind_blob (statement, 2, value->getData(), (int) value->getSize(), SQLITE_STATIC);

        while (sqlite3_step (statement) == SQLITE_ROW)
            if (row)
                row (statement);

        sqlite3_finalize (statement);
    }

private:
    sqlite3* database = nullptr;

    JUCE_DECLARE_NON_COPYABLE (Connection)
};

void writePng (const Image& image, const String& key, const String& table, const String& store)
{
    MemoryOutputStream png;

    if (encodePng (image, png))
        ImageStore::writeBlob (png.getData(), (int) png.getDataSize(), key, table, store);
}
} // namespace

File ImageStore::databasePath (const String& store) { return getProductFolder().getChildFile (store); }

StringArray ImageStore::listKeys (const String& table, const String& store)
{
    StringArray keys;

    // without the order SQLite would read them sorted from the key's index
    Connection (table, store)
        .run ("SELECT key FROM " + quoted (table) + " ORDER BY rowid", nullptr, nullptr,
              [&] (sqlite3_stmt* row) { keys.add (String::fromUTF8 ((const char*) sqlite3_column_text (row, 0))); });
    return keys;
}

int ImageStore::countKeys (const String& table, const String& store) { return listKeys (table, store).size(); }

void ImageStore::readBlob (const String& key, const String& table, const String& store, MemoryBlock& output)
{
    Connection (table, store)
        .run ("SELECT value FROM " + quoted (table) + " WHERE key = ?", &key, nullptr,
              [&] (sqlite3_stmt* row)
              {
                  const auto* data = sqlite3_column_blob (row, 0);
                  MemoryBlock value (data, data != nullptr ? (size_t) sqlite3_column_bytes (row, 0) : 0);
                  scramble (value);
                  output.append (value.getData(), value.getSize());
              });
}

Image ImageStore::readImage (const String& key, const String& table, const String& store)
{
    MemoryBlock data;
    readBlob (key, table, store, data);
    MemoryInputStream stream (data, false);
    return decodeImage (stream);
}

SxRef<SxImageRgbaBytes> ImageStore::readRgbaImage (const String& key, const String& table, const String& store)
{
    const auto image = readImage (key, table, store);
    return image.isValid() ? makeRef<SxImageRgbaBytes> (image) : nullptr;
}

SxRef<SxImageAlphaByte> ImageStore::readGreyImage (const String& key, const String& table, const String& store)
{
    const auto colours = readRgbaImage (key, table, store);

    if (colours == nullptr)
        return nullptr;

    auto greys = makeRef<SxImageAlphaByte>();
    greys->assignGreyFromRgba (*colours);
    return greys;
}

void ImageStore::writeRgbaImage (const SxImageRgbaBytes& picture, const String& key, const String& table,
                                 const String& store)
{
    Image image;
    picture.toJuceImage (image);
    writePng (image, key, table, store);
}

void ImageStore::writeGreyImage (const SxImageAlphaByte& picture, const String& key, const String& table,
                                 const String& store)
{
    Image image;
    picture.toJuceImage (image);
    writePng (image, key, table, store);
}

void ImageStore::writeBlob (const void* data, int size, const String& key, const String& table, const String& store)
{
    MemoryBlock value (data, (size_t) size);
    scramble (value);
    Connection (table, store).run ("INSERT INTO " + quoted (table) + "(key, value) VALUES(?, ?)", &key, &value);
}

void ImageStore::deleteKey (const String& key, const String& table, const String& store)
{
    Connection (table, store).run ("DELETE FROM " + quoted (table) + " WHERE key = ?", &key);
}
