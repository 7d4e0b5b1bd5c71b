#include "QarIInstance.h"
#include "QarISpecObject.h"
#include "QarInstanceBridgeAdapter.h"

namespace
{
// A parameter set stands for the object that has it.
class QarParameterSetInternalBridge : public QarInstanceBridgeAdapter
{
    QAR_CLASS(QarParameterSetInternalBridge, QarInstanceBridgeAdapter, QarIInstanceBridge)
  public:
    QarIInstance_var GetBridgedInstance() override
    {
        const QarISpecObject_var set = GetImpl(0);
        return set ? set->GetFather() : QarISpecObject_var();
    }
};
QAR_EXTENSION(QarParameterSetInternalBridge, "ParameterSet");
} // namespace
