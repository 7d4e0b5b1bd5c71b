/*
 * Moves relations from old documents to new ones, where an old and a new document belong together
 * if their root features have the same UUID. For each parameter whose feature lies in a replaced
 * document, the feature with the same UUID is sought in the successor and takes over. Where there
 * is none, the parameter gives way to a placeholder unless it is volatile. What a successor
 * publishes is listed once and shared by all relations of one call.
 */
#include "QarDocumentServices.h"
#include "QarIUuid.h"
#include "QarJuxServices.h"
#include "QarZebParmFunctions.h"
#include "QarZebPlaceholder.h"
#include "QarZebRelation.h"

#include <algorithm>
#include <unordered_map>

// Relations leave documents for others that carry the same features, such as their new revisions.

namespace
{
const QarUuid* UuidOf(const QarIUuid_var& object) { return object ? object->GetUuid() : nullptr; }

// From the top down to the feature.
std::vector<QarUuid> PathTo(QarISpecObject_var feature)
{
    // The given feature is part of the path, as its last entry. Features without a UUID are left
    // out.
    std::vector<QarUuid> path;
    for (; feature; feature = feature->GetFather())
        if (const QarUuid* uuid = UuidOf(feature)) path.push_back(*uuid);
    std::ranges::reverse(path);
    return path;
}

// All that a document publishes.
class PublishedFeatures
{
  public:
    // Without a root feature the map stays empty and FindCounterpart finds nothing. If two
    // features share a UUID, the first one is kept.
    explicit PublishedFeatures(QarDocument* document)
    {
        const QarIParmPublisher_var root = QarJuxServices::GetRootFeature(document);
        QarListValQarISpecObject_var features;
        if (root) root->GetAllChildren(nullptr, features);
        for (const QarISpecObject_var& feature : features)
            if (const QarUuid* uuid = UuidOf(feature)) features_.emplace(*uuid, feature);
    }

    // The feature with the same UUID. Null when there is none, or when it lies below other fathers than the old one.
    QarISpecObject_var FindCounterpart(const QarISpecObject_var& old) const
    {
        const QarUuid* uuid = UuidOf(old);
        const auto found = uuid ? features_.find(*uuid) : features_.end();
        if (found == features_.end()) return NULL_var;
        // The new fathers must be the upper part of the old ones, counted from the top. Old
        // fathers A, B accept new fathers A, B or just A, but not B or A, B, C. The size check
        // must come first, as std::equal would otherwise read past the end of the shorter old
        // path.
        const std::vector<QarUuid> fathers = PathTo(found->second->GetFather()), before = PathTo(old->GetFather());
        const bool isInPlace =
            fathers.size() <= before.size() && std::equal(fathers.begin(), fathers.end(), before.begin());
        return isInPlace ? found->second : QarISpecObject_var();
    }

  private:
    std::unordered_map<QarUuid, QarISpecObject_var, QarUuid::Hash> features_;
};

// The loaded documents among those, with the UUIDs of their roots.
std::vector<std::pair<QarUuid, QarDocument*>> Identify(const QarListPtrQarIDocId& ids)
{
    std::vector<std::pair<QarUuid, QarDocument*>> documents;
    for (QarIDocId* id : ids) {
        QarDocument* document = QarDocumentServices::GetDocumentInSession(id);
        // A null document yields a null root and so no UUID, which is why it drops out here
        // without a check of its own.
        if (const QarUuid* uuid = UuidOf(QarJuxServices::GetRootFeature(document)))
            documents.emplace_back(*uuid, document);
    }
    return documents;
}

class Rerouting
{
  public:
    Rerouting(const QarListPtrQarIDocId& oldDocuments, const QarListPtrQarIDocId& newDocuments)
    {
        // With old roots R1 and R2 and a new root R2, only the second old document gets a
        // successor; parameters from the first stay as they are.
        std::unordered_map<QarUuid, QarDocument*, QarUuid::Hash> successors;
        for (const auto& [uuid, document] : Identify(newDocuments)) successors.emplace(uuid, document);
        for (const auto& [uuid, document] : Identify(oldDocuments))
            if (const auto successor = successors.find(uuid); successor != successors.end())
                successors_.emplace(document, successor->second);
    }

    void Reroute(const QarIZebRelation_var& relation)
    {
        // The loop runs over a copy because the replacements below change the relation's
        // parameters.
        const QarListValQarBaseUnknown_var parameters = *relation->Parameters();
        for (const QarIZebParm_var parameter : parameters) {
            const QarISpecObject_var used = QarZebRelation::FeatureBehind(parameter);
            const auto successor = successors_.find(QarZebParmServices::GetDocument(used));
            // A feature without a father is left alone, as is one whose document has no successor.
            if (!used || !used->GetFather() || successor == successors_.end()) continue;
            QarIZebParm_var counterpart;
            QarZebRelation::ParameterFromSpec(Features(successor->second).FindCounterpart(used), counterpart);
            if (counterpart)
                QarZebReplaceEverywhere(relation, parameter, counterpart);
            else if (!QarZeb_IsVolatile(parameter))
                QarJuxServices::CreateCloneForRelation(relation, parameter);
        }
    }

  private:
    const PublishedFeatures& Features(QarDocument* document)
    {
        // Listing a document's features is costly, so it happens at the first request only.
        // References into an unordered_map stay valid when later documents are added.
        return features_.try_emplace(document, document).first->second;
    }

    std::unordered_map<QarDocument*, QarDocument*> successors_;
    std::unordered_map<QarDocument*, PublishedFeatures> features_;
};
} // namespace

// Null relations are skipped. S_OK tells that the lists were usable, not that anything was
// replaced.
HRESULT QarJuxServices::RerouteFormulas(QarListValQarBaseUnknown_var* relations, QarListPtrQarIDocId& oldDocuments,
                                        QarListPtrQarIDocId& newDocuments)
{
    if (!relations || !oldDocuments.Size() || !newDocuments.Size()) return E_FAIL;
    Rerouting rerouting(oldDocuments, newDocuments);
    for (const QarIZebRelation_var relation : *relations)
        if (relation) rerouting.Reroute(relation);
    return S_OK;
}
