#pragma once

#include "QarIZebArg.h"
#include "QarIZebNaming.h"
#include "QarKnowledgeInterfaces.h"

// Answered by every relation, design tables and actions included. The kernel keeps it on the parameters that the
// relation drives. All lists belong to the relation and hold until it changes; they are never null.
class QarIZebRelation : public virtual QarIZebNaming
{
    QAR_INTERFACE_CLASS(QarIZebRelation)

    // Also deactivates the relation.
    virtual void ClearParameters() = 0;
    // Also deactivates the relation: activate it when all parameters are in.
    virtual void Add(const QarIZebParm_var& parameter, QarIZebArg::Mode mode) = 0;
    virtual void Suppress(const QarIZebParm_var& parameter) = 0;
    // Raises for a type that does not fit.
    virtual void Replace(const QarIZebParm_var& old, const QarIZebParm_var& replacement) = 0;
    // Inputs that are no outputs, then outputs.
    virtual QarListValQarBaseUnknown_var* Parameters() const = 0;
    virtual QarListValQarBaseUnknown_var* OutParameters() const = 0;
    virtual QarListValQarBaseUnknown_var* InParameters() const = 0;
    // Whether the relation is evaluated at once when an input changes, without an update.
    virtual QarZeb::Boolean IsSynchronous() = 0;
    virtual void SetSynchronous(const QarZeb::Boolean& synchronous) = 0;
    virtual QarZeb::Boolean CanBeEvaluated() = 0;
    // Evaluates the relation if it is active and not up to date. True also when its text fails: IsUpdated tells that.
    virtual QarZeb::Boolean Evaluate() = 0;
    virtual QarZeb::Boolean IsUpdated() = 0;
    // `parameter`: the input that has changed, or null.
    virtual void SetNotUpdated(const QarIZebParm_var& parameter) = 0;
    // Inputs changed since the last evaluation.
    virtual QarListValQarBaseUnknown_var* ModifiedParms() const = 0;
    virtual void Activate() = 0;
    virtual void Desactivate() = 0;
    virtual QarZeb::Boolean IsActivated() const = 0;
    // The parameter "Activity"; null for actions.
    virtual QarIZebParm_var ActivityFacet() const = 0;
    // Root relative to which names are shown; may be null.
    virtual QarIParmPublisher_var Root() = 0;
    virtual QarZeb::Boolean IsHidden() const = 0;
    virtual void SetHidden(const QarZeb::Boolean& hidden) = 0;
    virtual QarZeb::Boolean IsBroken() const = 0;
    virtual QarZeb::Boolean IsConst() const = 0;
    virtual void SetConst(const QarZeb::Boolean& constant) = 0;
    // No effect.
    virtual void ForceTechnoEvaluation() = 0;
    virtual int HasTechnoInside() = 0;
    // As Parameters and OutParameters, but with publications as they are stored.
    virtual QarListValQarBaseUnknown_var* ParametersAndPubs() const = 0;
    virtual QarListValQarBaseUnknown_var* OutParametersAndPubs() const = 0;
    virtual QarListValQarBaseUnknown_var* InParametersAndPubs() const = 0;
    // Enters the relation in its part's update list.
    virtual HRESULT IntegrateToUpdateProcess(int on) = 0;
    virtual int IsIntegratedToUpdateProcess() = 0;
};
