#include "QarZebBuiltins.h"

void QarZebAddValueAttributes() {}
