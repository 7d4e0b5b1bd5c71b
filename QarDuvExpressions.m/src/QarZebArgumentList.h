#pragma once

#include "QarZebTerm.h"

#include <deque>

// The parameters of a term's operands, for the time of one call. Calls nest, so each level has a list that keeps its
// memory from one call to the next.
class QarZebArgumentList
{
  public:
    explicit QarZebArgumentList(const QarZebTerm& term) : list_(Take()) { term.ListParameters(list_); }
    QarZebArgumentList(const QarZebArgumentList&) = delete;
    QarZebArgumentList& operator=(const QarZebArgumentList&) = delete;
    ~QarZebArgumentList()
    {
        list_.RemoveAll();
        --depth_;
    }

    operator QarListValQarBaseUnknown_var*() const { return &list_; }
    QarListValQarBaseUnknown_var* operator->() const { return &list_; }

  private:
    static QarListValQarBaseUnknown_var& Take()
    {
        if (depth_ == lists_.size()) lists_.emplace_back();
        return lists_[depth_++];
    }

    static inline std::deque<QarListValQarBaseUnknown_var> lists_; // stay in place
    static inline std::size_t depth_ = 0;

    QarListValQarBaseUnknown_var& list_;
};
