#pragma once

#include "QarExtensionAdapter.h"
#include "QarZebMissingCreators.h"

// Makes the knowledge objects of a document in the container that it extends. It places none of them: the caller does.
class QarZebRelationFactory : public QarExtensionAdapter, public QarZebMissingCreators
{
    QAR_CLASS(QarZebRelationFactory, QarExtensionAdapter, QarIZebRelationFactory)
  public:
    void Init() override;
    void End() override;

    // Null for a value that no stored parameter can hold.
    QarIZebParm_var CreateParameter(const QarUnicodeString& name, const QarIZebInst_var& value,
                                    QarZeb::Boolean unusedFlag) override;
    QarIParmPublisher_var CreateRelationSet(const QarUnicodeString& name) override;
    QarIParmPublisher_var CreateParameterSet(const QarUnicodeString& name) override;
    QarIParmPublisher_var CreateOptimizationSet() override;

  private:
    QarISpecObject_var Instanciate(const char* lateType, const QarUnicodeString& name) const;
};
