#pragma once

#include "QarKnowledgeInterfaces.h"

#include <list>
#include <string>

// Types and units as the language sees them, and the libraries that add functions to it.
class QarZebDictionary
{
  public:
    // Null when unknown. Types have one name in all packages.
    QarIZebType_var FindType(const QarUnicodeString& name, const QarUnicodeString& package, int flag) const;
    void AddType(const QarIZebType_var& type);
    // Both or none.
    QarZeb::Boolean FindUnit(const QarUnicodeString& symbol, QarIZebType_var& type, QarIZebUnit_var& unit) const;
    const QarListValQarBaseUnknown_var* Magnitudes() const;
    // Makes volatile parameters.
    QarIZebParmFactory_var GetParmFactory() const;
    // Not null: the dictionary is set up.
    QarBaseUnknown_var GetRoot() const;

    // State of the engine's method dictionary: 0 not done, 1 done, -1 further libraries wanted. With 0 all libraries
    // have to run again, and their functions leave the packages.
    int GetInitMethods() const { return initMethods_; }
    void SetInitMethods(int state);
    // Lets the library add its types and functions, each time it is asked. Null: every offered library that has not run
    // since the state was 0, in the order offered.
    void LoadLibraryWhithoutInitMethods(const char* lateType);
    // Offers a library, the late type of an object that answers QarIAddTypeLibrary.
    static void AddLibrary(const char* lateType);

  private:
    struct Library {
        std::string lateType;
        bool hasRun = false;
    };

    int initMethods_ = 0;
    std::list<Library> offered_; // a library may offer others while it runs
};
