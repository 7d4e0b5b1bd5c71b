#include "KnownDocument.h"

#include "QarDocumentServices.h"
#include "QarIParmPublisher.h"
#include "QarIZebRelationFactory.h"
#include "QarZebChildParameter.h"
#include "TestFolder.h"

KnownDocument::KnownDocument() : document_(QarDocumentServices::New("QarPart")) { document_->EnableUndo(1); }
KnownDocument::~KnownDocument() { QarDocumentServices::Remove(document_); }

namespace
{
QarListValQarBaseUnknown_var ParametersOf(QarDocument& document)
{
    QarListValQarISpecObject_var features;
    document.GetLiteralsRoot()->GetDirectChildren(QarIZebParm::ClassName(), features);
    QarListValQarBaseUnknown_var parameters;
    for (const QarISpecObject_var& feature : features) parameters.Append(feature);
    return parameters;
}

QarIZebRelation_var Place(QarDocument& document, const QarIZebRelation_var& relation)
{
    if (relation) document.GetLiteralsRoot()->Append(relation);
    return relation;
}
} // namespace

QarIZebRelation_var KnownDocument::AddFormula(const QarIZebParm_var& output, const char* body)
{
    QarListValQarBaseUnknown_var candidates = ParametersOf(*document_);
    const QarIZebRelationFactory_var factory = document_->Containers().front();
    return Place(*document_, factory->CreateFormula("", "", "", output, &candidates, body, document_->GetLiteralsRoot(),
                                                    QarZeb::True));
}

QarIZebRelation_var KnownDocument::AddRule(const char* body)
{
    QarListValQarBaseUnknown_var candidates = ParametersOf(*document_);
    const QarIZebRelationFactory_var factory = document_->Containers().front();
    return Place(*document_,
                 factory->CreateProgram("", "", "", &candidates, body, document_->GetLiteralsRoot(), QarZeb::True));
}

QarIZebRelation_var KnownDocument::AddCheck(const char* body)
{
    QarListValQarBaseUnknown_var candidates = ParametersOf(*document_);
    const QarIZebRelationFactory_var factory = document_->Containers().front();
    return Place(*document_,
                 factory->CreateCheck("", "", "", &candidates, body, document_->GetLiteralsRoot(), QarZeb::True));
}

QarIZebRelation_var KnownDocument::AddConstraint(const char* body, double precision)
{
    QarListValQarBaseUnknown_var candidates = ParametersOf(*document_);
    const QarIZebRelationFactory_var factory = document_->Containers().front();
    return Place(*document_, factory->CreateOptimizationConstraint("", "", precision, 0, &candidates, body,
                                                                   document_->GetLiteralsRoot(), QarZeb::True));
}

QarISpecObject_var KnownDocument::Find(const char* name) const
{
    return QarZebFindChild(document_->GetLiteralsRoot(), name, IID_QarISpecObject);
}

void KnownDocument::Reopen()
{
    const TestFolder folder;
    const QarUnicodeString file = folder.Path("known.part");
    QarDocumentServices::SaveAs(document_, file);
    QarDocumentServices::Remove(document_);
    document_ = QarDocumentServices::Open(file);
    document_->EnableUndo(1);
}
