#pragma once

#include "QarScriptMistake.h"
#include "QarScriptSetNames.h"
#include "QarScriptWriter.h"

#include <optional>

// Reads a text of the script dialect and writes its instructions.
class QarScriptParser
{
  public:
    QarScriptParser(const QarUnicodeString& text, QarScriptCode::Text& code);

    // Throws a QarScriptError with its line.
    void Read();

  private:
    using Word = QarScriptWord;
    using Action = QarScriptAction;
    using Type = QarScriptType;

    struct Operand {
        int place;
        const Word* word; // that errors call it by
        Type type = Type::Any;
    };
    // An argument that is a variable or item, and nothing else.
    struct Reference {
        int argument;
        const Word* word;
        std::optional<int> item = {}; // where it is kept during the call
    };
    // A name or member with the arguments behind it, before it is known whether it is read, called or assigned to.
    struct Access {
        enum Kind { Name, Member, Item, Error };

        Kind kind;
        const Word* word;
        int place;              // of the object and the result; the arguments follow
        Operand holder = {};    // what has the item
        bool mayBeCall = false; // a function has the same name as the variable with the item
        bool hasArguments = false;
        int count = 0;
        std::vector<Reference> references = {}; // among the arguments
        bool isInBrackets = false;              // the one argument, which calls don't need
    };
    // Parentheses inside each other.
    class Nesting
    {
      public:
        explicit Nesting(int& depth);
        Nesting(const Nesting&) = delete;
        ~Nesting() { --depth_; }

      private:
        int& depth_;
    };
    struct Loop {
        Word::Kind kind;
        std::vector<int> exits;
    };
    // Of `On Error GoTo`.
    struct Label {
        const Word* name = nullptr;
        int target = -1;
        std::vector<int> jumps;
    };
    // A variable or constant outside of all subroutines.
    struct Shared {
        int place;
        bool isConstant;
        std::size_t declaration; // its word
    };

    const Word& Current() const { return words_[position_]; }
    const Word& Before() const { return words_[position_ - 1]; }
    const Word& Next() const { return words_[std::min(position_ + 1, words_.size() - 1)]; }
    bool Is(Word::Kind kind) const { return Current().kind == kind; }
    bool IsName(const char* name) const { return Is(Word::Name) && Current().name == name; }
    bool Skip(Word::Kind kind);
    const Word& Expect(Word::Kind kind);
    // Skips a name that is a word of the language only in this place, such as "Step".
    bool SkipName(const char* name) { return IsName(name) && Skip(Word::Name); }
    bool EndsStatement(std::size_t position) const { return QarEndsScriptStatement(words_[position].kind); }
    bool EndsStatement() const { return EndsStatement(position_); }
    void SkipEndsOfStatements();
    // Tells what is wrong with the current word.
    QarScriptMistake Mistake() const { return MistakeAt(position_); }
    QarScriptMistake MistakeAt(std::size_t word) const { return {words_, word, blocks_.empty() ? 0 : blocks_.front()}; }

    void ReadDeclarationsOutside();
    void ReadOutside();
    void ReadSubroutine();
    void ReadHeading(QarScriptCode::Subroutine& subroutine);
    void ReadFormalArgument(QarScriptCode::Subroutine& subroutine);
    // Finds out what may be meant by names that nothing sets.
    void FindUnset();
    void SettleResult(QarScriptCode::Subroutine& function);
    void ListUndeclared(QarScriptCode::Subroutine& subroutine);
    // The variable that could be meant by a name that nothing sets.
    QarUnicodeString FindMeant(const QarScriptCode::Subroutine& subroutine, const QarUnicodeString& name) const;
    void WriteReturn();

    // Declarations, in QarScriptDeclarations.cpp
    void FindDeclarations();
    void FindSubroutine();
    std::size_t FindClose(std::size_t position) const;
    void FindShared();
    void FindLabels();
    bool IsBeginOfSubroutine() const;
    void SkipAccess();
    bool SkipOption();
    void ReadDeclaration();
    void ReadVariables();
    void ReadConstants();
    void ReadNewPositions();
    void ReadErase();
    // Gives the number of dimensions; their positions lie from the next place on.
    int ReadPositions();
    Type ReadType();
    int Declare(const Word& name, Type type);

    // Statements
    void ReadStatements(bool isInOneLine = false);
    bool EndsStatements() const;
    void ReadStatement();
    bool IsLineNumber() const;
    bool ReadNamedStatement();
    bool IsUnusedLabel() const;
    void ReadExit();
    void ReadOnError();
    void ReadLabel();
    void SettleLabels();

    // Blocks, in QarScriptBlocks.cpp
    void BeginBlock();
    bool IsEndOfBlock() const;
    void EndBlock();
    void ReadBody();
    void ReadIf();
    int ReadCondition(Action jump);
    void ReadSelect();
    void ReadCase(const Operand& selected);
    void ReadCaseCondition(const Operand& selected, std::vector<int>& matches);
    void ReadWith();
    void BeginLoop();
    void EndLoop();
    void ReadWhile();
    void ReadDo();
    void ReadFor();
    void ReadForEach();
    void SkipCounter(const Word& counter);
    Operand ReadInto(int place);

    void ReadAssignmentOrCall();
    void ReadAssignment(bool isOfObject);
    // The target begins with the word `first`.
    void ReadAssignment(const Access& target, std::size_t first, bool isOfObject = false);
    void ReadAssignmentToVariable(const Word& name, bool isOfObject);
    void WriteItemCheck(const Word& name);
    // Fails there if the statement that begins here is one of another dialect.
    void WriteForeignStatement();
    // The reason has a key and a word of the script.
    void WriteFailure(const char* key, const QarUnicodeString& word);
    // `first`: the word that begins the call.
    void ReadCall(Access function, std::size_t first);
    void ReadCallInParentheses();
    void WriteUnitCheck(const Access& function, std::size_t first);

    // Names. A variable goes before a function that every script has, also above the line that sets it.
    bool IsVariable(const Word& name) const;
    bool IsConstant(const QarUnicodeString& name) const;
    bool IsFunction(const Word& word) const;
    // The function of that name that every script has. Null if the text has one.
    const QarScriptBuiltin* Builtin(const Word& word) const;
    Operand Variable(const Word& name);
    // The variable that a statement sets.
    int Target(const Word& name);
    Type TypeOf(int variable) const;
    void WriteConversion(int variable, const QarUnicodeString& name);

    // Expressions, in QarScriptExpressions.cpp
    Access ReadAccess(bool beginsStatement = false);
    Access BeginAccess();
    bool IsError(const Word& name) const;
    Access ReadError(const Word& part);
    void RefuseForeign(const QarUnicodeString& name) const;
    bool NeedsArgument(const Access& access) const;
    bool HasItems(const Access& access) const;
    bool IsWholeArray(const Access& access) const;
    // For a variable that nothing sets: why it has no value.
    void ExplainUnset(int variable, const char* reason);
    Access ItemOf(const Access& access);
    Access MemberOf(const Access& access, const Word& name);
    Operand ValueOf(const Access& access);
    Operand Call(const Access& access);
    void WriteItem(Action action, const Access& item, int count);
    void WriteFunctionCall(const Access& access);
    bool IsOfText(const Access& access) const;
    void ReadArguments(Access& access);
    bool IsLeftOut(const Access& access) const;
    void ReadArgument();
    void ReadItemToHandOver(Access& function);
    const Word* VariableSince(std::size_t first) const;
    void WriteReferences(const Access& access, int called);
    void Place(const Operand& value, int place, Action action = Action::Copy);
    void PlaceObject(const Operand& value, int place, Action need);

    Operand ReadExpression(int leastStrength = 0);
    Operand ReadOperators(Operand left, int leastStrength, int place);
    // Nothing if another word stands here.
    std::optional<QarScriptOperator> ReadComparison();
    Operand ReadOperand();
    Operand ReadNegation();
    Operand ReadInversion();
    Operand ReadHexadecimal();
    bool IsGrowingText(const Word& variable) const;
    Operand ReadGrowingText(const Word& variable);
    Operand Calculate(QarScriptOperator operation, const Operand& left, const Operand& right, int place);

    QarScriptCode::Text& code_;
    QarScriptWriter writer_;
    const std::vector<Word> words_;
    std::size_t position_ = 0;
    int parentheses_ = 0; // around the current word
    std::map<QarUnicodeString, Shared> shared_;
    std::vector<std::size_t> outside_;  // declarations there
    std::vector<std::size_t> headings_; // the names of the subroutines there
    std::vector<QarScriptSetNames::Found> setNames_;
    int firstPosition_ = 0;      // of arrays
    bool handlesErrors_ = false; // with "On Error", somewhere

    // Of the current subroutine.
    QarScriptCode::Subroutine* subroutine_ = nullptr;
    const Word* name_ = nullptr;
    Word::Kind kind_ = Word::Sub;
    std::set<QarUnicodeString> set_; // names that it sets or declares
    std::set<QarUnicodeString> constants_;
    std::map<QarUnicodeString, Label> labels_;
    std::map<QarUnicodeString, std::size_t> jumps_; // statements of other dialects, by the labels that they go to
    std::vector<std::size_t> blocks_;               // the words that began those around the current one, its own first
    std::vector<Loop> loops_;
    std::vector<std::optional<int>> withs_; // places of the objects of `With`, nothing for `Err`
    std::map<int, int> searches_;           // where the last search with a variable keeps how it has ended
};
