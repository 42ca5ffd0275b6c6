#include "framework/core/ByteText.h"

bool bytesFromText (const String& text, MemoryBlock& bytes)
{
    const auto size = text.getLargeIntValue();
    return size >= 0 && size <= (int64) text.getNumBytesAsUTF8() && bytes.fromBase64Encoding (text);
}
