#pragma once

// A switch that the environment sets: its value as a number, 0 when it is unset or no number.
int QarZebEnvironmentNumber(const char* name);

// Switches of the whole process. The engine's start sets them; tests set them, too.

// 0: a drop is sent as a notification of the dropped feature.
extern int QarZebVersion8;
// 0: a relation with features inside becomes synchronous when its text changes.
extern int QarZebVersion12;
// 0: object parameters get their type from their use. 1: they keep their own.
extern int QarZebEnhancedParser;
// 1: an element that is replaced by nothing counts as deleted.
extern int QarZebVersion11;
// 1: no relation evaluates when an input changes, but for symmetric ones.
extern int QarZebNoPropag;
// 0: relations use parameters of other documents through proxies. 1: directly.
extern int QarZebProxyParameters;

// Only other libraries of the suite read these.
extern int QarZebDebugToolkit, QarZebNewVerdanDriver;
