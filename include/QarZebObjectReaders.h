#pragma once

#include "QarIZebParm.h"
#include "QarSpecObject.h"
#include "QarZebReaders.h"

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
    // The object has changed. Callers follow its new text with the present change. A command may change much of what it
    // tells of itself, so those who read that follow once, when the step ends, or at once while relations have their
    // turns.
    static void Follow(const QarSpecObject& changed, QarZebNews news);
    // Called with the document when its step is taken back.
    static void EndStep(const QarDocument* dropped);

  private:
    template <class Test, class Visitor>
    static void ForEach(const QarSpecObject& changed, QarZebNews news, Test isConcerned, Visitor visit);
    static void Forget(const QarDocument& dropped);
    static std::vector<QarVar<QarZebRelation>>& Waiting(); // for the end of the step
};
