#pragma once

#include <functional>
#include <vector>

class QarSpecObject;
class QarZebRelation;

// Relations that use a parameter through a link to its publication. The parameter itself only knows who refers to it.
class QarZebLinkedRelations
{
  public:
    static void Add(const QarSpecObject* parameter, QarZebRelation& relation);
    // One of its links leads to no parameter. An undo may bring that back.
    static void AddWaiting(QarZebRelation& relation);
    static void Remove(QarZebRelation& relation);
    // Those that have it among their inputs or outputs.
    static std::vector<QarZebRelation*> UsersOf(const QarSpecObject* parameter);
    // Among their inputs.
    static std::vector<QarZebRelation*> ReadersOf(const QarSpecObject* parameter);
    // Those that may write it. The visitor tells whether that is so: who only reads it isn't visited again.
    static void ForEachWriter(const QarSpecObject* parameter, const std::function<bool(QarZebRelation&)>& mayWrite);
};
