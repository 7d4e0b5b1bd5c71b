#pragma once

#include "QarIInstance.h"
#include "QarIList.h"
#include "QarIType.h"
#include "QarIZebParm.h"
#include "QarIZebRelation.h"
#include "QarIZebType.h"
#include "QarZebEvalContext.h"
#include "QarZebInst.h"

// What the expressions of the language and their neighbours share: tests of types, assignments, attributes, bounds,
// resources and lists.
class QarZebExprServices
{
  public:
    // The types of handles on objects and on parameters. Null until the built-in library has made them.
    static QarIType_var PointerType, ValuePointerType;
    // Version of the language in which the texts are written that are parsed now.
    static int LanguageVersion;

    // Loops. Each running one counts its passes, the outermost first.

    static void IncreaseLoopLevel();
    static void DecreaseLoopLevel();
    static void SetCurrentLoopIteration(int iteration);
    // "2-1-" in the first pass inside a second one; empty outside loops.
    static QarUnicodeString ComputeLoopIdentifier();

    // Types

    // Whether both names, which differ, name one type.
    static unsigned char AreCompatibleTypes(const QarUnicodeString& a, const QarUnicodeString& b);
    // Whether a variable of type a takes values of type b.
    static QarZeb::Boolean CanBeValuatedBy(const QarIZebType_var& a, const QarIZebType_var& b);
    // Whether a value of type a may stand where b is declared.
    static QarZeb::Boolean FulfillArgumentType(const QarIZebType_var& a, const QarIZebType_var& b);
    // Whether a variable of that type can be passed for an argument that gives a value back: the text of the function
    // uses the variable itself. True for objects, of which only the run can tell.
    static bool FitsResult(const QarIZebType_var& variable, const QarIZebType_var& argument);
    // Whether the type is that kind or derived from it. False when one of them is missing.
    static bool IsKind(const QarIZebType_var& type, const QarIZebType_var& kind);
    // Whether values of the type are handles on objects or parameters.
    static bool IsPointer(const QarIZebType_var& type);
    // Whether the value is a number or a text. Most are, and no object needs to be looked for.
    static bool HoldsPlainValue(const QarIZebParm& parameter)
    {
        const QarZebInst* value = parameter.PlainValue();
        return value && !value->IsObject();
    }
    // What the parameter holds, if that is an object.
    static QarBaseUnknown_var ObjectIn(const QarIZebParm_var& parameter);
    // The object itself, or a volatile parameter that holds it.
    static QarIZebParm_var AsParameter(const QarBaseUnknown_var& object);
    // Whether the parameter, or the object that it holds, is of the type.
    static int IsaKindOf(const QarIZebParm_var& parameter, const QarIZebType_var& type);
    static int IsaKindOfObject(const QarBaseUnknown_var& object, const QarIZebType_var& type);
    // Whether the parameter is a value of an evaluation, not one of a document.
    static QarZeb::Boolean IsVolatile(const QarIZebParm_var& parameter);
    // Type of the parameter; of its value where it takes any.
    static QarIZebType_var ValueType(const QarIZebParm_var& parameter);
    // Type that the parameter declares, if it is a variable one, else its own.
    static QarIZebType_var DeclaredType(const QarIZebParm_var& parameter);
    // Type that texts know an attribute by; its parameter may have another one. Null when the object declares none.
    static QarIZebType_var DeclaredAttributeType(const QarBaseUnknown_var& object, const QarUnicodeString& name);
    // The name by which a text at the publisher reaches the parameter: its relative name, between back quotes where it
    // needs them. "????" for null.
    static QarUnicodeString NameInText(const QarIZebParm_var& parameter, const QarIParmPublisher_var& publisher);
    // The same, but a reference if a reader would find another parameter of the document by that name.
    static QarUnicodeString NameForReader(const QarIZebParm_var& parameter, const QarIParmPublisher_var& publisher);
    // For other libraries. A declaration names no function.
    static QarUnicodeString GetFunctionIdentFromDecl(const QarUnicodeString&) { return {}; }

    // A copy of the value, made by that factory. It keeps the unit: what is computed with lengths is typed as a number,
    // but its copy is a length. Null when the factory makes no parameter for such a value.
    static QarIZebParm_var CopyOf(const QarIZebParm_var& parameter, const QarIZebParmFactory_var& factory);

    // Assignments. An unset source unsets the target. E_FAIL without target.

    static HRESULT Valuation(const QarIZebParm_var& target, const QarIZebParm_var& source,
                             const QarZebEvalContext* context);
    // Assigns a computed number as a value of that kind: a truth value, an integer or a real.
    static void Valuate(QarIZebParm& target, QarZebInst::Kind kind, double number);
    // Turns the value into the target's type where it can. Where it can't, it unsets the target, which is an error of
    // the context.
    static HRESULT ValuationSet(const QarIZebParm_var& target, const QarIZebParm_var& source,
                                const QarZebEvalContext* context);

    // Writes an attribute of the object, which is made when it is missing and `create` allows it. Gives the attribute's
    // parameter. `unchanged` tells that it had this value before. Without type, that of the value counts.
    static QarIZebParm_var SetAttributeValue(const QarBaseUnknown_var& object, const QarUnicodeString& name,
                                             const QarIZebParm_var& value, const QarZeb::Boolean& create,
                                             const QarZebEvalContext* context, QarZeb::Boolean& unchanged,
                                             const QarIZebType_var& type);

    // Declare an event of the language. 0x80070057 for a type that doesn't exist, a missing name, or lists of different
    // sizes.
    static HRESULT CreateEventW(const QarUnicodeString& name, const QarListValQarUnicodeString& argumentNames,
                                const QarListValQarUnicodeString& argumentTypeNames);
    // With one more argument, in which listeners answer.
    static HRESULT CreateEventWithReturnValue(const QarUnicodeString& name,
                                              const QarListValQarUnicodeString& argumentNames,
                                              const QarListValQarUnicodeString& argumentTypeNames);

    // Tells the listeners of the instance of the event with that name. An object that is no instance has none.
    static void SendEvent(const QarIInstance_var& instance, const char* name,
                          const QarListValQarBaseUnknown_var& arguments);

    // Bounds, tolerances and authorised values of a parameter, read into the value or set from it. Values are in
    // storage units. The relation is told of a value that had to move, and of bounds that leave none. E_FAIL when the
    // parameter has none, or when an assignment to it wouldn't take what is written.

    static HRESULT ReadOrValuateRange(QarZeb::Boolean inferior, QarZeb::Boolean read, const QarIZebParm_var& parameter,
                                      const QarIZebParm_var& value, const QarIZebRelation_var& relation);
    static HRESULT ReadOrValuateTolerance(QarZeb::Boolean minimum, QarZeb::Boolean read,
                                          const QarIZebParm_var& parameter, const QarIZebParm_var& value,
                                          const QarIZebRelation_var& relation);
    // A list of texts for a text, else of numbers. Items that an assignment wouldn't take are left out, which is a
    // value error; when no other is left, the former ones stay.
    static HRESULT ReadOrValuateAuthorizedValues(QarZeb::Boolean read, const QarIZebParm_var& parameter,
                                                 const QarIZebParm_var& value);

    // The resource "set|name" of the application, or null with a message that names the function asking.
    static QarBaseUnknown_var GetResource(const QarUnicodeString& reference, const QarUnicodeString& functionName,
                                          QarUnicodeString& message, const QarBaseUnknown_var& contextObject);

    // Append to a list of the language, and take out of it what has the right type. Reals outside are in the own unit
    // of their type (mm, deg). Texts and reals go into volatile lists only.

    static HRESULT FillQarIListWith(QarIList_var& list, const QarListValQarISpecObject_var& features);
    static HRESULT FillQarIListWith(QarIList_var& list, const QarListValQarUnicodeString& texts);
    static HRESULT FillQarIListWith(QarIList_var& list, const QarRawColldouble& reals, const QarIZebType_var& type);
    static HRESULT FillListWithQarIList(QarListValQarUnicodeString& texts, const QarIList_var& list);
    static HRESULT FillListWithQarIList(QarRawColldouble& reals, const QarIList_var& list, const QarIZebType_var& type);

  private:
    static QarRawCollint _LoopLevels;
};

// Not 0: "set" turns pointers into what they point at, and back.
extern int QarJuxVersion16;
