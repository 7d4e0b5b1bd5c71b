/*
 * Describes a function of the language to visitors of the type dictionary. Kind, key and XML text
 * are worked out from the signature at each call, and for events also from the packages added so
 * far, so an answer can change when a package is added.
 */
#include "QarZebDictionaryIndexElement.h"

#include "QarIZebArg.h"
#include "QarIZebType.h"

namespace
{
const char* const eventPackage = "QarPackageEvents";

QarUnicodeString TypeName(const QarIZebArg_var& argument)
{
    const QarIZebType_var type = argument ? argument->Type() : QarIZebType_var();
    return type ? type->Name() : QarUnicodeString();
}
} // namespace

QarZebDictionaryIndex::predefined_types QarZebDictionaryIndexElement::GetKind() const
{
    switch (signature_->Notation()) {
    case QarIZebSignature::MethodMode:
        return QarZebDictionaryIndex::Method;
    case QarIZebSignature::AttributeMode:
        return QarZebDictionaryIndex::Attribute;
    case QarIZebSignature::OperatorMode:
        return QarZebDictionaryIndex::Operator;
    case QarIZebSignature::SignatureMode:
        // Only the package tells an event from a plain signature; both have the same notation.
        return packages_.Locate(eventPackage) ? QarZebDictionaryIndex::Event : QarZebDictionaryIndex::Signature;
    default:
        return QarZebDictionaryIndex::Function;
    }
}

QarUnicodeString QarZebDictionaryIndexElement::getKey() const
{
    // A function f that takes A and B and returns C gets "f@A@B@@C", and without arguments "f@@C".
    // Overloads with different argument types so get different keys. An argument without a type
    // still adds its "@".
    QarUnicodeString key = signature_->Name();
    if (const QarListValQarBaseUnknown_var* arguments = signature_->Prototype())
        for (const QarIZebArg_var argument : *arguments) key += "@" + TypeName(argument);
    return key + "@@" + TypeName(signature_->ReturnedArg());
}

const char* QarZebDictionaryIndexElement::getDescription(int& length)
{
    description_ = "<Function N=\"";
    // The letters stand in the order of predefined_types: Operator is 3 and gives 'O'. A change to
    // that enum must be made here too.
    description_ += "FMAOES"[GetKind()];
    description_ += '"';
    if (signature_->HasVariableArgNb()) description_ += " VA=\"Y\"";
    if (!signature_->IsUserVisible()) description_ += " Visible=\"N\"";
    description_ += "/>";
    length = static_cast<int>(description_.size());
    return description_.c_str();
}
