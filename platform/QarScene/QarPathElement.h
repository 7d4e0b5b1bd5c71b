#pragma once

#include "QarListVal.h"

// The objects from the top of a document down to one of them. Commands select, highlight and edit objects by it. What
// it gives carries no reference.
class QarPathElement : public virtual QarBaseUnknown
{
    QAR_CLASS(QarPathElement, QarBaseUnknown)
  public:
    explicit QarPathElement(const QarBaseUnknown_var& object) : objects_{object} {}

    // With one reference for the caller.
    QarPathElement* Clone() const { return new QarPathElement(*this); }

    // Below the last one; in front of the first.
    void AddChildElement(const QarBaseUnknown_var& object) { objects_.Append(object); }
    void AddFatherElement(const QarBaseUnknown_var& object) { objects_.InsertAt(1, object); }
    QarBaseUnknown* GetTopElement() const { return objects_[1]; }

    // Begins a walk at that object; 0 when it isn't on the path. Each step then goes to the father, null at the end.
    int InitToObject(const QarBaseUnknown_var& object) { return place_ = objects_.Locate(object); }
    QarBaseUnknown* NextFatherElement()
    {
        if (place_ <= 1) return nullptr;
        return objects_[--place_];
    }

  private:
    QarListValQarBaseUnknown_var objects_;
    int place_ = 0; // of the walk
};
