/*
 * Checks the switches of QarJuxEnvVarServices against their variables. An answer is fixed by the
 * first call in a process, so the tests of that first call stand behind HasRunInOwnProcess and set
 * up the variables before they ask. The switch for hybrid bodies also follows a setting, which is
 * read at each call.
 */
#include "OwnProcess.h"
#include "QarJuxEnvVarServices.h"
#include "QarSettingRepository.h"

#include <cstdlib>
#include <gtest/gtest.h>

namespace
{
constexpr struct {
    const char* variable;
    int (*isOn)();
    // The answer without the variable. It is 1 for OldJuxNaming, as setting that one turns the new
    // naming off.
    int unset;
} switches[] = {
    {"QARHUX_CUT_PASTE_AS_DRAG_DROP", &QarJuxEnvVarServices::QARHUX_CUT_PASTE_AS_DRAG_DROP, 0},
    {"QARHUX_DISPLAY_BLOCK_ERRORS", &QarJuxEnvVarServices::QARHUX_DISPLAY_BLOCK_ERRORS, 0},
    {"XWinCAE", &QarJuxEnvVarServices::TORVEN_PROJECT, 0},
    {"KNOWLEDGE_DEBUG_TOOLBAR", &QarJuxEnvVarServices::KNOWLEDGE_DEBUG_TOOLBAR, 0},
    {"OldJuxNaming", &QarJuxEnvVarServices::NEW_JUX_NAMING, 1},
    {"PART_BODIES_HYBRID_FOR_KNOWLEDGE", &QarJuxEnvVarServices::PART_BODIES_HYBRID_FOR_KNOWLEDGE, 0},
    {"USERFEATURE_DEBUGVIEW", &QarJuxEnvVarServices::USERFEATURE_DEBUG_VIEWER, 0},
    {"USERFEATURE_LINKWITHREFERENCE", &QarJuxEnvVarServices::USERFEATURE_LINK_REFERENCE, 0},
};
} // namespace

TEST(EnvironmentSwitch, StaysAsItWasAtTheFirstCall)
{
    if (HasRunInOwnProcess()) return;
    for (const auto& row : switches) unsetenv(row.variable);
    for (const auto& row : switches) {
        EXPECT_EQ(row.isOn(), row.unset) << row.variable;
        setenv(row.variable, "1", 1);
        EXPECT_EQ(row.isOn(), row.unset) << row.variable;
    }
}

TEST(EnvironmentSwitch, FollowsItsVariableEvenWhenThatIsEmpty)
{
    if (HasRunInOwnProcess()) return;
    for (const auto& row : switches) unsetenv(row.variable);
    for (const auto& row : switches) {
        setenv(row.variable, "", 1);
        // Being set is what counts, not the text: a 0 becomes 1, and the 1 of the naming becomes
        // 0.
        EXPECT_EQ(row.isOn(), !row.unset) << row.variable;
    }
}

TEST(EnvironmentSwitch, OfHybridBodiesFollowsTheSettingAtOnce)
{
    unsetenv("PART_BODIES_HYBRID_FOR_KNOWLEDGE");
    for (const int mode : {1, 0, 2, -1}) {
        // Asked four times in one process, so the setting can't be kept from the first call. Modes
        // 1 and 2 turn the switch on, 0 and -1 turn it off.
        QarSettingRepository::GetRepository("PartDocument")->WriteSetting("KnowledgeInHybridDesignMode", &mode, 1);
        EXPECT_EQ(QarJuxEnvVarServices::PART_BODIES_HYBRID_FOR_KNOWLEDGE(), mode >= 1) << mode;
    }
}
