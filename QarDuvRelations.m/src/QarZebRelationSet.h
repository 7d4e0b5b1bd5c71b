/*
 * Declares a set that takes its handling of children from QarZebDescendants and adds redrawing,
 * change records and an update on restoring.
 */
#pragma once

#include "QarIParmRestore.h"
#include "QarIZebRelationSet.h"
#include "QarZebDescendants.h"
#include "QarZebSpecKeys.h"

// A set of relations and reactions below a publisher.
class QarZebRelationSet : public QarZebDescendants, public virtual QarIZebRelationSet, public virtual QarIParmRestore
{
    QAR_CLASS(QarZebRelationSet, QarZebDescendants, QarIZebRelationSet, QarIDescendants, QarIParmPublisher,
              QarIParmRestore)
  public:
    QarListValQarBaseUnknown_var* ListRelations() override;
    void Append(const QarISpecObject_var& child) override;
    // Restore sets the quality of the attribute under this key, too.
    QarISpecAttrKey_var CompAttrKey() override { return QARZEB_SPECKEY_comp; }
    void Restore() override;
    void LetGo(int closing) override;
};
