/*
 * Writes a value to a named attribute of an object and can create the attribute if it is missing.
 * SetAttributeValue makes one AttributeWrite for each call, which looks the attribute up as it is
 * constructed and again after a creation. Write() then checks access and type, and tries the
 * object's own SetValue before it writes to the parameter directly. Whatever can't be written ends
 * in an error that names the attribute and the object. Callers learn through "unchanged" whether
 * the attribute already had the value.
 */
#include "QarZebExprServices.h"

#include "QarDuvEvaluationError.h"
#include "QarIAlias.h"
#include "QarIAttributesDescription.h"
#include "QarIContainer.h"
#include "QarIDynamicAttributes.h"
#include "QarIParmPublisher.h"
#include "QarIRedrawEvent.h"
#include "QarISpecObject.h"
#include "QarIValue.h"
#include "QarIZebFunctionFactory.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarMsgCatalog.h"
#include "QarZebDrivers.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebScriptScreen.h"
#include "QarZebValueServices.h"

#include <memory>

namespace
{
// One write of one attribute.
class AttributeWrite
{
  public:
    // Without a type, that of the value is used, so the value must not be null. SetAttributeValue
    // returns early for that reason.
    AttributeWrite(const QarBaseUnknown_var& object, const QarUnicodeString& name, const QarIZebParm_var& value,
                   const QarIZebType_var& type, const QarZebEvalContext* context)
        : object_(object), name_(name), value_(value), type_(type ? type : value->Type()), context_(context)
    {
        Find();
    }

    const QarIZebParm_var& Attribute() const { return attribute_; }
    bool HasThisValue() const;
    // As an attribute of the object alone, else as a parameter below it.
    void Create();
    void Write(bool isNeeded);
    void Raise(const char* key, std::initializer_list<QarUnicodeString> more = {}) const;

  private:
    QarIZebParm_var Read() const { return QarZebValueServices::FindAttributeValue(object_, name_, 0); }
    void Find() { attribute_ = Read(); }
    bool Fits(const QarIZebType_var& type) const { return QarZebValueServices::IsValuationCompatible(type, type_); }
    bool MayTakeValue() const
    {
        // The value has to fit the requested type, and so does the attribute, by either the type
        // of the parameter that was found or the type the object declares.
        return Fits(value_->Type()) &&
               (Fits(attribute_->Type()) || Fits(QarZebExprServices::DeclaredAttributeType(object_, name_)));
    }
    bool CreateDynamic();
    void CreateParameter();
    bool IsReadOnly() const;
    bool IsWritable() const;
    // False for a copy that only tells the value: what is written there is lost.
    bool IsAttributeItself() const { return Read() == attribute_; }

    // These three are references to the caller's arguments, so a write must not outlive the call
    // that made it.
    const QarBaseUnknown_var& object_;
    const QarUnicodeString& name_;
    const QarIZebParm_var& value_;
    const QarIZebType_var type_;
    const QarZebEvalContext* context_;
    QarIZebParm_var attribute_;
};

bool AttributeWrite::HasThisValue() const
{
    // Write() tests the types before it looks at isNeeded, so a value that doesn't fit still
    // raises its error although it counts as unchanged here.
    if (!MayTakeValue()) return true; // not to be written
    // A result other than 0 is taken as equal.
    return QarZebValueServices::RelativeCompare(attribute_->Value(), value_->Value()) != 0;
}

void AttributeWrite::Create()
{
    if (!CreateDynamic()) CreateParameter();
    // Neither way of creating hands back the attribute, so it is looked up again. If both failed
    // it stays null, and the caller raises "InexistingAttribute".
    Find();
}

bool AttributeWrite::CreateDynamic()
{
    const QarIDynamicAttributes_var attributes = object_;
    // A dynamic attribute gets its value as it is added.
    return attributes && SUCCEEDED(attributes->Add(name_, QarIType_var(type_), QarIValue_var(value_), 0));
}

void AttributeWrite::CreateParameter()
{
    const QarIParmPublisher_var publisher = object_;
    const QarIZebParmFactory_var factory = publisher ? publisher->GetContainer() : QarIContainer_var();
    if (!factory) return;
    const QarIZebParm_var created = factory->CreateParm(type_, name_);
    if (!created) return;
    created->SetUserAccess(QarIZebParm::ParmUser);
    // A publisher that doesn't let users append gets the parameter through the current parameter
    // set instead.
    if (publisher->AllowUserAppend())
        publisher->Append(created);
    else
        QarZebGlobalFunctions::GetFunctionFactory()->AddToCurrentParameterSet(created, publisher);
    QarRedraw(publisher);
}

void AttributeWrite::Write(bool isNeeded)
{
    // The tests of access and type come before isNeeded, so a forbidden write is an error even
    // when the value would stay the same.
    if (IsReadOnly()) return Raise("ReadOnlyAttribute");
    if (!MayTakeValue()) return Raise("WriteAttributeBadKind", {attribute_->Type()->Name(), value_->Type()->Name()});
    if (!isNeeded) return;
    const QarIInstance_var instance = object_;
    // The object comes first, as it may have its own way to store the value. If it declines, the
    // parameter is written directly, provided it is the attribute itself and not described as
    // read-only.
    if (instance && SUCCEEDED(instance->SetValue(name_, QarIValue_var(value_)))) return;
    if (IsWritable() && IsAttributeItself()) return attribute_->Valuate(value_->Value());
    QarDuvEvaluationError::RaiseRefusedAttribute(name_, object_, QarAliasOf(object_), context_);
}

// An attribute that a relation computes can be written all the same by what this relation runs.
bool AttributeWrite::IsReadOnly() const
{
    if (!attribute_->IsReadOnly()) return false;
    // A read-only parameter stays so unless it has a sole writer and QarZebWhyNotToSet gives no
    // reason against it; an empty text means no objection.
    return !QarZebSoleWriterOf(*attribute_) || QarZebWhyNotToSet(*attribute_).GetLengthInChar();
}

bool AttributeWrite::IsWritable() const
{
    const QarIAttributesDescription_var description = object_;
    const std::unique_ptr<QarAttributeInfos> attribute(description ? description->FindByName(name_) : nullptr);
    // An attribute that the description doesn't know counts as writable, as does one of an object
    // without a description.
    return !attribute || attribute->IsWritable();
}

void AttributeWrite::Raise(const char* key, std::initializer_list<QarUnicodeString> more) const
{
    // The name and the object come first for each key, and the extra texts follow.
    // "WriteAttributeBadKind" thus gets name, object, attribute type and value type.
    std::vector<QarUnicodeString> parameters = {name_, QarAliasOf(object_)};
    parameters.insert(parameters.end(), more);
    QarDuvEvaluationError::RaiseEvaluationError(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, key,
                                                parameters.data(), context_);
}
} // namespace

// Null if the object has no description or the description doesn't list the name.
QarIZebType_var QarZebExprServices::DeclaredAttributeType(const QarBaseUnknown_var& object,
                                                          const QarUnicodeString& name)
{
    const QarIAttributesDescription_var description = object;
    const std::unique_ptr<QarAttributeInfos> attribute(description ? description->FindByName(name) : nullptr);
    return attribute ? attribute->Type() : QarIType_var();
}

QarIZebParm_var QarZebExprServices::SetAttributeValue(const QarBaseUnknown_var& object, const QarUnicodeString& name,
                                                      const QarIZebParm_var& value, const QarZeb::Boolean& create,
                                                      const QarZebEvalContext* context, QarZeb::Boolean& unchanged,
                                                      const QarIZebType_var& type)
{
    if (!value) return NULL_var;
    AttributeWrite write(object, name, value, type, context);
    if (write.Attribute()) {
        unchanged = write.HasThisValue();
    } else if (create) {
        // A refusal ends the call before anything is created, and "unchanged" keeps what the
        // caller put in it.
        if (!QarZebMayGiveText(object, value)) return NULL_var;
        write.Create();
        // A new parameter has no value yet, so the write below has to take place.
        unchanged = QarZeb::False;
    }
    if (write.Attribute())
        write.Write(!unchanged);
    else
        write.Raise("InexistingAttribute");
    return write.Attribute();
}
