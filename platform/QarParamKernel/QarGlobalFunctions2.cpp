#include "QarGlobalFunctions2.h"

namespace
{
// What the engine's naming manager extends.
class QarZebRuse : public virtual QarBaseUnknown
{
    QAR_CLASS(QarZebRuse, QarBaseUnknown)
};
} // namespace

QarIJuxNamingManager_var QarGlobalFunctions2::GetNamingManager()
{
    static auto* object = new QarZebRuse; // never destroyed: statics of other libraries may still ask
    return object;
}
