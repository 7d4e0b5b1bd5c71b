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

// Other programs may convert it.
TEST(Printable, OutputKeepsLettersInAnotherEncoding)
{
    EXPECT_EQ(QarPrintableOutput(QarUnicodeString(u"caf\xDCE9\x1B\xDC9B\u202E")), QarUnicodeString(u"caf\xDCE9???"));
}
