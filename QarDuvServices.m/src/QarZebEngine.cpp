/*
 * Brings the engine's shared state up and takes it down again. Init turns environment variables
 * and user settings into global switches and factory options, fills the reserved and displayed
 * names, and then initialises the method dictionary and the check manager. End deletes or clears
 * much of that state and resets nbinit_, after which Init can build it anew. Nearly everything
 * here is global, so the settings hold for all documents at once.
 */
#include "QarZebEngine.h"

#include "Bstr.h"
#include "QarEnvironment.h"
#include "QarInstantiateComponent.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebCheckManager.h"
#include "QarZebCompiledText.h"
#include "QarZebExecutionManager.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebFunctionFamilies.h"
#include "QarZebMethodDictionary.h"
#include "QarZebParmServices.h"
#include "QarZebRefusals.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebSwitches.h"
#include "QarZebTermFactory.h"
#include "QarosLanguageSheetSettingAtt.h"

#include <string_view>

int QarJuxParserVersion = 4;
int QarJuxForceLastParserVersion = 0;
int QarJuxVersion17 = 0;

namespace
{
// Each number but 0 counts as on, so -1 does as well as 1.
bool IsOn(const char* name) { return QarZebEnvironmentNumber(name) != 0; }

void SetTracesAndChecks()
{
    QarZebExprFactory& factory = *QarZebExprFactory::ExprFactory;
    factory.StaticCheck(IsOn("ZEB_STATIC_CHECK"));
    factory.DynamicCheck(IsOn("ZEB_DYNAMIC_CHECK"));
    factory.EvaluationTrace(QarZebEnvironmentNumber("ZEB_EVAL_TRACES"));
    factory.ParseTrace(IsOn("ZEB_PARSE_TRACES"));
    // Either trace turns on those of library loading too. With both off, that setting is left as
    // it was.
    if (factory.EvaluationTrace() || factory.ParseTrace())
        QarZebRelationFeatureFactory::SetLoadLibraryTraces(QarZeb::True);
}

void SetVersions()
{
    QarZebVersion8 = QarZebVersion11 = QarZebVersion12 = QarJuxVersion16 = 1;
    const int version = QarZebEnvironmentNumber("ZEB_PARSER_VERSION");
    // Only 1, 2 and 3 select an older parser. Whatever else the variable gives, such as 0 or 7,
    // ends up as 4.
    QarJuxParserVersion = version >= 1 && version <= 3 ? version : 4;
    // Has to come after the range check, so that the language version gets the corrected number
    // and not the raw one.
    QarZebExprServices::LanguageVersion = QarJuxParserVersion;
    QarJuxForceLastParserVersion = IsOn("ZEB_FORCE_LAST_PARSER_VERSION");
}

// What the environment doesn't ask for stays as it was.
void SetSwitches()
{
    // The value members are references, so assigning through a row changes the global switch
    // itself, even though the table is const. Rows apply from top to bottom: if both driver
    // variables are on, the later row wins and QarZebNewVerdanDriver ends as 1.
    const struct {
        const char* variable;
        int& value;
        int asked;
    } switches[] = {
        {"ZEB_V17", QarJuxVersion17, 1},
        {"ZEB_OLD_PARSER", QarZebEnhancedParser, 1},
        {"ZEB_DEBUG", QarZebDebugToolkit, 1},
        {"ZEB_PROXY_PARAMETER", QarZebProxyParameters, 1},
        {"ZEB_NO_PROPAG", QarZebNoPropag, 1},
        {"QAR_OLD_VERDAN_DRIVER", QarZebNewVerdanDriver, 0},
        {"QAR_NEW_VERDAN_DRIVER", QarZebNewVerdanDriver, 1},
    };
    for (const auto& row : switches)
        if (IsOn(row.variable)) row.value = row.asked;
}

// Whether the user's settings ask for libraries.
bool AreLibrariesAskedFor()
{
    const auto settings = QarInstantiateComponent<QarosLanguageSheetSettingAtt>("QarHuxLanguageSheetSettingCtrl");
    int mode = 0;
    short all = 0;
    BSTR names = nullptr;
    // Flag and text count only in mode 1. Missing settings or a failed read of the mode mean that
    // no libraries are asked for.
    if (!settings || FAILED(settings->get_LibraryMode(mode)) || mode != 1) return false;
    // The results of these two calls aren't looked at: a getter that leaves its argument alone
    // leaves 0 or null, which means nothing asked for. SysStringLen gives 0 for null, and
    // SysFreeString accepts it.
    settings->get_LibraryFlag(all);
    settings->get_LibraryText(names);
    // Measured before the string is freed, since the answer is still needed afterwards.
    const bool areAnyNamed = SysStringLen(names) > 0;
    SysFreeString(names);
    return all || areAnyNamed;
}

void ChooseLibraries()
{
    QarZebParmServices::LoadSettingPackages();
    QarUnicodeString libraries;
    // A result of 0 means that the variable was found, and its text then names the libraries.
    const bool areNamed = QarGetEnvValue("ZEB_LOAD_LIBRARIES", &libraries) == 0;
    if (areNamed) QarZebRelationFeatureFactory::SetLoadLibrary(libraries);
    // The tests run from left to right, so the user's settings are read only if neither variable
    // has decided already.
    if (areNamed || IsOn("BRISUND") || AreLibrariesAskedFor()) QarZebRelationFeatureFactory::SetDynamicLibrairies(1);
    QarZebParmServices::LoadSettingTypesDirectory();
}

void ReserveNames()
{
    // Each character becomes a prohibited string of its own. The length of 1 is given because a
    // single character has no terminating null.
    for (const char character : std::string_view(" =+/*-\\\"<>{}[]()#,;?!:"))
        QarZebRelationFeatureFactory::GetProhibitedSubStrings()->Append(QarUnicodeString({&character, 1}));
    for (const char* word : {"if", "else", "and", "or", "then"})
        QarZebRelationFeatureFactory::GetKeywords()->Append(word);
}

void NameFunctionFamilies()
{
    // As with the switches, each row refers to a global, and the loop fills it with the text that
    // the message catalogue has for the key.
    const struct {
        const char* key;
        QarUnicodeString& name;
    } families[] = {
        {"Attribute", QARZEB_SF_ATTRIBUTE}, {"Method", QARZEB_SF_METHOD},
        {"None", QARZEB_SF_NONE},           {"Holder", QARZEB_SF_HOLDER},
        {"String", QARZEB_SF_STRING},       {"Object", QARZEB_SF_OBJECT},
        {"Math", QARZEB_SF_MATH},           {"Wireframe", QARZEB_SF_WIREFRAME_OPERATORS},
        {"Direction", QARZEB_SF_DIRECTION}, {"Point", QARZEB_SF_POINT},
        {"Line", QARZEB_SF_LINE},           {"Plane", QARZEB_SF_PLANE},
        {"Measure", QARZEB_SF_MEASURES},
    };
    for (const auto& family : families) family.name = QarGetNlsString("QarMethodName", family.key);
}
} // namespace

void QarZebEngine::Init(const QarIContainer_var& container)
{
    // A flag and not a count: a second Init leaves it at 1, and a single End sets it back to 0.
    // StartEngine in the benchmarks reads it to decide whether to call Init.
    QarZebRelationFeatureFactory::nbinit_ = 1;
    QarParmDictionary::GetVolatileFactory(); // sets the constants of the types that the engine's library brought
    SetTracesAndChecks();
    SetVersions();
    SetSwitches();
    ChooseLibraries();
    ReserveNames();
    NameFunctionFamilies();
    QarZebTermFactory::myFactory_.SetLazzyMode(QarZeb::False);
    QarZebMethodDictionary::GetMethodDictionary()->Init(container);
    QarZebCheckManager::NewStaticCheckManager()->Init();
}

void QarZebEngine::End()
{
    // ReserveNames appends to these two lists, so they are deleted here and the next Init fills
    // them from the start.
    QarZebRelationFeatureFactory::DeleteProhibitedSubStrings();
    QarZebRelationFeatureFactory::DeleteKeywords();
    QarZebCompiledText::ForgetAll();
    QarZebRefusals::Take(); // whoever starts the engine again works on other documents
    QarZebMethodDictionary::DeleteStaticMethodDictionary();
    QarZebCheckManager::DeleteStaticCheckManager();
    // Lets go of both shared type handles, so that they don't keep types of this run for the next
    // one.
    QarZebExprServices::PointerType = QarZebExprServices::ValuePointerType = NULL_var;
    QarZebExecutionManagerInternal::Flush();
    QarZebRelationFeatureFactory::nbinit_ = 0;
}
