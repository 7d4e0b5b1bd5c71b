#pragma once

#include "QarScriptMistake.h"
#include "QarScriptWriter.h"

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

    struct Operand {
        int place;
        const Word* word; // that errors call it by
    };
    // A name or member with the arguments behind it, before it is known whether it is read, called or assigned to.
    struct Access {
        bool isMember;
        const Word* word;
        int place; // of the object and the result; the arguments follow
        bool hasArguments = false;
        int count = 0;
        std::vector<std::pair<int, const Word*>> variables = {}; // arguments that are nothing else
        bool isInBrackets = false;                               // the one argument, which calls don't need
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

    const Word& Current() const { return words_[position_]; }
    const Word& Before() const { return words_[position_ - 1]; }
    bool Is(Word::Kind kind) const { return Current().kind == kind; }
    bool Skip(Word::Kind kind);
    const Word& Expect(Word::Kind kind);
    // Skips a name that is a word of the language only in this place, such as "Step".
    bool SkipName(const char* name);
    bool SkipOption();
    // Tells what is wrong with the current word.
    QarScriptMistake Mistake() const { return {words_, position_}; }

    void FindSubroutines();
    void ReadSubroutine();
    // Finds out which arguments and variables calls set, and what is left that nothing sets.
    void FollowReferences();
    // The variable that could be meant by a name that nothing sets.
    QarUnicodeString FindMeant(const QarScriptCode::Subroutine& subroutine, const QarUnicodeString& name) const;
    void ReadHeading(QarScriptCode::Subroutine& subroutine);
    // Both tell whether it is declared as an object.
    bool ReadDeclaration();
    bool ReadType();
    void WriteReturn();

    // Statements
    void ReadStatements(bool isInOneLine = false);
    void ReadStatement();
    void ReadExit();
    void ReadIf();
    int ReadCondition(Action jump);
    void BeginBlock();
    bool IsEndOfBlock() const;
    void EndBlock();

    void BeginLoop();
    void ReadBody();
    void EndLoop();
    void ReadWhile();
    void ReadDo();
    void ReadFor();
    void ReadForEach();

    void ReadAssignmentOrCall();
    void ReadAssignment(bool isOfObject);
    // The target begins with the word `first`.
    void ReadAssignment(const Access& target, std::size_t first, bool isOfObject = false);
    bool IsGrowingText(const QarScriptWord& variable) const;
    Operand ReadGrowingText(int variable);
    // `first`: the word that begins the call.
    void ReadCall(Access function, std::size_t first);
    void ReadCallInParentheses();
    void WriteUnitCheck(const Access& function, std::size_t first);

    // Expressions, in QarScriptExpressions.cpp
    Access ReadAccess();
    void RefuseForeign(const Word& name) const;
    Access MemberOf(const Access& access, const Word& name, Action need);
    bool IsFunction(const Word& word) const;
    Operand ValueOf(const Access& access);
    Operand Call(const Access& access);
    void ReadArguments(Access& access);
    void ReadArgument();
    void WriteReferences(const Access& access);
    void Place(const Operand& value, int place, Action action = Action::Copy);
    void PlaceObject(const Operand& value, int place, Action need);

    Operand ReadExpression(int leastStrength = 0);
    Operand ReadOperators(Operand left, int leastStrength, int place);
    Operand ReadOperand();
    Operand ReadNegation();
    Operand ReadInversion();
    Operand Calculate(QarScriptOperator operation, const Operand& left, const Operand& right, int place);

    QarScriptCode::Text& code_;
    QarScriptWriter writer_;
    const std::vector<Word> words_;
    std::size_t position_ = 0;
    int parentheses_ = 0; // around the current word

    // Of the current subroutine.
    const Word* name_ = nullptr;
    Word::Kind kind_ = Word::Sub;
    std::vector<std::size_t> blocks_; // the words that began those around the current one, its own first
    std::vector<Loop> loops_;
};
