#pragma once

#include "QarBaseUnknown.h"

#include <initializer_list>

// What the runtime knows of a class. QAR_CLASS makes one for each.
struct QarClassInfo {
    const char* name;
    const QarClassInfo* base;
    const char* group;
    bool (*names)(const IID& id); // named in the QAR_CLASS line, or a base of one that is
    QarBaseUnknown* (*create)();  // null result without default constructor
    mutable QarMetaClass* meta = nullptr;

    bool Answers(const IID& id) const { return names(id) || (base && base->Answers(id)); }
    // An object in static storage may be older than the registration of its class.
    QarMetaClass* Meta() const { return meta ? meta : Register(); }

  private:
    QarMetaClass* Register() const;
};

class QarClassRegistration
{
  public:
    explicit QarClassRegistration(const QarClassInfo& info) { info.Meta(); }
};

class QarExtensionRegistration
{
  public:
    QarExtensionRegistration(const QarClassInfo& info, std::initializer_list<const char*> types);
};

// One condition of a class for one interface; each class has a chain of them.
class QarConditionRegistration
{
  public:
    using Condition = int (*)(const QarBaseUnknown_var& object);

    QarConditionRegistration(const QarConditionRegistration*& first, const IID& id, Condition condition);

    static bool Refuses(const QarConditionRegistration* first, const IID& id, const QarBaseUnknown* part);

  private:
    IID id_;
    Condition condition_;
    const QarConditionRegistration* next_;
};

inline bool QarIsOrDerives(const IID&, QarInterfaceTag<void>) { return false; }

// The interface of that number, or one that it derives from.
template <class Interface>
bool QarIsOrDerives(const IID& id, QarInterfaceTag<Interface> interface)
{
    return id == QarInterfaceId(interface) || QarIsOrDerives(id, QarInterfaceBase(interface));
}

template <class... Interfaces>
bool QarNames(const IID& id)
{
    return (QarIsOrDerives(id, QarInterfaceTag<Interfaces>()) || ...);
}

template <class Class>
void* QarFindIn(Class*, const IID&, QarInterfaceTag<void>)
{
    return nullptr;
}

template <class Class, class Interface>
void* QarFindIn(Class* object, const IID& id, QarInterfaceTag<Interface> interface)
{
    if (id == QarInterfaceId(interface)) return static_cast<Interface*>(object);
    return QarFindIn(object, id, QarInterfaceBase(interface));
}

template <class... Interfaces, class Class>
void* QarFindInterface([[maybe_unused]] Class* object, [[maybe_unused]] const IID& id)
{
    void* found = nullptr;
    static_cast<void>(((found = QarFindIn(object, id, QarInterfaceTag<Interfaces>())) || ...));
    return found;
}

template <class Class>
QarBaseUnknown* QarCreate()
{
    if constexpr (std::is_default_constructible_v<Class>)
        return new Class;
    else
        return nullptr;
}

// First line of a class: its name, its base class and the interfaces that it answers itself. Deriving from an interface
// class alone answers nothing.
#define QAR_CLASS(Class, BaseClass, ...)                                                                               \
  public:                                                                                                              \
    static const char* ClassName() { return #Class; }                                                                  \
    static const QarClassInfo& ClassInfo()                                                                             \
    {                                                                                                                  \
        static const QarClassInfo info{#Class, &BaseClass::ClassInfo(), Class::QarGroup, &QarNames<__VA_ARGS__>,       \
                                       &QarCreate<Class>};                                                             \
        return info;                                                                                                   \
    }                                                                                                                  \
    static QarMetaClass* MetaObject() { return ClassInfo().Meta(); }                                                   \
    static QarBaseUnknown* CreateItself() { return QarCreate<Class>(); }                                               \
    static inline const QarConditionRegistration* qarConditions_ = nullptr;                                            \
                                                                                                                       \
  protected:                                                                                                           \
    const QarClassInfo& ObjectClass() const override { return ClassInfo(); }                                           \
    void* OwnInterface(const IID& id) const override                                                                   \
    {                                                                                                                  \
        if (qarConditions_ && QarConditionRegistration::Refuses(qarConditions_, id, this)) return nullptr;             \
        if (void* found = QarFindInterface<__VA_ARGS__>(const_cast<Class*>(this), id)) return found;                   \
        return BaseClass::OwnInterface(id);                                                                            \
    }                                                                                                                  \
                                                                                                                       \
  private:                                                                                                             \
    static inline const QarClassRegistration qarRegistration_{ClassInfo()};

#define QAR_JOIN_(a, b) a##b
#define QAR_JOIN(a, b) QAR_JOIN_(a, b)

// Binds a class as extension to one or several late types or classes. In the .cpp file; runs when the library loads.
#define QAR_EXTENSION(Class, ...)                                                                                      \
    static const QarExtensionRegistration QAR_JOIN(qarExtension, __LINE__)                                             \
    {                                                                                                                  \
        Class::ClassInfo(), { __VA_ARGS__ }                                                                            \
    }

// Makes a class answer an interface only for objects that pass the test; a null object never does.
#define QAR_CONDITION(Class, Interface, test)                                                                          \
    static const QarConditionRegistration QAR_JOIN(qarCondition, __LINE__)                                             \
    {                                                                                                                  \
        Class::qarConditions_, IID_##Interface, test                                                                   \
    }
