#include "AutoInit.h"

QarBaseDispatch* AutoInit::GetApplication() { return nullptr; }
