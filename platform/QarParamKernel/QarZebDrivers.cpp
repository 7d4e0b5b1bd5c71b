/*
 * Finds out what computes a parameter and decides from that whether it may be set now.
 * QarZebDriverOf finds the driver, QarZebSoleWriterOf drops one that leaves the value to others,
 * and QarZebWhyNotToSet makes exceptions for the texts that are running. Switching relations and
 * setting texts are judged by two hooks that the engine installs; until then both are allowed.
 */
#include "QarZebDrivers.h"

#include "QarError.h"
#include "QarIDesignTable.h"
#include "QarIJuxReaction.h"
#include "QarIProxyObject.h"
#include "QarISpecAttrAccess.h"
#include "QarIZebCheck.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebInst.h"
#include "QarZebParmFunctions.h"
#include "QarZebRunningText.h"

#include <algorithm>
#include <memory>

static QarIParmValuator_var RelationWithResult(const QarIZebParm& parameter)
{
    // The parameter may only stand for a feature. The attributes of the relation hold the feature
    // itself, so the comparison below needs the target where there is one.
    const QarISpecObject_var target = QarTargetOf<QarISpecObject>(&parameter);
    const QarISpecObject_var result = target ? target : QarISpecObject_var(&parameter);
    const QarISpecObject_var father = result ? result->GetFather() : QarISpecObject_var();
    // Going through QarIZebCheck leaves this null for any other kind of father. The return line
    // tests it before the lambda uses it.
    const QarISpecAttrAccess_var check = QarIZebCheck_var(father);
    const auto isResult = [&](const QarISpecAttrKey_var* key) { return check->GetSpecObject(*key) == result; };
    return check && std::ranges::any_of(QarZebResultKeys, isResult) ? father : QarISpecObject_var();
}

QarIParmValuator_var QarZebDriverOf(const QarIZebParm& parameter)
{
    if (const QarIParmValuator_var driver = parameter.Relation()) return driver;
    // Results are looked for only among parameters that the user can just read; for all others the
    // search through the father is saved.
    const bool mayBeResult = parameter.UserAccess() == QarIZebParm::ParmRead; // actions ask before each assignment
    return mayBeResult ? RelationWithResult(parameter) : QarIParmValuator_var();
}

QarIParmValuator_var QarZebSoleWriterOf(const QarIZebParm& parameter)
{
    const QarIParmValuator_var driver = QarZebDriverOf(parameter);
    const QarIDesignTable_var table = driver;
    // Only a design table can give up its claim, and it is asked about this very parameter. Any
    // other driver leaves table null and is returned as it is.
    const bool isLeftToOthers = table && !table->IsParamReadOnly(const_cast<QarIZebParm*>(&parameter));
    return isLeftToOthers ? NULL_var : driver;
}

static bool IsSourceOf(const QarIJuxReaction_var& reaction, const QarBaseUnknown& parameter)
{
    QarListValQarBaseUnknown_var* sources = nullptr;
    if (!reaction || FAILED(reaction->GetSourceList(sources))) return false;
    // The list that GetSourceList hands out belongs to the caller, and the temporary pointer
    // deletes it once Locate has answered.
    return std::unique_ptr<const QarListValQarBaseUnknown_var>(sources)->Locate(&parameter);
}

static bool IsCorrected(const QarIZebParm& parameter)
{
    // Callers count as well as the innermost text: a reaction to the parameter may call an action
    // that makes the correction.
    for (const auto* text = QarZebRunningText::Innermost(); text; text = text->Caller())
        if (IsSourceOf(&text->Object(), parameter)) return true;
    return false;
}

QarUnicodeString QarZebWhyNotToSet(const QarIZebParm& parameter)
{
    const QarIParmValuator_var writer = QarZebSoleWriterOf(parameter);
    // Three ways to be allowed: nobody claims the value, the claim is that of a writer whose own
    // run makes the change, or a reaction to the parameter is running.
    if (!writer || QarZebRunningText::Changes(*writer) || IsCorrected(parameter)) return {};
    return QarGetNlsString("QarDuvEvaluationErrors", "SetValueOnParmWithFormula", {parameter.Name(), writer->Show()});
}

static bool (*switchHook)(const QarISpecObject_var& relation, bool isToBeOn) = nullptr;

void QarZebSetSwitchHook(bool (*maySwitch)(const QarISpecObject_var& relation, bool isToBeOn))
{
    switchHook = maySwitch;
}

bool QarZebMaySwitch(const QarIZebParm& parameter, const QarIZebInst_var& value)
{
    if (!switchHook || !value || parameter.Type() != QarParmDictionary::BooleanType) return true;
    const QarISpecObject_var target = QarTargetOf<QarISpecObject>(&parameter);
    const QarISpecObject_var activity = target ? target : QarISpecObject_var(&parameter);
    const QarISpecAttrAccess_var relation = activity ? activity->GetFather() : QarISpecObject_var();
    // Other Boolean parameters may lie below a relation too. Only the one that its activity
    // attribute holds switches it.
    if (!relation || relation->GetSpecObject(QARZEB_SPECKEY_relactive) != activity) return true;
    // Become converts in place, so it works on a copy and the caller's value keeps its type. A
    // value that can't become a Boolean is passed on as not switching on.
    QarZebInst isOn = QarZebInst::Copy(*value);
    return switchHook(relation, isOn.Become(parameter.Type(), QarZebInst::Kind::Boolean) && isOn.AsBoolean());
}

void QarZebRequireSettable(const QarIZebParm_var& parameter)
{
    const QarUnicodeString reason = parameter ? QarZebWhyNotToSet(*parameter) : QarUnicodeString();
    if (reason.GetLengthInChar()) QarError::Throw((new QarError)->Setup(reason, 0));
}

static bool (*textHook)(const QarIZebParm_var& parameter) = nullptr;

void QarZebSetTextHook(bool (*mayTakeText)(const QarIZebParm_var& parameter)) { textHook = mayTakeText; }

bool QarZebMayTakeText(const QarIZebParm& parameter)
{
    // Outside a running text the answer is yes without asking the hook. The cast is there because
    // the handle that the hook takes is made from a pointer that isn't const.
    return !textHook || !QarZebRunningText::Innermost() || textHook(const_cast<QarIZebParm*>(&parameter));
}
