#include "QarScriptError.h"
#include "QarScriptParser.h"
#include "QarScriptValues.h"

#include <algorithm>
#include <ranges>

// Declarations, and the names that a text has: both count before the statements are read.
namespace
{
using Word = QarScriptWord;

bool IsSubroutine(Word::Kind word) { return word == Word::Sub || word == Word::Function; }
bool EndsLine(Word::Kind word) { return word == Word::LineEnd || word == Word::Colon || word == Word::TextEnd; }

// Before a declaration, they change nothing.
bool IsAccess(const Word& word)
{
    constexpr std::u16string_view words[] = {u"public", u"private", u"global"};
    return word.kind == Word::Name && std::ranges::count(words, word.name.Units());
}

QarScriptType TypeNamed(const QarUnicodeString& name)
{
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
    const bool isEnd = position_ > 0 && (Before().kind == Word::End || Before().kind == Word::Exit);
    return IsSubroutine(Current().kind) && !isEnd && Next().kind == Word::Name;
}

bool QarScriptParser::IsBeginOfStatement(std::size_t position) const
{
    const Word::Kind before = position > 0 ? words_[position - 1].kind : Word::LineEnd;
    return EndsLine(before) || before == Word::Then || before == Word::Else;
}

// Where the end is missing, as in damaged texts, the next subroutine begins.
bool QarScriptParser::EndsSubroutine(std::size_t position) const
{
    const Word::Kind word = words_[position].kind;
    return word == Word::TextEnd || (word == Word::End && IsSubroutine(words_[position + 1].kind)) ||
           (IsSubroutine(word) && words_[position - 1].kind != Word::Exit);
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
        } else if (Is(Word::End) && IsSubroutine(Next().kind)) {
            isInside = false;
        } else if (!isInside && IsBeginOfStatement(position_))
            FindShared();
    }
    position_ = 0;
    for (SetNames& subroutine : setNames_) {
        FindNamesThatAreSet(subroutine);
        FindHandedNames(subroutine);
    }
    FollowHandedNames();
}

void QarScriptParser::FindSubroutine()
{
    ++position_;
    if (!code_.numbers.try_emplace(Current().name, static_cast<int>(code_.numbers.size())).second)
        Mistake().Fail("NameTaken");
    const std::size_t name = position_++;
    setNames_.push_back({name, FindArguments(name)});
    if (Is(Word::Open)) position_ = FindClose(position_) + 1;
    code_.subroutines.emplace_back().type = ReadType();
    position_ = name;
}

// The parenthesis that belongs to the one there, or the end of the line.
std::size_t QarScriptParser::FindClose(std::size_t position) const
{
    int open = 0;
    for (; !EndsLine(words_[position].kind); ++position) {
        open += (words_[position].kind == Word::Open) - (words_[position].kind == Word::Close);
        if (!open) return position;
    }
    return position - 1;
}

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
        open += Is(Word::Open) - Is(Word::Close);
        isNext = Is(Word::Comma) && !open;
    }
    --position_; // the loop around goes on behind it
}

void QarScriptParser::FindNamesThatAreSet(SetNames& subroutine) const
{
    const auto addDeclared = [&](std::size_t position) {
        int open = 0;
        for (bool isNext = true; !EndsLine(words_[position].kind); ++position) {
            const Word& word = words_[position];
            if (isNext && word.kind == Word::Name) subroutine.names.insert(word.name);
            open += (word.kind == Word::Open) - (word.kind == Word::Close);
            isNext = (word.kind == Word::Comma && !open) || word.name == "preserve";
        }
    };
    for (std::size_t i = subroutine.heading; !EndsSubroutine(i); ++i) {
        if (!IsBeginOfStatement(i)) continue;
        const Word &word = words_[i], &next = words_[i + 1];
        const bool isConstant = word.name == "const" && next.kind == Word::Name;
        if (word.kind == Word::Dim || word.kind == Word::ReDim || isConstant)
            addDeclared(i + 1);
        else if (word.kind == Word::Let || word.kind == Word::Set || word.kind == Word::For)
            subroutine.names.insert(words_[i + (next.kind == Word::Each ? 2 : 1)].name);
        else if (word.kind == Word::Name && next.kind == Word::Equal)
            subroutine.names.insert(word.name);
    }
}

// Those that are whole arguments of subroutines. A constant such as `Pi` is handed over for its value.
void QarScriptParser::FindHandedNames(SetNames& subroutine) const
{
    struct Call {
        int subroutine; // -1 for anything else with brackets
        int argument = 0;
    };
    const auto callOf = [&](const Word& word) {
        const auto found = code_.numbers.find(word.name);
        return Call{found == code_.numbers.end() ? -1 : found->second};
    };
    std::vector<Call> calls; // around the word
    for (std::size_t i = subroutine.heading + 1; !EndsSubroutine(i); ++i) {
        const Word &word = words_[i], &before = words_[i - 1], &next = words_[i + 1];
        if (calls.empty() || IsBeginOfStatement(i) || before.kind == Word::Call) calls = {callOf(word)};
        const bool begins = before.kind == Word::Comma || before.kind == Word::Open || before.kind == Word::Name;
        const bool ends = next.kind == Word::Comma || next.kind == Word::Close || EndsStatement(i + 1);
        if (word.kind == Word::Name && begins && ends && calls.back().subroutine >= 0 &&
            !QarFindScriptConstant(word.name))
            subroutine.handed.push_back({word.name, calls.back().subroutine, calls.back().argument});
        if (word.kind == Word::Open) calls.push_back(callOf(before));
        if (word.kind == Word::Close) calls.pop_back();
        if (word.kind == Word::Comma && !calls.empty()) ++calls.back().argument;
    }
}

// The names of the arguments, empty for those that give nothing back.
std::vector<QarUnicodeString> QarScriptParser::FindArguments(std::size_t heading) const
{
    std::vector<QarUnicodeString> names;
    for (std::size_t i = heading + 1; !EndsLine(words_[i].kind); ++i) {
        if (words_[i].kind != Word::Open && words_[i].kind != Word::Comma) continue;
        i += words_[i + 1].kind == Word::ByRef;
        const bool isHandedBack = words_[i + 1].kind == Word::Name;
        names.push_back(isHandedBack ? words_[i + 1].name : QarUnicodeString());
        i += isHandedBack && words_[i + 2].kind == Word::Open; // an array
    }
    return names;
}

// A subroutine sets what it hands to others that set their argument, perhaps still further inside.
void QarScriptParser::FollowHandedNames()
{
    bool isNew = false;
    const auto follow = [&](SetNames& subroutine) {
        for (const auto& [name, called, argument] : subroutine.handed) {
            const SetNames& other = setNames_[called];
            const bool isSet =
                argument < static_cast<int>(other.arguments.size()) && other.names.contains(other.arguments[argument]);
            if (isSet) isNew |= subroutine.names.insert(name).second;
        }
    };
    do {
        isNew = false;
        std::ranges::for_each(setNames_, follow);
        std::ranges::for_each(setNames_ | std::views::reverse, follow);
    } while (isNew);
}

void QarScriptParser::FindLabels()
{
    labels_.clear();
    jumps_.clear();
    for (std::size_t i = position_; !EndsSubroutine(i); ++i) {
        if (words_[i + 1].kind != Word::Name || (words_[i].name != "goto" && words_[i].name != "resume")) continue;
        if (words_[i].name == "goto" && words_[i - 1].name == "error")
            labels_[words_[i + 1].name];
        else
            jumps_[words_[i + 1].name] = i;
    }
}

void QarScriptParser::SkipAccess()
{
    const bool isDeclaration = IsAccess(Current()) && (Next().kind == Word::Name || IsSubroutine(Next().kind));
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
        constants_.insert(name.name);
    } while (Skip(Word::Comma));
}

void QarScriptParser::ReadNewPositions()
{
    Expect(Word::ReDim);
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
            const int first = writer_.TakePlace();
            writer_.Write(Action::Copy, first, writer_.Constant(firstPosition_));
            ReadArgument();
            if (Skip(Word::To)) {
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
    if (!Skip(Word::Open)) return TypeNamed(name->name);
    Expect(Word::Close);
    return Type::Any;
}

int QarScriptParser::Declare(const Word& name, Type type)
{
    if (subroutine_ != &code_.outside) return writer_.Declare(name, type);
    const int place = shared_.at(name.name).place;
    code_.shared[place - QarScriptCode::Text::firstShared].type = type;
    return place;
}
