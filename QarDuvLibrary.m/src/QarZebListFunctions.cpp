/*
 * Holds the bodies of the list methods and functions and registers them, with those from other
 * files, as one table in the package QarPackageMethodList. A body gets the arguments, the result
 * and the context of the call. Bodies that edit obtain their list from ListToEdit and turn an
 * argument into something the list can keep with ItemFor; List and Join fill the list that the
 * result already holds. Failures are raised in the context, and the body then mostly returns
 * without setting its result. Items count from 1, and SetItem at position 0 appends.
 */
#include "QarDuvEvaluationError.h"
#include "QarDuvList.h"
#include "QarIList.h"
#include "QarISpecObject.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebArguments.h"
#include "QarZebBuiltins.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebFvar.h"
#include "QarZebItemElsewhere.h"
#include "QarZebLateUnitCheck.h"
#include "QarZebListComputations.h"
#include "QarZebListDuplicates.h"
#include "QarZebListOperations.h"
#include "QarZebListQueries.h"
#include "QarZebMaySet.h"
#include "QarZebOperatorUnits.h"
#include "QarZebRelation.h"
#include "QarZebSearchFunctions.h"
#include "QarZebSourceText.h"
#include "QarZebValueServices.h"

#include <algorithm>

namespace
{
using Arguments = QarListValQarBaseUnknown_var;

// Errors

QarUnicodeString Text(const QarUnicodeString& text) { return text; }
// With the overload above, Raise takes texts and numbers side by side, as in the message of
// NumberAt that gets a position and a type name.
QarUnicodeString Text(int number) { return QarNumberText(number); }

template <class... Parameters>
void Raise(const QarZebEvalContext* context, const char* key, const Parameters&... parameters)
{
    QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarDuvEvaluationErrorsVelora_CatalogName, key,
                                          {Text(parameters)...}, context);
}

// Whether a variable without value was given, which is an error. The word NULL is a value.
bool LacksValue(Arguments* arguments, const QarZebEvalContext* context, const char* function)
{
    // An argument that is no parameter converts to null and counts as given. Generate, which
    // raises the error, is asked only after an argument without value was found.
    const auto hasNone = [](const QarIZebParm_var& argument) { return argument && !argument->Value(); };
    return std::ranges::any_of(*arguments, hasNone) && QarDuvEvalUnsetError::Generate(arguments, context, function);
}

// Reading

// Null, with an error, where there is none.
QarBaseUnknown_var ItemAt(int position, const QarIList& list, const QarZebEvalContext* context)
{
    QarBaseUnknown_var item;
    // Tells three cases apart: a null item at a valid position, a position outside a list that has
    // items, and an empty list. Position 4 in a list of 3 is the second case, and its message gets
    // 4 and 3.
    if (SUCCEEDED(list.GetItem(position, item))) {
        if (!item) Raise(context, "ListItemNULL", position);
    } else if (const int size = list.GetSize()) {
        Raise(context, "UnableToGetItemIndexOutOfRange", position, size);
    } else {
        Raise(context, "ListEmpty");
    }
    return item;
}

void Size(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    // An argument that holds no list leaves the result as it is, without an error.
    if (const QarIList_var list = QarZebArguments(arguments).Object(1)) result->Valuate(list->GetSize());
}

void GetItem(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const QarIList_var list = QarZebArguments(arguments).Object(1);
    // Has to come before the position is read below, which may be a variable without value.
    if (!list || LacksValue(arguments, context, "GetItem")) return;
    if (const QarBaseUnknown_var item = ItemAt(QarZebArguments(arguments).Integer(2), *list, context))
        QarZebReturnObject(item, result, context);
}

// Whether the text of the call means parameters by their values, when it searches the list for one. Where it edits a
// list of a document, it means them themselves, as in `if Masses.IndexOf(Lid, 1) == 0 { Masses.Append(Lid) }`.
bool SearchesValues(const QarZebEvalContext* context)
{
    const Arguments* operands = QarZebOperandsIn(context);
    // Without the operands of the call nothing can be told about its text, so the parameter is
    // sought just as itself.
    if (!operands) return false;
    const QarZebFvar* list = QarIZebTerm_var((*operands)[1])->Node().AsVariable();
    const QarIZebArg_var argument = list ? list->Argument() : QarIZebArg_var();
    // A list that is no variable, or a variable without argument, is searched by values. One with
    // an argument is so only if the text doesn't edit its items and it isn't passed as InOut.
    return !argument || !(list->HasItemsEdited() || argument->GetMode() == QarIZebArg::InOut);
}

// Also true for an empty list, where the second search in Locate finds nothing either.
bool HasOnlyValues(const QarIList& list)
{
    for (int i = 1; i <= list.GetSize(); ++i) {
        const QarIZebParm_var item = QarZebWithoutReference(QarTake(list.GetItem(i)));
        if (!item || !QarZebIsListValue(item)) return false;
    }
    return true;
}

// A list of values has no parameter as item, but may have its value.
int Locate(const QarIZebParm_var& sought, int start, const QarIList& list, const QarZebEvalContext* context)
{
    // The parameter itself is sought first, so a list that holds it gives that position even if an
    // equal value exists elsewhere.
    const int position = list.GetIndexOfItem(sought, start);
    const bool isStored = !QarZebExprServices::IsVolatile(sought) && !QarZebExprServices::ObjectIn(sought);
    // The test that goes through the whole list stands last, so it runs only when the others have
    // passed.
    if (position || !isStored || !SearchesValues(context) || !HasOnlyValues(list)) return position;
    // The copy is a value of the evaluation and can match by what it contains. With a stored
    // parameter of 5 and a list of the values 3 and 5, the first search gives 0 and this one can
    // give 2.
    const QarIZebParm_var value = QarZebExprServices::CopyOf(sought, QarParmDictionary::GetVolatileFactory());
    return list.GetIndexOfItem(value, start);
}

void IndexOf(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    if (LacksValue(arguments, context, "IndexOf")) return;
    const QarZebArguments given(arguments);
    const QarIList_var list = given.Object(1);
    const QarIZebParm_var sought = given.Parameter(2);
    // The number has to have its unit before the search compares it with the items, and before
    // Locate copies it.
    QarZebFindUnit(sought, context);
    // Without a list the result is 0, the same as for an item that isn't found.
    result->Valuate(list ? Locate(sought, given.Integer(3), *list, context) : 0);
}

void Copy(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    result->Valuate(QarZebArguments(arguments).Value(1));
}

// Null, with an error, when the item is no number.
QarIZebParm_var NumberAt(int position, const QarBaseUnknown_var& item, const QarZebEvalContext* context)
{
    const QarIZebParm_var parameter = item;
    // An object that is no parameter isn't unset; it falls through to the message that it is no
    // number.
    const bool isUnset = parameter && !parameter->IsSet();
    if (!isUnset && parameter && QarZebExprServices::ValueType(parameter)->IsaReal()) return parameter;
    if (isUnset)
        Raise(context, "SumItemIsUnset", position);
    else
        Raise(context, "SumItemIsNoNumber", position, QarZebValueServices::MainType(item)->Name());
    return NULL_var;
}

// Adds up the values while it collects the numbers, then checks their units together and sets the
// result last. A result is therefore set only when the units fit.
void Sum(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const QarIList_var list = QarZebArguments(arguments).Object(1);
    if (!list) return;
    const int size = list->GetSize();
    if (!size) return Raise(context, "ListEmpty");

    // Kept beside the sum because the common unit is sought over all of them at once.
    Arguments numbers;
    double sum = 0;
    for (int i = 1; i <= size; ++i) {
        const QarBaseUnknown_var item = ItemAt(i, *list, context);
        // A null item has been told by ItemAt and is left out: 2, null and 3 add up to 5. An item
        // that is unset or no number ends the call instead, without a result.
        if (!item) continue;
        const QarIZebParm_var number = NumberAt(i, item, context);
        if (!number) return;
        numbers.Append(number);
        sum += number->Value()->AsReal();
    }
    // Reached without numbers only if all items were null, since an empty list has returned above.
    if (!numbers.Size()) Raise(context, "SumIsNull");
    QarIZebMKSUnit_var unit;
    // Fills `unit` by reference, so that variable may be read only after the check below.
    const auto fits = [&] { return QarZebFindCommonUnit(numbers, numbers.Size(), "+", unit, context); };
    if (!QarZebLateUnitCheck(fits, context)) return;
    // The result takes the common unit together with the sum, so that it is a quantity like the
    // items.
    QarIZebMKS_var(result)->SetMKS(unit);
    result->Valuate(sum);
}

// Editing

// Null, with an error, when something else computes the list, and without one when there is nothing to do.
QarIList_var ListToEdit(Arguments* arguments, const QarZebEvalContext* context)
{
    // The methods that edit start here, before they change anything. When this gives null they
    // just return, since an error, if there is one, has been raised already.
    const QarIList_var list = QarZebArguments(arguments).Object(1);
    return QarZebMaySet(list, context) && !QarZebRelation::LeavesAlone(list) ? list : QarIList_var();
}

// What a list keeps for an argument: objects and stored parameters themselves, but a copy of what the evaluation may
// change. The caller has found the unit of a number.
QarBaseUnknown_var ItemFor(const QarIZebParm_var& argument)
{
    const QarBaseUnknown_var object = QarZebExprServices::ObjectIn(argument);
    // A list that is no QarISpecObject belongs to the evaluation and is handled like a value: it
    // is copied when its argument is volatile. Any other object is kept itself.
    const bool isVolatileList = QarIList_var(object) && !QarISpecObject_var(object);
    if (object && !isVolatileList) return object;
    // The list then holds the stored parameter and not its present value, so later changes to it
    // show in the list.
    if (!QarZebExprServices::IsVolatile(argument)) return argument;
    return QarZebExprServices::CopyOf(argument, QarParmDictionary::GetVolatileFactory());
}

// What the list keeps for the second argument. Null, with an error, when that has no value or is the list itself.
QarBaseUnknown_var ItemFor(const QarIList_var& list, Arguments* arguments, const QarZebEvalContext* context,
                           const char* function)
{
    if (LacksValue(arguments, context, function)) return NULL_var;
    const QarZebArguments given(arguments);
    // A list can't become its own item: appending L to L ends in the error below, and L stays as
    // it was.
    if (!(given.Object(2) == list)) {
        // The unit must be found before the next line, which may copy the number.
        QarZebFindUnit(given.Parameter(2), context);
        return ItemFor(given.Parameter(2));
    }
    QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName,
                                          "SelfAddedListError", {}, context);
    return NULL_var;
}

// By the message, unless no list can hold the item.
template <class... Parameters>
void RaiseRefused(const QarBaseUnknown_var& item, const QarZebEvalContext* context, const char* message,
                  const Parameters&... parameters)
{
    // An empty reason means that the item as such could be held, so the message of the calling
    // method applies.
    const QarUnicodeString reason = QarZebWhyNoListHolds(item);
    if (!reason.GetLengthInChar()) return Raise(context, message, parameters...);
    QarDuvEvaluationError::RaiseInContext(reason, context);
}

// The same for SetItem, which also refuses what lies in another document.
template <class... Parameters>
void RaiseNotSet(const QarIList_var& list, const QarBaseUnknown_var& item, const QarZebEvalContext* context,
                 const char* message, const Parameters&... parameters)
{
    // Being out of reach is tested first, since it depends on this list and this item together.
    // RaiseRefused looks at the item alone.
    if (!QarDuvList::IsOutOfReach(list, item)) return RaiseRefused(item, context, message, parameters...);
    QarDuvEvaluationError::RaiseInContext(QarZebWhyItemIsRefused(item, context), context);
}

void Append(Arguments* arguments, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    const QarIList_var list = ListToEdit(arguments, context);
    const QarBaseUnknown_var item = list ? ItemFor(list, arguments, context, "Append") : QarBaseUnknown_var();
    // Position 0 makes SetItem add the item behind the last one. The item is null when ItemFor has
    // raised an error, and then nothing is appended.
    if (item && FAILED(list->SetItem(0, item))) RaiseNotSet(list, item, context, "UnableToAppendItemToList");
}

// A method that puts an item at a position.
struct Placing {
    // Named in the error about an argument without value.
    const char* method;
    // The lowest position that the method accepts; 0 is there for AddItem, where SetItem takes it
    // as the end.
    int firstPosition;
    HRESULT (QarIList::*place)(int position, QarBaseUnknown* item);
    // The first message gets the position and the size, the second just the position.
    const char *badPosition, *refused;

    void Run(Arguments* arguments, const QarZebEvalContext* context) const;
};

// Checks in a fixed order: the list may be edited, the item has a value and isn't the list, the
// position is in range. The list is touched only after all of these.
void Placing::Run(Arguments* arguments, const QarZebEvalContext* context) const
{
    const QarIList_var list = ListToEdit(arguments, context);
    const QarBaseUnknown_var item = list ? ItemFor(list, arguments, context, method) : QarBaseUnknown_var();
    if (!item) return;
    const int position = QarZebArguments(arguments).Integer(3), size = list->GetSize();
    // The position just behind the last item is allowed: a list of 3 takes 4 but not 5, and 0 only
    // where firstPosition is 0.
    if (position < firstPosition || position > size + 1) return Raise(context, badPosition, position, size);
    if (SUCCEEDED(((*list).*place)(position, item))) return;
    // True for AddItem as well as SetItem, as both place through QarIList::SetItem. InsertItem
    // goes on to the plain message.
    if (place == &QarIList::SetItem) return RaiseNotSet(list, item, context, refused, position);
    RaiseRefused(item, context, refused, position);
}

// AddItem and SetItem call the same method of the list and differ in the first position and the
// messages.
constexpr Placing adding{"AddItem", 0, &QarIList::SetItem, "UnableToAddItemToListBecauseOfIndex",
                         "UnableToAddItemToList"},
    inserting{"InsertItem", 1, &QarIList::InsertItem, "UnableToInsertItemToListBecauseOfIndex",
              "UnableToInsertItemToList"},
    setting{"SetItem", 1, &QarIList::SetItem, "UnableToSetItemToListBecauseOfIndex", "UnableToSetItemToList"};

// Makes a function of the signature that the table needs out of a Placing, as in &Place<adding>.
// The template takes a reference, so the Placing must be an object with static storage.
template <const Placing& placing>
void Place(Arguments* arguments, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    placing.Run(arguments, context);
}

void RemoveItem(Arguments* arguments, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    const QarIList_var list = ListToEdit(arguments, context);
    if (!list || LacksValue(arguments, context, "RemoveItem")) return;
    const int position = QarZebArguments(arguments).Integer(2), size = list->GetSize();
    // Told on its own, since the range check below would refuse any position with a size of 0.
    if (!size) return Raise(context, "ListEmpty");
    if (position < 1 || position > size)
        return Raise(context, "UnableToRemoveItemFromListBecauseOfIndex", position, size);
    if (FAILED(list->RemoveItem(position))) Raise(context, "UnableToRemoveItem", position);
}

void RemoveAll(Arguments* arguments, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    const QarIList_var list = ListToEdit(arguments, context);
    if (list && FAILED(list->RemoveAll())) Raise(context, "UnableToRemoveAllItems");
}

void RemoveDuplicates(Arguments* arguments, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    if (const QarIList_var list = ListToEdit(arguments, context)) QarZebRemoveDuplicates(*list);
}

void ReorderItem(Arguments* arguments, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    const QarZebArguments given(arguments);
    const QarIList_var list = ListToEdit(arguments, context);
    if (!list || LacksValue(arguments, context, "ReorderItem")) return;
    const int from = given.Integer(2), to = given.Integer(3);
    // The positions aren't checked here. Whatever the list refuses is told with both of them.
    if (FAILED(list->Reorder(from, to))) Raise(context, "UnableToReorder", from, to);
}

// New lists

// Null, with an error, when the result is no list.
QarIList_var ListToFill(const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    // The list isn't created here: it has to be in the result when the body is called.
    const QarIList_var list = QarZebExprServices::ObjectIn(result);
    if (!list) Raise(context, "UnableToCreateList");
    return list;
}

void List(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const QarIList_var list = ListToFill(result, context);
    if (!list || LacksValue(arguments, context, "List")) return;
    if (!arguments->Size()) return Raise(context, "NoItemToAddToNewList");
    // Drops what the result may still hold, so that the new items don't land behind it. The
    // arguments are checked first, so a refused call leaves the list as it was.
    list->RemoveAll();
    // Finds the units for all arguments at once, as ItemFor expects them before it copies a
    // number.
    QarZebFindUnits(context);
    for (int i = 1; i <= arguments->Size(); ++i) {
        const QarBaseUnknown_var item = ItemFor((*arguments)[i]);
        // A refused item ends the call, and the items before it stay in the list.
        if (FAILED(list->SetItem(0, item))) return Raise(context, "UnableToAddItemToNewList", i);
    }
}

void Join(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const QarZebArguments given(arguments);
    const QarIList_var list = ListToFill(result, context), first = given.Object(1), second = given.Object(2);
    // An operand that is no list ends the call without an error, and the result isn't cleared.
    if (!list || !first || !second) return;
    // Both are read before the list is filled, which may be one of them.
    const Arguments joined[] = {given.Items(1), given.Items(2)};
    // If the result is the first operand with the items 1 and 2, and the second has 3, the copies
    // still give 1, 2, 3. Read after this line, 1 and 2 would be gone.
    list->RemoveAll();
    for (const Arguments& items : joined)
        for (int i = 1; i <= items.Size(); ++i)
            if (FAILED(list->SetItem(0, items[i]))) return Raise(context, "UnableToAddItemToNewList", i);
}
} // namespace

// Describes each function by its name, mode, arguments, type of result and body, and where needed
// by a quality and traits. The bodies read their arguments by number, so the order within a row
// must agree with the body.
void QarZebAddListFunctions()
{
    constexpr auto Function = QarIZebSignature::FunctionMode, Method = QarIZebSignature::MethodMode,
                   Operator = QarIZebSignature::OperatorMode;
    constexpr auto Object = ObjectQuality, MakesList = MakesListQuality;
    // The three traits for filling include ChangesObject. fillsAt0 and fillsAt1 go with the first
    // positions 0 and 1 of `adding` and `inserting`, so change them together.
    constexpr int changes = QarZebTrait::ChangesObject, fills = changes | QarZebTrait::FillsList,
                  fillsAt0 = changes | QarZebTrait::FillsListAt0, fillsAt1 = changes | QarZebTrait::FillsListAt1,
                  repeats = QarZebTrait::RepeatsLast, runsText = QarZebTrait::RunsText;
    const QarIZebType_var &integer = QarParmDictionary::IntegerType, &real = QarParmDictionary::RealType,
                          &text = QarParmDictionary::StringType, &list = QarParmDictionary::ListType,
                          &nothing = QarParmDictionary::VoidType, &object = QarZebContext::ObjectType,
                          &any = QarZebContext::UndefinedType;
    // `self` is argument 1 of a method, so what the user writes in the parentheses starts at 2.
    // `total` is the one argument that is passed out, and QarZebCompute expects it as number 5.
    const QarZebBuiltinArgument self{"List", list}, item{"Object", object}, index{"Index", integer},
        current{"Current", integer}, target{"Target", integer}, element{"Element", object},
        start{"StartIndex", integer}, operation{"Operation", text}, order{"Operator", text}, type{"Type", text},
        typeOutput{"TypeOutput", text}, condition{"Condition", text}, expression{"Expression", text},
        total{"Result", any, QarIZebArg::Out};

    // In AddItem, for instance, the index stands third, which is where Placing::Run reads the
    // position. Rows that end after the body leave quality and traits at their defaults.
    QarZebAddBuiltins(
        "QarPackageMethodList",
        {
            {"+", Operator, {{"List1", list}, {"List2", list}}, list, &Join},
            {"Size", Method, {self}, integer, &Size},
            {"AddItem", Method, {self, item, index}, nothing, &Place<adding>, Object, fillsAt0},
            {"InsertItem", Method, {self, item, index}, nothing, &Place<inserting>, Object, fillsAt1},
            {"Append", Method, {self, item}, nothing, &Append, Object, fills},
            {"SetItem", Method, {self, item, index}, nothing, &Place<setting>, Object, changes},
            {"RemoveItem", Method, {self, index}, nothing, &RemoveItem, Object, changes},
            {"RemoveAll", Method, {self}, nothing, &RemoveAll, Object, fills},
            {"RemoveDuplicates", Method, {self}, nothing, &RemoveDuplicates, Object, changes},
            {"GetItem", Method, {self, index}, any, &GetItem},
            {"ReorderItem", Method, {self, current, target}, any, &ReorderItem, Object, changes},
            {"Copy", Function, {self}, list, &Copy, MakesList},
            {"List", Function, {{"Next", object}}, list, &List, MakesList, repeats},
            {"Sum", Method, {self}, real, &Sum},
            {"IndexOf", Method, {self, element, start}, integer, &IndexOf},
            {"Compute", Method, {self, operation, type, expression, total}, nothing, &QarZebCompute, Object, runsText},
            {"Apply", Method, {self, type, expression}, nothing, &QarZebApply, Object, runsText},
            {"Filter", Method, {self, type, condition}, list, &QarZebFilter, Object, runsText},
            {"Extract", Method, {self, type, typeOutput, expression}, list, &QarZebExtract, Object, runsText},
            {"Sort", Method, {self, order, type, typeOutput, expression}, list, &QarZebSort, Object, runsText},
        });
}
