/*
 * Runs the parse of a text and holds its state and results. The entry points put together the
 * text, some with a header line in front, and tell ParseText how long the part before the actual
 * content is. ParseText clears the state, lets the majordome preprocess the text and runs a
 * QarZebReading that works on this context. An error is noted first and then ends the parse
 * through a stop, which ParseText catches. Results stay in the fields until the next parse clears
 * them.
 */
#include "QarZEBExpressionParseContext.h"

#include "QarAssertion.h"
#include "QarDuvErrorManager.h"
#include "QarMsgCatalog.h"
#include "QarZebConstantModified.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebMajordome.h"
#include "QarZebParseErrors.h"
#include "QarZebRaiseExc.h"
#include "QarZebReading.h"
#include "QarZebStream.h"
#include "QarZebTerm.h"
#include "QarZebTermFactory.h"

namespace
{
bool IsTraced() { return QarZebExprFactory::ExprFactory->ParseTrace(); }

void TraceText(const char* title, const QarUnicodeString& text)
{
    const char* line = "-------------------------";
    QarZebOStream::out << title << myendl << line << myendl << text << myendl << line << myendl;
}
} // namespace

QarZEBExpressionParseContext::QarZEBExpressionParseContext(const QarZebTermFactory& factory, QarZebMajordome& majordome)
    : factory_(factory), majordome_(majordome)
{
}

// A copy shares the factory and the majordome but takes over no state of a parse.
QarZEBExpressionParseContext::QarZEBExpressionParseContext(const QarZEBExpressionParseContext& other)
    : QarZEBExpressionParseContext(other.factory_, other.majordome_)
{
}

QarZEBExpressionParseContext::~QarZEBExpressionParseContext() = default;

// Entry points

QarZeb::Boolean QarZEBExpressionParseContext::ParseExpression(const QarUnicodeString& text, QarIZebTerm_var& term)
{
    // The body begins on the line below its brace.
    const std::u16string_view units = text.Units();
    // Both the brace and the line end are skipped: with the brace at index 5, the body begins at
    // 7. A text without such a brace is body from its start.
    const std::size_t brace = units.find(u"{\n");
    const bool parsed = ParseText(text, brace == units.npos ? 0 : static_cast<int>(brace) + 2, Definition);
    // The term is handed over after a failure too. It is then what the reading had stored until it
    // stopped, or null, since ParseText clears it at the beginning.
    term = definition_;
    return parsed;
}

QarZeb::Boolean QarZEBExpressionParseContext::ParseEdit(const QarUnicodeString& mode, const QarUnicodeString& body,
                                                        QarIZebTerm_var& term)
{
    static const QarUnicodeString lineEnd = "\n";
    const QarUnicodeString text = mode + lineEnd + body;
    // The line end counts as well: behind a mode of 4 characters, the body starts at 5.
    const int start = mode.GetLengthInChar() + lineEnd.GetLengthInChar();
    const bool parsed = ParseText(text, start, EditedBody);
    // Renaming depends on whether there is a term, not on the success of the parse.
    if (editedBody_) majordome_.OperateRename(text, start);
    term = editedBody_;
    return parsed;
}

QarZeb::Boolean QarZEBExpressionParseContext::ParseSignature(const QarUnicodeString& text,
                                                             QarIZebSignature_var& signature)
{
    const QarUnicodeString header = "#Sig\n";
    const bool parsed = ParseText(header + text, header.GetLengthInChar(), OtherText);
    signature = signature_;
    return parsed;
}

QarZeb::Boolean QarZEBExpressionParseContext::ParseDictionary(const QarUnicodeString& text,
                                                              QarListValQarBaseUnknown_var*& signatures)
{
    const QarUnicodeString header = "#Dic\n";
    const bool parsed = ParseText(header + text, header.GetLengthInChar(), OtherText);
    // Points into this context, so the list changes with the next parse and must not be used after
    // the context is gone.
    signatures = &signatures_;
    return parsed;
}

// Clears what the last parse left, so that nothing of it turns up in the next result. The kind of
// text and the beginning of the typed part aren't cleared here; ParseText sets them right
// afterwards.
void QarZEBExpressionParseContext::Raz()
{
    line_ = 1;
    position_ = 0;
    hasDimension_ = false;
    error_.reset();
    parameters_.RemoveAll();
    lists_.clear();
    declarations_.RemoveAll();
    localNames_.RemoveAll();
    starts_.clear();
    returnedType_ = NULL_var;
    definition_ = editedBody_ = NULL_var;
    signature_ = NULL_var;
    signatures_.RemoveAll();
    ClearParamExs();
}

bool QarZEBExpressionParseContext::ParseText(const QarUnicodeString& text, int prefix, TextKind kind)
{
    Raz();
    kind_ = kind;
    firstTyped_ = prefix;
    const QarErrorScope errors(QarErrorScope::HandOn);
    try {
        if (IsTraced()) {
            TraceText("> parsing: original text  ", text);
            QarZebOStream::out << "> parser level " << QarZebExprServices::LanguageVersion << myendl;
        }
        QarUnicodeString scanned;
        // The preprocessor returns its error instead of raising it. No reading is under way yet,
        // so the error is noted and no stop is needed.
        if (QarZebParseException* error = majordome_.PreprocessString(text, scanned, prefix)) {
            NoteError(error, "> prepro ERROR  ");
            return false;
        }
        if (IsTraced()) TraceText("> Prepro OK : ", scanned);
        QarZebReading(*this, majordome_, majordome_.Text(), scanned, prefix, kind == Definition).Run();
        return true;
    } catch (const QarZebParseStop::ThrowSmartPtr&) {
    } catch (const QarError::ThrowSmartPtr&) {
        // A parse stop needs nothing more, because ParseFailed noted its error before raising it.
        // Any other error has left no parse error yet, so one without a message is made for the
        // current line.
        NoteError(new QarZebNotParsable("", line_));
    }
    return false;
}

// Errors

void QarZEBExpressionParseContext::StoreError(const QarZebParseError* error)
{
    QAR_ASSERT(error);
    // Stores a clone, because the original belongs to an exception that NoteError releases when it
    // returns.
    error_.reset(error->Clone());
}

// Takes over the exception, so callers must not use it afterwards. The stop that ends a parse is
// raised in ParseFailed and not here, which lets ParseText note an error and return normally.
void QarZEBExpressionParseContext::NoteError(QarZebParseException* raised, const char* title)
{
    const QarVar<QarZebParseException> error = QarTake(raised);
    if (IsTraced()) QarZebOStream::out << title << error->ToString() << myendl;
    error->Throw();
    StoreError(error->GetParseError());
}

// Doesn't return: the stop unwinds the reading up to ParseText.
void QarZEBExpressionParseContext::ParseFailed(QarZebParseException* error)
{
    NoteError(error);
    QarZebRaiseExc::RaiseParseStop();
}

void QarZEBExpressionParseContext::NoteChanges(const QarZebParseException& error, const QarZebWayOut& wayOut) const
{
    std::vector<QarZebTextChange>& changes = error.GetParseError()->changes;
    changes = wayOut.changes;
    // Positions are counted in the whole text, but who typed it knows nothing of the part in
    // front. Behind the 5 characters of a signature's header, position 8 becomes 3.
    for (QarZebTextChange& change : changes) change.position -= firstTyped_;
    error.GetParseError()->note = wayOut.note;
}

void QarZEBExpressionParseContext::ParseFailed(QarZebParseException* error, const QarZebWayOut& wayOut)
{
    // An empty way out leaves the error its own message.
    if (wayOut) error->SetText(wayOut.message);
    // Has to come before ParseFailed, which clones the parse error and then gives up the
    // exception.
    NoteChanges(*error, wayOut);
    ParseFailed(error);
}

void QarZEBExpressionParseContext::ParseFailedWithTrace(QarZebParseException* error, const QarIZebSignature_var& wanted,
                                                        const QarZebWayOut& wayOut)
{
    if (IsTraced()) QarZebOStream::out << "> Parser tried to find following operator:  " << wanted->Show() << myendl;
    ParseFailed(error, wayOut);
}

void QarZEBExpressionParseContext::Error(const QarZebWayOut& wayOut)
{
    auto* error = new QarZebNotParsable(wayOut.message, line_);
    NoteChanges(*error, wayOut);
    ParseFailed(error);
}

QarUnicodeString QarZEBExpressionParseContext::TypeOperateur(ParentKind kind)
{
    switch (kind) {
    case MethodKind:
        return QarGetNlsString("QarMethodName", "Method");
    case FunctionKind:
        return QarGetNlsString("QarMethodName", "Function");
    case KeywordKind:
        return QarGetNlsString("QarMethodName", "Keyword");
    default:
        return QarGetNlsString("QarMethodName", "Operator");
    }
}

QarZebParseException* QarZEBExpressionParseContext::AddSubExpr(const QarIZebTerm_var& parent,
                                                               const QarIZebTerm_var& operand, int position,
                                                               ParentKind kind, const QarUnicodeString& name)
{
    // The error manager tells whether the operand would change a constant, so the count is read
    // while this scope is still open. Null means that the operand was added; otherwise the caller
    // gets a new exception to raise. For a method, position 3 is reported as 2.
    const QarErrorScope errors(QarErrorScope::Forget);
    parent->AddSubExpr(operand);
    if (!QarDuvErrorManager::Instance()->ErrorCount("QarZebConstantModified")) return nullptr;
    // Messages count a method's arguments without its object.
    return new QarZebConstantModified(TypeOperateur(kind), name, kind == MethodKind ? position - 1 : position, line_);
}

void QarZEBExpressionParseContext::TypeOfTerm(QarZebMajordome* majordome, const QarIZebTerm_var& term,
                                              QarIZebType_var& type, QarIZebType_var& variableType)
{
    type = variableType = NULL_var;
    if (!term || !majordome) return;
    type = variableType = term->Node().ValueType();
    if (type != UndeterminedType) return;
    // Only a variable of undetermined type is looked up with the majordome. What is found goes
    // into variableType alone, so the caller can still see that the term itself is undetermined.
    if (const QarIZebFvar_var variable = term) variableType = majordome->VariableType(variable);
}

// Lists of parameters

void QarZEBExpressionParseContext::OpenParameterList() { lists_.push_back(parameters_.Size()); }

// Local ones go to the declarations and so never become part of an argument list.
void QarZEBExpressionParseContext::AddParameter(const QarIZebTerm_var& parameter, int isLocal)
{
    QAR_ASSERT(parameter);
    (isLocal ? declarations_ : parameters_).Append(parameter);
}

// Takes the innermost open list off the shared stack, so each call needs an OpenParameterList
// before it. In f(a, g(b, c)) the lists begin at sizes 0 and 1: the first call takes b and c and
// leaves a for the list of f.
QarListValQarBaseUnknown_var QarZEBExpressionParseContext::GetParameters()
{
    QarListValQarBaseUnknown_var list;
    for (int i = lists_.back() + 1; i <= parameters_.Size(); ++i) list.Append(parameters_[i]);
    while (parameters_.Size() > lists_.back()) parameters_.RemovePosition(parameters_.Size());
    // The mark is dropped last, because both loops above still need it.
    lists_.pop_back();
    return list;
}

// The majordome's part

QarZeb::Boolean QarZEBExpressionParseContext::DecodeParameterName(const QarZebParseTool& name,
                                                                  QarUnicodeString& decoded) const
{
    return majordome_.DecodeParameterName(name.name, name.position, decoded);
}

QarIZebFvar_var QarZEBExpressionParseContext::FindLocalParameter(const QarZebParseTool& name) const
{
    return majordome_.FindLocalParameter(name.name, name.position, 0);
}

QarIZebFvar_var QarZEBExpressionParseContext::FindParameter(const QarZebParseTool& name, QarZeb::Boolean relative) const
{
    return relative ? majordome_.FindRelativeParameter(name.name, name.position)
                    : majordome_.FindParameter(name.name, name.position, 0);
}

void QarZEBExpressionParseContext::StartBlock() { majordome_.StartBlock(); }
void QarZEBExpressionParseContext::EndBlock() { majordome_.EndBlock(); }
