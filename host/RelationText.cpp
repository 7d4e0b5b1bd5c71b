#include "RelationText.h"

#include "Evaluation.h"
#include "QarErrorScope.h"
#include "QarParmDictionary.h"
#include "QarZebCheckLaw.h"
#include "QarZebContext.h"
#include "QarZebLikelySlips.h"
#include "QarZebMajordomeDocument.h"
#include "QarosRelationExt.h"
#include "Warn.h"

// Whether the formula of a list lacks "List(…)": users often write the only item alone.
static bool IsItemAlone(const QarZebParsedBody& text)
{
    if (!text.kind.IsFormula() || text.text.Units().starts_with(u"List(")) return false;
    const QarIZebParm_var output = text.parameters[text.parameters.Size()];
    return output->Type()->IsaKindOf(QarParmDictionary::ListType);
}

template <class Reader>
static QarZebParsedBody ReadOrRefuse(const Reader& read, const QarIZebRelationExp_var& relation = NULL_var)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    QarZebParsedBody text = read();
    if (text.term) return text;
    if (text.text.Units().ends_with(u'{')) throw Refused("the text stands in one line, up to its last \"}\"");
    QarUnicodeString why = RecordedErrors().Strip(3, '\n');
    const bool hasAdvice = !why.Units().ends_with(u'.'); // with which it ends
    if (IsItemAlone(text) && !hasAdvice) why += " Lists are written like this: List(3kg, Width).";
    if (text.unfit.parameter) throw RefusedValue(why.CastToCharPtr(), text.unfit, relation);
    if (text.isToldAsRule)
        throw RefusedFormula(why.CastToCharPtr(), text.parameters[text.parameters.Size()], text.told);
    if (text.told.GetLengthInChar()) throw RefusedText(why.CastToCharPtr(), text);
    throw Refused(why.CastToCharPtr());
}

static QarZebParsedBody TellSlips(const QarZebParsedBody& text, const QarISpecObject_var& root)
{
    if (const auto slips = QarZebFindLikelySlips(text))
        for (const QarZebWayOut& slip : *slips) Warn(slip.message.CastToCharPtr());
    else if (const QarZebWayOut product = QarZebFindMeantProduct(text, root))
        Warn(product.message.CastToCharPtr());
    return text;
}

static QarZebParsedBody TryRelation(const QarIZebType_var& kind, const QarUnicodeString& text,
                                    const QarISpecObject_var& root, const QarIZebParm_var& output,
                                    const QarIZebSignature_var& signature = NULL_var)
{
    return ReadOrRefuse([&]() -> QarZebParsedBody {
        QarZebMajordomeDocument names(root, signature);
        return {QarZebRelationKind::Of(kind), names, output, text};
    });
}

QarZebParsedBody ReadRelation(const QarIZebType_var& kind, const QarUnicodeString& text, const QarISpecObject_var& root,
                              const QarIZebParm_var& output, const QarIZebSignature_var& signature)
{
    return TellSlips(TryRelation(kind, text, root, output, signature), root);
}

QarUnicodeString FindMeantText(const QarIZebType_var& kind, const QarUnicodeString& text,
                               const QarISpecObject_var& root)
{
    try {
        return TryRelation(kind, text, root, NULL_var).text;
    } catch (const RefusedText& refused) {
        return refused.told == text ? QarUnicodeString() : FindMeantText(kind, refused.told, root);
    } catch (const Refused&) {
        return "";
    }
}

QarZebParsedBody ReadLaw(const QarIZebParm_var& variable, const QarIZebParm_var& result, const QarUnicodeString& text,
                         const QarISpecObject_var& root)
{
    const auto read = [&] {
        QarZebMajordomeDocument names(root);
        QarZebParsedBody law(QarZebRelationKind::Of(QarZebContext::LawType), names, result, text);
        QarZebCheckLaw(law, {variable, result});
        return law;
    };
    return TellSlips(ReadOrRefuse(read), root);
}

QarZebParsedBody ReadRelation(const QarIZebRelationExp_var& relation, const QarUnicodeString& text)
{
    const QarosRelation_var scripted = relation;
    const auto read = [&] { return QarCast<QarosRelationExt>(scripted)->Read(text); };
    return TellSlips(ReadOrRefuse(read, relation), relation->Root());
}

QarIZebParm_var ComputeOnce(const QarUnicodeString& text, const QarISpecObject_var& root, const QarIZebParm_var& output)
{
    return ComputeOnce(TryRelation(QarZebContext::RelationExpFctType, text, root, output));
}

QarIZebParm_var ComputeOnce(QarZebParsedBody formula)
{
    formula.parameters.RemovePosition(formula.parameters.Size()); // the output itself
    const QarErrorScope errors(QarErrorScope::HandOn);
    const QarIZebParm_var result = Evaluate(formula.term, formula.parameters);
    return RecordedErrors().GetLengthInChar() ? QarIZebParm_var() : result;
}
