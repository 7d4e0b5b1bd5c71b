#pragma once

#include "QarIZebRelationExp.h"

// Writes into the journal that the user gave the relation a new text, so that a script can do the same. The first text
// of a new relation makes it, in the relations of the publisher.
void QarZebRecordEdit(const QarIZebRelationExp_var& relation, const QarUnicodeString& text, bool isFirst,
                      const QarIParmPublisher_var& publisher);
