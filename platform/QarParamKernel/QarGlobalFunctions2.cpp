#include "QarGlobalFunctions2.h"

namespace
{
// An empty object, of which the engine's naming manager (QarJuxNamingManager) is an extension.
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
