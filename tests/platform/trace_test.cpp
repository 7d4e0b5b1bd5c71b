/*
 * Turns one trace on and off through the "Traces" repository and checks that only the writes made
 * while its setting is nonzero reach stderr, and that a failed read leaves the caller's value
 * alone.
 */
#include "QarSettingRepository.h"
#include "QarTrace.h"

#include <gtest/gtest.h>

TEST(Trace, WritesWhileItsSettingIsOn)
{
    QarTrace trace("TestTrace", "Trace of a test", 0, "STDERR", 1024);
    QarSettingRepository* traces = QarSettingRepository::GetRepository("Traces");
    testing::internal::CaptureStderr();
    // The setting has not been written yet, and the trace must stay silent until it is.
    trace.Write("not set\n");
    for (const int value : {1, 0, 2, 0}) {
        traces->WriteSetting("TestTrace", &value, 1);
        trace.Write("set to %d\n", value);
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "set to 1\nset to 2\n");

    int value = 7;
    EXPECT_EQ(traces->ReadSetting("OtherTrace", &value, 1), E_FAIL);
    EXPECT_EQ(value, 7);
}
