#include "QarIZebInst.h"
#include "QarIZebLaw.h"
#include "QarIZebType.h"
#include "QarParmDictionary.h"
#include "QarStatusOf.h"
#include "QarZebAttributeAccess.h"
#include "QarZebLaw.h"
#include "QarosLaw.h"
#include "any.h"

#include <algorithm>
#include <optional>
#include <vector>

// The formal parameters of a law. Each is a text with its role, name and type.
class QarZebLawAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebLawAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

namespace
{
using Parameters = QarListValQarBaseUnknown_var;

// Has to stay as it is: existing scripts have texts that contain it.
constexpr const char* separator = "CestQuoiLaSuiteAlors";

// What the text of a formal parameter tells. The role is an internal name, which stays when the parameter is renamed.
struct Description {
    QarUnicodeString role, name, type;

    // Null for a text that describes none.
    static std::optional<Description> Read(const QarUnicodeString& text)
    {
        constexpr int length = std::char_traits<char>::length(separator);
        const int first = text.SearchSubString(separator), name = first + length;
        const int second = first < 0 ? -1 : text.SearchSubString(separator, name), type = second + length;
        if (first < 1 || second <= name || type == text.GetLengthInChar()) return std::nullopt;
        return Description{text.SubString(0, first), text.SubString(name, second - name), text.SubString(type, -1)};
    }
    QarUnicodeString Text() const { return role + separator + name + separator + type; }
};

// Empty without value.
QarUnicodeString Describe(const QarIZebParm_var& parameter)
{
    const QarIZebInst_var value = parameter->Value();
    const QarIZebType_var type = value ? value->Type() : QarIZebType_var();
    return type ? Description{parameter->InternalRole(), parameter->Name(), type->Name()}.Text() : "";
}

QarIZebParm_var Read(const QarIInstance_var& object)
{
    const QarIZebLaw_var law = object;
    if (!law) return NULL_var;
    Parameters descriptions;
    for (const QarIZebParm_var parameter : QarFormalParametersOf(law))
        descriptions.Append(QarAttributeValue(Describe(parameter)));
    return QarAttributeValue(descriptions);
}

// Writing

// An entry of the new list.
struct Entry {
    QarIZebParm_var parameter; // null: to be made
    Description wanted;
};

template <class Predicate>
QarIZebParm_var TakeOut(Parameters& parameters, Predicate isMeant)
{
    const auto found = std::ranges::find_if(parameters, isMeant);
    if (found == parameters.end()) return NULL_var;
    const QarIZebParm_var parameter = *found;
    parameters.RemoveValue(parameter);
    return parameter;
}

// Takes the parameter that the text means out of the present ones. Null when the text can't be used.
std::optional<Entry> Match(const QarUnicodeString& text, Parameters& present)
{
    const auto isAsTold = [&](const QarIZebParm_var& parameter) { return Describe(parameter) == text; };
    if (const QarIZebParm_var same = TakeOut(present, isAsTold))
        return Entry{same, {same->InternalRole(), same->Name(), ""}};
    const std::optional<Description> wanted = Description::Read(text);
    if (!wanted) return std::nullopt;
    const auto hasRole = [&](const QarIZebParm_var& parameter) { return parameter->InternalRole() == wanted->role; };
    const QarIZebParm_var known = TakeOut(present, hasRole);
    const QarIZebType_var type = QarParmDictionary::FindType(wanted->type);
    const bool fits = known ? type == known->Type() : type && !type->IsaKindOf(QarParmDictionary::FeatureType);
    return fits ? std::optional(Entry{known, *wanted}) : std::nullopt;
}

std::optional<std::vector<Entry>> ReadEntries(const QarIList_var& list, Parameters present)
{
    std::vector<Entry> entries;
    for (int i = 1; i <= list->GetSize(); ++i) {
        QarUnicodeString text;
        if (FAILED(QarTextOfItem(QarTake(list->GetItem(i)), text))) return std::nullopt;
        const std::optional<Entry> entry = Match(text, present);
        const auto isInTheWay = [&](const Entry& other) {
            const Description &own = entry->wanted, &others = other.wanted;
            return own.name == others.name || (!entry->parameter && own.role == others.role);
        };
        if (!entry || std::ranges::any_of(entries, isInTheWay)) return std::nullopt;
        entries.push_back(*entry);
    }
    return entries;
}

QarIZebParm_var Make(const QarosLaw_var& law, const Description& wanted)
{
    const any name(wanted.name), type(wanted.type);
    if (FAILED(QarRethrow(law->CreateFormalParameter(name->bstrVal, type->bstrVal)))) return NULL_var;
    const Parameters formal = QarFormalParametersOf(law);
    const QarIZebParm_var made = formal[formal.Size()];
    made->SetInternalRole(wanted.role); // so that the same text means it from now on
    return made;
}

// The law has the parameters of the list afterwards, in its order, and no others.
HRESULT Write(const QarIInstance_var& object, const QarIValue_var& value)
{
    const QarIZebLaw_var law = object;
    const QarIList_var list = QarListIn(value);
    if (!law || !list || !list->GetSize()) return E_FAIL;
    const Parameters present = QarFormalParametersOf(law);
    std::optional<std::vector<Entry>> entries = ReadEntries(list, present);
    if (!entries) return E_FAIL;

    Parameters formal;
    HRESULT status = S_FALSE;
    for (auto& [parameter, wanted] : *entries) {
        if (!parameter) parameter = Make(law, wanted);
        if (!parameter) return E_FAIL;
        formal.Append(parameter);
        if (parameter->Name() == wanted.name) continue;
        parameter->Rename(wanted.name);
        status = S_OK;
    }
    if (formal == present) return status;
    for (const QarIZebParm_var former : present)
        if (!formal.Locate(former)) law->RemoveFormalParameter(former);
    QarCast<QarZebLaw>(law)->ChangeFormalParameters(&formal);
    return S_OK;
}
} // namespace

QarZebAttributeAccess::Attributes QarZebLawAttributeAccess::GetAttributes() const
{
    static constexpr Attribute attributes[] = {{"FormalParameters", Read, Write, true}};
    return attributes;
}
