/*
 * Handles the name, the rights and the activity of knowledge objects for scripts. The flags for
 * hidden and constant share one number stored with the feature: Get and Put unpack it, pick the
 * flag by a pointer to member, and Put writes the whole number back. Activity has an extension of
 * its own, which goes through the object's activation interface instead.
 */
#include "QarosKnowledgeObjectExt.h"

#include "QarIDesignTable.h"
#include "QarIJuxActivable.h"
#include "QarIRedrawEvent.h"
#include "QarJournalCall.h"
#include "QarStatusOf.h"
#include "QarZebDrivers.h"
#include "QarZebRecordChange.h"

QAR_EXTENSION(QarosKnowledgeObjectExt, "ParameterSet", "RelationSet", "OptOptimizationSet", "JuxMacrosSet",
              "OptOptimization", "ConstraintSatisfaction", "dteDocTemplate", "juxVBScript", "DTSheet");
QAR_EXTENSION(QarosKnowledgeActivableObjectExt, "Loop", "juxReaction");

static short AsFlag(bool value) { return value ? VARIANT_TRUE : VARIANT_FALSE; }

HRESULT QarosKnowledgeObjectExt::put_Name(BSTR name)
{
    return QarStatusOf([&] {
        QarJournalCall call(QarosKnowledgeObject::ClassName(), this, "put_Name", name);
        return call.End(QarBaseObject::put_Name(name));
    });
}

// Hidden and constant

HRESULT QarosKnowledgeObjectExt::Get(Right right, short& value) const
{
    return QarStatusOf([&] {
        const QarISpecObject_var feature = GetImpl(0);
        if (!feature) return E_FAIL;
        value = AsFlag(QarZebRights::FromNumber(QarZebReadRights(feature)).*right);
        return S_OK;
    });
}

// Has no QarStatusOf of its own, so it has to be called from within one, as put_Hidden and
// put_IsConst do.
HRESULT QarosKnowledgeObjectExt::Put(Right right, short value) const
{
    const QarISpecObject_var feature = GetImpl(0);
    if (!feature) return E_FAIL;
    QarZebRights rights = QarZebRights::FromNumber(QarZebReadRights(feature));
    const bool isOn = value != 0;
    // The exchange stores the new flag and gives the former one. So hiding what is hidden already
    // neither writes the rights nor records a change.
    if (std::exchange(rights.*right, isOn) != isOn) {
        QarZebWriteRights(feature, rights.Number());
        QarZebRecordChange(feature, QarZebChangeKind::Change, "QarosKnowledgeObjectExt::SetUAV");
        QarRedraw(feature);
    }
    // Done whether or not the flag has changed.
    QarRedraw(feature->GetFather());
    return S_OK;
}

HRESULT QarosKnowledgeObjectExt::put_Hidden(const short& hidden)
{
    return QarStatusOf([&] {
        QarJournalCall call(QarosKnowledgeObject::ClassName(), this, "put_Hidden", hidden != 0);
        return call.End(Put(&QarZebRights::isHidden, hidden));
    });
}

HRESULT QarosKnowledgeObjectExt::put_IsConst(const short& constant)
{
    return QarStatusOf([&] {
        QarJournalCall call(QarosKnowledgeObject::ClassName(), this, "put_IsConst", constant != 0);
        const HRESULT status = Put(&QarZebRights::isConstant, constant);
        // The configuration parameter of a design table has a constant flag of its own, which has
        // to follow that of the table. Other objects give null here, and the status stays that of
        // Put.
        const QarIDesignTable_var table = GetImpl(0);
        if (const QarIZebParm_var configuration = table ? table->ConfigurationParameter() : QarIZebParm_var())
            configuration->SetConst(constant != 0);
        return call.End(status);
    });
}

// Activity

HRESULT QarosKnowledgeActivableObjectExt::get_Activated(short& activated)
{
    return QarStatusOf([&] {
        const QarIJuxActivable_var object = GetImpl(0);
        // Starts at 0, so that an object without this interface reads as not active, along with
        // E_FAIL. Only numbers above 0 count as active.
        int activity = 0;
        const HRESULT status = object ? object->IsActivated(activity) : E_FAIL;
        activated = AsFlag(activity > 0);
        return status;
    });
}

// The caller passes the name under which the journal shows the call, so several script methods can
// share this one.
HRESULT QarosKnowledgeActivableObjectExt::SetActivated(const char* method, int activated)
{
    return QarStatusOf([&] {
        const QarIJuxActivable_var object = GetImpl(0);
        if (!object) return E_FAIL;
        QarIZebParm_var activity;
        object->ActivityFacet(activity);
        QarZebRequireSettable(activity);
        QarJournalCall call(QarosKnowledgeActivableObject::ClassName(), this, method);
        return call.End(object->SetActivationStatus(activated));
    });
}
