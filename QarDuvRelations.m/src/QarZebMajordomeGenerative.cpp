/*
 * Binds names in a text to inputs by place: the name at place n stands for the input at place n.
 * UseName tries this pairing first and leaves other names to the base class. An input may be null;
 * its name then becomes an argument without a parameter.
 */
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
    // Lookups come with decoded names, so back quotes are taken off here as well.
    for (const QarUnicodeString& name : names) names_.Add(QarZebValueServices::SuppressBackQuote(name));
}

QarZebMajordomeGenerative::QarZebMajordomeGenerative(const QarListValQarBaseUnknown_var* candidates,
                                                     QarZeb::Boolean byName, const QarIParmPublisher_var& publisher,
                                                     const QarListValQarISpecObject_var& inputs,
                                                     const QarListValQarUnicodeString& names)
    : QarZebMajordomeGenerative(candidates, byName, publisher, nullptr, names)
{
    // The other constructor was given no inputs, so the list is still empty and keeps step with
    // the names.
    for (const QarISpecObject_var& input : inputs) inputs_.Append(input);
}

int QarZebMajordomeGenerative::UseName(const QarUnicodeString& name)
{
    const int i = names_.Find(name, Form()) + 1;
    // A name beyond the last input has nothing to stand for and is looked up in the usual way.
    if (!i || i > inputs_.Size()) return QarZebMajordomeParm::UseName(name);
    const QarIZebParm_var parameter = inputs_[i];
    // A null input has one variable, which later references share.
    if (!parameter && FindUsed(name) >= 0) return FindUsed(name);
    // Each reference to a parameter is an argument of its own.
    return Use(name, parameter ? parameter->Type() : QarParmDictionary::FeatureType, QarIZebArg::InOut, parameter);
}
