/*
 * Checks which record version QarJuxRecServices reports as a QarRecord goes from idle to capture
 * and replay. Both tests need a process of their own because the version outlives a single record.
 */
#include "OwnProcess.h"
#include "QarJuxRecServices.h"
#include "QarRecord.h"

#include <gtest/gtest.h>

using Services = QarJuxRecServices;

TEST(RecordVersion, IsThatOfTheActionsWhileTheyAreCapturedOrReplayed)
{
    if (HasRunInOwnProcess()) return;
    EXPECT_EQ(Services::RecordContext(), 0);
    Services::SetRecordVersion(2);
    QarRecord record;
    Services::SetRecordVersion(2);
    EXPECT_EQ(Services::RecordContext(), 0) << "neither";

    record.SetState(QarRecord::Capture);
    EXPECT_EQ(Services::GetRecordVersion(), 0) << "what came before doesn't count";
    // The version only rises during a capture, so the 2 that follows leaves it at 3.
    Services::SetRecordVersion(3);
    Services::SetRecordVersion(2);
    EXPECT_EQ(Services::GetRecordVersion(), 3);

    record.SetState(QarRecord::Replay);
    // A replay ignores this 5 and takes its version from the record, as the 4 below shows.
    Services::SetRecordVersion(5);
    EXPECT_EQ(Services::GetRecordVersion(), 3);
    record.SetSoftwareRecordLevel("JUXRecordVersion", 4);
    EXPECT_EQ(Services::GetRecordVersion(), 4);
    record.SetState(QarRecord::Idle);
    EXPECT_EQ(Services::GetRecordVersion(), 0);
}

TEST(RecordVersion, IsInEachRecordOfTheProcess)
{
    if (HasRunInOwnProcess()) return;
    // The second record asks for 2 but gets 3, the highest version so far in the process.
    for (const int version : {3, 2, 3}) {
        QarRecord record;
        record.SetState(QarRecord::Capture);
        Services::SetRecordVersion(version);
        EXPECT_EQ(Services::GetRecordVersion(), 3);
        EXPECT_EQ(record.GetSoftwareRecordLevel("JUXRecordVersion"), 3);
    }
}
