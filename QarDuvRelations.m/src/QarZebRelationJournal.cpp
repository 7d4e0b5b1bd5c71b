#include "QarZebRelationJournal.h"

#include "QarIExecLogEnv.h"
#include "QarIParmPublisher.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarIZebLaw.h"
#include "QarIZebParm.h"
#include "QarIZebType.h"
#include "QarJuxServices.h"
#include "QarScriptManager.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarosRelations.h"

#include <memory>
#include <variant>
#include <vector>

namespace
{
using Argument = std::variant<QarUnicodeString, QarBaseUnknown_var>;

void SetArgument(const QarICallTrac2_var& item, int n, const Argument& argument)
{
    if (const auto* object = std::get_if<QarBaseUnknown_var>(&argument)) return item->SetArgument(n, *object);
    const BSTR text = std::get<QarUnicodeString>(argument).ConvertToBSTR();
    item->SetArgument(n, text);
    SysFreeString(text);
}

void Write(const char* interfaceName, const QarBaseUnknown_var& target, const char* method,
           const std::vector<Argument>& arguments, const QarBaseUnknown_var& made = NULL_var)
{
    const QarICallTrac2_var item = QarTake(QarIExecLogEnv::QueryActiveLog2());
    if (!item) return;
    const int last = static_cast<int>(arguments.size());
    item->SetMethod(method, made ? last + 1 : 0);
    item->SetTarget(interfaceName, target);
    for (int i = 1; i <= last; ++i) SetArgument(item, i, arguments[i - 1]);
    if (made) item->SetReturned(last + 1, made);
    QarIExecLogEnv::InsertLogItem(item);
}

// Laws are made by several lines.

bool WriteLine(const QarBaseUnknown_var& target, const char* method, std::initializer_list<QarUnicodeString> texts,
               const QarBaseUnknown_var& made = NULL_var)
{
    QarScriptManager* recorder = GetScriptManager();
    QarIScriptMethodCall* created = nullptr;
    if (!recorder || FAILED(recorder->CreateCall(created))) return false;
    const QarIScriptMethodCall_var line = QarTake(created);
    line->SetMethodName(method);
    line->SetTarget(target);
    for (const QarUnicodeString& text : texts) line->AddText(text);
    if (made) line->AddObject(made, 1, 1);
    return SUCCEEDED(recorder->Append(line));
}

void RecordLaw(const QarIZebRelationExp_var& relation, const QarosRelations_var& relations)
{
    if (!WriteLine(relations, "CreateLaw", {relation->Name(), relation->Comment(), ""}, relation)) return;
    const std::unique_ptr<QarListValQarBaseUnknown_var> formal(QarIZebLaw_var(relation)->GetFormalParameters());
    for (const QarIZebParm_var parameter : *formal)
        if (!WriteLine(relation, "AddFormalParameter", {parameter->Name(), parameter->Type()->Name()})) return;
    WriteLine(relation, "Modify", {relation->Body(QarZeb::False, NULL_var)});
}

void RecordCreation(const QarIZebRelationExp_var& relation, const QarUnicodeString& text,
                    const QarosRelations_var& relations)
{
    const auto isA = [type = relation->Type()](const QarIZebType_var& kind) {
        return QarZebExprServices::IsKind(type, kind);
    };
    const QarUnicodeString name = relation->Name(), comment = relation->Comment();
    if (isA(QarZebContext::RelationExpFctType))
        Write("QarosRelations", relations, "CreateFormula", {name, comment, (*relation->OutParameters())[1], text},
              relation);
    else if (isA(QarZebContext::LawType))
        RecordLaw(relation, relations);
    else if (isA(QarZebContext::RelationExpPgType))
        Write("QarosRelations", relations, "CreateProgram", {name, comment, text}, relation);
    else if (isA(QarZebContext::RelationExpCtrType))
        Write("QarosRelations", relations, "CreateCheck", {name, comment, text}, relation);
}

// Writes itself down.
void SetSeverity(const QarIZebCheck_var& check)
{
    const QarIZebParm_var severity = check ? check->GetSeverityParameter() : NULL_var;
    const QarosCheck_var automation = check;
    if (severity && automation) automation->put_Severity(severity->Value()->AsInteger());
}
} // namespace

void QarZebRecordEdit(const QarIZebRelationExp_var& relation, const QarUnicodeString& text, bool isFirst,
                      const QarIParmPublisher_var& publisher)
{
    constexpr const char* interfaceName = "QarosRelation";
    if (!QarIExecLogEnv::IsLogActive()) return;

    if (isFirst)
        RecordCreation(relation, text, QarJuxServices::GetRelationsCollection(publisher, 1));
    else
        Write(interfaceName, relation, "Modify", {text});
    Write(interfaceName, relation, "Rename", {relation->Name()});
    if (!relation->IsActivated()) Write(interfaceName, relation, "Deactivate", {});
    SetSeverity(relation);
}
