#pragma once

#include "QarDocument.h"
#include "QarIZebParm.h"
#include "QarIZebRelationExp.h"
#include "SumRelation.h"

// A document whose relations are made from texts, as a user makes them: over all parameters, by their names.
class KnownDocument
{
  public:
    KnownDocument();
    KnownDocument(const KnownDocument&) = delete;
    ~KnownDocument();

    QarDocument& Get() const { return *document_; }
    QarIZebParm_var AddLength(const char* name, double value) { return MakeLength(*document_, name, value); }
    // All of the document, which texts may name.
    QarListValQarBaseUnknown_var Parameters() const;
    // Null for a text that doesn't parse.
    QarIZebRelation_var AddFormula(const QarIZebParm_var& output, const char* body);
    QarIZebRelation_var AddRule(const char* body);
    QarIZebRelation_var AddCheck(const char* body);

  private:
    QarDocument* document_;
};
