#include "QarErrorScope.h"
#include "QarJournalCall.h"
#include "QarJuxServices.h"
#include "QarZebContext.h"
#include "QarZebNamedObjects.h"
#include "QarZebParseErrors.h"
#include "QarosRelationsImpl.h"

// The collection's operations that make relations from texts.

struct QarosRelationsImpl::Definition {
    QarIZebType_var kind;
    BSTR name, comment, body;
    QarIZebParm_var output; // of a formula
};

// Finds those that the text names. True when it has told what is wrong with the text: whoever knows all names finds the
// one that is meant. Only a law declares some itself.
static bool FindNamed(const QarZebTextOfRelation& relation, QarListValQarBaseUnknown_var& named)
{
    QarErrorScope errors(QarErrorScope::HandOn);
    const bool isWrong = QarZebFindNamedObjects(relation, named) && relation.kind != QarZebContext::LawType;
    if (!isWrong) errors.Close(QarErrorScope::Forget);
    return isWrong;
}

static QarIZebRelation_var Make(QarIZebRelationFactory& factory, const QarUnicodeString& name,
                                const QarUnicodeString& comment, const QarZebTextOfRelation& relation)
{
    const auto& [kind, body, root, output, signature, formalParameters] = relation;
    QarListValQarBaseUnknown_var named;
    const bool isTold = FindNamed(relation, named);
    const QarErrorScope errors(isTold ? QarErrorScope::Forget : QarErrorScope::HandOn);
    if (output) return factory.CreateFormula(name, comment, "", output, &named, body, root, QarZeb::True);
    if (kind == QarZebContext::RelationExpCtrType)
        return factory.CreateCheck(name, comment, "", &named, body, root, QarZeb::True);
    if (kind == QarZebContext::LawType)
        return factory.CreateLaw(name, comment, "", &named, nullptr, body, root, QarZeb::True);
    return factory.CreateProgram(name, comment, "", &named, body, root, QarZeb::True);
}

QarIZebRelationExp_var QarosRelationsImpl::Make(const Definition& definition)
{
    const QarIZebRelationFactory_var factory = Factory();
    QarUnicodeString name, comment, body;
    if (!factory || FAILED(name.BuildFromBSTR(definition.name)) || FAILED(comment.BuildFromBSTR(definition.comment)) ||
        FAILED(body.BuildFromBSTR(definition.body)))
        return NULL_var;
    const QarIZebRelationExp_var made =
        ::Make(*factory, name, comment, {definition.kind, body, Root(), definition.output, NULL_var});
    if (!made) return NULL_var;
    made->SetSynchronous(QarJuxServices::GetRelationSynchronizationSetting() != 0);
    Append(made, name);
    made->CheckMagnitude();
    return made;
}

HRESULT QarosRelationsImpl::CreateFormula(BSTR name, BSTR comment, QarosParameter* output, BSTR body,
                                          QarosFormula*& formula)
{
    const QarIZebParm_var computed = output;
    if (!computed) return E_FAIL;
    QarJournalCall call(QarosRelations::ClassName(), this, "CreateFormula", name, comment, computed, body);
    return call.Return(Make({QarZebContext::RelationExpFctType, name, comment, body, computed}), formula);
}

HRESULT QarosRelationsImpl::CreateProgram(BSTR name, BSTR comment, BSTR body, QarosProgram*& program)
{
    QarJournalCall call(QarosRelations::ClassName(), this, "CreateProgram", name, comment, body);
    return call.Return(Make({QarZebContext::RelationExpPgType, name, comment, body, NULL_var}), program);
}

HRESULT QarosRelationsImpl::CreateCheck(BSTR name, BSTR comment, BSTR body, QarosCheck*& check)
{
    QarJournalCall call(QarosRelations::ClassName(), this, "CreateCheck", name, comment, body);
    return call.Return(Make({QarZebContext::RelationExpCtrType, name, comment, body, NULL_var}), check);
}

HRESULT QarosRelationsImpl::CreateLaw(BSTR name, BSTR comment, BSTR body, QarosLaw*& law)
{
    QarJournalCall call(QarosRelations::ClassName(), this, "CreateLaw", name, comment, body);
    return call.Return(Make({QarZebContext::LawType, name, comment, body, NULL_var}), law);
}
