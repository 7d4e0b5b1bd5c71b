#pragma once

#include "QarScriptInstructions.h"
#include "QarScriptWords.h"

// Writes the instructions of one subroutine after the other.
class QarScriptWriter
{
  public:
    using Action = QarScriptAction;

    explicit QarScriptWriter(QarScriptCode::Text& text) : text_(text) {}

    void Begin(QarScriptCode::Subroutine& subroutine);
    void End();

    // The line of the statement whose instructions are written.
    int line = 1;

    int Write(Action action, int target = 0, int left = 0, int right = 0);
    int Here() const { return static_cast<int>(subroutine_->instructions.size()); }
    QarScriptInstruction& At(int instruction) { return subroutine_->instructions[instruction]; }
    void JumpHere(int jump) { At(jump).target = Here(); }
    void JumpHere(const std::vector<int>& jumps)
    {
        for (const int jump : jumps) JumpHere(jump);
    }

    bool IsVariable(const QarUnicodeString& name) const { return subroutine_->variables.contains(name); }
    // The place of the variable with that name, for a statement that sets it. A new name gets a new place.
    int Variable(const QarScriptWord& name);
    // The same for a statement that declares the variable, or reads it.
    int Declare(const QarScriptWord& name, QarScriptType type);
    int ReadVariable(const QarScriptWord& name);
    int Constant(const any& value);
    int Builtin(const QarScriptBuiltin& function);
    int Name(const QarUnicodeString& name);

    // Places for results follow each other, and are given back in the opposite order.
    int NextPlace() const { return nextPlace_; }
    int TakePlace();
    void GiveBack(int first) { nextPlace_ = first; }
    // A result is at that place now. The places behind it, which its operands needed, are free again.
    void LeaveResult(int place) { GiveBack(place), TakePlace(); }
    // So many places that hold what they have until the call ends: while a block runs, or a call inside the statement.
    int Keep(int count = 1);

  private:
    int PlaceOf(const QarUnicodeString& name);

    QarScriptCode::Text& text_;
    std::map<QarUnicodeString, int> names_;
    QarScriptCode::Subroutine* subroutine_ = nullptr;
    int nextPlace_ = 0, endOfPlaces_ = 0, nextKept_ = 0;
};
