/*
 * Gives parameter sets and relation sets their instances, with one shared way to solve them. Solve
 * collects the contents and updates them one by one, while the two subclasses decide through
 * ContentInterface and IsToBeUpdated what is collected and which of it is updated. A parameter set
 * updates each parameter found, a relation set only some relations. The instance of a parameter
 * set also reads its name in its own way.
 */
#include "QarIParmPublisher.h"
#include "QarIRedrawEvent.h"
#include "QarISpecObject.h"
#include "QarIZebSolve.h"
#include "QarJuxServices.h"
#include "QarZebAttributeAccess.h"
#include "QarZebKnowledgeInstances.h"
#include "QarZebOpenStep.h"
#include "QarZebRelation.h"
#include "QarZebSwitches.h"

namespace
{
// The instance of a set. Solving brings up to date what lies in the set and its sub-sets; each object tells of its own
// errors.
class QarZebSetInstance : public QarEZebGenericInstance, public virtual QarIZebSolve
{
    QAR_CLASS(QarZebSetInstance, QarEZebGenericInstance, QarIInstance, QarIDynamicAttributes, QarIAttributesDescription,
              QarIZebFeature, QarIZebSolve)
  public:
    HRESULT Solve() override;

  protected:
    virtual const char* ContentInterface() const = 0;
    virtual bool IsToBeUpdated(const QarISpecObject_var& content) const = 0;
};

HRESULT QarZebSetInstance::Solve()
{
    // Has to live until the end of the method, so that the updates in the loop fall within this
    // step.
    const QarZebOpenStep step([&] { return QarBaseUnknown_var(GetImpl(0)); }, QarZebExecutionManager::StepLevel1);
    QarListValQarISpecObject_var contents;
    // The list is complete before the first update. If the object publishes no parameters, it
    // stays empty and Solve still gives S_OK.
    if (const QarIParmPublisher_var set = GetImpl(0)) set->GetAllChildren(ContentInterface(), contents);
    for (const QarISpecObject_var& content : contents) {
        if (content->IsNull() || !IsToBeUpdated(content)) continue; // an update may delete others
        QarJuxServices::Update(content);
        QarRedraw(content);
    }
    return S_OK;
}

class QarZebParameterSetInstance : public QarZebSetInstance
{
    QAR_CLASS(QarZebParameterSetInstance, QarZebSetInstance)
  public:
    // The name is the path from the father.
    QarIValue* GetValue(const QarUnicodeString& name) const override;

  protected:
    const char* TypeName() const override { return "OrvelParameterSet"; }
    const char* ContentInterface() const override { return QarIZebParm::ClassName(); }
    bool IsToBeUpdated(const QarISpecObject_var&) const override { return true; }
};
QAR_EXTENSION(QarZebParameterSetInstance, "ParameterSet");

QarIValue* QarZebParameterSetInstance::GetValue(const QarUnicodeString& name) const
{
    // Stays null for attributes other than Name, so these end up in the base class, just as a set
    // does that has no father with parameters.
    const QarISpecObject_var set = name == "Name" ? GetImpl(0) : nullptr;
    const QarIParmPublisher_var father = set ? set->GetFather() : QarISpecObject_var();
    if (!father) return QarZebSetInstance::GetValue(name);
    // The handle dies with this statement, but the caller gets a raw pointer, so the value has to
    // be handed over by QarGive.
    return QarGive(QarIValue_var(QarAttributeValue(QarZebParmServices::GetObjectPathname(set, father))));
}

class QarZebRelationSetInstance : public QarZebSetInstance
{
    QAR_CLASS(QarZebRelationSetInstance, QarZebSetInstance)
  protected:
    const char* TypeName() const override { return "OrvelRelationSet"; }
    const char* ContentInterface() const override { return QarIZebRelation::ClassName(); }
    bool IsToBeUpdated(const QarISpecObject_var& content) const override;
};
QAR_EXTENSION(QarZebRelationSetInstance, "RelationSet");

// Only relations that may not have followed their parameters yet.
bool QarZebRelationSetInstance::IsToBeUpdated(const QarISpecObject_var& content) const
{
    const QarIZebRelation_var relation = content;
    const auto* implementation = QarCast<QarZebRelation>(relation->GetImpl());
    // If QarZebNoPropag is set, each relation qualifies. Otherwise a synchronous relation is
    // passed over unless its implementation has features inside, and one that isn't synchronous is
    // updated.
    return QarZebNoPropag || !relation->IsSynchronous() || (implementation && implementation->HasFeaturesInside());
}
} // namespace
