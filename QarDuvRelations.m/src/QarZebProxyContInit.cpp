#include "QarIContainer.h"
#include "QarInit.h"
#include "QarJuxServices.h"

// Restores what stands for the parameters of other documents, before the relations that read them.
class QarZebProxyContInit : public virtual QarInit
{
    QAR_CLASS(QarZebProxyContInit, QarBaseUnknown, QarInit)
  public:
    void Init(int) override;
    QarBaseUnknown* GetRootContainer(const char*) override { return nullptr; }
};
QAR_EXTENSION(QarZebProxyContInit, "QarJuxProxyCont");

void QarZebProxyContInit::Init(int)
{
    const QarIContainer_var container = GetImpl(0);
    QarJuxServices::ForceDictionaryInit();
    if (!container) return;
    QarListValQarBaseUnknown_var members;
    container->ListMembers("QarIParmRestore", members);
    // One that fails is reported and doesn't keep the others from it.
    QarJuxServices::RestoreLiteralForInit(_SEQUENCE_QarBaseUnknown_ptr({members.begin(), members.end()}));
}
