#pragma once

#include "QarISpecObject.h"

class QarSpecObject;

// What of an object has changed. Each may have several, as bits of what a text reads.
enum class QarZebNews : unsigned {
    Name = 1,
    Comment = 2,
    Hidden = 4,
    Constant = 8,
    Limits = 16,  // the values that a parameter may take, and its tolerances
    Content = 32, // anything else that texts can read of it
    Text = 64,    // others call it, and it does something else from now on
    // A relation has a parameter of its own for each of these.
    Activity = 128,
    Result = 256,
    Severity = 512,
    Warning = 1024
};

// Relations hear of a feature that they read only when it is deleted. So whoever changes anything else that texts can
// read of it calls this: the relations that have the feature among their inputs follow, but for the one that makes the
// change. So do those that read it as an item of a list. It is also called for a child that comes or goes. Nothing for
// null.
//
// Each piece of news only concerns those whose texts read it: most have nothing to do with a comment, and some do no
// more than call the object.
void QarZebTellReaders(const QarISpecObject_var& feature, QarZebNews news = QarZebNews::Content);
void QarZebTellReaders(const QarSpecObject* feature, QarZebNews news = QarZebNews::Content);
// The same for the object to which a parameter belongs that has a new value.
void QarZebTellReadersOfOwner(const QarSpecObject& parameter);
// Who holds the feature for others to read, as a list does, hears this from it when there are news for them.
constexpr const char* QarZebNewsEvent = "QarZebNews";
// What a new value of the attribute is, by the name that texts know it by.
QarZebNews QarZebNewsOf(const QarUnicodeString& attribute);
// Whether the object has a parameter of its own for the attribute, and so tells of it apart from all else.
bool QarZebTellsApart(const QarSpecObject& object, const QarUnicodeString& attribute);
// The same for changes that they leave to the next update.
void QarZebMarkReaders(const QarISpecObject_var& feature);
void QarZebMarkReaders(const QarSpecObject* feature);

// What the engine hands over when it loads. Until then all is left to the next update.
void QarZebSetReadersHook(void (*follow)(const QarSpecObject& changed, QarZebNews news));
