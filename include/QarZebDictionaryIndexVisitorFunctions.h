#pragma once

#include "QarZebDictionaryIndexVisitor.h"
#include "QarZebFunctionAsText.h"

// Describes the functions of all packages, for libraries that list them.
class QarZebDictionaryIndexVisitorFunctions : public QarZebDictionaryIndexVisitor
{
  public:
    void visit(QarZebDictionaryIndexElement& element) override;

    const QarListValQarZebFunctionAsText& getFcts() const { return functions_; }

  private:
    QarListValQarZebFunctionAsText functions_;
};
