/*
 * Reads choices written as in other languages into a flat list of branches, each a condition with
 * its value. ReadValue looks at the first word and at what ends the first part, then hands over to
 * ReadIf, ReadQuestion, ReadCases or ReadOperand. What follows "else", ":" or the last comma is
 * mostly read by ReadValue again, and Behind() puts the earlier branches before it, so that a
 * nested otherwise becomes further branches. A result without branches means that the words can't
 * be read, and callers pass that on. Positions are indexes of words, not of characters.
 */
#include "QarZebForeignChoice.h"

#include "ExpressionGrammar.h"
#include "QarNameForms.h"

#include <algorithm>

using Choice = QarZebForeignChoice;
using Text = QarUnicodeString;

// Parts

// "if (a > 1)" is none.
bool Choice::IsCall(std::size_t i) const
{
    // A method of that name, behind a dot, is no choice. The bracket needs two arguments at least,
    // which InCall relies on when it takes the first one.
    return words_.IsOfKind(i, {IF, FUNCTION_NAME}) && words_[i - 1].kind != MEMBER && words_[i + 1].kind == '(' &&
           words_.IsAnyOf(i, {u"if", u"iif", u"ifelse", u"ifs", u"switch", u"choose"}) &&
           words_.Arguments(i + 1).size() > 1;
}

bool Choice::IsCondition(std::size_t i) const
{
    // FOR is here because of "2 for a > 1". The word "when" counts only behind an operand, so that
    // elsewhere it can be a name.
    return words_.IsOfKind(i, {IF, FOR}) || (words_.EndsOperand(i - 1) && words_.Is(i, u"when"));
}

bool Choice::IsOtherwise(std::size_t i) const { return words_[i].kind == ELSE || words_.Is(i, u"otherwise"); }

// Whether the word stands between the parts of a choice.
bool Choice::IsJoint(std::size_t i) const
{
    // These words join parts only behind an operand. At the start of a value, "end" may be a
    // variable.
    const bool isWord =
                   words_.EndsOperand(i - 1) && words_.IsAnyOf(i, {u"otherwise", u"elif", u"elseif", u"elsif", u"end"}),
               isOfModule = words_.IsOfModule(i - 1) || words_.IsOfModule(i);
    if (isOfModule) return false; // std::floor(a)
    return words_.IsOfKind(i, {0, ')', ']', RBRACE, ';', ':', THEN, ELSE}) || words_.Is(i, u"?") || IsCondition(i) ||
           isWord || (words_[i].kind == ',' && !IsInNumber(i));
}

// 8mm*1,5: only between arguments, such a comma may separate numbers.
bool Choice::IsInNumber(std::size_t comma) const
{
    return words_.IsDecimalComma(comma) && !words_.IsOfKind(words_.BracketAround(comma), {'(', '['});
}

bool Choice::IsChange(std::size_t sign) const
{
    return words_.IsOfKind(sign, {'+', '-', '*', '/'}) && words_[sign + 1].kind == '=';
}

bool Choice::BeginsStatement(std::size_t i) const
{
    // Behind a brace, a semicolon or "else" there is nothing that could go on, so what comes next
    // begins a statement, except for another brace or "else".
    if (words_.IsOfKind(i - 1, {0, LBRACE, RBRACE, ';', ELSE})) return !words_.IsOfKind(i, {LBRACE, RBRACE, ELSE});
    // Behind these words a value has still to come, even if they look like the end of an operand.
    const bool isInValue = words_.IsAnyOf(i - 1, {u"not", u"when", u"otherwise", u"return"}),
               isByOne = words_.IsOfKind(i + 1, {'+', '-'}) && words_[i + 2].kind == words_[i + 1].kind,
               isChange = words_[i].kind == NAME && !words_.IsUnit(i) && (isByOne || IsChange(i + 1)); // a++ and a += 2
    // Statements may follow each other without any sign between them: in "let a = 2 let b = 3",
    // the second "let" stands behind the finished operand 2 and so ends that value.
    return words_.EndsOperand(i - 1) && !isInValue &&
           (isChange || words_.IsOfKind(i, {LET, SET, IF, FOR, ASSIGNED_NAME, FUNCTION_NAME, OBJECT_NAME,
                                            RELATIVE_OBJECT_NAME, LIST_NAME}));
}

// Of one that may choose; 0 for others.
std::size_t Choice::EndOfOperand(std::size_t i) const
{
    if (IsCall(i)) return words_.EndOfBracket(i + 1);
    if (words_[i].kind != LBRACE) return 0;
    // Braces are a table only if an index or .get() follows: {"steel": 2}[a]. Others are a block,
    // which gives 0.
    const std::size_t end = words_.EndOfBracket(i);
    if (words_[end].kind == '[') return words_.EndOfBracket(end);
    return words_[end].kind == MEMBER && words_.Is(end + 1, u"get") ? words_.EndOfBracket(end + 2) : 0;
}

std::size_t Choice::EndOfPart(std::size_t begin) const
{
    // Goes on word by word, but over brackets, calls and tables as a whole, so that commas and
    // colons within them don't end the part. The result equals begin if a joint stands there at
    // once, which callers take for an empty part.
    std::size_t i = begin;
    while (i < words_.End()) {
        // In "if a > 1 { 2 }" the brace stands behind an operand, so the condition ends before it.
        // This has to be known before the brace is skipped as a table.
        const bool isBlock = words_[i].kind == LBRACE && i > begin && words_.EndsOperand(i - 1);
        if (const std::size_t end = EndOfOperand(i); end && !isBlock) {
            i = end;
            continue;
        }
        // The first word may begin a statement itself; without i > begin, such a part would be
        // empty.
        if (isBlock || IsJoint(i) || (i > begin && BeginsStatement(i))) break;
        i = words_.EndOfBracket(i); // a word that is none ends there, too
    }
    return i;
}

// Values

Choice::Value Choice::Value::Behind(const Branches& others) const
{
    // What can't be read stays so. Otherwise the earlier branches alone would look like a complete
    // choice.
    if (branches.empty()) return {};
    Value all{end, others};
    std::ranges::copy(branches, std::back_inserter(all.branches));
    return all;
}

Choice::Value Choice::ReadValue(std::size_t i) const
{
    if (words_[i].kind == IF && !IsCall(i)) return ReadIf(i);
    const std::size_t end = EndOfPart(i);
    if (end == i) return {};
    if (words_.Is(end, u"?")) return ReadQuestion(i, end);
    // A value with a loop behind it gets here, too: "let a = 2 for i while ..." yields one branch
    // at most, so the value is read as a plain one that ends before "for".
    if (IsCondition(end))
        if (const Value cases = ReadCases(i); cases.IsChoice()) return cases;
    // The call has to fill the whole part. IF(a > 1; 2; 3) + 1 ends later than its call, so it is
    // a plain value.
    const Value operand = ReadOperand(i);
    return operand.IsChoice() && operand.end == end ? operand : Value{end, {{"", words_.Text(i, end)}}};
}

// Of a value that may choose itself.
Choice::Branches Choice::BranchesOf(const Text& value)
{
    // These words have to outlive the Choice, which keeps a reference to them. If the reading
    // stops before the end, the whole text is taken as one plain value.
    const QarZebWords words(value);
    const Value read = Choice(words).ReadValue(QarZebWords::First);
    return read.end == words.End() ? read.branches : Branches{{"", value}};
}

// a > 1 ? 2 : 3
Choice::Value Choice::ReadQuestion(std::size_t condition, std::size_t sign) const
{
    // The middle is read as a value, so that a choice within it keeps its own colon. If it can't
    // be read, the end is 0, and no colon is found there.
    const std::size_t colon = ReadValue(sign + 1).end;
    if (words_[colon].kind != ':') return {};
    return ReadValue(colon + 1).Behind({{words_.Text(condition, sign), words_.Text(sign + 1, colon)}});
}

// How the condition compares with a number, and that number: '<' and 22 for Shaft <= 22mm. 0 for others.
static std::pair<char16_t, double> LimitIn(const Text& condition)
{
    char16_t sign = 0;
    double number = 0;
    const QarZebWords words(condition);
    for (std::size_t i = QarZebWords::First; i < words.End(); ++i) {
        if (words.IsNumber(i)) words.Text(i, i + 1).ConvertToNum("%lf", number);
        // Bindings up to Comparison are the loose ones, "and" among them. A second such sign, as
        // in a > 1 and b < 2, makes the condition too complex for a limit.
        if (words.BindingOf(i) > QarZebBinding::Comparison || words.BindingOf(i) == QarZebBinding::None) continue;
        if (sign) return {};
        sign = condition[words[i].position];
    }
    return {sign, number};
}

// Whether the first case that holds is meant. Of a > 6 and a > 22, that is the second one.
static bool AreInOrder(const Choice::Branches& cases)
{
    const auto hidesNext = [](const Choice::Branch& first, const Choice::Branch& second) {
        const auto [sign, limit] = LimitIn(first.condition);
        const auto [nextSign, next] = LimitIn(second.condition);
        // For a > 6 before a > 22, the signs are equal and 6 > 22 is false, so the first hides the
        // second. With 22 before 6, both can be reached. Equal limits hide each other, too.
        return (sign == u'<' || sign == u'>') && sign == nextSign && !(sign == u'<' ? limit < next : limit > next);
    };
    return std::ranges::adjacent_find(cases, hidesNext) == cases.end();
}

// 2 if a > 1 else 3, and: 2 for a > 1, 3 for a <= 1
Choice::Value Choice::ReadCases(std::size_t i) const
{
    // Inside a bracket, a comma separates the arguments of the call around it, so it can't lead to
    // another case.
    const bool isArgument = words_.IsOfKind(words_.BracketAround(i), {'(', '['});
    Branches cases;
    for (;;) {
        const std::size_t condition = EndOfPart(i);
        // Comes after a comma, when the last value has no condition. The word "otherwise" behind
        // it is skipped by adding 1.
        if (!IsCondition(condition)) // 3 otherwise
            return Value{condition + IsOtherwise(condition), {{"", words_.Text(i, condition)}}}.Behind(cases);
        const std::size_t end = EndOfPart(condition + 1);
        // In "let a = 2 if b > 1, c = 3" the comma leads to the next variable, not to another
        // case.
        const bool goesOn = words_[end].kind == ',' && !isArgument && words_[end + 1].kind != ASSIGNED_NAME;
        cases.push_back({words_.Text(condition + 1, end), words_.Text(i, condition)});
        i = end + goesOn;
        if (!AreInOrder(cases)) return {};
        if (IsOtherwise(i)) return ReadValue(i + 1 + (words_[i + 1].kind == ',')).Behind(cases);
        if (!goesOn) return {end, cases};
    }
}

// A value behind "then" or ":", or in braces, perhaps with "return".
Choice::Block Choice::ReadBlock(std::size_t i) const
{
    Block block;
    block.begin = i;
    bool hasBrace = false;
    for (; words_.IsOfKind(block.begin, {THEN, ':', LBRACE}) || words_.Is(block.begin, u"return"); ++block.begin)
        hasBrace = hasBrace || words_[block.begin].kind == LBRACE;
    // A block holds one value only. If something else follows it within the braces, the closing
    // brace isn't found, and the empty block makes ReadIf give up.
    block.value = ReadValue(block.begin);
    block.end = block.value.end + (words_[block.value.end].kind == ';');
    if (!hasBrace) return block;
    return words_[block.end++].kind == RBRACE ? block : Block();
}

// if a > 1 then 2 else 3
Choice::Value Choice::ReadIf(std::size_t i) const
{
    const std::size_t condition = i + 1, behind = words_.EndOfBracket(condition);
    // In "if (a > 1) 2 else 3" the bracket is the whole condition. In "if (a + 1) > 2 then" an
    // operator follows, so the condition goes on to "then".
    const bool isInBracket = words_[condition].kind == '(' && words_.BindingOf(behind) == QarZebBinding::None;
    const std::size_t then = isInBracket ? behind : EndOfPart(condition);
    const Block block = ReadBlock(then);
    const bool isElse = words_[block.end].kind == ELSE,
               goesOn = words_.IsAnyOf(block.end, {u"elif", u"elseif", u"elsif"});
    // Without "else" there would be no value when the condition fails, so this is no choice.
    if (block.value.branches.empty() || !(isElse || goesOn)) return {};
    const Block last = isElse ? ReadBlock(block.end + 1) : Block();
    // ReadIf takes "elif" in the place of "if", as it starts with the word behind.
    Value value = isElse ? Value{last.end, last.value.branches} : ReadIf(block.end);
    if (words_.Is(value.end, u"end")) value.end += 1 + (words_[value.end + 1].kind == IF);
    return value.Behind({{words_.Text(condition, then), words_.Text(block.begin, block.value.end)}});
}

// Calls and tables

static bool IsTrue(Text condition)
{
    condition.ToLower();
    return condition == "true" || condition == "true()";
}

// From conditions and values in turns. The last value may stand alone.
Choice::Branches Choice::Paired(const std::vector<Text>& parts)
{
    Branches branches;
    for (std::size_t i = 0; i + 1 < parts.size(); i += 2) {
        // A condition that is true becomes the otherwise, and the parts behind it can't be
        // reached.
        branches.push_back({IsTrue(parts[i]) ? Text() : parts[i], parts[i + 1]});
        if (IsTrue(parts[i])) return branches;
    }
    // if(a > 1; 2; if(a > 0; 3; 4)) has three parts. The last is read again, which gives three
    // branches: a > 1, a > 0 and the otherwise 4.
    if (parts.size() % 2) std::ranges::copy(BranchesOf(parts.back()), std::back_inserter(branches));
    return branches;
}

// The same for values with which the subject is compared.
Choice::Branches Choice::Compared(const Text& subject, std::vector<Text> parts)
{
    // switch(a; 1; 10; 2; 20; 5) gives a == 1 and a == 2. The 5 has no partner and stays as it is.
    // With TRUE() as the subject, the parts are conditions already.
    for (std::size_t i = 0; i + 1 < parts.size() && !IsTrue(subject); i += 2) parts[i] = subject + " == " + parts[i];
    return Paired(parts);
}

Choice::Value Choice::ReadOperand(std::size_t i) const
{
    const std::size_t end = EndOfOperand(i);
    return {end, !end ? Branches() : words_[i].kind == LBRACE ? InTable(i) : InCall(i)};
}

Choice::Branches Choice::InCall(std::size_t i) const
{
    std::vector<Text> arguments = words_.Arguments(i + 1);
    const bool isIf = words_.IsAnyOf(i, {u"if", u"iif", u"ifelse"}), isSwitch = words_.Is(i, u"switch"),
               hasConditions = QarZebWords(arguments[0]).Loosest() <= QarZebBinding::Comparison; // as in Basic
    if (isIf && arguments.size() > 3) return {};                                                 // a decimal comma
    if (isIf || words_.Is(i, u"ifs") || (isSwitch && hasConditions)) return Paired(arguments);
    const Text subject = arguments[0];
    if (isSwitch) return Compared(subject, {arguments.begin() + 1, arguments.end()});
    // The places become the values to compare with: 1, 2, 2, 3 are paired to a == 1 with 2 and a
    // == 2 with 3. There is no otherwise.
    std::vector<Text> places; // choose(a, 2, 3)
    for (std::size_t place = 1; place < arguments.size(); ++place) {
        places.push_back(QarNumberText(static_cast<int>(place)));
        places.push_back(arguments[place]);
    }
    return Compared(subject, places);
}

// {"steel": 2, "alu": 3}[a], and {"steel": 2, "alu": 3}.get(a, 4)
Choice::Branches Choice::InTable(std::size_t i) const
{
    std::vector<Text> parts;
    for (const Text& row : words_.Arguments(i)) {
        const QarZebWords words(row);
        const std::size_t colon = Choice(words).EndOfPart(QarZebWords::First);
        if (words[colon].kind != ':') return {};
        parts.push_back(words.Text(QarZebWords::First, colon));
        parts.push_back(words.Text(colon + 1, words.End()));
    }
    const std::size_t behind = words_.EndOfBracket(i);
    // Behind the table comes the index bracket itself, or the dot and "get" before the bracket,
    // hence 2 words more.
    const std::vector<Text> index = words_.Arguments(behind + (words_[behind].kind == MEMBER ? 2 : 0));
    if (index.empty() || index.size() > 2) return {};
    // The second argument of get() makes the number of parts odd, so Paired() takes it as the
    // otherwise.
    if (index.size() == 2) parts.push_back(index[1]);
    return Compared(index[0], parts);
}
