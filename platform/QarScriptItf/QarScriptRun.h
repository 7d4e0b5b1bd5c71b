#pragma once

#include "QarScriptInstructions.h"

#include <set>

// One run of a script, with all calls inside it. Others may run meanwhile, started by the objects that it calls.
class QarScriptRun
{
  public:
    QarScriptRun(const QarScriptCode::Text& code, const std::vector<QarScriptPublished>& published);
    QarScriptRun(const QarScriptRun&) = delete;
    ~QarScriptRun();

    void Run(const QarScriptCode::Subroutine& subroutine, std::span<const any> arguments);

  private:
    // A call that waits for the one inside it.
    struct Caller {
        const QarScriptCode::Subroutine* subroutine;
        const QarScriptInstruction* next;
        std::size_t first;
    };

    void Execute(const QarScriptCode::Subroutine& subroutine);
    // The arguments are there, from the place `first` of all on.
    void Enter(const QarScriptCode::Subroutine& subroutine, std::size_t first);
    // Once for each argument.
    void WarnOfLost(int argument, const QarUnicodeString& name);
    void Leave(any result);

    const QarScriptCode::Text& code_;
    std::vector<QarScriptPublished> published_; // names in small letters
    const int callsAround_;

    std::vector<any> places_; // of all calls
    std::vector<Caller> callers_;
    std::set<std::pair<const QarScriptCode::Subroutine*, int>> told_;
    const QarScriptCode::Subroutine* subroutine_ = nullptr;
    std::size_t first_ = 0; // place of the current call
};
