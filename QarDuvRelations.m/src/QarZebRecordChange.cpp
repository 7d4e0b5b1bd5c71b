/*
 * Passes a change on to the finder that its container offers; without such a finder nothing is
 * recorded and nothing fails.
 */
#include "QarZebRecordChange.h"

#include "QarIZebMorlanObjectFinder.h"

void QarZebRecordChange(const QarIContainer_var& container, const QarBaseUnknown_var& object,
                        const QarBaseUnknown_var& other, QarZebChangeKind kind, const char* label)
{
    const QarIZebMorlanObjectFinder_var finder = container;
    if (finder) finder->RecordModification(object, other, static_cast<int>(kind), label);
}
