#include "framework/core/OutsideText.h"

#include <gtest/gtest.h>

namespace
{
String many (const char* text, int count) { return String::repeatedString (text, count); }

std::string repeatedBytes (const char* bytes, int count)
{
    std::string all;

    while (--count >= 0)
        all += bytes;

    return all;
}
} // namespace

TEST (OutsideText, readsOrdinaryXml)
{
    const auto xml = parseXmlText ("<?xml version=\"1.0\"?>\n<!DOCTYPE a PUBLIC \"x\" \"y>\" [\n <!-- it's -->"
                                   " <!entity ns \"it's\"> ]>\n<a b='&ns;&lt;>' c=\"R & D; &#x41;\"><!-- <b> -->"
                                   "<t>&ns; &amp; <![CDATA[<&>]]></t><e/></a>");
    ASSERT_NE (xml, nullptr);
    EXPECT_EQ (xml->getStringAttribute ("b"), "it's<>");
    EXPECT_EQ (xml->getStringAttribute ("c"), "R & D; A");
    EXPECT_EQ (xml->getChildByName ("t")->getAllSubText(), "it's & <&>");
    EXPECT_EQ (xml->getNumChildElements(), 2);
}

TEST (OutsideText, refusesXmlThatWouldEndTheProgram)
{
    const auto deep = many ("<g>", 60000);

    for (const String& text :
         { deep, "<a><?x <!-- ?>" + deep, "<a><?x " + many ("</", 60000) + "?>" + deep, many ("</a>", 60000) + deep,
           "<r><a ' " + deep + " '></r>", many ("<g>&</g>;", 60000) + deep, many ("<g a='&'/>;'>", 60000) + deep,
           String ("<!DOCTYPE a [<!entity a \"x&a;\">]><a>&a;</a>"),
           "<!DOCTYPE a [<!ENTITY a \"" + many ("x", 500000) + "\">]><a>" + many ("&a;", 20000) + "</a>",
           "<!DOCTYPE a [<!ENTITY e '>'>]><a>" + many ("<g &e;/>", 60000),
           "<!DOCTYPE a [<!ENTITY o '!--'><!ENTITY c '--'>]><a>" + many ("<g><&o;/></g><b &c;></b>", 60000),
           String::fromUTF8 (repeatedBytes ("<g>\xc3</g>", 60000).c_str(), 60000 * 8), String ("<a b=\"open>"),
           String ("<a><!-- open") })
        EXPECT_EQ (parseXmlText (text), nullptr) << text.substring (0, 40);
}

TEST (OutsideText, holdsTheNestingLimit)
{
    bool tooDeep = true;
    EXPECT_NE (parseXmlText ("<a><b><c/></b><b></b></a>", 2, &tooDeep), nullptr);
    EXPECT_FALSE (tooDeep);
    EXPECT_EQ (parseXmlText ("<a><b><c></c></b></a>", 2, &tooDeep), nullptr);
    EXPECT_TRUE (tooDeep);
}

TEST (OutsideText, readsJsonUnlessItNestsTooDeep)
{
    EXPECT_EQ (parseJsonText ("{\"a\": [1, \"\\\"" + many ("[", 1000) + "\"]}")["a"].size(), 2);
    EXPECT_TRUE (parseJsonText (many ("[", 200000)).isVoid());
    EXPECT_TRUE (parseJsonText (many ("[\"]\",", 200000)).isVoid());
    EXPECT_TRUE (parseJsonText ("{\"a\": ").isVoid());
}
