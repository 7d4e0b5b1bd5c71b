#include "QarZebTreeWalk.h"

QarZebTreeWalk::QarZebTreeWalk(const QarZebTerm& root, Enters enters) : enters_(enters)
{
    Enter(const_cast<QarZebTerm&>(root));
}

void QarZebTreeWalk::Enter(QarZebTerm& term)
{
    const auto* node = dynamic_cast<const QarZebFctExpr*>(&term);
    path_.push_back({&term, node && enters_(*node) ? node->SubExpressions() : nullptr});
}

QarZebTerm* QarZebTreeWalk::Next()
{
    while (!path_.empty()) {
        Place& place = path_.back();
        if (!place.operands || place.passed == place.operands->Size()) {
            QarZebTerm* term = place.term;
            path_.pop_back();
            return term;
        }
        Enter(*QarCast<QarZebTerm>((*place.operands)[++place.passed]));
    }
    return nullptr;
}
