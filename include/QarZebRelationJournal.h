#pragma once

#include "QarIZebRelationExp.h"
#include "QarJournalCall.h"
#include "QarZebRelationKind.h"
#include "QarosRelations.h"

// The call of a relations collection that makes one of the kind. The output is that of a formula.
QarJournalCall QarZebCreationCall(const QarosRelations_var& relations, const QarZebRelationKind& kind,
                                  const QarUnicodeString& name, const QarUnicodeString& comment,
                                  const QarIZebParm_var& output, const QarUnicodeString& text);
// Writes into the journal that the user gave the relation a new text, so that a script can do the same. The first text
// of a new relation makes it, in the relations of the publisher.
void QarZebRecordEdit(const QarIZebRelationExp_var& relation, const QarUnicodeString& text, bool isFirst,
                      const QarIParmPublisher_var& publisher);
