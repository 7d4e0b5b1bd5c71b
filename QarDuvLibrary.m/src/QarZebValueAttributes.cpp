#include "QarZebBuiltins.h"

#include "QarIAllowUserInfo.h"
#include "QarIZebInst.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebParm.h"
#include "QarIZebRelation.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebEvalContext.h"
#include "QarZebExprServices.h"
#include "QarZebRaiseExc.h"

// What every value tells of itself: Length.ToleranceMin, also on the left of an assignment.
namespace
{
using Arguments = QarListValQarBaseUnknown_var;

// One attribute, read into the value or set from it.
struct Access {
    Access(const Arguments& arguments, const QarZebEvalContext* context);

    QarIZebParm_var parameter, value;
    bool isRead = true;
};

Access::Access(const Arguments& arguments, const QarZebEvalContext* context)
{
    if (arguments.Size() == 2) {
        parameter = arguments[1];
        value = arguments[2];
    }
    if (!context || !parameter || !value) {
        QarZebRaiseExc::Locate();
        QarZebRaiseExc::RaiseAssertFailed();
    }
    QarUnicodeString name;
    QarZebEvalContext::AttributeAccess access;
    context->GetAttrInfo(name, access);
    isRead = access == QarZebEvalContext::AttributeRead;
}

// `lower` chooses the lower one of a range or of the tolerances.
template <auto Service, bool lower>
void Bound(Arguments* arguments, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    const Access access(*arguments, context);
    Service(lower, access.isRead, access.parameter, access.value, context->Relation());
}

// A bound of a length is a length.
QarZeb::Boolean CheckRangeMagnitude(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    const QarIZebMKS_var measured = (*arguments)[1], bound = result;
    if (measured && bound) bound->SetMKS(measured->GetMKS());
    return QarZeb::True;
}

void Constant(Arguments* arguments, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    const Access access(*arguments, context);
    if (access.isRead)
        access.value->Valuate(access.parameter->IsConst());
    else
        access.parameter->SetConst(access.value->Value()->AsBoolean());
}

void Show(Arguments* arguments, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    const Access access(*arguments, context);
    if (access.isRead)
        access.value->Valuate(QarZeb::Boolean(!access.parameter->IsHidden()));
    else
        access.parameter->SetHidden(!access.value->Value()->AsBoolean());
}

void AuthorizedValues(Arguments* arguments, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    const Access access(*arguments, context);
    QarZebExprServices::ReadOrValuateAuthorizedValues(access.isRead, access.parameter, access.value);
}

void UserInfoComment(Arguments* arguments, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    const Access access(*arguments, context);
    const QarIAllowUserInfo_var information = access.parameter;
    if (access.isRead)
        access.value->Valuate(information ? information->GetComment() : QarUnicodeString());
    else if (information)
        information->SetComment(access.value->Value()->AsString());
}

QarZebNativeBuiltin Attribute(const char* name, const QarIZebType_var& owner, const QarIZebType_var& type,
                              QarZebEvaluationFunction body, QarZebMagnitudeFunction check = nullptr)
{
    return {name, QarIZebSignature::AttributeMode, {{"", owner}}, type, body, ObjectQuality, {}, check};
}
} // namespace

void QarZebAddValueAttributes()
{
    constexpr auto range = &QarZebExprServices::ReadOrValuateRange,
                   tolerance = &QarZebExprServices::ReadOrValuateTolerance;
    const QarIZebType_var &real = QarParmDictionary::RealType, &boolean = QarParmDictionary::BooleanType,
                          &text = QarParmDictionary::StringType, &list = QarParmDictionary::ListType,
                          &any = QarZebContext::AtomType;
    QarZebAddBuiltins("QarPackageMethodAttribute",
                      {
                          Attribute("ToleranceMin", real, real, &Bound<tolerance, true>),
                          Attribute("ToleranceMax", real, real, &Bound<tolerance, false>),
                          Attribute("InferiorRange", real, real, &Bound<range, true>, &CheckRangeMagnitude),
                          Attribute("SuperiorRange", real, real, &Bound<range, false>, &CheckRangeMagnitude),
                          Attribute("Constant", any, boolean, &Constant),
                          Attribute("Show", any, boolean, &Show),
                          Attribute("AuthorizedValues", any, list, &AuthorizedValues),
                          Attribute("UserInfoComment", any, text, &UserInfoComment),
                      });
}
