/*
 * Defines the process-wide switches with their defaults and reads numbers from the environment.
 * Nothing here joins the two: a default stands until other code assigns the switch.
 */
#include "QarZebSwitches.h"

#include "QarEnvironment.h"
#include "QarZebContext.h"

int QarZebVersion8 = 1;
int QarZebVersion11 = 1;
int QarZebVersion12 = 1;
int QarZebNoPropag = 0;
int QarZebProxyParameters = 0;
int QarZebEnhancedParser = 0;
int QarZebDebugToolkit = 0;
int QarZebNewVerdanDriver = 0;

int QarZebEnvironmentNumber(const char* name)
{
    QarUnicodeString value;
    return QarGetEnvValue(name, &value) == 0 ? QarZebContext::AtoI(value) : 0;
}
