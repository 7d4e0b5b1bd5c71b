#include "QarJuxServices.h"
#include "QarZebContext.h"
#include "QarZebMajordomeDocument.h"
#include "QarZebRelationFactory.h"
#include "QarZebRelationFeat.h"
#include "QarZebRelationJournal.h"
#include "QarosRelationsImpl.h"

// The collection's operations that make relations from texts.

QarIZebRelationExp_var QarosRelationsImpl::Make(const QarZebParsedBody& text, const QarUnicodeString& name,
                                                const QarUnicodeString& comment)
{
    auto* factory = QarZebRelationFactory::Of(Factory());
    if (!factory) return NULL_var;
    const QarListValQarBaseUnknown_var& parameters = text.parameters;
    const QarIZebParm_var last = parameters.Size() ? parameters[parameters.Size()] : NULL_var;
    QarJournalCall call = QarZebCreationCall(this, text.kind.relation, name, comment, last, text.text);
    const QarIZebRelationExp_var made = factory->CreateRelation(name, comment, text);
    made->SetSynchronous(QarJuxServices::GetRelationSynchronizationSetting() != 0);
    Append(made, QarISpecObject_var(made)->GetDisplayName()); // which is a free one already, if none was given
    made->CheckMagnitude();
    QarCast<QarZebRelationFeat>(made)->TellOfLastValues();
    call.End(S_OK, made);
    return made;
}

template <class Interface>
HRESULT QarosRelationsImpl::MakeFromText(const QarIZebType_var& kind, BSTR name, BSTR comment,
                                         const QarIZebParm_var& output, BSTR body, Interface*& made)
{
    QarUnicodeString givenName, givenComment, text;
    if (!Factory() || FAILED(givenName.BuildFromBSTR(name)) || FAILED(givenComment.BuildFromBSTR(comment)) ||
        FAILED(text.BuildFromBSTR(body)))
        return E_FAIL;
    QarZebMajordomeDocument names(Root());
    if (kind == QarZebContext::LawType) names.ExpectUnknownNames(); // its formal parameters come later
    made =
        QarGive(QarVar<Interface>(Make({QarZebRelationKind::Of(kind), names, output, text}, givenName, givenComment)));
    return made ? S_OK : E_FAIL;
}

HRESULT QarosRelationsImpl::CreateFormula(BSTR name, BSTR comment, QarosParameter* output, BSTR body,
                                          QarosFormula*& formula)
{
    const QarIZebParm_var computed = output;
    return computed ? MakeFromText(QarZebContext::RelationExpFctType, name, comment, computed, body, formula) : E_FAIL;
}

HRESULT QarosRelationsImpl::CreateProgram(BSTR name, BSTR comment, BSTR body, QarosProgram*& program)
{
    return MakeFromText(QarZebContext::RelationExpPgType, name, comment, NULL_var, body, program);
}

HRESULT QarosRelationsImpl::CreateCheck(BSTR name, BSTR comment, BSTR body, QarosCheck*& check)
{
    return MakeFromText(QarZebContext::RelationExpCtrType, name, comment, NULL_var, body, check);
}

HRESULT QarosRelationsImpl::CreateLaw(BSTR name, BSTR comment, BSTR body, QarosLaw*& law)
{
    return MakeFromText(QarZebContext::LawType, name, comment, NULL_var, body, law);
}
