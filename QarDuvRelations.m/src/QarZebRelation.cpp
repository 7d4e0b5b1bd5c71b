#include "QarZebRelation.h"

#include "QarIProperty.h"
#include "QarIProxyObject.h"
#include "QarIZebFeature.h"
#include "QarIZebKnowledgeMorlanLink.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarRelationEndEvalListener.h"
#include "QarSession.h"
#include "QarSpecUpdate.h"
#include "QarZebContextParmWrapper.h"
#include "QarZebLinkedRelations.h"
#include "QarZebParmFunctions.h"
#include "QarZebRecordChange.h"
#include "QarZebRelationOrder.h"
#include "QarZebSpecKeys.h"
#include "QarosNameOf.h"
#include "QarosProduct.h"

#include <algorithm>
#include <unordered_set>

QarZebRelation::QarZebRelation() : in_{QARZEB_SPECKEY_relparamin}, out_{QARZEB_SPECKEY_relparamout} {}

QarZebRelation::~QarZebRelation()
{
    QarZebRelationOrder::Leave(*this);
    if (Has(KnownToPublications)) QarZebLinkedRelations::Remove(*this);
}

void QarZebRelation::ChangeComponentState(int from, int to)
{
    constexpr int inMemory = 1;
    feature_ = to == inMemory ? QarSpecObject::Of(this) : nullptr;
    if (feature_)
        QarSpecUpdate::LetMarksWait(*feature_);
    else
        QarZebRelationOrder::Leave(*this);
    QarZebDescendants::ChangeComponentState(from, to);
}

// Inputs and outputs, as they are read from the feature

void QarZebRelation::ParameterList::Empty()
{
    parameters.RemoveAll();
    positions.clear();
    published.reset();
    entries = -1;
    isComplete = false;
}

// Of the parameter that comes next.
void QarZebRelation::ParameterList::NotePosition(int position)
{
    const int place = AsStored().Size() + 1;
    if (positions.empty() && position == place) return;
    while (static_cast<int>(positions.size()) < place - 1) positions.push_back(static_cast<int>(positions.size()) + 1);
    positions.push_back(position);
}

void QarZebRelation::ParameterList::Drop(int place)
{
    for (int i = static_cast<int>(positions.size()) + 1; i <= parameters.Size(); ++i) positions.push_back(i);
    positions.erase(positions.begin() + place - 1);
    for (QarListValQarBaseUnknown_var* list : {&parameters, &published->stored, &published->publications})
        list->RemovePosition(place);
    isComplete = false;
}

int QarZebRelation::CountEntries(const ParameterList& list) const
{
    return feature_ ? feature_->GetListSize(list.key) : 0;
}

// Another document that opens or closes may give parameters, or take them away. One that has let go of its parameters
// doesn't hear that they are deleted.
QarZebRelation::ParameterList& QarZebRelation::ReadIfChanged(ParameterList& list) const
{
    list.version = feature_ ? feature_->VersionOfAttributes() : 0;
    const int entries = CountEntries(list);
    const unsigned session = QarSession::GetPtrSession()->Changes();
    const bool dependsOnSession = !list.isComplete || sessionSubscription_;
    const bool isKnown = list.entries == entries && (!dependsOnSession || list.session == session);
    if (isKnown && (Has(Subscribed) || std::ranges::none_of(list.parameters, &QarBaseUnknown::IsNull))) return list;
    list.Empty();
    ++readings_;
    all_.RemoveAll();
    allAsStored_.RemoveAll();
    if (&list == &in_) Set(ParametersAmongInputs, false);
    list.entries = entries;
    list.session = session;
    list.isComplete = true;
    for (int position = 1; position <= entries; ++position) ReadEntry(list, position);
    return list;
}

void QarZebRelation::ReadEntry(ParameterList& list, int position) const
{
    const auto behindLink = [&](const QarBaseUnknown_var& object) {
        if (!QarIZebKnowledgeMorlanLink_var(object)) return object;
        return QarBaseUnknown_var(QarJuxServices::getParmFromSemanticLink(object, feature_));
    };
    QarBaseUnknown_var stored, shown;
    QarJuxServices::GetParameter(stored, feature_, list.key, position);
    const QarIZebParm_var own = stored, published = BehindLink(own);
    const bool isLink = published != own;
    if (own)
        shown = published;
    else
        QarJuxServices::GetParameterFromPublication(shown, stored);
    shown = behindLink(shown);
    QarIZebParm_var parameter;
    const QarZeb::Boolean isParameter = ParameterFromSpec(shown, parameter);
    if (shown) NoteContent(list, isParameter, shown);
    list.isComplete &= !!parameter;
    if (!parameter) return;

    if (isLink && !list.published) list.published.reset(new ParameterList::Published{list.parameters, list.parameters});
    list.NotePosition(position);
    list.parameters.Append(parameter);
    if (!list.published) return;
    QarBaseUnknown_var publication = parameter;
    if (isLink) QarJuxServices::GetParameterPublication(publication, feature_, list.key, position);
    list.published->stored.Append(isLink ? stored : QarBaseUnknown_var(parameter));
    list.published->publications.Append(publication);
    if (isLink) Set(TechnoInside);
}

QarIZebParm_var QarZebRelation::ParameterAt(ParameterList& list, int position) const
{
    const QarListValQarBaseUnknown_var& parameters = Read(list).parameters;
    int place = position;
    if (!list.positions.empty()) {
        const auto found = std::ranges::lower_bound(list.positions, position);
        if (found == list.positions.end() || *found != position) return NULL_var;
        place = static_cast<int>(found - list.positions.begin()) + 1;
    }
    return place >= 1 && place <= parameters.Size() ? parameters[place] : QarBaseUnknown_var();
}

int QarZebRelation::Locate(ParameterList& list, const QarBaseUnknown_var& object) const
{
    if (const int position = feature_->Locate(list.key, object)) return position;
    const int place = Has(KnownToPublications) && Read(list).published ? list.parameters.Locate(object) : 0;
    return place ? list.PositionOf(place) : 0;
}

void QarZebRelation::NoteContent(const ParameterList& list, bool isParameter, const QarBaseUnknown_var& object) const
{
    if (!isParameter) {
        Set(FeaturesInside);
        if (QarJuxServices::IsaDeletedFeature(object)) Set(DeletedFeaturesInside);
    } else if (&list == &in_) {
        Set(ParametersAmongInputs);
    }
}

bool QarZebRelation::Contains(Flag flag) const
{
    Read(in_);
    Read(out_);
    return Has(flag);
}

void QarZebRelation::EmptyLists()
{
    in_.Empty();
    out_.Empty();
    all_.RemoveAll();
    allAsStored_.RemoveAll();
    modified_.RemoveAll();
    alreadyValuated_.RemoveAll();
    Set(TechnoInside | FeaturesInside | DeletedFeaturesInside | ParametersAmongInputs, false);
}

QarListValQarBaseUnknown_var* QarZebRelation::Parameters() const
{
    const QarListValQarBaseUnknown_var &in = *InParameters(), &out = *OutParameters();
    if (all_.Size() || (!in.Size() && !out.Size())) return &all_;
    QarListValQarBaseUnknown_var outputs = out;
    outputs.RemoveDuplicates();
    std::unordered_set<const QarBaseUnknown*> known;
    for (const QarBaseUnknown_var& output : outputs) known.insert(output->Identity());
    for (const QarBaseUnknown_var& input : in)
        if (!known.contains(input->Identity())) all_.Append(input);
    for (const QarBaseUnknown_var& output : outputs) all_.Append(output);
    return &all_;
}

QarListValQarBaseUnknown_var* QarZebRelation::ParametersAndPubs() const
{
    const QarListValQarBaseUnknown_var &in = *InParametersAndPubs(), &out = *OutParametersAndPubs();
    if (allAsStored_.Size()) return &allAsStored_;
    allAsStored_ = in;
    for (const QarBaseUnknown_var& output : out) allAsStored_.Append(output);
    allAsStored_.RemoveDuplicates();
    return &allAsStored_;
}

QarListValQarBaseUnknown_var* QarZebRelation::ModifiedParms() const
{
    modified_.RemoveDuplicates();
    return &modified_;
}

// Parameters and what stands behind them

QarZeb::Boolean QarZebRelation::ParameterFromSpec(const QarBaseUnknown_var& object, QarIZebParm_var& parameter)
{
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

bool QarZebRelation::AreSame(const QarIZebParm_var& a, const QarIZebParm_var& b)
{
    QarBaseUnknown_var first, second;
    UnderlyingSpec(a, first);
    UnderlyingSpec(b, second);
    if (a == b || (first && first == second)) return true;
    const QarISpecObject_var feature = FeatureBehind(a);
    return feature && feature == FeatureBehind(b);
}

QarISpecObject_var QarZebRelation::FeatureBehind(const QarIZebParm_var& parameter)
{
    if (const QarISpecObject_var target = QarTargetOf<QarISpecObject>(parameter)) return target;
    QarBaseUnknown_var object;
    UnderlyingSpec(parameter, object);
    if (const QarISpecObject_var feature = object) return feature;
    const QarIZebParm_var published = BehindLink(parameter);
    return published != parameter ? FeatureBehind(published) : QarISpecObject_var();
}

int QarZebRelation::ParmIsaPublication(const QarIZebParm_var& parameter) const
{
    for (ParameterList* list : {&Read(in_), &Read(out_)}) {
        const int place = list->parameters.Locate(parameter);
        if (!place) continue;
        const QarIZebParm_var stored = list->AsStored()[place];
        return QarZeb_IsTechno(stored) || QarCast<QarZebContextParmWrapper>(stored->GetImpl());
    }
    return 0;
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
    if (parameter && parameter->UserAccess() == QarIZebParm::ParmUser)
        QarZebRecordChange(GetContainer(), feature_, child, QarZebChangeKind::Change, "Ajout dans relation");
    QarZebDescendants::Append(child);
}

void QarZebRelation::RemoveChild(const QarISpecObject_var& child)
{
    const QarIZebParm_var parameter = child;
    if (parameter && parameter->UserAccess() == QarIZebParm::ParmUser)
        QarZebRecordChange(GetContainer(), feature_, child, QarZebChangeKind::Change, "Suppression dans relation");
    QarZebDescendants::RemoveChild(child);
}

QarIParmPublisher_var QarZebRelation::Root() { return QarZebParmServices::GetRootFather(feature_); }

void QarZebRelation::GetInformation(QarUnicodeString& type, QarUnicodeString& name, QarUnicodeString& product)
{
    type = QarGetNlsString("QarZebErrors", "PublicationType");
    name = Name();
    const QarISpecObject_var father = GetFather();
    const QarosProduct_var owner = father ? father->GetFather() : father;
    if (owner) product = QarosNameOf(owner);
}
