#pragma once

#include "QarKnowledgeInterfaces.h"

// Children of relations, sets and actions, as the feature tree and the commands that reorder them see them. Operations
// with the names of QarIParmPublisher are the same.
class QarIDescendants : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIDescendants)

    virtual void Append(const QarISpecObject_var& child) = 0;
    virtual void Prepend(const QarISpecObject_var& child) = 0;
    // Puts the child before the one at that position, counted from 1. Does nothing when there is none.
    virtual void AddChild(const QarISpecObject_var& child, int position) = 0;
    virtual void RemoveChild(const QarISpecObject_var& child) = 0;
    // Counted from 1; 0 for none.
    virtual int GetPosition(const QarISpecObject_var& child) = 0;
    // The new position is counted from 0.
    virtual void ChangePosition(const QarISpecObject_var& child, int position) = 0;
    // These two always give null and 0. Use GetDirectChildren.
    virtual QarISpecObject_var GetChildAtPosition(int position) = 0;
    virtual int GetNumberOfChildren() = 0;
    virtual void GetDirectChildren(const char* interfaceName, QarListValQarISpecObject_var& children) = 0;
    virtual void GetAllChildren(const char* interfaceName, QarListValQarISpecObject_var& children) = 0;
};
