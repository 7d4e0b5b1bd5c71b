#pragma once

#include "QarInterface.h"

#include <concepts>
#include <type_traits>
#include <utility>

// The null handle. It has a type of its own, since nullptr would fit texts, too.
struct QarNullVar {
};
inline constexpr QarNullVar NULL_var;

[[noreturn]] void QarThrowNullVar();

template <class Class>
concept QarIsComponent = std::is_class_v<Class> && std::is_base_of_v<QarBaseUnknown, Class>;

template <class Class>
concept QarIsWhole = requires
{
    sizeof(Class);
};

// Asked where a handle ends, so that a missing include shows there. By itself the compiler looks into a destructor at
// the end of the file, where another header may have brought what is missing.
template <class Class>
consteval bool QarIsIncluded()
{
    if constexpr (QarIsInterface<Class>) static_assert(QarIsWhole<Class>, "include the header of this interface");
    return true;
}

// A counted handle on a component, seen through one of its interfaces (QarIX_var) or through its class. Made from a
// handle or pointer of another type it asks the component for the interface, and is null when that is not answered.
template <class Class>
class QarVar
{
  public:
    QarVar() = default;
    QarVar(QarNullVar) {}
    QarVar(const QarVar& other) : object_(other.object_)
    {
        if (object_) object_->AddRef();
    }
    QarVar(QarVar&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    template <class Other>
    requires std::same_as<std::remove_const_t<Other>, Class> || QarIsComponent<Other> QarVar(Other* object)
        : object_(Ask(object))
    {
    }
    template <class Other>
    QarVar(const QarVar<Other>& other) : object_(Ask(other.object_))
    {
    }
    ~QarVar() noexcept(QarIsIncluded<Class>())
    {
        if (object_) object_->Release();
    }

    QarVar& operator=(const QarVar& other) { return *this = QarVar(other); }
    QarVar& operator=(QarVar&& other) noexcept
    {
        // The former object goes last: its destructor may look at this handle.
        QarVar former(std::exchange(object_, std::exchange(other.object_, nullptr)), Taken());
        return *this;
    }

    Class* operator->() const
    {
        if (!object_) [[unlikely]]
            ThrowErrorNullVar();
        return object_;
    }
    Class& operator*() const { return *operator->(); }

    // Without a reference; not from a temporary handle, whose object may be gone at the end of the line.
    operator Class*() const& { return object_; }
    operator Class*() const&& = delete;
    explicit operator bool() const { return object_ != nullptr; }
    bool operator!() const { return !object_; }

    [[noreturn]] static void ThrowErrorNullVar() { QarThrowNullVar(); }

    // The same component, however it was reached, also once it is deleted.
    template <class Other>
    friend bool operator==(const QarVar& a, const QarVar<Other>& b)
    {
        return Identity(a.object_) == Identity(static_cast<Other*>(b));
    }
    template <class Other>
    requires std::same_as<std::remove_const_t<Other>, Class> || QarIsComponent<Other>
    friend bool operator==(const QarVar& a, Other* b) { return Identity(a.object_) == Identity(b); }
    friend bool operator==(const QarVar& a, QarNullVar) { return !a.object_; }

  private:
    template <class Other>
    friend class QarVar;
    template <class Other>
    friend QarVar<Other> QarTake(Other* object);

    struct Taken {
    };
    QarVar(Class* object, Taken) : object_(object) {}

    template <class Other>
    static Class* Ask(Other* object)
    {
        if (!object) return nullptr;
        Class* found;
        if constexpr (std::is_same_v<std::remove_const_t<Other>, Class> || std::is_same_v<Class, QarBaseUnknown> ||
                      !QarIsInterface<Class>)
            found = const_cast<std::remove_const_t<Other>*>(object);
        else
            found = static_cast<Class*>(object->FindInterface(QarInterfaceId(QarInterfaceTag<Class>())));
        if (found) found->AddRef();
        return found;
    }

    template <class Other>
    static const QarBaseUnknown* Identity(const Other* object)
    {
        return object ? object->Identity() : nullptr;
    }

    Class* object_ = nullptr;
};

// A handle that takes over the reference of a raw result or out pointer. One that is made from the pointer itself adds
// another, and the object never goes.
template <class Class>
QarVar<Class> QarTake(Class* object)
{
    return QarVar<Class>(object, typename QarVar<Class>::Taken());
}

// The pointer with a reference for the caller, as raw results carry it.
template <class Class>
Class* QarGive(const QarVar<Class>& handle)
{
    if (handle) handle->AddRef();
    return handle;
}

// A new object in a handle that holds its only reference.
template <class Class, class... Arguments>
QarVar<Class> QarMake(Arguments&&... arguments)
{
    return QarTake(new Class(std::forward<Arguments>(arguments)...));
}
