#include "QarZebParmServices.h"

int QarZebParmServices::evaluationForced_ = 0;
