#include "ExpressionTree.h"
#include "QarDuvErrorManager.h"
#include "QarGlobalFunctions.h"
#include "QarITypeDictionary.h"
#include "QarJuxMethodNotLoadableFromIndex.h"
#include "QarZebConstantModified.h"
#include "QarZebExprServices.h"
#include "QarZebMethodDictionary.h"
#include "QarZebSetting.h"
#include "QarZebSignatureFromExprTree.h"
#include "QarZebTypeDictionary.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

using namespace Tree;

namespace
{
QarZebMethodDictionary& Dictionary() { return *QarZebMethodDictionary::GetMethodDictionary(); }

using Types = std::vector<QarIZebType_var>;

QarIZebSignature_var Function(const char* name, const Types& types)
{
    const QarIZebSignature_var function = Signatures().CreateFunction(name, QarParmDictionary::RealType);
    for (const QarIZebType_var& type : types) function->AddArgument(Signatures().CreateArg(type, QarIZebArg::In));
    return function;
}

QarIZebSignature_var Runnable(const QarIZebSignature_var& signature)
{
    QarCast<QarZebSignature>(signature)->SetEvaluator(QarMake<QarZebEvaluatorFct>(&Add, nullptr));
    return signature;
}

QarIZebSignature_var Declare(const char* name, const Types& types)
{
    const QarIZebSignature_var function = Runnable(Function(name, types));
    Dictionary().AddMethod(function);
    return function;
}

QarIZebSignature_var Resolve(const char* name, const Types& types)
{
    return Dictionary().FindBestMethod(Function(name, types), QarZeb::False, nullptr);
}

const QarIZebType_var &real = QarParmDictionary::RealType, &integer = QarParmDictionary::IntegerType,
                      &text = QarParmDictionary::StringType, &length = QarParmDictionary::LengthType,
                      &list = QarParmDictionary::ListType, &undefined = QarZebContext::UndefinedType;
} // namespace

TEST(MethodDictionary, ChoosesByTheFirstArgument)
{
    const QarIZebSignature_var ofReal = Declare("f", {real, real}), ofInteger = Declare("f", {integer, integer}),
                               ofText = Declare("f", {text, real});
    EXPECT_EQ(Resolve("f", {real, integer}), ofReal);
    EXPECT_EQ(Resolve("f", {integer, integer}), ofInteger);
    EXPECT_EQ(Resolve("f", {length, real}), ofReal);
    EXPECT_EQ(Resolve("f", {text, real}), ofText);
    EXPECT_FALSE(Resolve("f", {text, text}));
    EXPECT_FALSE(Resolve("F", {real, real}));

    const QarIZebSignature_var notRunnable = Function("g", {real});
    Dictionary().AddMethod(notRunnable);
    EXPECT_FALSE(Resolve("g", {real}));
    EXPECT_EQ(Dictionary().FindBestMethod(Function("g", {real}), QarZeb::True, nullptr), notRunnable);
}

TEST(MethodDictionary, KeepsTheNearestMisfit)
{
    const QarIZebSignature_var wrongCount = Declare("f", {real}), wrongFirst = Declare("f", {text, real, real}),
                               wrongThird = Declare("f", {real, real, text});
    EXPECT_FALSE(Resolve("f", {real, real, real}));
    EXPECT_EQ(Dictionary().SoLetsGetTheNearestMethod(), wrongThird);
    EXPECT_FALSE(Resolve("f", {length, text, text}));
    EXPECT_EQ(Dictionary().SoLetsGetTheNearestMethod(), wrongThird);
    EXPECT_FALSE(Resolve("f", {list, text, text}));
    EXPECT_EQ(Dictionary().SoLetsGetTheNearestMethod(), wrongFirst);
    EXPECT_FALSE(Resolve("f", {real, real, real, real}));
    EXPECT_EQ(Dictionary().SoLetsGetTheNearestMethod(), wrongCount);
    EXPECT_FALSE(Resolve("unknown", {real}));
    EXPECT_FALSE(Dictionary().SoLetsGetTheNearestMethod());
}

TEST(MethodDictionary, ArgumentsMayBeLeftOutOrRepeated)
{
    Declare("optional", {text, text, text})->SetRankOfOptionalArguments(3);
    Declare("variable", {text, real})->SetVariableArgNb(QarZeb::True);
    Declare("any", {})->SetVariableArgNb(QarZeb::True);
    const struct {
        const char* name;
        Types types;
        bool fits, takesList;
    } cases[] = {
        {"optional", {text}, false, false},
        {"optional", {text, text}, true, false},
        {"optional", {text, text, text}, true, false},
        {"optional", {text, text, text, text}, false, false},
        {"variable", {text}, true, false},
        {"variable", {text, real}, true, false},
        {"variable", {text, list}, true, true},
        {"variable", {text, real, integer, real}, true, false},
        {"variable", {text, real, list}, false, false},
        {"any", {}, true, false},
        {"any", {text, list, real}, true, false},
    };
    for (const auto& row : cases) {
        EXPECT_EQ(bool(Resolve(row.name, row.types)), row.fits) << row.name << row.types.size();
        EXPECT_EQ(Dictionary().LastMethodUsedListForMultipleArgs(), row.takesList);
    }
}

// The dictionary remembers what it found for a call.
TEST(MethodDictionary, TheSameCallFindsWhatFitsBestNow)
{
    const QarITypeDictionary_var types = QarGlobalFunctions::GetTypeDictionary();
    types->CreatePackage("LateFunctions", {});
    const QarZebTypeDictionary::LibraryRun run;
    const QarIZebSignature_var ofAny = Declare("f", {QarZebContext::ObjectType});
    EXPECT_EQ(Resolve("f", {length}), ofAny);
    const QarIZebSignature_var ofLength = Runnable(Function("f", {length}));
    types->AddSignatureToPackage(ofLength, "LateFunctions");
    EXPECT_EQ(Resolve("f", {length}), ofLength);
    const QarIZebSignature_var entered = Declare("f", {length});
    EXPECT_EQ(Resolve("f", {length}), entered);

    const QarIZebSignature_var output = Declare("out", {real});
    output->AddArgument(Signatures().CreateArg(text, QarIZebArg::Out));
    for (const int version : {2, 1, 2}) {
        const QarZebSetting current(QarZebExprServices::LanguageVersion, version);
        EXPECT_EQ(bool(Resolve("out", {real, QarZebContext::ObjectType})), version == 2);
    }
}

// The node that calls the function spreads the list then, so it must be the chosen function that wants it.
TEST(MethodDictionary, TellsOfAListOnlyWhenTheChosenFunctionRepeatsItsArgument)
{
    Declare("f", {real})->SetVariableArgNb(QarZeb::True);
    EXPECT_TRUE(Resolve("f", {list}));
    EXPECT_TRUE(Dictionary().LastMethodUsedListForMultipleArgs());
    const QarIZebSignature_var ofList = Declare("f", {list});
    EXPECT_EQ(Resolve("f", {list}), ofList);
    EXPECT_FALSE(Dictionary().LastMethodUsedListForMultipleArgs());
}

// The operators on texts are declared before those on numbers.
TEST(MethodDictionary, ItemOfAListIsANumberForOperators)
{
    const auto declare = [](const QarIZebType_var& left, const QarIZebType_var& right) {
        const QarIZebSignature_var signature = Runnable(Signatures().CreateOperator("+++", left, left, right));
        Dictionary().AddMethod(signature);
        return signature;
    };
    const QarIZebSignature_var texts = declare(text, text), textAndNumber = declare(text, real),
                               numbers = declare(real, real), integers = declare(integer, integer);
    const struct {
        QarIZebType_var left, right;
        QarIZebSignature_var chosen;
    } cases[] = {
        {undefined, integer, numbers}, {undefined, undefined, numbers}, {integer, undefined, numbers},
        {undefined, text, texts},      {text, real, textAndNumber},     {text, undefined, texts},
        {text, text, texts},           {length, integer, numbers},
    };
    for (const auto& row : cases) {
        const QarIZebSignature_var call =
            Signatures().CreateOperator("+++", QarZebContext::ObjectType, row.left, row.right);
        const QarIZebSignature_var chosen = Dictionary().FindBestMethod(call, QarZeb::False, nullptr);
        EXPECT_EQ(chosen, row.chosen) << call->Show().CastToCharPtr() << " -> " << chosen->Show().CastToCharPtr();
    }
}

TEST(MethodDictionary, FindsFunctionsOfPackages)
{
    const QarITypeDictionary_var types = QarGlobalFunctions::GetTypeDictionary();
    types->CreatePackage("TestFunctions", {});
    const QarZebTypeDictionary::LibraryRun run;
    const QarIZebSignature_var function = Runnable(Function("packaged", {real}));
    types->AddSignatureToPackage(function, "TestFunctions");
    EXPECT_EQ(Resolve("packaged", {length}), function);

    const QarIZebSignature_var entered = Declare("packaged", {QarZebContext::ObjectType});
    EXPECT_EQ(Resolve("packaged", {length}), entered);
    EXPECT_EQ(Resolve("packaged", {real}), function);
}

TEST(MethodDictionary, ForgetsWhatCouldNotBeLoadedOnceAFunctionFits)
{
    Declare("f", {real});
    const QarErrorScope errors(QarErrorScope::Forget);
    QarDuvErrorManager& manager = *QarDuvErrorManager::Instance();
    QarJuxMethodNotLoadableFromIndex notLoadable("f");
    QarZebConstantModified other("Function", "g", 1, 1);
    manager.ErrorThrow(&notLoadable);
    manager.ErrorThrow(&other);
    EXPECT_FALSE(Resolve("f", {text}));
    EXPECT_EQ(manager.ErrorCount("QarJuxMethodNotLoadableFromIndex"), 1);
    EXPECT_TRUE(Resolve("f", {length}));
    EXPECT_EQ(manager.ErrorCount("QarJuxMethodNotLoadableFromIndex"), 0);
    EXPECT_EQ(manager.ErrorCount("QarZebConstantModified"), 1);
}

TEST(MethodDictionary, FindsEventsByTheTypeOfTheirSource)
{
    const QarITypeDictionary_var types = QarGlobalFunctions::GetTypeDictionary();
    types->CreatePackage("QarPackageEvents", {});
    const QarZebTypeDictionary::LibraryRun run;
    const auto declare = [&](const QarIZebType_var& source) {
        const QarIZebSignature_var event = QarParmDictionary::CreateEventW("Change");
        event->AddArgument(QarParmDictionary::CreateArg("source", source, QarIZebArg::In));
        types->AddSignatureToPackage(event, "QarPackageEvents");
        return event;
    };
    const QarIZebSignature_var ofAny = declare(QarZebContext::ObjectType), ofList = declare(list);
    const auto find = [](const QarIZebType_var& source) {
        const QarIZebSignature_var wanted = QarParmDictionary::CreateEventW("Change");
        wanted->AddArgument(QarParmDictionary::CreateArg("source", source, QarIZebArg::In));
        return Dictionary().FindBestEvent(wanted);
    };
    EXPECT_EQ(find(list), ofList);
    EXPECT_EQ(find(QarParmDictionary::FeatureType), ofAny);
}

namespace
{
// Variables without type, whose objects have all the supported ones.
class OpenOperands : public QarZebSignatureFromExprTree
{
  public:
    explicit OpenOperands(const Types& supported) : supported_(supported) {}

    QarIZebFvar_var GetFvar(int i) override { return Local(i == 1 ? "a" : "b", QarZebContext::UndeterminedType); }
    QarZeb::Boolean CanBeValuatedBy(int i, const QarIZebType_var& type) override { return IsSupporting(i, type); }
    QarZeb::Boolean IsSupporting(int, const QarIZebType_var& type) override
    {
        return std::ranges::find(supported_, type) != supported_.end();
    }
    void SetExpectedType(const QarIZebFvar_var& variable, const QarIZebType_var& type) override
    {
        expected += variable->Name() + ": " + type->Name() + "; ";
    }
    QarIAttributesDescription_var FindAttributesDescription(int, const QarUnicodeString& attribute,
                                                            QarAttributeInfos*& information) override
    {
        const QarIAttributesDescription_var description = supported_.front();
        information = description->FindByName(attribute);
        return description;
    }

    QarUnicodeString expected;

  private:
    Types supported_;
};

QarIType_var MakeDisc()
{
    QarIType_var disc;
    const QarListValQarAttributeInfos attributes = {QarAttributeInfos(length, "Radius", "Radius", 1, 0, 1, "")};
    QarGlobalFunctions::GetTypeDictionary()->CreateType("Disc", "Disc", QarIType_var(QarParmDictionary::FeatureType),
                                                        disc, attributes, nullptr);
    return disc;
}
} // namespace

TEST(MethodDictionary, AttributesComeFromTheType)
{
    const QarIZebType_var disc = MakeDisc();
    OpenOperands operands({disc});
    for (const QarIZebType_var& owner : {disc, QarZebContext::UndeterminedType}) {
        const auto find = [&](const char* name) {
            const QarIZebSignature_var call = Signatures().CreateAttribute(name, QarZebContext::ObjectType, owner);
            return Dictionary().FindBestMethod(call, QarZeb::False, &operands);
        };
        ASSERT_TRUE(find("Radius"));
        EXPECT_EQ(find("Radius")->Show(), "Disc->Radius: Length");
        EXPECT_FALSE(find("Weight"));
    }
}

TEST(MethodDictionary, OpenVariablesGetTheTypesOfTheChosenSignatureAlone)
{
    const QarIZebType_var feature = QarParmDictionary::FeatureType, disc = MakeDisc(),
                          open = QarZebContext::UndeterminedType;
    Declare("f", {text, text});
    const QarIZebSignature_var ofFeatures = Declare("f", {feature, feature}), ofDiscs = Declare("f", {disc, disc});
    Declare("sum", {disc, real})->SetVariableArgNb(QarZeb::True);
    const QarIZebSignature_var output = Declare("out", {disc});
    output->AddArgument(Signatures().CreateArg(disc, QarIZebArg::Out));
    const struct {
        const char* name;
        Types types;
        const char* expected;
    } cases[] = {
        {"f", {open, open}, "a: Feature; b: Feature; "},
        {"f", {disc, open}, "b: Disc; "},
        {"f", {open, real}, ""},
        {"sum", {open, open}, "a: Disc; b: List; "},
        {"out", {disc, open}, "b: UndeterminedType; "},
    };
    const QarZebSetting current(QarZebExprServices::LanguageVersion, 2);
    for (const auto& row : cases) {
        OpenOperands operands({feature, disc, list});
        Dictionary().FindBestMethod(Function(row.name, row.types), QarZeb::False, &operands);
        EXPECT_EQ(operands.expected, row.expected) << operands.expected.CastToCharPtr();
    }
}

TEST(MethodDictionary, LoadsAgainAfterAReset)
{
    Declare("f", {real});
    EXPECT_EQ(Dictionary().GetMethodIfThenElse(QarZebMethodDictionary::For)->Name(), "for");
    const int forms = 11;
    EXPECT_GE(Dictionary().Methods()->Size(), forms + 1);
    Dictionary().Init(NULL_var);
    EXPECT_FALSE(Resolve("f", {real}));
    EXPECT_GE(Dictionary().Methods()->Size(), forms);
    EXPECT_GE(Dictionary().Trace().SearchSubString("        forwhile\n"), 0);
}

TEST(MethodDictionary, KnowsConstantsByTheirExactName)
{
    Dictionary().AddConstant(Signatures().CreateParm("Phi", Values().Bind(1.618), QarZeb::True));
    EXPECT_EQ(Dictionary().FindConstant("Phi")->Show(), "1.618");
    EXPECT_FALSE(Dictionary().FindConstant("phi"));
}
