#include "framework/core/SharedHelpers.h"

#include <gtest/gtest.h>

TEST (SharedHelpers, answerForOddInput)
{
    const auto nan = std::numeric_limits<float>::quiet_NaN();
    EXPECT_EQ (minFloat (nan, 1), 1);
    EXPECT_TRUE (std::isnan (minFloat (1, nan)));
    EXPECT_EQ (stripClassPrefix ("CLASS Foo"), "Foo");
    EXPECT_EQ (stripClassPrefix ("class SxComponent"), "SxComponent");
    EXPECT_EQ (stripClassPrefix ("Layer"), "Layer");
}

TEST (SharedHelpers, logToAFileOfTheirOwn)
{
    const auto file = File::createTempFile (".log");
    logFileTimed ("too early");
    startFileLog (file.getFullPathName());
    logFileTimed ("one");
    markTimingStart2();
    logTimingTotal2 ("Render ");
    endFileLog ("two");
    logFileTimed ("too late");

    // The toolkit writes a heading first.
    const auto text = file.loadFileAsString().fromFirstOccurrenceOf ("one", true, false);
    const auto lines = StringArray::fromLines (text.trim());
    ASSERT_EQ (lines.size(), 3) << lines.joinIntoString ("|");
    EXPECT_TRUE (lines[0].startsWith ("one:0"));
    EXPECT_TRUE (lines[1].startsWith ("Render Total : 0"));
    EXPECT_TRUE (lines[2].startsWith ("two:0"));
    EXPECT_EQ (Logger::getCurrentLogger(), nullptr);
    file.deleteFile();
}
