/*
 * Draws one random value per process and counts up from it.
 */
#include "QarUuid.h"

#include <uuid/uuid.h>

QarUuid QarNewUuid()
{
    static QarUuid last = [] {
        QarUuid random;
        uuid_generate(random.bytes);
        return random;
    }();
    last.CountOn();
    return last;
}
