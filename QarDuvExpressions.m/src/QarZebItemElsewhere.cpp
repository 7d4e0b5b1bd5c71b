#include "QarZebItemElsewhere.h"

#include "QarDuvEvaluationError.h"
#include "QarErrorScope.h"
#include "QarIAlias.h"
#include "QarIInstance.h"
#include "QarISpecObject.h"
#include "QarIZebInst.h"
#include "QarIZebRelationExp.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebExprServices.h"
#include "QarZebExpressionFeat.h"
#include "QarZebParmServices.h"
#include "QarZebSourceText.h"
#include "QarZebTreeWalk.h"
#include "QarZebValueServices.h"

#include <algorithm>

namespace
{
// What gives the value where the source alone means the parameter itself. Empty for lists and other objects.
QarUnicodeString ValueOf(const QarIZebParm_var& parameter, const QarUnicodeString& source)
{
    const QarIZebType_var type = parameter ? QarZebExprServices::ValueType(parameter) : QarIZebType_var();
    if (!type) return {};
    if (type->IsaReal()) return "1*" + source;
    if (type == QarParmDictionary::StringType) return source + " + \"\"";
    if (type == QarParmDictionary::BooleanType) return source + " == true";
    return {};
}

// The way out is empty when the item has no value.
QarUnicodeString Reason(const QarUnicodeString& item, const QarUnicodeString& wayOut)
{
    const QarString& catalog = QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName;
    const QarUnicodeString reason = QarGetNlsString(catalog, "ItemElsewhere", {item});
    return wayOut.GetLengthInChar() ? reason + QarGetNlsString(catalog, "ValueOfItem", {wayOut}) : reason;
}

// The list that the text makes of the item and others, with the values of those that lie elsewhere. Only the value of
// the item when the text takes that from another list.
QarUnicodeString WithValues(const QarIZebParm_var& item, const QarZebEvalContext& context)
{
    const QarIZebRelationExp_var relation = context.Relation();
    const QarUnicodeString value = ValueOf(item, QarZebExprServices::NameForReader(item, relation->Root()));
    if (!value.GetLengthInChar()) return {};
    const auto isItem = [&](const QarIZebTerm_var& operand) { return operand->Result() == item; };
    const auto written = [&](const QarIZebTerm_var& operand) {
        const QarUnicodeString source = QarZebSourceOf(*operand, &context);
        const QarDocument* document = QarZebParmServices::GetDocument(operand->Result());
        const bool isElsewhere = document && document != QarZebParmServices::GetDocument(relation);
        const QarUnicodeString other = isElsewhere ? ValueOf(operand->Result(), source) : QarUnicodeString();
        return other.GetLengthInChar() ? other : source;
    };
    const QarIZebTerm_var text = QarIZebExpressionTree_var(relation->Expression())->AccessTreeRoot()->GetSubExpr(0);
    for (QarZebTreeWalk walk(text->Node()); QarZebTerm* term = walk.Next();) {
        const QarZebFctExpr* call = term->AsCall();
        if (!call || !(call->Name() == "List") || std::ranges::none_of(*call->SubExpressions(), isItem)) continue;
        QarUnicodeString items;
        for (const QarIZebTerm_var operand : *call->SubExpressions())
            items += (items.GetLengthInChar() ? ", " : "") + written(operand);
        return "List(" + items + ")";
    }
    return value;
}
} // namespace

QarUnicodeString QarZebWhyItemIsRefused(const QarBaseUnknown_var& item, const QarZebEvalContext* context)
{
    const QarListValQarBaseUnknown_var* operands = QarZebOperandsIn(context);
    if (!operands) return Reason(QarAliasOf(item), "");
    const QarIZebTerm_var list = (*operands)[1], given = (*operands)[2];
    const QarUnicodeString value = ValueOf(item, QarZebSourceOf(*given, context));
    const bool hasValue = value.GetLengthInChar() != 0;
    return Reason(QarZebNameOf(*given, context),
                  hasValue ? QarZebSourceOf(*list, context) + " = List(" + value + ")" : QarUnicodeString());
}

QarUnicodeString QarZebWhyNoListHolds(const QarBaseUnknown_var& item)
{
    const QarIInstance_var object = item;
    if (!object || QarISpecObject_var(item) || QarIZebParm_var(item) || QarIZebInst_var(item)) return {};
    return QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "ItemOfNoDocument",
                           {QarZebValueServices::MainTypeOfObject(item)->Name()});
}

void QarZebTellLeftOutItem(const QarBaseUnknown_var& item)
{
    const QarZebEvalContext* context = QarErrorScope::Evaluation();
    const QarIZebRelationExp_var relation = context ? context->Relation() : QarIZebRelation_var();
    const QarIZebExpression_var expression = relation ? relation->Expression() : QarIZebExpression_var();
    auto* text = QarCast<QarZebExpressionFeat>(expression);
    QarUnicodeString reason = QarZebWhyNoListHolds(item);
    if (text ? text->HasToldOfItem() : !reason.GetLengthInChar()) return;
    if (text) text->NoteToldOfItem();
    if (!reason.GetLengthInChar()) reason = Reason(QarAliasOf(item), WithValues(item, *context));
    QarDuvError(reason, relation, QarJUXErrorSeverity::Warning, " ", " ").Throw();
}
