/*
 * Checks what a start of the engine takes from the environment and from the user's settings, and
 * what an end forgets. StartWith sets a variable for a single start, and the tests then read the
 * global switches and lists which that start left behind. These outlive a test, so whoever changes
 * them puts them back, and a test that ends the engine or the factory starts it again. The classes
 * below stand in for type libraries and for the settings.
 */
#include "EnvironmentVariable.h"
#include "KnownTable.h"
#include "QarIAddTypeLibrary.h"
#include "QarICreateInstance.h"
#include "QarZebDictionary.h"
#include "QarZebEngine.h"
#include "QarZebFunctionFamilies.h"
#include "QarZebMethodDictionary.h"
#include "QarZebRefusals.h"
#include "QarZebRelationFactory.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebSetting.h"
#include "QarZebSwitches.h"
#include "QarosLanguageSheetSettingAtt.h"

#include <gtest/gtest.h>

namespace
{
using Kernel = QarZebRelationFeatureFactory;

// The variable is gone again when this returns, so a later start doesn't see it; what the start
// stored remains.
void StartWith(const char* variable, const char* value)
{
    const EnvironmentVariable set(variable, value);
    QarZebEngine::Init(NULL_var);
}

// Sets the flag back to 0 once it is read, so that a case which loads can't make the next one look
// as if it did.
bool LoadsLibrariesWith(const char* variable, const char* value)
{
    StartWith(variable, value);
    const bool areLoaded = Kernel::GetDynamicLibrairies() != 0;
    Kernel::SetDynamicLibrairies(0);
    return areLoaded;
}

class StartTestLibrary : public virtual QarIAddTypeLibrary
{
    QAR_CLASS(StartTestLibrary, QarBaseUnknown, QarIAddTypeLibrary)
  public:
    // Counts the runs, to show both that the library was reached and that it isn't added twice.
    void Add() override { ++runs; }
    static inline int runs = 0;
};

// Has a counter of its own because it is named only after the functions have been set up.
class LateTestLibrary : public virtual QarIAddTypeLibrary
{
    QAR_CLASS(LateTestLibrary, QarBaseUnknown, QarIAddTypeLibrary)
  public:
    void Add() override { ++runs; }
    static inline int runs = 0;
};

class StartTestSettings : public virtual QarosLanguageSheetSettingAtt
{
    QAR_CLASS(StartTestSettings, QarBaseUnknown, QarosLanguageSheetSettingAtt)
  public:
    StartTestSettings(int mode, bool all, const char* names) : mode_(mode), all_(all), names_(names) {}

    // The comma stores the value first and then gives S_OK as the result.
    HRESULT get_LibraryMode(int& mode) override { return mode = mode_, S_OK; }
    HRESULT get_LibraryFlag(short& flag) override { return flag = all_, S_OK; }
    HRESULT get_LibraryText(BSTR& text) override { return text = names_.ConvertToBSTR(), S_OK; }

  private:
    int mode_;
    bool all_;
    QarUnicodeString names_;
};

class StartTestSettingsMaker : public virtual QarICreateInstance
{
    QAR_CLASS(StartTestSettingsMaker, QarBaseUnknown, QarICreateInstance)
  public:
    // Tells S_OK even while settings is null, so success doesn't promise an object.
    HRESULT CreateInstance(QarBaseUnknown** object) override
    {
        *object = QarGive(QarBaseUnknown_var(settings));
        return S_OK;
    }
    static inline QarVar<StartTestSettings> settings; // null: the process has none
};
QAR_EXTENSION(StartTestSettingsMaker, "QarHuxLanguageSheetSettingCtrl");
} // namespace

TEST(EngineStart, ReadsTheSwitchesOfTheEnvironment)
{
    const struct {
        const char* variable;
        int& value;
    } switches[] = {
        {"ZEB_V17", QarJuxVersion17},      {"ZEB_OLD_PARSER", QarZebEnhancedParser},
        {"ZEB_DEBUG", QarZebDebugToolkit}, {"ZEB_PROXY_PARAMETER", QarZebProxyParameters},
        {"ZEB_NO_PROPAG", QarZebNoPropag}, {"QAR_NEW_VERDAN_DRIVER", QarZebNewVerdanDriver},
    };
    for (const auto& row : switches) {
        const QarZebSetting former(row.value, 0); // a start leaves what it isn't asked for
        // "yes" and an empty text count as off just like "0". A "2" below turns the switch on, but
        // is stored as 1.
        for (const char* off : {"0", "yes", ""}) StartWith(row.variable, off);
        EXPECT_EQ(row.value, 0) << row.variable;
        StartWith(row.variable, "2");
        EXPECT_EQ(row.value, 1) << row.variable;
    }
    const QarZebSetting former(QarZebNewVerdanDriver, 1);
    {
        // With both variables set the new driver wins and the switch stays 1. After this block
        // only the old one is set, and it clears the switch.
        const EnvironmentVariable wins("QAR_NEW_VERDAN_DRIVER", "1");
        StartWith("QAR_OLD_VERDAN_DRIVER", "1");
        EXPECT_EQ(QarZebNewVerdanDriver, 1);
    }
    StartWith("QAR_OLD_VERDAN_DRIVER", "1");
    EXPECT_EQ(QarZebNewVerdanDriver, 0);
}

TEST(EngineStart, LoadsLibrariesWhenTheEnvironmentAsksForThem)
{
    EXPECT_FALSE(LoadsLibrariesWith("BRISUND", "0"));
    EXPECT_TRUE(LoadsLibrariesWith("BRISUND", "1"));
    // BRISUND is judged by its value, so "0" means no. This variable counts as soon as it is set,
    // even to "0" or to nothing.
    for (const char* set : {"", "0"}) EXPECT_TRUE(LoadsLibrariesWith("ZEB_LOAD_LIBRARIES", set)) << set;
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    EXPECT_EQ(StartTestLibrary::runs, 0);
    // A name that can't be found mustn't stop the one after the semicolon. The start only notes
    // the names: Add runs in InitMethods.
    EXPECT_TRUE(LoadsLibrariesWith("ZEB_LOAD_LIBRARIES", "MissingLibrary;StartTestLibrary"));
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    EXPECT_EQ(StartTestLibrary::runs, 1);

    // A library named after InitMethods has run is passed over at the next call. SetLoadLibrary
    // makes InitMethods go through the libraries again, and then only the new one is added: the
    // first counter stays at 1.
    QarZebDictionary::AddLibrary("LateTestLibrary");
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    EXPECT_EQ(LateTestLibrary::runs, 0) << "the functions are there already";
    Kernel::SetLoadLibrary("ALL");
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    EXPECT_EQ(LateTestLibrary::runs, 1);
    EXPECT_EQ(StartTestLibrary::runs, 1);
}

TEST(EngineStart, LoadsLibrariesWhenTheUsersSettingsAskForThem)
{
    // Mode 0 loads nothing, whatever the flag and the names say. Mode 1 needs the flag or at least
    // one name.
    const struct {
        int mode;
        bool all;
        const char* names;
        bool areLoaded;
    } cases[] = {{0, true, "a", false}, {1, false, "", false}, {1, true, "", true}, {1, false, "a", true}};
    for (const auto& row : cases) {
        StartTestSettingsMaker::settings = QarMake<StartTestSettings>(row.mode, row.all, row.names);
        // With "0" the environment asks for nothing, so the answer comes from the settings alone.
        EXPECT_EQ(LoadsLibrariesWith("BRISUND", "0"), row.areLoaded) << row.mode << row.all << row.names;
    }
    // Left in place, the last row would make later starts load libraries too.
    StartTestSettingsMaker::settings = NULL_var;
}

TEST(EngineStart, TellsOfLoadedLibrariesWhenAnythingIsTraced)
{
    for (const auto& [variable, value] : {std::pair("ZEB_EVAL_TRACES", "2"), {"ZEB_PARSE_TRACES", "1"}}) {
        Kernel::SetLoadLibraryTraces(QarZeb::False);
        // A start without the variable must leave the traces off, or the check after StartWith
        // would prove nothing.
        QarZebEngine::Init(NULL_var);
        EXPECT_FALSE(Kernel::GetLoadLibraryTraces());
        StartWith(variable, value);
        EXPECT_TRUE(Kernel::GetLoadLibraryTraces()) << variable;
    }
    // The last start had a trace variable set; this one is without it.
    QarZebEngine::Init(NULL_var);
}

TEST(EngineStart, ReservesNamesUntilItEnds)
{
    // After the end both lists can still be asked for, but are empty. The start fills them anew,
    // so a change to the reserved substrings needs the 22 below changed as well.
    QarZebEngine::End();
    EXPECT_EQ(Kernel::GetProhibitedSubStrings()->Size(), 0);
    EXPECT_EQ(Kernel::GetKeywords()->Size(), 0);
    QarZebEngine::Init(NULL_var);
    EXPECT_EQ(Kernel::GetProhibitedSubStrings()->Size(), 22);
    EXPECT_TRUE(Kernel::GetProhibitedSubStrings()->Locate("\\"));
    EXPECT_TRUE(Kernel::GetKeywords()->Locate("then"));
}

TEST(EngineStart, ForgetsWhatFormerDocumentsWereRefusedWhenItEnds)
{
    // Noted before the end, this refusal mustn't turn up after the next start.
    QarZebRefusals::Note({"Table", QarZebRefusals::Refusal::ReadFile, "sizes.dat"});
    QarZebEngine::End();
    QarZebEngine::Init(NULL_var);
    EXPECT_TRUE(QarZebRefusals::Take().empty());
}

TEST(EngineStart, ForgetsTheDesignTablesWhenItEnds)
{
    KnownDocument document;
    const KnownTable table(document, {{"Width (mm)"}, {"20"}});
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    // Refers to the factory's own list and is no copy, so the size falls from 1 to 0 without
    // asking for the list again.
    const auto& known = *QarCast<QarZebRelationFactory>(factory->GetImpl())->GetListOfDesignTables();
    EXPECT_EQ(known.Size(), 1);
    factory->End();
    EXPECT_EQ(known.Size(), 0);
    // The table and the document are still alive here and go only at the end of the test, so the
    // factory is started again before that.
    factory->Init();
}

TEST(EngineStart, NamesTheFamiliesOfFunctions) { EXPECT_EQ(QARZEB_SF_MEASURES, "Measure"); }
