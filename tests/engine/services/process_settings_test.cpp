/*
 * Checks the state that QarJuxServices keeps for the whole process: settings read through a
 * controller, the script mode, a few switches and one list of ordered parameters. The tests reach
 * it through static calls, so what one leaves behind can show up in the next. The settings test
 * therefore ends by making the services once, and the list tests end with a reset.
 */
#include "OwnProcess.h"
#include "QarCallbackManager.h"
#include "QarIParmEvents.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "ScriptSetting.h"
#include "TestSettings.h"

#include <gtest/gtest.h>

namespace
{
// Automation sees them, too.
class TestScriptedSettings : public TestSettings, public virtual QarosKnowledgeSheetSettingAtt
{
    QAR_CLASS(TestScriptedSettings, TestSettings, QarosKnowledgeSheetSettingAtt)
};
} // namespace

TEST(ProcessSettings, OfRelationsAreReadAnewFromTheirController)
{
    EXPECT_EQ(QarJuxServices::GetRelationSynchronizationSetting(), 1) << "no controller";
    EXPECT_EQ(QarJuxServices::GetRelationUpdateSetting(), 1);
    // The second object offers the attribute interface as well, and both kinds must give the same
    // values.
    for (const QarVar<TestSettings>& settings :
         {QarMake<TestSettings>(), QarVar<TestSettings>(QarMake<TestScriptedSettings>())}) {
        TestSettings::current = settings;
        settings->relationSynchronization = 0;
        EXPECT_EQ(QarJuxServices::GetRelationSynchronizationSetting(), 0);
        // The controller is the same as before, so only a fresh read can turn 0 into 2.
        settings->relationSynchronization = 2;
        EXPECT_EQ(QarJuxServices::GetRelationSynchronizationSetting(), 2);
        EXPECT_EQ(QarJuxServices::GetRelationUpdateSetting(), 1) << "can't be read";
    }
    TestSettings::current = NULL_var;
    EXPECT_EQ(QarJuxServices::GetRelationSynchronizationSetting(), 2) << "the controller is kept";
    // The result isn't kept, so the services object dies with this statement and the controller
    // goes with it. The answer falls back from 2 to 1.
    QarMake<QarJuxServices>();
    EXPECT_EQ(QarJuxServices::GetRelationSynchronizationSetting(), 1) << "until the services end";
}

TEST(ProcessSettings, ScriptsOfOthersAskUnlessTheUserSaysOtherwise)
{
    // The default of 1 shows only where nothing has set the mode yet, and the loop below leaves it
    // at 2.
    if (HasRunInOwnProcess()) return;
    EXPECT_EQ(QarJuxServices::GetScriptExecutionModeSettings(), 1);
    for (const int mode : {0, 2}) {
        ScriptSetting::Set(mode);
        EXPECT_EQ(QarJuxServices::GetScriptExecutionModeSettings(), mode);
    }
}

TEST(ProcessSettings, SwitchesAtFirst)
{
    int runsScripts = 0;
    EXPECT_EQ(QarJuxServices::IsVBExecutionEnable(runsScripts), S_OK);
    EXPECT_EQ(runsScripts, 1);
    EXPECT_EQ(QarJuxServices::IsRelSynchronicityEnabled(), 1);
    EXPECT_EQ(QarJuxServices::IsParseForced(), 0);
    EXPECT_EQ(QarJuxServices::IsTemplateCreating(), 0);
    EXPECT_EQ(QarJuxServices::IsTemplateInstantiating(), -1);
    EXPECT_EQ(QarJuxServices::DoNotKeep(), 0);
}

TEST(ProcessSettings, TheOrderedParametersAreACopy)
{
    const QarBaseUnknown_var first = QarMake<QarBaseUnknown>(), second = QarMake<QarBaseUnknown>();
    QarListValQarBaseUnknown_var given = {second, first};
    QarListValQarBaseUnknown_var* kept = QarJuxServices::GetKZMOrderedParameters();
    QarJuxServices::SetKZMOrderedParameters(&given);
    given.RemoveAll();
    // Source and target are the same list here. Emptying the target before copying would lose both
    // entries.
    QarJuxServices::SetKZMOrderedParameters(kept); // handed back
    EXPECT_TRUE(*kept == QarListValQarBaseUnknown_var({second, first}));
    QarJuxServices::ResetKZMOrderedParameters();
    EXPECT_EQ(kept->Size(), 0);
}

TEST(ProcessSettings, TheEndOfAnOrderedParameterMayResetThem)
{
    const auto reset = [](const char*, void*, QarNotification*, void*, int) {
        QarJuxServices::ResetKZMOrderedParameters();
    };
    const QarIZebParmFactory_var values = QarParmDictionary::GetVolatileFactory();
    QarListValQarBaseUnknown_var given = {values->CreateReal("", 1), values->CreateReal("", 2)};
    ::AddCallback(nullptr, given[1], QarIParmEvents_var(given[1])->GetDeleteNotification(), QarEventMethod(+reset));
    QarJuxServices::SetKZMOrderedParameters(&given);
    given.RemoveAll();
    // The list above is empty by now, so this reset can release the last hold on the first value.
    // Its end runs the callback, which resets the same list while the outer reset is still under
    // way.
    QarJuxServices::ResetKZMOrderedParameters();
    EXPECT_EQ(QarJuxServices::GetKZMOrderedParameters()->Size(), 0);
}
