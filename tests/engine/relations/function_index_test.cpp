#include "ExpressionTree.h"
#include "QarZebDictionaryIndexVisitorFunctions.h"

#include <gtest/gtest.h>

#include <string>

using namespace Tree;

namespace
{
std::string Show(const QarZebFunctionAsText& function)
{
    std::string text = function.getName().CastToCharPtr() + std::string("(");
    for (const QarUnicodeString& type : function.getArgumentTypes()) text += type.CastToCharPtr() + std::string(" ");
    text += std::string(") ") + function.getReturnType().CastToCharPtr() + " in ";
    for (const QarUnicodeString& package : function.getPackages()) text += package.CastToCharPtr() + std::string(" ");
    return text + std::to_string(function.getMethodType()) + (function.hasVariableArgsNb() ? " more" : "") +
           (function.GetVisibility() ? "" : " hidden");
}
} // namespace

TEST(FunctionIndex, DescribesEachFunctionByNames)
{
    const QarIZebType_var &real = QarParmDictionary::RealType, &text = QarParmDictionary::StringType;
    const QarIZebSignature_var plain = Signatures().CreateFunction("f", real),
                               free = Signatures().CreateFunction("g", text),
                               method = Signatures().CreateMethod("Size", real, text),
                               sum = Signatures().CreateOperator("+", real, real, text),
                               nameless = Signatures().CreateFunction("", real),
                               namelessMethod = Signatures().CreateMethod("", real, text);
    free->SetVariableArgNb(QarZeb::True);
    QarCast<QarZebSignature>(free)->SetUserVisibility(QarZeb::False);
    const struct {
        QarIZebSignature_var signature;
        const char* description;
    } cases[] = {
        {plain, "f() Real in First Second 0"},
        {free, "g() String in First Second 0 more hidden"},
        {method, "Size(String ) Real in First Second 1"},
        {sum, "+(Real String ) Real in First Second 3"},
        {nameless, ""},
        {namelessMethod, "(String ) Real in First Second 1"},
    };
    for (const auto& row : cases) {
        QarZebDictionaryIndexElement element(row.signature, false);
        element.AddRepository("First");
        element.AddRepository("Second");
        QarZebDictionaryIndexVisitorFunctions visitor;
        visitor.visit(element);
        std::string described;
        for (const QarZebFunctionAsText& function : visitor.getFcts()) described += Show(function);
        EXPECT_EQ(described, row.description);
    }
}

TEST(FunctionIndex, AFunctionIsTheSameInAnyPackage)
{
    const auto describe = [](const char* result, const char* argument, const char* package) {
        return QarZebFunctionAsText("f", result, {argument}, {package}, 0, 0, 1);
    };
    QarListValQarZebFunctionAsText functions = {describe("Real", "Real", "a"), describe("Real", "Real", "b"),
                                                describe("Real", "String", "a"), describe("String", "Real", "a")};
    EXPECT_EQ(functions.RemoveDuplicates(), 1);
}
