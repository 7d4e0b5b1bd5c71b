/*
 * Describes one argument of a function by its type, name and mode, shows it as text, and decides
 * whether another argument may stand in its place.
 */
#include "QarZebArg.h"

#include "QarAssertion.h"

QarZebArg::QarZebArg(const QarIZebType_var& type, const QarUnicodeString& name, Mode mode)
    : QarZebExprComponent(type, name), mode_(mode)
{
}

const char* QarZebArg::ModeName() const
{
    switch (mode_) {
    case In:
        return "in";
    case Out:
        return "out";
    case InOut:
        return "in-out";
    default:
        return "undefined";
    }
}

QarUnicodeString QarZebArg::Show(int level) const
{
    QarUnicodeString text;
    if (IsNamed()) text = Name() + ": ";
    // The input mode goes unmentioned, so an input x of type Real shows as "x: Real" and an output
    // as "x: out Real".
    if (mode_ > In) text += QarUnicodeString(ModeName()) + " ";
    const QarIZebType_var type = Type();
    if (type) text += level == 0 ? type->Name() : type->UserName();
    return text;
}

QarZeb::Boolean QarZebArg::Match(const QarIZebArg_var& other) const
{
    QAR_ASSERT(other != NULL_var);
    const QarIZebType_var type = other->Type();
    QAR_ASSERT(type != NULL_var);
    // The other type must be the same or derived. An input then accepts whatever isn't itself a
    // pure input, while an in-out accepts only an output.
    if (!type->IsaKindOf(Type()) || other->GetMode() == In) return false;
    return mode_ == In || (mode_ == InOut && other->GetMode() == Out);
}
