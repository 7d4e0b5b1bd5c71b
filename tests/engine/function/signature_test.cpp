#include "QarAssertion.h"
#include "QarParmDictionary.h"
#include "QarZebArg.h"
#include "QarZebContext.h"
#include "QarZebRaiseExc.h"
#include "QarZebSignature.h"

#include <gtest/gtest.h>

namespace
{
QarVar<QarZebSignature> MakeSignature(const char* name, QarIZebSignature::Mode notation)
{
    auto signature = QarMake<QarZebSignature>(QarZebContext::FunctionType, name, NULL_var);
    signature->SetNotation(notation, nullptr);
    return signature;
}

QarIZebArg_var MakeArg(const char* name, const QarIZebType_var& type, int mode = QarIZebArg::In)
{
    return QarMake<QarZebArg>(type, name, static_cast<QarIZebArg::Mode>(mode));
}
} // namespace

TEST(Signature, TextFollowsTheNotation)
{
    const struct {
        QarIZebSignature::Mode notation;
        bool variable;
        const char* text;
    } cases[] = {
        {QarIZebSignature::FunctionMode, false, "f (x: Length, out Real): VoidType"},
        {QarIZebSignature::FunctionMode, true, "f (x: Length, out Real, ...): VoidType"},
        {QarIZebSignature::MethodMode, false, "Length->f (out Real): VoidType"},
        {QarIZebSignature::SignatureMode, false, "f (x: Length, out Real): VoidType"},
    };
    for (const auto& row : cases) {
        const auto signature = MakeSignature("f", row.notation);
        signature->AddArgument(MakeArg("x", QarParmDictionary::LengthType));
        signature->AddArgument(MakeArg("", QarParmDictionary::RealType, QarIZebArg::Out));
        signature->SetVariableArgNb(row.variable);
        EXPECT_EQ(signature->InternalShow(), row.text);
    }
    const auto attribute = MakeSignature("Size", QarIZebSignature::AttributeMode);
    attribute->AddArgument(MakeArg("a1", QarParmDictionary::ListType));
    attribute->SetReturnedArg(MakeArg("rc", QarParmDictionary::IntegerType, QarIZebArg::Out));
    EXPECT_EQ(attribute->InternalShow(), "List->Size: Integer");
}

TEST(Signature, EventsReadAsReactionsStoreThem)
{
    const QarIZebSignature_var event = QarParmDictionary::CreateEventW("Instantiation");
    event->AddArgument(QarParmDictionary::CreateArg("feature", QarParmDictionary::FeatureType, QarIZebArg::In));
    EXPECT_EQ(event->Show(), "Instantiation (feature: Feature): VoidType");
}

TEST(Signature, EditorsShowTheArgumentsAndTheResult)
{
    const auto signature = MakeSignature("f", QarIZebSignature::FunctionMode);
    signature->AddArgument(MakeArg("x", QarParmDictionary::RealType));
    signature->AddArgument(MakeArg("y", QarParmDictionary::LengthType, QarIZebArg::Out));
    QarUnicodeString text;
    EXPECT_EQ(signature->DisplayForSignatureEditors(text), S_OK);
    EXPECT_EQ(text, "x : Real, y : Out Length");
    signature->SetReturnedArg(MakeArg("rc", QarParmDictionary::AngleType, QarIZebArg::Out));
    signature->DisplayForSignatureEditors(text);
    EXPECT_EQ(text, "x : Real, y : Out Length : Angle");
}

TEST(Signature, OutArgumentsLimitTheEditors)
{
    const auto signature = MakeSignature("f", QarIZebSignature::FunctionMode);
    EXPECT_EQ(signature->GetAllowedEditionContext(), 223);
    signature->SetFunctionQuality(0);
    EXPECT_EQ(signature->GetAllowedEditionContext(), 223);
    signature->AddArgument(MakeArg("y", QarParmDictionary::LengthType, QarIZebArg::Out));
    signature->SetAllowedEditionContext(255);
    EXPECT_EQ(signature->GetAllowedEditionContext(), 146);
}

TEST(Signature, RefusesWhatItCannotBe)
{
    EXPECT_THROW(QarMake<QarZebSignature>(QarParmDictionary::RealType, "f", NULL_var),
                 QarZebInvalidType::ThrowSmartPtr);
    EXPECT_THROW(QarMake<QarZebArg>(NULL_var, "x", QarIZebArg::In), QarZebNullPtrAccess::ThrowSmartPtr);

    const auto signature = MakeSignature("f", QarIZebSignature::FunctionMode);
    EXPECT_THROW(signature->SetReturnedArg(MakeArg("rc", QarParmDictionary::RealType)),
                 QarZebInvalidArg::ThrowSmartPtr);
    EXPECT_EQ(signature->ReturnedArg()->Type(), QarParmDictionary::VoidType);
    signature->SetRankOfOptionalArguments(1);
    EXPECT_EQ(signature->RankOfOptionalArguments(), 0);
}

TEST(Argument, MatchesByTypeAndDirection)
{
    const struct {
        QarIZebType_var type;
        int mode;
        QarIZebType_var otherType;
        int otherMode;
        bool matches;
    } cases[] = {
        {QarParmDictionary::RealType, QarIZebArg::In, QarParmDictionary::IntegerType, QarIZebArg::Out, true},
        {QarParmDictionary::IntegerType, QarIZebArg::In, QarParmDictionary::RealType, QarIZebArg::Out, false},
        {QarParmDictionary::RealType, QarIZebArg::In, QarParmDictionary::RealType, QarIZebArg::In, false},
        {QarParmDictionary::RealType, QarIZebArg::Out, QarParmDictionary::RealType, QarIZebArg::Out, false},
        {QarParmDictionary::RealType, QarIZebArg::InOut, QarParmDictionary::RealType, QarIZebArg::Out, true},
        {QarParmDictionary::RealType, QarIZebArg::InOut, QarParmDictionary::RealType, QarIZebArg::InOut, false},
    };
    for (const auto& row : cases) {
        const auto argument = QarMake<QarZebArg>(row.type, "a", static_cast<QarIZebArg::Mode>(row.mode));
        EXPECT_EQ(bool(argument->Match(MakeArg("b", row.otherType, row.otherMode))), row.matches)
            << argument->InternalShow().CastToCharPtr();
    }
    EXPECT_EQ(QarMake<QarZebArg>(QarParmDictionary::RealType, "a", static_cast<QarIZebArg::Mode>(7))->InternalShow(),
              "a: undefined Real");
}
