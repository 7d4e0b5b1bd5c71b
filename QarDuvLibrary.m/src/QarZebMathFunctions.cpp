#include "QarZebBuiltins.h"

void QarZebAddMathFunctions() {}
