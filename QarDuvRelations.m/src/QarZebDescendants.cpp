/*
 * Lets a feature keep child features under the attribute that CompAttrKey gives, and names objects
 * by their path from a publisher. Appending, removing and listing go through QarZebChildren, while
 * insertion and moves work on the attribute directly. The path and function methods end in
 * QarZebParmServices, and those without a publisher put this object in its place. The collecting
 * functions at the end fill a list through a visitor that the publisher takes over its children.
 */
#include "QarZebDescendants.h"

#include "QarIInstance.h"
#include "QarISpecAttrAccess.h"
#include "QarIZebParm.h"
#include "QarSpecObject.h"
#include "QarStdVisitor.h"
#include "QarZebChildren.h"
#include "QarZebFoundObjects.h"
#include "QarZebParmServices.h"
#include "QarZebReaders.h"
#include "QarZebRecordChange.h"
#include "QarZebSpecKeys.h"

const QarUnicodeString QarZebDescendants::Separator_ = "\\";

// Children

void QarZebDescendants::Append(const QarISpecObject_var& child)
{
    QarZebChildren(GetImpl(0), CompAttrKey()).Append(child);
}

void QarZebDescendants::AddChild(const QarISpecObject_var& child, int position)
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    const QarISpecAttrKey_var key = CompAttrKey();
    if (!child || !access || !key || key->GetKind() != TCList) return;
    // The position counts from 1 and must already be taken, so nothing is added to an empty list
    // or past the last child.
    if (position < 1 || !access->GetSpecObject(key, position)) return;
    access->SetSpecObject(key, child);
    // The child is first put under the attribute and then moved to its place; position 2 is handed
    // over as 1.
    access->MoveSpecObject(key, child, position - 1);
    QarZebFoundObjects::MarkFinders(QarSpecObject::Of(child));
    if (const QarIInstance_var instance = access) instance->AdviseModification();
}

void QarZebDescendants::RemoveChild(const QarISpecObject_var& child)
{
    QarZebChildren(GetImpl(0), CompAttrKey()).Remove(child);
}

int QarZebDescendants::GetPosition(const QarISpecObject_var& child)
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    const QarISpecAttrKey_var key = CompAttrKey();
    // Without a child, access or key the answer is 0. A list gives the child's place; an attribute
    // that holds a single component gives 1, and another kind gives 0.
    if (!child || !access || !key) return 0;
    if (key->GetKind() == TCList) return access->Locate(key, child);
    return key->GetKind() == TCComponent;
}

void QarZebDescendants::ChangePosition(const QarISpecObject_var& child, int position)
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    const QarISpecAttrKey_var key = CompAttrKey();
    if (!child || !access || !key) return;
    access->MoveSpecObject(key, child, position);
    const QarISpecObject_var feature = access;
    // A set of parameters records the change on itself, a set of relations on the child that
    // moved; another feature moves its child without a record here.
    if (feature->IsSubTypeOf("ParameterSet"))
        QarZebRecordChange(feature, QarZebChangeKind::Change, "QarZebDescendants::ChangePosition (parametre)");
    else if (feature->IsSubTypeOf("RelationSet"))
        QarZebRecordChange(child, QarZebChangeKind::Change, "QarZebDescendants::ChangePosition (relation)");
}

void QarZebDescendants::GetDirectChildren(const char* interfaceName, QarListValQarISpecObject_var& children)
{
    QarZebChildren(GetImpl(0), CompAttrKey()).List(interfaceName, children);
}

void QarZebDescendants::GetAllChildren(const char* interfaceName, QarListValQarISpecObject_var& children)
{
    QarZebChildren::ListAll(*this, interfaceName, children);
}

void QarZebDescendants::VisitChildren(QarIVisitor* visitor, int recursive)
{
    QarZebChildren::Visit(*this, visitor, recursive);
}

QarIContainer_var QarZebDescendants::GetContainer()
{
    const QarISpecObject_var feature = GetSpecObject();
    return feature ? feature->GetFeatContainer() : QarIContainer_var();
}

void QarZebDescendants::LetGo(int closing)
{
    // When closing, nobody is told. Otherwise finders and readers hear of it first, and the father
    // is asked for before the base class lets go.
    if (const QarISpecObject_var feature = GetSpecObject(); feature && !closing) {
        QarZebFoundObjects::MarkFinders(QarSpecObject::Of(feature));
        QarZebTellReaders(feature->GetFather());
    }
    QarZebNaming::LetGo(closing);
}

QarISpecAttrKey_var QarZebDescendants::CommentAttrKey() const { return QARZEB_SPECKEY_relcomment; }

// Paths and roles

QarUnicodeString QarZebDescendants::ComputePathname(const QarIZebParm_var& parameter) const
{
    return ComputePathname(GetImpl(0), parameter);
}

QarUnicodeString QarZebDescendants::ComputePathname(const QarIParmPublisher_var& publisher,
                                                    const QarIZebParm_var& parameter)
{
    // The service takes the object before the publisher, the reverse of the order here; its
    // GetFunctionOnSpec takes the publisher first.
    return QarZebParmServices::GetObjectPathname(parameter, publisher);
}

QarUnicodeString QarZebDescendants::ComputeSpecPathname(const QarIParmPublisher_var& publisher,
                                                        const QarISpecObject_var& feature)
{
    return QarZebParmServices::GetObjectPathname(feature, publisher);
}

void QarZebDescendants::ComputePathname2(const QarIParmPublisher_var& publisher, const QarIZebParm_var& parameter,
                                         QarUnicodeString& text)
{
    // Writes to text instead of returning a string. The parameter is passed on as a feature, so
    // both variants share one way.
    ComputeSpecPathname2(publisher, parameter, text);
}

void QarZebDescendants::ComputeSpecPathname2(const QarIParmPublisher_var& publisher, const QarISpecObject_var& feature,
                                             QarUnicodeString& text)
{
    QarZebParmServices::GetObjectPathname(feature, publisher, text);
}

void QarZebDescendants::ComputePathnameOnSpec(const QarIParmPublisher_var& publisher, const QarISpecObject_var& feature,
                                              const QarUnicodeString&, QarUnicodeString& text)
{
    // The unnamed string has no effect, so the result is that of ComputeSpecPathname2.
    ComputeSpecPathname2(publisher, feature, text);
}

QarUnicodeString QarZebDescendants::GetFunction(const QarIZebParm_var& parameter) const
{
    return GetFunction(GetImpl(0), parameter);
}

QarUnicodeString QarZebDescendants::GetFunction(const QarIParmPublisher_var& publisher,
                                                const QarIZebParm_var& parameter)
{
    // A parameter is passed on as a feature, so both methods give the same answer for it.
    return GetFunctionOnSpec(publisher, parameter);
}

QarUnicodeString QarZebDescendants::GetFunctionOnSpec(const QarIParmPublisher_var& publisher,
                                                      const QarISpecObject_var& feature)
{
    return QarZebParmServices::GetFunctionOnSpec(publisher, feature);
}

QarUnicodeString QarZebDescendants::GetSpecFunction(const QarIParmPublisher_var& publisher,
                                                    const QarISpecObject_var& feature)
{
    // Uses a service of its own, so the answer need not be that of GetFunctionOnSpec.
    return QarZebParmServices::GetSpecFunction(publisher, feature);
}

// Collecting

void QarZebMigrateServices::GetAllChildren(const QarIParmPublisher_var& publisher, const IID& id,
                                           QarListValQarBaseUnknown_var& list)
{
    // The visitor is given the caller's list to fill during VisitChildren. The 1 asks for a
    // recursive visit; a null publisher leaves the list to the visitor's constructor alone.
    QarStdVisitor visitor(id, list);
    if (publisher) publisher->VisitChildren(&visitor, 1);
}

void QarZebMigrateServices::GetDirectChildren(const QarIParmPublisher_var& publisher, const IID& id,
                                              QarListValQarBaseUnknown_var& list)
{
    // The 0 keeps the visit to the direct children.
    QarStdVisitor visitor(id, list);
    if (publisher) publisher->VisitChildren(&visitor, 0);
}

void QarZebMigrateServices::GetAllChildrenByIntfName(const QarIParmPublisher_var& publisher, const char* interfaceName,
                                                     QarListValQarBaseUnknown_var& list)
{
    IID id;
    // A name for which no IID is found ends the call without a visit and without an error.
    if (QueryDicoIIDNameByName(interfaceName, id)) GetAllChildren(publisher, id, list);
}

void QarZebMigrateServices::GetDirectChildrenByIntfName(const QarIParmPublisher_var& publisher,
                                                        const char* interfaceName, QarListValQarBaseUnknown_var& list)
{
    IID id;
    if (QueryDicoIIDNameByName(interfaceName, id)) GetDirectChildren(publisher, id, list);
}
