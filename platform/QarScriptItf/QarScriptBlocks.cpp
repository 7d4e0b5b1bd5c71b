/*
 * Turns conditions, loops and With blocks into instructions that jump. A block begins with
 * BeginBlock, which puts its opening word on blocks_, and ends with EndBlock, which demands the
 * matching end. A jump forward is written before its target is known and gets it later, through
 * JumpHere or At. Loops also collect in loops_ the jumps that leave them, and EndLoop directs
 * these behind the last instruction.
 */
#include "QarScriptError.h"
#include "QarScriptParser.h"

#include <algorithm>

// Blocks: statements that others stand in. What they need until they end is kept apart from results, since a failed
// statement inside them may go on elsewhere and come back.
using Word = QarScriptWord;

void QarScriptParser::BeginBlock()
{
    // The subroutine's own entry makes this the depth of the new block: the 200th passes, the
    // 201st fails.
    const std::size_t inside = blocks_.size(); // the subroutine doesn't count
    if (inside > QarScriptCode::deepest) QarScriptError::Fail("TooDeep");
    blocks_.push_back(position_++);
}

bool QarScriptParser::IsEndOfBlock() const
{
    // The opening word decides what ends the block. `End If` doesn't end a Select, since the word
    // after End must be of the same kind.
    switch (const Word::Kind kind = words_[blocks_.back()].kind) {
    case Word::For:
        return Is(Word::Next);
    case Word::Do:
        return Is(Word::Loop);
    case Word::While:
        return Is(Word::Wend);
    default:
        return Is(Word::End) && Next().kind == kind;
    }
}

void QarScriptParser::EndBlock()
{
    if (!IsEndOfBlock()) Mistake().FailWithoutEnd(blocks_);
    position_ += Is(Word::End) ? 2 : 1;
    blocks_.pop_back();
}

void QarScriptParser::ReadBody()
{
    ReadStatements();
    EndBlock();
}

// If

void QarScriptParser::ReadIf()
{
    BeginBlock();
    int otherwise = ReadCondition(Action::JumpUnless);
    Expect(Word::Then);
    // Anything but a line end after Then makes it an If in one line, which needs no `End If`.
    const bool isInOneLine = !Is(Word::LineEnd) && !Is(Word::TextEnd);
    ReadStatements(isInOneLine);

    std::vector<int> ends;
    while (Is(Word::ElseIf)) {
        // Ends the statements before it. It must be written before JumpHere, so that a failed
        // condition lands behind this jump and not on it.
        ends.push_back(writer_.Write(Action::Jump));
        writer_.JumpHere(otherwise);
        // The condition belongs to the line of its ElseIf, not to that of the last statement
        // before it.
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

    // Without an end of its own, the block is only taken off blocks_ and no word is skipped.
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
    // The place can be used again at once, since the jump reads the condition before any later
    // instruction runs.
    writer_.GiveBack(place);
    return writer_.Write(jump, 0, condition.place);
}

// Select Case

void QarScriptParser::ReadSelect()
{
    BeginBlock();
    if (!SkipName("case")) Mistake().FailWithout("Case");
    const int value = writer_.Keep();
    Operand selected = ReadInto(value);
    // ReadInto has given back the place that its result names, so the cases must compare with the
    // kept one. The value is calculated once for all cases.
    selected.place = value;
    SkipEndsOfStatements();
    // A statement before the first Case would belong to none. A missing end is left to EndBlock to
    // report.
    if (!IsName("case") && !Is(Word::End) && !Is(Word::TextEnd)) Mistake().FailWithout("Case");

    std::vector<int> ends;
    while (IsName("case")) {
        ReadCase(selected);
        ends.push_back(writer_.Write(Action::Jump));
    }
    writer_.JumpHere(ends);
    EndBlock();
}

void QarScriptParser::ReadCase(const Operand& selected)
{
    writer_.line = Current().line;
    ++position_;
    std::vector<int> matches;
    // Stays -1 for `Case Else`, which has no condition that could fail.
    int next = -1;
    if (!Skip(Word::Else)) {
        do ReadCaseCondition(selected, matches);
        while (Skip(Word::Comma));
        next = writer_.Write(Action::Jump);
    }
    writer_.JumpHere(matches);
    ReadStatements();
    // ReadSelect writes that jump next, at Here(). If this is 12, the next case begins at 13;
    // after the last case, 13 is the end of the block.
    if (next >= 0) writer_.At(next).target = writer_.Here() + 1; // behind the jump to the end
}

// One of `5`, `1 To 3` and `Is > 5`, which jumps to the statements.
void QarScriptParser::ReadCaseCondition(const Operand& selected, std::vector<int>& matches)
{
    using Operator = QarScriptOperator;
    const int place = writer_.NextPlace();
    const auto jump = [&](Action action, Operator operation, const Operand& value) {
        const int condition = Calculate(operation, selected, value, writer_.TakePlace()).place;
        return writer_.Write(action, 0, condition);
    };
    const bool hasIs = Skip(Word::Is);
    // Is may be left out, so `Case > 5` is read like `Case Is > 5`.
    if (const auto comparison = ReadComparison()) {
        matches.push_back(jump(Action::JumpIf, *comparison, ReadExpression()));
    } else {
        if (hasIs) Mistake().FailWithout(">");
        // Two words behind Select, past Case, the selected value begins.
        Mistake().RefuseCase(blocks_.back() + 2);
        const Operand value = ReadExpression();
        if (Skip(Word::To)) {
            // For `1 To 3`, a 0 jumps over the second comparison, and a 5 passes the first but
            // fails the second. Both go on with the next condition. The upper limit isn't
            // calculated when the value is below the lower one.
            const int below = jump(Action::JumpUnless, Operator::GreaterEqual, value);
            matches.push_back(jump(Action::JumpIf, Operator::LessEqual, ReadExpression()));
            writer_.JumpHere(below);
        } else
            matches.push_back(jump(Action::JumpIf, Operator::Equal, value));
    }
    writer_.GiveBack(place);
}

// With

void QarScriptParser::ReadWith()
{
    BeginBlock();
    if (IsError(Current()) && EndsStatement(position_ + 1)) {
        ++position_;
        // An entry without a place, as no object is kept for this block.
        withs_.emplace_back();
    } else {
        // The object is calculated once and stays in its own place until the block ends, whatever
        // the statements do to the variable it came from.
        const int place = writer_.NextPlace(), object = writer_.Keep();
        const Operand value = ReadExpression();
        writer_.Write(Action::NeedObject, object, value.place, writer_.Name(value.word->text));
        writer_.GiveBack(place);
        withs_.emplace_back(object);
    }
    ReadBody();
    withs_.pop_back();
}

// Loops

void QarScriptParser::BeginLoop()
{
    // Must come before BeginBlock, which moves past the word that tells the kind of loop.
    loops_.push_back({Current().kind, {}});
    BeginBlock();
}

void QarScriptParser::EndLoop()
{
    writer_.JumpHere(loops_.back().exits);
    loops_.pop_back();
}

void QarScriptParser::ReadWhile()
{
    BeginLoop();
    // In front of the condition, so that each round calculates it again.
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
    // EndBlock has just passed Loop, so a condition behind it gets that line. The jumps are the
    // reverse of those at the top: While goes back if it is true, Until unless it is.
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
    if (Is(Word::In)) Mistake().FailForIn();
    // The three places hold start, end and step. They are set once, ahead of the body, so changing
    // the variables they came from doesn't change the loop.
    const int variable = Target(name), state = writer_.Keep(3);
    Expect(Word::Equal);
    ReadInto(state);
    Expect(Word::To);
    ReadInto(state + 1);
    if (SkipName("step"))
        ReadInto(state + 2);
    else
        writer_.Write(Action::Copy, state + 2, writer_.Constant(1));

    const int first = writer_.Write(Action::BeginCount, variable, state);
    const int body = writer_.Here();
    ReadBody();
    SkipCounter(name);
    // The body has moved the line on, but counting belongs to the line of For.
    writer_.line = line;
    writer_.Write(Action::Count, variable, state, body);
    // Only now is the place behind Count known.
    writer_.At(first).right = writer_.Here();
    EndLoop();
}

void QarScriptParser::ReadForEach()
{
    const int line = writer_.line;
    const Word& name = Expect(Word::Name);
    const int variable = Target(name), state = writer_.Keep(2), last = writer_.Keep();
    // What an earlier loop over the same variable left there no longer holds.
    searches_.erase(variable);
    Expect(Word::In);
    const Word& collection = *ReadInto(state).word;
    // Emptied each time the loop starts, so that nothing stays from an earlier run of it.
    writer_.Write(Action::Copy, last, writer_.Constant(any()));
    writer_.Write(Action::BeginItems, 0, state, writer_.Name(collection.text));
    const int next = writer_.Write(Action::NextItem, variable, state);
    ReadBody();
    SkipCounter(name);
    writer_.line = line;
    writer_.Write(Action::Jump, next);
    // Set before the copy below is written, so that a loop that runs out of items passes through
    // it. The exits get their target later, in EndLoop, and jump over it: `last` stays empty when
    // the loop was left early.
    writer_.At(next).right = writer_.Here();
    if (!loops_.back().exits.empty()) { // a search, which has found nothing when it comes here
        writer_.Write(Action::Copy, last, variable);
        searches_[variable] = last;
    }
    EndLoop();
}

// `Next` may name the variable of the loop that it ends.
void QarScriptParser::SkipCounter(const Word& counter)
{
    if (!Is(Word::Name)) return;
    // Another name means that loops inside each other are closed in the wrong order.
    if (Current().name != counter.name)
        QarScriptError::Fail("ForeignWord", {"Next " + Current().text, "Next " + counter.text});
    ++position_;
}

// Reads a value that is needed until the block ends.
QarScriptParser::Operand QarScriptParser::ReadInto(int place)
{
    const int first = writer_.NextPlace();
    const Operand value = ReadExpression();
    writer_.Write(Action::Copy, place, value.place);
    // The returned place may be overwritten from now on; callers use the word or put in the kept
    // place.
    writer_.GiveBack(first);
    return value;
}
