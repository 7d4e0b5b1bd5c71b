#pragma once

#include "QarSpecValue.h"

class QarContainer;

// Whether a feature is what all that it depends on makes of it. The numbers stand in files.
enum class QarSpecState : char {
    Outdated = 0,
    UpToDate = 1,
    InDoubt = 2, // something that it depends on may change when that is brought up to date
    Failed = 3   // outdated, and nothing has changed since the last attempt to bring it up to date
};

// One change of a feature, but for its mark, as a state that it can take on. Putting it in place takes the present
// state out, so that the same change is undone and done again (QarSpecObject::Exchange).
struct QarSpecChange {
    // All that an attribute holds.
    struct Value {
        QarISpecAttrKey* key;
        QarSpecValue value;
    };
    // One entry, in its place.
    struct Entry {
        QarISpecAttrKey* key;
        int index;
        QarSpecEntry entry;
    };
    // An entry that comes to a list or, when `comes` is not set, leaves it.
    struct ListEdit {
        QarISpecAttrKey* key;
        int index;
        bool comes;
        QarSpecEntry entry;
    };
    // Whether the feature has the attribute, and with which quality.
    struct Declaration {
        QarISpecAttrKey* key;
        bool has;
        int quality;
    };
    struct Name {
        QarUnicodeString text;
    };
    struct DisplayName {
        QarUnicodeString text;
    };
    // Who holds the feature as component, and in which attribute.
    struct Father {
        QarVar<QarSpecObject> feature;
        QarISpecAttrKey* key;
    };
    struct Property {
        QarUnicodeString name;
        int value;
    };
    // The container in which the feature is; null: it is in none.
    struct Existence {
        QarContainer* container;
        bool isDeletion = false;                    // else the feature is made
        std::vector<std::uint64_t> references = {}; // since when it refers to others, for one that comes back
    };

    template <class State>
    QarSpecChange(State state) : state(std::move(state))
    {
    }

    std::variant<Value, Entry, ListEdit, Declaration, Name, DisplayName, Father, Property, Existence> state;
};

#include "QarSpecObject.h"
