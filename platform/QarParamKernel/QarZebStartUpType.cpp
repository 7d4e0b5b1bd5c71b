#include "QarZebStartUpType.h"

#include "QarStartUps.h"

namespace
{
// Features of these late types, and methods, are no types themselves.
int IsType(const QarBaseUnknown_var& object)
{
    return !QarSpecObject::Of(object)->GetStartUp() && !object->IsAKindOf("juxMethod");
}
int IsList(const QarBaseUnknown_var& object) { return IsType(object) && object->IsAKindOf("ListType"); }
} // namespace

QarIZebType_var QarZebStartUpType::Join(const char* lateType, const QarZebVolatileType& type)
{
    // Not before: the first types are made while the library loads.
    QAR_EXTENSION(QarZebStartUpType, "ListType", "Expression");
    QAR_CONDITION(QarZebStartUpType, QarIZebType, &IsType);
    QAR_CONDITION(QarZebStartUpType, QarIType, &IsType);
    QAR_CONDITION(QarZebStartUpType, QarIAttributesDescription, &IsList);

    const QarIZebType_var joined = QarStartUps::Find(lateType);
    static_cast<QarZebVolatileType&>(*QarCast<QarZebStartUpType>(joined->GetImpl())) = type;
    return joined;
}
