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

void QarJuxRecServices::SetRecordVersion(int version)
{
    if (!IsRecording() || version <= GetRecordVersion()) return;
    QarRecord::GetMain()->SetSoftwareRecordLevel(VersionLevel, version);
    highestVersion_ = version;
}
