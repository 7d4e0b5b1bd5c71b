/*
 * Lets expressions read and write properties of a parameter, such as its bounds, visibility and
 * comment, as attributes found by name. One static table describes them, and
 * QarZebAddValueAttributes registers a builtin for each of its rows. These builtins share one
 * native function, Access, which asks the evaluation context for the attribute's name and
 * direction, finds the row again and calls its access function. Reading fills the value parameter
 * from the owner; writing changes the owner from the value.
 */
#include "QarIAllowUserInfo.h"
#include "QarIZebInst.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarParmDictionary.h"
#include "QarZebArguments.h"
#include "QarZebBuiltins.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebRaiseExc.h"
#include "QarZebValueAttribute.h"

#include <algorithm>

namespace
{
// `lower` chooses the lower one of a range or of the tolerances.
template <auto Service, bool lower>
HRESULT Bound(QarZeb::Boolean read, const QarIZebParm_var& owner, const QarIZebParm_var& value,
              const QarIZebRelation_var& relation)
{
    return Service(lower, read, owner, value, relation);
}

HRESULT Constant(QarZeb::Boolean read, const QarIZebParm_var& owner, const QarIZebParm_var& value,
                 const QarIZebRelation_var&)
{
    if (read)
        value->Valuate(owner->IsConst());
    else
        owner->SetConst(value->Value()->AsBoolean());
    return S_OK;
}

HRESULT Show(QarZeb::Boolean read, const QarIZebParm_var& owner, const QarIZebParm_var& value,
             const QarIZebRelation_var&)
{
    // The attribute is the opposite of the hidden flag, so both directions negate: a hidden
    // parameter reads as false, and writing true makes it visible.
    if (read)
        value->Valuate(QarZeb::Boolean(!owner->IsHidden()));
    else
        owner->SetHidden(!value->Value()->AsBoolean());
    return S_OK;
}

HRESULT AuthorizedValues(QarZeb::Boolean read, const QarIZebParm_var& owner, const QarIZebParm_var& value,
                         const QarIZebRelation_var&)
{
    return QarZebExprServices::ReadOrValuateAuthorizedValues(read, owner, value);
}

HRESULT UserInfoComment(QarZeb::Boolean read, const QarIZebParm_var& owner, const QarIZebParm_var& value,
                        const QarIZebRelation_var&)
{
    // An owner without this interface has no comment: reading still gives the value an empty text,
    // writing changes nothing, and both return E_FAIL.
    const QarIAllowUserInfo_var information = owner;
    if (read)
        value->Valuate(information ? information->GetComment() : QarUnicodeString());
    else if (information)
        information->SetComment(value->Value()->AsString());
    return information ? S_OK : E_FAIL;
}
} // namespace

std::span<const QarZebValueAttribute> QarZebValueAttribute::All()
{
    constexpr auto range = &QarZebExprServices::ReadOrValuateRange,
                   tolerance = &QarZebExprServices::ReadOrValuateTolerance;
    static const QarIZebType_var &real = QarParmDictionary::RealType, &boolean = QarParmDictionary::BooleanType,
                                 &text = QarParmDictionary::StringType, &list = QarParmDictionary::ListType,
                                 &any = QarZebContext::AtomType;
    // Each row has the name, the type of the owner, the type of the attribute, the access function
    // and the flags. The table is static, so the span returned here and the pointers from Find
    // last beyond the call.
    static const QarZebValueAttribute attributes[] = {
        {"ToleranceMin", real, real, &Bound<tolerance, true>, UnitOfOwner | OfPointers},
        {"ToleranceMax", real, real, &Bound<tolerance, false>, UnitOfOwner | OfPointers},
        {"InferiorRange", real, real, &Bound<range, true>, UnitOfOwner | OfPointers},
        {"SuperiorRange", real, real, &Bound<range, false>, UnitOfOwner | OfPointers},
        {"Constant", any, boolean, &Constant, OfPointers},
        {"Show", any, boolean, &Show},
        {"AuthorizedValues", any, list, &AuthorizedValues, OfPointers},
        {"UserInfoComment", any, text, &UserInfoComment},
    };
    return attributes;
}

void QarZebValueAttribute::GiveUnit(const QarIZebParm_var& owner, const QarIZebParm_var& value)
{
    const QarIZebMKS_var measured = owner, attribute = value;
    if (measured && attribute) attribute->SetMKS(measured->GetMKS());
}

const QarZebValueAttribute* QarZebValueAttribute::Find(const QarUnicodeString& name)
{
    const auto found = std::ranges::find_if(All(), [&](const QarZebValueAttribute& each) { return name == each.name; });
    return found == All().end() ? nullptr : &*found;
}

// In the vocabulary

namespace
{
using Arguments = QarListValQarBaseUnknown_var;

// The context tells which attribute, and whether it is read.
void Access(Arguments* list, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    const QarZebArguments arguments(list);
    const QarIZebParm_var owner = arguments.Parameter(1), value = arguments.Parameter(2);
    QarUnicodeString name;
    QarZebEvalContext::AttributeAccess access;
    if (context) context->GetAttrInfo(name, access);
    const QarZebValueAttribute* attribute = QarZebValueAttribute::Find(name);
    // Without a context the name matches no row, so the missing attribute raises here; the next
    // line relies on that when it uses context and attribute unchecked.
    if (!owner || !value || !attribute) QarZebRaiseExc::RaiseAssertFailed();
    attribute->access(access == QarZebEvalContext::AttributeRead, owner, value, context->Relation());
}

// Serves as the check of a row, but never refuses: it only gives the result the unit of the first
// argument, the owner, as indices start at 1.
QarZeb::Boolean TakeUnitOfOwner(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    QarZebValueAttribute::GiveUnit((*arguments)[1], result);
    return QarZeb::True;
}
} // namespace

void QarZebAddValueAttributes()
{
    for (const QarZebValueAttribute& each : QarZebValueAttribute::All()) {
        QarZebNativeBuiltin row{each.name, QarIZebSignature::AttributeMode, {{"", each.owner}}, each.type, &Access};
        row.quality = ObjectQuality;
        // The table declares the bounds as plain reals, so their unit has to come from the owner
        // at each use; the other rows have no unit to take.
        if (each.Has(QarZebValueAttribute::UnitOfOwner)) row.check = &TakeUnitOfOwner;
        QarZebAddBuiltins("QarPackageMethodAttribute", {row});
    }
}
