#pragma once

#include "QarErrorScope.h"
#include "QarEvaluating.h"
#include "QarFollowing.h"
#include "QarZebReportFailure.h"
#include "QarZebRunningText.h"

#include <exception>

// Calls a listener. Whatever has caused the event, he acts for himself, as if the user had called him. So an evaluation
// around him makes none of his changes, and doesn't hear of his errors: they are shown, unless he opens a scope for
// them. That holds for what he throws, too. Without evaluation, it goes to whoever has caused the event.
template <class Call>
void QarCallListener(const Call& call)
{
    const QarFollowing isNoRelation(QarFollowing::Program);
    if (!QarEvaluating::IsUnderWay() && !QarZebRunningText::Innermost()) return call();

    const QarEvaluating outside(false);
    const QarZebRunningText::Aside runsForNobody;
    const QarErrorScope errors(QarErrorScope::Show);
    try {
        call();
    } catch (...) {
        QarZebReportFailure(NULL_var);
    }
}

// Tells all of an event, also when one of them throws. His error is raised when the others have heard of it.
class QarTellAll
{
  public:
    template <class Call>
    void Tell(const Call& call)
    {
        try {
            call();
        } catch (...) {
            if (first_) return QarZebReportFailure(NULL_var);
            first_ = std::current_exception();
        }
    }
    void Raise() const
    {
        if (first_) std::rethrow_exception(first_);
    }

  private:
    std::exception_ptr first_;
};
