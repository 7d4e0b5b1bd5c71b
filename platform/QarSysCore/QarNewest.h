#pragma once

// Base of a class of which a session has one object, or none in batch. The newest that lives counts.
template <class Class>
class QarNewest
{
  public:
    QarNewest(const QarNewest&) = delete;
    QarNewest& operator=(const QarNewest&) = delete;

  protected:
    QarNewest() { newest_ = this; }
    ~QarNewest()
    {
        if (newest_ == this) newest_ = nullptr;
    }

    // Null when there is none.
    static Class* Newest() { return static_cast<Class*>(newest_); }

  private:
    static inline QarNewest* newest_ = nullptr;
};
