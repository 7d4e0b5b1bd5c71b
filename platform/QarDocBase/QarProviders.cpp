#include "QarIProviders.h"

#include <vector>

class QarProviders : public virtual QarIProviders
{
    QAR_CLASS(QarProviders, QarBaseUnknown, QarIProviders)
  public:
    HRESULT AddProvider(const IID& id, const QarBaseUnknown_var& provider) override
    {
        RemoveProvider(id, provider);
        providers_.emplace_back(id, provider);
        return S_OK;
    }
    HRESULT RemoveProvider(const IID& id, const QarBaseUnknown_var& provider) override
    {
        std::erase(providers_, std::pair(id, provider));
        return S_OK;
    }

  private:
    std::vector<std::pair<IID, QarBaseUnknown_var>> providers_;
};
QAR_EXTENSION(QarProviders, "QarDocument");
