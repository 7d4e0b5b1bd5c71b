#include "QarZebStopEvaluationError.h"

#include "QarDuvEvaluationError.h"
#include "QarIJuxReaction.h"
#include "QarMsgCatalog.h"
#include "QarUserStop.h"
#include "QarZebRunningText.h"

// Tells what the user has stopped. What was called has ended, but a relation that follows its inputs runs again at the
// next update.
static QarError* StopOfUser(const QarBaseUnknown* next)
{
    const QarZebRunningText* running = QarZebRunningText::Innermost();
    const bool isCalled = !next && running && running->IsCalled();
    const QarBaseUnknown* stopped = next || !running ? next : &running->Object();
    const QarUnicodeString name = QarNameOfText(const_cast<QarBaseUnknown*>(stopped));
    const char* key = !name.GetLengthInChar() ? "Stopped" : isCalled ? "StoppedCall" : "StoppedRelation";
    const QarUnicodeString text =
        QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, key, {name});
    return (new QarZebStopEvaluationError(1))->Setup(text, 0);
}

[[maybe_unused]] static const bool handedOver = [] {
    QarUserStop::SetHook(&StopOfUser);
    return true;
}();
