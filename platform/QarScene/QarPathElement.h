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

    // Begin a walk, whose first step gives the leaf, or the top.
    void InitToLeafObject() { place_ = objects_.Size() + 1; }
    void InitToTopObject() { place_ = 0; }
    // Begins one at that object; 0 when it isn't on the path. The first step gives its father.
    int InitToObject(const QarBaseUnknown_var& object) { return place_ = objects_.Locate(object); }
    // Steps towards the top and the leaf; null at the end.
    QarBaseUnknown* NextFatherElement()
    {
        if (place_ <= 1) return nullptr;
        return objects_[--place_];
    }
    QarBaseUnknown* NextChildElement()
    {
        if (place_ >= objects_.Size()) return nullptr;
        return objects_[++place_];
    }

    // The first object that answers the interface, the leaf before its fathers; null when none does.
    QarBaseUnknown_var Search(const IID& interfaceId) const
    {
        for (int i = objects_.Size(); i >= 1; --i)
            if (objects_[i] && objects_[i]->FindInterface(interfaceId)) return objects_[i];
        return NULL_var;
    }
    // The first element from the top that is of that class or kind; null when none is.
    QarBaseUnknown* FindElement(const char* className) const
    {
        for (int i = 1; i <= objects_.Size(); ++i)
            if (objects_[i] && objects_[i]->IsAKindOf(className)) return objects_[i];
        return nullptr;
    }

  private:
    QarListValQarBaseUnknown_var objects_;
    int place_ = 0; // of the walk
};
