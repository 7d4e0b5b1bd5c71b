#pragma once

// Base of a class of which a session mostly has one object, or none in batch. The newest that lives counts.
template <class Class>
class QarNewest
{
  public:
    QarNewest(const QarNewest&) = delete;
    QarNewest& operator=(const QarNewest&) = delete;

  protected:
    QarNewest() : former_(newest_) { newest_ = this; }
    ~QarNewest()
    {
        QarNewest** link = &newest_;
        while (*link != this) link = &(*link)->former_;
        *link = former_;
    }

    // Null when there is none.
    static Class* Newest() { return static_cast<Class*>(newest_); }

  private:
    static inline QarNewest* newest_ = nullptr;
    QarNewest* former_;
};
