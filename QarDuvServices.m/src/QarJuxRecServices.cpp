#include "QarJuxRecServices.h"

#include "QarRecord.h"

#include <algorithm>

static constexpr const char* VersionLevel = "JUXRecordVersion";

int QarJuxRecServices::highestVersion_ = 0;

int QarJuxRecServices::GetRecordVersion()
{
    const QarRecord* record = QarRecord::GetMain();
    if (!record || (!record->IsCapture() && !record->IsReplay())) return 0;
    return std::max(record->GetSoftwareRecordLevel(VersionLevel), highestVersion_);
}

int QarJuxRecServices::IsRecording()
{
    const QarRecord* record = QarRecord::GetMain();
    return record && record->IsCapture();
}

void QarJuxRecServices::SetRecordVersion(int version)
{
    if (!IsRecording() || version <= GetRecordVersion()) return;
    QarRecord::GetMain()->SetSoftwareRecordLevel(VersionLevel, version);
    highestVersion_ = version;
}
