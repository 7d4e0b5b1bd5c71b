#pragma once

#include "QarBaseUnknown.h"
#include "QarUnicodeString.h"

#include <set>
#include <unordered_map>

// The variables in which a recorded script keeps what it makes. By their names it would find others in a document that
// has such objects already.
class ScriptVariables
{
  public:
    // Gives the object one, which is called like it.
    QarUnicodeString Add(const QarBaseUnknown_var& object, const QarUnicodeString& name);
    // Empty for an object that the script doesn't make.
    QarUnicodeString Find(const QarBaseUnknown_var& object) const;

  private:
    struct Variable {
        QarBaseUnknown_var object; // also when it is deleted: an undo can bring it back
        QarUnicodeString name;
    };

    std::unordered_map<const QarBaseUnknown*, Variable> variables_;
    std::set<QarUnicodeString> taken_ = {"parameters", "relations", "qaros"}; // in small letters
};
