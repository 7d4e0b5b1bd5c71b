#include "DocumentScripts.h"

#include "ParameterText.h"
#include "QarIAlias.h"
#include "QarIContainer.h"
#include "QarIParmPublisher.h"
#include "QarIZebFunction.h"
#include "QarIZebMacrosSet.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxVBScript.h"
#include "QarScriptCode.h"
#include "QarZebChildParameter.h"
#include "QarZebParmServices.h"
#include "ScriptFailure.h"

QarListValQarISpecObject_var DocumentScripts::All() const
{
    QarListValQarISpecObject_var sets, scripts;
    QarIParmPublisher_var(root_)->GetDirectChildren(QarIZebMacrosSet::ClassName(), sets);
    for (const QarIParmPublisher_var set : sets) set->GetDirectChildren(QarIJuxVBScript::ClassName(), scripts);
    return scripts;
}

QarIJuxVBScript_var DocumentScripts::Find(const QarUnicodeString& name) const
{
    return QarZebFindKnowledgeObjectBelow(root_, name);
}

// Texts

static const QarUnicodeString end = "\nEnd Sub"; // of a stored text

// The user may have ended it, too.
static QarUnicodeString Stored(const QarUnicodeString& statements)
{
    QarUnicodeString text = statements;
    text.ToLower();
    const bool isEnded = text.Units().ends_with(u"end sub") || text.Units().ends_with(u"end function");
    return isEnded ? statements : statements + end;
}

static void Check(const QarUnicodeString& arguments, const QarUnicodeString& text)
{
    const QarVar<QarJuxVBScript> draft = QarMake<QarJuxVBScript>();
    draft->SetEntryPoint("main");
    draft->SetArgumentsString(arguments);
    draft->SetScriptText(text);
    QarUnicodeString complete;
    draft->GetCompleteScriptText(complete);
    try {
        const QarScriptCode code(complete);
    } catch (const QarScriptError::ThrowSmartPtr& error) {
        throw UnreadableScript(InStatementLine(*error.operator->(), error->GetNLSDiagnostic()).CastToCharPtr());
    }
}

void DocumentScripts::Add(const QarUnicodeString& name, const QarUnicodeString& arguments,
                          const QarUnicodeString& statements) const
{
    const QarUnicodeString text = Stored(statements);
    Check(arguments, text);
    const QarIZebRelationFactory_var factory = root_->GetFeatContainer();
    const QarIZebFunction_var script = factory->CreateJuxMacro(arguments, text);
    QarIAlias_var(script)->SetAlias(name);
    QarZebParmServices::AddToCurrentMacrosSet(script, root_);
}

void DocumentScripts::Modify(const QarIJuxVBScript_var& script, const QarUnicodeString& statements)
{
    QarUnicodeString arguments;
    script->GetArgumentsString(arguments);
    const QarUnicodeString text = Stored(statements);
    Check(arguments, text);
    script->SetScriptText(text);
}

QarUnicodeString DocumentScripts::Show(const QarIJuxVBScript_var& script)
{
    QarUnicodeString arguments, text;
    script->GetArgumentsString(arguments);
    script->GetScriptText(text);
    std::u16string_view statements = text.Units();
    if (statements.ends_with(end.Units())) statements.remove_suffix(end.Units().size());
    return QarAliasOf(script) + "(" + arguments + "): " + Trimmed(statements);
}
