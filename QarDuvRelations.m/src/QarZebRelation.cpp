/*
 * Ties a relation to its feature and tells what its parameters stand for. The feature is taken up
 * when the component comes into memory and dropped in other states, and the parameters and the
 * place in the order follow it. Meant and StoredChangedLists both rest on FeatureBehind, which
 * looks through references and links. Changes to children are recorded first and then left to the
 * descendants' part.
 */
#include "QarZebRelation.h"

#include "QarIProxyObject.h"
#include "QarIZebFeature.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarRelationEndEvalListener.h"
#include "QarSpecUpdate.h"
#include "QarZebLinkedRelations.h"
#include "QarZebRecordChange.h"
#include "QarZebRelationOrder.h"
#include "QarZebSpecKeys.h"

#include <algorithm>

QarZebRelation::QarZebRelation() = default;

QarZebRelation::~QarZebRelation()
{
    QarZebRelationOrder::Leave(*this);
    if (isKnownToPublications_) QarZebLinkedRelations::Remove(*this);
}

void QarZebRelation::ChangeComponentState(int from, int to)
{
    // Outside memory feature_ is null, so methods that use it have to reckon with that.
    feature_ = to == inMemory ? QarSpecObject::Of(this) : nullptr;
    parameters_.SetFeature(feature_);
    if (feature_)
        QarSpecUpdate::LetMarksWait(*feature_);
    else
        QarZebRelationOrder::Leave(*this);
    QarZebDescendants::ChangeComponentState(from, to);
}

// What it knows of its inputs and outputs

void QarZebRelation::EmptyLists()
{
    parameters_.Forget();
    if (!isTakingCopy_) modified_.RemoveAll(); // else it goes on with the others
}

int QarZebRelation::HasInParametersInside() const
{
    QarBaseUnknown_var object;
    return std::ranges::any_of(*InParameters(),
                               [&](const QarIZebParm_var& input) { return UnderlyingSpec(input, object); });
}

QarListValQarBaseUnknown_var* QarZebRelation::ModifiedParms() const
{
    // Duplicates are taken out when the list is read. The pointer leads to the member itself, so
    // the caller must not delete it, and EmptyLists may empty it later.
    modified_.RemoveDuplicates();
    return &modified_;
}

// Parameters and what stands behind them

QarZeb::Boolean QarZebRelation::ParameterFromSpec(const QarBaseUnknown_var& object, QarIZebParm_var& parameter)
{
    // True comes back only for an object that is itself a parameter and not a feature as well.
    // Other objects get a volatile reference that stands for them, and no object gives no
    // parameter.
    parameter = object;
    if (parameter) return QarIZebFeature_var(object) ? QarZeb::False : QarZeb::True;
    if (!object) return QarZeb::False;
    parameter = QarParmDictionary::GetVolatileFactory()->CreateObjectReference(object);
    parameter->SetUserAccess(QarIZebParm::ParmRead); // a text can't make it stand for another one
    return QarZeb::False;
}

QarZeb::Boolean QarZebRelation::UnderlyingSpec(const QarIZebParm_var& parameter, QarBaseUnknown_var& object)
{
    return QarJuxServices::UnderlyingSpec(parameter, object);
}

// Gives one identity to compare by: first the feature behind the parameter, then the object behind
// it, then the parameter itself. Two references to the same feature thus count as the same.
const QarBaseUnknown* QarZebRelation::Meant(const QarIZebParm_var& parameter)
{
    if (const QarISpecObject_var feature = FeatureBehind(parameter)) return feature->Identity();
    QarBaseUnknown_var object;
    UnderlyingSpec(parameter, object);
    if (object) return object->Identity();
    return parameter ? parameter->Identity() : nullptr;
}

bool QarZebRelation::IsOutput(const QarIZebRelation& relation, const QarIZebParm_var& parameter)
{
    const auto isIt = [&](const QarBaseUnknown_var& output) { return AreSame(output, parameter); };
    return std::ranges::any_of(*relation.OutParameters(), isIt);
}

QarISpecObject_var QarZebRelation::FeatureBehind(const QarIZebParm_var& parameter)
{
    if (const QarISpecObject_var target = QarTargetOf<QarISpecObject>(parameter)) return target;
    QarBaseUnknown_var object;
    UnderlyingSpec(parameter, object);
    if (const QarISpecObject_var feature = object) return feature;
    // A link may lead to another link, so the search goes on from the published parameter. It ends
    // when the parameter has nothing else behind it, that is, when it gets itself back.
    const QarIZebParm_var published = QarZebBehindLink(parameter);
    return published != parameter ? FeatureBehind(published) : QarISpecObject_var();
}

std::vector<QarVar<QarSpecObject>> QarZebRelation::StoredChangedLists() const
{
    std::vector<QarVar<QarSpecObject>> stored;
    for (const QarIZebParm_var list : ChangedLists()) {
        const QarISpecObject_var feature = FeatureBehind(list);
        // Lists without a feature are left out, so the result may be shorter than ChangedLists.
        if (QarSpecObject* found = QarSpecObject::Of(feature)) stored.emplace_back(found);
    }
    return stored;
}

bool QarZebRelation::OnlyFillsInput(const QarIZebParm_var& input) const
{
    const QarIList_var list = QarZebExprServices::ObjectIn(input);
    // A list that isn't a feature gives false here, whatever the relation does with it.
    const QarSpecObject* feature = QarSpecObject::Of(list);
    return feature && OnlyFills(*feature);
}

QarIZebParm_var QarZebRelation::CreateClone(const QarIZebParm_var& parameter)
{
    return QarJuxServices::CreateCloneForRelation(this, parameter);
}

// Children and place

QarISpecAttrKey_var QarZebRelation::CompAttrKey() { return QARZEB_SPECKEY_relcomp; }

void QarZebRelation::Append(const QarISpecObject_var& child)
{
    const QarIZebParm_var parameter = child;
    // Only parameters open to the user are recorded; those the relation makes for itself with
    // other access stay out.
    if (parameter && parameter->UserAccess() == QarIZebParm::ParmUser)
        QarZebRecordChange(GetContainer(), feature_, child, QarZebChangeKind::Change, "Ajout dans relation");
    QarZebDescendants::Append(child);
}

void QarZebRelation::RemoveChild(const QarISpecObject_var& child)
{
    const QarIZebParm_var parameter = child;
    if (parameter && parameter->UserAccess() == QarIZebParm::ParmUser)
        QarZebRecordChange(GetContainer(), feature_, child, QarZebChangeKind::Change, "Suppression dans relation");
    // The child goes after the change is recorded, so the record is made while it still belongs to
    // the relation.
    QarZebDescendants::RemoveChild(child);
}

QarIParmPublisher_var QarZebRelation::Root() { return QarZebParmServices::GetRootFather(feature_); }
