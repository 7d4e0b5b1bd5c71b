/*
 * Gives access to the dictionary of magnitudes and units and to the two factories. The dictionary
 * keeps no data, but passes questions on to QarParmDictionary and QarTypeRegistry.
 */
#include "QarZebGlobalFunctions.h"

#include "QarIZebFunctionFactory.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebUsrFactory.h"

namespace
{
class QarZebParmDictionary : public virtual QarIParmDictionary
{
    QAR_CLASS(QarZebParmDictionary, QarBaseUnknown, QarIParmDictionary)
  public:
    QarIZebType_var VoidType() const override { return QarParmDictionary::VoidType; }
    // The address of the registry's own list, not of a copy, so callers mustn't delete it.
    const QarListValQarBaseUnknown_var* Magnitudes() const override { return &QarTypeRegistry::Get().Magnitudes(); }
    QarIZebMagnitude_var FindMagnitude(const QarUnicodeString& name) const override
    {
        return QarParmDictionary::FindMagnitude(name);
    }
    QarIZebUnit_var FindUnit(const QarUnicodeString& symbol) const override
    {
        return QarTypeRegistry::Get().FindUnit(symbol);
    }
};
} // namespace

QarIParmDictionary_var QarZebGlobalFunctions::GetParmDictionary()
{
    static auto* dictionary = new QarZebParmDictionary; // never destroyed: statics of other libraries may still ask
    return dictionary;
}

// Asked anew at each call, here and below, so a change of the current factory shows at once. Both
// getters ask the same object for different interfaces.
QarIZebParmFactory_var QarZebGlobalFunctions::GetVolatileFactory() { return QarZebUsrFactory::Current(); }
QarIZebFunctionFactory_var QarZebGlobalFunctions::GetFunctionFactory() { return QarZebUsrFactory::Current(); }
