#include "QarUuid.h"

#include <uuid/uuid.h>

QarUuid QarNewUuid()
{
    static QarUuid last = [] {
        QarUuid random;
        uuid_generate(random.bytes);
        return random;
    }();
    for (int i = 15; i >= 0 && ++last.bytes[i] == 0; --i) {
    }
    return last;
}
