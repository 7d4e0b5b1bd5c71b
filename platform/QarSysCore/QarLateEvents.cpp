/*
 * Sends what waited, from a list emptied beforehand; after a failure is reported, the next one
 * follows.
 */
#include "QarLateEvents.h"

#include "QarErrorScope.h"
#include "QarZebReportFailure.h"

QarLateEvents::~QarLateEvents()
{
    const QarErrorScope errors(QarErrorScope::Show);
    for (const auto& send : std::exchange(waiting_, {})) {
        try {
            send();
        } catch (...) {
            QarZebReportFailure(NULL_var);
        }
    }
}
