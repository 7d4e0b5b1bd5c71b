/*
 * Cuts texts into words with the scanner and compares kinds and spellings. Scan asks for one word
 * after another until the end and cuts each out of the text by its position and length. One test
 * goes through a table of short texts, the other takes a word and a gap of great length.
 */
#include "ExpressionGrammar.h"
#include "QarZebScanner.h"

#include <gtest/gtest.h>

#include <ostream>
#include <vector>

namespace
{
// The kind is either a constant of the grammar or, for a single sign such as '=', the character
// itself. The operators let a whole list be compared and printed when a row fails.
struct Word {
    int kind;
    std::string text;
    friend bool operator==(const Word&, const Word&) = default;
    friend std::ostream& operator<<(std::ostream& out, const Word& word)
    {
        return out << word.kind << " " << word.text;
    }
};

std::vector<Word> Scan(const std::string& text)
{
    // Positions and lengths refer to this string, not to the bytes of the argument. A letter such
    // as ö takes two bytes there, so words must be cut from here.
    const QarUnicodeString typed(text.c_str());
    QarZebScanner scanner(typed);
    std::vector<Word> words;
    QarZebCppParseType word;
    // The kind 0 marks the end of the text.
    while (const int kind = scanner.NextWord(word))
        words.push_back({kind, typed.SubString(word.position, word.length).CastToCharPtr()});
    return words;
}

struct Case {
    std::string text;
    std::vector<Word> words;
};
} // namespace

TEST(Scanner, CutsTextsIntoWords)
{
    const Case cases[] = {
        // What follows a name tells what it is.
        {"a=1", {{ASSIGNED_NAME, "a"}, {'=', "="}, {INTEGER_NUMBER, "1"}}},
        {"a  = 1", {{ASSIGNED_NAME, "a"}, {'=', "="}, {INTEGER_NUMBER, "1"}}},
        {"a==1", {{NAME, "a"}, {EQUAL, "=="}, {INTEGER_NUMBER, "1"}}},
        {"a =>b", {{NAME, "a"}, {IMPLY, "=>"}, {NAME, "b"}}},
        {"?a==b", {{ASSIGNED_NAME, "?a"}, {EQUAL, "=="}, {NAME, "b"}}},
        {"f (x)", {{FUNCTION_NAME, "f"}, {'(', "("}, {NAME, "x"}, {')', ")"}}},
        {"f\t(", {{NAME, "f"}, {'(', "("}}},
        {"l [", {{LIST_NAME, "l"}, {'[', "["}}},
        {"a->b", {{OBJECT_NAME, "a"}, {MEMBER, "->"}, {NAME, "b"}}},

        // Paths
        {"x.y", {{OBJECT_NAME, "x"}, {MEMBER, "."}, {NAME, "y"}}},
        {"Item.1.Length", {{OBJECT_NAME, "Item.1"}, {MEMBER, "."}, {NAME, "Length"}}},
        {"a\\b.c.1", {{OBJECT_NAME, "a\\b"}, {MEMBER, "."}, {PATH_NAME, "c.1"}}},
        {"1\\Item.2\\L", {{PATH_NAME, "1\\Item.2\\L"}}},
        {"..\\..\\a.1 .", {{RELATIVE_OBJECT_NAME, "..\\..\\a.1"}, {MEMBER, "."}}},
        {"..\\1", {{MEMBER, "."}, {MEMBER, "."}, {NAME, "\\"}, {INTEGER_NUMBER, "1"}}},
        {"`a b`", {{PATH_NAME, "`a b`"}}},

        // Keywords in any case, except before a bracket, where only some stay keywords
        {"IF (", {{IF, "IF"}, {'(', "("}}},
        {"for(", {{FUNCTION_NAME, "for"}, {'(', "("}}},
        {"True.x", {{OBJECT_NAME, "True"}, {MEMBER, "."}, {NAME, "x"}}},
        {"#In #in #Inx #Exp( #Ext1",
         {{DIR_IN, "#In"}, {NAME, "#in"}, {NAME, "#Inx"}, {FUNCTION_NAME, "#Exp"}, {'(', "("}, {NAME, "#Ext1"}}},

        // Numbers
        {"1.5e-3mm 2E*", {{REAL_NUMBER, "1.5e-3"}, {NAME, "mm"}, {INTEGER_NUMBER, "2"}, {NAME, "E"}, {'*', "*"}}},
        {"1..2", {{REAL_NUMBER, "1."}, {REAL_NUMBER, ".2"}}},
        {"10%", {{INTEGER_NUMBER, "10"}, {NAME, "%"}}},

        // Texts and comments
        {R"("a\"b"+1)", {{STRING, R"("a\"b")"}, {'+', "+"}, {INTEGER_NUMBER, "1"}}},
        {R"("a\")", {{STRING, R"("a\")"}}},
        {"a/**/b/*/ * c\n**/d/* e", {{NAME, "a"}, {NAME, "b"}, {NAME, "d"}}},
        {"***", {{POWER, "**"}, {'*', "*"}}},

        // What no rule takes is a word of one character.
        {"_a\xC3\xB6 \xE2\x82\xAC", {{NAME, "_"}, {NAME, "a"}, {NAME, "\xC3\xB6"}, {NAME, "\xE2\x82\xAC"}}},
    };
    for (const Case& c : cases) EXPECT_EQ(Scan(c.text), c.words) << c.text;
}

TEST(Scanner, HasNoLimitForAWord)
{
    const std::string name(100000, 'n');
    // The name can only be a function name if the scanner looks past all 50000 spaces and finds
    // the bracket.
    const std::vector<Word> words = {{FUNCTION_NAME, name}, {'(', "("}};
    EXPECT_EQ(Scan(name + std::string(50000, ' ') + "("), words);
}
