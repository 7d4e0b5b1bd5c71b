#pragma once

#include "QarIAttributeAccess.h"
#include "QarIInstance.h"
#include "QarIList.h"
#include "QarIValue.h"
#include "QarIZebParm.h"

#include <functional>
#include <span>

// Base of what reads and writes the attributes of a kind of object: a derived class has a table of them. The type
// dictionary knows it by the name of its class.
class QarZebAttributeAccess : public virtual QarIAttributeAccess
{
    QAR_CLASS(QarZebAttributeAccess, QarBaseUnknown, QarIAttributeAccess)
  public:
    // Null for what the object hasn't.
    QarIValue* ReadAttribute(QarIInstance* instance, const QarUnicodeString& name) override;
    // E_FAIL for what can't be written, or is computed. Relations that read the object follow at the next update.
    HRESULT WriteAttribute(QarIInstance* instance, const QarUnicodeString& name, const QarIValue_var& value) override;

  protected:
    struct Attribute {
        const char* name;
        // The object's own parameter, or a new one with a copy of the value.
        QarIZebParm_var (*read)(const QarIInstance_var& object);
        // S_FALSE when the object has that value already, and nothing has changed. Null: read-only.
        HRESULT (*write)(const QarIInstance_var& object, const QarIValue_var& value) = nullptr;
        // A part of what the object runs. Not every text may change that.
        bool isProgram = false;
        // The parameter from which `read` copies the value, if there is one.
        QarIZebParm_var (*original)(const QarIInstance_var& object) = nullptr;
    };
    using Attributes = std::span<const Attribute>;
    virtual Attributes GetAttributes() const = 0;

  private:
    const Attribute* Find(const QarUnicodeString& name) const;
};

// Values of attributes that have no parameter of their own.

QarIZebParm_var QarAttributeValue(int value);
QarIZebParm_var QarAttributeValue(QarZeb::Boolean value);
QarIZebParm_var QarAttributeValue(const QarUnicodeString& value, const char* name = "");
// Refers to the object.
QarIZebParm_var QarAttributeValue(const QarBaseUnknown_var& object);
QarIZebParm_var QarAttributeValue(const QarListValQarBaseUnknown_var& items);
template <std::same_as<bool> Value>
QarIZebParm_var QarAttributeValue(Value) = delete; // would be an integer

// What a written value holds.

// Calls `use` with the text of the value. Without one nothing is done, and the status tells why.
template <class Use>
HRESULT QarWithText(const QarIValue_var& value, const Use& use)
{
    QarUnicodeString text;
    const HRESULT status = value->AsString(text);
    if (SUCCEEDED(status)) use(text);
    return status;
}
// The text that an item of a list holds. Fails for other items.
HRESULT QarTextOfItem(const QarIInstance_var& item, QarUnicodeString& text);
// Writes a text that is parsed. `take` does it, and gives false when the text has mistakes: whoever writes is told of
// them.
HRESULT QarTakeText(const std::function<bool()>& take);
// Null when the value isn't a list.
inline QarIList_var QarListIn(const QarIValue_var& value) { return value->AsObject(); }
