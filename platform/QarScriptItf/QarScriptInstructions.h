#pragma once

#include "QarScriptCode.h"
#include "QarScriptFunctions.h"
#include "QarScriptOperators.h"

#include <map>

// What a text becomes: instructions that run without looking anything up.
//
// Each call of a subroutine has places for values: first its arguments, then its other variables, then results on their
// way. An operand is the number of a place, or ~number of a constant. A call leaves its result where the object of the
// member was; its arguments lie behind.

enum class QarScriptAction : unsigned char {
    Calculate, // target = left, operation, right
    Invert,    // target = left
    Copy,      // target = left; an object stays one
    TakeText,  // target = left; a text is moved, since the variable gets another value
    ValueOf,   // target = left; an object gives its default member; errors say that `right` is to get it

    Assign,       // target = left, by the rules of an assignment; errors call the variable by the name `right`
    AssignObject, // target = left, which must be an object or Nothing; errors call it by the name `right`
    NeedObject,   // target = left, which must be an object; errors call it by the name `right`
    NeedElements, // the same for what could also be meant as a function
    GetMember,    // target = member `left` of the object there, with `right` arguments
    PutMember,    // the same; the last argument is the new value
    CallSubroutine,
    CallBuiltin, // both: target = function `left` with `right` arguments
    HandBack,    // behind a call: the variable `target`, of the name `right`, takes argument `left` when the call ends;
                 // not when it stands in brackets, with ~argument
    FailMissing, // there is no function of the name `left`
    WarnOfUnit,  // `Valuate` of the object before `left` gets what is there, where `right` may be meant
    Return,      // with the result in `left`

    Jump,       // to target
    JumpIf,     // to target, if left is true
    JumpUnless, // to target, if left is false

    // A counting loop keeps its first value, limit and step from `left` on.
    BeginCount, // target = the first value; jumps to `right` when there is none
    Count,      // target = the next value; jumps to `right` while there is one
    // A loop through a collection keeps it, then its enumerator in `left`.
    BeginItems,
    NextItem, // target = the next item; jumps to `right` when there is none
};

struct QarScriptInstruction {
    QarScriptAction action;
    QarScriptOperator operation;
    int line; // of the statement
    int target, left, right;
};

struct QarScriptCode::Subroutine {
    struct Argument {
        enum Passing { Plain, ByVal, ByRef };

        QarUnicodeString name;
        Passing passing;       // as declared
        bool isObject = false; // declared "As Object"
        bool isSet = false;    // here, or by a call that it is handed to

        bool IsCopy() const { return passing == ByVal && !isObject; }
        bool IsHandedBack() const { return passing != ByVal && isSet; }
    };
    // A name that is read, while nothing here sets or declares it: most often another one is meant.
    struct Unset {
        QarUnicodeString name, meant; // the other one, if it is known
        int line;
    };

    QarUnicodeString name;
    int line = 0;
    int arguments = 0;
    std::vector<Argument> declared;            // the arguments
    bool givesResult = false;                  // a function that sets it somewhere
    std::map<QarUnicodeString, int> variables; // places by names in small letters, arguments too
    std::map<int, Unset> unset;                // by places
    int places = 0;
    std::vector<QarScriptInstruction> instructions;

    // Behind a call of this one: whether a variable of the caller takes something else. Calls may give too many
    // arguments.
    bool HandsBack(const QarScriptInstruction& now) const
    {
        return now.action == QarScriptAction::HandBack && now.left >= 0 && now.left < arguments &&
               declared[now.left].IsHandedBack();
    }
};

struct QarScriptCode::Text {
    bool isExplicit = false; // with "Option Explicit"
    std::vector<Subroutine> subroutines;
    std::map<QarUnicodeString, int> numbers; // of subroutines, by their names in small letters
    std::vector<any> constants;
    std::vector<const QarScriptBuiltin*> builtins;
    std::vector<QarUnicodeString> names; // of members, and of what errors speak of
};
