/*
 * Checks how names are found and compared when Unicode allows several spellings of the same text,
 * such as a composed letter or a letter with its accents behind it. Lookups go through
 * QarNameForms with an index or through QarFindNamed with a list; both take the spelling as given
 * first, and another one only if it is the only candidate. The other tests look at Composed
 * itself: a second pass must change nothing, and long runs of accents must not slow it down.
 */
#include "QarNameForms.h"

#include <gtest/gtest.h>

#include <random>
#include <unicode/uchar.h>
#include <unicode/utf16.h>

static QarUnicodeString Name(std::u16string_view units) { return QarUnicodeString(units); }

TEST(NameForms, OnlyThoseWithoutAccentsAndLookalikesHaveOneForm)
{
    for (UChar32 code = 1; code <= UCHAR_MAX_VALUE; ++code) {
        // Half of a surrogate pair is no character by itself.
        if (U_IS_SURROGATE(code)) continue;
        char16_t units[2];
        std::size_t length = 0;
        // Writes one unit, or two for codes above 0xFFFF, and moves the length on accordingly.
        U16_APPEND_UNSAFE(units, length, code);
        const QarUnicodeString written = Name({units, length}), composed = written.Composed();
        // The checks below concern only characters that composing turns into something else.
        if (composed == written) continue;
        EXPECT_EQ(composed.Composed(), composed) << code;
        EXPECT_TRUE(QarHasOtherForms(composed)) << code;
    }
    EXPECT_FALSE(QarHasOtherForms("Width 1"));
}

TEST(NameForms, ANameAsWrittenComesBeforeTheOnlyOtherForm)
{
    // "ộ" has three forms: the accents may stand behind in either order, and the last one is composed.
    const QarUnicodeString composed = Name(u"\u1ED9"), apart = Name(u"o\u0323\u0302"), mixed = Name(u"\u00F4\u0323");
    const auto find = [](const std::vector<QarUnicodeString>& index, const QarUnicodeString& name) {
        QarNameForms forms;
        for (const QarUnicodeString& known : index) forms.Add(known);
        // Gives the position counted from 1, with 0 for a name that is not in the index.
        const auto place = [&](const QarUnicodeString& written) {
            const auto found = std::ranges::find(index, written);
            return found == index.end() ? 0 : static_cast<int>(found - index.begin()) + 1;
        };
        return forms.Find(name, QarNameForm::Any, place);
    };
    for (const QarUnicodeString& name : {composed, apart, mixed}) {
        // The plain "o" in front must not match, since an accent is part of the name; so the
        // answer is 2.
        EXPECT_EQ(find({"o", name}, composed), 2);
        EXPECT_EQ(find({"o", name}, mixed), 2);
    }
    // Both entries are forms of the name, yet the one spelled exactly like it wins.
    EXPECT_EQ(find({composed, apart}, apart), 2);
    EXPECT_EQ(find({composed, apart}, composed), 1);
    EXPECT_EQ(find({composed, apart}, mixed), 0) << "it could be either";
    EXPECT_EQ(find({"o"}, composed), 0);
}

TEST(NameForms, AThingInAListIsFoundInTheSameWay)
{
    const QarUnicodeString composed = Name(u"\u1ED9"), apart = Name(u"o\u0323\u0302"), mixed = Name(u"\u00F4\u0323");
    const auto find = [](const std::vector<QarUnicodeString>& list, const QarUnicodeString& name) {
        const auto found = QarFindNamed(list, name, std::identity());
        return found == list.end() ? 0 : static_cast<int>(found - list.begin()) + 1;
    };
    EXPECT_EQ(find({"o", apart}, composed), 2);
    EXPECT_EQ(find({mixed, apart}, apart), 2);
    EXPECT_EQ(find({mixed, apart}, composed), 0) << "it could be either";
    // Two entries with the very same spelling are no ambiguity: the first is taken.
    EXPECT_EQ(find({apart, apart}, apart), 1);
    EXPECT_EQ(find({"o"}, composed), 0);
}

TEST(NameForms, AccentsWithoutEndAreComparedInMoments)
{
    const auto between = [](const std::u16string& accents, const char16_t* before, const char16_t* behind) {
        return Name(before + accents + behind);
    };
    // The last one is two accents in one character.
    for (const char16_t* accents : {u"\u0302\u0323", u"\u0F73"}) {
        std::u16string many;
        // In the first case each circumflex must move behind all dots that follow it. Swapping
        // neighbours would take 200,000 × 200,001 / 2 steps, about 20 billion, so the accents need
        // a faster sort.
        for (int i = 0; i < 200'000; ++i) many += accents;
        EXPECT_TRUE(between(many, u"a\u0302o", u"o\u0302").Composed() == between(many, u"\u00E2o", u"\u00F4"));
    }
}

TEST(NameForms, AComposedNameStaysAsItIsHoweverManyAccentsItHas)
{
    constexpr std::u16string_view characters = u"\u0302\u0323\u0308\u0328\u0344\u0F73\u09BE\u09C7\u1ED9oK";
    // The fixed seed brings the same names in the next run, so that a failure can be repeated.
    std::mt19937 random(1);
    for (int i = 0; i < 20'000; ++i) {
        std::u16string written;
        // In 19 of 20 draws the character is one of the first six, which are all accents. This
        // gives long runs of them with a letter only now and then.
        for (int length = 0; length < 80; ++length)
            written += characters[random() % (random() % 20 ? 6 : characters.size())];
        const QarUnicodeString composed = Name(written).Composed();
        ASSERT_EQ(composed.Composed(), composed);
    }
}
