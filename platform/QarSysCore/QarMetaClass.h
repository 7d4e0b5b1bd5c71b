#pragma once

#include "QarBaseUnknown.h"

#include <string>
#include <vector>

// One record for each class that declares an interface, linked in order of registration.
struct QarClassRecord {
    const char* name;
    QarClassRecord* next;
};

// A late type or a class by its name: the tree that they form, and the extensions that are bound to them. Lives as long
// as the process.
class QarMetaClass
{
  public:
    static QarMetaClass* Declare(const char* lateType, const char* base);
    static QarMetaClass* Find(const char* name);
    static QarClassRecord* ListOfSupportedClass(const char* interfaceName);
    // Grows when a library that is loaded binds its extensions: objects may answer more than before.
    static unsigned CountOfBindings() { return bindings_; }

    const char* GetName() const { return name_.c_str(); }
    // Null at the top.
    const QarMetaClass* GetBase() const { return base_; }
    int IsAKindOf(const QarMetaClass* other) const;
    int IsAKindOf(const char* name) const;

    // Classes of the extensions that answer the interface, most derived type first.
    using Extensions = std::vector<const QarClassInfo*>;
    const Extensions& FindExtensions(const IID& id)
    {
        const Extensions* known = Slot(id.Number()).extensions;
        return known ? *known : Answer(id);
    }

    // Where the components of a late type have an interface. It is the same for all whose main objects are of one kind,
    // unless a condition asks the object.
    struct Place {
        const void* kind = nullptr;              // of the main object; null: not known
        const void* partKind = nullptr;          // of the part that answers
        const QarClassInfo* extension = nullptr; // which that is; null: the main object
        std::ptrdiff_t offset = 0;               // in that part
        bool isNowhere = false;                  // no part answers it
    };
    const Place& FindPlace(const IID& id) { return Slot(id.Number()).place; }
    // What a query has found that began with this version.
    void KeepPlace(const IID& id, const Place& place, unsigned version);
    // Grows when something is registered, after which components may answer in another way.
    static unsigned Version() { return version_; }
    // The interface may be answered by one object and not by another one like it.
    static void NoteCondition(const IID& id);

    // The class of that name, or null for a late type.
    const QarClassInfo* GetClass() const { return class_; }

  private:
    friend struct QarMetaClassRegistry;
    friend class QarExtensionRegistration;

    explicit QarMetaClass(const char* name) : name_(name) {}
    void SetBase(QarMetaClass& base);
    void FillExtensions(const IID& id, Extensions& found) const;

    // What was found for an interface; the first query fills it.
    struct alignas(64) Known { // read at once
        std::uint64_t interface = 0;
        const Extensions* extensions = nullptr;
        Place place = {};
    };
    using Answers = std::vector<Known>;

    const Extensions& Answer(const IID& id);
    Known& Slot(std::uint64_t interface)
    {
        std::size_t i = interface & (answers_.size() - 1);
        while (answers_[i].interface != interface && answers_[i].extensions) i = (i + 1) & (answers_.size() - 1);
        return answers_[i];
    }
    void Grow();

    static inline unsigned bindings_ = 0, version_ = 0;

    std::string name_;
    QarMetaClass* base_ = nullptr;
    const QarClassInfo* class_ = nullptr;
    Extensions bound_;
    Answers answers_ = Answers(1); // hashed by the interface's number, size a power of two, never full
    std::size_t used_ = 0;
};
