/*
 * Collects what a script's text declares in a first pass over its words, and reads the same
 * declarations again when their statements are translated. FindDeclarations() enters subroutines
 * and shared variables into code_, headings_ and shared_, then puts position_ back to the
 * beginning. The Read functions later take the words in order and write the actions; outside
 * subroutines, Declare() relies on the places that the first pass gave. Places taken for the
 * bounds of arrays go back to writer_ once the action that uses them is written.
 */
#include "QarScriptError.h"
#include "QarScriptParser.h"
#include "QarScriptValues.h"

#include <algorithm>

// Declarations, and the names that a text has: both count before the statements are read.
namespace
{
using Word = QarScriptWord;

bool EndsLine(Word::Kind word) { return word == Word::LineEnd || word == Word::Colon || word == Word::TextEnd; }

// Before a declaration, they change nothing.
bool IsAccess(const Word& word)
{
    constexpr std::u16string_view words[] = {u"public", u"private", u"global"};
    return word.kind == Word::Name && std::ranges::count(words, word.name.Units());
}

QarScriptType TypeNamed(const QarUnicodeString& name)
{
    // The names are compared as they are, so a word has to come in lower case. A name that isn't
    // in the table gives Any.
    constexpr std::pair<std::u16string_view, QarScriptType> types[] = {
        {u"integer", QarScriptType::Integer}, {u"long", QarScriptType::Integer}, {u"double", QarScriptType::Real},
        {u"single", QarScriptType::Real},     {u"string", QarScriptType::Text},  {u"boolean", QarScriptType::Truth},
        {u"object", QarScriptType::Object},
    };
    const auto* found = std::ranges::find(types, name.Units(), &std::pair<std::u16string_view, QarScriptType>::first);
    return found == std::end(types) ? QarScriptType::Any : found->second;
}
} // namespace

bool QarScriptParser::IsBeginOfSubroutine() const
{
    // `End Sub` and `Exit Function` hold the same words without beginning anything.
    const bool isEnd = position_ > 0 && (Before().kind == Word::End || Before().kind == Word::Exit);
    return QarIsScriptSubroutine(Current().kind) && !isEnd && Next().kind == Word::Name;
}

// Subroutines, and what they share, can be used before the text comes to them.
void QarScriptParser::FindDeclarations()
{
    bool isInside = false;
    for (; !Is(Word::TextEnd); ++position_) {
        handlesErrors_ |= IsName("on") && Next().name == "error";
        const bool isBase = IsName("option") && Next().name == "base" && words_[position_ + 2].kind == Word::Constant;
        if (isBase) firstPosition_ = QarScriptToInteger(words_[position_ + 2].value);
        if (IsBeginOfSubroutine()) {
            isInside = true;
            FindSubroutine();
        } else if (Is(Word::End) && QarIsScriptSubroutine(Next().kind)) {
            isInside = false;
        } else if (!isInside && QarBeginsScriptStatement(words_, position_))
            FindShared();
    }
    position_ = 0;
    // This needs the headings and numbers of all subroutines, so it has to wait for the end of the
    // loop.
    setNames_ = QarScriptSetNames(words_, headings_, code_.numbers).Find();
}

void QarScriptParser::FindSubroutine()
{
    ++position_;
    // The number is the count of the names before it, so the first subroutine gets 0. It is also
    // the index in code_.subroutines, which must grow in step with code_.numbers.
    if (!code_.numbers.try_emplace(Current().name, static_cast<int>(code_.numbers.size())).second)
        Mistake().Fail("NameTaken");
    const std::size_t name = position_++;
    headings_.push_back(name);
    // The type of a function stands behind its parameters: `Function F(a, b) As Long`. Without a
    // closing parenthesis, this stops at the end of the line and the type is Any.
    if (Is(Word::Open)) position_ = FindClose(position_) + 1;
    code_.subroutines.emplace_back().type = ReadType();
    position_ = name;
}

// The parenthesis that belongs to the one there, or the end of the line.
std::size_t QarScriptParser::FindClose(std::size_t position) const
{
    int open = 0;
    for (; !EndsLine(words_[position].kind); ++position) {
        // In `(a(), b)` the count goes 1, 2, 1, 0, and the last parenthesis is the result. The
        // word at the beginning has to be an opening one, or the count is 0 at once.
        open += (words_[position].kind == Word::Open) - (words_[position].kind == Word::Close);
        if (!open) return position;
    }
    return position - 1;
}

// In `Public Sub Main`, the access word is skipped but no name follows, so position_ goes back and
// the loop in FindDeclarations() finds the subroutine at the next word.
void QarScriptParser::FindShared()
{
    const std::size_t first = position_;
    SkipAccess();
    const bool isConstant = IsName("const") && Next().kind == Word::Name && Skip(Word::Name);
    const bool isDeclaration = isConstant || Skip(Word::Dim) || (position_ > first && Is(Word::Name));
    if (!isDeclaration) {
        position_ = first;
        return;
    }
    outside_.push_back(first);
    int open = 0;
    for (bool isNext = true; !EndsLine(Current().kind); ++position_) {
        if (isNext && Is(Word::Name)) {
            const int place = QarScriptCode::Text::firstShared + static_cast<int>(code_.shared.size());
            if (!shared_.try_emplace(Current().name, Shared{place, isConstant, position_}).second)
                Mistake().Fail("NameTaken");
            code_.shared.push_back({Current().name, Type::Any});
        }
        // A comma inside parentheses separates positions: in `Dim a(1, 2), b` the first comma is
        // met with open at 1, the second with 0, so b is taken as the next name.
        open += Is(Word::Open) - Is(Word::Close);
        isNext = Is(Word::Comma) && !open;
    }
    --position_; // the loop around goes on behind it
}

void QarScriptParser::FindLabels()
{
    labels_.clear();
    jumps_.clear();
    for (std::size_t i = position_; !QarEndsScriptSubroutine(words_, i); ++i) {
        // `On Error GoTo 0` has no name behind it and is passed over.
        if (words_[i + 1].kind != Word::Name || (words_[i].name != "goto" && words_[i].name != "resume")) continue;
        if (words_[i].name == "goto" && words_[i - 1].name == "error")
            labels_[words_[i + 1].name];
        else
            jumps_[words_[i + 1].name] = i;
    }
}

// A script may have a variable with such a name: in `public = 1`, neither a name nor a subroutine
// follows, so nothing is skipped.
void QarScriptParser::SkipAccess()
{
    const bool isDeclaration = IsAccess(Current()) && (Next().kind == Word::Name || QarIsScriptSubroutine(Next().kind));
    if (isDeclaration) ++position_;
}

bool QarScriptParser::SkipOption()
{
    if (!IsName("option")) return false;
    const bool isExplicit = Next().name == "explicit", isBase = Next().name == "base";
    if (!isExplicit && !isBase) return false;
    position_ += 2;
    code_.isExplicit |= isExplicit;
    if (isBase) Expect(Word::Constant);
    return true;
}

void QarScriptParser::ReadDeclaration()
{
    SkipAccess();
    if (SkipName("const")) return ReadConstants();
    Skip(Word::Dim);
    ReadVariables();
}

void QarScriptParser::ReadVariables()
{
    do {
        const Word& name = Expect(Word::Name);
        const bool isArray = Is(Word::Open);
        // `Dim a()` is an array with 0 dimensions, so isArray and not the count decides whether
        // DeclareArray is written.
        const int positions = writer_.NextPlace(), dimensions = isArray ? ReadPositions() : 0;
        const Type type = ReadType();
        const int variable = Declare(name, type);
        if (isArray) writer_.At(writer_.Write(Action::DeclareArray, variable, positions, dimensions)).leftType = type;
        writer_.GiveBack(positions);
    } while (Skip(Word::Comma));
}

void QarScriptParser::ReadConstants()
{
    do {
        const Word& name = Expect(Word::Name);
        const Type type = ReadType();
        Expect(Word::Equal);
        const int place = writer_.NextPlace();
        const Operand value = ReadExpression();
        writer_.GiveBack(place);
        writer_.Write(Action::ValueOf, Declare(name, type), value.place, writer_.Name(name.text));
        // From here on, Target() refuses to give the name another value.
        constants_.insert(name.name);
    } while (Skip(Word::Comma));
}

void QarScriptParser::ReadNewPositions()
{
    Expect(Word::ReDim);
    // `ReDim preserve(3)` changes an array of that name: the word means keeping only if another
    // name follows.
    const bool keeps = Next().kind == Word::Name && SkipName("preserve");
    do {
        const Word& name = Expect(Word::Name);
        const int positions = writer_.NextPlace(), dimensions = ReadPositions();
        const Type type = ReadType();
        const int variable = Target(name);
        if (!code_.IsShared(variable)) Declare(name, type);
        writer_.At(writer_.Write(keeps ? Action::ResizeKeeping : Action::Resize, variable, positions, dimensions))
            .leftType = type;
        writer_.GiveBack(positions);
    } while (Skip(Word::Comma));
}

void QarScriptParser::ReadErase()
{
    ++position_;
    do {
        const Word& name = Expect(Word::Name);
        if (Skip(Word::Open)) Expect(Word::Close);
        writer_.Write(Action::Erase, Target(name), 0, writer_.Name(name.text));
    } while (Skip(Word::Comma));
}

int QarScriptParser::ReadPositions()
{
    Expect(Word::Open);
    int dimensions = 0;
    if (!Is(Word::Close)) do {
            // Each dimension takes two places, its first position and its last. With `Option Base
            // 1`, `(5, 2 To 4)` leaves 1, 5, 2, 4 and gives 2 dimensions.
            const int first = writer_.TakePlace();
            writer_.Write(Action::Copy, first, writer_.Constant(firstPosition_));
            ReadArgument();
            if (Skip(Word::To)) {
                // What was read as the last position was the first, so it moves down and its place
                // is free for the other.
                writer_.Write(Action::Copy, first, first + 1);
                writer_.GiveBack(first + 1);
                ReadArgument();
            }
            ++dimensions;
        } while (Skip(Word::Comma));
    Expect(Word::Close);
    return dimensions;
}

// Other libraries' types stand behind a point. `As Double()` is an array.
QarScriptParser::Type QarScriptParser::ReadType()
{
    if (!Skip(Word::As)) return Type::Any;
    const Word* name = &Expect(Word::Name);
    while (Skip(Word::Dot)) name = &Expect(Word::Name);
    if (Is(Word::Times)) // String * 10
        QarScriptError::Fail("ForeignWord", {name->text + " * " + Next().text, name->text});
    if (!Skip(Word::Open)) return TypeNamed(name->name);
    Expect(Word::Close);
    return Type::Any;
}

// Outside subroutines, the name has its place since FindShared(), and just the type is added.
int QarScriptParser::Declare(const Word& name, Type type)
{
    if (subroutine_ != &code_.outside) return writer_.Declare(name, type);
    const int place = shared_.at(name.name).place;
    code_.shared[place - QarScriptCode::Text::firstShared].type = type;
    return place;
}
