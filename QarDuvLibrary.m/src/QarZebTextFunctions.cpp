#include "QarDuvEvaluationError.h"
#include "QarEnvironment.h"
#include "QarIList.h"
#include "QarIZebParmFactory.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebArguments.h"
#include "QarZebBuiltins.h"
#include "QarZebContext.h"
#include "QarZebEvaluatorBase.h"
#include "QarZebShowArgument.h"
#include "QarZebTextOperations.h"

namespace
{
using Arguments = QarListValQarBaseUnknown_var;

QarUnicodeString Text(const Arguments* arguments, int i) { return QarZebArguments(arguments).Text(i); }

void ReplaceSubText(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    QarDuvEvalUnsetError::Generate(arguments, context, "ReplaceSubText");
    QarUnicodeString text = Text(arguments, 1);
    text.ReplaceSubString(Text(arguments, 2), Text(arguments, 3));
    QarZebGiveText(*result, text, context);
}

// Blanks around a piece don't count.
void SplitString(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    QarDuvEvalUnsetError::Generate(arguments, context, "SplitString");
    const QarIZebParmFactory_var factory = QarParmDictionary::GetVolatileFactory();
    const QarIZebParm_var pieces = factory->CreateList("ListOfObjects");
    const QarIList_var list = pieces;
    const QarUnicodeString separator = Text(arguments, 2);
    QarToken text(Text(arguments, 1));
    for (auto token = text.GetNextToken(separator); token.GetLengthInChar(); token = text.GetNextToken(separator)) {
        const QarUnicodeString piece = token.Strip(1, ' ');
        if (!piece.GetLengthInChar()) continue;
        const QarIZebParm_var item = factory->CreateString(piece, piece);
        list->SetItem(0, item);
    }
    result->Valuate(pieces->Value());
}

void ToUpper(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    QarDuvEvalUnsetError::Generate(arguments, context, "ToUpper");
    QarUnicodeString text = Text(arguments, 1);
    text.ToUpper();
    result->Valuate(text);
}

void ToLower(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    QarDuvEvalUnsetError::Generate(arguments, context, "ToLower");
    QarUnicodeString text = Text(arguments, 1);
    text.ToLower();
    result->Valuate(text);
}

// The message's own parameters come from the arguments after catalog and key.
void BuildMessageNLS(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    if (!context || arguments->Size() < 2) return;
    QarMsgCatalog catalog;
    catalog.LoadMsgCatalog(Text(arguments, 1).CastToCharPtr());
    const QarMessage message = catalog.GetCatalogMsg(Text(arguments, 2).CastToCharPtr());
    std::vector<QarUnicodeString> parameters;
    for (int i = 3; i < 3 + message.GetNbParameters(); ++i)
        parameters.push_back(i <= arguments->Size() ? QarZebShowArgument((*arguments)[i], context) : "???");
    QarZebGiveText(*result, message.BuildMessage(parameters.data()), context);
}

void GetEnvVariableValue(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    result->Valuate(QarUnicodeString(QarGetEnv(Text(arguments, 1).CastToCharPtr())));
}

QarIZebEvaluator_var Run(QarZebEvaluatorBase::Id id) { return QarMake<QarZebEvaluatorBase>(id); }
} // namespace

void QarZebAddTextFunctions()
{
    constexpr auto Function = QarIZebSignature::FunctionMode;
    constexpr auto Repeats = QarZebNativeBuiltin::RepeatsLast;
    using Base = QarZebEvaluatorBase;
    const QarIZebType_var &text = QarParmDictionary::StringType, &integer = QarParmDictionary::IntegerType,
                          &real = QarParmDictionary::RealType, &boolean = QarParmDictionary::BooleanType,
                          &dimension = QarParmDictionary::DimensionType, &list = QarParmDictionary::ListType,
                          &any = QarZebContext::AtomType;
    const std::vector<QarZebBuiltinArgument> message = {
        {"MessageCatalog", text}, {"MessageKey", text}, {"argument", any}};

    QarZebAddBuiltins(
        "QarPackageMethodString",
        {{"Search", text, {{"", text}, {"index", integer}, {"Forward", boolean}}, integer, Run(Base::Search), {}, 2},
         {"Extract", text, {{"", integer}, {"", integer}}, text, Run(Base::Extract)},
         {"Length", text, {}, integer, Run(Base::Length)},
         {"ToString", NULL_var, {{"", real}}, text, Run(Base::ToString)},
         {"ToReal", text, {}, real, Run(Base::ToReal)},
         {"ToDimension", text, {{"", text}}, dimension, Run(Base::ToDimension)}});
    QarZebAddBuiltins("QarPackageMethodString",
                      {{"ReplaceSubText", Function, {{"v1", text}, {"v2", text}, {"v2", text}}, text, &ReplaceSubText},
                       {"SplitString", Function, {{"o", text}, {"s", text}}, list, &SplitString},
                       {"ToUpper", Function, {{"v1", text}}, text, &ToUpper},
                       {"ToLower", Function, {{"v1", text}}, text, &ToLower},
                       {"BuildMessageNLS", Function, message, text, &BuildMessageNLS, {}, Repeats},
                       {"GetEnvVariableValue", Function, {{"VarName", text}}, text, &GetEnvVariableValue}});
}
