/*
 * Follows a path of names, parted by backslashes, from a start object down to the object or value
 * at its end. Find takes the names in turn, with next_ as the 1-based position of the name sought.
 * For each, Seek sets what is wanted and has the reached object send its children to Visit, which
 * puts the match in reached_. CorrectPath goes on from the state that Find left, so it has to be
 * called after it, and can add one name that the path lacks.
 */
#include "QarJuxPathVisitor.h"

#include "QarAssemblyProduct.h"
#include "QarIAlias.h"
#include "QarIInstance.h"
#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarZebContext.h"
#include "QarZebValueServices.h"

namespace
{
constexpr const char* separator = "\\";

// Two separators in a row enclose an empty name.
QarListValQarUnicodeString Split(const QarUnicodeString& path)
{
    QarListValQarUnicodeString names;
    int first = 0;
    for (int end; (end = path.SearchSubString(separator, first)) >= 0; first = end + 1)
        names.Append(path.SubString(first, end - first));
    // There is always a last name, even if empty, so Join can rely on names[1]. A path without a
    // separator gives just one name.
    names.Append(path.SubString(first, -1));
    return names;
}

QarUnicodeString Join(const QarListValQarUnicodeString& names)
{
    QarUnicodeString path = names[1];
    for (int i = 2; i <= names.Size(); ++i) path += separator + names[i];
    return path;
}

bool IsKindOf(const QarBaseUnknown_var& object, const char* lateType)
{
    const QarBaseUnknown* main = object ? object->GetImpl(0) : nullptr;
    return main && main->IsAKindOf(lateType);
}
} // namespace

QarJuxPathVisitor::QarJuxPathVisitor(const QarIType_var& type, const QarUnicodeString& path,
                                     const QarIParmPublisher_var& start)
    : type_(type),
      endsAtValue_(type && type->IsaSortOf(QarIType_var(QarZebContext::AtomType))),
      names_(Split(path)),
      start_(start)
{
}

HRESULT QarJuxPathVisitor::Visit(QarBaseUnknown* child)
{
    const QarIAlias_var named = child;
    // Once a child is found the rest are ignored, so the first match in the order of the visit
    // wins.
    if (found_ || !named || !QarIsSameName(named->GetAlias(), name_, form_)) return S_OK;
    // A matching product is noted even if the type test below then passes it over.
    if (IsKindOf(child, QarAssemblyProduct)) previousProduct_ = std::exchange(lastProduct_, child);
    const QarIInstance_var instance = child;
    if (soughtType_ && !(instance && QarTake(instance->IsSupporting(soughtType_)))) return S_OK;
    found_ = true;
    reached_ = child;
    return S_OK;
}

bool QarJuxPathVisitor::Seek(const QarIParmPublisher_var& publisher, const QarUnicodeString& name,
                             const QarIType_var& type)
{
    name_ = name;
    soughtType_ = type;
    return QarFindInForms(name, [&](QarNameForm form) {
        form_ = form;
        // Each form of the name starts anew. If none matches, reached_ still holds the object
        // whose children were searched.
        found_ = false;
        if (publisher) publisher->VisitChildren(this, 0);
        return found_;
    });
}

// Only the last object has to be of the type.
bool QarJuxPathVisitor::SeekNext()
{
    const bool isLast = next_ == names_.Size();
    if (!Seek(reached_, names_[next_], isLast ? type_ : QarIType_var())) return false;
    ++next_;
    return true;
}

// Goes on to a child that has the same name as the reached product: a path names the two only once.
bool QarJuxPathVisitor::EnterProduct()
{
    // Leaves next_ alone, so Find seeks the same name again, now below the child. If product A
    // holds a child A that holds B, the path A\B finds no B directly below the outer A, enters the
    // inner one and finds it there.
    if (!IsKindOf(reached_, QarAssemblyProduct) || !Seek(reached_, QarAliasOf(reached_), NULL_var)) return false;
    if (!IsKindOf(reached_, "MechanicalPart")) previousProduct_ = lastProduct_ = reached_;
    return true;
}

HRESULT QarJuxPathVisitor::Find(QarBaseUnknown_var& result)
{
    result = NULL_var;
    reached_ = start_;
    // The start counts as found, since a path with a single name that ends at a value never enters
    // the loop.
    found_ = true;
    // The last name of a value is left to FindValue: of three names, the loop takes two.
    const int objects = endsAtValue_ ? names_.Size() - 1 : names_.Size();
    for (next_ = 1; next_ <= objects;)
        if (!SeekNext() && !EnterProduct()) return E_FAIL;
    result = endsAtValue_ ? FindValue(names_[names_.Size()]) : reached_;
    return result ? S_OK : E_FAIL;
}

// The attribute of the reached object, if a document holds it; else a parameter anywhere below the object.
QarBaseUnknown_var QarJuxPathVisitor::FindValue(const QarUnicodeString& name) const
{
    const QarIZebParm_var attribute = QarZebValueServices::FindAttributeValue(reached_, name, 0);
    if (QarISpecObject_var(attribute)) return attribute;
    const QarIParmPublisher_var publisher = reached_;
    QarListValQarISpecObject_var parameters;
    if (publisher) publisher->GetAllChildren(QarIZebParm::ClassName(), parameters);
    return QarFindInForms(name, [&](QarNameForm form) -> QarBaseUnknown_var {
        for (const QarIZebParm_var parameter : parameters)
            if (parameter->InternalRole() == name || QarIsSameName(parameter->RelativeName(publisher), name, form))
                return parameter;
        return NULL_var;
    });
}

HRESULT QarJuxPathVisitor::CorrectPath(QarUnicodeString& path, const QarBaseUnknown_var& target)
{
    if (!found_ && !InsertMissingName()) return E_FAIL;
    // Even a path that was followed to its end is accepted only if it leads to the target.
    if (!reached_ || !(reached_ == target)) return E_FAIL;
    path = Join(names_);
    return S_OK;
}

bool QarJuxPathVisitor::InsertMissingName()
{
    const QarIParmPublisher_var publisher = reached_;
    QarListValQarISpecObject_var children;
    if (publisher) publisher->GetDirectChildren(QarIParmPublisher::ClassName(), children);
    for (const QarISpecObject_var& child : children) {
        reached_ = child;
        if (!SeekNext()) continue;
        // SeekNext has already moved next_ on, so the child's name goes in before the one just
        // found. If A\C lacks B, C is sought with next_ at 2 and found below B, which makes next_
        // 3. B is inserted at 2, and next_ becomes 4, behind C.
        names_.InsertAt(next_ - 1, QarAliasOf(child));
        ++next_;
        while (next_ <= names_.Size())
            if (!SeekNext()) return false;
        return true;
    }
    return false;
}
