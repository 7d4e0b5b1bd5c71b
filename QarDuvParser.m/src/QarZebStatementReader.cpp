/*
 * Reads statements in the style of other languages and collects, for each of them, the changes
 * that turn it into this language. The constructor finds the beginning and starts ReadText, which
 * takes one statement after the other with ReadStatement and then the separators behind it. All
 * readers share the cursor at_ and leave it behind what they have read, and they write their
 * changes to the last entry of statements_. Fail moves the cursor to the end, which stops the
 * loops.
 */
#include "QarZebStatementReader.h"

#include "ExpressionGrammar.h"
#include "QarAscii.h"
#include "QarZebForeignChoice.h"
#include "QarZebMajordome.h"
#include "QarZebPartOfText.h"

#include <algorithm>

using Reader = QarZebStatementReader;
using Text = QarUnicodeString;
using View = std::u16string_view;

Reader::QarZebStatementReader(QarZebMajordome& names, int end)
    : names_(names), form_(names, false), words_(form_.Words()), endOfReading_(end)
{
    if (words_[at_].kind == RULE_MODE) // its name and arguments stand before the text
        while (!IsAtEnd() && words_[at_].kind != LBRACE) ++at_;
    // Tells whether the statements are spread over lines. The first word behind the opening one
    // doesn't count.
    for (std::size_t i = at_ + 2; i < words_.End(); ++i) hasLines_ = hasLines_ || words_.BeginsLine(i);
    CountEnds();
    // The cursor steps behind the opening word in any case, but without one of these two nothing
    // is read.
    if (words_.IsOfKind(at_++, {RULE_EDIT_MODE, LBRACE})) ReadText();
}

void Reader::Fail()
{
    // From now on, Write adds nothing more, so the changes made up to here remain in their order.
    areUnderstood_ = false;
    at_ = words_.End();
}

void Reader::FailWhole()
{
    // Then not even the first replacement of the statement is kept.
    isFirstSure_ = false;
    Fail();
}

void Reader::ReadText()
{
    const bool isWhole = words_[QarZebWords::First].kind == RULE_EDIT_MODE;
    // A statement that begins behind endOfReading_ isn't read any more; one that begins before it
    // is read to its end.
    while (!IsAtEnd() && words_[at_].kind != RBRACE && words_[at_].position <= endOfReading_) {
        // The entry has to exist before the statement is read, since the changes go to the last
        // one.
        statements_.push_back({words_[at_].position, 0, {}});
        ReadStatement();
        TellExits();
        ReadSeparators();
        // Separators and comments behind the statement belong to it as well.
        statements_.back().end = words_[at_ - 1].Behind();
    }
    if (isWhole && words_[at_].kind == RBRACE) Fail(); // it closes nothing
    if (areUnderstood_ || statements_.empty()) return;
    // Only the first word is sure, if any.
    std::vector<QarZebTextChange>& changes = statements_.back().changes;
    // Insertions have length 0 and depend on a complete reading, for example as one of two braces.
    // So the first real replacement is taken, while the earlier statements keep all their changes.
    const auto first = std::ranges::find_if(changes, [](const QarZebTextChange& change) { return change.length > 0; });
    changes = first == changes.end() || !isFirstSure_ ? std::vector<QarZebTextChange>() : std::vector{*first};
}

void Reader::ReadStatement()
{
    static constexpr struct {
        View word;
        void (Reader::*read)();
    } forms[] = {
        {u"if", &Reader::ReadChoice},     {u"when", &Reader::ReadChoice},     {u"unless", &Reader::ReadChoice},
        {u"switch", &Reader::ReadSwitch}, {u"select", &Reader::ReadSwitch},   {u"for", &Reader::ReadFor},
        {u"foreach", &Reader::ReadFor},   {u"while", &Reader::ReadWhile},     {u"until", &Reader::ReadWhile},
        {u"do", &Reader::ReadRepeated},   {u"repeat", &Reader::ReadRepeated}, {u"loop", &Reader::ReadRepeated},
        {u"print", &Reader::ReadOutput},  {u"msgbox", &Reader::ReadOutput},   {u"alert", &Reader::ReadOutput},
        {u"break", &Reader::ReadExit},    {u"exit", &Reader::ReadExit},       {u"continue", &Reader::ReadExit},
    };
    if (IsComment(at_)) return;
    // The keywords are tried before the other forms, because "if" or "do" could not be read as a
    // target anyway.
    const auto* form = std::ranges::find_if(forms, [&](const auto& row) { return IsKeyword(at_, {row.word}); });
    if (form != std::end(forms)) return (this->*form->read)();
    if (words_[at_].kind == LBRACE) return ReadBareBlock();
    if (IsDeclaration()) return ReadDeclaration();
    // In "a = 3 and b = 5", the "and" is removed and the rest is read as an assignment of its own,
    // as often as another one follows.
    for (ReadAssignment(); JoinsAssignments(at_); ReadAssignment()) RemoveSeparator(at_++);
}

// Between statements

void Reader::ReadSeparators()
{
    // ReadComment stops on the last word of the comment, so the step of the loop is right for all
    // three cases.
    for (;; ++at_)
        if (IsComment(at_))
            ReadComment();
        else if (words_.IsOfKind(at_, {';', ',', ':'}))
            RemoveSeparator(at_);
        else
            return;
}

bool Reader::IsComment(std::size_t i) const
{
    const View text = names_.Text().Units().substr(words_[i].position);
    const bool isOfStoredText = text.size() > 1 && QarIsDigit(text[1]); // #1_ stands for a parameter there
    return text.starts_with(u'\'') || (text.starts_with(u'#') && !isOfStoredText) || text.starts_with(u"//") ||
           IsKeyword(i, {u"rem"});
}

// Up to its last word.
void Reader::ReadComment()
{
    // A comment ends with its line, as the next word that begins one isn't part of it.
    const std::size_t first = at_;
    while (at_ + 1 < words_.End() && !words_.BeginsLine(at_ + 1)) ++at_;
    const Text comment = words_.Text(first, at_ + 1);
    const View note = comment.Units().substr(IsKeyword(first, {u"rem"}) ? words_[first].length : 0);
    Write(first, at_ + 1, "/* " + Text(note.substr(std::min(note.find_first_not_of(u"'#/ "), note.size()))) + " */");
}

// Plain statements

// MsgBox "too thin"
void Reader::ReadOutput()
{
    const std::size_t first = at_, value = first + 1;
    at_ = EndOfValue(value);
    if (at_ == value) return Fail();
    const Text output = words_.WithoutBracket(value, at_);
    // A value that doesn't begin with a quote gets an empty text in front, so that the sum is a
    // text: the form is Message("" + L).
    const bool beginsWithText = output.Units().starts_with(u'"') || output.Units().starts_with(u'\'');
    Write(first, at_, "Message(" + (beginsWithText ? output : "\"\" + " + QarZebBesideText(output)) + ")");
}

// S += 2*i, i++ and --i
std::optional<Reader::Change> Reader::FindChange(std::size_t first) const
{
    // The two signs have to touch each other: "a + +b" is no increment.
    const auto isDouble = [&](std::size_t i) {
        return words_.IsOfKind(i, {'+', '-'}) && words_[i + 1].kind == words_[i].kind &&
               words_[i + 1].position == words_[i].position + 1;
    };
    // With the signs in front, as in --i, the target is a single word behind them. Otherwise it is
    // an operand, and the signs are sought at its end.
    const bool isBefore = isDouble(first);
    const std::size_t target = first + 2 * isBefore, sign = isBefore ? first : words_.EndOfOperand(target);
    const Text name = words_.Text(target, isBefore ? target + 1 : sign);
    if (isDouble(sign)) return Change{sign + 2 + isBefore, name, name + " " + words_.Text(sign, sign + 1) + " 1"};
    // Looks for the "=" behind the operation, over words that bind more tightly than a comparison.
    // If it comes at once, this is a plain assignment and no change.
    std::size_t equals = sign;
    while (words_[equals].kind != '=' && words_.BindingOf(equals) > QarZebBinding::Comparison) ++equals;
    const std::size_t value = equals + 1, end = EndOfValue(value);
    if (equals == sign || words_[equals].kind != '=' || end == value) return {};
    const Text operation = words_.Text(sign, equals), operand = words_.Text(value, end);
    // S -= a + b needs brackets and becomes "S - (a + b)". Behind a plus they can be left out, so
    // S += 2*i gives "S + 2*i"; a value that chooses keeps them.
    const bool isAlone = words_.EndOfOperand(value) == end || (operation == "+" && words_.EndOfValue(value) == end);
    return Change{end, name, name + " " + operation + " " + (isAlone ? operand : "(" + operand + ")")};
}

void Reader::ReadAssignment()
{
    const std::size_t first = at_, target = first + IsKeyword(first, {u"set"}), sign = words_.EndOfOperand(target);
    // These words belong to a structure that isn't being read here, so they must not pass as
    // targets or calls.
    if (IsKeyword(first, {u"return", u"end", u"next"})) return Fail();
    // Comes before the single assignment, which would also accept a = b = 3 by its first "=".
    if (ReadSeveral(target)) return;
    if (words_[sign].kind == '=') return ReadValue(target, sign + 1);
    if (words_[sign].kind == ':' && words_[sign + 1].kind == '=') { // a := 3
        Write(sign, sign + 2, "=");
        return ReadValue(target, sign + 2);
    }
    if (const auto change = FindChange(first)) {
        const Local* local = FindLocal(words_.Text(first, first + 1));
        // A local variable that holds whole numbers would get decimals from i *= 0.5, so it
        // becomes "i = int(i * 0.5)". No int is needed for a whole result, for a variable that
        // keeps decimals or for one that isn't local.
        const bool keepsDecimals = !local || local->decimals == Decimals::Kept || AreWhole(first, change->end);
        if (!keepsDecimals && local->decimals == Decimals::Rounded) return Fail();
        Write(first, change->end,
              change->target + " = " + (keepsDecimals ? change->value : "int(" + change->value + ")"));
        at_ = change->end;
    } else if (words_[sign - 1].kind == ')' && sign > target + 1) {
        // Left as it is; the cursor just moves on.
        at_ = sign; // a call
    } else {
        Fail();
    }
}

// a = 3 and b = 5, also with a comma
bool Reader::JoinsAssignments(std::size_t i) const
{
    const bool isJoint = IsKeyword(i, {u"and"}) || words_[i].kind == ',';
    // On a new line, the name would begin a statement of its own.
    return isJoint && words_[i + 1].kind == ASSIGNED_NAME && !words_.BeginsLine(i + 1);
}

// Of a value that is assigned. Only a truth goes on behind such an "and".
std::size_t Reader::EndOfAssigned(std::size_t begin) const
{
    const std::size_t end = EndOfValue(begin);
    for (std::size_t i = begin + 1; i < end; ++i) {
        // An "and" in a deeper bracket, as in a call, can't end the value.
        if (!JoinsAssignments(i) || words_.BracketAround(i) != words_.BracketAround(begin)) continue;
        // The part before the "and" decides: 3 in "a = 3 and b = 5" is no truth, so the value ends
        // there. In "a = c > 2 and b = 5" it is one, and the value goes on, as it does when the
        // type is unknown.
        const QarZebPartOfText value(names_, words_.Text(begin, i));
        return value.type && !value.IsTruth() ? i : end;
    }
    return end;
}

// Changes

void Reader::Write(std::size_t begin, std::size_t end, const Text& own)
{
    if (!areUnderstood_) return;
    // The range ends behind the last word before "end", so blanks in front of the next word stay.
    const int position = words_[begin].position;
    statements_.back().changes.push_back({position, words_[end - 1].Behind() - position, own});
}

void Reader::RemoveSeparator(std::size_t word)
{
    // In "a;b" the separator is all that keeps the words apart, so a blank takes its place.
    Write(word, word + 1, words_[word + 1].position == words_[word].Behind() ? " " : "");
}

void Reader::InsertBefore(std::size_t word, const Text& own)
{
    statements_.back().changes.push_back({words_[word].position, 0, own});
}

void Reader::InsertBehind(std::size_t word, const Text& own)
{
    statements_.back().changes.push_back({words_[word].Behind(), 0, own});
}

// Words

bool Reader::IsKeyword(std::size_t word, Words smallLetters) const
{
    // A variable may have the name of a keyword: in "loop = 3" the word is an assigned name and no
    // loop.
    return words_.IsAnyOf(word, smallLetters) &&
           !words_.IsOfKind(word, {ASSIGNED_NAME, OBJECT_NAME, LIST_NAME, STRING});
}

// Also of one that chooses, as in a > 1 ? 2 : 3, which stays as it is.
std::size_t Reader::EndOfValue(std::size_t begin) const
{
    // One element alone isn't enough for a list, since the brace could open a block as well.
    const bool isList = words_[begin].kind == LBRACE && words_.Arguments(begin).size() > 1; // {3, 5}
    const std::size_t plain = isList ? words_.EndOfBracket(begin) : words_.EndOfValue(begin), next = plain + 1;
    // A decimal comma has whole numbers on both sides and no blank behind it; "2, 5" remains two
    // values. The reading then goes on behind the comma, as more may follow.
    const bool isInNumber = words_[plain].kind == ',' && words_.IsOfKind(plain - 1, {INTEGER_NUMBER}) &&
                            words_[next].kind == INTEGER_NUMBER && words_[next].position == words_[plain].position + 1;
    if (isInNumber) return EndOfValue(next); // 2,5
    // The longer end counts only if the choice goes on in the same line and really is one.
    const std::size_t chosen = QarZebForeignChoice(words_).ReadValue(begin).end,
                      end = chosen > plain && !words_.BeginsLine(plain) && HasChoice(begin, chosen) ? chosen : plain;
    // "//" may divide or begin a comment. The value ends before it only when what follows looks
    // like a remark.
    for (std::size_t i = begin; i + 1 < end; ++i) {
        const bool isSign = words_[i].kind == '/' && words_[i + 1].kind == '/';
        if (isSign && form_.IsRemark(i + 2, words_.EndOfOperand(i + 2))) return i;
    }
    return end;
}

bool Reader::HasChoice(std::size_t begin, std::size_t end) const
{
    const QarZebForeignChoice choice(words_);
    // A quick search for a word that could belong to a choice comes first, as the thorough one
    // below starts anew at each word.
    std::size_t word = begin;
    while (word <= end && !choice.IsOfChoice(word)) ++word;
    if (word > end) return false; // reading the rest from each word takes long
    for (std::size_t i = begin; i < end; ++i)
        if (choice.ReadValue(i).IsChoice()) return true;
    return false;
}
