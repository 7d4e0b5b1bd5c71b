#include "QarZebBuiltins.h"

void QarZebAddConstants() {}
