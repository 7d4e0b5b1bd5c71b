/*
 * Keeps a relation in step with publications through links in both directions. TellPublications
 * clears what was recorded before, then registers each link again through TellPublicationOf, which
 * finds the publication and parameter behind it and records the inverse link. The flag
 * isKnownToPublications_ is shared by these methods and decides whether there is anything to renew
 * or withdraw. Renames edit the stored paths in place, while WarnOrDelete drops the affected
 * parameters and then rebuilds the back links without the publication that leaves.
 */
#include "QarIRedrawEvent.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"
#include "QarPrdTLObject.h"
#include "QarSpecObject.h"
#include "QarZebContextParmWrapper.h"
#include "QarZebLinkedRelations.h"
#include "QarZebParmFunctions.h"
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
    // Without a further "!" the name runs to the end of the path and nothing is put back after it.
    const int end = path.SearchSubString("!", start);
    QarUnicodeString rest;
    if (end >= 0) rest = path.SubString(end, path.GetLengthInChar() - end);
    return path.SubString(0, start) + name + rest;
}

// Where the name of that step begins, -1 when there are fewer.
int StartOfStep(const QarUnicodeString& path, int step)
{
    // Steps count from 1. For step 2 of "Product:Plane!Product:Wing!Publication:Span" the "!" at
    // 13 moves start to 14, the colon is at 21, and the answer is 22, where "Wing" begins.
    int start = 0;
    for (int i = 1; i < step; ++i) {
        const int end = path.SearchSubString("!", start);
        if (end < 0) return -1;
        start = end + 1;
    }
    const int colon = path.SearchSubString(":", start), next = path.SearchSubString("!", start);
    // A colon beyond the next "!" belongs to a later step, so a step without its own colon counts
    // as a name from its first character.
    return colon >= 0 && (next < 0 || colon < next) ? colon + 1 : start;
}
} // namespace

int QarZebRelation::ParmIsaPublication(const QarIZebParm_var& parameter) const
{
    for (QarZebRelationParameters::List* list : {&parameters_.In(), &parameters_.Out()}) {
        // Places start at 1, and 0 means that the list lacks the parameter. The same place in the
        // stored list holds the link, which is what has to be examined. Inputs are searched first
        // and the first hit decides.
        const int place = list->parameters.Locate(parameter);
        if (!place) continue;
        const QarIZebParm_var stored = list->AsStored()[place];
        return QarZeb_IsTechno(stored) || QarCast<QarZebContextParmWrapper>(stored->GetImpl());
    }
    return 0;
}

void QarZebRelation::GetInformation(QarUnicodeString& type, QarUnicodeString& name, QarUnicodeString& product)
{
    type = QarGetNlsString("QarZebErrors", "PublicationType");
    name = Name();
    const QarISpecObject_var father = GetFather();
    const QarosProduct_var owner = father ? father->GetFather() : father;
    // Without an owning product the caller's string stays as it was.
    if (owner) product = QarosNameOf(owner);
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
    // Set before the lookup, so that a link whose publication is not found, or is just leaving,
    // still gets another try from RenewPublications.
    isKnownToPublications_ = true;
    QarJuxServices::GetInfosFromParmTechno(publication, parameter, depth, link, feature_);
    if (!publication || publication == leaving) return;
    QarZebLinkedRelations::Add(QarSpecObject::Of(parameter), *this);
    PutInverseLink(publication, depth);
}

void QarZebRelation::TellPublications(const QarBaseUnknown* leaving)
{
    // Must come first: it resets the flag and removes the old inverse links, which would otherwise
    // remain beside the new ones.
    LeavePublications();
    if (!parameters_.AreComplete()) {
        isKnownToPublications_ = true;
        QarZebLinkedRelations::AddWaiting(*this);
    }
    if (!parameters_.HaveLinks()) return;
    for (const QarBaseUnknown_var& link : QarListValQarBaseUnknown_var(*ParametersAndPubs()))
        TellPublicationOf(link, leaving);
}

void QarZebRelation::LeavePublications()
{
    // The exchange makes a second call do nothing, and clears the flag for TellPublications to set
    // again.
    if (!std::exchange(isKnownToPublications_, false)) return;
    QarZebLinkedRelations::Remove(*this);
    QarMake<QarPrdTLObject>()->RemoveInverseLinks(feature_);
}

void QarZebRelation::RenewPublications(const QarBaseUnknown* leaving)
{
    if (isKnownToPublications_) TellPublications(leaving);
}

// Other names

void QarZebRelation::ChangePath(QarBaseUnknown_var& publication, QarBaseUnknown_var& product, int depth)
{
    const QarosProduct_var named = product;
    if (!named || !publication || !feature_) return;
    const bool isChanged = parameters_.ChangePaths(publication, [&](const QarUnicodeString& path) {
        const int start = StartOfStep(path, depth);
        // A path with fewer steps than depth comes back unchanged.
        return start < 0 ? path : WithName(path, start, QarosNameOf(named));
    });
    if (isChanged) QarRedraw(feature_);
}

void QarZebRelation::ChangePubName(QarUnicodeString& newName, QarBaseUnknown_var& publication,
                                   QarBaseUnknown_var& product)
{
    if (!QarosProduct_var(product) || !publication || !feature_) return;
    const bool isChanged = parameters_.ChangePaths(publication, [&](const QarUnicodeString& path) {
        const QarUnicodeString step = "!Publication:";
        // The leading "!" is part of the search, so the name starts 13 characters after the hit:
        // at 26 + 13 = 39 for "Span" in the path above.
        const int start = path.SearchSubString(step);
        return start < 0 ? path : WithName(path, start + step.GetLengthInChar(), newName);
    });
    if (isChanged) QarRedraw(feature_);
}

// The publication goes, or what it shows. The relation keeps the link, in case it comes back.
void QarZebRelation::WarnOrDelete(QarBaseUnknown* publication)
{
    if (!feature_ || !publication) return;
    for (const QarIZebArg::Mode mode : {QarIZebArg::In, QarIZebArg::Out}) {
        QarZebRelationParameters::List& list = parameters_.Of(mode);
        // Each Drop may shift the places and the publication may occur more than once, so the
        // search starts afresh until it finds none.
        while (const int place = list.PlaceOfPublication(publication)) {
            const QarIZebParm_var parameter = list.parameters[place];
            QarBaseUnknown_var stored;
            const bool isParameter = UnderlyingSpec(parameter, stored);
            RemoveCB(parameter, mode, isParameter, stored);
            // An output that another relation drives by now keeps its driver.
            if (mode == QarIZebArg::Out && parameter->Relation() == this)
                parameter->SetRelation(NULL_var, QarZeb::False);
            parameters_.Drop(mode, place);
        }
    }
    RenewPublications(publication);
}
