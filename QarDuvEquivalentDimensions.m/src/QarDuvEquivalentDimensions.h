#pragma once

#include "QarIEquivalentDimensions.h"
#include "QarIZebType.h"
#include "QarZebRelation.h"

// Gives several dimensions one value: that of a parameter of its own, which is its input.
class QarDuvEquivalentDimensions : public QarZebRelation, public virtual QarIEquivalentDimensions
{
    QAR_CLASS(QarDuvEquivalentDimensions, QarZebRelation, QarIZebRelation, QarIDescendants, QarIEquivalentDimensions,
              QarIJuxActivable, QarIParmPublisher, QarIParmRestore, QarIParmValuator, QarIPublicationImpacts,
              QarIPublicationImpacts2, QarIRelationEvents, QarIZebManageUndo)
  public:
    QarDuvEquivalentDimensions();

    HRESULT GetEqDimType(QarIZebType_var& type) override;
    HRESULT SetEqDimType(const QarIZebType_var& type) override;
    QarZeb::Boolean Evaluate() override;
    // The value comes first.
    void GetDirectChildren(const char* interfaceName, QarListValQarISpecObject_var& children) override;
    HRESULT remove(int closing) override;

  protected:
    // Only takes the deleted parameter out. The others stay equal.
    void OnParameterDeletion(const QarIZebParm_var& parameter) override;

  private:
    // Null until there is a type.
    QarIZebParm_var ValueParameter() const;

    QarIZebType_var type_; // counts while there is no value
};
