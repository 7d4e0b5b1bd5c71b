#include "QarIZebParm.h"
#include "QarJournalCall.h"
#include "QarStatusOf.h"
#include "QarosKnowledgeObjectExt.h"
#include "QarosParameter.h"

// A list as scripts see it. Its rights hold more than those of other objects, so the list changes them itself. Scripts
// may also see it as a parameter, which is hidden in the same way.
class QarosListExt : public QarosKnowledgeObjectExt
{
    QAR_CLASS(QarosListExt, QarosKnowledgeObjectExt)
  public:
    HRESULT get_Hidden(short& hidden) override;
    HRESULT put_Hidden(const short& hidden) override;
    HRESULT get_IsConst(short& constant) override;
    HRESULT put_IsConst(const short& constant) override;
};
QAR_EXTENSION(QarosListExt, "ListType");

HRESULT QarosListExt::get_Hidden(short& hidden)
{
    return QarStatusOf([&] {
        const QarosParameter_var list = GetImpl(0);
        return list ? list->get_Hidden(hidden) : E_FAIL;
    });
}

HRESULT QarosListExt::put_Hidden(const short& hidden)
{
    return QarStatusOf([&] {
        const QarosParameter_var list = GetImpl(0);
        return list ? list->put_Hidden(hidden) : E_FAIL;
    });
}

HRESULT QarosListExt::get_IsConst(short& constant)
{
    return QarStatusOf([&] {
        const QarIZebParm_var list = GetImpl(0);
        if (!list) return E_FAIL;
        constant = list->IsConst() ? VARIANT_TRUE : VARIANT_FALSE;
        return S_OK;
    });
}

HRESULT QarosListExt::put_IsConst(const short& constant)
{
    return QarStatusOf([&] {
        const QarIZebParm_var list = GetImpl(0);
        if (!list) return E_FAIL;
        QarJournalCall call(QarosKnowledgeObject::ClassName(), this, "put_IsConst", constant != 0);
        list->SetConst(constant != 0);
        return call.End(S_OK);
    });
}
