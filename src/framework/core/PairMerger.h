#pragma once

#include "framework/core/toolkit.h"

/** Reads and writes many pairs of a set without the toolkit's search through all keys for every one. Nobody is told of
    changes, and nothing else may change the set meanwhile. */
class PairMerger
{
public:
    explicit PairMerger (StringPairArray& target)
        : keys (const_cast<StringArray&> (target.getAllKeys()))
        , values (const_cast<StringArray&> (target.getAllValues()))
    {
        for (int i = 0; i < keys.size(); ++i)
            positions.emplace (keys[i], i);
    }

    explicit PairMerger (PropertySet& target)
        : PairMerger (target.getAllProperties())
    {
    }

    static const PairMerger forReading (const PropertySet& set) { return PairMerger (const_cast<PropertySet&> (set)); }

    /** Appends or replaces. */
    void setValue (const String& key, const String& value)
    {
        const auto [position, added] = positions.emplace (key, keys.size());

        if (added)
        {
            keys.add (key);
            values.add (value);
        }
        else
        {
            values.set (position->second, value);
        }
    }

    bool containsKey (const String& key) const { return positions.count (key) > 0; }

    /** Empty when there is no such key. */
    String getValue (const String& key) const
    {
        const auto position = positions.find (key);
        return position != positions.end() ? values[position->second] : String();
    }

private:
    StringArray &keys, &values;
    std::map<String, int> positions;
};
