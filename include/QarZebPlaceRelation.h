#pragma once

#include "QarIParmPublisher.h"
#include "QarISpecObject.h"

// How a new relation, action or reaction becomes one of its document, whoever makes it.

// Keeps its name only if no parameter or other knowledge object below the root has that, else takes an automatic one.
void QarZebNameRelation(const QarISpecObject_var& relation, const QarISpecObject_var& root);
// Below the root of a document it goes into the relation set, and it joins the update of its part. Who makes and places
// a rule within one QarOneChange has it run once, also if it reads its own place.
void QarZebPlaceRelation(const QarISpecObject_var& relation, const QarIParmPublisher_var& publisher);
// With each new text: one that reads objects takes part in the update of its part from now on, and others leave it.
// Unless the user's settings say otherwise.
void QarZebJoinUpdate(const QarIZebRelation_var& relation);
