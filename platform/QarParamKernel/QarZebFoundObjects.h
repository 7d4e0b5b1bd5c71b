#pragma once

#include "QarBaseUnknown.h"

class QarSpecObject;

// Texts also read objects that they don't name, but find: Relations.Query("OrvelCheck", "x.Result == false"). Formulas
// and checks keep which these are, and are outdated by their changes until the next update. Rules don't follow them,
// since each run may append to a list.
class QarZebFoundObjects
{
  public:
    // A text reads the object, if one runs now. So do those that have called it.
    static void NoteRead(const QarBaseUnknown_var& object);
    // The same for a search among all that lies below the object.
    static void NoteSearch(const QarBaseUnknown_var& start);
    // The object has changed, or what lies directly below it.
    static void MarkFinders(const QarSpecObject& changed);

    // Whether the relation has found any.
    static bool HasAny(const QarSpecObject& relation);
    // Brings them up to date, before the relation reads them in an update.
    static void Update(const QarSpecObject& relation);
    // For a relation that gets another text.
    static void Forget(QarSpecObject& relation);
};
