/*
 * Replaces a plain real number given for an input argument by a new volatile parameter of the
 * declared type; in all other cases the caller gets back the very parameter it gave.
 */
#include "QarZebArgumentValue.h"

#include "QarIZebInst.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebParmFactory.h"
#include "QarIZebType.h"
#include "QarParmDictionary.h"
#include "QarZebInst.h"

QarIZebParm_var QarZebArgumentValue(const QarIZebParm_var& given, const QarIZebArg_var& argument)
{
    constexpr auto number = QarZebInst::Kind::Real;

    const QarIZebType_var type = argument->Type();
    const bool isRead = argument->GetMode() == QarIZebArg::In && given && given->IsSet();
    if (!isRead || QarZebInst::KindOf(type) != number) return given;
    const bool isQuantity = given->Type()->MKS() != QarParmDictionary::RealType->MKS();
    if (isQuantity || given->Type()->IsaKindOf(type)) return given;
    const QarIZebInst_var value = given->Value();
    // Relies on the order of Kind: kinds up to Real are converted, while later ones pass through
    // as given.
    if (QarZebInst::KindOf(value->Type()) > number) return given;
    const QarIZebParm_var quantity = QarParmDictionary::GetVolatileFactory()->CreateParm(type, given->Name());
    quantity->Valuate(value);
    return quantity;
}
