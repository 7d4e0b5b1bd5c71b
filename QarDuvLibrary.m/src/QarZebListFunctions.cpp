#include "QarZebBuiltins.h"

void QarZebAddListFunctions() {}
