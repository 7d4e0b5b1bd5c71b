#pragma once

#include <vector>

class QarSpecObject;
class QarZebRelation;

// Relations that are off, but may be switched on by others, by the parameters that they would write then.
class QarZebSleepingWriters
{
  public:
    static void Add(QarZebRelation& relation);
    static void Remove(const QarZebRelation& relation);
    static bool AreAny();
    static const std::vector<QarZebRelation*>& Of(const QarSpecObject* parameter);
};
