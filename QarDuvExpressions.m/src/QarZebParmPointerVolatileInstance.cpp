#include "QarZebParmPointerVolatileInstance.h"

#include "QarIParmPublisher.h"
#include "QarIValue.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebExprServices.h"

#include <algorithm>

QAR_EXTENSION(QarZebParmPointerVolatileInstance, "QarZebParmPointerVolatile");

namespace
{
using Services = QarZebExprServices;

QarIZebParmFactory_var Factory() { return QarParmDictionary::GetVolatileFactory(); }

// An attribute of the parameter that is pointed at.
struct Attribute {
    const char* name;
    QarIZebParm_var (*read)(const QarIZebParm_var& pointed);
    HRESULT (*write)(const QarIZebParm_var& pointed, const QarIZebParm_var& value);
};

// `first` chooses the lower one of a range or of the tolerances.
template <auto Service, bool first>
QarIZebParm_var ReadBound(const QarIZebParm_var& pointed)
{
    const QarIZebParm_var bound = Factory()->CreateReal("", 0);
    Service(first, QarZeb::True, pointed, bound, NULL_var);
    return bound;
}

template <auto Service, bool first>
HRESULT WriteBound(const QarIZebParm_var& pointed, const QarIZebParm_var& value)
{
    return Service(first, QarZeb::False, pointed, value, NULL_var);
}

QarIZebParm_var ReadConstant(const QarIZebParm_var& pointed)
{
    return Factory()->CreateBoolean("", pointed->IsConst());
}

HRESULT WriteConstant(const QarIZebParm_var& pointed, const QarIZebParm_var& value)
{
    pointed->SetConst(value->Value()->AsBoolean());
    return S_OK;
}

QarIZebParm_var ReadAuthorizedValues(const QarIZebParm_var& pointed)
{
    const QarIZebParm_var values = Factory()->CreateList("");
    Services::ReadOrValuateAuthorizedValues(QarZeb::True, pointed, values);
    return values;
}

HRESULT WriteAuthorizedValues(const QarIZebParm_var& pointed, const QarIZebParm_var& value)
{
    return Services::ReadOrValuateAuthorizedValues(QarZeb::False, pointed, value);
}

const Attribute* Find(const QarUnicodeString& name)
{
    constexpr auto range = &Services::ReadOrValuateRange, tolerance = &Services::ReadOrValuateTolerance;
    static constexpr Attribute attributes[] = {
        {"InferiorRange", &ReadBound<range, true>, &WriteBound<range, true>},
        {"SuperiorRange", &ReadBound<range, false>, &WriteBound<range, false>},
        {"ToleranceMin", &ReadBound<tolerance, true>, &WriteBound<tolerance, true>},
        {"ToleranceMax", &ReadBound<tolerance, false>, &WriteBound<tolerance, false>},
        {"Constant", &ReadConstant, &WriteConstant},
        {"AuthorizedValues", &ReadAuthorizedValues, &WriteAuthorizedValues},
    };
    const auto found = std::ranges::find_if(attributes, [&](const Attribute& each) { return name == each.name; });
    return found == std::end(attributes) ? nullptr : found;
}
} // namespace

QarIZebParm_var QarZebParmPointerVolatileInstance::Pointed() const
{
    const QarIZebParm_var pointer = GetImpl(0);
    const QarIZebInst_var value = pointer ? pointer->Value() : QarIZebInst_var();
    return value ? value->AsObject() : QarBaseUnknown_var();
}

QarIType* QarZebParmPointerVolatileInstance::Type() const
{
    const QarIZebParm_var pointer = GetImpl(0);
    return pointer ? QarGive(QarIType_var(pointer->Type())) : nullptr;
}

QarIValue* QarZebParmPointerVolatileInstance::GetValue(const QarUnicodeString& name) const
{
    const Attribute* attribute = Find(name);
    const QarIZebParm_var pointed = Pointed();
    return attribute && pointed ? QarGive(QarIValue_var(attribute->read(pointed))) : nullptr;
}

HRESULT QarZebParmPointerVolatileInstance::SetValue(const QarUnicodeString& name, const QarIValue_var& value)
{
    const Attribute* attribute = Find(name);
    const QarIZebParm_var pointed = Pointed(), given = value;
    return attribute && pointed && given && given->IsSet() ? attribute->write(pointed, given) : E_FAIL;
}
