#include "QarPrintable.h"

#include <gtest/gtest.h>

TEST(Printable, ShowsNoOtherTextThanThereIs)
{
    const struct {
        std::u16string_view text, printed;
    } cases[] = {
        // What a terminal obeys: control characters, also as raw bytes.
        {u"low\x1B[2K\rhigh\b\x7F", u"low?[2K?high??"},
        {u"a\tb\r\n", u"a\tb?\n"},
        {u"a\u0085b\u009B2K", u"a?b?2K"},
        {u"a\xDC85\xDC9B\x32K", u"a??2K"},
        {u"caf\xDCE9 \xD83D!", u"caf? ?!"}, // in another encoding, or cut

        // What moves signs: "n > 5" would look like "5 < n".
        {u"\u202En > 5\u202C", u"?n > 5?"},
        {u"\u2067n > 5\u2069", u"?n > 5?"},
        {u"\u200F5 - \u200F3 \u061C-\u200E 1", u"?5 - ?3 ?-? 1"},
        {u"a\u2028b\u2029c", u"a?b?c"},

        // What nobody sees: "Width" and another name of the same look.
        {u"Wid\u2060th \uFEFFWidth", u"Wid?th ?Width"},
        {u"Width\U000E0061\U000E007F", u"Width??"},
        {u"a\u034Fb\u115Fc\u17B4d\u180Be\u2065f\u3164g\uFE0Fh\uFFA0i\U000E0100", u"a?b?c?d?e?f?g?h?i?"},
        {u"1\uFE0F \u0301\u034F", u"1? \u0301?"},

        // What hides a text behind a sign that may have something invisible.
        {u"\u26A0\uFE0F\uFE0E\uFE0F \u26A0\U000E0100 \u845B\U000E0100\U000E0101",
         u"\u26A0\uFE0F?? \u26A0? \u845B\U000E0100?"},
        {u"\U0001F3F4\U000E0068\U000E0069\U000E007F", u"\U0001F3F4???"},
        {u"a\u200B\u200C\u200D\u200Bb \u05D0\u200F\u200E\u200F", u"a\u200B???b \u05D0\u200F??"},
        {u"\u1112\u1160\u1160\u1160", u"\u1112\u1160??"},

        // Signs that languages need.
        {u"\u05E9\u05DC\u05D5\u05DD!\u200F (5)\u200F", u"\u05E9\u05DC\u05D5\u05DD!\u200F (5)\u200F"},
        {u"\u0637\u0648\u0644: \u200E+3\u061C", u"\u0637\u0648\u0644: \u200E+3\u061C"},
        {u"\u05D0\n\u200F5 - \u200F3", u"\u05D0\n?5 - ?3"},
        {u"\u05D0 n = \u200F5 - \u200F3", u"\u05D0 n = ?5 - ?3"},
        {u"\u0645\u06CC\u200C\u062E\u0648\u0627\u0647\u0645", u"\u0645\u06CC\u200C\u062E\u0648\u0627\u0647\u0645"},
        {u"\u0915\u094D\u200D\u0937 \U0001F469\u200D\U0001F527",
         u"\u0915\u094D\u200D\u0937 \U0001F469\u200D\U0001F527"},
        {u"2\uFE0F\u20E3 \u0600\u0661", u"2\uFE0F\u20E3 \u0600\u0661"},
    };
    for (const auto& [text, printed] : cases)
        EXPECT_EQ(QarPrintable(QarUnicodeString(text)), QarUnicodeString(printed))
            << QarUnicodeString(printed).CastToCharPtr();
}

TEST(Printable, KeepsInvisibleSignsThatBelongToOthers)
{
    for (const char16_t* text : {
             u"\u26A0\uFE0F \u26A0\uFE0E #\uFE0F\u20E3 \u00A9\uFE0F", // emoji in colour and as text
             u"\u2764\uFE0F\u200D\U0001F525 \U0001F3F3\uFE0F\u200D\U0001F308 \U0001F3F4\u200D\u2620\uFE0F",
             u"\U0001F575\U0001F3FD\u200D\u2642\uFE0F \U0001F468\u200D\U0001F469\u200D\U0001F467",
             u"\u845B\U000E0100\u57CE \u8FBB\U000E0101",          // Japanese names
             u"\u182A\u1822\u1834\u1822\u180B\u182D\u180E\u1820", // Mongolian
             u"\u1112\u1160\u11AB \u1100\u1161\u115F\u1161",      // old Korean
             u"\u1780\u17B4\u1793",                               // Khmer
         })
        EXPECT_EQ(QarPrintable(QarUnicodeString(text)), QarUnicodeString(text))
            << QarUnicodeString(text).CastToCharPtr();
}

// Other programs may convert it.
TEST(Printable, OutputKeepsLettersInAnotherEncoding)
{
    EXPECT_EQ(QarPrintableOutput(QarUnicodeString(u"caf\xDCE9\x1B\xDC9B\u202E")), QarUnicodeString(u"caf\xDCE9???"));
}
