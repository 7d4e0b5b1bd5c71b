/*
 * Checks the text class against bytes, UTF-16 units, BSTRs, wide characters, numbers and its own
 * searches. Units and Bytes carry a text in and out without any conversion by the tests
 * themselves. Where examples don't suffice, random texts from a fixed seed are used, so a failure
 * comes back on the next run, and the standard library serves as the reference. Other tests watch
 * that copies stay apart and that long texts remain quick to build.
 */
#include "Bstr.h"
#include "DecimalComma.h"
#include "QarFindText.h"
#include "QarUnicodeString.h"

#include <gtest/gtest.h>

#include <random>
#include <vector>

namespace
{
QarUnicodeString Units(std::u16string_view units) { return QarUnicodeString(units); }
// The length is passed on explicitly, as the random bytes may contain a zero that would end a C
// string early.
std::string Bytes(const QarUnicodeString& text) { return {text.CastToCharPtr(), size_t(text.GetLengthInByte())}; }

const std::string everyLength = "a\xC3\xA9\xE2\x82\xAC\xF0\x9F\x94\xA7z"; // 1 to 4 bytes for a character
} // namespace

TEST(Text, NarrowFormSurvivesWhateverAFileContains)
{
    EXPECT_EQ(QarUnicodeString(everyLength.c_str()), Units(u"a\u00E9\u20AC\U0001F527z"));
    // Tries every piece of the string, including those that begin or end inside a character. Such
    // bytes must come back unchanged although they are no valid UTF-8.
    for (std::size_t first = 0; first < everyLength.size(); ++first)
        for (std::size_t length = 0; first + length <= everyLength.size(); ++length) {
            const std::string cut = everyLength.substr(first, length);
            EXPECT_EQ(Bytes(QarUnicodeString(std::string_view(cut))), cut);
        }

    // Mostly bytes that can begin or continue a character, or nearly.
    constexpr unsigned char likely[] = {'a', 0x80, 0xA0, 0xBF, 0xC0, 0xC3, 0xE0, 0xE2, 0xED, 0xEF, 0xF0, 0xF4, 0xFF};
    std::mt19937 random(1);
    for (int i = 0; i < 20000; ++i) {
        std::string bytes(random() % 8, ' ');
        // Three bytes out of four come from the 13 likely ones, since purely random bytes would
        // seldom form more than the start of a character.
        for (char& byte : bytes) byte = static_cast<char>(random() % 4 ? likely[random() % 13] : random() % 256);

        ASSERT_EQ(Bytes(QarUnicodeString(std::string_view(bytes))), bytes);
    }
}

TEST(Text, HalfACharacterIsNoValidText)
{
    const QarUnicodeString tool = Units(u"\U0001F527");
    // The character takes two UTF-16 units, so this is the first half of a surrogate pair.
    const QarUnicodeString half = tool.SubString(0, 1);
    // Half a pair has no UTF-8 form and is written as the replacement character U+FFFD, three
    // bytes long.
    EXPECT_EQ(Bytes(half + "x"), "\xEF\xBF\xBDx");
    EXPECT_EQ(Bytes(half + tool.SubString(1, 1)), "\xF0\x9F\x94\xA7") << "the halves join again";

    QarUnicodeString text = "before";
    const QarUnicodeString bytes = "caf\xE9"; // in another encoding
    // The half comes first because text must still be "before" when it fails; the later sources
    // overwrite it. The lone byte E9 is no valid UTF-8 either, yet it passes through a BSTR and
    // back.
    for (const auto& [source, status] : {std::pair(half, E_FAIL), std::pair(tool, S_OK), std::pair(bytes, S_OK)}) {
        const BSTR bstr = source.ConvertToBSTR();
        EXPECT_EQ(text.BuildFromBSTR(bstr), status);
        EXPECT_EQ(text, status == S_OK ? source : QarUnicodeString("before"));
        SysFreeString(bstr);
    }
}

TEST(Text, WideCharactersKeepTheText)
{
    const QarUnicodeString text = everyLength.c_str();
    // One more than the length leaves room for the final zero. The filling of question marks would
    // show up in the comparison if that zero weren't written.
    std::vector<wchar_t> wide(text.GetLengthInChar() + 1, L'?');
    text.ConvertToWideChar(wide.data());
    EXPECT_EQ(QarUnicodeString(wide.data()), text);
}

TEST(Text, LexerFormHasOneByteForEachCharacter)
{
    std::u16string all;
    // Takes every unit except zero, halves of surrogate pairs included, so position and value
    // differ by one below.
    for (int unit = 1; unit < 0x10000; ++unit) all += static_cast<char16_t>(unit);
    const QarString form = Units(all).ConvertToChar();
    ASSERT_EQ(form.GetLengthInChar(), 0xFFFF);
    for (int unit = 1; unit < 0x10000; ++unit) {
        const auto byte = static_cast<unsigned char>(form.CastToCharPtr()[unit - 1]);
        // ASCII stays as it is. Everything else must land at 0x80 or above, where a lexer can't
        // mistake it for an ASCII sign.
        ASSERT_TRUE(unit < 0x80 ? byte == unit : byte >= 0x80) << unit;
    }
}

TEST(Text, NumbersAreTheSameInEveryLocale)
{
    const auto check = [] {
        EXPECT_EQ(QarUnicodeString::BuildFromNum(2.5, "%lf"), "2.500000");
        EXPECT_EQ(QarUnicodeString::BuildFromNum(0.1, "%.17g"), "0.10000000000000001");
        // A sign, 301 digits, the point and 6 decimals make 309 characters, more than a small
        // fixed buffer would hold.
        EXPECT_EQ(QarUnicodeString::BuildFromNum(-1e300, "%lf").GetLengthInChar(), 309);
        EXPECT_EQ(QarNumberText(-12), "-12");
        EXPECT_EQ(QarUnicodeString::BuildFromNum(-1, "%x"), "ffffffff");
        EXPECT_EQ(QarUnicodeString::BuildFromNum(~0ull, "%I64u"), "18446744073709551615");
        // Reading skips blanks, takes the longest number at the start and ignores the rest:
        // "-.5e1x" gives -5, "1e" gives 1, and "1,5" stops at the comma in every locale. Words
        // such as nan and numbers beyond double are refused.
        const struct {
            const char* text;
            double value; // 7: left as it was
        } reals[] = {{"1.5", 1.5}, {" +1.5mm", 1.5}, {"1,5", 1}, {"-.5e1x", -5}, {"1e", 1},      {"", 7},
                     {"mm", 7},    {"nan", 7},       {"+-1", 7}, {"1e999", 7},   {"infinity", 7}};
        for (const auto& [text, expected] : reals) {
            // The conversion must leave the variable alone when it fails, so 7 has to be still
            // there.
            double value = 7;
            EXPECT_EQ(QarUnicodeString(text).ConvertToNum("%lf", value), expected != 7) << text;
            EXPECT_EQ(value, expected) << text;
        }
        int whole = 7;
        EXPECT_TRUE(QarUnicodeString("-12.9").ConvertToNum("%d", whole));
        EXPECT_EQ(whole, -12);
        // 3000000000 exceeds the largest int, 2147483647, and is refused instead of wrapping
        // round.
        EXPECT_FALSE(QarUnicodeString("3000000000").ConvertToNum("%d", whole));
        EXPECT_EQ(whole, -12);
    };
    // Runs once in the locale at hand and again while the object below has a decimal comma in
    // force.
    check();
    const DecimalComma comma;
    if (!comma.IsUsed()) GTEST_SKIP() << "no locale with a comma can be made here";
    check();
}

TEST(Text, PositionsAreClamped)
{
    const QarUnicodeString text = "abcabc";
    const struct {
        int first, count;
        const char *piece, *replaced;
    } ranges[] = {{0, 2, "ab", "-cabc"},        {4, 9, "bc", "abca-"},  {-5, 2, "ab", "-cabc"},
                  {9, 1, "", "abcabc-"},        {6, -1, "", "abcabc-"}, {2, -1, "cabc", "ab-cabc"},
                  {-1, -1, "abcabc", "-abcabc"}};
    for (const auto& range : ranges) {
        EXPECT_EQ(text.SubString(range.first, range.count), range.piece) << range.first << "," << range.count;
        QarUnicodeString replaced = text;
        replaced.Replace(range.first, range.count, "-");
        EXPECT_EQ(replaced, range.replaced) << range.first << "," << range.count;
    }
    // Mode 1 looks forward from the start and mode 2 backward for a match that begins at or before
    // it: "bc" from 3 is found at 1, from 4 at 4. An empty text is not found in either mode.
    const struct {
        const char* wanted;
        int start, mode, found;
    } searches[] = {{"bc", 0, 1, 1},       {"bc", 2, 1, 4}, {"bc", -3, 1, 1}, {"bc", 9, 1, -1}, {"", 0, 1, -1},
                    {"bc", 9, 2, 4},       {"bc", 4, 2, 4}, {"bc", 3, 2, 1},  {"bc", 0, 2, -1}, {"", 3, 2, -1},
                    {"abcabcd", 0, 1, -1}, {"ab", 0, 2, 0}, {"ab", -1, 2, -1}};
    for (const auto& search : searches)
        EXPECT_EQ(text.SearchSubString(search.wanted, search.start, search.mode), search.found)
            << search.wanted << search.start << " mode " << search.mode;
    // Positions before the beginning and behind the end read as zero.
    EXPECT_EQ(text[-1] + text[6], 0);
}

// In texts that repeat themselves, where a search meets many beginnings of what it seeks.
TEST(Text, IsFoundWhereTheStandardSearchFindsIt)
{
    // The doubled a makes repeats more frequent, and the last character adds the two halves of a
    // surrogate pair as separate units.
    constexpr std::u16string_view units = u"aab\U0001F527";
    std::mt19937 random(1);
    const auto below = [&](std::size_t end) { return random() % end; };
    const auto change = [&](std::u16string& text) { text[below(text.size())] = units[below(units.size())]; };
    for (int i = 0; i < 20000; ++i) {
        std::u16string text(1 + below(200), u'a');
        const std::size_t period = 1 + below(40);
        for (std::size_t k = 0; k < text.size(); ++k)
            text[k] = k < period ? units[below(units.size())] : text[k - period];
        for (std::size_t count = below(4); count > 0; --count) change(text);
        std::u16string sought = text.substr(below(text.size()), below(100));
        if (!sought.empty() && below(2)) change(sought);
        // May lie up to four units behind the end, where both searches must still agree with the
        // standard ones.
        const std::size_t from = below(text.size() + 5);
        SCOPED_TRACE(Bytes(Units(sought)) + " in " + Bytes(Units(text)) + " from " + std::to_string(from));
        ASSERT_EQ(QarFindText(text, sought, from), text.find(sought, from));
        ASSERT_EQ(QarFindLastText(text, sought, from), text.rfind(sought, from));
    }
}

TEST(Text, WritingOneCopyLeavesTheOthers)
{
    // Some cases pass the text to itself, so the source changes while it is read. ReplaceAll must
    // not look again at what it has put in: "x" to "xx" ends after one round.
    const struct {
        const char* what;
        void (*write)(QarUnicodeString& text);
        const char* result;
    } cases[] = {
        {"append itself", [](QarUnicodeString& t) { t += t; }, "x-yx-y"},
        {"insert itself", [](QarUnicodeString& t) { t.Insert(1, t); }, "xx-y-y"},
        {"replace all", [](QarUnicodeString& t) { t.ReplaceAll("x", "xx"); }, "xx-y"},
        {"replace itself", [](QarUnicodeString& t) { t.ReplaceAll(t, ""); }, ""},
        {"replace nothing", [](QarUnicodeString& t) { t.ReplaceAll("", "z"); }, "x-y"},
        {"replace the first",
         [](QarUnicodeString& t) {
             t += "-";
             t.ReplaceSubString("-", "+");
         },
         "x+y-"},
        {"remove", [](QarUnicodeString& t) { t.Remove(1, 5); }, "x"},
        {"upper case", [](QarUnicodeString& t) { t.ToUpper(); }, "X-Y"},
    };
    for (const auto& expected : cases) {
        QarUnicodeString text = "x-y";
        const QarUnicodeString copy = text;
        // Hash and narrow form are asked for before the write. If the text remembers them, a write
        // that forgets to drop them is caught below.
        const unsigned hash = text.ComputeHashKey();
        EXPECT_STREQ(text.CastToCharPtr(), "x-y");
        expected.write(text);
        EXPECT_EQ(text, expected.result) << expected.what;
        EXPECT_STREQ(text.CastToCharPtr(), expected.result) << expected.what;
        EXPECT_EQ(text.ComputeHashKey(), QarUnicodeString(expected.result).ComputeHashKey()) << expected.what;
        EXPECT_EQ(copy, "x-y") << expected.what;
        EXPECT_EQ(copy.ComputeHashKey(), hash);
    }
}

TEST(Text, LongTextsGrowPieceByPiece)
{
    QarUnicodeString text;
    for (int i = 0; i < 1000000; ++i) text += "ab"; // copying the whole each time would take minutes
    EXPECT_EQ(text.GetLengthInChar(), 2000000);
    // "ba" begins at odd positions only, so the first one from 1999990 on is 1999991.
    EXPECT_EQ(text.SearchSubString("ba", 1999990, 1), 1999991);
}

TEST(Text, LettersChangeCaseBeyondAscii)
{
    // The literal is split because the e would otherwise be read as another hex digit of \x9F.
    QarUnicodeString text = "L\xC3\xA4nge \xCE\xA9 stra\xC3\x9F"
                            "e";
    text.ToUpper();
    // The sharp s becomes two letters, so the text grows, and lowering it again gives "ss" instead
    // of the former letter.
    EXPECT_EQ(text, "L\xC3\x84NGE \xCE\xA9 STRASSE");
    text.ToLower();
    EXPECT_EQ(text, "l\xC3\xA4nge \xCF\x89 strasse");
}

TEST(Text, SortsAlphabetically)
{
    // Case decides only between words that are otherwise equal: "A" comes before "a", but "ab"
    // before "Abc". Letters with an umlaut follow after Z.
    const char* const sorted[] = {"", "A", "a", "ab", "Abc", "B", "b", "Z", "\xC3\x84", "\xC3\xA4"};
    for (std::size_t a = 0; a < std::size(sorted); ++a)
        for (std::size_t b = 0; b < std::size(sorted); ++b) {
            // Compares every pair in both directions, so zero is accepted only for a text with
            // itself.
            const int order = QarUnicodeString(sorted[a]).SortCompare(sorted[b]);
            EXPECT_EQ(order < 0, a < b) << sorted[a] << " " << sorted[b];
            EXPECT_EQ(order > 0, a > b) << sorted[a] << " " << sorted[b];
        }
}

TEST(Text, TokensAndStrip)
{
    QarToken token(";;a;b c;;d");
    // Separators in a row yield no empty pieces, and once the text is used up each further call
    // returns an empty one.
    for (const char* piece : {"a", "b c", "d", "", ""}) EXPECT_EQ(token.GetNextToken(";"), piece);
    const char* const stripped[] = {"a b", "a b", "  a b", "ab"};
    // Mode 3 takes away the blanks at the end only, and mode 4 also those between the letters.
    for (int mode = 1; mode <= 4; ++mode) EXPECT_EQ(QarUnicodeString("  a b ").Strip(mode, u' '), stripped[mode - 1]);
}
