/*
 * Turns an edit of a relation into calls that a script can replay. QarZebRecordEdit does nothing
 * unless the log is active; else it writes a creation or a "Modify" first, then the name, the
 * inactive state and the severity. A law is made by a series of lines through WriteLine, the other
 * kinds by the single call that QarZebCreationCall puts together. The order matters, because the
 * later calls act on the relation that the creation made.
 */
#include "QarZebRelationJournal.h"

#include "QarIParmPublisher.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarIZebLaw.h"
#include "QarIZebParm.h"
#include "QarIZebType.h"
#include "QarJuxServices.h"
#include "QarScriptManager.h"
#include "QarZebContext.h"
#include "QarZebRelationFeat.h"

QarJournalCall QarZebCreationCall(const QarosRelations_var& relations, const QarZebRelationKind& kind,
                                  const QarUnicodeString& name, const QarUnicodeString& comment,
                                  const QarIZebParm_var& output, const QarUnicodeString& text)
{
    // Only a formula passes its output on, between comment and text. For other kinds the output is
    // ignored and may be null.
    const char* type = QarosRelations::ClassName();
    if (kind.IsFormula()) return {type, relations, kind.creation, name, comment, output, text};
    return {type, relations, kind.creation, name, comment, text};
}

namespace
{
// Laws are made by several lines.

bool WriteLine(const QarBaseUnknown_var& target, const char* method, std::initializer_list<QarUnicodeString> texts,
               const QarBaseUnknown_var& made = NULL_var)
{
    // False if there is no recorder, or if the line can't be created or appended, so that
    // RecordLaw can stop.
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

// The text comes last, after the formal parameters that it can name. A law with two parameters
// takes four lines: one "CreateLaw", two "AddFormalParameter" and one "Modify". A line that fails
// ends the series, since the rest would build on it.
void RecordLaw(const QarIZebRelationExp_var& relation, const QarosRelations_var& relations)
{
    if (!WriteLine(relations, "CreateLaw", {relation->Name(), relation->Comment(), ""}, relation)) return;
    for (const QarIZebParm_var parameter : QarFormalParametersOf(relation))
        if (!WriteLine(relation, "AddFormalParameter", {parameter->Name(), parameter->Type()->Name()})) return;
    WriteLine(relation, "Modify", {relation->Body(QarZeb::False, NULL_var)});
}

void RecordCreation(const QarIZebRelationExp_var& relation, const QarZebRelationKind& kind,
                    const QarUnicodeString& text, const QarosRelations_var& relations)
{
    if (kind.relation == QarZebContext::LawType) return RecordLaw(relation, relations);
    const QarListValQarBaseUnknown_var& outputs = *relation->OutParameters();
    // Lists count from 1. Without outputs this stays null.
    const QarIZebParm_var output = outputs.Size() ? outputs[1] : NULL_var;
    QarZebCreationCall(relations, kind, relation->Name(), relation->Comment(), output, text).End(S_OK, relation);
}

// Writes itself down.
void SetSeverity(const QarIZebCheck_var& check)
{
    // Null for a relation that isn't a check, which then adds nothing. The value put is the one
    // that it already has, so the check itself stays as it was.
    const QarIZebParm_var severity = check ? check->GetSeverityParameter() : NULL_var;
    const QarosCheck_var automation = check;
    if (severity && automation) automation->put_Severity(severity->Value()->AsInteger());
}
} // namespace

void QarZebRecordEdit(const QarIZebRelationExp_var& relation, const QarUnicodeString& text, bool isFirst,
                      const QarIParmPublisher_var& publisher)
{
    if (!QarIExecLogEnv::IsLogActive()) return;
    // A set of equations, which another library holds, counts as a check.
    const auto* own = QarCast<QarZebRelationFeat>(relation);
    const QarZebRelationKind& kind = own ? own->Kind() : QarZebRelationKind::Of(QarZebContext::RelationExpCtrType);
    // A kind without a creation call, such as an action, leaves no trace of its first text, nor of
    // its name and state then. Later edits of it are written.
    if (isFirst && !kind.creation) return;
    const auto write = [&](const char* method, const auto&... arguments) {
        QarJournalCall(QarosRelation::ClassName(), relation, method, arguments...).End(S_OK);
    };

    if (isFirst)
        RecordCreation(relation, kind, text, QarJuxServices::GetRelationsCollection(publisher, 1));
    else
        write("Modify", text);
    write("Rename", relation->Name());
    if (!relation->IsActivated()) write("Deactivate");
    SetSeverity(relation);
}
