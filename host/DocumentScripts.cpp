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

static constexpr std::u16string_view closing = u"\nEnd Sub"; // of a stored text

// The user may have written the end, too.
static QarUnicodeString Closed(const QarUnicodeString& statements)
{
    QarUnicodeString text = statements;
    text.ToLower();
    const bool isClosed = text.Units().ends_with(u"end sub") || text.Units().ends_with(u"end function");
    return isClosed ? statements : statements + QarUnicodeString(closing);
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
    const QarUnicodeString text = Closed(statements);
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
    const QarUnicodeString text = Closed(statements);
    Check(arguments, text);
    script->SetScriptText(text);
}

QarUnicodeString DocumentScripts::Show(const QarIJuxVBScript_var& script)
{
    QarUnicodeString arguments, text;
    script->GetArgumentsString(arguments);
    script->GetScriptText(text);
    std::u16string_view statements = text.Units();
    if (statements.ends_with(closing)) statements.remove_suffix(closing.size());
    return QarAliasOf(script) + "(" + arguments + "): " + Trimmed(statements);
}
