#include "QarZebBuiltins.h"

void QarZebAddPointerFunctions() {}
