#pragma once

#include "QarKnowledgeInterfaces.h"

// Owns parameters, relations and sets as its children, and is the place from which their names are seen.
class QarIParmPublisher : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIParmPublisher)

    // The child becomes the last one and gets this object as father. Taking it from another father is a move, no
    // deletion. Tells the naming manager and the instance's listeners (AdviseModification). Null is ignored.
    virtual void Append(const QarISpecObject_var& child) = 0;
    // Takes it out; a child that nobody else takes is deleted.
    virtual void RemoveChild(const QarISpecObject_var& child) = 0;
    // Appends, in stored order, the children that answer the interface; null takes all.
    virtual void GetDirectChildren(const char* interfaceName, QarListValQarISpecObject_var& children) = 0;
    // With all descendants, parents first.
    virtual void GetAllChildren(const char* interfaceName, QarListValQarISpecObject_var& children) = 0;
    // Whether a new parameter may be appended here; else it goes to the current set.
    virtual unsigned char AllowUserAppend() const = 0;
    virtual QarIContainer_var GetContainer() = 0;
    // Visits each child in order, one level before the next. Errors of the visitor pass through.
    virtual void VisitChildren(QarIVisitor* visitor, int recursive) = 0;
};
