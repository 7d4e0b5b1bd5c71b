#pragma once

#include "QarJUXDuvLoopDetected.h"
#include "QarZebRelation.h"

#include <optional>
#include <vector>

// What keeps a relation from being active: something else drives one of its outputs, or it would lead back to itself.
class QarZebObstacle
{
  public:
    // The first one; nothing when the relation may be active.
    static std::optional<QarZebObstacle> Find(QarZebRelation& relation);
    // The same in two steps, of which the second one may take long.
    static std::optional<QarZebObstacle> FindAtOutputs(QarZebRelation& relation);
    static std::optional<QarZebObstacle> FindLoop(const QarZebRelation& relation);

    void Raise() const;
    // Whether others are still to be switched, which may clear the way.
    bool MayGo() const;
    // Whether the text that runs now may clear it by a later statement.
    bool MayGoWithText() const;
    // Has them switched now.
    void SwitchOthers() const;

  private:
    QarZebObstacle(const QarZebRelation& relation, QarJUXDuvLoopDetected::KindOfLoop kind)
        : relation_(&relation), kind_(kind)
    {
    }
    static int TestActivityNotValuatedByRelationItself(const QarZebRelation& relation);
    // Gives the output that something else than a relation drives.
    static int TestParmsNotValuatedByNaming(const QarZebRelation& relation, QarIZebParm_var& valuated);

    const QarZebRelation* relation_;
    QarJUXDuvLoopDetected::KindOfLoop kind_;
    std::vector<QarZebRelation_var> others_; // that would have to be off
    QarListValQarBaseUnknown_var outputs_;   // that something else drives
};
