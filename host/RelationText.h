#pragma once

#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarIZebType.h"

#include <stdexcept>

// Reads the text of a relation of that kind, and adds the parameters of the document that it names to the candidates.
// So nothing need be made or changed to find a mistake, and all other parameters cost nothing. The output is what a
// formula computes. Throws UnreadableRelation.
void ReadRelation(const QarIZebType_var& kind, const QarIZebParm_var& output, const QarUnicodeString& text,
                  const QarISpecObject_var& root, QarListValQarBaseUnknown_var& candidates);

// What the present error scope has recorded.
class UnreadableRelation : public std::runtime_error
{
  public:
    UnreadableRelation();
};
