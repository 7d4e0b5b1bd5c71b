#pragma once

#include "QarIZebParm.h"
#include "QarIZebRelation.h"
#include "QarIZebType.h"

#include <span>

// An attribute that values have in the language, whatever they are the value of: Length.ToleranceMin, also on the left
// of an assignment.
struct QarZebValueAttribute {
    enum Flag : unsigned {
        UnitOfOwner = 1, // a bound of a length is a length
        OfPointers = 2   // a value pointer has it, too: that of the value it points at
    };

    const char* name;
    const QarIZebType_var& owner;
    const QarIZebType_var& type;
    // Reads it into `value`, or sets it from there. The relation may be null. E_FAIL when the owner has none.
    HRESULT (*access)
    (QarZeb::Boolean read, const QarIZebParm_var& owner, const QarIZebParm_var& value,
     const QarIZebRelation_var& relation);
    unsigned flags = 0;

    bool Has(Flag flag) const { return (flags & flag) != 0; }

    static std::span<const QarZebValueAttribute> All();
    static const QarZebValueAttribute* Find(const QarUnicodeString& name);
    // Gives what stands for such an attribute the unit of the owner.
    static void GiveUnit(const QarIZebParm_var& owner, const QarIZebParm_var& value);
};
