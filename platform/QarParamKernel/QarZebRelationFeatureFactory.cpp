/*
 * Makes parameters for types that can be stored, and keeps the two lists of words that the whole
 * process shares. Each list is made when first asked for and again after a deletion, so a pointer
 * got earlier is no longer valid once the matching Delete has run. Names of libraries go straight
 * to the dictionary.
 */
#include "QarZebRelationFeatureFactory.h"

#include "QarParmDictionary.h"
#include "QarPieces.h"
#include "QarZebDictionary.h"
#include "QarZebEquationContext.h"
#include "QarZebParmAdapter.h"
#include "QarZebRelativeParameter.h"

#include <memory>

QAR_EXTENSION(QarZebRelationFeatureFactory, "QarFeatCont");

namespace
{
using Texts = std::unique_ptr<QarListValQarUnicodeString>;

Texts keywords, prohibitedSubStrings;

QarListValQarUnicodeString* Get(Texts& texts)
{
    if (!texts) texts = std::make_unique<QarListValQarUnicodeString>();
    return texts.get();
}
} // namespace

QarListValQarUnicodeString* QarZebRelationFeatureFactory::GetKeywords() { return Get(keywords); }
QarListValQarUnicodeString* QarZebRelationFeatureFactory::GetProhibitedSubStrings()
{
    return Get(prohibitedSubStrings);
}
void QarZebRelationFeatureFactory::DeleteKeywords() { keywords.reset(); }
void QarZebRelationFeatureFactory::DeleteProhibitedSubStrings() { prohibitedSubStrings.reset(); }

void QarZebRelationFeatureFactory::SetLoadLibrary(const QarUnicodeString& names)
{
    // "A;B" adds two libraries, one after the other, before the dictionary's state is looked at.
    for (const QarUnicodeString& name : QarPieces(names, ";")) QarZebDictionary::AddLibrary(name.CastToCharPtr());
    QarZebDictionary* dictionary = QarZebEquationContext::GetDictionary();
    // Only a value above 0 is turned into -1; 0 and negative values stay as they are.
    if (dictionary->GetInitMethods() > 0) dictionary->SetInitMethods(-1);
}

QarIZebParm_var QarZebRelationFeatureFactory::CreateParm(const QarIZebType_var& type, const QarUnicodeString& name)
{
    if (!type) return NULL_var;
    // Lists go first, since they are made by CreateList and not by the adapter.
    if (type->IsaKindOf(QarParmDictionary::ListType)) return CreateList(name);
    const bool isPlain = QarZebInst::KindOf(type) != QarZebInst::Kind::Object;
    // The name alone doesn't do: the dictionary has to give this very type for it. Another type of
    // the same name is refused.
    const bool isStored = isPlain && QarParmDictionary::FindType(type->Name()) == type;
    if (!isStored && !type->IsaKindOf(QarParmDictionary::FeatureType)) return NULL_var;
    return QarZebParmAdapter::Make(GetImpl(0), type, name);
}

QarIRelativeParameter_var QarZebRelationFeatureFactory::CreateRelativeParameter(const QarUnicodeString& key)
{
    return QarZebRelativeParameter::Make(GetImpl(0), key);
}

QarIZebParm_var QarZebRelationFeatureFactory::Make(const QarUnicodeString& name, const QarIZebInst_var& value)
{
    const QarIZebParm_var parameter = CreateParm(value->Type(), name);
    // CreateParm gives null for a type that can't be stored. That null is returned as it is, and
    // the value is dropped.
    if (parameter) parameter->Valuate(value);
    return parameter;
}
