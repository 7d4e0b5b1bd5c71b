#pragma once

#include "QarIZebRelationExp.h"
#include "QarIZebSignature.h"

// Whether the text has an attribute or a method that is meant, such as the comment of a parameter. False for one that
// can't be evaluated.
bool QarZebHasMember(const QarIZebRelationExp_var& relation, bool (*isMeant)(const QarIZebSignature& member));
