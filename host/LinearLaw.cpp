/*
 * Splits a text such as "2*Travel - 3mm" from left to right into factor, input and offset; the
 * factor is a plain number, while the offset is read as a value of the result's type.
 */
#include "LinearLaw.h"

#include "ParameterText.h"
#include "QarIValue.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "ValueAdvice.h"

static double ReadFactor(const QarUnicodeString& text)
{
    double factor = 0;
    if (!text.GetLengthInChar() || !QarZebContext::AtoR(text, factor))
        throw UnreadableParameter("write A*INPUT + B, where A and B are numbers");
    return factor;
}

static double ReadOffset(const QarUnicodeString& text, const QarIZebType_var& type)
{
    // A temporary parameter of the result's type takes the value, so its unit is handled as for a
    // real parameter before the bare number is fetched.
    const QarIZebParm_var offset = QarParmDictionary::GetVolatileFactory()->CreateParm(type, "");
    offset->Valuate(ReadValue(offset->Type(), text));
    TellOfUnit(offset, text, text);
    return QarIValue_var(offset)->AsReal();
}

LinearLaw LinearLaw::Read(const QarUnicodeString& text, const QarIZebType_var& result)
{
    LinearLaw law;
    std::u16string_view rest = text.Units();
    if (const std::size_t times = FindSign(u"*", rest); times != rest.npos) {
        law.factor = ReadFactor(Trimmed(rest.substr(0, times)));
        rest.remove_prefix(times + 1);
    } else if (rest.starts_with(u'-')) {
        // Only for a minus without "*", as in "-Travel + 3mm"; in "-2*Travel" the sign belongs to
        // the factor's text.
        law.factor = -1;
        rest.remove_prefix(1);
    }
    const std::size_t sign = FindSign(u"+-", rest);
    law.input = ReadName(QarUnicodeString(rest.substr(0, sign)));
    if (sign == rest.npos) return law;
    law.offset = ReadOffset(Trimmed(rest.substr(sign + 1)), result);
    // ReadOffset got the text behind the sign, so a minus is applied here.
    if (rest[sign] == '-') law.offset = -law.offset;
    return law;
}
