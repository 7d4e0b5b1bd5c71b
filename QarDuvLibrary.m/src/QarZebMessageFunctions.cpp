#include "QarZebBuiltins.h"

void QarZebAddMessageFunctions() {}
