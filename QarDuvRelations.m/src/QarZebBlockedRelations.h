#pragma once

class QarZebRelation;

// Relations that a text has switched on while others were in their way, which it may still switch off. They become
// active when it does. At its end, the user hears what is in the way of the remaining ones.
class QarZebBlockedRelations
{
  public:
    // At once when no text runs.
    static void Add(QarZebRelation& relation);
    // The relation is switched off.
    static void Drop(const QarZebRelation& relation);
    // Called when another one has been switched off.
    static void TryAgain();
};
