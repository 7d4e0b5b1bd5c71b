/*
 * Reads and raises the record level that the main record stores under one key. The highest version
 * set while recording is kept in a static, so it outlives any single record.
 */
#include "QarJuxRecServices.h"

#include "QarRecord.h"

#include <algorithm>

static constexpr const char* VersionLevel = "JUXRecordVersion";

int QarJuxRecServices::highestVersion_ = 0;

int QarJuxRecServices::IsRecording()
{
    const QarRecord* record = QarRecord::GetMain();
    return record && record->IsCapture();
}

int QarJuxRecServices::IsReplaying()
{
    const QarRecord* record = QarRecord::GetMain();
    return record && record->IsReplay();
}

int QarJuxRecServices::GetRecordVersion()
{
    if (!RecordContext()) return 0;
    return std::max(QarRecord::GetMain()->GetSoftwareRecordLevel(VersionLevel), highestVersion_);
}

// The stored level only rises. With 3 stored and highestVersion_ at 5, a request for 4 passes the
// check and stores 5.
void QarJuxRecServices::SetRecordVersion(int version)
{
    QarRecord* record = QarRecord::GetMain();
    if (!IsRecording() || version <= record->GetSoftwareRecordLevel(VersionLevel)) return;
    // The engine goes on with what an earlier record has set, so this one must tell it, too.
    highestVersion_ = std::max(version, highestVersion_);
    record->SetSoftwareRecordLevel(VersionLevel, highestVersion_);
}
