/*
 * Edits and walks the children that a publisher keeps in one of its attributes. Append,
 * AppendQuietly, Remove and List work on the feature and key given at construction and do nothing
 * when either is null. ListAll and Visit take a publisher instead and go through its own
 * GetDirectChildren, then hand each child that is a publisher its own part of the descent, so a
 * class that lists its children differently is still walked correctly.
 */
#include "QarZebChildren.h"

#include "QarGlobalFunctions2.h"
#include "QarIInstance.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecObject.h"
#include "QarIVisitor.h"
#include "QarSpecObject.h"
#include "QarZebFoundObjects.h"

#include <memory>
#include <utility>

static void AdviseModification(const QarIInstance_var& instance)
{
    if (instance) instance->AdviseModification();
}

void QarZebChildren::Append(const QarISpecObject_var& child) const
{
    if (!AppendQuietly(child)) return;
    QarZebFoundObjects::MarkFinders(QarSpecObject::Of(child));
    AdviseModification(feature_);
}

bool QarZebChildren::AppendQuietly(const QarISpecObject_var& child) const
{
    if (!child || !feature_ || !key_ || FAILED(feature_->SetSpecObject(key_, child))) return false;
    if (const QarIJuxNamingManager_var names = QarGlobalFunctions2::GetNamingManager()) names->MarkToRecompute(child);
    return true;
}

void QarZebChildren::Remove(const QarISpecObject_var& child) const
{
    if (!child || !feature_ || !key_ || !feature_->Locate(key_, child)) return;
    // Runs while the child is still in its place, as Append does it once the child is there. The
    // Locate above keeps a child of another feature from causing marks or a notification.
    QarZebFoundObjects::MarkFinders(QarSpecObject::Of(child));
    feature_->RemoveSpecObject(key_, child);
    AdviseModification(feature_);
}

void QarZebChildren::List(const char* interfaceName, QarListValQarISpecObject_var& children) const
{
    if (!feature_ || !key_) return;
    const std::unique_ptr<QarListValQarISpecObject_var> found(feature_->GetSpecObjects(key_, interfaceName));
    if (!found) return;
    // An empty list takes over the whole result without copying; one that already holds something
    // keeps it, and the new children follow.
    if (!children.Size()) return std::swap(children, *found);
    for (const QarISpecObject_var& child : *found) children.Append(child);
}

void QarZebChildren::ListAll(QarIParmPublisher& publisher, const char* interfaceName,
                             QarListValQarISpecObject_var& children)
{
    publisher.GetDirectChildren(interfaceName, children);
    QarListValQarISpecObject_var direct;
    // A second list without a filter is needed for the descent: a child that doesn't answer the
    // interface may have descendants that do.
    publisher.GetDirectChildren(nullptr, direct);
    for (const QarIParmPublisher_var child : direct)
        if (child) child->GetAllChildren(interfaceName, children);
}

void QarZebChildren::Visit(QarIParmPublisher& publisher, QarIVisitor* visitor, int recursive)
{
    if (!visitor) return;
    QarListValQarISpecObject_var children;
    publisher.GetDirectChildren(nullptr, children);
    // All children of one level are visited before any of them is descended into. A failed visit
    // ends this level and what is below it, but a caller one level up still goes on with its next
    // child.
    for (const QarISpecObject_var& child : children)
        if (FAILED(visitor->Visit(child))) return;
    if (!recursive) return;
    for (const QarIParmPublisher_var child : children)
        if (child && SUCCEEDED(visitor->VisitPublisherForRecursion(child))) child->VisitChildren(visitor, recursive);
}
