#include "QarZebMajordomeGenerative.h"

#include "QarParmDictionary.h"
#include "QarZebValueServices.h"

QarZebMajordomeGenerative::QarZebMajordomeGenerative(const QarListValQarBaseUnknown_var* candidates,
                                                     QarZeb::Boolean byName, const QarIParmPublisher_var& publisher,
                                                     const QarListValQarBaseUnknown_var* inputs,
                                                     const QarListValQarUnicodeString& names, int)
    : QarZebMajordomeParm(candidates, byName, publisher)
{
    if (inputs) inputs_ = *inputs;
    for (const QarUnicodeString& name : names) names_.Add(QarZebValueServices::SuppressBackQuote(name));
}

QarZebMajordomeGenerative::QarZebMajordomeGenerative(const QarListValQarBaseUnknown_var* candidates,
                                                     QarZeb::Boolean byName, const QarIParmPublisher_var& publisher,
                                                     const QarListValQarISpecObject_var& inputs,
                                                     const QarListValQarUnicodeString& names)
    : QarZebMajordomeGenerative(candidates, byName, publisher, nullptr, names)
{
    for (const QarISpecObject_var& input : inputs) inputs_.Append(input);
}

QarIZebFvar_var QarZebMajordomeGenerative::FindParameter(const QarUnicodeString& name, int position, int decoded)
{
    QarUnicodeString key = name;
    if (!decoded) DecodeParameterName(name, position, key);
    const int i = names_.Find(key) + 1;
    if (!i || i > inputs_.Size()) return QarZebMajordomeParm::FindParameter(name, position, decoded);
    const QarIZebParm_var parameter = inputs_[i];
    // Each reference to a parameter is an argument of its own.
    int place = parameter ? -1 : FindUsed(key);
    if (place < 0) {
        const QarIZebType_var type = parameter ? parameter->Type() : QarParmDictionary::FeatureType;
        place = Use(key, type, QarIZebArg::InOut, parameter);
    }
    return Refer(place, name, position);
}
