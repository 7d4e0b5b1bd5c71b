#include "KnownDocument.h"

#include "QarDocumentServices.h"
#include "QarIParmPublisher.h"
#include "QarIZebRelationFactory.h"

KnownDocument::KnownDocument() : document_(QarDocumentServices::New("QarPart")) { document_->EnableUndo(1); }
KnownDocument::~KnownDocument() { QarDocumentServices::Remove(document_); }

QarListValQarBaseUnknown_var KnownDocument::Parameters() const
{
    QarListValQarISpecObject_var features;
    document_->GetLiteralsRoot()->GetDirectChildren(QarIZebParm::ClassName(), features);
    QarListValQarBaseUnknown_var parameters;
    for (const QarISpecObject_var& feature : features) parameters.Append(feature);
    return parameters;
}

static QarIZebRelation_var Place(QarDocument& document, const QarIZebRelation_var& relation)
{
    if (relation) document.GetLiteralsRoot()->Append(relation);
    return relation;
}

QarIZebRelation_var KnownDocument::AddFormula(const QarIZebParm_var& output, const char* body)
{
    QarListValQarBaseUnknown_var candidates = Parameters();
    const QarIZebRelationFactory_var factory = document_->Containers().front();
    return Place(*document_, factory->CreateFormula("", "", "", output, &candidates, body, document_->GetLiteralsRoot(),
                                                    QarZeb::True));
}

QarIZebRelation_var KnownDocument::AddRule(const char* body)
{
    QarListValQarBaseUnknown_var candidates = Parameters();
    const QarIZebRelationFactory_var factory = document_->Containers().front();
    return Place(*document_,
                 factory->CreateProgram("", "", "", &candidates, body, document_->GetLiteralsRoot(), QarZeb::True));
}

QarIZebRelation_var KnownDocument::AddCheck(const char* body)
{
    QarListValQarBaseUnknown_var candidates = Parameters();
    const QarIZebRelationFactory_var factory = document_->Containers().front();
    return Place(*document_,
                 factory->CreateCheck("", "", "", &candidates, body, document_->GetLiteralsRoot(), QarZeb::True));
}
