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

    // Of the statement that is written.
    int line = 1;

    int Write(Action action, int target = 0, int left = 0, int right = 0);
    void WriteCalculation(QarScriptOperator operation, int target, int left, int right);
    int Here() const { return static_cast<int>(subroutine_->instructions.size()); }
    QarScriptInstruction& At(int instruction) { return subroutine_->instructions[instruction]; }
    void JumpHere(int jump) { At(jump).target = Here(); }
    void JumpHere(const std::vector<int>& jumps)
    {
        for (const int jump : jumps) JumpHere(jump);
    }

    bool IsVariable(const QarUnicodeString& name) const { return subroutine_->variables.contains(name); }
    // By its name in small letters; a new name makes a new one. For a statement that sets or declares it.
    int Variable(const QarUnicodeString& name);
    // For one that reads it.
    int ReadVariable(const QarScriptWord& name);
    int Constant(const any& value);
    int Builtin(const QarScriptBuiltin& function);
    int Name(const QarUnicodeString& name);

    // Places for results follow each other, and are given back in the opposite order.
    int NextPlace() const { return nextPlace_; }
    int TakePlace();
    void GiveBack(int first) { nextPlace_ = first; }
    // At that place; what led to it gives its places back.
    void LeaveResult(int place) { GiveBack(place), TakePlace(); }

  private:
    QarScriptCode::Text& text_;
    std::map<QarUnicodeString, int> names_;
    QarScriptCode::Subroutine* subroutine_ = nullptr;
    int nextPlace_ = 0, endOfPlaces_ = 0;
};
