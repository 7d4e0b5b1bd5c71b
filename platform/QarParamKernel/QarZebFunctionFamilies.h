#pragma once

#include "QarUnicodeString.h"

// Families of functions, as the user reads them. Empty until the engine's start names them.
extern QarUnicodeString QARZEB_SF_ATTRIBUTE, QARZEB_SF_DIRECTION, QARZEB_SF_HOLDER, QARZEB_SF_LINE, QARZEB_SF_MATH,
    QARZEB_SF_MEASURES, QARZEB_SF_METHOD, QARZEB_SF_NONE, QARZEB_SF_OBJECT, QARZEB_SF_PLANE, QARZEB_SF_POINT,
    QARZEB_SF_STRING, QARZEB_SF_WIREFRAME_OPERATORS;
