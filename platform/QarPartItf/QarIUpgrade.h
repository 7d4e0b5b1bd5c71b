#pragma once

#include "QarKnowledgeInterfaces.h"

QAR_INTERFACE(QarIUpgradeContext);
QAR_INTERFACE(QarIUpgrade);

// Of the upgrade of a part that an older version has made.
class QarIUpgradeContext : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIUpgradeContext)

    enum Option { Skip = 1 };
    virtual HRESULT GetOptions(int& options) = 0;
};

// A feature that can be brought up to the present version.
class QarIUpgrade : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIUpgrade)

    // Null: with no options.
    virtual HRESULT Upgrade(QarIUpgradeContext* context) = 0;
};
