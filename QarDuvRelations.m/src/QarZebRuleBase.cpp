#include "QarFeatureNames.h"
#include "QarZebCheckManager.h"
#include "QarZebRelation.h"

// A relation whose rules other products bring and run. Here it is one that computes nothing.
class QarZebRuleBase : public QarZebRelation
{
    QAR_CLASS(QarZebRuleBase, QarZebRelation, QarIZebRelation, QarIDescendants, QarIJuxActivable, QarIParmPublisher,
              QarIParmRestore, QarIParmValuator, QarIZebManageUndo)
  public:
    // What it is, as it has no text.
    QarUnicodeString Show() const override { return Feature() ? QarFeatureNames::Kind(*Feature()) : ""; }

    void Restore() override;
    void SuppressEvents() override;
    void RestoreEvents() override;

  private:
    void Enlist();
};
QAR_EXTENSION(QarZebRuleBase, "QarJUXRuleBase");

// The check manager knows the rule bases that are there.

void QarZebRuleBase::Enlist()
{
    QarZebCheckManager* manager = QarZebCheckManager::GetCheckManager();
    if (!manager) return;
    manager->AddElement(this, QarZebCheckManager::Failed); // until its rules have run
    manager->AddElementToUpdate(this, QarZebCheckManager::NeedsUpdate);
}

void QarZebRuleBase::Restore()
{
    QarZebRelation::Restore();
    Enlist();
}

void QarZebRuleBase::SuppressEvents()
{
    if (QarZebCheckManager* manager = QarZebCheckManager::GetCheckManager()) manager->Leave(this);
    QarZebRelation::SuppressEvents();
}

void QarZebRuleBase::RestoreEvents()
{
    QarZebRelation::RestoreEvents();
    Enlist();
}
