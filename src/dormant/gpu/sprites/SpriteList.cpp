#include "dormant/gpu/sprites/SpriteList.h"

#include "dormant/effects/records/StoredRecords.h"

void SpriteList::save (PropertySet& set, const String& key) const
{
    MemoryOutputStream block;
    block.writeInt (Sprite::currentVersion);
    block.writeString (name);

    for (auto value : { valueA, valueB, valueC })
        block.writeFloat (value);

    block.writeInt (flag ? 1 : 0);
    block.writeInt ((int) sprites.size());

    for (auto& sprite : sprites)
    {
        block.writeString (sprite->className());
        sprite->write (block, Sprite::currentVersion);
    }

    set.setValue (key, block.getMemoryBlock().toBase64Encoding());
}

void SpriteList::load (const PropertySet& set, const String& key)
{
    sprites.clear();
    auto bytes = decodeBlock (set.getValue (key));

    if (bytes.isEmpty())
        return;

    // With one byte more, a dab that uses up the stream was cut off.
    bytes.ensureSize (bytes.getSize() + 1, true);
    MemoryInputStream block (bytes, false);
    const auto version = block.readInt();
    name = block.readString();

    for (auto* value : { &valueA, &valueB, &valueC })
        *value = readFloat (block);

    flag = block.readInt() != 0;

    for (auto left = block.readInt(); left > 0; --left)
    {
        auto sprite =
            block.readString() == "Sprite3Color" ? std::make_unique<Sprite3Color>() : std::make_unique<Sprite>();
        sprite->read (block, version);

        if (block.isExhausted())
            break;

        sprites.push_back (std::move (sprite));
    }
}

Sprites SpriteList::getSprites() const
{
    Sprites borrowed;

    for (auto& sprite : sprites)
        borrowed.push_back (sprite.get());

    return borrowed;
}
