/*
 * Reads the commands that make and run actions and scripts, and carries them out through
 * DocumentRelations and DocumentScripts. A new program is first read in the document's own form.
 * If its heading is unreadable, ForeignHead tries it, and even a success there ends in Refused,
 * with the command to write instead. Running tells a program from a file by the closing bracket,
 * then turns each argument into a parameter.
 */
#include "DocumentPrograms.h"

#include "ArgumentTypes.h"
#include "DocumentActions.h"
#include "ForeignHead.h"
#include "NamedFile.h"
#include "ParameterText.h"
#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarFiles.h"
#include "QarIZebFunction.h"
#include "QarMacroFunctions.h"
#include "QarZebFindSlip.h"
#include "QarZebMajordomeDocument.h"
#include "QarZebValueServices.h"
#include "RelationText.h"

#include <string>

// The text with its calls of the action written as "NAME.Run(…)", which works once that exists. Empty when it has none.
static QarUnicodeString WithCallsOf(const QarUnicodeString& action, const QarUnicodeString& text)
{
    // Characters above 127 count as part of a name unless they are blank, so that the end of a
    // longer name with such letters isn't taken for a call.
    const auto isOfName = [](char16_t c) { return QarIsOfName(c) || (c > 127 && !QarIsBlank(c)); };
    const QarUnicodeString name = QarZebValueServices::AsWritten(action);
    std::u16string mended(text.Units());
    bool isCalled = false;
    // Each round leaves i behind the name it found, so the search moves on and ends. With the
    // action Grow, "Grow(n-1)" is found at 0, i becomes 4, and the insertion gives
    // "Grow.Run(n-1)"; the next search starts at ".Run".
    for (std::size_t i = 0; (i = mended.find(name.Units(), i)) != mended.npos;) {
        const bool isWhole = i == 0 || !isOfName(mended[i - 1]);
        // This moves i, so isWhole has to be worked out before it. The view points into mended and
        // is invalid after the insertion below, so it must not be used from there on.
        const std::u16string_view behind = std::u16string_view(mended).substr(i += name.Units().size());
        const bool isBare = behind.starts_with(u'(');
        // A call that already has ".Run(" stays as it is but still counts as one.
        if (!isWhole || !(isBare || behind.starts_with(u".Run("))) continue;
        if (isBare) mended.insert(i, u".Run");
        isCalled = true;
    }
    return isCalled ? QarUnicodeString(std::u16string_view(mended)) : QarUnicodeString();
}

void DocumentPrograms::AddAction(const QarUnicodeString& text) const
{
    try {
        AddOwnAction(text);
    } catch (const UnreadableHead&) {
        const std::optional<ForeignHead> head = ForeignHead::Read(text);
        if (!head) throw;
        // A taken name is told first, or the command suggested below would be refused in its turn.
        names_.CheckIsFree(head->name);
        const ArgumentTypes types(head->arguments, head->body, root_);
        throw Refused("write " + AsArgument("action " + InCommand(head->name) + "(" + types.Signature() +
                                            ") = " + types.Body().text));
    }
}

void DocumentPrograms::AddOwnAction(const QarUnicodeString& text) const
{
    const auto [name, arguments, body] = ReadProgram(text, "action NAME(ARGUMENTS) = BODY");
    try {
        relations_.AddAction(name, arguments, body);
    } catch (const UnreadableHead&) {
        // Goes on unchanged to AddAction, which then tries ForeignHead.
        throw;
    } catch (const RefusedValue&) {
        throw;
    } catch (const Refused& error) {
        // The body is searched for calls of the action itself only after it has failed. If Grow
        // has the body "Grow(n-1)", the advice is to make Grow with an empty body first, then to
        // modify it to "Grow.Run(n-1)".
        const QarUnicodeString callingItself = WithCallsOf(name, body);
        if (!callingItself.GetLengthInChar()) throw;
        throw Refused(error.what() +
                      (" To call itself, an action has to exist: write " +
                       AsArgument("action " + InCommand(name) + "(" + arguments + ") =")) +
                      ", then " + AsArgument("modify " + InCommand(name) + " = " + callingItself));
    }
}

void DocumentPrograms::AddScript(const QarUnicodeString& text) const
{
    try {
        const auto [name, arguments, statements] = ReadProgram(text, "script NAME(ARGUMENTS) = STATEMENTS");
        scripts_.Add(name, arguments, statements);
    } catch (const UnreadableHead&) {
        const std::optional<ForeignHead> head = ForeignHead::Read(text);
        if (!head || !head->hasBracket) throw; // nobody knows its arguments
        names_.CheckIsFree(head->name);
        QarUnicodeString names;
        for (const ForeignHead::Argument& argument : head->arguments)
            names += (names.GetLengthInChar() ? ", " : "") + argument.name;
        // Throws for faulty statements, so a command is suggested only for those that pass.
        DocumentScripts::Check(names, head->body);
        throw Refused("write " + AsArgument("script " + InCommand(head->name) + "(" + names + ") = " + head->body));
    }
}

DocumentPrograms::Program DocumentPrograms::ReadProgram(const QarUnicodeString& text, const char* usage) const
{
    const std::u16string_view whole = text.Units();
    const std::size_t equals = FindSign(u"=", whole);
    const QarUnicodeString left = Trimmed(whole.substr(0, equals));
    const std::optional<Call> heading = ReadCall(left.Units());
    // Has to come before the text behind the sign is cut out, since without "=" there is no such
    // place. Arguments with a ")" among them also make the heading unreadable, which sends the
    // callers to ForeignHead.
    if (equals == whole.npos || !heading || FindSign(u")", heading->arguments.Units()) != whole.npos)
        throw UnreadableHead(std::string("write: ") + usage);
    names_.CheckIsFree(heading->name);
    return {heading->name, heading->arguments, Trimmed(whole.substr(equals + 1))};
}

// What ends with ")" is a program of the document; the rest is a file of the user's, whatever the document calls so.
void DocumentPrograms::Run(const QarUnicodeString& text) const
{
    // A file name such as "Copy (1)" ends with a bracket and is taken for a program. In quotes it
    // ends with the quote instead and reaches RunFile; the error below says so when there is such
    // a file.
    if (!text.Units().ends_with(u')')) return RunFile(ReadSource(text));
    const std::optional<Call> call = ReadCall(text.Units());
    const QarISpecObject_var program = call ? Find(call->name) : NULL_var;
    if (!program)
        throw Refused(
            names_.Missing("action or script", call ? call->name : text).what() +
            (FAILED(QarFileAccess(text, 0)) ? "" : "; to run the file, write " + AsArgument("run \"" + text + "\"")));
    QarListValQarBaseUnknown_var arguments;
    for (const QarUnicodeString& argument : SplitAtCommas(call->arguments.Units()))
        arguments.Append(GetArgument(argument));
    // Find gives nothing but actions and scripts, so what isn't an action is run as a function.
    if (const QarIJuxAction_var action = program)
        RunAction(action, arguments);
    else
        QarIZebFunction_var(program)->Run(&arguments, NULL_var, nullptr); // asks nobody: the user wants it
}

void DocumentPrograms::RunFile(const QarUnicodeString& file) const
{
    QarUnicodeString path;
    QarGetRealPath(file, path);
    // Any failure of RunMacro leads to the error below. The search for a program serves only the
    // hint in it; the program isn't run.
    if (SUCCEEDED(RunMacro("", path, nullptr))) return;
    const QarUnicodeString name = QarZebValueServices::SuppressBackQuote(file);
    QarISpecObject_var program = Find(name);
    if (!program) program = Find(names_.FindMeant(name));
    throw Refused("there is no readable file " + InQuotes(file) +
                  (program ? "; to run the document's own program, write: " + HowToRun(program) : ""));
}

QarISpecObject_var DocumentPrograms::Find(const QarUnicodeString& name) const
{
    // The conversion gives null for a relation that isn't an action, and then the scripts are
    // searched. An action hides a script of the same name.
    const QarIJuxAction_var action = relations_.Find(name);
    return action ? QarISpecObject_var(action) : QarISpecObject_var(scripts_.Find(name));
}

QarIZebParm_var DocumentPrograms::GetArgument(const QarUnicodeString& text) const
{
    if (!text.GetLengthInChar()) throw Refused("a value is missing");
    // Comes first, so a text that reads as a constant isn't looked up as a name.
    if (const QarIZebParm_var value = ReadConstant(text)) return value;
    const QarUnicodeString name = ReadName(text);
    if (const QarIZebParm_var parameter = names_.FindParameter(name)) return parameter;
    // Called a formula only if nothing in the document has that name; otherwise Missing can tell
    // what has it.
    if (!names_.Find(name) && QarZebUntypedFormula(text, root_).type)
        throw Refused(InQuotes(text) + " is a formula; only values and parameters can stand here");
    const QarUnicodeString slip = QarZebFindSlip(text);
    throw names_.Missing("parameter", name,
                         slip.GetLengthInChar() ? slip.CastToCharPtr() : "; texts are written in quotes");
}
