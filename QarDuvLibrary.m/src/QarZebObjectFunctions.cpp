#include "QarZebBuiltins.h"

void QarZebAddObjectFunctions() {}

void QarZebAddExtensionFunction() {}
