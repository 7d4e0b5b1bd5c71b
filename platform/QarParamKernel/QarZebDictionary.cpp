/*
 * Passes questions about types and units on to QarTypeRegistry, and itself keeps the list of
 * offered libraries with a flag for each that has run. AddLibrary fills the list of the one shared
 * dictionary, LoadLibraryWhithoutInitMethods runs libraries and sets their flags, and
 * SetInitMethods(0) clears the flags so that the next load runs them all again.
 */
#include "QarZebDictionary.h"

#include "QarIAddTypeLibrary.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarInstantiateComponent.h"
#include "QarTypeRegistry.h"
#include "QarZebContext.h"
#include "QarZebEquationContext.h"
#include "QarZebTypeDictionary.h"
#include "QarZebUsrFactory.h"

#include <algorithm>

QarZebDictionary* QarZebEquationContext::GetDictionary()
{
    static auto* dictionary = new QarZebDictionary; // never destroyed: statics of other libraries may still ask
    return dictionary;
}

QarIZebType_var QarZebDictionary::FindType(const QarUnicodeString& name, const QarUnicodeString&, int) const
{
    return QarTypeRegistry::Get().FindType(name);
}

void QarZebDictionary::AddType(const QarIZebType_var& type) { QarTypeRegistry::Get().AddType(type); }

QarZeb::Boolean QarZebDictionary::FindUnit(const QarUnicodeString& symbol, QarIZebType_var& type,
                                           QarIZebUnit_var& unit) const
{
    unit = QarTypeRegistry::Get().FindUnit(symbol);
    // The type of a unit is its magnitude, so an unknown symbol clears both outputs.
    type = unit ? QarIZebType_var(unit->Magnitude()) : QarIZebType_var();
    return !!unit;
}

const QarListValQarBaseUnknown_var* QarZebDictionary::Magnitudes() const
{
    return &QarTypeRegistry::Get().Magnitudes();
}

QarIZebParmFactory_var QarZebDictionary::GetParmFactory() const { return QarZebUsrFactory::Current(); }

QarBaseUnknown_var QarZebDictionary::GetRoot() const { return QarZebContext::ObjectType; }

void QarZebDictionary::SetInitMethods(int state)
{
    initMethods_ = state;
    if (state != 0) return;
    // The flags and the functions are reset together: with the flags alone, the next load would
    // add functions beside the old ones; with the functions alone, they would be gone and no
    // library would bring them back.
    for (Library& library : offered_) library.hasRun = false;
    QarZebTypeDictionary::Get().RemoveLibraryFunctions();
}

void QarZebDictionary::LoadLibraryWhithoutInitMethods(const char* lateType)
{
    if (!lateType) {
        // A library may call AddLibrary while it runs here. Appending to a std::list keeps
        // iterators and c_str() pointers of other entries valid, and the loop still reaches the
        // new entry: if the last library offers another, that one runs next.
        for (const Library& library : offered_)
            if (!library.hasRun) LoadLibraryWhithoutInitMethods(library.lateType.c_str());
        return;
    }
    // Set before the library runs, so that a nested call with null doesn't start it again. It is
    // set as well when the object can't be made, which then isn't tried again by such calls until
    // the state is 0. A library that was never offered runs too, but leaves no flag.
    for (Library& library : offered_)
        if (library.lateType == lateType) library.hasRun = true;
    const auto types = QarInstantiateComponent<QarIAddTypeLibrary>(lateType);
    if (!types) return;
    // Needs a name: a temporary would end before Add is called.
    const QarZebTypeDictionary::LibraryRun run;
    types->Add();
}

void QarZebDictionary::AddLibrary(const char* lateType)
{
    std::list<Library>& offered = QarZebEquationContext::GetDictionary()->offered_;
    const auto isSame = [&](const Library& library) { return library.lateType == lateType; };
    // Compared by text. A library offered again keeps its place and its flag, so it doesn't run
    // twice.
    if (std::ranges::none_of(offered, isSame)) offered.push_back({lateType});
}
