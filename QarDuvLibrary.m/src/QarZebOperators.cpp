#include "QarZebBuiltins.h"

void QarZebAddOperators() {}
