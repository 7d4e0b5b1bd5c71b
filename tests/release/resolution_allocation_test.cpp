/*
 * Looks up the method for an operator by its operand types and expects a repeated lookup to
 * allocate nothing. The test first registers `sum` for three types, both in the method dictionary
 * and in a package, so that the lookup has several candidates to choose from.
 */
#include "Allocations.h"
#include "ExpressionTree.h"
#include "QarGlobalFunctions.h"
#include "QarITypeDictionary.h"
#include "QarZebEngine.h"
#include "QarZebMethodDictionary.h"

#include <gtest/gtest.h>

using namespace Tree;

// Each operator of each formula of a document is resolved when the document loads.
TEST(ResolutionAllocation, OperatorsAreFoundWithoutAllocation)
{
    QarZebEngine::Init(NULL_var);
    {
        const QarIZebType_var &real = QarParmDictionary::RealType, &integer = QarParmDictionary::IntegerType,
                              &text = QarParmDictionary::StringType, &length = QarParmDictionary::LengthType;
        QarZebMethodDictionary& dictionary = *QarZebMethodDictionary::GetMethodDictionary();
        const QarITypeDictionary_var types = QarGlobalFunctions::GetTypeDictionary();
        types->CreatePackage("Sums", {});
        // Made once up front, so that building the name isn't part of the measurement.
        const QarUnicodeString name = "sum";
        for (const QarIZebType_var& type : {text, real, integer}) {
            const QarIZebSignature_var sum = Signatures().CreateOperator("sum", type, type, type);
            QarCast<QarZebSignature>(sum)->SetEvaluator(QarMake<QarZebEvaluatorFct>(&Add, nullptr));
            dictionary.AddMethod(sum);
            types->AddSignatureToPackage(sum, "Sums");
        }
        // No `sum` for lengths was added above, yet a method has to be found for them too.
        for (const QarIZebType_var& type : {text, real, length}) {
            const QarIZebType_var operands[] = {type, type};
            const QarZebCall call{name, QarIZebSignature::OperatorMode, QarZebContext::ObjectType, operands};
            // Checks that there is a match, and leaves only the second lookup to be measured.
            EXPECT_TRUE(dictionary.FindBestMethod(call, QarZeb::False, nullptr));
            const long before = Allocations();
            dictionary.FindBestMethod(call, QarZeb::False, nullptr);
            EXPECT_EQ(Allocations(), before) << type->Name().CastToCharPtr();
        }
    }
    QarZebEngine::End();
}
