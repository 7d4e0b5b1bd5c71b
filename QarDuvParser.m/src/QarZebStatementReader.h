#pragma once

#include "QarZebForeignForm.h"

#include <initializer_list>
#include <optional>
#include <vector>

// One that stands in no block, with all that stands in its own, and how to write it here.
struct QarZebReadStatement {
    int begin, end;
    std::vector<QarZebTextChange> changes;
};

// Reads the statements of a text in the notation of Basic, C, Python or a spreadsheet, also where these are mixed, and
// finds which words have to change. What the statements calculate stays as it is: QarZebForeignForm and its neighbours
// see to that.
class QarZebStatementReader
{
  public:
    // For the text that the majordome has read. Only rules and the like have statements. It reads those that begin up
    // to that place.
    QarZebStatementReader(QarZebMajordome& names, int end);

    const std::vector<QarZebReadStatement>& Statements() const { return statements_; }
    // Else the last statement only has the first change.
    bool AreUnderstood() const { return areUnderstood_; }
    // Of a loop whose variable can't have it.
    const std::optional<QarZebWord>& TakenName() const { return takenName_; }

    // Such as "Next" or "End For".
    struct BasicEnd {
        std::u16string_view word, ofWhat;
    };

  private:
    using Text = QarUnicodeString;
    using View = std::u16string_view;
    using Words = std::initializer_list<View>; // in small letters

    // What tells a block from what follows it: braces, a word, the line, or the indentation.
    enum class Block { Braces, Basic, Line, Python, None };
    // What a variable does with those that it is given.
    enum class Decimals { Kept, CutOff, Rounded };
    // A variable of the text.
    struct Local {
        Text name;
        bool isInteger = false;
        Decimals decimals = Decimals::Kept;
        Text start = ""; // a constant, if the text doesn't declare it
        int position = 0;
    };
    // As it is declared. The numbers are those of words.
    struct Variable {
        Text type;
        std::size_t name = 0, value = 0, end = 0;
        Decimals decimals = Decimals::Kept;
        bool isForeign = false;
    };
    // What a = a + 2 does, in any notation.
    struct Change {
        std::size_t end;
        Text target, value;
    };
    // Several names, and the word behind them.
    struct Targets {
        std::vector<std::size_t> names;
        std::size_t end = 0;
    };
    // The variable of a loop, and where its first value stands. Without any, that is 0.
    struct Count {
        std::size_t variable, value, endOfValue;
    };
    // As the own loop is written.
    struct Steps {
        Text before, condition, step;
    };
    // The one that is read, and what it can do besides going on.
    struct Loop {
        View name; // in Basic, as in "Exit For"
        std::size_t block = 0;
        bool canBeLeft = false, canBeSkipped = false;
        Text step = ""; // which comes last each time
    };
    // A word that leaves the loop whose block begins there, or what it does this time.
    struct Exit {
        std::size_t word, loop;
        bool isSkip;
        std::vector<std::size_t> behind = {}; // each choice around it
    };
    struct Range {
        std::size_t limit, endOfLimit, step, endOfStep;
        bool isPython; // and ends before the limit
    };

    // All that is called Read goes on from at_. Where it doesn't understand the text, it goes to its end.

    void ReadText();
    void ReadStatement();
    void ReadSeparators();
    void ReadComment();
    void ReadOutput();
    void ReadAssignment();
    bool JoinsAssignments(std::size_t word) const;
    void Fail();
    // Where the first change alone would do harm.
    void FailWhole();
    bool IsAtEnd() const { return at_ >= words_.End(); }

    // Several targets

    Targets TargetsAt(std::size_t first, int separator) const;
    Targets SeveralAt(std::size_t first) const;
    bool ReadSeveral(std::size_t first);
    bool MayCompare(const Targets& targets) const;
    Text ReadShared(const std::vector<std::size_t>& names);
    Text ReadValues(const std::vector<std::size_t>& names);
    Text Give(std::size_t name, std::size_t value, std::size_t end);

    // Variables

    void ReadDeclaration();
    bool ReadVariable(Variable& variable, bool isInBracket);
    void ShareStart(std::vector<Variable>& variables) const;
    void ReadValue(std::size_t target, std::size_t value);
    void EndLocals(std::size_t count);
    Text Declare(const Variable& variable);
    // The value as such a variable takes it. Empty where only the user knows.
    Text With(Decimals decimals, std::size_t value, std::size_t end) const;
    Text TypeAt(std::size_t word) const;
    bool IsDeclaring(std::size_t word) const;
    bool IsDeclaration() const;
    bool IsNew(std::size_t target);
    bool IsParameter(const Text& name) const;
    bool IsTarget(std::size_t word) const;
    bool IsUsed(std::size_t variable) const;
    const Local* FindLocal(const Text& name) const;
    bool AreWhole(std::size_t begin, std::size_t end) const;
    Text FreeName(const Text& wanted);

    // Blocks. Those that add a last statement do so where it isn't empty.

    // Gives whether its closing brace is missing.
    bool ReadBlock(Block block, const BasicEnd& end, const Text& last = "");
    void ReadBraces(const Text& last);
    void ReadBareBlock();
    void ReadIndented();
    void ReadLine(int separator);
    bool ReadSingle(bool needsBraces);
    void CloseBlock(const BasicEnd& end, const Text& last = "");
    int Indentation(std::size_t word) const;
    // Behind an end that stands there, or the same place.
    std::size_t SkipEnd(std::size_t word, const BasicEnd& end) const;
    bool HasBehind(std::size_t word, const BasicEnd& end) const;
    bool CountsLoop(std::size_t variable) const;

    // Choices

    void ReadChoice();
    bool ReadElse(std::size_t choice, Block& branch, bool lacksEnd);
    void ReadCondition(std::size_t keyword);
    Block OpenBranch();
    void CountEnds();
    bool IsElse(std::size_t word) const;
    void ReadSwitch();
    void ReadCaseBlock();
    Text ReadCases(const Text& value);
    Text ReadCase(const Text& value);

    // Loops

    void ReadWhile() { ReadWhile(at_, at_, {u"wend", u"while"}); }
    void ReadWhile(std::size_t first, std::size_t keyword, const BasicEnd& end);
    void ReadRepeated();
    bool ReadTimes(std::size_t first);
    void ReadFor();
    Text ItemsOf(std::size_t list, std::size_t end) const;
    void ReadPairs(std::size_t first);
    void ReadCounted(std::size_t first, std::size_t variable, std::size_t endOfBracket);
    void ReadPythonRange(std::size_t first, std::size_t variable, std::size_t bracket);
    void ReadRange(std::size_t first, const Count& count, const Range& range);
    void ReadCount(std::size_t first, const Count& count, const Steps& steps);
    void ReadLoop(const BasicEnd& end, const Text& last = "");
    Text StartOfCount(const Count& count);
    bool IsChanged(const Text& name, std::size_t begin, std::size_t end) const;
    Text Condition(std::size_t keyword) const;

    // Their exits

    bool IsExit(std::size_t word) const { return IsKeyword(word, {u"break", u"exit", u"continue"}); }
    void ReadExit();
    void TellExits();
    void TellSkip(const Exit& exit);
    void TellBreaks(std::size_t loop, const std::vector<Exit>& breaks);
    void KeepCount(std::size_t keyword, std::size_t loop, const Text& guard);
    void EndCount(std::size_t condition, std::size_t loop, const Text& isDone);
    // The brace that closes what is around that word.
    std::size_t EndOfOuter(std::size_t word) const;

    // Changes

    void Write(std::size_t begin, std::size_t end, const Text& own);
    void Remove(std::size_t word) { Write(word, word + 1, ""); }
    void RemoveSeparator(std::size_t word);
    void InsertBefore(std::size_t word, const Text& own);
    void InsertBehind(std::size_t word, const Text& own);

    // Words

    // Not when another statement begins with it as a name.
    bool IsKeyword(std::size_t word, Words smallLetters) const;
    bool IsComment(std::size_t word) const;
    std::size_t BehindSeparators(std::size_t word) const;
    std::size_t EndOfValue(std::size_t begin) const;
    std::size_t EndOfAssigned(std::size_t begin) const;
    bool HasChoice(std::size_t begin, std::size_t end) const;
    std::optional<Change> FindChange(std::size_t begin) const;

    QarZebMajordome& names_;
    const QarZebForeignForm form_;
    const QarZebWords& words_;
    std::vector<QarZebReadStatement> statements_;
    std::vector<Local> locals_, wholeLocals_; // of the open blocks, and of the whole text
    std::vector<Text> madeNames_;
    Loop loop_;
    std::vector<Exit> exits_;
    std::optional<QarZebWord> takenName_;
    const int endOfReading_;
    std::size_t at_ = QarZebWords::First;
    bool areUnderstood_ = true, isFirstSure_ = true, hasLines_ = false;
    // How "End If" is used where the lines of a text were put into one.
    bool hasEnds_ = false, nestsElseIf_ = false, areEndsClear_ = true;
};
