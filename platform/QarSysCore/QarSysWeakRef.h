#pragma once

#include "QarBaseUnknown.h"

// Leads to a component without holding it. Shared by all who refer weakly to the same one.
class QarSysWeakRef
{
  public:
    // Without a new reference; null once the component is deleted.
    QarBaseUnknown* GetComponent() const { return object_ && !object_->IsNull() ? object_ : nullptr; }
    int AddRef() { return ++references_; }
    int Release();

  protected:
    explicit QarSysWeakRef(QarBaseUnknown* object) : object_(object) {}

  private:
    friend class QarBaseUnknown;

    int references_ = 1; // that of the component itself
    QarBaseUnknown* object_;
};

// The same as a value.
class QarBaseUnknown_WR
{
  public:
    QarBaseUnknown_WR() = default;
    QarBaseUnknown_WR(const QarBaseUnknown_var& object) : reference_(object ? object->GetComponentWeakRef() : nullptr)
    {
    }
    QarBaseUnknown_WR(const QarBaseUnknown_WR& other) : reference_(other.reference_)
    {
        if (reference_) reference_->AddRef();
    }
    QarBaseUnknown_WR(QarBaseUnknown_WR&& other) noexcept : reference_(std::exchange(other.reference_, nullptr)) {}
    QarBaseUnknown_WR& operator=(QarBaseUnknown_WR other) noexcept
    {
        std::swap(reference_, other.reference_);
        return *this;
    }
    ~QarBaseUnknown_WR()
    {
        if (reference_) reference_->Release();
    }

    QarBaseUnknown* GetComponent() const { return reference_ ? reference_->GetComponent() : nullptr; }
    // Whether both lead to the same component, which may be gone by now.
    bool operator==(const QarBaseUnknown_WR&) const = default;

  private:
    QarSysWeakRef* reference_ = nullptr;
};
