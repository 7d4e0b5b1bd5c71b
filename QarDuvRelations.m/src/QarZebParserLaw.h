#pragma once

#include "QarZebParseException.h"
#include "QarZebParserRelation.h"

// The text of a law, which has to be a function of one variable.
class QarZebParserLaw : public QarZebParserRelation
{
  public:
    using QarZebParserRelation::QarZebParserRelation;

    QarZeb::Boolean Validate(const QarUnicodeString& text, QarListValQarBaseUnknown_var* candidates) override;
};

// Whether a law with these parameters is a function of one variable: the formal ones stand for that and the result, and
// whoever calls the law puts others in their places. If not, the error manager has heard why.
std::unique_ptr<QarZebParseError> QarZebCheckLaw(const QarListValQarBaseUnknown_var& inputs,
                                                 const QarListValQarBaseUnknown_var& outputs,
                                                 const QarListValQarBaseUnknown_var& formal);
