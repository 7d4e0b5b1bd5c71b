/*
 * Decides whether an element can take the place of a relation's parameter, and carries out the
 * exchange. Test is the common check: it compares parameters by type, or picked geometry by its
 * shape, and the two Fits overloads and IsElementValidForReplace build on it or serve it.
 * FindReplacement walks up the picked path to the nearest element that fits, and falls back on
 * importing geometry from another part. Replace then swaps the parameters, or puts a placeholder
 * where the replacement is null.
 */
#include "QarZebRelationReplace.h"

#include "QarCurves.h"
#include "QarDocument.h"
#include "QarFrmEditor.h"
#include "QarIBRepAccess.h"
#include "QarIOrientationFlag.h"
#include "QarIPathAccess.h"
#include "QarISpecImportManager.h"
#include "QarIZebRelationExp.h"
#include "QarIZebType.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebDrivers.h"
#include "QarZebPlaceholder.h"
#include "QarZebRaiseExc.h"
#include "QarZebRelation.h"
#include "QarZebRelationKind.h"
#include "QarZebSwitches.h"

#include <algorithm>
#include <string_view>

QAR_EXTENSION(QarZebRelationReplace, "Relation", "ConstraintSatisfaction", "EquivalentDimensions");

namespace
{
// Geometry

QarIZebType_var TypeOf(const QarIBRepAccess_var& geometry)
{
    const auto find = [&](const char* name) { return QarIZebType_var(QarParmDictionary::FindType(name)); };
    switch (geometry->GetDimension()) {
    case 0:
        return find("Point");
    case 1:
        // The special shapes are asked for first, and "Curve" or "Surface" is what remains for the
        // others.
        if (geometry->FindInterface(IID_QarLine)) return find("Line");
        return find(geometry->FindInterface(IID_QarCircle) ? "Circle" : "Curve");
    case 2:
        return find(geometry->FindInterface(IID_QarPlane) ? "Plane" : "Surface");
    default:
        return NULL_var;
    }
}

QarPathElement* ActivePath()
{
    const QarFrmEditor* editor = QarFrmEditor::GetCurrentEditor();
    return editor ? editor->GetUIActivePath() : nullptr;
}

// Whether the element lies in another document than what the user works on. Geometry of the same document is chosen
// through the feature that makes it.
bool LiesInAnotherDocument(const QarILinkableObject_var& element)
{
    const QarPathElement* path = ActivePath();
    const QarILinkableObject_var active = path ? path->Search(IID_QarILinkableObject) : QarBaseUnknown_var();
    // Without an active object the answer is false. With one, an element that is not linkable
    // counts as lying elsewhere.
    return active && (!element || element->GetDocument() != active->GetDocument());
}

QarBaseUnknown_var Oriented(const QarBaseUnknown_var& element)
{
    QarBaseUnknown_var object;
    const QarIOrientationFlag_var orientation = element;
    // The oriented object is taken when the flag is set, the call succeeds and it yields
    // something; otherwise the element itself goes on.
    const bool isOriented =
        orientation && orientation->GetFlag() && SUCCEEDED(orientation->GetOrientedObject(object)) && object;
    return isOriented ? object : element;
}

bool ArePartsApart(const QarILinkableObject_var& a, const QarILinkableObject_var& b)
{
    const QarDocument *first = QarZebParmServices::GetDocument(a), *second = QarZebParmServices::GetDocument(b);
    const auto isPart = [](const QarDocument* document) {
        // The string_view makes this a comparison of characters, not of addresses. A null document
        // is no part.
        return document && document->IsA() == std::string_view("QarPart");
    };
    return first != second && isPart(first) && isPart(second);
}
} // namespace

// Whether it may come

bool QarZebRelationReplace::Fits(const QarIZebParm_var& parameter, const QarIZebParm_var& old) const
{
    if (QarZebExprServices::IsKind(parameter->Type(), old->Type())) return true;
    QarBaseUnknown_var object;
    // When UnderlyingSpec answers true, the type mismatch is final. Otherwise the relation's
    // expression is asked whether it can still work with the new parameter.
    return !QarZebRelation::UnderlyingSpec(parameter, object) &&
           QarJuxServices::CheckExpressionForReplace(GetImpl(0), parameter, old);
}

HRESULT QarZebRelationReplace::Test(const QarBaseUnknown_var& element, const QarBaseUnknown_var& old, Geometry geometry,
                                    int& valid) const
{
    // This also sets valid to 0 for the failure below. E_FAIL means that the two could not be
    // compared, whereas S_OK with 0 means that they were compared and refused.
    valid = element && element == old;
    if (valid) return S_OK;
    QarIZebParm_var parameter = element, oldParameter = old;
    if (!parameter || !oldParameter) {
        // If either one is not a parameter itself, both are looked up again through their objects.
        QarZebRelation::ParameterFromSpec(element, parameter);
        QarZebRelation::ParameterFromSpec(old, oldParameter);
        const QarIBRepAccess_var picked = element;
        // Geometry is judged by its shape alone: a picked circle from another document fits where
        // the old type accepts "Circle". Under Geometry::Ignored this is passed over, and the
        // element has to qualify as a feature.
        if (picked && oldParameter && geometry == Geometry::Tested) {
            valid = LiesInAnotherDocument(element) && QarZebExprServices::IsKind(TypeOf(picked), oldParameter->Type());
            return S_OK;
        }
        if (!QarISpecObject_var(element) || !QarISpecObject_var(old)) return E_FAIL;
    }
    valid = Fits(parameter, oldParameter);
    return S_OK;
}

bool QarZebRelationReplace::Fits(const QarBaseUnknown_var& element, const QarBaseUnknown_var& old,
                                 Geometry geometry) const
{
    int valid = 0;
    // A failed comparison and a refusal both come out as false.
    return SUCCEEDED(Test(element, old, geometry, valid)) && valid;
}

HRESULT QarZebRelationReplace::IsElementValidForReplace(const QarUnicodeString&, const QarBaseUnknown_var& element,
                                                        QarUnicodeString&, int& valid, const QarBaseUnknown_var& old)
{
    return Test(element, old, Geometry::Tested, valid);
}

// Replacing

HRESULT QarZebRelationReplace::Replace(const QarUnicodeString&, QarBaseUnknown_var& element,
                                       const QarBaseUnknown_var& old)
{
    // Orientation is resolved before the comparison with old, so choosing the same oriented object
    // again changes nothing.
    const QarBaseUnknown_var replacement = Oriented(element);
    if (replacement && replacement == old) return S_OK;
    const QarIZebRelation_var relation = GetImpl(0);
    QarIZebParm_var oldParameter, newParameter;
    QarZebRelation::ParameterFromSpec(old, oldParameter);
    if (!relation || !oldParameter) return E_FAIL;
    if (!replacement) return QarZebVersion11 ? ReplaceDeleted(relation, oldParameter) : E_FAIL;

    QarZebRelation::ParameterFromSpec(replacement, newParameter);
    // A parameter that is read-only or has a driver cannot also be written by this relation. If
    // the relation is active and the old parameter is its output, nothing is exchanged, yet the
    // answer is S_OK.
    const bool isDriven = newParameter->UserAccess() == QarIZebParm::ParmRead || QarZebDriverOf(*newParameter);
    if (isDriven && relation->IsActivated() && QarZebRelation::IsOutput(*relation, oldParameter)) return S_OK;
    QarZebReplaceEverywhere(relation, oldParameter, newParameter);
    return S_OK;
}

HRESULT QarZebRelationReplace::ReplaceDeleted(const QarIZebRelation_var& relation, const QarIZebParm_var& old) const
{
    // A formula must keep a real output, so a placeholder is refused there.
    if (QarZebIsFormula(relation) && QarZebRelation::IsOutput(*relation, old)) return E_FAIL;
    QarBaseUnknown_var object;
    const bool isValue =
        QarZebRelation::UnderlyingSpec(old, object) && QarZebExprServices::IsKind(old->Type(), QarZebContext::AtomType);
    // What is neither a value nor backed by a feature offers nothing to model a placeholder on.
    if (!isValue && !QarISpecObject_var(object)) return E_FAIL;
    // A value's placeholder is made from the old parameter, a feature's from the object and its
    // main type.
    const QarIZebParm_var placeholder =
        isValue ? QarZebMakePlaceholder(relation, old)
                : QarZebMakePlaceholderOfFeature(relation, object, QarZebValueServices::MainTypeOfObject(object));
    if (!placeholder) QarZebRaiseExc::RaiseAssertFailed();
    QarZebPutPlaceholder(relation, old, placeholder);
    return S_OK;
}

// What the user picks

HRESULT QarZebRelationReplace::FindReplacement(const QarUnicodeString&, QarIPathAccess* source,
                                               const QarBaseUnknown_var& old, QarBaseUnknown_var& chosen)
{
    const QarVar<QarPathElement> path = QarTake(source ? source->GetPath() : nullptr);
    if (!path) return E_FAIL;
    // The walk goes from the leaf towards the root, so the innermost fitting element wins. The
    // leaf is kept in picked because the loop uses up the path.
    path->InitToLeafObject();
    const QarBaseUnknown_var picked = path->NextFatherElement();
    for (QarBaseUnknown_var object = picked; object; object = path->NextFatherElement()) {
        // Geometry is left out here so that the feature which makes it is found further up,
        // instead of the bare face or edge.
        if (!Fits(object, old, Geometry::Ignored)) continue;
        chosen = object;
        return S_OK;
    }
    // Reached when nothing on the path fits. Bare geometry is then accepted if it lies in a
    // different part document than old and its shape matches.
    if (!ArePartsApart(picked, old) || !Fits(picked, old, Geometry::Tested)) return E_FAIL;
    const QarISpecImportManager_var imports = path;
    // The import has to succeed before chosen is set, so on failure the caller's value is
    // untouched.
    if (!imports || !imports->Import(path, ActivePath())) return E_FAIL;
    chosen = picked;
    return S_OK;
}
