#pragma once

#include "QarZebParserRelation.h"

// The text of a law, which has to be a function of one variable.
class QarZebParserLaw : public QarZebParserRelation
{
  public:
    using QarZebParserRelation::QarZebParserRelation;

  protected:
    QarZeb::Boolean Edit(const QarUnicodeString& text, bool isPresent, const Reading& read) override;
};
