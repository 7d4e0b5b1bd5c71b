#include "QarZebBuiltins.h"

void QarZebAddSearchFunctions() {}
