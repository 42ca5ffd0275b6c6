#pragma once

#include "dormant/gpu/sprites/Sprite.h"

/** Dabs that are stored together under one key. The name, the flag and the three values are their owner's business. */
struct SpriteList
{
    void save (PropertySet&, const String& key) const;

    /** Of a block that breaks off it takes the whole dabs. Without a block only the dabs go. */
    void load (const PropertySet&, const String& key);

    Sprites getSprites() const;

    std::vector<std::unique_ptr<Sprite>> sprites;
    String name;
    bool flag = false;
    float valueA = 0, valueB = 0, valueC = 0;
};
