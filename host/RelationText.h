#pragma once

#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarIZebType.h"

#include <stdexcept>

// Reads the text of a relation of that kind, before anything is made or changed. The parameters of the document that it
// names join the candidates; what else the document holds costs nothing. The output is that of a formula. Throws
// UnreadableRelation.
void ReadRelation(const QarIZebType_var& kind, const QarIZebParm_var& output, const QarUnicodeString& text,
                  const QarISpecObject_var& root, QarListValQarBaseUnknown_var& candidates);

class UnreadableRelation : public std::runtime_error
{
    using std::runtime_error::runtime_error;
};
