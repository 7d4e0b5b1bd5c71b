#include "QarZebSwitches.h"

int QarZebVersion8 = 1;
int QarZebVersion12 = 1;
int QarZebEnhancedParser = 0;
