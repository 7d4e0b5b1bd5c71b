#include "QarZebTakeOutChoice.h"

#include "ExpressionGrammar.h"
#include "QarZebFindMeant.h"
#include "QarZebForeignChoice.h"

#include <algorithm>

using Text = QarUnicodeString;
using Branch = QarZebForeignChoice::Branch;
using Branches = QarZebForeignChoice::Branches;

// With the signs that this language has: what stands beside them tells where a choice begins and ends. Empty for a text
// that is too long to be told.
static Text WithOwnSigns(Text text)
{
    constexpr int longestText = 1000;
    if (text.GetLengthInChar() > longestText) return {};
    for (const char* quote : {"“", "”", "„"}) text.ReplaceAll(quote, "\"");
    const Text written = text;
    const QarZebWords words(written);
    for (std::size_t i = words.End(); --i >= QarZebWords::First;) {
        const int position = words[i].position, length = words[i].length;
        const char* sign = length == 1 ? QarZebFindMeantSign(written.Units().substr(position, 1)) : nullptr;
        if (sign) text.Replace(position, 1, sign);
        const bool isQuestion = written[position] == u'?' && length > 1 && words.EndsOperand(i - 1); // a > 1 ?b : c
        if (isQuestion) text.Insert(position + 1, " ");
    }
    return text;
}

namespace
{
// The first choice of a text, and the statement around it. A formula or check is one as a whole.
class FirstChoice
{
  public:
    FirstChoice(const Text& text, bool isRule);

    // None when there is no choice, or it can't be read.
    const Branches& All() const { return branches_; }
    // The statement as it is with that value.
    Text With(const Text& value) const;
    bool IsDeclared() const { return words_[statement_].kind == LET; }
    Text ReplaceStatement(const Text& other) const;

  private:
    void FindStatement(const QarZebForeignChoice& reader);
    bool BeginsValue(std::size_t i) const;
    bool IsComplete(const Branches& branches) const;
    bool RepeatsTarget(const Text& value) const;
    Text Between(int begin, int end) const { return text_.SubString(begin, end - begin); }

    const Text text_;
    const QarZebWords words_;
    const bool isRule_;
    std::size_t statement_ = QarZebWords::First, value_ = statement_, endOfStatement_ = words_.End();
    std::size_t begin_ = 0, end_ = 0; // of the choice
    bool isCall_ = false;             // in which "=" compares
    Branches branches_;
};

FirstChoice::FirstChoice(const Text& text, bool isRule) : text_(WithOwnSigns(text)), words_(text_), isRule_(isRule)
{
    const bool hasSign = words_[QarZebWords::First].kind == '='; // with which others begin a text
    if (hasSign) return;
    const QarZebForeignChoice reader(words_);
    if (isRule) endOfStatement_ = 0;
    for (begin_ = QarZebWords::First; begin_ < words_.End(); ++begin_) {
        if (isRule && begin_ >= endOfStatement_ && reader.BeginsStatement(begin_)) FindStatement(reader);
        QarZebForeignChoice::Value read;
        if (BeginsValue(begin_)) read = reader.ReadValue(begin_);
        if (!read.IsChoice()) read = reader.ReadOperand(begin_);
        if (read.end > endOfStatement_ || !IsComplete(read.branches)) continue;
        end_ = read.end;
        isCall_ = reader.ReadOperand(begin_).end == end_;
        branches_ = read.branches;
        return;
    }
}

// The value is that of an assignment, also to several names. Other statements have none.
void FirstChoice::FindStatement(const QarZebForeignChoice& reader)
{
    std::size_t end = words_.EndOfOperand(begin_ + words_.IsOfKind(begin_, {LET, SET}));
    while (words_[end].kind == ',') end = words_.EndOfOperand(end + 1);
    const bool isChange = reader.IsChange(end), isAssignment = isChange || words_[end].kind == '=';
    statement_ = begin_;
    value_ = isAssignment ? end + 1 + isChange : begin_;
    endOfStatement_ = isAssignment ? reader.ReadValue(value_).end : reader.EndOfPart(begin_);
}

bool FirstChoice::BeginsValue(std::size_t i) const
{
    if (i == value_) return !isRule_ || value_ > statement_;
    return words_.IsOfKind(words_.BracketAround(i), {'(', '['}) && words_.IsOfKind(i - 1, {'(', '[', ',', ';'});
}

bool IsAssignment(const Text& text) { return QarZebWords(text)[QarZebWords::First].kind == ASSIGNED_NAME; }

// Looks at each part once: a condition may have choices in its own conditions, and so on.
bool HasChoice(const Text& condition)
{
    const QarZebWords words(condition);
    const QarZebForeignChoice reader(words);
    for (std::size_t i = QarZebWords::First; i < words.End(); ++i)
        if (reader.ReadValue(i).IsChoice() || reader.ReadOperand(i).IsChoice()) return true;
    return false;
}

// IF(a > 1; 2) tells nothing for a smaller a. Only a statement may do without.
bool FirstChoice::IsComplete(const Branches& branches) const
{
    const auto lacksPart = [&](const Branch& branch) {
        const bool isLast = &branch == &branches.back(), hasCondition = branch.condition.GetLengthInChar();
        return !branch.value.GetLengthInChar() || !(hasCondition || isLast) ||
               HasChoice(branch.condition); // which comes first, then
    };
    if (branches.empty() || std::ranges::any_of(branches, lacksPart)) return false;
    const auto& [condition, value] = branches[0];
    return branches.size() > 1 || (condition.GetLengthInChar() && begin_ == statement_ && IsAssignment(value));
}

// b = if a > 1 { b = 2 } else { b = 3 }
bool FirstChoice::RepeatsTarget(const Text& value) const
{
    const QarZebWords words(value);
    const std::size_t begin = QarZebWords::First;
    return begin_ == value_ && words_.Text(statement_, value_) == words.Text(begin, begin + value_ - statement_);
}

Text FirstChoice::With(const Text& value) const
{
    const bool isStatement = !isCall_ || begin_ == statement_ || RepeatsTarget(value); // IF(a > 1; b = 2; b = 3)
    if (isStatement && IsAssignment(value) && end_ == endOfStatement_) return value;
    const bool belongsToBracket =
                   words_[begin_ - 2].kind == FUNCTION_NAME || words_.EndsOperand(begin_ - 2), // 2(a + b)
        isInBracket = words_[begin_ - 1].kind == '(' && !belongsToBracket && words_[end_].kind == ')';
    const std::size_t begin = begin_ - isInBracket, end = end_ + isInBracket;
    const QarZebWords words(value);
    const bool isChoice = QarZebForeignChoice(words).ReadValue(QarZebWords::First).IsChoice(),
               isWhole = begin == value_ && end == endOfStatement_;
    const Text own = isChoice && !isWhole ? "(" + value + ")" : words_.Replacing(begin, end, value);
    return Between(words_[statement_].position, words_[begin].position) + own +
           Between(words_[end - 1].Behind(), words_[endOfStatement_ - 1].Behind());
}

Text FirstChoice::ReplaceStatement(const Text& other) const
{
    return Between(0, words_[statement_].position) + other +
           Between(words_[endOfStatement_ - 1].Behind(), text_.GetLengthInChar());
}

// Values that are always computed

std::vector<Text> NamesIn(const QarZebWords& words, std::size_t begin, std::size_t end)
{
    std::vector<Text> names;
    for (std::size_t i = begin; i < end; ++i)
        if (words.IsOfKind(i, {NAME, PATH_NAME, ASSIGNED_NAME, LIST_NAME, OBJECT_NAME}) && !words.IsUnit(i))
            names.push_back(words.Text(i, i + 1));
    return names;
}

// Whether the value may fail where a condition doesn't hold: IF(n > 0; a/n; 0)
bool IsGuarded(const Text& value, const Branches& branches)
{
    std::vector<Text> guards;
    for (const Branch& branch : branches) {
        const QarZebWords condition(branch.condition);
        std::ranges::copy(NamesIn(condition, QarZebWords::First, condition.End()), std::back_inserter(guards));
    }
    const QarZebWords words(value);
    for (std::size_t i = QarZebWords::First; i < words.End(); ++i) {
        if (!words.IsOfKind(i, {'/', FUNCTION_NAME, LIST_NAME, OBJECT_NAME})) continue;
        for (const Text& name : NamesIn(words, i, words.EndOfOperand(i + (words[i].kind == '/'))))
            if (std::ranges::find(guards, name) != guards.end()) return true;
    }
    return false;
}

// Rules

Text Conditional(const FirstChoice& choice, const Branches& branches)
{
    Text own;
    for (const auto& [condition, value] : branches) {
        if (own.GetLengthInChar()) own += " else ";
        if (condition.GetLengthInChar()) own += "if " + condition + " ";
        own += "{ " + choice.With(value) + " }";
    }
    return own;
}

// let b = 3 if a > 1 { b = 2 }: a declaration holds only in its block.
Text Declaration(const FirstChoice& choice)
{
    Branches branches = choice.All();
    const Branch last = branches.back();
    branches.pop_back();
    if (last.condition.GetLengthInChar() || IsGuarded(last.value, branches)) return {};
    Text changes = Conditional(choice, branches);
    changes.ReplaceAll("{ let ", "{ ");
    return choice.With(last.value) + " " + changes;
}

// Checks

// What a check gives: true, false, or what a spreadsheet shows for these.
enum class Truth { Unknown, True, False };

Truth TruthOf(Text value)
{
    value.ToLower();
    const QarZebWords words(value);
    const bool isText = words[QarZebWords::First].kind == STRING && words.End() == QarZebWords::First + 1;
    for (const char* approval : {"true", "true()", "ok", "okay", "pass", "passed", "yes"})
        if (value == (isText ? "\"" + Text(approval) + "\"" : approval)) return Truth::True;
    return isText || value == "false" || value == "false()" ? Truth::False : Truth::Unknown;
}

Text Joined(const std::vector<Text>& conditions, const char* joint)
{
    Text joined;
    for (const Text& condition : conditions) {
        const bool isJoint = conditions.size() > 1 && QarZebWords(condition).Loosest() == QarZebBinding::Joint;
        joined += (joined.GetLengthInChar() ? joint : "") + (isJoint ? "(" + condition + ")" : condition);
    }
    return joined;
}
} // namespace

Text QarZebTakeOutOfRule(const Text& text)
{
    const FirstChoice choice(text, true);
    if (choice.All().empty()) return {};
    const Text own = choice.IsDeclared() ? Declaration(choice) : Conditional(choice, choice.All());
    return own.GetLengthInChar() ? choice.ReplaceStatement(own) : Text();
}

Text QarZebTakeOutOfCheck(const Text& text)
{
    const FirstChoice choice(text, false);
    std::vector<Text> before, cases; // conditions that don't hold, and what holds in each case
    for (const auto& [condition, chosen] : choice.All()) {
        const Text value = choice.With(chosen);
        const Truth truth = TruthOf(value);
        if (IsGuarded(value, choice.All())) return {};
        std::vector<Text> all = before;
        if (condition.GetLengthInChar()) all.push_back(condition);
        if (truth == Truth::Unknown) all.push_back(value);
        if (truth != Truth::False) cases.push_back(Joined(all, " and "));
        before.push_back("not(" + condition + ")");
    }
    return Joined(cases, " or ");
}

std::vector<Text> QarZebChosenValues(const Text& formula)
{
    const bool hasSign = formula.Units().starts_with(u'=');
    const FirstChoice choice(formula.SubString(hasSign, -1), false);
    std::vector<Text> values;
    for (const Branch& branch : choice.All()) values.push_back(choice.With(branch.value));
    return values;
}
