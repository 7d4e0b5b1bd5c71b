/*
 * Turns the words of a script into instructions while it reads them. Declarations outside of
 * subroutines are read first, then the text is gone through again from its beginning, and each
 * subroutine is written as its statements are met. position_ marks the current word and moves on
 * with what is read; writer_ hands out places for values in between. Jumps to labels are written
 * without a target and settled at the end of their subroutine. Names that are never set are
 * examined last, once all subroutines are known.
 */
#include "QarScriptParser.h"

#include "QarScriptError.h"
#include "QarUserStop.h"
#include "QarZebSpelling.h"

#include <algorithm>
#include <ranges>
#include <utility>

using Word = QarScriptWord;
using Failure = QarScriptCode::Subroutine::Failure;

// Refers to the counter of its owner, so that nested levels share one count and fail together
// beyond the limit.
QarScriptParser::Nesting::Nesting(int& depth) : depth_(depth)
{
    if (++depth_ > QarScriptCode::deepest) QarScriptError::Fail("TooDeep");
}

// The text is split into words here, so an error from that doesn't pass through Read, which would
// add a line to it.
QarScriptParser::QarScriptParser(const QarUnicodeString& text, QarScriptCode::Text& code)
    : code_(code), writer_(code), words_(QarReadScriptWords(text))
{
}

void QarScriptParser::Read()
{
    try {
        FindDeclarations();
        ReadDeclarationsOutside();
        // ReadDeclarationsOutside has gone back to the first word, so this passes over the whole
        // text once more.
        for (SkipEndsOfStatements(); !Is(Word::TextEnd); SkipEndsOfStatements()) {
            ReadOutside();
            // Another subroutine may begin right behind the last one, without a separator.
            if (!EndsStatement() || QarIsScriptSubroutine(Current().kind)) Mistake().FailWithout(Word::LineEnd);
        }
        FindUnset();
    } catch (const QarScriptError::ThrowSmartPtr& error) {
        // Errors that know their line keep it, such as that of a missing label, which belongs to
        // the jump. The others get the line of the word where reading stopped.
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

void QarScriptParser::SkipEndsOfStatements()
{
    while (Skip(Word::Colon) || Skip(Word::LineEnd)) {
    }
}

// Subroutines

void QarScriptParser::ReadDeclarationsOutside()
{
    subroutine_ = &code_.outside;
    writer_.Begin(code_.outside);
    // Jumps from one noted declaration to the next, whatever stands between them, and writes all
    // of them into code_.outside as if they were one subroutine.
    for (const std::size_t declaration : outside_) {
        position_ = declaration;
        writer_.line = Current().line;
        ReadDeclaration();
        if (!EndsStatement()) Mistake().FailWithout(Word::LineEnd);
    }
    // This code also needs an end of its own, and returns an empty value.
    writer_.Write(Action::Return, 0, writer_.Constant(any()));
    writer_.End();
    constants_.clear();
    position_ = 0;
}

void QarScriptParser::ReadOutside()
{
    // The search needs outside_ in ascending order. These declarations were read in the first pass
    // and are only skipped now, like the `Attribute VB_` lines of exported Visual Basic modules.
    const bool isKnown = std::ranges::binary_search(outside_, position_);
    if (isKnown || (IsName("attribute") && Next().name.Units().starts_with(u"vb_"))) {
        while (!Is(Word::LineEnd) && !Is(Word::Colon) && !Is(Word::TextEnd)) ++position_;
        return;
    }
    if (SkipOption()) return;
    SkipAccess();
    if (!QarIsScriptSubroutine(Current().kind)) Mistake().FailOutside(!code_.numbers.empty());
    ReadSubroutine();
}

void QarScriptParser::ReadSubroutine()
{
    // Kept while the subroutine is read: the heading, `Exit` and the return depend on whether it
    // is a function.
    kind_ = Current().kind;
    BeginBlock();
    name_ = &Expect(Word::Name);
    // Looks ahead, since ReadNamedStatement has to know the labels before it can tell one from a
    // call.
    FindLabels();
    constants_.clear();
    searches_.clear();

    const int number = code_.numbers.at(name_->name);
    // Takes only the names out of the entry. ReadFormalArgument still needs isHandedBack from the
    // same one.
    set_ = std::move(setNames_[number].names);
    if (handlesErrors_) set_.erase("err"); // `Err = 0` forgets the last error there
    subroutine_ = &code_.subroutines[number];
    writer_.Begin(*subroutine_);
    // Set before the heading, so that the instructions for the arguments have a line, too.
    writer_.line = subroutine_->line = name_->line;
    subroutine_->name = name_->text;
    ReadHeading(*subroutine_);
    ReadStatements();
    // The last subroutine of a text may lack its end. Its block is then just dropped.
    if (Is(Word::TextEnd))
        blocks_.pop_back();
    else
        EndBlock();
    // For a run that gets to the end without `Exit`. Labels are settled only now, as a jump may go
    // forward to one that comes later.
    WriteReturn();
    SettleLabels();
    subroutine_->givesResult = kind_ == Word::Function;
    writer_.End();
}

void QarScriptParser::FindUnset()
{
    for (QarScriptCode::Subroutine& subroutine : code_.subroutines) {
        // Goes before the list of undeclared names, from which it removes the result: a function's
        // own name needs no declaration.
        if (subroutine.givesResult) SettleResult(subroutine);
        ListUndeclared(subroutine);
        for (auto& [place, unset] : subroutine.unset) {
            QarUserStop::Obey(); // each is compared with all variables
            unset.meant = FindMeant(subroutine, unset.name);
            if (const char* reason = QarScriptMistake::WhyUnset(unset.name)) unset.reason = reason;
        }
    }
}

void QarScriptParser::ListUndeclared(QarScriptCode::Subroutine& subroutine)
{
    constexpr int longest = 50;
    std::vector<QarUnicodeString>& lists = subroutine.declarations;
    for (const auto& [place, name] : subroutine.undeclared) {
        // Collects names in one text while its length and that of the next name stay below 50
        // together. A longer name gets a text of its own.
        const bool fits = !lists.empty() && lists.back().GetLengthInChar() + name.GetLengthInChar() < longest;
        if (fits)
            lists.back() += ", " + name;
        else
            lists.push_back(name);
    }
}

// A function that never sets its result is meant to be called alone: the result stays empty, whatever its type.
void QarScriptParser::SettleResult(QarScriptCode::Subroutine& function)
{
    // ReadHeading makes the result the first variable behind the arguments, so their number is its
    // place.
    const int result = function.arguments;
    function.undeclared.erase(result);
    // erase tells how many it removed: 1 means that the result was listed as never set.
    function.givesResult = !function.unset.erase(result);
    if (!function.givesResult) function.types.erase(result);
}

QarUnicodeString QarScriptParser::FindMeant(const QarScriptCode::Subroutine& subroutine,
                                            const QarUnicodeString& name) const
{
    QarZebSpelling spelling(name);
    // Names that are never set themselves are no candidates, else one misspelling could be
    // explained by another.
    for (const auto& [other, place] : subroutine.variables)
        if (!subroutine.unset.contains(place)) spelling.Compare(other);
    const QarUnicodeString meant = spelling.Found();
    // The names compared are in the form for lookups. The user gets the one found as the script
    // writes it where it first occurs.
    return meant.GetLengthInChar() ? std::ranges::find(words_, meant, &Word::name)->text : meant;
}

// The arguments are the first variables; the result of a function follows.
void QarScriptParser::ReadHeading(QarScriptCode::Subroutine& subroutine)
{
    // Parentheses may be missing or empty; both mean no arguments, and the block is passed over.
    if (Skip(Word::Open) && !Skip(Word::Close)) {
        do ReadFormalArgument(subroutine);
        while (Skip(Word::Comma));
        Expect(Word::Close);
    }
    // Counted before the result becomes a variable, as SettleResult and the types rely on this
    // number as its place.
    subroutine.arguments = static_cast<int>(subroutine.variables.size());
    if (kind_ == Word::Function) {
        // An argument with the name of the function would share its variable with the result.
        if (writer_.IsVariable(name_->name)) QarScriptError::Fail("NameTaken", {name_->text});
        writer_.ReadVariable(*name_);
        if (const Type type = ReadType(); type != Type::Any) subroutine.types[subroutine.arguments] = type;
    }
    for (int i = 0; i < subroutine.arguments; ++i) {
        // Stands before the conversion, so that a copy is converted and not the variable of the
        // caller.
        if (subroutine.declared[i].IsCopy()) writer_.Write(Action::Separate, -1, i);
        WriteConversion(i, subroutine.declared[i].name);
    }
}

void QarScriptParser::ReadFormalArgument(QarScriptCode::Subroutine& subroutine)
{
    using Argument = QarScriptCode::Subroutine::Argument;
    const auto passing = Skip(Word::ByVal) ? Argument::ByVal : Skip(Word::ByRef) ? Argument::ByRef : Argument::Plain;
    const Word& name = Expect(Word::Name);
    if (writer_.IsVariable(name.name)) QarScriptError::Fail("NameTaken", {name.text});
    if (Skip(Word::Open)) Expect(Word::Close); // an array
    const Type type = ReadType();
    writer_.Declare(name, type);
    // The size of `declared` is the index of this argument only until it is added below.
    const bool isHandedBack = setNames_[code_.numbers.at(name_->name)].isHandedBack[subroutine.declared.size()];
    subroutine.declared.push_back({name.text, passing, isHandedBack, type == Type::Object});
}

void QarScriptParser::WriteReturn()
{
    // A function returns the variable with its own name, others an empty value. `Exit` uses this
    // as well as the end of the subroutine.
    const int result = kind_ == Word::Function ? writer_.ReadVariable(*name_) : writer_.Constant(any());
    writer_.Write(Action::Return, 0, result);
}

// Statements

bool QarScriptParser::EndsStatements() const
{
    // `Case` is read as a name and not as a word of its own, so it ends the statements only
    // directly within `Select`. Elsewhere it may be a name of the script.
    return QarEndsScriptBlock(Current().kind) || (IsName("case") && words_[blocks_.back()].kind == Word::Select);
}

// Up to a word that ends the block. What follows `Then` in one line also ends with the line, and needs no separator
// before `Else` and `End If`.
void QarScriptParser::ReadStatements(bool isInOneLine)
{
    for (;;) {
        while (Skip(Word::Colon) || (!isInOneLine && Skip(Word::LineEnd))) {
        }
        // A statement may begin only behind a separator, `Then` or `Else`. The word before tells,
        // as the loop above has skipped the separators.
        const Word::Kind before = Before().kind;
        const bool isBegin =
            before == Word::Colon || before == Word::LineEnd || before == Word::Then || before == Word::Else;
        if (EndsStatements() || Is(Word::LineEnd)) {
            // Catches a word such as `End If` right behind a statement in the same line, which is
            // allowed only in an `If` of one line.
            if (!isBegin && !isInOneLine && !Is(Word::TextEnd)) Mistake().FailWithout(Word::LineEnd);
            return;
        }
        if (!isBegin) Mistake().FailWithout(Word::LineEnd);
        const int first = writer_.Here();
        ReadStatement();
        // The range goes from the first instruction to the one behind the last. A block is added
        // after the statements in it, since it ends later.
        subroutine_->statements.push_back({first, writer_.Here()});
    }
}

void QarScriptParser::ReadStatement()
{
    writer_.line = Current().line;
    const int place = writer_.NextPlace();
    switch (Current().kind) {
    case Word::Name:
        if (!ReadNamedStatement()) ReadAssignmentOrCall();
        break;
    case Word::Dot:
        ReadAssignmentOrCall();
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
        ReadVariables();
        break;
    case Word::ReDim:
        ReadNewPositions();
        break;
    case Word::If:
        ReadIf();
        break;
    case Word::Select:
        ReadSelect();
        break;
    case Word::With:
        ReadWith();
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
        Mistake().Fail(IsLineNumber() ? "NoLineNumber" : "NoStatement");
    }
    // Releases the places for values in between, so that each statement begins with the same ones
    // free.
    writer_.GiveBack(place);
}

// Whether a statement or a colon follows.
bool QarScriptParser::IsLineNumber() const
{
    const Word::Kind next = Next().kind;
    // Relies on the order of Word::Kind: the kinds behind TextEnd up to Colon are those that count
    // here, next to names.
    return Current().value->vt == VT_I4 && (next == Word::Name || (next > Word::TextEnd && next <= Word::Colon));
}

// Statements that begin with a name: what follows tells them from an assignment to it, and a subroutine of the text
// goes before them.
bool QarScriptParser::ReadNamedStatement()
{
    const Word& next = Next();
    const bool isSubroutine = code_.numbers.contains(Current().name), isFirst = Before().kind == Word::LineEnd;
    // At the beginning of a line, a label wins over a subroutine of the same name. Behind a colon
    // the subroutine wins, and the word is a call.
    const bool isLabel = next.kind == Word::Colon && labels_.contains(Current().name) &&
                         (isFirst || (Before().kind == Word::Colon && !isSubroutine)); // a script may stand in one line
    if (isLabel) return ReadLabel(), true;
    // Skips only the name. Its colon is left to ReadStatements as a separator.
    if (IsUnusedLabel()) return ++position_, true;
    if (isSubroutine) return false;
    if (SkipOption()) return true;
    // The word behind is checked before SkipName, which already moves on when it succeeds. So
    // `const = 1` stays an assignment, and nothing has to be taken back.
    if (next.kind == Word::Name && SkipName("const")) return ReadConstants(), true;
    if (next.kind == Word::Name && IsName("erase")) return ReadErase(), true;
    if (next.name == "error" && SkipName("on")) return ReadOnError(), true;
    if (next.kind == Word::Next && SkipName("resume")) {
        ++position_;
        writer_.Write(Action::ResumeNext);
        return true;
    }
    const auto isSelect = [&](std::size_t block) { return words_[block].kind == Word::Select; };
    const bool isCase = IsName("case") && next.kind != Word::Equal && std::ranges::any_of(blocks_, isSelect);
    // Directly within `Select`, EndsStatements would have stopped at this `Case`. So a block
    // inside of it is still open and lacks its end.
    if (isCase) Mistake().FailWithoutEnd(blocks_);
    return false;
}

// A name that stands alone before its colon, and is nothing to call. In scripts from elsewhere, `ExitHere:` often stays
// behind when the jumps to it are gone.
bool QarScriptParser::IsUnusedLabel() const
{
    if (Next().kind != Word::Colon || Next().isApart) return false;
    const Word& name = Current();
    const Word::Kind behind = words_[position_ + 2].kind;
    const bool isAlone = behind == Word::LineEnd || behind == Word::Colon;
    // Names of functions stay calls, and names that a jump asks for are left to be read or
    // reported as labels.
    return isAlone && !IsFunction(name) && !jumps_.contains(name.name);
}

void QarScriptParser::ReadExit()
{
    Expect(Word::Exit);
    // Only the word of the subroutine around fits here: `Exit Function` in a function, `Exit Sub`
    // in a sub. It returns at once, with the result set so far.
    if (Skip(kind_)) return WriteReturn();
    const bool hasNoExit = Is(Word::While) || Is(Word::Select) || Is(Word::With) || Is(Word::If);
    if (hasNoExit) QarScriptError::Fail("NoSuchWord", {"Exit " + Current().text});
    if (!Is(Word::For) && !Is(Word::Do)) Mistake().FailWithout(kind_);
    // From the innermost loop outwards, so that `Exit For` in a `Do` within a `For` leaves both.
    const auto loop = std::find_if(loops_.rbegin(), loops_.rend(), [&](const Loop& loop) { return Is(loop.kind); });
    if (loop == loops_.rend()) QarScriptError::Fail("NoBegin", {"Exit " + Current().text, Current().text});
    ++position_;
    // The end of the loop isn't known yet, so the jump is noted with the loop it leaves.
    loop->exits.push_back(writer_.Write(Action::Jump));
}

// Errors

void QarScriptParser::ReadOnError()
{
    // `On` is skipped already; this is the word `Error`.
    Expect(Word::Name);
    if (SkipName("resume")) {
        Expect(Word::Next);
        writer_.Write(Action::OnError, Failure::IsLeftOut);
    } else if (!SkipName("goto")) {
        Mistake().FailWithout("Resume Next");
    } else if (Is(Word::Constant) && Current().text == "0") {
        // `GoTo 0` is no jump: it goes back to errors that end the script. Other numbers are
        // refused below, as labels need names.
        ++position_;
        writer_.Write(Action::OnError, Failure::EndsScript);
    } else {
        if (Is(Word::Next)) QarScriptError::Fail("ForeignWord", {Before().text + " " + Current().text, "Resume Next"});
        if (Is(Word::Constant)) QarScriptError::Fail("ForeignWord", {"GoTo " + Current().text, "GoTo Failed"});
        const Word& name = Expect(Word::Name);
        // Written without a target, which SettleLabels fills in. The word is kept for its message
        // if there is no such label.
        labels_[name.name].jumps.push_back(writer_.Write(Action::OnError));
        labels_[name.name].name = &name;
    }
}

void QarScriptParser::ReadLabel()
{
    const Word& block = words_[blocks_.back()];
    // In an `If` of one line, a label hints at a missing `End If`, so this is told before the more
    // general reason below.
    const bool isInLineOfIf = block.kind == Word::If && block.line == Current().line;
    if (isInLineOfIf) QarScriptError::Fail("NoEnd", {"End If", block.text});
    // The subroutine itself is the first block; a second one means that the label stands within a
    // loop or a condition.
    if (blocks_.size() > 1) QarScriptError::Fail("LabelInBlock", {Current().text});
    // The jump goes to the instruction that is written next.
    labels_.at(Current().name).target = writer_.Here();
    ++position_;
}

void QarScriptParser::SettleLabels()
{
    for (const auto& [name, label] : labels_) {
        // Only jumps set the name, so a label that nothing jumps to can't fail here.
        if (label.target < 0 && label.name) QarScriptError::Fail("NoLabel", {label.name->text}, label.name->line);
        for (const int jump : label.jumps) writer_.At(jump).target = label.target;
    }
}

// Assignments and calls

void QarScriptParser::ReadAssignmentOrCall()
{
    // Kept to quote the target as the script has it in later messages.
    const std::size_t first = position_;
    if (Is(Word::Name)) WriteItemCheck(Current());
    // Checked before the name is read as an access, so that the instruction that fails stands
    // before those of the statement.
    if (Is(Word::Name) && !IsVariable(Current()) && !IsFunction(Current())) WriteForeignStatement();
    const Access access = ReadAccess(true);
    if (Is(Word::Equal))
        ReadAssignment(access, first);
    else
        ReadCall(access, first);
}

// Stored scripts have such words in branches that never run, so that the error waits for the line. With
// "Option Explicit", names that nothing sets would fail before, and tell less.
void QarScriptParser::WriteForeignStatement()
{
    const auto jump = Next().kind == Word::Colon ? jumps_.find(Current().name) : jumps_.end();
    try {
        // Where a label is missing its jump's support, the jump is the better place to explain, so
        // the mistake is looked for there. If nothing is refused, no instruction is written.
        MistakeAt(jump == jumps_.end() ? position_ : jump->second).RefuseStatement();
    } catch (const QarScriptError::ThrowSmartPtr& error) {
        if (code_.isExplicit) throw;
        writer_.Write(Action::FailMissing, 0, writer_.Name(error->GetNLSDiagnostic()), true);
    }
}

void QarScriptParser::WriteFailure(const char* key, const QarUnicodeString& word)
{
    // With "Option Explicit" this fails while reading. Otherwise the finished message goes into
    // the code, and the failure comes only when the statement runs.
    if (code_.isExplicit) QarScriptError::Fail(key, {word});
    const QarUnicodeString reason = QarMake<QarScriptError>(key, std::initializer_list{word})->GetNLSDiagnostic();
    writer_.Write(Action::FailMissing, 0, writer_.Name(reason), true);
}

// For a variable with which a search has ended: where it has found nothing, the last item would be changed.
void QarScriptParser::WriteItemCheck(const Word& name)
{
    if (searches_.empty() || !IsVariable(name)) return;
    const int variable = Variable(name).place;
    const auto search = searches_.find(variable);
    if (search != searches_.end()) writer_.Write(Action::WarnOfItem, search->second, variable, writer_.Name(name.text));
}

void QarScriptParser::ReadAssignment(bool isOfObject)
{
    // Has to be noted before ReadAccess moves on.
    const std::size_t first = position_;
    ReadAssignment(ReadAccess(), first, isOfObject);
}

void QarScriptParser::ReadAssignment(const Access& target, std::size_t first, bool isOfObject)
{
    const std::size_t equal = position_;
    // A plain name with arguments, as in `f(1) = 2`, is nothing that a value can be put into.
    if (target.kind == Access::Name && target.hasArguments) Mistake().Fail("Syntax");
    Expect(Word::Equal);
    if (target.kind == Access::Item) ExplainUnset(target.holder.place, "NoPlacesYet");
    if (target.kind == Access::Name) return ReadAssignmentToVariable(*target.word, isOfObject);

    // The value takes the next place behind the arguments of the target, which were read before.
    // So the instructions below can pass it as one more argument, with count + 1.
    const int place = writer_.NextPlace();
    const Operand value = ReadExpression();
    if (target.kind == Access::Error) {
        writer_.Write(Action::PutError, 0, value.place);
        return;
    }
    if (isOfObject) {
        PlaceObject(value, place, Action::AssignObject);
    } else {
        // Without `Set`, an object gives its value instead of itself. The text of the target goes
        // along as a name.
        writer_.Write(Action::ValueOf, place, value.place, writer_.Name(Mistake().Written(first, equal)));
        writer_.LeaveResult(place);
    }
    if (target.kind == Access::Item)
        WriteItem(Action::PutItem, target, target.count + 1);
    else
        writer_.Write(Action::PutMember, target.place, writer_.Name(target.word->text), target.count + 1);
}

void QarScriptParser::ReadAssignmentToVariable(const Word& name, bool isOfObject)
{
    const int variable = Target(name);
    if (isOfObject) {
        const Operand object = ReadExpression();
        writer_.Write(Action::AssignObject, variable, object.place, writer_.Name(object.word->text));
        return;
    }
    const Operand value = IsGrowingText(name) ? ReadGrowingText(name) : ReadExpression();
    writer_.Write(Action::Assign, variable, value.place, writer_.Name(name.text));
    // Follows the assignment, as it converts what the variable now holds to its declared type.
    WriteConversion(variable, name.text);
}

// The arguments may stand without parentheses.
void QarScriptParser::ReadCall(Access function, std::size_t first)
{
    // The arguments lie behind the place of the function, so this is the first one.
    if (function.count == 1 && IsOfText(function)) writer_.Write(Action::Separate, -1, function.place + 1);
    if (!function.hasArguments && !EndsStatement())
        ReadArguments(function);
    else if (function.count == 1 && !EndsStatement()) {
        // What looked like all arguments was the beginning of the first: `MsgBox (a + b) / 2`.
        function.references.clear();
        // The value in parentheses already lies in the place of the first argument. ReadOperators
        // goes on with it as the left side, and the result returns to the same place, so that
        // arguments behind a comma follow as usual.
        const int place = function.place + 1;
        Place(ReadOperators({place, function.word}, 0, place), place);
        if (Skip(Word::Comma)) ReadArguments(function);
    } else
        function.isInBrackets = function.count == 1;
    // Needs the arguments in their places, and has to be written before the call.
    WriteUnitCheck(function, first);
    Call(function);
}

// After `Call`, arguments need parentheses.
void QarScriptParser::ReadCallInParentheses()
{
    const std::size_t first = position_;
    const Access function = ReadAccess();
    // `Call f` alone is complete, but `Call f a` is not.
    if (!function.hasArguments && !EndsStatement()) Mistake().Fail("ParenthesesMissing");
    WriteUnitCheck(function, first);
    Call(function);
}

// `Valuate` reads numbers as users type them, but the value of a parameter is in the storage unit. Both `a` and
// `a.Value` may be given, so that the check stands before the latter is read.
void QarScriptParser::WriteUnitCheck(const Access& function, std::size_t first)
{
    if (function.kind != Access::Member || function.word->name != "valuate" || function.count != 1) return;
    // Works because the access points into words_ itself, so that the difference is the index of
    // the word.
    const std::size_t member = function.word - words_.data();
    // Puts together what to write instead: `p.Valuate x` becomes `p.Value = x`.
    const QarUnicodeString meant =
        Mistake().Written(first, member) + "Value = " + Mistake().Written(member + 1, position_);
    const int check = writer_.Write(Action::WarnOfUnit, -1, function.place + 1, writer_.Name(meant));
    // Both references are taken after the write, which may move the instructions.
    QarScriptInstruction &last = writer_.At(check - 1), &written = writer_.At(check);
    const Word* end = &Before();
    while (end->kind == Word::Close) --end;
    // If the argument ends with `.Value`, even within parentheses, the instruction before reads
    // that member. Swapped, the check runs first and still finds the object in the place, not its
    // number.
    if (last.action == Action::GetMember && end->name == "value") std::swap(last, written);
}
