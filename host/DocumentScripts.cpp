/*
 * Finds, checks, makes, edits and shows the scripts below a root feature. Add and Modify pass
 * their statements through Check first, which compiles them as the body of a trial Sub and throws
 * Refused on an error, so a faulty text leaves the document untouched.
 */
#include "DocumentScripts.h"

#include "ParameterText.h"
#include "QarIAlias.h"
#include "QarIZebFunction.h"
#include "QarIZebRelationFactory.h"
#include "QarScriptCode.h"
#include "QarScriptError.h"
#include "QarZebChildParameter.h"
#include "QarZebParmServices.h"
#include "QarZebParseException.h"
#include "Refused.h"

QarIJuxVBScript_var DocumentScripts::Find(const QarUnicodeString& name, QarNameForm form) const
{
    // The search takes in other features too; the conversion gives null for one that isn't a
    // script.
    return QarZebFindKnowledgeObjectBelow(root_, name, form);
}

// Texts

// The heading stands in the user's first line, so that the error tells the right one.
void DocumentScripts::Check(const QarUnicodeString& arguments, const QarUnicodeString& statements)
{
    try {
        const QarUnicodeString text = "Sub main (" + arguments + "): " + statements;
        QarScriptCode::CheckEncoding(text);
        // Built only for what its constructor throws; the object itself is dropped at once.
        const QarScriptCode code(text);
    } catch (const QarScriptError::ThrowSmartPtr& error) {
        const QarZebParseError mistake(error->GetNLSDiagnostic(), error->GetErrorLine(), QarZeb::False);
        throw Refused(QarZebParseException::errmsg(mistake).CastToCharPtr());
    }
}

void DocumentScripts::Add(const QarUnicodeString& name, const QarUnicodeString& arguments,
                          const QarUnicodeString& statements) const
{
    Check(arguments, statements);
    const QarIZebRelationFactory_var factory = root_->GetFeatContainer();
    const QarIZebFunction_var script = factory->CreateJuxMacro(arguments, statements);
    // The script gets its name before it joins the set.
    QarIAlias_var(script)->SetAlias(name);
    QarZebParmServices::AddToCurrentMacrosSet(script, root_);
}

void DocumentScripts::Modify(const QarIJuxVBScript_var& script, const QarUnicodeString& statements)
{
    // The arguments stay as they are, so the new statements are checked against the present ones.
    Check(ArgumentsOf(script), statements);
    script->SetScriptText(statements);
}

QarUnicodeString DocumentScripts::ArgumentsOf(const QarIJuxVBScript_var& script)
{
    QarUnicodeString arguments;
    script->GetArgumentsString(arguments);
    return arguments;
}

QarUnicodeString DocumentScripts::Show(const QarIJuxVBScript_var& script)
{
    QarUnicodeString statements;
    script->GetScriptText(statements);
    const QarUnicodeString arguments = ArgumentsOf(script);
    // With arguments such as "a) ' note (b", a comment runs to the end of the line and would
    // swallow statements that follow ": ". The line break ends it, so they start on a line of
    // their own.
    const bool mayEndInComment = arguments.Units().find(u')') != std::u16string_view::npos; // as no command makes them
    return BeforeProgram(QarAliasOf(script)) + "(" + arguments + (mayEndInComment ? ")\n" : "): ") +
           Trimmed(statements.Units());
}
