#include "QarZebEngine.h"

#include "QarParmDictionary.h"
#include "QarZebCheckManager.h"
#include "QarZebCondition.h"
#include "QarZebExecutionManager.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebMethodDictionary.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebSwitches.h"
#include "QarZebTermFactory.h"

int QarJuxParserVersion = 4;
int QarJuxForceLastParserVersion = 0;
int ZEB_V17 = 0;

namespace
{
bool IsOn(const char* name) { return QarZebEnvironmentNumber(name) != 0; }

void SetTracesAndChecks()
{
    QarZebExprFactory& factory = *QarZebExprFactory::ExprFactory;
    factory.StaticCheck(IsOn("ZEB_STATIC_CHECK"));
    factory.DynamicCheck(IsOn("ZEB_DYNAMIC_CHECK"));
    factory.EvaluationTrace(QarZebEnvironmentNumber("ZEB_EVAL_TRACES"));
    factory.ParseTrace(IsOn("ZEB_PARSE_TRACES"));
}

void SetVersions()
{
    QarZebVersion8 = QarZebVersion12 = QarJuxVersion16 = 1;
    const int version = QarZebEnvironmentNumber("ZEB_PARSER_VERSION");
    QarJuxParserVersion = version >= 1 && version <= 3 ? version : 4;
    QarZebExprServices::LanguageVersion = QarJuxParserVersion;
    QarJuxForceLastParserVersion = IsOn("ZEB_FORCE_LAST_PARSER_VERSION");
    if (IsOn("ZEB_OLD_PARSER")) QarZebEnhancedParser = 1;
    if (IsOn("ZEB_V17")) ZEB_V17 = 1;
}
} // namespace

void QarZebEngine::Init(const QarIContainer_var& container)
{
    QarZebRelationFeatureFactory::nbinit_ = 1;
    QarParmDictionary::GetVolatileFactory(); // sets the constants of the types that the engine's library brought
    SetTracesAndChecks();
    SetVersions();
    QarZebTermFactory::myFactory_.SetLazzyMode(QarZeb::False);
    QarZebMethodDictionary::GetMethodDictionary()->Init(container);
    QarZebCheckManager::NewStaticCheckManager()->Init();
}

void QarZebEngine::End()
{
    QarZebCondition::ForgetAll();
    QarZebMethodDictionary::DeleteStaticMethodDictionary();
    QarZebCheckManager::DeleteStaticCheckManager();
    QarZebExprServices::PointerType = QarZebExprServices::ValuePointerType = NULL_var;
    QarZebExecutionManagerInternal::Flush();
    QarZebRelationFeatureFactory::nbinit_ = 0;
}
