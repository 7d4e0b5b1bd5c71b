#pragma once

#include "QarContainer.h"
#include "QarUndoHistory.h"

// Tells whether an undo has taken back what has changed in the document of a feature since this was made. Who hears of
// a change may call for that before all have followed it. Whatever was to follow it, or does so right now, ends there.
class QarUndoneSince
{
  public:
    explicit QarUndoneSince(const QarSpecObject* feature) : container_(feature ? feature->Container() : nullptr) {}
    // Whether what a feature hears of another one is a change that was taken back, with the whole document, by who has
    // heard of it before.
    static bool IsUndone(const QarSpecObject* changed, const QarSpecObject* hearer)
    {
        const QarUndoHistory* history = HistoryOf(changed ? changed->Container() : nullptr);
        return history && history->IsAsExchanged() && hearer && history == HistoryOf(hearer->Container());
    }

    explicit operator bool() const
    {
        if (exchanges_ == QarUndoHistory::Exchanges()) [[likely]]
            return false;
        const QarUndoHistory* history = HistoryOf(container_);
        return history && history->LastExchange() > exchanges_; // else it was one of another document
    }

  private:
    static const QarUndoHistory* HistoryOf(const QarContainer* container)
    {
        return container ? container->History() : nullptr;
    }

    QarVar<QarContainer> container_;
    unsigned exchanges_ = QarUndoHistory::Exchanges();
};
