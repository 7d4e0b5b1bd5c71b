#pragma once

#include "QarIZebParm.h"
#include "QarIZebRelation.h"

class QarDocument;

// What takes the place of a parameter or feature that a relation can't use any more.

// Replaces the parameter in all its places in the relation. QarIZebRelation::Replace takes one at a time.
void QarZebReplaceEverywhere(const QarIZebRelation_var& relation, const QarIZebParm_var& old,
                             const QarIZebParm_var& replacement);

// A volatile copy that needs no document. That of a list holds values where the items may go, and as they are
// parameters of the user's document, and lists that stand by themselves, which may hold each other.
QarIZebParm_var QarZebLastingCopy(const QarIZebParm_var& parameter, const QarDocument* user);

// A copy of the parameter, with a name that tells of the deletion. Null when none can be made.
QarIZebParm_var QarZebMakePlaceholder(const QarIZebRelation_var& relation, const QarIZebParm_var& deleted);
// The same, but the user can't change it.
QarIZebParm_var QarZebMakeFixedPlaceholder(const QarIZebRelation_var& relation, const QarIZebParm_var& deleted);
// The same for another feature: a parameter of that type without value.
QarIZebParm_var QarZebMakePlaceholderOfFeature(const QarIZebRelation_var& relation, const QarISpecObject_var& deleted,
                                               const QarIZebType_var& type);

// Gives the placeholder the place of the parameter and makes it a child of the relation, which doesn't evaluate
// meanwhile. When the relation refuses, the placeholder is deleted and the error passes.
void QarZebPutPlaceholder(const QarIZebRelation_var& relation, const QarIZebParm_var& deleted,
                          const QarIZebParm_var& placeholder);
