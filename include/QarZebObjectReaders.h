#pragma once

#include "QarIZebParm.h"
#include "QarSpecObject.h"

#include <vector>

class QarDocument;
class QarZebRelation;

// Relations that call a law, an action or a script, or read more of an object than a value. They have their turn like
// those whose inputs have changed (QarZebWaitingRelations). Who calls a text reads what that reads.
class QarZebObjectReaders
{
  public:
    // The input of the relation has changed, and so what it gives to its callers.
    static void AddCallers(const QarSpecObject& called, const QarIZebParm_var& input);
    // The object has changed. `isForCallers`: it does something else when it is called, which callers follow with the
    // present change. Else only what it tells of itself has changed. A command may change much of that, so its readers
    // follow once, when the step ends, or at once while relations have their turns.
    static void Follow(const QarSpecObject& changed, bool isForCallers);
    // Called with the document when its step is taken back.
    static void EndStep(const QarDocument* dropped);

  private:
    template <class Test, class Visitor>
    static void ForEach(const QarSpecObject& changed, Test isConcerned, Visitor visit);
    static void Forget(const QarDocument& dropped);
    static std::vector<QarVar<QarZebRelation>>& Waiting(); // for the end of the step
};
