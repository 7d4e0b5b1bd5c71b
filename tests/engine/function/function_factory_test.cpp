#include "ExpressionTree.h"
#include "KnownDocument.h"
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarIContainer.h"
#include "QarIParmPublisher.h"
#include "QarIZebFunction.h"
#include "QarIZebFunctionFactory.h"
#include "QarIZebInst.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarStartUps.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebMethodDictionary.h"
#include "QarZebRelationFeatureFactory.h"

#include <gtest/gtest.h>

#include <utility>

using namespace Tree;

namespace
{
QarIZebFunctionFactory_var Factory() { return QarZebGlobalFunctions::GetFunctionFactory(); }
QarZebMethodDictionary& Dictionary() { return *QarZebMethodDictionary::GetMethodDictionary(); }
const QarIZebType_var &real = QarParmDictionary::RealType, &length = QarParmDictionary::LengthType;
} // namespace

TEST(FunctionFactory, DeclaresNativeFunctions)
{
    const QarIZebSignature_var declared =
        Factory()->CreateFunction("sum", real, &Add, nullptr, QarIZebSignature::FunctionMode);
    for (const char* name : {"x", "y"}) declared->AddArgument(Factory()->CreateArg(name, "Real", QarIZebArg::In));
    EXPECT_EQ(declared->GetInformation(), QarZebSigInfoExternal);

    const QarIZebSignature_var call = Signatures().CreateFunction("sum", real);
    for (int i = 0; i < 2; ++i) call->AddArgument(Signatures().CreateArg(real, QarIZebArg::In));
    ASSERT_EQ(Dictionary().FindBestMethod(call, QarZeb::False, nullptr), declared);
    const QarIZebTerm_var sum = Call(declared, {Constant(1.0), Constant(2.0)});
    sum->Eval(nullptr);
    EXPECT_EQ(Value(sum), 3);

    // Through the kernel a function isn't entered, but it runs.
    const QarIZebSignature_var kernel =
        Factory()->CreateFunction("plus", QarUnicodeString("Real"), &Add, nullptr, QarIZebSignature::FunctionMode);
    for (const char* name : {"x", "y"}) kernel->AddArgument(Factory()->CreateArg(name, real, QarIZebArg::In));
    call->Rename("plus");
    EXPECT_FALSE(Dictionary().FindBestMethod(call, QarZeb::False, nullptr));
    const QarIZebTerm_var plus = Call(kernel, {Constant(1.0), Constant(2.0)});
    plus->Eval(nullptr);
    EXPECT_EQ(Value(plus), 3);

    EXPECT_FALSE(Factory()->CreateArg("x", "NoType", QarIZebArg::In));
}

// As the header tells them to.
TEST(FunctionFactory, LetsFunctionsReadWhatFollowsTheirChanges)
{
    KnownDocument document;
    static QarIZebParm_var a, b;
    a = document.AddReal("a", 1);
    b = document.AddReal("b", 0);
    document.AddFormula(b, "2*a");
    const auto setAndRead = [](QarListValQarBaseUnknown_var*, const QarIZebParm_var& result, const QarZebEvalContext*) {
        a->Valuate(a->Value()->AsReal() + 1);
        QarDocumentServices::RunReadingHook(b);
        result->Valuate(b->Value()->AsReal());
    };
    Factory()->CreateFunction("NextOfB", real, +setAndRead, nullptr, QarIZebSignature::FunctionMode);
    const QarIZebParm_var first = document.AddReal("first", 0), second = document.AddReal("second", 0);
    QarIZebFunction_var(document.AddAction("", "first = NextOfB() second = NextOfB()"))
        ->Run(nullptr, NULL_var, nullptr);
    EXPECT_EQ(ValueOf(first), 4);
    EXPECT_EQ(ValueOf(second), 6);
    a = b = NULL_var;
}

TEST(FunctionFactory, EntersBareSignaturesAndConstants)
{
    const QarIZebSignature_var bare = Factory()->CreateSignature("bare");
    EXPECT_EQ(bare->Notation(), QarIZebSignature::SignatureMode);
    EXPECT_EQ(bare->GetInformation(), QarZebSigInfoExternal);
    const QarIZebSignature_var call = Signatures().CreateFunction("bare", QarParmDictionary::VoidType);
    call->SetNotation(QarIZebSignature::SignatureMode, nullptr);
    EXPECT_EQ(Dictionary().FindBestMethod(call, QarZeb::True, nullptr), bare);

    const QarIZebParm_var constant = Values().CreateReal("Golden", 1.618);
    Factory()->AddConstant(constant);
    EXPECT_EQ(Dictionary().FindConstant("Golden"), constant);
}

TEST(FunctionFactory, MakesNothingBeforeTheEngineStarts)
{
    const int declared = Dictionary().Methods()->Size();
    const int started = std::exchange(QarZebRelationFeatureFactory::nbinit_, 0);
    EXPECT_FALSE(Factory()->CreateFunction("f", real, &Add, nullptr, QarIZebSignature::FunctionMode));
    EXPECT_FALSE(
        Factory()->CreateFunction("f", QarUnicodeString("Real"), &Add, nullptr, QarIZebSignature::FunctionMode));
    EXPECT_FALSE(Factory()->CreateSignature("f"));
    EXPECT_FALSE(Factory()->CreateArg("x", real, QarIZebArg::In));
    EXPECT_FALSE(Factory()->CreateArg("x", "Real", QarIZebArg::In));
    QarZebRelationFeatureFactory::nbinit_ = started;
    EXPECT_EQ(Dictionary().Methods()->Size(), declared);
}

TEST(FunctionFactory, ChecksTheUnitsOfACall)
{
    const QarIZebSignature_var area = Signatures().CreateFunction("area", QarParmDictionary::FindType("Area"));
    for (const QarIZebType_var& type : {length, real, length})
        area->AddArgument(Signatures().CreateArg(type, QarIZebArg::In));
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    context.SetSignature(area);
    const QarIZebParm_var width = Values().CreateLength("", 1), angle = Values().CreateAngle("", 1),
                          number = Values().CreateReal("", 1), text = Values().CreateString("", "");
    const struct {
        QarListValQarBaseUnknown_var arguments;
        bool variable, fits;
    } cases[] = {
        {{width, number, width}, false, true},
        {{width, angle, width}, false, true},
        {{width}, false, true},
        {{width, number, angle}, false, false},
        {{angle}, false, false},
        {{}, true, true},
        {{width, text, width, width}, true, true},
        {{width, text, width, angle}, true, false},
    };
    const QarErrorScope scope(QarErrorScope::Forget);
    for (const auto& row : cases) {
        area->SetVariableArgNb(row.variable);
        const QarIZebParm_var result = Nodes().CreateParm(real, "", 0);
        QarListValQarBaseUnknown_var arguments = row.arguments;
        EXPECT_EQ(bool(Factory()->GetAssignMKSFunction()(&arguments, result, &context)), row.fits);
        EXPECT_EQ(QarIZebMKS_var(result)->GetMKS()->Name() == "Area", row.fits);
        EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarZebAssignMKS"), !row.fits);
        QarDuvErrorManager::Instance()->ErrorSettle("QarJUXError", QarErrorScope::Forget);
    }
}

TEST(FunctionFactory, FindsTheSetsOfADocument)
{
    KnownDocument document;
    const QarIParmPublisher_var root = document.Get().GetLiteralsRoot();
    const auto add = [&](const char* startUp) {
        const QarISpecObject_var made =
            QarStartUps::Find(startUp)->Instanciate("", QarIContainer_var(document.Get().Containers().front()));
        Factory()->AddToCurrentRelationSet(made, root);
        return made;
    };
    for (int kind = 0; kind < 4; ++kind) EXPECT_FALSE(Factory()->GetKnowledgeSet(kind, root, 0)) << kind;
    const QarISpecObject_var optimizations = add("OptOptimizationSet"), rules = add("QarJUXRuleBase");
    const QarIZebParm_var width = document.AddLength("Width", 1);
    Factory()->AddToCurrentParameterSet(width, root);
    const QarBaseUnknown_var expected[] = {QarISpecObject_var(width)->GetFather(), rules->GetFather(), optimizations,
                                           rules};
    for (int kind = 0; kind < 4; ++kind) {
        EXPECT_TRUE(Factory()->GetKnowledgeSet(kind, root, 0) == expected[kind]) << kind;
        EXPECT_TRUE(Factory()->GetKnowledgeSet(kind, root, 1) == expected[kind]) << kind;
    }
    EXPECT_FALSE(Factory()->GetKnowledgeSet(4, root, 0));
}
