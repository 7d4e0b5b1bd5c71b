#include "QarIZebParm.h"
#include "QarJournalCall.h"
#include "QarosKnowledgeObjectExt.h"

// A list as scripts see it. It keeps more than other objects under its rights, and so changes them itself.
class QarosListExt : public QarosKnowledgeObjectExt
{
    QAR_CLASS(QarosListExt, QarosKnowledgeObjectExt)
  public:
    HRESULT get_Hidden(short& hidden) override { return Get(&QarIZebParm::IsHidden, hidden); }
    HRESULT get_IsConst(short& constant) override { return Get(&QarIZebParm::IsConst, constant); }
    HRESULT put_Hidden(const short& hidden) override;
    HRESULT put_IsConst(const short& constant) override;

  private:
    HRESULT Get(QarZeb::Boolean (QarIZebParm::*has)() const, short& value) const
    {
        const QarIZebParm_var list = GetImpl(0);
        if (!list) return E_FAIL;
        value = ((*list).*has)() ? VARIANT_TRUE : VARIANT_FALSE;
        return S_OK;
    }
};
QAR_EXTENSION(QarosListExt, "ListType");

// One that nobody may see can't be hidden or shown.
HRESULT QarosListExt::put_Hidden(const short& hidden)
{
    const QarIZebParm_var list = GetImpl(0);
    if (!list) return E_FAIL;
    QarJournalCall call(QarosKnowledgeObject::ClassName(), this, "put_Hidden", hidden != 0);
    list->SetHidden(hidden != 0);
    return call.End(list->IsHidden() == (hidden != 0) ? S_OK : E_FAIL);
}

HRESULT QarosListExt::put_IsConst(const short& constant)
{
    const QarIZebParm_var list = GetImpl(0);
    if (!list) return E_FAIL;
    QarJournalCall call(QarosKnowledgeObject::ClassName(), this, "put_IsConst", constant != 0);
    list->SetConst(constant != 0);
    return call.End(S_OK);
}
