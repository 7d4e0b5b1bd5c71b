#pragma once

#include "QarScriptArray.h"
#include "QarScriptCode.h"
#include "QarScriptFunctions.h"
#include "QarScriptOperators.h"

#include <limits>
#include <map>

// What a text becomes: instructions that run without looking anything up.
//
// Each call of a subroutine has places for values: first its arguments, then its other variables, then what blocks and
// calls keep while other statements run, then results on their way. An operand is the number of a place, or ~number of
// a constant; the variables that all subroutines share count from `firstShared` on. A call leaves its result where the
// object of the member was; its arguments lie behind.

enum class QarScriptAction : unsigned char {
    Calculate,        // target = left, operation, right
    CalculateByTypes, // the same, where one of them is declared as a text
    Invert,           // target = left
    Copy,             // target = left; an object stays one
    ValueOf,          // target = left; an object gives its default member; errors say that `right` is to get it

    Append,       // a text in the variable `target` gets `left` behind it; anything else is left to the next two, which
                  // join and assign
    Assign,       // target = left, by the rules of an assignment; errors call the variable by the name `right`
    AssignObject, // target = left, which must be an object or Nothing; errors call it by the name `right`
    Convert,      // the variable `target`, of the name `right`, becomes what it is declared as
    Separate,     // an array in the argument `left` becomes one of its own
    NeedObject,   // target = left, which must be an object; errors call it by the name `right`
    GetMember,    // target = member `left` of the object there, with `right` arguments
    PutMember,    // the same; the last argument is the new value
    GetItem,      // target = item of the object or array `left`, with `right` arguments; errors call it by its `name`
    TryItem,      // the same; if `left` has no items, the next instruction calls a function of that name. One of the
                  // text goes before an object, too
    PutItem,      // the same as GetItem; the last argument is the new value
    KeepItem,     // before GetItem: `target` keeps the array, and the next place the number of the item
    CallSubroutine,
    CallBuiltin, // both: target = function `left` with `right` arguments
    HandBack,    // behind a call: the variable `target`, of the name `right`, takes argument `left` when the call ends;
                 // not when it stands in brackets, with ~argument. The target may also be an item that was kept
    FailMissing, // there is no function of the name `left`; or, with `right`, that is the whole reason
    WarnOfUnit,  // `Valuate` of the object before `left` gets what is there, where `right` may be meant
    WarnOfItem,  // the variable `left`, of the name `right`, sets something; `target` is where a search has ended
    Return,      // with the result in `left`

    Jump,       // to target
    JumpIf,     // to target, if left is true
    JumpUnless, // to target, if left is false

    // A counting loop keeps its first value, limit and step from `left` on.
    BeginCount, // target = the first value; jumps to `right` when there is none
    Count,      // target = the next value; jumps to `right` while there is one
    // A loop through a collection or array keeps it, then its enumerator or position in `left`.
    BeginItems,
    NextItem, // target = the next item; jumps to `right` when there is none

    // Arrays. The first and last position of each dimension lie from `left` on; there are `right` dimensions.
    DeclareArray, // the variable `target` holds one from here on
    Resize,       // it gets these positions
    ResizeKeeping,
    Erase,
    BeginWith, // the positions of the new array `target` begin with `left`

    OnError,    // goes to target with what fails from here on, or does as QarScriptCode::Subroutine::Failure says
    ResumeNext, // goes on behind the statement that has failed
    GetError,   // target = what `left` tells of the last error
    PutError,   // its number = left
};

struct QarScriptInstruction {
    QarScriptAction action;
    QarScriptOperator operation;
    QarScriptType leftType, rightType; // as what an operand is declared; the first one also of the target
    int line;                          // of the statement
    int target, left, right;
    int name;

    int Argument() const { return std::max(left, ~left); } // of HandBack, in brackets or not
};

struct QarScriptCode::Subroutine {
    // Where others have to go on. A failed statement is left out with all that it begins.
    enum Failure { EndsScript = -1, IsLeftOut = -2 };

    struct Argument {
        enum Passing { Plain, ByVal, ByRef };

        QarUnicodeString name;
        Passing passing;       // as declared
        bool isHandedBack;     // not by value, and set here or by a call that it is handed to
        bool isObject = false; // declared "As Object"

        bool IsCopy() const { return passing == ByVal && !isObject; }
    };
    // A name that is read, while nothing here sets or declares it: most often another one is meant.
    struct Unset {
        QarUnicodeString name, meant; // the other one, if it is known
        int line;
        const char* reason = "NothingSets";

        bool IsMisspelt() const { return meant.GetLengthInChar() > 0; }
        const char* Key() const { return IsMisspelt() ? "OtherName" : reason; }
    };
    struct Statement {
        int first, end; // of its instructions
    };

    QarUnicodeString name;
    int line = 0;
    int arguments = 0;
    std::vector<Argument> declared; // the arguments
    QarScriptType type{};           // of the result
    bool givesResult = false;       // a function that sets it somewhere

    std::map<QarUnicodeString, int> variables;  // places by names in small letters, arguments too
    std::map<int, QarScriptType> types;         // of variables, by their places
    std::map<int, Unset> unset;                 // by places
    std::map<int, QarUnicodeString> undeclared; // variables that are set, by places
    std::vector<QarUnicodeString> declarations; // that these miss, as short as messages can show
    int firstResult = 0, places = 0;

    std::vector<QarScriptInstruction> instructions;
    std::vector<Statement> statements; // each behind those inside it

    bool IsArgument(int place) const { return place >= 0 && place < arguments; }
};

struct QarScriptCode::Text {
    static constexpr int firstShared = std::numeric_limits<int>::min();

    struct Shared {
        QarUnicodeString name; // in small letters
        QarScriptType type;
    };

    bool isExplicit = false;    // with "Option Explicit"
    Subroutine outside;         // what stands outside of all others, and runs before them
    std::vector<Shared> shared; // variables of all subroutines
    std::vector<Subroutine> subroutines;
    std::map<QarUnicodeString, int> numbers; // of subroutines, by their names in small letters
    std::vector<any> constants;
    std::vector<const QarScriptBuiltin*> builtins;
    std::vector<QarUnicodeString> names; // of members, and of what errors speak of

    // The constants count from -1 on downwards, and are never so many.
    static constexpr bool IsShared(int operand) { return operand < firstShared / 2; }
};
