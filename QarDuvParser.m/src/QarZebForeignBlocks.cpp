#include "ExpressionGrammar.h"
#include "QarZebMajordome.h"
#include "QarZebStatementReader.h"

#include <algorithm>

// Blocks that end with a word or with their indentation, and the choices that have them.

using Reader = QarZebStatementReader;
using Text = QarUnicodeString;
using View = std::u16string_view;

// Ends

std::size_t Reader::SkipEnd(std::size_t i, const BasicEnd& end) const
{
    const bool isValue =
        words_.BindingOf(i - 1) != QarZebBinding::None || words_.BindingOf(i + 1) != QarZebBinding::None;
    if (isValue) return i; // a variable of that name
    if (IsKeyword(i, {u"end"})) {
        const bool isOfOther = !words_.Is(i + 1, end.ofWhat) && IsKeyword(i + 1, {u"if", u"select", u"while", u"for"});
        return isOfOther ? i : i + 1 + words_.Is(i + 1, end.ofWhat);
    }
    if (!IsKeyword(i, {end.word})) return i;
    return i + 1 + (end.word == u"next" && CountsLoop(i + 1)); // Next i
}

bool Reader::CountsLoop(std::size_t variable) const
{
    for (std::size_t i = QarZebWords::First; i < variable; ++i)
        if (IsKeyword(i, {u"for", u"each"}) && words_.Text(i + 1, i + 2) == words_.Text(variable, variable + 1))
            return words_[variable].kind == NAME && !words_.BeginsLine(variable);
    return false;
}

bool Reader::HasBehind(std::size_t i, const BasicEnd& end) const
{
    while (i < words_.End() && SkipEnd(i, end) == i) ++i;
    return i < words_.End();
}

std::size_t Reader::BehindSeparators(std::size_t i) const
{
    while (words_.IsOfKind(i, {';', ',', ':'})) ++i;
    return i;
}

bool Reader::IsElse(std::size_t i) const { return IsKeyword(i, {u"else", u"elif", u"elseif", u"elsif"}); }

// Blocks

// How far the statement stands from the begin of its line. Where the lines of a text were put into one, their blanks
// are still there.
int Reader::Indentation(std::size_t i) const
{
    const View before = names_.Text().Units().substr(0, words_[i].position);
    const std::size_t blanks = before.size() - (before.find_last_not_of(u" \t") + 1);
    return static_cast<int>(blanks) - !words_.BeginsLine(i);
}

void Reader::ReadBraces(const Text& last)
{
    ++at_;
    for (ReadSeparators(); !IsAtEnd() && words_[at_].kind != RBRACE; ReadSeparators()) ReadStatement();
    if (IsAtEnd()) return Fail();
    if (last.GetLengthInChar()) InsertBefore(at_, last + " ");
    ++at_;
}

// Without a condition or loop, as around a whole text.
void Reader::ReadBareBlock()
{
    Remove(at_);
    ReadBraces("");
    if (areUnderstood_) Remove(at_ - 1);
}

// Behind the colon of Python.
void Reader::ReadIndented()
{
    const int depth = Indentation(at_);
    if (depth <= 0) return ReadLine(';');
    for (bool goesOn = true; goesOn;) {
        ReadStatement();
        const bool isJoined = words_[at_].kind == ';';
        ReadSeparators();
        if (IsAtEnd() || words_[at_].kind == RBRACE) return;
        const bool isInLine = isJoined && !words_.BeginsLine(at_), isDeep = Indentation(at_) >= depth;
        if (isInLine && !isDeep && !hasLines_) return Fail(); // some end each line with ";"
        goesOn = isInLine || isDeep;
    }
}

// Statements up to the end of the line.
void Reader::ReadLine(int separator)
{
    do {
        ReadStatement();
        if (IsExit(at_) && !words_.BeginsLine(at_)) ReadStatement(); // which is of no use behind the block
        if (IsComment(at_)) ReadSeparators();
        if (words_[at_].kind != separator || words_.BeginsLine(at_)) break;
        Remove(at_++);
    } while (!IsAtEnd() && !words_.BeginsLine(at_));
    const std::size_t next = BehindSeparators(at_);
    const bool isBlockEnd = words_[next].kind == RBRACE || IsElse(next) ||
                            IsKeyword(next, {u"end", u"endif", u"next", u"wend", u"loop", u"case", u"default"});
    // Where the lines of a text were put into one, nobody knows whether the next statement belongs to the block.
    if (next < words_.End() && !words_.BeginsLine(next) && !isBlockEnd) Fail();
}

// C needs no braces around a statement, nor does the language unless that is a choice, loop or declaration.
bool Reader::ReadSingle(bool needsBraces)
{
    std::vector<QarZebTextChange>& changes = statements_.back().changes;
    const std::size_t first = at_, count = changes.size();
    const bool isBlock =
        IsExit(first) || IsKeyword(first, {u"if", u"for", u"while", u"until", u"do", u"repeat", u"switch", u"foreach"});
    bool isSeveral = !SeveralAt(first).names.empty();
    ReadStatement();
    for (std::size_t i = first; i < at_; ++i) isSeveral = isSeveral || JoinsAssignments(i);
    const auto declares = [](const QarZebTextChange& change) { return change.own.Units().starts_with(u"let "); };
    const bool isLarger = std::any_of(changes.begin() + count, changes.end(), declares) || HasChoice(first, at_);
    if (!isBlock && !needsBraces && !isLarger && !isSeveral) return false;
    changes.insert(changes.begin() + count, {words_[first].position, 0, "{ "});
    return true;
}

bool Reader::ReadBlock(Block block, const BasicEnd& end, const Text& last)
{
    const std::size_t outer = locals_.size();
    bool lacksEnd = block != Block::Braces;
    switch (block) {
    case Block::Braces:
        ReadBraces(last);
        break;
    case Block::Basic:
        for (ReadSeparators(); !IsAtEnd() && SkipEnd(at_, end) == at_ && !IsElse(at_); ReadSeparators())
            ReadStatement();
        if (IsAtEnd()) Fail();
        break;
    case Block::Line:
        ReadLine(':');
        break;
    case Block::Python:
        ReadIndented();
        break;
    case Block::None:
        lacksEnd = ReadSingle(last.GetLengthInChar() > 0);
    }
    EndLocals(outer);
    return lacksEnd;
}

// Writes the brace that such a block lacks, behind its last statement.
void Reader::CloseBlock(const BasicEnd& end, const Text& last)
{
    const Text brace = last.GetLengthInChar() ? last + " }" : "}";
    const std::size_t behind = SkipEnd(at_, end);
    if (behind == at_) return InsertBehind(at_ - 1, " " + brace);
    Write(at_, behind, brace);
    at_ = behind;
}

// Choices

static constexpr Reader::BasicEnd endOfChoice = {u"endif", u"if"};

// "End If" ends each choice or none: one alone in its line has no end. "Else If" may have been two lines.
void Reader::CountEnds()
{
    std::size_t choices = 0, others = 0, ends = 0;
    for (std::size_t i = QarZebWords::First; i < words_.End(); ++i) {
        const bool isIf = IsKeyword(i, {u"if"}) && !IsKeyword(i - 1, {u"end"}),
                   isOther = isIf && IsKeyword(i - 1, {u"else"});
        choices += isIf && !isOther;
        others += isOther;
        ends += SkipEnd(i, endOfChoice) != i;
    }
    hasEnds_ = ends > 0;
    nestsElseIf_ = ends == choices + others;
    areEndsClear_ = ends == 0 || ends == choices || nestsElseIf_;
}

void Reader::ReadCondition(std::size_t keyword)
{
    const std::size_t begin = at_;
    at_ = words_.EndOfValue(begin);
    if (at_ == begin) return Fail();
    if (IsKeyword(keyword, {u"when"})) Write(keyword, begin, "if");
    if (IsKeyword(keyword, {u"unless"})) Write(keyword, at_, "if not(" + words_.WithoutBracket(begin, at_) + ")");
}

// Behind a condition or "else".
Reader::Block Reader::OpenBranch()
{
    const std::size_t word = at_;
    if (words_[word].kind == ':') {
        Write(word, ++at_, " {");
        return Block::Python;
    }
    if (!IsKeyword(word, {u"then"})) return words_[word].kind == LBRACE ? Block::Braces : Block::None;
    ++at_;
    if (words_[at_].kind == LBRACE) {
        Remove(word);
        return Block::Braces;
    }
    Write(word, at_, "{");
    if (!hasLines_ && !areEndsClear_) Fail();
    return (hasLines_ ? words_.BeginsLine(at_) : hasEnds_) ? Block::Basic : Block::Line;
}

// Reads an "else" that belongs to the branch before it, which may lack its brace, and gives whether a branch follows.
bool Reader::ReadElse(std::size_t choice, Block& branch, bool lacksEnd)
{
    const std::size_t word = BehindSeparators(at_);
    const bool isOfOther = (branch == Block::Python && Indentation(word) != Indentation(choice)) ||
                           (branch == Block::Line && words_.BeginsLine(word));
    if (!IsElse(word) || isOfOther) return false;
    while (at_ < word) Remove(at_++); // C has ";" before it
    const bool isBeforeIf = IsKeyword(word + 1, {u"if"}) && !(hasLines_ ? words_.BeginsLine(word + 1) : nestsElseIf_),
               isElse = words_.Is(word, u"else"), hasCondition = !isElse || isBeforeIf;
    at_ = word + 1 + (isElse && hasCondition);
    const Text brace = lacksEnd ? "} " : "";
    if (hasCondition) {
        if (lacksEnd || !isElse) Write(word, at_, brace + "else if");
        ReadCondition(at_ - 1);
    } else if (branch == Block::Basic || branch == Block::Line) { // without a word for the brace
        Write(word, at_, brace + "else {");
        return true;
    } else if (lacksEnd) {
        Write(word, at_, brace + "else");
    }
    branch = OpenBranch();
    return true;
}

// if a > 1: b = 2 elif a > 0: b = 3 else: b = 4, and If a > 1 Then b = 2 Else b = 3 End If
void Reader::ReadChoice()
{
    const std::size_t first = at_++;
    if (words_[at_].kind == '(' && words_.Arguments(at_).size() > 1) { // IF(a > 1; b = 2; b = 3) stays, too
        at_ = words_.EndOfBracket(at_);
        return;
    }
    const std::size_t outer = exits_.size();
    ReadCondition(first);
    Block branch = OpenBranch();
    const bool isBasic = branch == Block::Basic || branch == Block::Line;
    if (isBasic && !(words_.Text(first, first + 1) == "if")) Write(first, first + 1, "if");
    bool lacksEnd = ReadBlock(branch, endOfChoice);
    while (ReadElse(first, branch, lacksEnd)) lacksEnd = ReadBlock(branch, endOfChoice);
    if (lacksEnd) CloseBlock(endOfChoice);
    for (std::size_t i = outer; i < exits_.size(); ++i) exits_[i].behind.push_back(at_);
}

// Cases

static constexpr Reader::BasicEnd endOfCases = {u"endselect", u"select"};

// 1 To 5, Is > 7
Text Reader::ReadCase(const Text& value)
{
    const std::size_t first = at_;
    if (IsKeyword(first, {u"is"})) {
        at_ = words_.EndOfValue(words_.EndOfOperator(first + 1), QarZebBinding::Sum);
        return value + " " + words_.Text(first + 1, at_);
    }
    at_ = words_.EndOfValue(first, QarZebBinding::Sum);
    if (at_ == first) Fail();
    const Text least = words_.Text(first, at_);
    if (!IsKeyword(at_, {u"to"})) return value + " == " + least;
    const std::size_t most = at_ + 1;
    at_ = words_.EndOfValue(most, QarZebBinding::Sum);
    return value + " >= " + least + " and " + value + " <= " + words_.Text(most, at_);
}

// Case 1, 2 and case 1: case 2:
Text Reader::ReadCases(const Text& value)
{
    Text condition;
    for (bool goesOn = true; goesOn && !IsAtEnd();) {
        ++at_; // the word "case", or a comma
        condition += (condition.GetLengthInChar() ? " or " : "") + ReadCase(value);
        goesOn = words_[at_].kind == ',';
        if (goesOn) continue;
        at_ = BehindSeparators(at_);
        goesOn = IsKeyword(at_, {u"case"}) && !IsKeyword(at_ + 1, {u"else"});
    }
    return condition;
}

// switch (a) { case 1: b = 2; break; default: b = 3; } and Select Case a Case 1 b = 2 Case Else b = 3 End Select
void Reader::ReadSwitch()
{
    std::size_t written = at_++; // what comes instead of the words from there on is known later
    const bool isBasic = IsKeyword(at_, {u"case"});
    const std::size_t value = at_ + isBasic;
    at_ = words_.EndOfValue(value);
    const Text compared = words_.WithoutBracket(value, at_);
    if (!isBasic && words_[at_++].kind != LBRACE) return Fail();
    const Loop outer = loop_;
    loop_.canBeLeft = loop_.canBeLeft && isBasic;
    at_ = BehindSeparators(at_);
    for (Text brace; !IsAtEnd(); brace = "} else ") {
        const bool isCase = IsKeyword(at_, {u"case"}), isElse = isCase && IsKeyword(at_ + 1, {u"else"}),
                   isOther = isElse || IsKeyword(at_, {u"default"});
        if (!isCase && !isOther) break;
        if (isOther) at_ = BehindSeparators(at_ + 1 + isElse);
        const Text condition = isOther ? Text() : "if " + ReadCases(compared) + " ";
        Write(written, at_, brace + condition + "{");
        ReadCaseBlock();
        written = at_;
        const bool isLeft = IsKeyword(at_, {u"break"});
        if (isLeft) at_ = BehindSeparators(at_ + 1);
        const std::size_t end = words_[at_].kind == RBRACE ? at_ + 1 : SkipEnd(at_, endOfCases);
        if (end != at_) {
            Write(written, end, "}");
            at_ = end;
            loop_ = outer;
            return;
        }
        if (!isBasic && !isLeft) break; // it goes on with the next case
    }
    Fail();
}

void Reader::ReadCaseBlock()
{
    const std::size_t outer = locals_.size();
    const auto isEnd = [&] {
        return words_[at_].kind == RBRACE || SkipEnd(at_, endOfCases) != at_ ||
               IsKeyword(at_, {u"case", u"default", u"break"});
    };
    for (ReadSeparators(); !IsAtEnd() && !isEnd(); ReadSeparators()) ReadStatement();
    EndLocals(outer);
}
