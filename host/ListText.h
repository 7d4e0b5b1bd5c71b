#pragma once

#include "QarIList.h"
#include "QarIZebParm.h"

// The list as a text of the language makes it: List(3kg, "wall", Width). Values stand for themselves, objects of the
// document are called by their names.
QarUnicodeString ShowList(const QarIList_var& list);

// The list that is the parameter's value. Null for any other; a pointer only names its list.
QarIList_var ListIn(const QarIZebParm_var& parameter);
