/*
 * Makes, changes, runs and prints the actions and reactions of a document. The text of the
 * arguments is parsed into a signature first, the body is read with it, and only then does the
 * factory create the action. A reaction is a parameter to watch together with an action of its
 * own, which has neither name nor arguments. Before an action runs, its values are checked against
 * the signature. The functions that print write arguments in the same form in which ReadSignature
 * takes them.
 */
#include "DocumentActions.h"

#include "DocumentScripts.h"
#include "Evaluation.h"
#include "ParameterText.h"
#include "PrintedFeature.h"
#include "QarBlanks.h"
#include "QarErrorScope.h"
#include "QarIAlias.h"
#include "QarIContainer.h"
#include "QarIJuxReaction.h"
#include "QarISpecAttrAccess.h"
#include "QarIZebArg.h"
#include "QarIZebFunction.h"
#include "QarIZebMagnitude.h"
#include "QarIZebRelationExp.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebType.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"
#include "QarZebDrivers.h"
#include "QarZebExprServices.h"
#include "QarZebParseException.h"
#include "QarZebParserAction.h"
#include "QarZebRelationFactory.h"
#include "QarZebSpecKeys.h"
#include "QarZebTermFactory.h"
#include "QarZebValueServices.h"
#include "QarZebWithUnit.h"
#include "Refused.h"
#include "RelationText.h"

#include <algorithm>
#include <memory>

// Arguments

// The type in an argument such as "by : #In Length", which the parser has read.
static QarUnicodeString WrittenType(const QarUnicodeString& argument)
{
    // From "by : #In Length" this takes what follows the "#", then goes on to the first blank or
    // back quote behind the direction, which leaves the type.
    const std::u16string_view whole = argument.Units(), afterSign = whole.substr(FindSign(u"#", whole) + 1);
    const auto isBefore = [](char16_t sign) { return QarIsBlank(sign) || sign == u'`'; };
    return ReadName(QarUnicodeString(std::u16string_view(std::ranges::find_if(afterSign, isBefore), afterSign.end())));
}

// Parses the arguments, then refuses names that stand twice and types that don't exist, which the
// parser itself lets pass. An empty text gives a signature without arguments, as reactions need
// it.
QarIZebSignature_var ReadSignature(const QarUnicodeString& arguments)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    QarIZebSignature_var signature;
    // The parser wants a whole signature, so brackets and a result of #Void are put around the
    // arguments. It returns an error object that belongs to the caller, or null if all went well.
    const std::unique_ptr<QarZebParseError> error(
        QarZebTermFactory::myFactory_.ParseSignature("Action", "(" + arguments + ") : #Void", signature));
    if (error)
        throw UnreadableHead(RecordedErrors().Strip(3, '\n').CastToCharPtr() +
                             std::string(" Arguments are written like this: by : #In Length"));
    QarListValQarUnicodeString names;
    for (const QarIZebArg_var argument : *signature->Prototype()) {
        if (names.Locate(argument->Name()))
            throw Refused(InQuotes(argument->Name()) + " stands twice among the arguments");
        names.Append(argument->Name());
        // The prototype no longer has the unknown type's name, so it is taken from the text. The
        // current name has just been added: for the second argument the size is 2, and the part at
        // index 1 is its text.
        if (argument->Type()->Name() == "Unknown")
            throw Refused(TellUnknownType(WrittenType(SplitAtCommas(arguments.Units())[names.Size() - 1])));
    }
    return signature;
}

// None for an action that the document holds without a signature, or for what only lies in the place of one.
static QarListValQarBaseUnknown_var ArgumentsOf(const QarIZebFunction_var& action)
{
    const QarIZebSignature_var signature = action ? action->GetDescription() : NULL_var;
    return signature ? *signature->Prototype() : QarListValQarBaseUnknown_var();
}

// The argument as the command that adds the action takes it.
static QarUnicodeString WrittenArgument(const QarIZebArg_var& argument)
{
    static constexpr struct {
        QarIZebArg::Mode mode;
        const char* word;
    } directions[] = {{QarIZebArg::In, "#In "}, {QarIZebArg::Out, "#Out "}, {QarIZebArg::InOut, "#InOut "}};

    // Gives "by : #In Length", for example. A mode that isn't in the table adds no word.
    QarUnicodeString text = QarZebValueServices::AsWritten(argument->Name()) + " : ";
    for (const auto& [mode, word] : directions)
        if (mode == argument->GetMode()) text += word;
    return text + QarZebValueServices::AsWritten(argument->Type()->Name());
}

static QarUnicodeString WrittenArguments(const QarIZebFunction_var& action)
{
    QarUnicodeString text;
    for (const QarIZebArg_var argument : ArgumentsOf(action))
        text += (text.GetLengthInChar() ? ", " : "") + WrittenArgument(argument);
    return text;
}

// Making

static QarISpecObject_var Make(const QarUnicodeString& name, const QarIZebSignature_var& signature,
                               const QarUnicodeString& body, const QarISpecObject_var& root)
{
    // The body needs the signature to know the arguments as names. It is read before the factory
    // is asked for anything, so an exception from here leaves no half-made action behind.
    const QarZebParsedBody text = ReadRelation(QarZebContext::ActionType, body, root, NULL_var, signature);
    return QarZebRelationFactory::Of(root->GetFeatContainer())->CreateAction(name, "", signature, text);
}

QarISpecObject_var MakeAction(const QarUnicodeString& name, const QarUnicodeString& arguments,
                              const QarUnicodeString& body, const QarISpecObject_var& root)
{
    return Make(name, ReadSignature(arguments), body, root);
}

QarISpecObject_var MakeReaction(const QarIZebParm_var& parameter, const QarUnicodeString& body,
                                const QarISpecObject_var& root)
{
    // The action comes first: if its body is refused, no reaction has been created that would have
    // nothing to run.
    const QarISpecObject_var action = Make("", ReadSignature(""), body, root);
    const QarIZebRelationFactory_var factory = root->GetFeatContainer();
    const QarIJuxReaction_var reaction = factory->CreateReaction();
    reaction->SetSourceList({parameter});
    // Together with the source list, this makes the action run when the value of that one
    // parameter changes.
    reaction->SetEventToReact("ValueChange");
    reaction->SetAction(action);
    return reaction;
}

// Editing and running

QarIJuxAction_var ActionOf(const QarISpecObject_var& feature)
{
    const QarIJuxReaction_var reaction = feature;
    QarISpecObject_var action = feature;
    // For a reaction, its action takes the place of the feature itself. Callers can thus pass
    // either kind, but have to expect null from a feature that is neither.
    if (reaction) reaction->GetAction(action);
    return action;
}

void ModifyAction(const QarIJuxAction_var& action, const QarUnicodeString& body, const QarISpecObject_var& root)
{
    const bool isMethod = !QarosRelation_var(action); // as other hosts make them
    if (isMethod) throw Refused(InQuotes(QarISpecObject_var(action)->GetDisplayName()) + " can't be changed here");
    // Takes the new text over into the existing action, so its signature stays as it is.
    QarZebParserAction(action, root).Take(ReadRelation(action, body));
}

static std::string WhyUnfit(const QarIZebParm_var& value, const QarIZebArg_var& argument)
{
    const QarIZebType_var expected = argument->Type();
    // A number without a unit gets its own message where a length or the like is expected, as that
    // is easily mended: for 25 it shows how 25 looks with a usual unit. A value that isn't set has
    // no number to show.
    const bool isPlain = value->IsSet() && !QarIZebMagnitude_var(value->Type()) && value->Type()->IsaReal();
    if (isPlain && QarIZebMagnitude_var(expected))
        return (value->Show() + " needs a unit, as in " + QarZebWithUnit(value->Show(), QarZebUsualUnits(expected)))
            .CastToCharPtr();
    // A parameter of the document is called by its name, a text is put in quotes, and another
    // value is shown as it is.
    const QarUnicodeString written = QarISpecObject_var(value)    ? value->Name()
                                     : value->Type()->IsaString() ? "\"" + value->Show() + "\""
                                                                  : value->Show();
    return written.CastToCharPtr() + (" doesn't fit " + InQuotes(WrittenArgument(argument)));
}

static void CheckArgument(const QarIZebParm_var& value, const QarIZebArg_var& argument)
{
    const QarIZebType_var expected = argument->Type(), own = value->Type();
    // The mode is tested as a bit, so that one which combines both directions also counts as
    // giving back. Only a feature of the document can keep what comes back; a value written in the
    // command has no place for it.
    const bool givesBack = argument->GetMode() & QarIZebArg::Out, isPlace = bool(QarISpecObject_var(value));
    if (givesBack && !isPlace)
        throw Refused(InQuotes(WrittenArgument(argument)) + " gives a value back; write a parameter there");
    // What the action writes has to fit the parameter, which is another question than whether the
    // parameter fits the argument. That one follows at the end for all directions.
    if (givesBack && !QarZebExprServices::FitsResult(own, expected)) {
        const QarUnicodeString why = QarGetNlsString(
            "QarZebErrors", "ResultUnfit", {argument->Name(), expected->UserName(), value->Name(), own->UserName()});
        if (QarZebDriverOf(*value)) throw Refused(why.CastToCharPtr()); // making it anew would lose its driver
        // Hands on the parameter and the type it would need, which a plain Refused doesn't carry.
        // This is kept for parameters that nothing drives.
        throw RefusedValue(why.CastToCharPtr(), {value, expected});
    }
    if (!QarJuxServices::IsaKindOf(value, expected)) throw Refused(WhyUnfit(value, argument));
}

void RunAction(const QarIJuxAction_var& action, QarListValQarBaseUnknown_var& values)
{
    const QarListValQarBaseUnknown_var arguments = ArgumentsOf(action);
    // This has to come before the loop, which uses the index of a value for the argument, too. The
    // message shows the whole call with its arguments.
    if (values.Size() != arguments.Size()) throw Refused("write: " + HowToRun(action));
    // All values are checked before the action starts, so a wrong last one can't stop it halfway.
    // These lists count from 1.
    for (int i = 1; i <= values.Size(); ++i) CheckArgument(values[i], arguments[i]);
    QarIZebFunction_var(action)->Run(&values, NULL_var, nullptr);
}

std::string HowToRun(const QarISpecObject_var& program)
{
    const QarIJuxVBScript_var script = program;
    // A script has its arguments in its own text, an action in its signature. An action without a
    // signature gives empty brackets.
    const QarUnicodeString arguments = script ? DocumentScripts::ArgumentsOf(script) : WrittenArguments(program);
    return ("run " + QarZebValueServices::AsWritten(QarAliasOf(program)) + "(" + arguments + ")").CastToCharPtr();
}

// Texts

// The name of an object to which a reaction reacts, even if that is deleted or in a document that isn't open.
static QarUnicodeString NameOf(const QarBaseUnknown_var& source, const QarISpecObject_var& root)
{
    const QarIZebParm_var parameter = source;
    const QarISpecObject_var feature = source;
    // Null is neither a feature nor a parameter, so it goes to NameForReader like a parameter.
    // SourcesOf relies on this for a reaction without sources.
    return feature && !parameter ? QarZebValueServices::AsWritten(feature->GetDisplayName())
                                 : QarZebExprServices::NameForReader(parameter, root);
}

// Reactions that other programs have made may react to several objects, or to none.
static QarUnicodeString SourcesOf(const QarIJuxReaction_var& reaction, const QarISpecObject_var& root)
{
    QarListValQarBaseUnknown_var* sources = nullptr;
    reaction->GetSourceList(sources);
    // The list that GetSourceList hands out belongs to the caller, so it is owned here before the
    // first return. It may also be null.
    const std::unique_ptr<const QarListValQarBaseUnknown_var> owned(sources);
    if (!sources || !sources->Size()) return NameOf(NULL_var, root);
    QarUnicodeString names;
    for (const QarBaseUnknown_var& source : *sources) {
        if (names.GetLengthInChar()) names += ", ";
        names += NameOf(source, root);
    }
    return names;
}

// A method has a text of its own beside that of an action. A program that a document made by others has in place of an
// action has no other.
static QarUnicodeString BodyOf(const QarISpecObject_var& action, const QarISpecObject_var& root)
{
    const QarIZebRelationExp_var relation = action;
    const QarISpecAttrAccess_var attributes = action;
    // A text that the object doesn't have adds nothing, so the two can simply be joined. For null,
    // as from a reaction without an action, the result is empty.
    return (relation ? relation->Body(QarZeb::True, root) : "") +
           (attributes ? attributes->GetString(QARZEB_SPECKEY_body) : "");
}

QarUnicodeString ShowAction(const QarISpecObject_var& feature, const QarISpecObject_var& root)
{
    const QarIJuxReaction_var reaction = feature;
    // An action is shown as its name, the arguments in brackets, its state, a colon and the body.
    // A reaction has its sources and "=" before the body instead of arguments.
    const QarUnicodeString name = BeforeProgram(feature->GetDisplayName()), state = StateOf(feature) + ": ";
    if (!reaction) return name + "(" + WrittenArguments(feature) + ")" + state + BodyOf(feature, root);
    QarISpecObject_var action;
    reaction->GetAction(action);
    const QarIJuxVBScript_var script = action;
    // A reaction may hold a script in place of an action, and its text comes from DocumentScripts
    // then.
    return name + state + SourcesOf(reaction, root) + " = " +
           (script ? DocumentScripts::Show(script) : BodyOf(action, root));
}
