/*
 * Supplies an editor of formulas, checks, rules and actions with the words and operators to offer,
 * turns a typed signature into the parser's form, tidies and shows bodies, and tries texts out.
 * What is offered depends on whether the kind is a program, a check or a set of equations. A
 * signature passes through ReadArguments for its form, then FindUnknownType for its types, and
 * only then is written anew. The trial parses hand over to QarZebRelationKind, which is also what
 * IsProgram asks.
 */
#include "QarBlanks.h"
#include "QarGlobalFunctions.h"
#include "QarIJuxAction.h"
#include "QarIType.h"
#include "QarITypeDictionaryInternal.h"
#include "QarIZebArg.h"
#include "QarIZebExpression.h"
#include "QarIZebFunction.h"
#include "QarIZebRelationExp.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"
#include "QarZebMajordomeAction.h"
#include "QarZebParseException.h"
#include "QarZebRelationKind.h"
#include "QarZebTermFactory.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <memory>
#include <string_view>
#include <vector>

// Vocabulary
namespace
{
bool IsProgram(const QarIZebType_var& kind)
{
    const QarZebRelationKind* known = QarZebRelationKind::Find(kind);
    return known && known->IsProgram();
}
} // namespace

void QarJuxServices::FillKeywordsList(const QarIZebType_var& kind, QarListValQarUnicodeString& list)
{
    // Words are added to what the list already holds. A kind that is neither a program nor a check
    // adds none.
    if (IsProgram(kind))
        for (const char* word : {"if", "else", "else if", "let", "set", "for", "inside", "while", "{", "}"})
            list.Append(word);
    else if (kind && kind == QarZebContext::RelationExpCtrType)
        list.Append("=>");
}

void QarJuxServices::FillOperatorsList(const QarIZebType_var& kind, QarListValQarUnicodeString& list)
{
    for (const char* symbol : {"==", "<>"}) list.Append(symbol);
    // Only programs get the single =, and a set of equations goes without the last four symbols.
    if (IsProgram(kind)) list.Append("=");
    for (const char* symbol : {">=", ">", "<", "<=", "+", "-", "*", "/", "(", ")", "**"}) list.Append(symbol);
    if (!QarZebIsSetOfEquations(kind))
        for (const char* symbol : {"and", "or", ".", "->"}) list.Append(symbol);
}

// Signatures
namespace
{
struct Argument {
    // From "name : Type" or "name : Out Type".
    explicit Argument(const QarUnicodeString& text)
    {
        const int colon = text.SearchSubString(":");
        hasType = colon >= 0;
        name = (hasType ? text.SubString(0, colon) : text).Strip(1, ' ');
        if (!hasType) return;
        // The blank after the colon must stay until " Out " has been looked for. From "x : Out
        // Real" comes " Out Real", then the type Real with isOut set; "x:Out Real" has no such
        // blank and keeps "Out Real" as its type.
        type = text.SubString(colon + 1, -1);
        isOut = type.SearchSubString(" Out ") >= 0;
        type.ReplaceSubString(" Out ", "");
        type = type.Strip(1, ' ');
    }

    QarUnicodeString name, type;
    bool hasType = false, isOut = false;
};

// Gives the key of what is wrong with the text, or null.
const char* ReadArguments(const QarUnicodeString& text, std::vector<Argument>& arguments)
{
    // Each round takes the text up to the next comma, and a start of -1 ends the loop. Two commas
    // in a row give NoCommaAtFirstPosition too: in "a : Real,,b : Real" the second round starts at
    // 9, where the next comma stands. The text must not be empty, which the caller sees to.
    for (int start = 0; start >= 0;) {
        const int comma = text.SearchSubString(",", start);
        if (comma == start) return "NoCommaAtFirstPosition";
        if (comma == text.GetLengthInChar() - 1) return "NoCommaAtLastPosition";
        arguments.emplace_back(text.SubString(start, comma < 0 ? -1 : comma - start));
        start = comma < 0 ? -1 : comma + 1;
    }
    const auto isEmpty = [](const QarUnicodeString& part) { return !part.GetLengthInChar(); };
    // The order of the tests picks the message: ": Real" lacks a name, "x" lacks a colon, "x :"
    // lacks a type.
    if (std::ranges::any_of(arguments, isEmpty, &Argument::name)) return "ArgumentNameMissing";
    if (!std::ranges::all_of(arguments, &Argument::hasType)) return "EveryArgShouldHaveType";
    if (std::ranges::any_of(arguments, isEmpty, &Argument::type)) return "TypeMissing";
    return nullptr;
}

const Argument* FindUnknownType(const std::vector<Argument>& arguments)
{
    const QarITypeDictionaryInternal_var types = QarGlobalFunctions::GetTypeDictionary();
    // Without a dictionary the types pass unchecked.
    if (!types) return nullptr;
    const auto unknown = std::ranges::find_if(arguments, [&](const Argument& argument) {
        QarIType_var type;
        return FAILED(types->LookupType(argument.type, type));
    });
    return unknown == arguments.end() ? nullptr : &*unknown;
}
} // namespace

HRESULT QarJuxServices::TransformSigOfEditorToSigForParser(const QarUnicodeString& editorSignature,
                                                           QarUnicodeString& parserSignature,
                                                           QarListValQarUnicodeString& titles,
                                                           QarListValQarUnicodeString& messages)
{
    const auto refuse = [&](const std::string& kind, const char* key, const QarUnicodeString& type = "") {
        constexpr const char* catalog = "QarHuxExpressionEditorDlg";
        titles.Append(QarGetNlsString(catalog, (kind + ".Title").c_str()));
        messages.Append(QarGetNlsString(catalog, (kind + "." + key).c_str(), {type}));
        return E_FAIL;
    };

    parserSignature = "";
    titles.RemoveAll();
    messages.RemoveAll();
    // An empty signature fails with no title or message, unlike the faults below, which give one
    // of each.
    if (!editorSignature.GetLengthInChar()) return E_FAIL;
    std::vector<Argument> arguments;
    if (const char* fault = ReadArguments(QarWithUsualSpaces(editorSignature), arguments))
        return refuse("ParseSignature_SyntaxError", fault);
    if (const Argument* argument = FindUnknownType(arguments))
        return refuse("ParseSignature_TypeError", "TypeMissing", argument->type);

    // For example, "a : Real, b : Out Real" becomes "(a : #In Real, b : #Out Real) : #Void".
    QarUnicodeString list;
    for (const Argument& argument : arguments)
        list += (list.GetLengthInChar() ? ", " : "") + argument.name + (argument.isOut ? " : #Out " : " : #In ") +
                argument.type;
    parserSignature = "(" + list + ") : #Void";
    return S_OK;
}

// Texts

HRESULT QarJuxServices::RemoveLastSemiColon(const QarUnicodeString& text, QarUnicodeString& result)
{
    // The place found in the converted text is used in the original, so both must agree position
    // by position. In "x;; " the last semicolon, at 2, becomes a blank and the first one stays;
    // the length doesn't change. A text of blanks alone is returned as it is.
    const std::size_t last = QarWithUsualSpaces(text).Units().find_last_not_of(u" \n\r");
    result = text;
    if (last != std::u16string_view::npos && text.Units()[last] == u';') result.Replace(static_cast<int>(last), 1, " ");
    return S_OK;
}

QarUnicodeString QarJuxServices::ViewActionBodyForPDM(const QarIJuxAction_var& action,
                                                      const QarListValQarUnicodeString& names)
{
    const QarIZebRelationExp_var relation = action;
    const QarIZebFunction_var function = action;
    const QarIZebExpression_var expression = relation ? relation->Expression() : NULL_var;
    const QarIZebSignature_var used = expression ? expression->Signature() : NULL_var,
                               declared = function ? function->GetDescription() : NULL_var;
    if (!used || !declared || !used->Prototype() || !declared->Prototype()) return "";

    QarListValQarUnicodeString shown;
    int next = 0;
    for (const QarIZebArg_var argument : *used->Prototype()) {
        // A place above 0 counts from 1 in the declared signature and gives the declared name; 0
        // takes the next of names. Places 2, 0, 1, 0 with names p and q show declared argument 2,
        // p, declared argument 1, q. Too few names or a place beyond the declaration gives an
        // empty text.
        const int place = QarZebMajordomeAction::PlaceOf(argument);
        if (place > declared->PrototypeSize() || (!place && ++next > names.Size())) return "";
        shown.Append(place ? QarZebValueServices::AsWritten(QarIZebArg_var((*declared->Prototype())[place])->Name())
                           : names[next]);
    }
    return expression->ViewBody(shown);
}

QarIZebType_var QarJuxServices::TypeOfExpression(const QarUnicodeString& text,
                                                 const QarListValQarBaseUnknown_var& parameters,
                                                 QarIParmPublisher* root, int naming)
{
    if (root) return NULL_var;
    QarZebMajordomeParm majordome(&parameters, naming != 0, NULL_var);
    QarIZebTerm_var term;
    QarIZebType_var type;
    const std::unique_ptr<QarZebParseError> error(
        QarZebTermFactory::myFactory_.FormulaType(majordome, text, type, term));
    // An error object means that the type isn't to be used, even if it was filled in; the
    // unique_ptr frees the error.
    return error ? QarIZebType_var() : type;
}

// Trial parses

QarZeb::Boolean QarJuxServices::TestFormula(const QarListValQarBaseUnknown_var* parameters, const QarIZebType_var& type,
                                            const QarUnicodeString& body, const QarIParmPublisher_var& root,
                                            const QarZeb::Boolean& naming)
{
    // Only formulas are tried against a type; checks and rules pass none.
    return QarZebRelationKind::Of(QarZebContext::RelationExpFctType).Test(parameters, type, body, root, naming);
}

QarZeb::Boolean QarJuxServices::TestCheck(const QarListValQarBaseUnknown_var* parameters, const QarUnicodeString& body,
                                          const QarIParmPublisher_var& root, const QarZeb::Boolean& naming)
{
    return QarZebRelationKind::Of(QarZebContext::RelationExpCtrType).Test(parameters, NULL_var, body, root, naming);
}

QarZeb::Boolean QarJuxServices::TestRule(const QarListValQarBaseUnknown_var* parameters, const QarUnicodeString& body,
                                         const QarIParmPublisher_var& root, const QarZeb::Boolean& naming)
{
    return QarZebRelationKind::Of(QarZebContext::RelationExpPgType).Test(parameters, NULL_var, body, root, naming);
}
