/*
 * Reads the text of formulas, rules, checks, laws and actions, and computes formulas once without
 * storing the result. Each way of reading is packed as a QarZebBodyReader, a function from text to
 * parsed body, so that the searches for slips and mended texts can read variants under the same
 * conditions. A body without term means that the reading failed. Without a document such a body
 * goes back to the caller; in a document, Refuse turns it into the exception that carries the most
 * specific way out.
 */
#include "RelationText.h"

#include "Evaluation.h"
#include "QarErrorScope.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebCheckLaw.h"
#include "QarZebContext.h"
#include "QarZebMajordomeDocument.h"
#include "QarZebMendText.h"
#include "QarZebNumbersWithUnits.h"
#include "QarZebTermFactory.h"
#include "QarosRelationExt.h"
#include "Warn.h"

#include <memory>

// Whether the formula of a list lacks "List(…)": users often write the only item alone.
static bool IsItemAlone(const QarZebParsedBody& text)
{
    if (!text.kind.IsFormula() || text.text.Units().starts_with(u"List(")) return false;
    // The output of a formula is its last parameter, and positions count from 1.
    const QarIZebParm_var output = text.parameters[text.parameters.Size()];
    return output->Type()->IsaKindOf(QarParmDictionary::ListType);
}

// Why the text can't be taken. What it needs is another text, or another type of a parameter.
[[noreturn]] static void Refuse(const QarZebParsedBody& text, const QarIZebRelationExp_var& relation)
{
    // The message comes from the recorded errors, so this has to run while the error scope of
    // ReadOrRefuse is still open.
    QarUnicodeString why = RecordedErrors().Strip(3, '\n');
    const bool hasAdvice = !why.Units().ends_with(u'.'); // with which it ends
    if (IsItemAlone(text) && !hasAdvice) why += " Lists are written like this: List(3kg, Width).";
    if (text.unfit.parameter) throw RefusedValue(why.CastToCharPtr(), text.unfit, relation);
    // Here told is the text of a rule. This case has to come before the next one, which would
    // offer that text as another way to write the formula.
    if (text.isToldAsRule)
        throw RefusedFormula(why.CastToCharPtr(), text.parameters[text.parameters.Size()], text.told);
    if (text.told.GetLengthInChar()) throw RefusedText(why.CastToCharPtr(), text);
    throw Refused(why.CastToCharPtr());
}

static QarZebParsedBody ReadOrRefuse(const QarUnicodeString& text, const QarZebBodyReader& read,
                                     const QarIZebRelationExp_var& relation = NULL_var)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarZebParsedBody parsed = read(text);
    if (!parsed.term) Refuse(parsed, relation);
    return parsed;
}

static void TellSlips(const QarZebParsedBody& text, const QarZebBodyReader& read)
{
    const auto slips = QarZebFindLikelySlips(text);
    // An empty list ends the matter, while no list at all means that the search for a meant
    // product is still to be done. Numbers without unit are looked for in both remaining cases,
    // unless a product was found.
    if (slips && slips->empty()) return;
    if (slips)
        for (const QarZebWayOut& slip : *slips) Warn(slip.message.CastToCharPtr());
    const QarZebWayOut product = slips ? QarZebWayOut() : QarZebFindMeantProduct(text.text, read),
                       wayOut = product ? product : QarZebFindNumbersWithoutUnit(text, read);
    if (wayOut) Warn(wayOut.message.CastToCharPtr());
}

// Without a document

static QarIZebType_var TypeOfFormula(const QarUnicodeString& text, QarZebMajordomeParm& names)
{
    QarIZebType_var type;
    QarIZebTerm_var term;
    const auto read = [&](const QarUnicodeString& tried) {
        return QarZebTermFactory::myFactory_.FormulaType(names, tried, type, term);
    };
    const QarErrorScope errors(QarErrorScope::Forget);
    // The reading hands over its error object, which the unique_ptr deletes; null means that there
    // was no mistake.
    const bool hasMistake = std::unique_ptr<const QarZebParseError>(read(text)) != nullptr;
    // Called for its side effect: each text that it tries goes through the lambda, which can fill
    // in the type. The formula thus gets a fitting output although its own text has a mistake.
    if (hasMistake) QarZebMendText(text, read);
    return type ? type : QarParmDictionary::RealType;
}

QarZebBodyReader ReaderOver(const QarListValQarBaseUnknown_var& parameters, const QarIZebType_var& kind)
{
    // Captures by value, so the reader can outlive this call. Names and output are made anew for
    // each text, as a variant may compute another type.
    return [=](const QarUnicodeString& text) -> QarZebParsedBody {
        const QarZebRelationKind& ofKind = QarZebRelationKind::Of(kind);
        QarZebMajordomeParm names(&parameters, QarZeb::True, NULL_var);
        QarIZebParm_var output;
        if (ofKind.IsFormula())
            output = QarParmDictionary::GetVolatileFactory()->CreateParm(TypeOfFormula(text, names), "");
        return {ofKind, names, output, text};
    };
}

QarZebParsedBody ReadText(const QarIZebType_var& kind, const QarUnicodeString& text,
                          const QarListValQarBaseUnknown_var& parameters)
{
    const QarZebBodyReader read = ReaderOver(parameters, kind);
    const QarZebParsedBody parsed = read(text);
    // No exception here, unlike in a document: the caller looks at the term.
    if (!parsed.term) return parsed;
    // The output of a formula is among its parameters and doesn't count. With L given, 2*L has two
    // parameters, less one makes 1, as many as given; 2L read as a number with unit has just the
    // output, which makes 0, so a product is looked for.
    const bool namesAll = parsed.parameters.Size() - parsed.kind.IsFormula() == parameters.Size();
    const QarZebWayOut product = namesAll ? QarZebWayOut() : QarZebFindMeantProduct(text, read);
    if (product)
        Warn(product.message.CastToCharPtr()); // 2L, where L is given for this text
    else
        TellSlips(parsed, read);
    return parsed;
}

// In a document

static QarZebParsedBody ReadInDocument(const QarUnicodeString& text, const QarZebBodyReader& read,
                                       const QarIZebRelationExp_var& relation = NULL_var)
{
    const QarZebBodyReader readCommand = [&](const QarUnicodeString& tried) {
        const QarZebParsedBody parsed = read(tried);
        // A text that fails and ends with an opening brace is taken for the first line of a longer
        // one. Throwing here replaces the message that Refuse would give.
        const bool isCutOff = !parsed.term && tried.Units().ends_with(u'{');
        if (isCutOff) throw Refused("the text stands in one line, up to its last \"}\"");
        return parsed;
    };
    const QarZebParsedBody parsed = ReadOrRefuse(text, readCommand, relation);
    // Takes the plain reader: readCommand would throw on a variant that ends with an opening
    // brace, although the user's own text was read.
    TellSlips(parsed, read);
    return parsed;
}

static QarZebBodyReader ReaderOf(const QarIZebType_var& kind, const QarISpecObject_var& root,
                                 const QarIZebParm_var& output, const QarIZebSignature_var& signature = NULL_var)
{
    return [=](const QarUnicodeString& text) -> QarZebParsedBody {
        QarZebMajordomeDocument names(root, signature);
        return {QarZebRelationKind::Of(kind), names, output, text};
    };
}

QarZebParsedBody ReadRelation(const QarIZebType_var& kind, const QarUnicodeString& text, const QarISpecObject_var& root,
                              const QarIZebParm_var& output, const QarIZebSignature_var& signature)
{
    return ReadInDocument(text, ReaderOf(kind, root, output, signature));
}

QarZebParsedBody ReadLaw(const QarIZebParm_var& variable, const QarIZebParm_var& result, const QarUnicodeString& text,
                         const QarISpecObject_var& root)
{
    return ReadInDocument(text, [&](const QarUnicodeString& tried) {
        QarZebMajordomeDocument names(root);
        QarZebParsedBody law(QarZebRelationKind::Of(QarZebContext::LawType), names, result, tried);
        // Belongs inside the reader, so that variants are checked as laws, too, and ReadOrRefuse
        // looks at the term only after the check.
        QarZebCheckLaw(law, {variable, result});
        return law;
    });
}

QarZebParsedBody ReadRelation(const QarIZebRelationExp_var& relation, const QarUnicodeString& text)
{
    const QarosRelation_var scripted = relation;
    // The relation has to be one that QarosRelationExt implements, as the pointer is used without
    // a test.
    const auto* read = QarCast<QarosRelationExt>(scripted);
    return ReadInDocument(
        text, [&](const QarUnicodeString& tried) { return read->Read(tried); }, relation);
}

std::optional<QarZebParsedBody> ReadMended(const QarIZebType_var& kind, const QarUnicodeString& text,
                                           const QarISpecObject_var& root, const QarIZebSignature_var& signature)
{
    constexpr int mostReadings = 20;
    const QarZebBodyReader read = ReaderOf(kind, root, NULL_var, signature);
    const QarErrorScope errors(QarErrorScope::Forget);
    QarUnicodeString body = text;
    // Each failed reading tells the next text to try; an empty one ends the search. Two mistakes
    // mended one after the other take three readings. The limit stops proposals that lead back to
    // each other.
    for (int i = 0; i < mostReadings && body.GetLengthInChar(); ++i) {
        const QarZebParsedBody parsed = read(body);
        if (parsed.term) return parsed;
        body = parsed.told;
    }
    return {};
}

QarIZebParm_var ComputeOnce(const QarUnicodeString& text, const QarISpecObject_var& root, const QarIZebParm_var& output)
{
    // Goes past TellSlips, so a text that is only tried gives no warnings.
    return ComputeOnce(ReadOrRefuse(text, ReaderOf(QarZebContext::RelationExpFctType, root, output)));
}

QarIZebParm_var ComputeOnce(QarZebParsedBody formula)
{
    // Needs a formula: with another kind, this would take away an input.
    formula.parameters.RemovePosition(formula.parameters.Size()); // the output itself
    const QarErrorScope errors(QarErrorScope::HandOn);
    const QarIZebParm_var result = Evaluate(formula.term, formula.parameters);
    // A recorded error outweighs a result that Evaluate may have given all the same.
    return RecordedErrors().GetLengthInChar() ? QarIZebParm_var() : result;
}
