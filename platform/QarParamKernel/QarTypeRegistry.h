#pragma once

#include "QarKnowledgeInterfaces.h"
#include "QarMetaClass.h"
#include "QarZebMKSUnit.h"

#include <map>
#include <unordered_map>

// All types, magnitudes and units of the process by name. Every dictionary is a door to it. Whoever asks first makes
// it, with the kernel's own types and their constants; it is never destroyed, since handles in static storage use it.
class QarTypeRegistry
{
  public:
    static QarTypeRegistry& Get()
    {
        QarTypeRegistry& registry = Make();
        if (registry.bindings_ != QarMetaClass::CountOfBindings()) registry.AddKnowledgeTypes();
        return registry;
    }

    // Runs the libraries that declare types, unless they have run. The engine sets it when it loads.
    static void SetLibraries(void (*run)()) { runLibraries_ = run; }

    // By name or, for some, second name. Null when no library declares it either.
    QarIZebType_var FindType(const QarUnicodeString& name) const;
    // A name keeps the type that it got first.
    void AddType(const QarIZebType_var& type);
    // By all their names, in no order.
    const std::unordered_map<QarUnicodeString, QarIZebType_var>& Types() const { return types_; }

    // In the order that decides which one a unit without a name of its own gets.
    const QarListValQarBaseUnknown_var& Magnitudes() const { return magnitudes_; }
    // The magnitude that measures exactly this, or null.
    QarIZebMagnitude_var FindMagnitude(const QarZebMKSUnit::Exponents& exponents) const;
    // By its symbol, which belongs to one magnitude. Null when unknown.
    QarIZebUnit_var FindUnit(const QarUnicodeString& symbol) const;

  private:
    static QarTypeRegistry& Make();
    QarTypeRegistry();
    void AddTree();
    void AddMagnitudes();
    // Sets the constants of the types that the engine makes of start-ups.
    void AddKnowledgeTypes();

    static inline void (*runLibraries_)() = nullptr;

    std::unordered_map<QarUnicodeString, QarIZebType_var> types_;
    std::unordered_map<QarUnicodeString, QarIZebUnit_var> units_;
    std::map<QarZebMKSUnit::Exponents, QarIZebMagnitude_var> measuring_;
    QarListValQarBaseUnknown_var magnitudes_;
    unsigned bindings_ = 0; // when the types of knowledge objects were last looked for
};
