#include "QarZebMistake.h"

#include "ExpressionGrammar.h"
#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarErrorScope.h"
#include "QarIZebUnit.h"
#include "QarLineEnds.h"
#include "QarMsgCatalog.h"
#include "QarNameForms.h"
#include "QarZebCellRange.h"
#include "QarZebCountedValue.h"
#include "QarZebEquationContext.h"
#include "QarZebFindMeant.h"
#include "QarZebForeignForm.h"
#include "QarZebForeignQuery.h"
#include "QarZebForeignStatements.h"
#include "QarZebForeignText.h"
#include "QarZebForeignUnit.h"
#include "QarZebForeignWord.h"
#include "QarZebHandbookForm.h"
#include "QarZebMethodDictionary.h"
#include "QarZebNamesToQuote.h"
#include "QarZebScanner.h"
#include "QarZebSharedUnit.h"
#include "QarZebSpokenComparison.h"
#include "QarZebWithCommonUnit.h"

#include <algorithm>
#include <array>
#include <optional>
#include <vector>

namespace
{
using Text = QarUnicodeString;
using Found = std::optional<QarZebMistake>;

Text Message(const char* key, const Text& detail, const Text& shown)
{
    return QarGetNlsString("QarZebErrors", key, {detail, shown});
}

Text Quoted(const Text& word) { return word[0] == '"' ? word : QarGetNlsString("QarZebErrors", "Word", {word}); }

using Word = QarZebWord;

constexpr int LineEnd = '\n'; // a kind that the grammar doesn't know

bool IsName(int kind) { return kind >= NAME && kind <= LIST_NAME; }
bool IsNumber(int kind) { return kind == REAL_NUMBER || kind == INTEGER_NUMBER; }
bool IsOpening(int kind) { return kind == '(' || kind == '[' || kind == LBRACE; }
// The opening bracket that belongs to a closing one; 0 for other parts_.
int OpeningOf(int kind) { return kind == ')' ? '(' : kind == ']' ? '[' : kind == RBRACE ? LBRACE : 0; }

bool IsFunction(const Text& name)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    QarZebMethodDictionary& dictionary = *QarZebMethodDictionary::GetMethodDictionary();
    const QarZebCall call{name, QarIZebSignature::FunctionMode, QarZebContext::ObjectType, {}};
    return dictionary.FindBestMethod(call, QarZeb::True, nullptr) || dictionary.SoLetsGetTheNearestMethod();
}

// Whether only the sign behind the word makes it a name, as in "while(" and "or .5".
bool IsKeyword(const Text& name)
{
    QarZebCppParseType word;
    return QarZebScanner(name).NextWord(word) != NAME;
}

bool IsAny(int) { return true; }
bool IsIf(int kind) { return kind == IF; }
bool IsPlainName(int kind) { return kind == NAME || kind == OBJECT_NAME || kind == LIST_NAME; }
bool IsConstant(int kind) { return kind == STRING || kind == BOOLEAN; }
bool IsAssignment(int kind) { return kind == '=' || kind == ASSIGNED_NAME; }
bool IsComparison(int kind) { return kind == '<' || kind == '>' || (kind >= NOT_EQUAL && kind <= LESS_EQUAL); }

// What is told where a word of the expected kind could stand, but a wrong one does. The first row that fits counts.
constexpr struct {
    int expected;
    bool (*isWrong)(int kind);
    const char *message, *detail;
} places[] = {
    // Only a value can begin with a relative name
    {RELATIVE_NAME, IsAssignment, "AssignmentRefused", ""},
    {RELATIVE_NAME, IsIf, "ChoiceRefused", ""},
    {RELATIVE_NAME, IsAny, "ValueExpected", ""},
    {INSIDE, IsAny, "WordExpected", "\"inside\" or \"while\""},
    {'(', IsAny, "WordExpected", "\"=\" or \"(\""},
    // Behind a value
    {'+', IsAssignment, "AssignmentRefused", ""},
    {'+', IsComparison, "ComparisonRefused", "and"},
    {'+', IsPlainName, "BackQuotesMissing", ""},
    {THEN, IsAny, "WordExpected", "\"then\""},
    {LBRACE, IsAny, "WordExpected", "\"{\""},
    {'+', IsIf, "ChoiceRefused", ""},
    {',', IsAny, "WordExpected", "\",\" or \")\""},
    {')', IsAny, "WordExpected", "\")\""},
    {']', IsAny, "WordExpected", "\"]\""},
    {SET, IsAny, "StatementExpected", ""},
    {AND, IsAny, "OperatorExpected", ""},
    {'<', IsAny, "ComparisonExpected", ""},
    // Elsewhere
    {'=', IsAny, "AssignmentExpected", ""},
    {EXPRESSION_EOF, IsAny, "EndExpected", ""},
    {NAME, IsAny, "NameExpected", ""},
    {ASSIGNED_NAME, IsAny, "NameExpected", ""},
    {INTEGER_NUMBER, IsConstant, "OnlyNumbers", ""},
    {INTEGER_NUMBER, IsAny, "NumberExpected", ""},
    // In a signature
    {DIR_IN, IsAny, "WordExpected", "\"#In\", \"#Out\" or \"#InOut\""},
    {':', IsAny, "WordExpected", "\":\""},
};

// The words of the text, and among them the one that can't stand there.
class Search
{
  public:
    explicit Search(const QarZebUnreadText& unread);
    QarZebMistake Run();

  private:
    // Each looks for one kind of mistake.
    Found PowerOfTen() const;
    Found ForeignUnit() const;
    Found DigitsInGroups() const { return QarZebHandbookForm(unread_.names).FindGroups(); }
    Found HandbookForm() const { return QarZebHandbookForm(unread_.names).Find(Wrong().position); }
    Found SpokenForm() const;
    Found Colon() const;
    Found NamedAsKeyword() const;
    Found NameInPieces() const;
    Found NumberWithoutZero() const;
    Found Bracket() const;
    Found ForeignQuery() const;
    Found ForeignText() const;
    Found ForeignForm() const;
    Found CalledWord() const;
    Found CallWithoutBracket(const Word& function) const;
    Found IndexedObject() const;
    Found Joint() const;
    Found SpreadsheetCall() const;
    Found ForeignStatement() const;
    Found ItemsInBrackets() const;
    Found OtherLanguage() const;
    Found NameWithBlanks() const;
    Found Comment() const;
    Found DecimalComma() const;
    Text WithOwnSeparators(std::size_t first, int end) const;
    Found ForeignSeparator() const;
    Found SuperfluousSign() const;
    std::vector<QarZebTextChange> BracketsAroundSigns() const;
    Found GapBehindName() const;
    Found BehindName() const;
    Found ValueAsStatement() const;
    Found NamelessObject() const;
    QarZebMistake Place() const;

    const Word& Before() const { return words_[at_ - 1]; }
    const Word& Wrong() const { return words_[at_]; }
    const Word& Next() const { return words_[at_ + 1]; }
    std::u16string_view TextFrom(int position) const { return unread_.text.Units().substr(position); }
    Text TextOf(const Word& word) const { return Text(TextFrom(word.position).substr(0, word.length)); }
    bool IsInRule() const { return words_[1].kind == RULE_MODE || words_[1].kind == RULE_EDIT_MODE; }
    bool BeginsLine(std::size_t i) const;
    bool IsUnit(std::size_t i) const;
    int KindWithNext(std::size_t i) const;
    bool CouldStandAs(std::size_t i, int kind) const;
    bool HasValueBehind(std::size_t i) const;
    bool IsExpected(int kind) const { return unread_.isExpected(kind); }
    bool IsNewStatement() const { return IsExpected(SET) && (BeginsLine(at_) || !IsExpected('+')); }
    bool IsStatementAlone() const;
    bool IsStatementUnfinished() const;
    QarZebMistake Tell(const Word& word, const char* message, const Text& detail = "") const;
    QarZebMistake Instead(int begin, int end, const Text& own) const;
    QarZebMistake Instead(const Word& word, const Text& own) const
    {
        return Instead(word.position, word.Behind(), own);
    }
    // With a message of its own.
    QarZebMistake Mend(const Word& word, const Text& own, const char* message) const;
    static Found At(const Word& word, const QarZebWayOut& wayOut)
    {
        return wayOut ? Found({word.position, wayOut}) : Found();
    }
    Found ForeignWord(const Word& word) const;

    const QarZebUnreadText& unread_;
    std::vector<Word> words_; // with an empty one before the first, and the end twice
    const QarZebWords parts_; // the same text, for advice that writes a part of it anew
    std::size_t at_ = 1;
};

Search::Search(const QarZebUnreadText& unread) : unread_(unread), words_(1), parts_(unread.text)
{
    QarZebScanner scanner(unread.scanned);
    QarZebCppParseType word;
    for (int kind; (kind = scanner.NextWord(word)) && word.position < unread.end;) {
        const bool isQuoted = unread.text[word.position] == QarZeb::encadreKanji_;
        const int bare = kind == PATH_NAME ? NAME : kind; // "Check.1" is one by its sign, "a == 3" by what follows
        words_.push_back({isQuoted ? PATH_NAME : bare, word.position, word.length});
        if (word.position < unread.wrong) at_ = words_.size();
    }
    words_.resize(words_.size() + 2, {0, std::max(words_.back().position, unread.start), 0});
}

QarZebMistake Search::Run()
{
    // A name on a new line isn't meant as the unit of the number before it.
    if (Before().kind == NAME && BeginsLine(at_ - 1) && IsNumber(words_[at_ - 2].kind)) --at_;
    // What is missing at the end of a statement isn't told on the line of the next one.
    if (IsStatementUnfinished()) words_.insert(words_.begin() + at_, {LineEnd, Before().position, 0});
    if (Wrong().kind == EXPRESSION_UNDEF) return Tell(Wrong(), "NumberRefused");
    for (const auto step :
         {&Search::NamedAsKeyword,  &Search::DigitsInGroups,   &Search::PowerOfTen,        &Search::ForeignUnit,
          &Search::SpokenForm,      &Search::ForeignQuery,     &Search::ForeignText,       &Search::Colon,
          &Search::HandbookForm,    &Search::NameInPieces,     &Search::NumberWithoutZero, &Search::Bracket,
          &Search::ForeignForm,     &Search::CalledWord,       &Search::IndexedObject,     &Search::Joint,
          &Search::SpreadsheetCall, &Search::ForeignSeparator, &Search::ForeignStatement,  &Search::Comment,
          &Search::OtherLanguage,   &Search::NameWithBlanks,   &Search::DecimalComma,      &Search::SuperfluousSign,
          &Search::GapBehindName,   &Search::BehindName,       &Search::ValueAsStatement,  &Search::NamelessObject})
        if (const Found mistake = (this->*step)()) return *mistake;
    return Place();
}

QarZebMistake Search::Tell(const Word& word, const char* message, const Text& detail) const
{
    Text shown = Quoted(TextOf(word));
    if (word.kind == 0) shown = QarGetNlsString("QarZebErrors", "EndOfText");
    if (word.kind == LineEnd) shown = QarGetNlsString("QarZebErrors", "EndOfLine");
    return {word.position, Message(message, detail, shown)};
}

QarZebMistake Search::Instead(int begin, int end, const Text& own) const
{
    return {begin, QarZebWriteInstead(unread_.text.Units(), begin, end - begin, own)};
}

QarZebMistake Search::Mend(const Word& word, const Text& own, const char* message) const
{
    QarZebMistake mistake = Tell(word, message);
    mistake.wayOut.changes.push_back({word.position, word.length, own});
    return mistake;
}

Found Search::ForeignWord(const Word& word) const
{
    return word.length ? At(word, QarZebInsteadOfWord(unread_.text.Units(), word.position)) : Found();
}

bool Search::BeginsLine(std::size_t i) const
{
    return QarZebBeginsLine(unread_.text.Units(), words_[i - 1], words_[i]);
}

bool Search::IsUnit(std::size_t i) const
{
    QarIZebType_var type;
    QarIZebUnit_var unit;
    return IsNumber(words_[i - 1].kind) &&
           QarZebEquationContext::GetDictionary()->FindUnit(TextOf(words_[i]), type, unit);
}

// The kind that the word has with the next one right behind it.
int Search::KindWithNext(std::size_t i) const
{
    const auto scanned = [&](const Word& word) { return unread_.scanned.SubString(word.position, word.length); };
    QarZebCppParseType word;
    return QarZebScanner(scanned(words_[i]) + scanned(words_[i + 1])).NextWord(word);
}

// In the same line.
bool Search::HasValueBehind(std::size_t i) const
{
    const int next = words_[i + 1].kind;
    const bool isSign = next == NAME && !QarIsOfWord(unread_.text[words_[i + 1].position]);
    return !isSign && (IsName(next) || IsNumber(next) || next == STRING || next == BOOLEAN) && !BeginsLine(i + 1);
}

// Whether the wrong word is a whole branch without braces, or ends a block: if a > 1 exit, and { b = a break }
bool Search::IsStatementAlone() const
{
    const int next = Next().kind;
    const bool isInBranch = IsExpected(LBRACE) || IsExpected(RBRACE);
    return IsExpected(SET) && isInBranch && (next == 0 || next == RBRACE || next == ASSIGNED_NAME);
}

// Whether a new statement or block begins on this line while the last one, or a bracket in it, needs more.
bool Search::IsStatementUnfinished() const
{
    constexpr std::array beginnings = {ASSIGNED_NAME, SET, LET, IF, FOR, LBRACE, RBRACE};
    const bool isBeginning = std::ranges::find(beginnings, Wrong().kind) != beginnings.end();
    const bool isFirst = Before().position < unread_.start;
    if (!isBeginning || isFirst || !BeginsLine(at_) || IsExpected(SET)) return false;
    for (std::size_t i = at_ - 1; i > 0; --i) {
        const int kind = words_[i].kind;
        // In a condition, "=" is meant as "==".
        if (kind == IF || kind == WHILE) return Wrong().kind != ASSIGNED_NAME;
        if (kind == '=' || kind == LBRACE || kind == RBRACE || kind == RULE_MODE || kind == RULE_EDIT_MODE) return true;
    }
    return false;
}

// 2.1*10^5 N_mm2: with "**", the unit would belong to the exponent.
Found Search::PowerOfTen() const
{
    for (std::size_t i = std::max<std::size_t>(at_ - 1, 4); i <= at_; ++i) { // of the sign behind 10
        if (TextOf(words_[i - 1]) != "10" || words_[i - 2].kind != '*' || !IsNumber(words_[i - 3].kind)) continue;
        const Text before = TextOf(words_[i - 4]);
        if (before == "/" || before == "**" || before == "^") continue; // a/2*10^3 is a/2 times 1000
        const int begin = words_[i - 3].position;
        if (const auto power = QarZebPowerOfTen::Read(TextFrom(begin)))
            return Instead(begin, begin + static_cast<int>(power->length), power->own);
    }
    return {};
}

Found Search::ForeignUnit() const
{
    const auto unit = QarZebForeignUnit::Find(unread_.names, Wrong().position);
    // "**" would be read as (1500min)**-1.
    const bool isPower = TextOf(Wrong()) == "^" || QarZebReadSuperscript(TextFrom(Wrong().position)).GetLengthInChar();
    if (!unit && isPower && IsUnit(at_ - 1)) return Tell(Wrong(), "OperatorExpected");
    if (!unit || !Wrong().length) return {};
    return Instead(unit->position, unit->position + unit->written.GetLengthInChar(), unit->own);
}

Found Search::NamedAsKeyword() const
{
    const std::vector<QarZebTextChange> names = QarZebFindNamesToQuote(unread_.names);
    if (names.empty() || names[0].position > Wrong().position) return {};
    return Instead(names[0].position, names[0].position + names[0].length, names[0].own);
}

// A letter like "ö" is read as a name of its own, so that the name it belongs to falls into pieces.
Found Search::NameInPieces() const
{
    const std::u16string_view text = unread_.text.Units();
    const auto isForeign = [](char16_t c) { return c > u'z'; };
    for (const Word& word : {Before(), Wrong()}) {
        const std::size_t begin = QarZebBeginOfPath(text, word.position);
        const std::u16string_view name = text.substr(begin, QarZebEndOfPath(text, word.position) - begin);
        const bool isNumber = !name.empty() && (QarIsDigit(name[0]) || name[0] == u'.'); // with a unit
        if (isNumber || std::ranges::none_of(name, isForeign)) continue;
        if (const Found mistake = ForeignWord(word)) return mistake; // π²
        return QarZebMistake{static_cast<int>(begin), Message("LettersRefused", Text(name), "")};
    }
    return {};
}

// a > 1 or .5 > a
Found Search::NumberWithoutZero() const
{
    for (const std::size_t i : {at_ - 1, at_}) {
        const Word &word = words_[i], &number = words_[i + 1];
        if (word.kind != OBJECT_NAME || !IsNumber(number.kind) || !IsKeyword(TextOf(word))) continue;
        return Instead(number, "0" + TextOf(number));
    }
    return {};
}

// A bracket that closes nothing, or a block without end.
Found Search::Bracket() const
{
    std::vector<Word> open;
    for (std::size_t i = 1; i <= at_; ++i) {
        const Word& word = words_[i];
        if (word.position < unread_.start) continue;
        if (IsOpening(word.kind)) open.push_back(word);
        const int opening = OpeningOf(word.kind);
        if (!opening) continue;
        if (std::ranges::find(open, opening, &Word::kind) == open.end()) return Tell(word, "BracketNotOpened");
        open.pop_back();
    }
    if (Wrong().kind != 0 || !IsExpected(RBRACE) || open.empty()) return {};
    const auto before = TextFrom(unread_.start).substr(0, open.back().position - unread_.start);
    return Tell(Wrong(), "BlockNotClosed", QarNumberText(QarLastLine(before)));
}

// all(w > 3mm for w in Walls), and "Mat not in Mats", where "not" can't stand
Found Search::ForeignQuery() const
{
    const QarZebForeignQuery query(unread_.names);
    const std::size_t wrong = parts_.At(Wrong().position);
    for (const std::size_t i : {wrong - 1, wrong, wrong + 1}) // "in" is a unit behind a number
        if (const QarZebWayOut wayOut = query.InsteadOf(i)) return At(Wrong(), wayOut);
    // if n in (3, 5) { ... }, which reads like a call
    std::size_t in = wrong;
    while (!parts_.IsOfKind(in, {0, IF, ASSIGNED_NAME}) && !parts_.Is(in, u"in")) --in;
    const QarZebWayOut wayOut = parts_.Is(in, u"in") ? query.InsteadOf(in) : QarZebWayOut();
    return wayOut ? At(Wrong(), wayOut) : Found();
}

// Width in inch, and Rod between 100 and 200 mm
Found Search::SpokenForm() const
{
    const std::size_t wrong = parts_.At(Wrong().position);
    for (const std::size_t i : {wrong - 1, wrong}) { // "at" can begin a value
        const QarZebWayOut comparison = QarZebInsteadOfSpoken(parts_, i);
        if (const Found found = At(Wrong(), comparison)) return found;
    }
    return At(Wrong(), QarZebInsteadOfCounted(unread_.names, parts_, wrong, unread_.result));
}

// AVERAGE(D1:D3) and z2 : z1
Found Search::Colon() const
{
    const std::size_t colon = parts_.At(Wrong().position), next = colon + 1;
    if (Wrong().kind != ':' || !parts_.EndsOperand(colon - 1)) return {};
    if (const QarZebWayOut cells = QarZebInsteadOfCells(unread_.names, parts_, colon)) return At(Wrong(), cells);
    const bool isInBrackets = parts_.IsOfKind(parts_.BracketAround(colon), {'[', LBRACE}),
               isValue = IsNumber(parts_[next].kind) || parts_[next].kind == '(' || parts_.TypeOf(next, unread_.names),
               isAssigned = parts_[next].kind == ASSIGNED_NAME,
               isOneOfMany = parts_.IsOfKind(next + 1, {':'}); // 12:30:15:16
    return isValue && !isAssigned && !isInBrackets && !isOneOfMany ? At(Wrong(), parts_.Instead(colon, next, "/"))
                                                                   : Found();
}

// f"M{Size}", where the text can't stand, and PartNo[-4:]
Found Search::ForeignText() const
{
    const QarZebForeignText text(unread_.names);
    for (const Word& word : {Before(), Wrong()})
        if (const QarZebWayOut wayOut = text.InsteadOf(parts_.At(word.position))) return At(word, wayOut);
    return {};
}

Found Search::ForeignForm() const
{
    if (const Found mistake = QarZebForeignStatements(unread_.names).FindBefore(Wrong().position)) return mistake;
    const QarZebForeignForm form(unread_.names, unread_.result && unread_.result->IsaString());
    constexpr std::size_t longest = 3; // the operator, and a number with its unit
    for (std::size_t i = at_ - std::min(at_, longest); i <= at_; ++i)
        if (const Found mistake = form.FindOperation(form.Words().At(words_[i].position))) return mistake;
    return {};
}

// With a bracket behind it, a word that begins or joins statements is read as a function, also one of other languages.
Found Search::CalledWord() const
{
    for (std::size_t i = 2; i <= at_; ++i) {
        const Word& word = words_[i];
        if (word.kind != FUNCTION_NAME) continue;
        if (const Found mistake = ForeignWord(word)) return mistake;
        if (Wrong().kind == LBRACE)
            if (const Found statement = At(word, QarZebInsteadOfStatement(unread_.text.Units(), word)))
                return statement;
        if (IsKeyword(TextOf(word))) return Tell(words_[i + 1], "KeywordCalled", TextOf(word));
    }
    return {};
}

// l[1].Size() and Ls.Sorted()[1]
Found Search::IndexedObject() const
{
    std::size_t first = at_;
    if (Before().kind == ']' && Wrong().kind == MEMBER)
        for (int closed = 0; closed || first == at_;
             closed += (words_[first].kind == ']') - (words_[first].kind == '['))
            --first;
    else if (Before().kind != ')' || Wrong().kind != '[')
        return {};
    const std::size_t begin = parts_.At(words_[first].position), end = parts_.EndOfBracket(begin);
    const Text index = parts_.Text(begin + 1, end - 1);
    if (index.SearchSubString(":") >= 0) return {}; // a part of a text
    return At(words_[first], parts_.Instead(begin, end, ".GetItem(" + index + ")"));
}

// a > 1 and < 5
Found Search::Joint() const
{
    Text joint = TextOf(Before()); // before "==", it is read as a name
    joint.ToLower();
    if (!IsComparison(Wrong().kind) || !(joint == "and" || joint == "or")) return {};
    const std::size_t first = parts_.BeginOfValue(parts_.At(Before().position), QarZebBinding::Comparison),
                      end = parts_.EndOfValue(first, QarZebBinding::Sum);
    QarZebMistake mistake = Tell(Wrong(), "ComparisonRefused", joint);
    const std::size_t sign = parts_.At(Wrong().position), joined = sign - 1, value = parts_.EndOfOperator(sign),
                      behind = parts_.EndOfQuantity(value);
    const Text before = parts_.Text(parts_.BeginOfValue(joined, QarZebBinding::Sum), joined),
               next = parts_.Text(value, behind);
    const auto insertBehind = [&](std::size_t word, const Text& own) {
        const int place = parts_[word].Behind();
        if (own.GetLengthInChar()) mistake.wayOut.changes.push_back({place, 0, own});
    };
    insertBehind(joined - 1, QarZebSharedUnit(before, next)); // a > 100 and < 200 mm
    insertBehind(joined, " " + parts_.Text(first, end));
    insertBehind(behind - 1, QarZebSharedUnit(next, before));
    return mistake;
}

// IF(a > 1, 2, 3)
Found Search::SpreadsheetCall() const
{
    if (Wrong().kind != ',' && Wrong().kind != ';') return {};
    const Word& called = parts_[parts_.BracketAround(parts_.At(Wrong().position)) - 1];
    return called.kind == IF ? Tell(called, "ChoiceRefused") : Found();
}

Found Search::ForeignStatement() const
{
    if (Wrong().kind != NAME) return {};
    const Text word = TextOf(Wrong());
    const bool isNew = IsNewStatement();
    if (isNew && word == "return" && HasValueBehind(at_)) return Tell(Wrong(), "StatementExpected");
    const std::u16string_view text = unread_.text.Units();
    const QarZebWayOut wayOut = isNew                ? QarZebInsteadOfStatement(text, Wrong())
                                : IsStatementAlone() ? QarZebInsteadOfLeaving(text, Wrong())
                                                     : QarZebWayOut();
    return At(Wrong(), wayOut);
}

// [3kg] and {3kg, 5kg}
Found Search::ItemsInBrackets() const
{
    if (!IsExpected(RELATIVE_NAME) || (Wrong().kind != '[' && Wrong().kind != LBRACE)) return {};
    const std::size_t begin = parts_.At(Wrong().position), end = parts_.EndOfBracket(begin), last = end - 2;
    const std::size_t endOfItems = parts_.IsOfKind(last, {',', ';'}) ? last : last + 1; // [1, 2,]
    const Text written = parts_.Text(begin + 1, endOfItems);
    const bool hasForeignSeparators = written.SearchSubString(";") >= 0 && written.SearchSubString("=") < 0,
               isBlock = Wrong().kind == LBRACE && written.SearchSubString(",") < 0 && !hasForeignSeparators;
    const Text items = hasForeignSeparators ? WithOwnSeparators(begin + 1, parts_[endOfItems].position) : written;
    for (std::size_t i = begin; i < end; ++i)
        if (parts_[i].kind == FOR) return {}; // [w*k for w in Walls]
    const bool isArgument = parts_[begin - 1].kind == '(' && parts_[begin - 2].kind == FUNCTION_NAME &&
                            parts_[begin - 3].kind != MEMBER && parts_[end].kind == ')'; // max([a, 5])
    if (isArgument) return At(Wrong(), parts_.Instead(begin, end, items));
    const bool isChoice = parts_[begin + 2].kind == ':'; // {"Steel": 7.85, "Alu": 2.7}[Mat]
    if (isChoice) return Tell(Wrong(), "ChoiceRefused");
    if (!OpeningOf(parts_[end - 1].kind) || isBlock) return {};
    return At(Wrong(), parts_.Instead(begin, end, "List(" + QarZebWithCommonUnit(items) + ")"));
}

// a = 5 ' as in Basic
Found Search::Comment() const
{
    const auto isSign = [&](const Word& word) {
        return TextOf(word) == "'" || TextOf(word) == "#" || TextFrom(word.position).starts_with(u"//");
    };
    const bool isBefore =
        isSign(Before()) && (Before().kind == '/' || IsNumber(words_[at_ - 2].kind)); // 5 ' is no unit
    const Word& sign = isBefore ? Before() : Wrong();
    const std::u16string_view rest = TextFrom(sign.position).substr(0, unread_.end - sign.position),
                              line = rest.substr(0, rest.find_first_of(u"\r\n"));
    const bool isEmptyText = !isBefore && TextOf(Before()) == "'"; // ''
    if (!isSign(sign) || isEmptyText || !(isBefore || IsExpected('+'))) return {};
    const bool isInNumber =
        IsNumber(words_[at_ - 2].kind) && IsNumber(Wrong().kind) && Wrong().position == sign.position + 1;
    if (isInNumber) return Mend(sign, "", "SignSuperfluous"); // 1'000
    return Instead(sign.position, sign.position + static_cast<int>(line.size()),
                   "/* " + Text(QarTrimmed(line.substr(std::min(line.find_first_not_of(u"'#/"), line.size())))) +
                       " */");
}

// A sign of other languages, or a function as they call it. Most are read as names: the word behind them is the wrong
// one then.
Found Search::OtherLanguage() const
{
    if (Wrong().kind == ASSIGNED_NAME) // its "=" may begin a foreign sign: a =< 5
        if (const Found mistake = ForeignWord(Next())) return mistake;
    if (const Found mistake = ItemsInBrackets()) return mistake;
    for (const std::size_t i : {at_ - 1, at_}) {
        const Word& word = words_[i];
        const bool isName = word.kind == NAME && !IsUnit(i);
        const bool isComparison = (word.kind == IMPLY && i == at_) || word.kind == EQUAL; // a === 1
        if (isName || word.kind == '/' || isComparison)
            if (const Found mistake = ForeignWord(word)) return mistake;
        if (isName && HasValueBehind(i) && IsFunction(TextOf(word))) return CallWithoutBracket(word);
    }
    return {};
}

// sin 30deg
Found Search::CallWithoutBracket(const Word& function) const
{
    const std::size_t begin = parts_.At(function.position) + 1, end = parts_.EndOfOperand(begin);
    return At(function, parts_.Instead(begin - 1, end, TextOf(function) + "(" + parts_.Text(begin, end) + ")"));
}

// Two names in a row may be meant as one with a blank in it, which needs back quotes.
Found Search::NameWithBlanks() const
{
    const bool isName = Wrong().kind == NAME && IsName(Next().kind) && !BeginsLine(at_ + 1);
    return isName && IsNewStatement() ? Tell(Wrong(), "StatementOrQuotesMissing") : Found();
}

// In spreadsheets, -a^2 is the square of -a.
std::vector<QarZebTextChange> Search::BracketsAroundSigns() const
{
    std::vector<QarZebTextChange> brackets;
    for (std::size_t i = QarZebWords::First; i < parts_.End(); ++i) {
        const std::size_t power = parts_.EndOfPlainOperand(i + 1);
        if (!parts_.IsSign(i) || !parts_.Is(power, u"^")) continue;
        brackets.push_back({parts_[i].position, 0, "("});
        brackets.push_back({parts_[power].position, 0, ")"});
    }
    return brackets;
}

// The "=" with which a spreadsheet's formula begins, the "return" of other languages, and what stands between
// statements elsewhere.
Found Search::SuperfluousSign() const
{
    const bool isFirst = Before().position < unread_.start || Before().kind == '=';
    if (Wrong().kind == '=' && isFirst && IsExpected(RELATIVE_NAME)) {
        QarZebMistake mistake = Mend(Wrong(), "", "FirstSignSuperfluous");
        std::ranges::copy(BracketsAroundSigns(), std::back_inserter(mistake.wayOut.changes));
        return mistake;
    }
    const bool isFormula = words_[1].kind == FORMULA_EDIT_MODE;
    if (isFormula && at_ == 3 && TextOf(Before()) == "return") return Mend(Before(), "", "SignSuperfluous");
    const bool isPlus = Wrong().kind == '+' && IsExpected(RELATIVE_NAME) && Next().kind != 0; // =+a*b
    if (isPlus) return Mend(Wrong(), "", "SignSuperfluous");
    const bool isBetweenStatements = IsExpected(SET) && (Wrong().kind == ';' || Wrong().kind == ',');
    const bool isAtEnd = Wrong().kind == ';' && Next().kind == 0 && IsExpected(EXPRESSION_EOF);
    return isBetweenStatements || isAtEnd ? Mend(Wrong(), "", "SignSuperfluous") : Found();
}

Found Search::DecimalComma() const
{
    const bool isBetweenDigits =
        IsNumber(Before().kind) && IsNumber(Next().kind) && Next().position == Wrong().position + 1;
    if (Wrong().kind != ',' || !isBetweenDigits) return {};
    const bool maySeparateThousands = Next().kind == INTEGER_NUMBER && Next().length == 3;
    return maySeparateThousands ? Tell(Wrong(), "CommaRefused") : Mend(Wrong(), ".", "CommaRefused");
}

// From that word on: 3.5mm, a for "3,5mm; a"
Text Search::WithOwnSeparators(std::size_t first, int end) const
{
    std::u16string own;
    int copied = parts_[first].position;
    for (std::size_t i = first; parts_[i].position < end; ++i) {
        const int place = parts_[i].position, next = parts_[i + 1].position;
        const bool isInNumber =
            parts_[i].kind == ',' && IsNumber(parts_[i - 1].kind) && IsNumber(parts_[i + 1].kind) && next == place + 1;
        if (!isInNumber && parts_[i].kind != ';') continue;
        own += TextFrom(copied).substr(0, place - copied);
        own += isInNumber ? u"." : next == place + 1 ? u", " : u",";
        copied = place + 1;
    }
    own += TextFrom(copied).substr(0, end - copied);
    return Text(std::u16string_view(own));
}

// MAX(3,5mm; a)
Found Search::ForeignSeparator() const
{
    if (Wrong().kind != ';' || !IsExpected(',')) return {};
    const std::size_t bracket = parts_.BracketAround(parts_.At(Wrong().position));
    if (parts_[bracket].kind != '(') return {}; // let a; a = 3
    const int end = parts_[parts_.EndOfContent(bracket)].position;
    return Instead(parts_[bracket + 1].position, end, WithOwnSeparators(bracket + 1, end));
}

// Whether the name could stand there as what the sign behind it makes of it.
bool Search::CouldStandAs(std::size_t i, int kind) const
{
    const int before = words_[i - 1].kind;
    if (kind == FUNCTION_NAME && before != MEMBER && !IsFunction(TextOf(words_[i]))) return false;
    if (i == at_) return IsExpected(kind);
    return kind == ASSIGNED_NAME ? before == LET : !IsNumber(before); // else it is a unit
}

// Behind a tab, line end or comment, a sign no longer tells what the name before it stands for.
Found Search::GapBehindName() const
{
    constexpr std::array toldBySign = {ASSIGNED_NAME, FUNCTION_NAME, OBJECT_NAME, RELATIVE_OBJECT_NAME, LIST_NAME};
    for (const std::size_t i : {at_ - 1, at_}) {
        const int kind = words_[i].kind, meant = KindWithNext(i);
        const bool hasGap = IsName(kind) && kind != meant && std::ranges::find(toldBySign, meant) != toldBySign.end();
        if (hasGap && CouldStandAs(i, meant)) return Tell(words_[i + 1], "OnlyBlanks", Quoted(TextOf(words_[i])));
    }
    return {};
}

// The name can stand here, but not the word behind it: "a : 3" instead of "a = 3".
Found Search::BehindName() const
{
    if (!IsName(Wrong().kind)) return {};
    if (Before().kind == FOR) return Tell(Next(), "WordExpected", "\"inside\" or \"while\"");
    if (!IsExpected(ASSIGNED_NAME) || (IsExpected(SET) && !IsNewStatement())) return {};
    constexpr std::u16string_view operators = u"=:+-*/<>";
    const bool isAssignment = !IsExpected(SET) || operators.find(TextOf(Next())[0]) != operators.npos;
    return isAssignment ? Tell(Next(), "AssignmentExpected") : Found();
}

// A plain value begins a statement only when a method of it follows.
Found Search::ValueAsStatement() const
{
    if (!IsExpected(MEMBER) || IsExpected('*') || IsExpected('=') || IsExpected(SET)) return {};
    const bool hasUnit = Before().kind == NAME;
    return Tell(words_[at_ - (hasUnit ? 2 : 1)], "StatementExpected");
}

// An attribute of an attribute can only be read, and has none itself.
Found Search::NamelessObject() const
{
    if (Before().kind != MEMBER || !IsName(Wrong().kind)) return {};
    const bool isComparison = Wrong().kind == ASSIGNED_NAME && !IsInRule();
    return isComparison ? Mend(Next(), "==", "AssignmentRefused") : Tell(Wrong(), "NamedObjectExpected");
}

QarZebMistake Search::Place() const
{
    for (const auto& place : places) {
        const bool isOther = IsNewStatement() && place.expected != SET;
        if (isOther || !IsExpected(place.expected) || !place.isWrong(Wrong().kind)) continue;
        const bool isAssignment = place.isWrong == IsAssignment;
        return isAssignment ? Mend(Wrong().kind == '=' ? Wrong() : Next(), "==", place.message)
                            : Tell(Wrong(), place.message, place.detail);
    }
    return Tell(Wrong(), "NearToken", "syntax error");
}
} // namespace

QarZebMistake QarZebMistake::Find(const QarZebUnreadText& unread) { return Search(unread).Run(); }
