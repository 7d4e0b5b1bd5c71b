#include "QarIRedrawEvent.h"
#include "QarISpecAttrTechno.h"
#include "QarJuxServices.h"
#include "QarPrdTLObject.h"
#include "QarSpecObject.h"
#include "QarZebLinkedRelations.h"
#include "QarZebParmFunctions.h"
#include "QarZebParmTechno.h"
#include "QarZebRelation.h"
#include "QarosNameOf.h"
#include "QarosProduct.h"

// Inputs and outputs that other products publish. The relation stores the link to the publication and computes with the
// parameter behind it. The product structure tells when something on the way gets another name or goes. A path has the
// form "Product:Plane!Product:Wing!Publication:Span".

namespace
{
// Replaces what stands between that place and the next step.
QarUnicodeString WithName(const QarUnicodeString& path, int start, const QarUnicodeString& name)
{
    const int end = path.SearchSubString("!", start);
    QarUnicodeString rest;
    if (end >= 0) rest = path.SubString(end, path.GetLengthInChar() - end);
    return path.SubString(0, start) + name + rest;
}

// Where the name of that step begins, -1 when there are fewer.
int StartOfStep(const QarUnicodeString& path, int step)
{
    int start = 0;
    for (int i = 1; i < step; ++i) {
        const int end = path.SearchSubString("!", start);
        if (end < 0) return -1;
        start = end + 1;
    }
    const int colon = path.SearchSubString(":", start), next = path.SearchSubString("!", start);
    return colon >= 0 && (next < 0 || colon < next) ? colon + 1 : start;
}
} // namespace

QarIZebParm_var QarZebRelation::BehindLink(const QarIZebParm_var& parameter)
{
    const auto* link = parameter ? QarCast<QarZebParmTechno>(parameter->GetImpl()) : nullptr;
    return link ? link->GetFinalParameter() : parameter;
}

QarIZebParm_var QarZebRelation::AsStored(const QarIZebParm_var& parameter) const
{
    for (ParameterList* list : {&Read(in_), &Read(out_)})
        if (const int place = list->published ? list->parameters.Locate(parameter) : 0) return list->AsStored()[place];
    return parameter;
}

// Back links

void QarZebRelation::PutInverseLink(const QarBaseUnknown_var& publication, int depth)
{
    if (QarIPublicationImpacts_var(feature_))
        QarMake<QarPrdTLObject>()->RecordInverseLink(feature_, publication, depth);
}

void QarZebRelation::TellPublicationOf(const QarIZebParm_var& link, const QarBaseUnknown* leaving)
{
    QarBaseUnknown_var publication, parameter;
    int depth = 0;
    if (!QarZeb_IsTechno(link)) return;
    Set(KnownToPublications);
    QarJuxServices::GetInfosFromParmTechno(publication, parameter, depth, link, feature_);
    if (!publication || publication == leaving) return;
    QarZebLinkedRelations::Add(QarSpecObject::Of(parameter), *this);
    PutInverseLink(publication, depth);
}

void QarZebRelation::TellPublications(const QarBaseUnknown* leaving)
{
    LeavePublications();
    if (!Read(in_).isComplete || !Read(out_).isComplete) {
        Set(KnownToPublications);
        QarZebLinkedRelations::AddWaiting(*this);
    }
    if (!HasTechnoInside()) return;
    for (ParameterList* list : {&in_, &out_})
        for (const QarBaseUnknown_var& link : QarListValQarBaseUnknown_var(list->AsStored()))
            TellPublicationOf(link, leaving);
}

void QarZebRelation::LeavePublications()
{
    if (!Has(KnownToPublications)) return;
    Set(KnownToPublications, false);
    QarZebLinkedRelations::Remove(*this);
    QarMake<QarPrdTLObject>()->RemoveInverseLinks(feature_);
}

void QarZebRelation::RenewPublications(const QarBaseUnknown* leaving)
{
    if (Has(KnownToPublications)) TellPublications(leaving);
}

// Other names

// Each stored link gets the new path. The lists aren't read anew: other links may still have the old name, and would
// not be found.
template <class Change>
void QarZebRelation::ChangeLinks(const QarBaseUnknown_var& publication, const Change& change)
{
    const QarISpecAttrTechno_var links = feature_;
    if (!links) return;
    bool isAnyChanged = false;
    for (ParameterList* list : {&in_, &out_}) {
        if (!list->published && !Read(*list).published) continue;
        auto& [stored, publications] = *list->published;
        for (int place = publications.Locate(publication); place; place = publications.Locate(publication, place + 1)) {
            const int position = list->PositionOf(place);
            QarUnicodeString path;
            links->GetLinkText(list->key, path, position);
            if (change(path) == path) continue;
            links->SetLinkText(list->key, position, change(path));
            QarBaseUnknown_var renamed;
            QarJuxServices::GetParameter(renamed, feature_, list->key, position);
            if (renamed) stored[place] = renamed;
            isAnyChanged = true;
        }
    }
    if (!isAnyChanged) return;
    allAsStored_.RemoveAll();
    QarRedraw(feature_);
}

void QarZebRelation::ChangePath(QarBaseUnknown_var& publication, QarBaseUnknown_var& product, int depth)
{
    const QarosProduct_var named = product;
    if (!named || !publication || !feature_) return;
    ChangeLinks(publication, [&](const QarUnicodeString& path) {
        const int start = StartOfStep(path, depth);
        return start < 0 ? path : WithName(path, start, QarosNameOf(named));
    });
}

void QarZebRelation::ChangePubName(QarUnicodeString& newName, QarBaseUnknown_var& publication,
                                   QarBaseUnknown_var& product)
{
    if (!QarosProduct_var(product) || !publication || !feature_) return;
    ChangeLinks(publication, [&](const QarUnicodeString& path) {
        const QarUnicodeString step = "!Publication:";
        const int start = path.SearchSubString(step);
        return start < 0 ? path : WithName(path, start + step.GetLengthInChar(), newName);
    });
}

QarBaseUnknown_var QarZebRelation::PublicationOf(const QarIZebParm_var& parameter) const
{
    for (const ParameterList* list : {&Read(in_), &Read(out_)})
        if (const int place = list->published ? list->parameters.Locate(parameter) : 0;
            place && QarZeb_IsTechno(list->published->stored[place]))
            return list->published->publications[place];
    return NULL_var;
}

// The publication goes, or what it shows. The relation keeps the link, in case it comes back.
void QarZebRelation::WarnOrDelete(QarBaseUnknown* publication)
{
    if (!feature_ || !publication) return;
    for (const auto& [list, mode] : {std::pair(&in_, 1), {&out_, 2}}) {
        const auto locate = [&] { return list->published ? list->published->publications.Locate(publication) : 0; };
        Read(*list);
        while (const int place = locate()) {
            const QarIZebParm_var parameter = list->parameters[place];
            QarBaseUnknown_var stored;
            const bool isParameter = UnderlyingSpec(parameter, stored);
            RemoveCB(parameter, mode, isParameter, stored);
            if (list == &out_ && parameter->Relation() == this) parameter->SetRelation(NULL_var, QarZeb::False);
            list->Drop(place);
            ++readings_;
        }
    }
    RenewPublications(publication);
}
