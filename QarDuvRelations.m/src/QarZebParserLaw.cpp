#include "QarZebParserLaw.h"

#include "QarIZebLaw.h"
#include "QarZebCheckLaw.h"

QarZeb::Boolean QarZebParserLaw::Edit(const QarUnicodeString& text, bool isPresent, const Reading& read)
{
    return valid_ = QarZebParserRelation::Edit(text, isPresent, read) &&
                    QarZebCheckLaw(*relation_->InParameters(), *relation_->OutParameters(),
                                   QarFormalParametersOf(relation_));
}
