#pragma once

#include "QarISpecObject.h"

// A behaviour runs a script whenever something happens to its holder. It is a feature below the holder.
class QarBehaviourFactory
{
  public:
    // Name of the list in which a holder keeps its behaviours when it has no other place for children.
    static QarUnicodeString GetBehaviourAttributeHolder() { return "_FtrList"; }

    // The event by its name, and the statements that run then; they find what the event tells in `bhvmyEvent`. Only
    // events whose notification answers QarIBehaviourRoot run them. Null for a holder without document.
    static QarISpecObject_var MakeBehaviour(const QarUnicodeString& event, const QarUnicodeString& statements,
                                            const QarISpecObject_var& holder);
    // Behaviours with other programs than scripts don't exist: null.
    static QarISpecObject_var MakeBehaviour(const QarUnicodeString&, const QarUnicodeString&, const QarUnicodeString&,
                                            const QarISpecObject_var&)
    {
        return NULL_var;
    }
};
