#include "QarScriptParser.h"

#include "QarScriptError.h"
#include "QarZebSpelling.h"

#include <algorithm>
#include <utility>

namespace
{
using Word = QarScriptWord;

bool IsSubroutine(Word::Kind word) { return word == Word::Sub || word == Word::Function; }

bool EndsBlock(Word::Kind word)
{
    constexpr Word::Kind ends[] = {Word::End,  Word::Else, Word::ElseIf,   Word::Next,   Word::Wend,
                                   Word::Loop, Word::Sub,  Word::Function, Word::TextEnd};
    return std::ranges::find(ends, word) != std::end(ends);
}

bool EndsStatement(Word::Kind word) { return word == Word::Colon || word == Word::LineEnd || EndsBlock(word); }
} // namespace

QarScriptParser::Nesting::Nesting(int& depth) : depth_(depth)
{
    if (++depth_ > QarScriptCode::deepest) QarScriptError::Fail("TooDeep");
}

QarScriptParser::QarScriptParser(const QarUnicodeString& text, QarScriptCode::Text& code)
    : code_(code), writer_(code), words_(QarReadScriptWords(text))
{
}

void QarScriptParser::Read()
{
    try {
        FindSubroutines();
        for (;;) {
            while (Skip(Word::LineEnd) || Skip(Word::Colon)) {
            }
            if (Is(Word::TextEnd)) break;
            if (!SkipOption()) ReadSubroutine();
            if (!Is(Word::LineEnd) && !Is(Word::Colon) && !Is(Word::TextEnd)) Mistake().FailWithout(Word::LineEnd);
        }
        FollowReferences();
    } catch (const QarScriptError::ThrowSmartPtr& error) {
        if (!error->GetErrorLine()) error->SetErrorLine(Current().line);
        throw;
    }
}

bool QarScriptParser::Skip(Word::Kind kind)
{
    if (!Is(kind)) return false;
    ++position_;
    return true;
}

const Word& QarScriptParser::Expect(Word::Kind kind)
{
    if (!Skip(kind)) Mistake().FailWithout(kind);
    return Before();
}

bool QarScriptParser::SkipName(const char* name)
{
    return Is(Word::Name) && Current().name == name && Skip(Word::Name);
}

// Variables needn't be declared, but a text may ask for it.
bool QarScriptParser::SkipOption()
{
    const bool isOption = Current().name == "option" && words_[position_ + 1].name == "explicit";
    if (isOption) position_ += 2;
    code_.isExplicit |= isOption;
    return isOption;
}

// Subroutines can be called before the text comes to them.
void QarScriptParser::FindSubroutines()
{
    for (; !Is(Word::TextEnd); ++position_) {
        const bool isBegin = IsSubroutine(Current().kind) &&
                             (position_ == 0 || (Before().kind != Word::End && Before().kind != Word::Exit));
        if (!isBegin || words_[position_ + 1].kind != Word::Name) continue;
        const QarUnicodeString& name = words_[++position_].name;
        if (!code_.numbers.try_emplace(name, static_cast<int>(code_.numbers.size())).second)
            Mistake().Fail("NameTaken");
    }
    code_.subroutines.resize(code_.numbers.size());
    position_ = 0;
}

void QarScriptParser::ReadSubroutine()
{
    if (!IsSubroutine(Current().kind)) Mistake().FailOutside(!code_.numbers.empty());
    kind_ = Current().kind;
    BeginBlock();
    name_ = &Expect(Word::Name);

    QarScriptCode::Subroutine& subroutine = code_.subroutines[code_.numbers.at(name_->name)];
    writer_.Begin(subroutine);
    writer_.line = subroutine.line = name_->line;
    subroutine.name = name_->text;
    ReadHeading(subroutine);
    ReadStatements();
    if (Is(Word::TextEnd))
        blocks_.pop_back();
    else
        EndBlock();
    WriteReturn();
    subroutine.givesResult = kind_ == Word::Function;
    writer_.End();
}

void QarScriptParser::FollowReferences()
{
    using Subroutine = QarScriptCode::Subroutine;
    bool isNew = false;
    const auto follow = [&](Subroutine& subroutine) {
        const Subroutine* called = nullptr;
        for (const QarScriptInstruction& now : subroutine.instructions) {
            if (now.action == Action::CallSubroutine) called = &code_.subroutines[now.left];
            if (!called || !called->HandsBack(now)) continue;
            subroutine.unset.erase(now.target);
            if (now.target < subroutine.arguments) isNew |= !std::exchange(subroutine.declared[now.target].isSet, true);
        }
    };
    do {
        isNew = false;
        std::ranges::for_each(code_.subroutines, follow);
    } while (isNew); // what is handed on may be set still further inside

    for (Subroutine& subroutine : code_.subroutines) {
        if (subroutine.givesResult) subroutine.givesResult = !subroutine.unset.erase(subroutine.arguments);
        for (auto& [place, unset] : subroutine.unset) unset.meant = FindMeant(subroutine, unset.name);
    }
}

QarUnicodeString QarScriptParser::FindMeant(const QarScriptCode::Subroutine& subroutine,
                                            const QarUnicodeString& name) const
{
    QarZebSpelling spelling(name);
    for (const auto& [other, place] : subroutine.variables)
        if (!subroutine.unset.contains(place)) spelling.Compare(other);
    const QarUnicodeString meant = spelling.Found();
    return meant.GetLengthInChar() ? std::ranges::find(words_, meant, &Word::name)->text : meant;
}

// The arguments are the first variables; the result of a function follows.
void QarScriptParser::ReadHeading(QarScriptCode::Subroutine& subroutine)
{
    if (Skip(Word::Open) && !Skip(Word::Close)) {
        do {
            using Argument = QarScriptCode::Subroutine::Argument;
            const auto passing = Skip(Word::ByVal)   ? Argument::ByVal
                                 : Skip(Word::ByRef) ? Argument::ByRef
                                                     : Argument::Plain;
            subroutine.declared.push_back({Current().text, passing});
            if (writer_.IsVariable(Current().name)) Mistake().Fail("NameTaken");
            subroutine.declared.back().isObject = ReadDeclaration();
        } while (Skip(Word::Comma));
        Expect(Word::Close);
    }
    subroutine.arguments = static_cast<int>(subroutine.variables.size());
    if (kind_ == Word::Function) {
        if (writer_.IsVariable(name_->name)) QarScriptError::Fail("NameTaken", {name_->text});
        writer_.ReadVariable(*name_);
        ReadType();
    }
}

bool QarScriptParser::ReadDeclaration()
{
    const Word& name = Expect(Word::Name);
    if (Is(Word::Open)) QarScriptError::Fail("NoArrays", {name.text});
    writer_.Variable(name.name);
    return ReadType();
}

bool QarScriptParser::ReadType() { return Skip(Word::As) && Expect(Word::Name).name == "object"; }

void QarScriptParser::WriteReturn()
{
    const int result = kind_ == Word::Function ? writer_.ReadVariable(*name_) : writer_.Constant(any());
    writer_.Write(Action::Return, 0, result);
}

// Up to a word that ends the block. What follows `Then` in one line also ends with the line, and needs no separator
// before `Else` and `End If`.
void QarScriptParser::ReadStatements(bool isInOneLine)
{
    for (;;) {
        while (Skip(Word::Colon) || (!isInOneLine && Skip(Word::LineEnd))) {
        }
        const Word::Kind before = Before().kind;
        const bool isBegin =
            before == Word::Colon || before == Word::LineEnd || before == Word::Then || before == Word::Else;
        if (EndsBlock(Current().kind) || Is(Word::LineEnd)) {
            if (!isBegin && !isInOneLine && !Is(Word::TextEnd)) Mistake().FailWithout(Word::LineEnd);
            return;
        }
        if (!isBegin) Mistake().FailWithout(Word::LineEnd);
        ReadStatement();
    }
}

void QarScriptParser::ReadStatement()
{
    writer_.line = Current().line;
    const int place = writer_.NextPlace();
    switch (Current().kind) {
    case Word::Name:
        if (!SkipOption()) ReadAssignmentOrCall();
        break;
    case Word::Let:
        ++position_;
        ReadAssignment(false);
        break;
    case Word::Set:
        ++position_;
        ReadAssignment(true);
        break;
    case Word::Call:
        ++position_;
        ReadCallInParentheses();
        break;
    case Word::Dim:
        ++position_;
        do ReadDeclaration();
        while (Skip(Word::Comma));
        break;
    case Word::If:
        ReadIf();
        break;
    case Word::While:
        ReadWhile();
        break;
    case Word::Do:
        ReadDo();
        break;
    case Word::For:
        ReadFor();
        break;
    case Word::Exit:
        ReadExit();
        break;
    default:
        Mistake().Fail("NoStatement");
    }
    writer_.GiveBack(place);
}

void QarScriptParser::ReadExit()
{
    Expect(Word::Exit);
    if (Skip(kind_)) return WriteReturn();
    if (Is(Word::While)) QarScriptError::Fail("NoSuchWord", {"Exit While"});
    if (!Is(Word::For) && !Is(Word::Do)) Mistake().FailWithout(kind_);
    const auto loop = std::find_if(loops_.rbegin(), loops_.rend(), [&](const Loop& loop) { return Is(loop.kind); });
    if (loop == loops_.rend()) QarScriptError::Fail("NoBegin", {"Exit " + Current().text, Current().text});
    ++position_;
    loop->exits.push_back(writer_.Write(Action::Jump));
}

void QarScriptParser::ReadIf()
{
    BeginBlock();
    int otherwise = ReadCondition(Action::JumpUnless);
    Expect(Word::Then);
    const bool isInOneLine = !Is(Word::LineEnd) && !Is(Word::TextEnd);
    ReadStatements(isInOneLine);

    std::vector<int> ends;
    while (Is(Word::ElseIf)) {
        ends.push_back(writer_.Write(Action::Jump));
        writer_.JumpHere(otherwise);
        writer_.line = Expect(Word::ElseIf).line;
        otherwise = ReadCondition(Action::JumpUnless);
        Expect(Word::Then);
        ReadStatements(isInOneLine);
    }
    if (Skip(Word::Else)) {
        ends.push_back(writer_.Write(Action::Jump));
        writer_.JumpHere(otherwise);
        ReadStatements(isInOneLine);
    } else
        writer_.JumpHere(otherwise);
    writer_.JumpHere(ends);

    if (isInOneLine && !IsEndOfBlock())
        blocks_.pop_back();
    else
        EndBlock();
}

// Reads a condition, and writes the jump that depends on it. Gives the jump's number, since its target comes later.
int QarScriptParser::ReadCondition(Action jump)
{
    const int place = writer_.NextPlace();
    const Operand condition = ReadExpression();
    writer_.GiveBack(place);
    return writer_.Write(jump, 0, condition.place);
}

// Blocks

void QarScriptParser::BeginBlock()
{
    const std::size_t inside = blocks_.size(); // the subroutine doesn't count
    if (inside > QarScriptCode::deepest) QarScriptError::Fail("TooDeep");
    blocks_.push_back(position_++);
}

bool QarScriptParser::IsEndOfBlock() const
{
    switch (const Word::Kind kind = words_[blocks_.back()].kind) {
    case Word::For:
        return Is(Word::Next);
    case Word::Do:
        return Is(Word::Loop);
    case Word::While:
        return Is(Word::Wend);
    default:
        return Is(Word::End) && words_[position_ + 1].kind == kind;
    }
}

void QarScriptParser::EndBlock()
{
    if (!IsEndOfBlock()) Mistake().FailWithoutEnd(blocks_);
    position_ += Is(Word::End) ? 2 : 1;
    blocks_.pop_back();
}

void QarScriptParser::BeginLoop()
{
    loops_.push_back({Current().kind, {}});
    BeginBlock();
}

void QarScriptParser::ReadBody()
{
    ReadStatements();
    EndBlock();
}

void QarScriptParser::EndLoop()
{
    writer_.JumpHere(loops_.back().exits);
    loops_.pop_back();
}

void QarScriptParser::ReadWhile()
{
    BeginLoop();
    const int next = writer_.Here();
    const int exit = ReadCondition(Action::JumpUnless);
    ReadBody();
    writer_.Write(Action::Jump, next);
    writer_.JumpHere(exit);
    EndLoop();
}

void QarScriptParser::ReadDo()
{
    BeginLoop();
    const int next = writer_.Here();
    if (Skip(Word::While))
        loops_.back().exits.push_back(ReadCondition(Action::JumpUnless));
    else if (Skip(Word::Until))
        loops_.back().exits.push_back(ReadCondition(Action::JumpIf));
    ReadBody();
    writer_.line = Before().line;
    const int back = Skip(Word::While)   ? ReadCondition(Action::JumpIf)
                     : Skip(Word::Until) ? ReadCondition(Action::JumpUnless)
                                         : writer_.Write(Action::Jump);
    writer_.At(back).target = next;
    EndLoop();
}

void QarScriptParser::ReadFor()
{
    BeginLoop();
    if (Skip(Word::Each)) return ReadForEach();

    const int line = writer_.line;
    const Word& name = Expect(Word::Name);
    if (Is(Word::In)) QarScriptError::Fail("ForeignWord", {"For " + name.text, "For Each " + name.text});
    const int variable = writer_.Variable(name.name);
    const int state = writer_.NextPlace();
    Expect(Word::Equal);
    ReadArgument();
    Expect(Word::To);
    ReadArgument();
    if (SkipName("step"))
        ReadArgument();
    else
        writer_.Write(Action::Copy, writer_.TakePlace(), writer_.Constant(1));

    const int first = writer_.Write(Action::BeginCount, variable, state);
    const int body = writer_.Here();
    ReadBody();
    writer_.line = line;
    writer_.Write(Action::Count, variable, state, body);
    writer_.At(first).right = writer_.Here();
    EndLoop();
}

void QarScriptParser::ReadForEach()
{
    const int line = writer_.line;
    const int variable = writer_.Variable(Expect(Word::Name).name);
    const int state = writer_.NextPlace();
    Expect(Word::In);
    const Operand collection = ReadExpression();
    PlaceObject(collection, state, Action::NeedObject);
    writer_.Write(Action::BeginItems, 0, state);
    const int next = writer_.Write(Action::NextItem, variable, state);
    ReadBody();
    writer_.line = line;
    writer_.Write(Action::Jump, next);
    writer_.At(next).right = writer_.Here();
    EndLoop();
}

void QarScriptParser::ReadAssignmentOrCall()
{
    const std::size_t first = position_;
    const Access access = ReadAccess();
    if (Is(Word::Equal))
        ReadAssignment(access, first);
    else
        ReadCall(access, first);
}

void QarScriptParser::ReadAssignment(bool isOfObject)
{
    const std::size_t first = position_;
    ReadAssignment(ReadAccess(), first, isOfObject);
}

void QarScriptParser::ReadAssignment(const Access& target, std::size_t first, bool isOfObject)
{
    const std::size_t equal = position_;
    if (!target.isMember && target.hasArguments) Mistake().Fail("Syntax");
    Expect(Word::Equal);
    if (!target.isMember) {
        const int variable = writer_.Variable(target.word->name);
        const Operand value = IsGrowingText(*target.word) ? ReadGrowingText(variable) : ReadExpression();
        if (isOfObject)
            writer_.Write(Action::AssignObject, variable, value.place, writer_.Name(value.word->text));
        else
            writer_.Write(Action::Assign, variable, value.place, writer_.Name(target.word->text));
        return;
    }
    const int place = writer_.NextPlace();
    const Operand value = ReadExpression();
    if (isOfObject) {
        PlaceObject(value, place, Action::AssignObject);
    } else {
        writer_.Write(Action::ValueOf, place, value.place, writer_.Name(Mistake().Written(first, equal)));
        writer_.LeaveResult(place);
    }
    writer_.Write(Action::PutMember, target.place, writer_.Name(target.word->text), target.count + 1);
}

// `text = text & …` without the variable in the rest: there is no need for a copy, which would take ever longer in a
// loop.
bool QarScriptParser::IsGrowingText(const Word& variable) const
{
    if (Current().name != variable.name || words_[position_ + 1].kind != Word::Join) return false;
    for (std::size_t i = position_ + 1; !EndsStatement(words_[i].kind); ++i)
        if (words_[i].name == variable.name) return false;
    return true;
}

QarScriptParser::Operand QarScriptParser::ReadGrowingText(int variable)
{
    const int place = writer_.TakePlace();
    writer_.Write(Action::TakeText, place, variable);
    return ReadOperators({place, &Expect(Word::Name)}, 0, place);
}

// The arguments may stand without parentheses.
void QarScriptParser::ReadCall(Access function, std::size_t first)
{
    if (!function.hasArguments && !EndsStatement(Current().kind))
        ReadArguments(function);
    else if (function.count == 1 && !EndsStatement(Current().kind)) {
        // What looked like all arguments was the beginning of the first: `MsgBox (a + b) / 2`.
        function.variables.clear();
        const int place = function.place + 1;
        Place(ReadOperators({place, function.word}, 0, place), place);
        if (Skip(Word::Comma)) ReadArguments(function);
    } else
        function.isInBrackets = function.count == 1;
    WriteUnitCheck(function, first);
    Call(function);
}

// After `Call`, arguments need parentheses.
void QarScriptParser::ReadCallInParentheses()
{
    const std::size_t first = position_;
    const Access function = ReadAccess();
    if (!function.hasArguments && !EndsStatement(Current().kind)) Mistake().Fail("ParenthesesMissing");
    WriteUnitCheck(function, first);
    Call(function);
}

// `Valuate` reads numbers as users type them, but the value of a parameter is in the storage unit. Both `a` and
// `a.Value` may be given, so that the check stands before the latter is read.
void QarScriptParser::WriteUnitCheck(const Access& function, std::size_t first)
{
    if (!function.isMember || function.word->name != "valuate" || function.count != 1) return;
    const std::size_t member = function.word - words_.data();
    const QarUnicodeString meant =
        Mistake().Written(first, member) + "Value = " + Mistake().Written(member + 1, position_);
    const int check = writer_.Write(Action::WarnOfUnit, -1, function.place + 1, writer_.Name(meant));
    QarScriptInstruction &last = writer_.At(check - 1), &written = writer_.At(check);
    const Word* end = &Before();
    while (end->kind == Word::Close) --end;
    if (last.action == Action::GetMember && end->name == "value") std::swap(last, written);
}
