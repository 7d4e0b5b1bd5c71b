/*
 * Shows the attributes of a stored feature as a parameter. AttributesChanged() copies type, unit,
 * value and limits from the feature into the members of the base, while names, rights, family and
 * tolerances are read from the feature at each call. In the other direction, ValueChanged() and
 * LimitsChanged() store what has changed in those members, and the setters write single attributes
 * and tell the readers. ShowAttributesOf() has to set the feature before it is read or written,
 * and once isStored_ is false the setters leave it alone.
 */
#include "QarZebParmAdapter.h"

#include "QarGlobalFunctions2.h"
#include "QarIParmPublisher.h"
#include "QarIParmValuator.h"
#include "QarISpecAttribute.h"
#include "QarIZebRelation.h"
#include "QarKnownNames.h"
#include "QarKnownPlaces.h"
#include "QarParmDictionary.h"
#include "QarSpecAttrKey.h"
#include "QarSpecUpdate.h"
#include "QarStartUps.h"
#include "QarZebFoundObjects.h"
#include "QarZebMKSUnit.h"
#include "QarZebSpecKeys.h"

QAR_EXTENSION(QarZebParmAdapter, "Literal");

using Kind = QarZebInst::Kind;
using Limits = QarZebParmLimits;

namespace
{
// The start-up has the attributes of the first row. A feature gets the others when they are first written.
struct Keys {
    using Key = const QarISpecAttrKey_var;

    Key type = QarSpecAttrKey::Get("type", TCText), number = QarSpecAttrKey::Get("value", TCReal),
        text = QarSpecAttrKey::Get("text", TCText), rights = QarSpecAttrKey::Get("rights", TCInteger);

    Key object = QarSpecAttrKey::Get("object", TCLink), unit = QarSpecAttrKey::Get("unit", TCText),
        family = QarSpecAttrKey::Get("family", TCText), visibility = QarSpecAttrKey::Get("visibility", TCInteger),
        relation = QarSpecAttrKey::Get("~relation", TCReference);
    Key minimumTolerance = QarSpecAttrKey::Get("minimumTolerance", TCReal),
        maximumTolerance = QarSpecAttrKey::Get("maximumTolerance", TCReal);
    // Each of these has a member of the same name in the limits; ForEachLimit() pairs them.
    Key low = QarSpecAttrKey::Get("low", TCReal), hasLow = QarSpecAttrKey::Get("hasLow", TCInteger),
        high = QarSpecAttrKey::Get("high", TCReal), hasHigh = QarSpecAttrKey::Get("hasHigh", TCInteger),
        authorizedNumbers = QarSpecAttrKey::Get("authorizedNumbers", TCList, TCReal),
        authorizedTexts = QarSpecAttrKey::Get("authorizedTexts", TCList, TCText),
        firstNumber = QarSpecAttrKey::Get("firstNumber", TCInteger),
        secondNumber = QarSpecAttrKey::Get("secondNumber", TCInteger),
        firstValues = QarSpecAttrKey::Get("firstValues", TCList, TCReal),
        secondValues = QarSpecAttrKey::Get("secondValues", TCList, TCReal);
};

const Keys& Key()
{
    // Made on first use and never deleted, so the keys stay valid while other static objects are
    // destroyed at the end of the program.
    static const auto& keys = *new Keys;
    return keys;
}

template <class Visit>
void ForEachLimit(Visit visit)
{
    // Reading, storing and showing limits all go through this list, so a new limit needs a line
    // here and a key above. The members differ in type, which is why visitors take them as auto;
    // each type needs its own Read() and Write() below.
    visit(Key().low, &Limits::low);
    visit(Key().hasLow, &Limits::hasLow);
    visit(Key().high, &Limits::high);
    visit(Key().hasHigh, &Limits::hasHigh);
    visit(Key().authorizedNumbers, &Limits::authorizedNumbers);
    visit(Key().authorizedTexts, &Limits::authorizedTexts);
    visit(Key().firstNumber, &Limits::firstNumber);
    visit(Key().secondNumber, &Limits::secondNumber);
    visit(Key().firstValues, &Limits::firstValues);
    visit(Key().secondValues, &Limits::secondValues);
}

const QarISpecAttrKey_var& ValueKey(Kind kind)
{
    if (kind == Kind::Object) return Key().object;
    // Kinds other than objects and texts, Booleans and enumerations included, share the attribute
    // for numbers.
    return kind == Kind::Text ? Key().text : Key().number;
}

// How the rights are written as one number.
constexpr int accessBits = 7, constantBit = 8, hiddenBit = 16;

// Attributes by the type of what they hold

void Read(const QarSpecObject& feature, const QarISpecAttrKey_var& key, int& value) { value = feature.GetInteger(key); }
void Read(const QarSpecObject& feature, const QarISpecAttrKey_var& key, double& value) { value = feature.GetReal(key); }
void Read(const QarSpecObject& feature, const QarISpecAttrKey_var& key, QarUnicodeString& value)
{
    value = feature.GetString(key);
}
void Read(const QarSpecObject& feature, const QarISpecAttrKey_var& key, QarRawColldouble& values)
{
    // The list counts from 1. Values are appended, so the caller has to pass an empty collection,
    // as Get() does.
    for (int i = 1; i <= feature.GetListSize(key); ++i) values.Append(feature.GetReal(key, i));
}
void Read(const QarSpecObject& feature, const QarISpecAttrKey_var& key, QarListValQarUnicodeString& values)
{
    // GetStrings() hands its list over; the temporary pointer frees it after the copy.
    values = *std::unique_ptr<QarListValQarUnicodeString>(feature.GetStrings(key));
}

void Write(QarSpecObject& feature, const QarISpecAttrKey_var& key, int value) { feature.SetInteger(key, value); }
void Write(QarSpecObject& feature, const QarISpecAttrKey_var& key, double value) { feature.SetReal(key, value); }
void Write(QarSpecObject& feature, const QarISpecAttrKey_var& key, const QarUnicodeString& value)
{
    feature.SetString(key, value);
}
void Write(QarSpecObject& feature, const QarISpecAttrKey_var& key, const QarRawColldouble& values)
{
    // Cleared first, since the loop adds the values one after another to what is there.
    feature.ClearValue(key);
    for (const double value : values) feature.SetReal(key, value);
}
void Write(QarSpecObject& feature, const QarISpecAttrKey_var& key, const QarListValQarUnicodeString& values)
{
    feature.SetStrings(key, values);
}

template <class Value>
Value Get(const QarSpecObject& feature, const QarISpecAttrKey_var& key, const Value& absent)
{
    // A missing attribute and one without a value both end here, so the caller chooses what they
    // mean.
    if (!feature.HasValue(key)) return absent;
    Value value{};
    Read(feature, key, value);
    return value;
}

// An undo step has only what really changes. True then.
template <class Value>
bool Set(QarSpecObject& feature, const QarISpecAttrKey_var& key, const Value& value)
{
    // An attribute without a value is written even if the new value is the default, so that it
    // counts as given from then on.
    if (feature.HasValue(key) && Get(feature, key, value) == value) return false;
    // The start-up doesn't have all attributes, so this one may have to be added to the feature
    // before it can be written.
    feature.Require(key);
    Write(feature, key, value);
    return true;
}
} // namespace

// String is merely a start: the stored type replaces it when ShowAttributesOf() reads the feature.
QarZebParmAdapter::QarZebParmAdapter() : QarZebParmBase(QarParmDictionary::StringType) {}

QarIZebParm_var QarZebParmAdapter::Make(const QarIContainer_var& container, const QarIZebType_var& type,
                                        const QarUnicodeString& name)
{
    const bool isPlaceholder = type->IsaKindOf(QarParmDictionary::FeatureType);
    const bool isEnumeration = QarZebInst::KindOf(type) == Kind::Enumeration;
    // The start-up depends on the type: placeholders for features and enumerations have their own,
    // and everything else is a "Literal".
    const char* lateType = isPlaceholder ? "DeletedFeature" : isEnumeration ? "Enumere" : "Literal";
    const QarISpecAttrAccess_var feature = QarStartUps::Find(lateType)->Instanciate(name, container);
    // StoredType() chooses between the same two attributes when it reads the name back.
    feature->SetString(isPlaceholder ? QARZEB_SPECKEY_deletedType : Key().type, type->Name());
    return feature;
}

void QarZebParmAdapter::ChangeComponentState(int from, int to)
{
    QarZebValuePlaces::Change(); // who still has a handle sees another value, or leaves the feature alone
    if (to == inMemory)
        ShowAttributesOf(*QarSpecObject::Of(this), true);
    else
        isStored_ = false; // a handle on a deleted parameter no longer changes the feature, which may come back
    QarZebParmBase::ChangeComponentState(from, to);
}

void QarZebParmAdapter::ShowAttributesOf(QarSpecObject& feature, bool canWrite)
{
    feature_ = &feature;
    isStored_ = canWrite;
    // The qualified call reads the attributes in this class's way, even if a derived class
    // overrides the method.
    QarZebParmAdapter::AttributesChanged();
}

// Family, visibility and relation aren't in this list. Limits get in by themselves through
// ForEachLimit().
const std::vector<QarISpecAttrKey_var>& QarZebParmAdapter::ShownKeys()
{
    static const auto& keys = *new const std::vector([] {
        std::vector shown = {Key().type,
                             Key().number,
                             Key().text,
                             Key().object,
                             Key().unit,
                             Key().rights,
                             Key().minimumTolerance,
                             Key().maximumTolerance,
                             QarSpecAttrKey::Get(QARZEB_SPECATTR_paramcomment, TCText)};
        ForEachLimit([&](const QarISpecAttrKey_var& key, auto) { shown.push_back(key); });
        return shown;
    }());
    return keys;
}

// Reading what is stored. What makes no sense counts as absent, and stays as it is until somebody writes.

void QarZebParmAdapter::AttributesChanged()
{
    // Type and kind have to be settled first, since ReadValue() chooses the attribute by the kind
    // and converts what it finds to the type.
    const QarIZebType_var type = StoredType();
    if (type_ != type) {
        type_ = type;
        kind_ = QarZebInst::KindOf(type);
    }
    unit_ = QarZebMKSUnit::FromText(feature_->GetString(Key().unit));
    ReadValue();
    ReadLimits();
}

void QarZebParmAdapter::ReadLimits()
{
    bool isAnyStored = false;
    ForEachLimit([&](const QarISpecAttrKey_var& key, auto) { isAnyStored |= feature_->HasValue(key) != 0; });
    // Goes on if only this object has limits, so that those no longer stored, for example after an
    // undo, disappear here, too.
    if (!limits_ && !isAnyStored) return;
    // Everything starts from the defaults, which Get() then returns for each limit that isn't
    // stored.
    Limits& limits = MakeLimits() = {};
    ForEachLimit(
        [&](const QarISpecAttrKey_var& key, auto member) { limits.*member = Get(*feature_, key, limits.*member); });
}

// An unknown type may belong to a library that isn't there. Parameters count as Strings then, placeholders as Features.
QarIZebType_var QarZebParmAdapter::StoredType() const
{
    // A placeholder is recognised by having this attribute, whatever it says.
    const bool isPlaceholder = feature_->HasAttribute(QARZEB_SPECKEY_deletedType);
    const QarIZebType_var type =
        QarParmDictionary::FindType(feature_->GetString(isPlaceholder ? QARZEB_SPECKEY_deletedType : Key().type));
    if (type) return type;
    return isPlaceholder ? QarParmDictionary::FeatureType : QarParmDictionary::StringType;
}

// Overwrites the present value where it lies, if there is one: others remember its place.
void QarZebParmAdapter::ReadValue()
{
    const std::optional<QarZebInst> value = StoredValue();
    // MayBecome() decides whether the present value can take the new one on in place. Otherwise a
    // new object is held, or none at all if nothing usable is stored.
    if (value && value_ && value_->MayBecome(*value))
        *value_ = *value;
    else if (value || value_)
        Hold(value ? QarMake<QarZebInst>(*value) : QarVar<QarZebInst>());
}

std::optional<QarZebInst> QarZebParmAdapter::StoredValue() const
{
    const QarISpecAttrKey_var& key = ValueKey(kind_);
    if (!feature_->HasValue(key)) return std::nullopt;
    if (kind_ == Kind::Object) return QarZebInst(feature_->GetObject(key));
    // Stored as a number, of which any but 0 means true.
    if (kind_ == Kind::Boolean) return QarZebInst(QarZeb::Boolean(feature_->GetReal(key) != 0));
    QarZebInst value = kind_ == Kind::Text ? QarZebInst(feature_->GetString(key)) : QarZebInst(feature_->GetReal(key));
    // What can't become a value of the type counts as absent, and the feature keeps it.
    return value.Become(type_, kind_) ? std::optional(value) : std::nullopt;
}

// Writing

void QarZebParmAdapter::ValueChanged()
{
    // Relies on the order of the kinds: those before Text are stored as numbers.
    const bool isNumber = value_ && kind_ < Kind::Text;
    if (isNumber) value_->SetNumber(value_->Number()); // what counts in the unit of whoever takes it can't be stored
    // Overwriting the number in place is tried first. StoreValue() does the rest: texts, objects,
    // a value taken away, and a number that couldn't be overwritten.
    if (!isNumber || !feature_->OverwriteReal(Key().number, value_->Number())) StoreValue();
    // The news goes out after storing, so that whoever reads in answer finds the new value in the
    // feature.
    QarSpecUpdate::ValueChanged(*feature_);
    QarZebFoundObjects::MarkFinders(feature_);
    QarZebTellReadersOfOwner(*feature_);
}

void QarZebParmAdapter::StoreValue()
{
    // The attribute follows the kind of the parameter and not the value, so an unset parameter
    // clears the right one.
    const QarISpecAttrKey_var& key = ValueKey(kind_);
    feature_->Require(key);
    if (!value_)
        feature_->ClearValue(key);
    else if (kind_ == Kind::Object)
        feature_->SetObject(key, value_->AsObject());
    else if (kind_ == Kind::Text)
        feature_->SetString(key, value_->AsString());
    else
        feature_->SetReal(key, value_->Number());
    // A parameter of unknown type becomes a String for good with its first value.
    if (kind_ == Kind::Text) Set(*feature_, Key().type, type_->Name());
}

void QarZebParmAdapter::LimitsChanged()
{
    // Holds the defaults, against which each limit is compared.
    const Limits none;
    // Comes before the loop, which needs limits_ to exist, and keeps a deleted parameter's limits
    // out of the feature.
    if (!isStored_) return;
    bool changed = false;
    ForEachLimit([&](const QarISpecAttrKey_var& key, auto member) {
        const auto& limit = (*limits_).*member;
        // A limit at its default is written only over a stored one. A single bound thus doesn't
        // bring all ten attributes into the feature, and a bound that is taken back still
        // overwrites the old one.
        if (feature_->HasValue(key) || !(limit == none.*member)) changed |= Set(*feature_, key, limit);
    });
    // Told once for all limits together, and not at all if the feature had them already.
    if (changed) QarZebTellReaders(feature_, QarZebNews::Limits);
}

template <class Detail>
void QarZebParmAdapter::SetDetail(const QarISpecAttrKey_var& key, const Detail& value, QarZebNews news)
{
    // Nobody is told when the stored value is the same already.
    if (isStored_ && Set(*feature_, key, value)) QarZebTellReaders(feature_, news);
}

QarZeb::Boolean QarZebParmAdapter::SetMKS(const QarIZebMKSUnit_var& unit)
{
    // The base decides which unit it keeps, so the kept one is compared and stored, not the
    // argument.
    const QarIZebMKSUnit_var former = unit_;
    QarZebParmBase::SetMKS(unit);
    if (unit_ != former) SetDetail(Key().unit, QarZebMKSUnit::ToText(unit_));
    return QarZeb::True;
}

// Names

QarZeb::Boolean QarZebParmAdapter::IsNamed() const { return feature_->GivenName().GetLengthInChar() != 0; }
// Without a given name the role is shown, as for volatile parameters.
QarUnicodeString QarZebParmAdapter::Name() const { return IsNamed() ? feature_->GivenName() : Role(NULL_var); }

void QarZebParmAdapter::Rename(const QarUnicodeString& name)
{
    if (!isStored_) return;
    feature_->SetDisplayName(name);
    TellOfName();
}

QarUnicodeString QarZebParmAdapter::Pathname(const QarIParmPublisher_var& publisher, QarUnicodeString* rootName) const
{
    const QarIJuxNamingManager_var manager = QarGlobalFunctions2::GetNamingManager();
    // The argument behind the publisher is 0 here and 1 in RelativeName(); otherwise the two ask
    // alike. Without a manager the plain name has to do.
    return manager ? manager->GetName(this, publisher, 0, 1, rootName) : Name();
}

QarUnicodeString QarZebParmAdapter::RelativeName(const QarIParmPublisher_var& publisher) const
{
    const QarIJuxNamingManager_var manager = QarGlobalFunctions2::GetNamingManager();
    return manager ? manager->GetName(this, publisher, 1, 1, nullptr) : Name();
}

QarUnicodeString QarZebParmAdapter::InternalRole() const { return feature_->GetName(); }

void QarZebParmAdapter::SetInternalRole(const QarUnicodeString& role)
{
    if (!isStored_) return;
    // Has to be read before the role changes, and is written back afterwards so that a name given
    // by the user outlasts it. An unnamed parameter gets no display name here and goes on showing
    // its role.
    const QarUnicodeString given = feature_->GivenName();
    feature_->SetName(role);
    if (given.GetLengthInChar()) feature_->SetDisplayName(given);
}

QarUnicodeString QarZebParmAdapter::Family() const { return feature_->GetString(Key().family); }
void QarZebParmAdapter::SetFamily(const QarUnicodeString& family) { SetDetail(Key().family, family); }

// Rights

int QarZebParmAdapter::Rights() const { return Get<int>(*feature_, Key().rights, ParmNormal); }
// Replaces the given bits and keeps the others. With rights of 9, access 1 and constant, setting
// access 2 gives (9 & ~7) | 2 = 10: access 2 and still constant.
void QarZebParmAdapter::SetRights(int bits, int value)
{
    // A change of access has no news of its own and goes out as Content.
    const QarZebNews news = bits == hiddenBit     ? QarZebNews::Hidden
                            : bits == constantBit ? QarZebNews::Constant
                                                  : QarZebNews::Content;
    SetDetail(Key().rights, (Rights() & ~bits) | value, news);
}

QarIZebParm::UserAccessMode QarZebParmAdapter::UserAccess() const
{
    const int access = Rights() & accessBits;
    // Three bits can hold numbers up to 7; one above ParmUser reads as normal.
    return access <= ParmUser ? static_cast<UserAccessMode>(access) : ParmNormal;
}
void QarZebParmAdapter::SetUserAccess(UserAccessMode mode)
{
    const bool wasVisible = UserAccess() != ParmInvisible;
    SetRights(accessBits, mode);
    QarKnownNames::Change(*feature_);
    // Asks UserAccess() again instead of looking at the mode, since a deleted parameter keeps its
    // old rights. The places change only if the parameter has become visible or invisible.
    if (wasVisible != (UserAccess() != ParmInvisible)) QarKnownPlaces::Change(*feature_);
}
QarZeb::Boolean QarZebParmAdapter::IsConst() const { return (Rights() & constantBit) != 0; }
void QarZebParmAdapter::SetConst(QarZeb::Boolean constant) { SetRights(constantBit, constant ? constantBit : 0); }
QarZeb::Boolean QarZebParmAdapter::IsHidden() const { return (Rights() & hiddenBit) != 0; }
void QarZebParmAdapter::SetHidden(const QarZeb::Boolean& hidden) { SetRights(hiddenBit, hidden ? hiddenBit : 0); }
int QarZebParmAdapter::Visibility() const { return feature_->GetInteger(Key().visibility); }
void QarZebParmAdapter::SetVisibility(int visibility) { SetDetail(Key().visibility, visibility); }

// Tolerance

void QarZebParmAdapter::SetMinimumTolerance(double tolerance)
{
    SetDetail(Key().minimumTolerance, tolerance, QarZebNews::Limits);
}
void QarZebParmAdapter::SetMaximumTolerance(double tolerance)
{
    SetDetail(Key().maximumTolerance, tolerance, QarZebNews::Limits);
}
double QarZebParmAdapter::GetMinimumTolerance() const { return feature_->GetReal(Key().minimumTolerance); }
double QarZebParmAdapter::GetMaximumTolerance() const { return feature_->GetReal(Key().maximumTolerance); }
int QarZebParmAdapter::Exist() const
{
    // One stored tolerance is enough, even one of 0, since its presence counts and not its number.
    return feature_->HasValue(Key().minimumTolerance) || feature_->HasValue(Key().maximumTolerance);
}

// Relations

QarIParmValuator_var QarZebParmAdapter::Relation() const
{
    // A relation remembered in memory comes before the stored one.
    if (QarBaseUnknown* relation = relation_.GetComponent()) return relation;
    return feature_->GetSpecObject(Key().relation);
}

void QarZebParmAdapter::SetRelation(const QarIParmValuator_var& valuator, QarZeb::Boolean)
{
    if (!isStored_ || valuator == Relation()) return;
    // A valuator that is itself a QarIZebRelation, or that is no feature, isn't stored but
    // remembered in relation_. Setting one of the two places empties the other, so Relation()
    // can't find a former one there.
    const QarISpecObject_var stored = QarIZebRelation_var(valuator) ? QarIParmValuator_var() : valuator;
    relation_ = stored ? QarBaseUnknown_var() : QarBaseUnknown_var(valuator);
    // An attribute without a value isn't made just to say that there is no relation.
    if (!stored && !feature_->HasValue(Key().relation)) return;
    feature_->Require(Key().relation);
    feature_->SetSpecObject(Key().relation, stored);
}

void QarZebParmAdapter::BeingDeleted()
{
    QarZebFoundObjects::MarkFinders(feature_);
    // The readers are told through the father, not through the feature that is about to go.
    QarZebTellReaders(feature_->Father());
    Send(GetDeleteNotification());
}

QarListValQarBaseUnknown_var* QarZebParmAdapter::ImpactedRelations(int) const
{
    auto relations = std::make_unique<QarListValQarBaseUnknown_var>();
    feature_->References().ForEach([&](const QarIncomingReferences::Reference& reference) {
        // Other features may refer to the parameter, too; those that do so by this key have it as
        // an input.
        if (reference.key == QARZEB_SPECKEY_relparamin) relations->Append(reference.owner);
    });
    // The caller owns the list. None at all is returned instead of an empty one, so the result has
    // to be tested for null.
    return relations->Size() ? relations.release() : nullptr;
}
