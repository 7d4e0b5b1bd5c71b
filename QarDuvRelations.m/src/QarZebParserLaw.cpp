#include "QarZebParserLaw.h"

#include "QarIZebLaw.h"
#include "QarZebCheckLaw.h"

QarZeb::Boolean QarZebParserLaw::Edit(const QarUnicodeString& text, const Reading& read)
{
    return valid_ = QarZebParserRelation::Edit(text, read) &&
                    QarZebCheckLaw(*relation_->InParameters(), *relation_->OutParameters(),
                                   QarFormalParametersOf(relation_));
}
