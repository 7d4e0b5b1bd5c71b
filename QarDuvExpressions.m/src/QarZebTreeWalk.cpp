/*
 * Walks a tree of terms with an explicit stack and gives the operands of a call before the call
 * itself. GoTo repeats Next until it meets a given term.
 */
#include "QarZebTreeWalk.h"

QarZebTreeWalk::QarZebTreeWalk(const QarZebTerm& root, Enters enters) : enters_(enters)
{
    constexpr std::size_t usualDepth = 8;
    path_.reserve(usualDepth);
    Enter(const_cast<QarZebTerm&>(root));
}

void QarZebTreeWalk::Enter(QarZebTerm& term)
{
    const QarZebFctExpr* call = term.AsCall();
    path_.push_back({&term, call && enters_(*call) ? call->SubExpressions() : nullptr});
}

bool QarZebTreeWalk::GoTo(const QarZebTerm& term)
{
    const QarZebTerm* reached = Next();
    while (reached && reached != &term) reached = Next();
    return reached;
}

QarZebTerm* QarZebTreeWalk::Next()
{
    while (!path_.empty()) {
        Place& place = path_.back();
        if (!place.operands || place.passed == place.operands->Size()) {
            QarZebTerm* term = place.term;
            // Leaving the term first makes the back of the path its parent while the caller looks
            // at it.
            path_.pop_back();
            return term;
        }
        Enter(QarIZebTerm_var((*place.operands)[++place.passed])->Node());
    }
    return nullptr;
}
