#include "QarZebBuiltins.h"

void QarZebAddTextFunctions() {}
