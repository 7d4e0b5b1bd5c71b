#include "QarDocumentServices.h"

#include "QarSession.h"
#include "QarStartUps.h"

#include <algorithm>

namespace
{
struct DocumentKind {
    const char* type;
    const char* container;
    const char* root;
};

constexpr DocumentKind kinds[] = {
    {"QarPart", "QarPrtCont", "MechanicalPart"},
    {"QarProduct", "QarProdCont", "AssemblyProduct"},
    {"QarDrawing", "QarFeatCont", "DrwDrawing"},
    {"QarAnalysis", "QarFeatCont", "AnalysisManager"},
};
} // namespace

QarDocument* QarDocumentServices::New(const QarUnicodeString& type)
{
    const auto kind = std::ranges::find_if(kinds, [&](const DocumentKind& known) { return type == known.type; });
    if (kind == std::end(kinds)) return nullptr;
    const auto document = QarMake<QarDocument>(type);
    QarContainer& container = document->AddContainer(kind->container);
    const QarISpecObject_var root = QarStartUps::Find(kind->root)->Instanciate("", &container);
    document->SetRoot(QarSpecObject::Of(root));
    QarSession::GetPtrSession()->Add(document);
    return document;
}

void QarDocumentServices::Remove(QarDocument* document)
{
    const QarVar<QarDocument> held = document;
    document->Close();
    QarSession::GetPtrSession()->Remove(document);
}
