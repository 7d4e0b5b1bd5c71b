#pragma once

#include "QarBaseObject.h"
#include "QarZebRights.h"
#include "QarosKnowledgeActivableObject.h"

// Knowledge objects as scripts see them.
class QarosKnowledgeObjectExt : public QarBaseObject, public virtual QarosKnowledgeObject
{
    QAR_CLASS(QarosKnowledgeObjectExt, QarBaseObject, QarosKnowledgeObject)
  public:
    HRESULT put_Name(BSTR name) override;
    HRESULT get_Hidden(short& hidden) override { return Get(&QarZebRights::isHidden, hidden); }
    HRESULT put_Hidden(const short& hidden) override;
    HRESULT get_IsConst(short& constant) override { return Get(&QarZebRights::isConstant, constant); }
    // For a design table, also applies to the parameter that holds its configuration.
    HRESULT put_IsConst(const short& constant) override;

  private:
    using Right = QarZeb::Boolean QarZebRights::*;

    HRESULT Get(Right right, short& value) const;
    HRESULT Put(Right right, short value) const;
};

// Those that can be switched on and off.
class QarosKnowledgeActivableObjectExt : public QarosKnowledgeObjectExt, public virtual QarosKnowledgeActivableObject
{
    QAR_CLASS(QarosKnowledgeActivableObjectExt, QarosKnowledgeObjectExt, QarosKnowledgeActivableObject)
  public:
    HRESULT get_Activated(short& activated) override;
    HRESULT Activate() override { return SetActivated("Activate", 1); }
    HRESULT Deactivate() override { return SetActivated("Deactivate", 0); }

  private:
    HRESULT SetActivated(const char* method, int activated);
};
