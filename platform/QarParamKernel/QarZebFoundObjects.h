#pragma once

#include "QarBaseUnknown.h"
#include "QarUnicodeString.h"

class QarSpecObject;

// Texts also read objects that they don't name, but find: Relations.Query("OrvelCheck", "x.Result == false"). Formulas
// and checks keep which these are, and are outdated by their changes until the next update. Rules don't follow them,
// since each run may append to a list.
class QarZebFoundObjects
{
  public:
    // A text reads the object, if one runs now. So do those that have called it.
    static void NoteRead(const QarBaseUnknown_var& object);
    // The same for a search for objects of that type, or of any, below this one.
    static void NoteSearch(const QarBaseUnknown_var& start, const QarUnicodeString& type);
    // The object has changed, is new or is being deleted. Nothing for null.
    static void MarkFinders(const QarSpecObject* changed)
    {
        if (isAnyKnown_ && changed) [[unlikely]]
            MarkAllFinders(*changed);
    }

    // Whether the relation has found any. Called for each relation of an opened document.
    static bool HasAny(const QarSpecObject& relation);
    // Brings them up to date, before the relation reads them in an update.
    static void Update(const QarSpecObject& relation);
    // For a relation that gets another text.
    static void Forget(QarSpecObject& relation);

  private:
    static void MarkAllFinders(const QarSpecObject& changed);

    static inline bool isAnyKnown_ = false; // in any document
};
