/*
 * Lets a formula text name the arguments of an action besides parameters. UseName gives such an
 * argument a variable without a parameter and a new name that holds its place, such as #Ext2_.
 * MaySet later reads the place back from that name to look up the declared mode. Other names go on
 * to the base class.
 */
#include "QarZebMajordomeAction.h"

#include "QarZebContext.h"
#include "QarZebSpelling.h"
#include "QarZebValueServices.h"

#include <algorithm>

static const QarUnicodeString prefix = "#Ext";

QarZebMajordomeAction::QarZebMajordomeAction(const QarListValQarBaseUnknown_var* candidates, QarZeb::Boolean byName,
                                             const QarIParmPublisher_var& publisher, const QarIZebSignature_var& action,
                                             const QarListValQarBaseUnknown_var& others)
    : QarZebMajordomeParm(candidates, byName, publisher, others)
{
    if (action && action->Prototype()) arguments_ = *action->Prototype();
    for (const QarIZebArg_var argument : arguments_)
        names_.Add(QarZebValueServices::SuppressBackQuote(argument->Name()));
}

static int PlaceIn(const QarUnicodeString& name)
{
    // Places count from 1, so 0 can mean that the name has no place; negative numbers become 0,
    // too.
    if (name.SearchSubString(prefix) != 0) return 0;
    return std::max(QarZebContext::AtoI(name.SubString(prefix.GetLengthInChar(), -1)), 0);
}

int QarZebMajordomeAction::PlaceOf(const QarIZebArg_var& argument) { return PlaceIn(argument->Name()); }

int QarZebMajordomeAction::FindArgument(const QarUnicodeString& name) const
{
    // What already names a parameter by its place is not an argument.
    if (FindPlace(name)) return 0;
    const int place = PlaceIn(name);
    return place ? place : names_.Find(name, Form()) + 1;
}

int QarZebMajordomeAction::UseName(const QarUnicodeString& name)
{
    // A name already in use goes to the base, which gives its existing variable again.
    const int i = FindUsed(name) < 0 ? FindArgument(name) : 0;
    // With two arguments, a name that asks for the third is treated like an ordinary name.
    if (!i || i > arguments_.Size()) return QarZebMajordomeParm::UseName(name);
    const QarUnicodeString newName = prefix + QarNumberText(i) + "_";
    // The variable is InOut whatever the action declares; MaySet keeps to the declared mode.
    return Use(name, QarIZebArg_var(arguments_[i])->Type(), QarIZebArg::InOut, NULL_var, newName);
}

bool QarZebMajordomeAction::MaySet(const QarIZebTerm_var& target)
{
    const Used* used = IsNewText() && arguments_.Size() ? Find(target) : nullptr;
    const int i = used && !used->parameter ? PlaceIn(used->newName) : 0;
    return !i || QarIZebArg_var(arguments_[i])->GetMode() != QarIZebArg::In;
}

void QarZebMajordomeAction::CompareNames(QarZebSpelling& spelling)
{
    for (const QarUnicodeString& name : names_.Keys()) spelling.Compare(name);
    QarZebMajordomeParm::CompareNames(spelling);
}

QarListValQarBaseUnknown_var* QarZebMajordomeAction::DeduceParms()
{
    QarListValQarBaseUnknown_var* parameters = QarZebMajordomeParm::DeduceParms();
    // Arguments of the action left null entries. Going backwards, a removal doesn't shift those
    // still to be checked.
    for (int i = parameters->Size(); i; --i)
        if (!(*parameters)[i]) parameters->RemovePosition(i);
    return parameters;
}
