/*
 * Turns correct texts of the language into ones with the mistakes that people make when typing.
 * Texts and parameters come from the examples in a readme and from the case files; they are read
 * once and kept in groups, so that a text meets parameters that belong to it. Next() picks a group
 * and a text and puts the text into text_, which the mistakes then change in place, one after the
 * other. Most of them split it with WordsOf, change the list of words and put it together again
 * with Joined. A seed determines the random choices.
 */
#include "MistypedTexts.h"

#include "CaseFile.h"

#include <fstream>
#include <regex>

namespace
{
// The matches hold iterators into the text, not copies, so the text has to outlive the result and
// must not change meanwhile. A temporary string as argument would leave them dangling.
std::vector<std::smatch> FindAll(const std::string& text, const char* pattern)
{
    const std::regex regex(pattern);
    return {std::sregex_iterator(text.begin(), text.end(), regex), std::sregex_iterator()};
}

// Of a case, as "--rule Result = 3".
CommandText ReadCase(const std::string& text)
{
    // Without its dashes, the option becomes the command that would be typed: "--rule Result = 3"
    // gives the command "rule " and the text "Result = 3". The blank stays, since command and text
    // are simply put together.
    for (const std::string option : {"--check ", "--rule "})
        if (text.starts_with(option)) return {option.substr(2), text.substr(option.size())};
    // The empty command marks a plain expression, for which WithCommand later writes a formula.
    return {"", text};
}

// Lines with an expected result are texts. Of the others, those that start with "with " declare
// parameters: "with Width = 10mm" gives "Width = 10mm". The rest is passed over.
TextGroup ReadCases(const std::filesystem::path& file)
{
    TextGroup group;
    for (const CaseLine& line : ReadCaseFile(file))
        if (line.expected)
            group.texts.push_back(ReadCase(line.text));
        else if (line.text.starts_with("with "))
            group.parameters.push_back(line.text.substr(5));
    return group;
}

// Three searches go through the readme: quoted commands, what follows /run, and parameters. A file
// that can't be opened reads as empty text and gives an empty group.
TextGroup ReadExamples(const char* file)
{
    std::ifstream input(file);
    const std::string text{std::istreambuf_iterator<char>(input), {}};
    TextGroup group;
    // The command reaches up to the first " = ", so 'formula Area = Width*Height' gives "formula
    // Area = " and "Width*Height". Neither part may contain a quote or a line break, which keeps a
    // match from running on into the next example.
    for (const std::smatch& found :
         FindAll(text, "'((?:formula|law|reaction|action) [^\n']*? = |rule |check )([^\n']+)'"))
        group.texts.push_back({found[1], found[2]});
    // Without an option the first group takes no part in the match and converts to an empty
    // string, which is again the mark of a plain expression.
    for (const std::smatch& found : FindAll(text, "/run (?:--(check |rule ))?'([^\n']+)'"))
        group.texts.push_back({found[1], found[2]});
    // Only one of the two groups can match and the other is empty, so adding them gives the one
    // found. Of several declarations with the same name the first is kept, even if their values
    // differ.
    for (const std::smatch& found : FindAll(text, "'parameter ([^\n']+)'|' (\\w+=\\w+)"))
        if (const std::string parameter = found[1].str() + found[2].str(), name = MistypedTexts::NameIn(parameter);
            std::ranges::find(group.parameters, name, &MistypedTexts::NameIn) == group.parameters.end())
            group.parameters.push_back(parameter);
    return group;
}

// The files are read at the first call; later calls return the same list, which stays valid until
// the program ends.
const std::vector<TextGroup>& KnownGroups()
{
    static const std::vector<TextGroup> groups = [] {
        std::vector<TextGroup> groups = {ReadExamples(README)};
        std::vector<std::filesystem::path> files = CaseFiles();
        std::ranges::sort(files); // a seed gives the same texts everywhere
        for (const auto& file : files) groups.push_back(ReadCases(file));
        return groups;
    }();
    return groups;
}

bool IsBlank(const std::string& word) { return word.find_first_not_of(" \t\r\n") == word.npos; }

// The search goes on behind the inserted text. Otherwise "for " replaced by "for each " would be
// found again and again, without end. An empty text to look for would match everywhere, so nothing
// is replaced then; notations without a closing sign rely on this.
void ReplaceAll(std::string& text, const std::string& from, const std::string& to)
{
    if (from.empty()) return;
    for (std::size_t i = 0; (i = text.find(from, i)) != text.npos; i += to.size()) text.replace(i, from.size(), to);
}

// Undoes WordsOf: as blanks are words too, joining an unchanged list gives the text back exactly.
std::string Joined(const std::vector<std::string>& words)
{
    return std::accumulate(words.begin(), words.end(), std::string());
}

// How others write what this language writes in its own way, with the sign that belongs to it.
struct Notation {
    // The closing signs are replaced separately and are empty where a notation has none.
    const char *own, *foreign, *ownEnd = "", *foreignEnd = "";
};
// Blanks in an entry keep it from hitting parts of other words: " or " isn't found in "for ". A
// pair such as "{", "then", "}", "end" makes "if a > 1 {b = 2}" into "if a > 1 thenb = 2end".
const Notation notations[] = {
    {" and ", " && "},
    {" or ", " || "},
    {"not ", "!"},
    {"**", "^"},
    {"**2", "²"},
    {"*", "×"},
    {"*", "·"},
    {"*", " "},
    {"-", "–"},
    {" = ", " == "},
    {" = ", " := "},
    {" = ", " += "},
    {" = ", ": "},
    {" == ", " = "},
    {" <> ", " != "},
    {"<=", "=<"},
    {">=", "≥"},
    {"\"", "'"},
    {"\"", "”"},
    {"\"", ""},
    {".", "->"},
    {"{", "then", "}", "end"},
    {"{", "then", "}", "end if;"},
    {"{", ":", "}", ""},
    {"{", "(", "}", ")"},
    {"{", "", "}", ""},
    {"(", "[", ")", "]"},
    {"(", "{", ")", "}"},
    {"(", " ", ")", ""},
    {"[", "(", "]", ")"},
    {"[", "{", "]", "}"},
    {"else if", "elseif"},
    {"else", "otherwise"},
    {"if ", "when "},
    {"let ", "var "},
    {"let ", "Dim "},
    {"let ", ""},
    {" (", ": ", ")", ""},
    {"inside", "in"},
    {"for ", "for each "},
    {" while ", "; "},
    {"deg", "°"},
    {"true", "TRUE"},
    {"PI", "pi()"},
};
} // namespace

// Without regular expressions, which fill the stack with long texts.
std::vector<std::string> WordsOf(const std::string& text)
{
    // For example, Width**2.5 <= "a b" becomes Width, **, 2.5, a blank, <=, a blank and "a b" with
    // its quotes. Letters include digits, so m2 stays one word.
    constexpr std::string_view blanks = " \t\r\n", digits = "0123456789.", quotes = "\"`",
                               letters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ_0123456789",
                               pairs[] = {"**", "<>", "<=", ">=", "==", "!=", ":="};
    std::vector<std::string> words;
    for (std::size_t begin = 0, end; begin < text.size(); begin = end) {
        // A word has at least one byte, so the loop moves on even with signs that no rule below
        // knows.
        end = begin + 1;
        const char first = text[begin];
        // A quoted text is one word, together with its quotes. A quote that is never closed stands
        // alone, so the words behind it are still found.
        if (quotes.find(first) != quotes.npos && text.find(first, end) != text.npos) end = text.find(first, end) + 1;
        if (std::ranges::find(pairs, std::string_view(text).substr(begin, 2)) != std::end(pairs)) ++end;
        // The kinds are tried only while the word is still one byte long, so they don't touch
        // quoted texts and pairs. The loop after this one adds the bytes that continue a UTF-8
        // character; without it, a mistake could cut "²" or "°" in half.
        for (const std::string_view kind : {blanks, digits, letters})
            if (end == begin + 1 && kind.find(first) != kind.npos)
                end = std::min(text.find_first_not_of(kind, begin), text.size());
        while (static_cast<unsigned char>(first) >= 0x80 && end < text.size() && (text[end] & 0xC0) == 0x80) ++end;
        words.push_back(text.substr(begin, end - begin));
    }
    return words;
}

MistypedTexts::MistypedTexts(unsigned seed) : RandomChoices(seed), groups_(KnownGroups()) {}

// Next() goes through this list in turn, so ten calls in a row start with ten different mistakes,
// whatever the seed.
const MistypedTexts::Mistake MistypedTexts::mistakes[] = {
    &MistypedTexts::DeclareBefore,    &MistypedTexts::LeaveOut,      &MistypedTexts::Insert,
    &MistypedTexts::Replace,          &MistypedTexts::Join,          &MistypedTexts::WriteAsInSpreadsheet,
    &MistypedTexts::UseOtherNotation, &MistypedTexts::EndStatements, &MistypedTexts::ChangeBlanks,
    &MistypedTexts::ChangeUnit,
};

// The group has to be chosen first, since AnyName reads its parameters. The mistakes change only
// text_; the command is returned as it was chosen.
CommandText MistypedTexts::Next()
{
    group_ = &AnyGroup();
    const CommandText written = Whole();
    text_ = written.text;
    (this->*mistakes[count_++ % std::size(mistakes)])();
    // Below(5) - 2 is positive only for 3 and 4, which add one or two more mistakes. Repeating
    // comes last, so the others needn't work through a text that may have grown by thousands of
    // copies.
    for (int more = Below(5) - 2; more > 0; --more) (this->*Any(mistakes))();
    if (!Below(20)) RepeatPart();
    return {written.command, text_};
}

// One time in four another command takes the place of the fitting one, so a text also turns up
// where it doesn't belong. Otherwise a command that the text came with is kept.
CommandText MistypedTexts::WithCommand(CommandText written)
{
    if (!Below(4))
        written.command = AnyCommand();
    else if (written.command.empty())
        written.command = "formula " + AnyName() + " = ";
    return written;
}

std::string MistypedTexts::AnyName() { return NameIn(Any(group_->parameters)); }

std::string MistypedTexts::AnyWord()
{
    static constexpr const char* signs[] = {"(", ")", "[", "]", "{",  "}",  ",",  ";",  ":", "=",
                                            "+", "*", "/", "-", "\"", "`",  "'",  "!",  "?", "%",
                                            "#", "$", "&", "|", "@",  "\\", "/*", "*/", "//"};
    // The added blank guarantees at least one word to choose from, even if the text is empty.
    return Below(3) ? Any(WordsOf(AnyText() + " ")) : Any(signs);
}

std::string MistypedTexts::AnyCommand()
{
    const std::string name = AnyName();
    return Any(std::vector<std::string>{"formula " + name + " = ", "rule ", "check ",
                                        "law " + AnyName() + ", " + name + " = ", "reaction " + name + " = ",
                                        "action Do() = ", "modify Law.1 = ", "modify Rule.1 = "});
}

// Takes out one to three neighbouring words, where a blank counts as a word. Near the end there
// may be fewer: of five words, starting at the last, only one goes. An empty text has no place to
// start and stays as it is.
void MistypedTexts::LeaveOut()
{
    std::vector<std::string> words = WordsOf(text_);
    if (words.empty()) return;
    const auto first = words.begin() + Below(static_cast<int>(words.size()));
    words.erase(first, first + std::min<std::ptrdiff_t>(1 + Below(3), words.end() - first));
    text_ = Joined(words);
}

// The + 1 also allows the place behind the last word, and lets an empty text get its first one.
// Without the gap the new word may grow together with its neighbours.
void MistypedTexts::Insert()
{
    std::vector<std::string> words = WordsOf(text_);
    const std::string gap = Below(2) ? " " : "";
    words.insert(words.begin() + Below(static_cast<int>(words.size()) + 1), gap + AnyWord() + gap);
    text_ = Joined(words);
}

// With the blank at the end there is a word to replace even in an empty text; if that blank is
// chosen, the new word is appended.
void MistypedTexts::Replace()
{
    std::vector<std::string> words = WordsOf(text_ + " ");
    words[Below(static_cast<int>(words.size()))] = AnyWord();
    text_ = Joined(words);
}

// Half of the time the first text loses its end, and half of the time the second loses its
// beginning. From "a + b" and "c*d", keeping three words and dropping one gives "a +" and "*d",
// joined for example as "a +, *d".
void MistypedTexts::Join()
{
    std::vector<std::string> words = WordsOf(text_), others = WordsOf(AnyText());
    if (Below(2)) words.resize(Below(static_cast<int>(words.size()) + 1));
    if (Below(2)) others.erase(others.begin(), others.begin() + Below(static_cast<int>(others.size()) + 1));
    text_ = Joined(words) + Any(std::vector{"", " ", " + ", ", ", " and "}) + Joined(others);
}

void MistypedTexts::UseOtherNotation()
{
    // Only notations whose own sign occurs in the text are candidates, since others would change
    // nothing.
    std::vector<Notation> fitting;
    std::ranges::copy_if(notations, std::back_inserter(fitting),
                         [&](const Notation& notation) { return text_.find(notation.own) != text_.npos; });
    if (fitting.empty()) return;
    const Notation notation = Any(fitting);
    ReplaceAll(text_, notation.own, notation.foreign);
    // One time in four the closing sign stays, so "(a)" becomes "[a)" instead of "[a]".
    if (Below(4)) ReplaceAll(text_, notation.ownEnd, notation.foreignEnd);
}

// Each line break gets a semicolon before it, other gaps one time in four, and the end always: "a
// = 1\nb = 2" becomes at least "a = 1;\nb = 2;".
void MistypedTexts::EndStatements()
{
    std::vector<std::string> words = WordsOf(text_);
    for (std::string& word : words)
        if (IsBlank(word) && (word.find('\n') != word.npos || !Below(4))) word.insert(0, ";");
    text_ = Joined(words) + ";";
}

// With another name for a parameter that the text reads.
void MistypedTexts::DeclareBefore()
{
    static constexpr const char* declarations[] = {"let n; n = @; ",        "let n = @; ",      "var n = @; ",
                                                   "let n (Real); n = @; ", "let n, m; n = @ ", "int n = @; ",
                                                   "Dim n As Real\n",       "n := @; ",         "let n: Real = @; ",
                                                   "let n\nn = @\n",        "const n = @, ",    "let n (Real) = @ ",
                                                   "let (Length) n = @ ",   "@ = n; let n; "};
    const std::string name = AnyName();
    std::string declaration = Any(declarations);
    ReplaceAll(declaration, "@", name);
    // The text is changed before the declaration is put in front, which still has to read the real
    // name: "Width*2" becomes "let n = Width; n*2". Comparing whole words leaves Width2 and a
    // quoted "Width" alone.
    std::vector<std::string> words = WordsOf(text_);
    std::ranges::replace(words, name, "n");
    text_ = declaration + Joined(words);
}

void MistypedTexts::WriteAsInSpreadsheet()
{
    static const std::regex point("(\\d)\\.(\\d)"), call("\\b([A-Za-z]+)\\(");
    // This has to come before the decimal points become commas, or "2.5" would end up as "2;5". In
    // this order "MAX(a, 2.5)" becomes "MAX(a; 2,5)".
    ReplaceAll(text_, ",", ";");
    text_ = std::regex_replace(text_, point, "$1,$2");
    if (!Below(3)) text_.insert(0, "=");
    // Every name before a parenthesis is replaced, along with the parenthesis: "sin(a)" becomes
    // "MAX(3,5mm; a)".
    if (!Below(3)) text_ = std::regex_replace(text_, call, "MAX(3,5mm; ");
    if (!Below(3))
        std::ranges::transform(text_, text_.begin(), [](char c) { return c >= 'a' && c <= 'z' ? c - 32 : c; });
}

// A third of the words changes. Blanks vanish or become another kind, so "a and b" may turn into
// "aand b"; other words get a blank behind them. The no-break space isn't among the blanks of
// WordsOf, so later mistakes treat it as a sign.
void MistypedTexts::ChangeBlanks()
{
    std::vector<std::string> words = WordsOf(text_);
    for (std::string& word : words)
        if (!Below(3)) word = IsBlank(word) ? Any(std::vector{"", "\t", "\n", "\r\n", "\u00A0"}) : word + " ";
    text_ = Joined(words);
}

void MistypedTexts::ChangeUnit()
{
    // The first pattern finds a unit right behind a digit: "20mm" becomes "20". The second finds
    // the last digit of a number without one, so "2.5" becomes "2.5kg", while "2.5mm" stays.
    static const std::regex unit("(\\d)[a-z]\\w*"), number("(\\d)(?![\\w.])");
    // None of these may begin with a digit, since it would be read as part of the group number in
    // "$1".
    const std::string other =
        Any(std::vector{"mm", " mm", "kg", "deg", "m2", "N*m", "km/h", "%", " inch", "°C", "m/s^2"});
    text_ = Below(2) ? std::regex_replace(text_, unit, "$1") : std::regex_replace(text_, number, "$1" + other);
}

// As when a key is stuck.
void MistypedTexts::RepeatPart()
{
    std::vector<std::string> words = WordsOf(text_ + " ");
    const int first = Below(static_cast<int>(words.size())),
              count = std::min(1 + Below(4), static_cast<int>(words.size()) - first);
    // A copy is needed, as the word at first grows in the loop. With "a+b", first 2, count 1 and
    // two repetitions, the result is "a+bbb" and the added blank.
    const std::string part = Joined({words.begin() + first, words.begin() + first + count});
    for (int i = Any(std::vector{1, 2, 10, 3000}); i > 0; --i) words[first] += part;
    text_ = Joined(words);
}
