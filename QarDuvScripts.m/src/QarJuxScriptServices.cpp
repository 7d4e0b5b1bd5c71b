/*
 * Carries values between relations and scripts. Texts and objects become an array of VARIANT for a
 * script, parameters become single arguments, and lists of names are taken apart. The last
 * function serves calls from texts, with the callee as the first argument. Arrays from
 * BuildVariantArgumentsList belong to the caller, who gives them back to CleanVariants with the
 * same count.
 */
#include "QarJuxScriptServices.h"

#include "QarAscii.h"
#include "QarAssertion.h"
#include "QarBlanks.h"
#include "QarIBaseAccess.h"
#include "QarIZebFunction.h"
#include "QarIZebRelationExp.h"
#include "QarIZebType.h"
#include "QarParmDictionary.h"
#include "QarScriptValues.h"
#include "QarStatusOf.h"
#include "QarZebArguments.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebParmFunctions.h"
#include "QarZebRunningText.h"
#include "QarZebValueServices.h"
#include "QarosParameter.h"

#include <algorithm>

// Values

static any ReadValue(QarUnicodeString text)
{
    const QarIZebType_var type = QarZebValueServices::TypeOfValue(text);
    const bool isInteger = type == QarParmDictionary::IntegerType;
    double number = 0;
    // If the number can't be read, the text goes on below and is passed as a text.
    if ((isInteger || type == QarParmDictionary::RealType) && QarZebContext::AtoR(text, number))
        return isInteger ? QarScriptNumber(number) : any(number);

    text.ReplaceAll("\"", "");
    // The small letters serve only the comparison; a text that is no truth value keeps its
    // spelling.
    QarUnicodeString word = text;
    word.ToLower();
    if (word == "true" || word == "false") return word == "true";
    return text;
}

VARIANT* BuildVariantArgumentsList(int count, const QarListValQarBaseUnknown_var& objects,
                                   const QarListValQarUnicodeString& texts)
{
    if (count < 1) return nullptr;
    auto* values = new VARIANT[count];
    for (int i = 1; i <= count; ++i) {
        // An empty text means that the object at the same position is passed. With the texts "5"
        // and "", the first value comes from the text and the second from objects[2]. The lists
        // count from 1, the array from 0.
        const bool isObject = !texts[i].GetLengthInChar();
        // Detach leaves the content to the array, so that VariantClear in CleanVariants is what
        // releases it.
        values[i - 1] = (isObject ? any(QarTake(GetBaseDispatch(objects[i]))) : ReadValue(texts[i])).Detach();
    }
    return values;
}

void CleanVariants(VARIANT* values, int count)
{
    for (int i = 0; i < count; ++i) VariantClear(&values[i]);
    delete[] values;
}

void FillArguments(const QarIJuxVBScript_var& script, int count, QarListValQarUnicodeString* texts,
                   QarListValQarBaseUnknown_var* objects)
{
    if (count < 1) return;
    VARIANT* values = BuildVariantArgumentsList(count, *objects, *texts);
    script->SetParameters(values, count);
    CleanVariants(values, count);
}

// Blanks are removed first, so "a, b" gives a and b. An empty name before a comma gives 0, as in
// "a,,b", where a is already in the list. A comma at the end is accepted: "a," gives 1 and just a,
// and an empty text gives 1 and no names.
int ExtractArguments(const QarUnicodeString& text, QarListValQarUnicodeString& names)
{
    constexpr int everywhere = 4;
    names.RemoveAll();
    const QarUnicodeString list = QarWithUsualSpaces(text).Strip(everywhere, u' ');
    int begin = 0;
    for (int comma = 0; (comma = list.SearchSubString(",", begin)) >= 0; begin = comma + 1) {
        if (comma == begin) return 0;
        names.Append(list.SubString(begin, comma - begin));
    }
    if (begin < list.GetLengthInChar()) names.Append(list.SubString(begin, -1));
    return 1;
}

// The caller takes over the pointer, as BuildVariantArgumentsList does with QarTake.
QarBaseDispatch* GetBaseDispatch(const QarBaseUnknown_var& object) { return QarGive(QarAutomationObjectOf(object)); }

bool QarLetsUserPick(const QarUnicodeString& text)
{
    constexpr std::u16string_view member = u"selectelement";
    // Finds the word in any spelling and anywhere, even as a part of a longer name.
    return !std::ranges::search(text.Units(), member, {}, &QarSmallLetter).empty();
}

// Calls from texts

static bool HoldsObjects(const QarIZebType_var& type)
{
    const bool isNull = type == QarZebContext::UndefinedType; // the constant
    return isNull || type->IsaKindOf(QarZebContext::FeatureType);
}

std::optional<any> QarArgumentForScript(const QarIZebParm_var& parameter)
{
    // A volatile parameter stands for the object in it, any other one is passed as an object
    // itself.
    const QarBaseUnknown_var object =
        QarZeb_IsVolatile(parameter) ? QarZebExprServices::ObjectIn(parameter) : QarBaseUnknown_var(parameter);
    if (!object && !HoldsObjects(parameter->Type())) {
        any value;
        QarRethrow(QarosParameter_var(parameter)->get_Value(*value.Out()));
        return value->vt == VT_R8 ? QarScriptNumber(value->dblVal) : value;
    }
    const QarBaseDispatch_var seen = QarAutomationObjectOf(object);
    // No result means that there is an object that scripts can't use. A missing object isn't a
    // failure: it is passed as an empty one.
    if (object && !seen) return {};
    return seen;
}

void _RunWithArgs_(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    QAR_ASSERT(context);
    const QarIZebFunction_var callee = QarZebArguments(arguments).Object(1);
    // Without a callee, or when the caller isn't a relation, nothing runs and no error is raised.
    if (!callee || !QarIZebRelationExp_var(context->Relation())) return;
    // The callee is removed from a second list, so the caller's arguments stay complete.
    QarListValQarBaseUnknown_var others = *arguments;
    others.RemovePosition(1);
    const QarZebRunningText running(*callee, QarZebRunningText::Call); // a bare program doesn't tell of itself
    callee->Run(&others, NULL_var, context);
}
