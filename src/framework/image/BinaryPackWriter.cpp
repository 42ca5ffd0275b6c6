#include "framework/image/BinaryPackWriter.h"

#include "framework/core/SxPropertySet.h"

bool writeBinaryPack (OutputStream& out, const std::vector<BinaryPackGroup>& groups)
{
    SxPropertySet index;
    index.setIntValue ("binaryFileVersion", 0);
    int64 position = 8; // the index's own position comes first

    for (auto& group : groups)
    {
        SxPropertySet directory;
        directory.setIntValue ("Count", (int) group.entries.size());

        for (size_t i = 0; i < group.entries.size(); ++i)
        {
            const auto& entry = group.entries[i];
            directory.setStringValue ("Name" + String (i), entry.name);
            directory.setIntValue ("Location" + String (i), (int) position);
            directory.setIntValue ("Size" + String (i), (int) entry.data.getSize());
            position += (int64) entry.data.getSize();
        }

        index.setPropertySetValue (group.name, directory);
    }

    auto good = position <= std::numeric_limits<int>::max() && out.writeInt64 (position);

    for (auto& group : groups)
        for (auto& entry : group.entries)
            good = good && (entry.data.isEmpty() || out.write (entry.data.getData(), entry.data.getSize()));

    const auto data = index.writeToMemory();
    return good && out.writeInt64 ((int64) data.getSize()) && out.write (data.getData(), data.getSize());
}
