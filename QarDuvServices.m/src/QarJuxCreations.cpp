/*
 * Turns a type, a name and a root into a parameter by calling a method, chosen by name, on the
 * scripting collection of the root. CreateParmFromSelectedFeature falls back on the parameter
 * factory when that gives nothing, while JournalizedParameterCreation accepts fewer types and then
 * sets value and comment on the result. Formulas take the same road through the relations
 * collection of their output's root. A type or root that can't serve gives a null result, so
 * callers must test what they get.
 */
#include "QarAssertion.h"
#include "QarIEnumere.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarStatusOf.h"
#include "QarZebContext.h"
#include "QarZebCreateAsScript.h"

#include <algorithm>
#include <vector>

// Parameters and formulas that commands make as a script would, so that a recorded session has them.

QarosParameter_var QarZebCreateAsScript(const QarIZebType_var& type, const QarUnicodeString& name,
                                        const QarIParmPublisher_var& root, const any& value)
{
    // Rows are tried from the top and the first one that the type is a kind of wins, so their
    // order matters for a type that fits two rows. The value is the start value when the caller
    // gives none; an empty one, as for lists, means that the method gets no value.
    static const struct {
        const QarIZebType_var& type;
        const char* method;
        any value;
    } creators[] = {
        {QarZebContext::DimensionType, "CreateDimension", 0.0},  {QarParmDictionary::IntegerType, "CreateInteger", 0},
        {QarParmDictionary::RealType, "CreateReal", 0.0},        {QarParmDictionary::StringType, "CreateString", ""},
        {QarParmDictionary::BooleanType, "CreateBoolean", true}, {QarParmDictionary::ListType, "CreateList", {}},
    };
    const QarosParameters_var parameters = QarJuxServices::GetParametersCollection(root, 1);
    if (!parameters || !type) return NULL_var;
    const auto creator = std::ranges::find_if(creators, [&](const auto& row) { return type->IsaKindOf(row.type); });
    if (creator == std::end(creators)) return NULL_var;

    const any text(name), magnitude(type->Name());
    // The call gets the name, then the type's name if the type has a magnitude, then the value: an
    // integer without a given value sends its name and 0, a list just its name. The copied
    // VARIANTs share the strings of text and magnitude, which must therefore outlive the call.
    std::vector<VARIANT> arguments = {*text};
    if (QarIZebMagnitude_var(type)) arguments.push_back(*magnitude);
    if (creator->value->vt != VT_EMPTY) arguments.push_back(value->vt == VT_EMPTY ? *creator->value : *value);
    any made;
    const HRESULT status = QarRethrow(parameters->InvokeByName(creator->method, DISPATCH_METHOD, arguments.data(),
                                                               static_cast<int>(arguments.size()), made.Out()));
    return SUCCEEDED(status) ? QarosParameter_var(made->pdispVal) : NULL_var;
}

// For the types that scripts can't make.
static QarIZebParm_var CreateByFactory(const QarIZebType_var& type, const QarIParmPublisher_var& root)
{
    const QarIParmPublisher_var top = QarJuxServices::GetLocalLiteralsRoot(root, NULL_var);
    const QarIZebParmFactory_var factory = QarZebParmServices::GetFactory(top, "Parametres");
    if (!factory) return NULL_var;
    constexpr int firstValue = 1;
    const QarIZebParm_var made = type->IsaKindOf(QarZebContext::EnumType)
                                     ? factory->CreateEnumeration("", type, firstValue)
                                     : factory->CreateParm(type, "");
    // Only atoms and lists are put under the root, and only if it lets the user append; other
    // parameters are returned without being appended.
    const bool isValue = type->IsaKindOf(QarZebContext::AtomType) || type->IsaKindOf(QarParmDictionary::ListType);
    if (!made) return NULL_var;
    QarISpecObject_var(made)->SetAutoNameFather(top);
    if (isValue && root->AllowUserAppend()) root->Append(made);
    return made;
}

HRESULT QarJuxServices::CreateParmFromSelectedFeature(QarIZebParm_var& parameter, const QarIZebType_var& type,
                                                      const QarIParmPublisher_var& root)
{
    parameter = NULL_var;
    if (!type || !root) return E_FAIL;
    parameter = QarZebCreateAsScript(type, "", root);
    if (!parameter) parameter = CreateByFactory(type, root);
    return parameter ? S_OK : E_FAIL;
}

QarIZebParm_var QarJuxServices::JournalizedParameterCreation(const QarIZebType_var& type, const QarUnicodeString& name,
                                                             const QarUnicodeString& value,
                                                             const QarUnicodeString& comment,
                                                             const QarIParmPublisher_var& root)
{
    const QarIZebType_var basic[] = {QarParmDictionary::StringType, QarParmDictionary::IntegerType,
                                     QarParmDictionary::RealType, QarParmDictionary::BooleanType};
    // The four basic types must match exactly, while a dimension may be of any kind. A list type
    // is turned away here, though QarZebCreateAsScript could make one.
    if (!type || (std::ranges::find(basic, type) == std::end(basic) && !type->IsaKindOf(QarZebContext::DimensionType)))
        return NULL_var;
    const QarUnicodeString cleanName = SuppressBackQuote(name);
    const QarosParameter_var made = QarZebCreateAsScript(type, cleanName, root);
    if (!made) return NULL_var;
    // The temporary any lives until the end of the full expression, so its bstrVal stays valid
    // during the call.
    if (GetLiteralsRootInUIContext(NULL_var, NULL_var) == root) QarRethrow(made->Rename(any(cleanName)->bstrVal));
    QarRethrow(made->Valuate(any(value)->bstrVal));
    if (comment.GetLengthInChar()) QarRethrow(made->put_Comment(any(comment)->bstrVal));
    return made;
}

QarIZebRelationExp_var QarJuxServices::JournalizedFormulaCreation(const QarIZebParm_var& output,
                                                                  const QarUnicodeString& name,
                                                                  const QarUnicodeString& comment,
                                                                  const QarUnicodeString& body,
                                                                  const QarIParmPublisher_var&)
{
    // A null output must be caught before its literals root is looked up.
    const QarosRelations_var relations =
        output ? GetRelationsCollection(GetLocalLiteralsRoot(output, NULL_var), 1) : QarosRelations_var();
    if (!relations) return NULL_var;
    const QarosParameter_var computed = output;
    QarosFormula* made = nullptr;
    QarRethrow(relations->CreateFormula(any(name)->bstrVal, any(comment)->bstrVal, computed, any(body)->bstrVal, made));
    if (!made) return NULL_var;
    const QarIZebRelationExp_var formula = QarTake(made);
    QAR_ASSERT(formula);
    return formula;
}
