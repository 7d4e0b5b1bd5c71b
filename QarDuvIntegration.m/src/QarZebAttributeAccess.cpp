/*
 * Reads and writes attributes by name through the table of the derived class, and makes parameters
 * for values that have none. A write passes its tests in a fixed order: the name must have a
 * writer, the parameter must be settable, and a new value must be permitted. Then the writer runs,
 * and readers are told if the value has changed. The functions at the end help writers with list
 * items and with texts that are parsed.
 */
#include "QarZebAttributeAccess.h"

#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebInstanceAdapter.h"
#include "QarZebMaySet.h"
#include "QarZebParseException.h"
#include "QarZebReaders.h"
#include "QarZebScriptScreen.h"

#include <algorithm>

const QarZebAttributeAccess::Attribute* QarZebAttributeAccess::Find(const QarUnicodeString& name) const
{
    const Attributes attributes = GetAttributes();
    const auto found = std::ranges::find_if(attributes, [&](const Attribute& each) { return name == each.name; });
    return found == attributes.end() ? nullptr : &*found;
}

QarIValue* QarZebAttributeAccess::ReadAttribute(QarIInstance* instance, const QarUnicodeString& name)
{
    // A null instance is treated like an unknown name, so the readers in the tables can use the
    // object without a test.
    const Attribute* attribute = instance ? Find(name) : nullptr;
    return attribute ? QarGive(QarIValue_var(attribute->read(instance))) : nullptr;
}

// Whether the parameter can be written. If not, the text that tries is told why.
static bool MaySet(const QarIZebParm_var& parameter)
{
    const QarErrorScope errors(QarErrorScope::HandOn, QarErrorScope::Evaluation());
    return QarZebMaySet(parameter, QarErrorScope::Evaluation());
}

HRESULT QarZebAttributeAccess::WriteAttribute(QarIInstance* instance, const QarUnicodeString& name,
                                              const QarIValue_var& value)
{
    const Attribute* attribute = instance && value ? Find(name) : nullptr;
    if (!attribute || !attribute->write) return E_FAIL;
    // A list is not compared: `former` stays null, so `isNew` is true and permission is asked even
    // if the list equals the present one.
    const QarIValue_var former = QarListIn(value) ? NULL_var : attribute->read(instance);
    // Where `read` gives a copy, that copy can't tell whether its source may be written, so the
    // table entry can name the source with `original`.
    if (!MaySet(attribute->original ? attribute->original(instance) : QarIZebParm_var(former))) return E_FAIL;
    const bool isNew = !former || !former->Compare(value); // the object's own parameter changes with the write
    const auto mayChange = [&] {
        return attribute->isProgram ? QarZebMayChangeProgram(instance) : QarZebMayGiveText(instance, value);
    };
    // With 2 written over 2, `isNew` is false: permission isn't asked and readers aren't told, yet
    // the writer still runs and its status counts.
    if (isNew && !mayChange()) return E_FAIL;
    const HRESULT status = attribute->write(instance, value);
    // Has to come before the readers are told: for a list `isNew` is true even when the writer
    // finds nothing changed.
    if (status == S_FALSE) return S_OK;
    if (isNew && SUCCEEDED(status)) QarZebTellReaders(QarISpecObject_var(instance), QarZebNewsOf(name));
    return status;
}

static QarIZebParmFactory_var Values() { return QarParmDictionary::GetVolatileFactory(); }

QarIZebParm_var QarAttributeValue(int value) { return Values()->CreateInteger("", value); }
QarIZebParm_var QarAttributeValue(QarZeb::Boolean value) { return Values()->CreateBoolean("", value); }
QarIZebParm_var QarAttributeValue(const QarUnicodeString& value, const char* name)
{
    return Values()->CreateString(name, value);
}
QarIZebParm_var QarAttributeValue(const QarBaseUnknown_var& object) { return Values()->CreateObjectReference(object); }
QarIZebParm_var QarAttributeValue(const QarListValQarBaseUnknown_var& items)
{
    return QarTake(QarZebInstanceAdapter::CreateQarIValueFromList("", items));
}

HRESULT QarTextOfItem(const QarIInstance_var& item, QarUnicodeString& text)
{
    const QarIValue_var value = item ? QarIValue_var(QarTake(item->GetValue("Value"))) : NULL_var;
    return value ? value->AsString(text) : E_FAIL;
}

// Error scopes never show parse errors. So these become errors of the text that has written the wrong one.
static void TellMistakes()
{
    const QarZebEvalContext* writer = QarErrorScope::Evaluation();
    if (!writer) return;
    for (const QarJUXError* mistake : QarDuvErrorManager::Instance()->ErrorList(QarZebParseException::ClassName()))
        QarDuvEvaluationError::RaiseInContext(mistake->GetNLSMessage(), writer);
    // Comes after the loop, which still takes the messages from the list. Without a writer the
    // function has returned before, and the parse errors stay listed.
    QarDuvErrorManager::Instance()->ErrorSettle(QarZebParseException::ClassName(), QarErrorScope::Forget);
}

HRESULT QarTakeText(const std::function<bool()>& take)
{
    const QarErrorScope errors(QarErrorScope::HandOn, QarErrorScope::Evaluation());
    if (take()) return S_OK;
    TellMistakes();
    return E_FAIL;
}
