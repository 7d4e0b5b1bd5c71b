#pragma once

#include "any.h"

#include <functional>
#include <string>
#include <tuple>
#include <vector>

// The operations of an automation interface by their names. A table stands beside each interface; what the interface
// inherits stays in the table of its base:
//
//     QAR_AUTOMATION(QarosCheck)
//         .Get("Severity", &QarosCheck::get_Severity)
//         .Put("Severity", &QarosCheck::put_Severity);
//
// An operation may have several names. A class whose operations stand in no interface is declared as one itself.
class QarAutomationTable
{
  public:
    // With the arguments that go in, as many as the member takes. The result comes in empty.
    using Call = std::function<HRESULT(void* interface, const VARIANT* arguments, any& result)>;
    struct Member {
        const QarAutomationTable* table;
        int kinds; // of the calls that it answers
        int count; // of arguments that go in
        Call call;
    };

    template <class Interface>
    explicit QarAutomationTable(QarInterfaceTag<Interface> interface)
        : id_(QarInterfaceId(interface)), derivesFrom_(&QarNames<Interface>)
    {
    }
    QarAutomationTable(const QarAutomationTable&) = delete;

    // The interface of the object, null when it isn't answered.
    void* FindIn(const QarBaseUnknown& object) const { return object.FindInterface(id_); }

    // What answers such a call, and the interface of the object for it. Letter case is ignored, and the most derived
    // interface comes first. Null for nothing.
    static std::pair<const Member*, void*> Find(const QarBaseUnknown& object, const QarUnicodeString& name, int kinds);
    // All names by which such calls reach the object, sorted; none that only recorded calls use.
    static std::vector<QarUnicodeString> FindNames(const QarBaseUnknown& object, int kinds);

  protected:
    void Add(const std::string& name, int kinds, int count, Call call) const;

  private:
    const IID& id_;
    bool (*derivesFrom_)(const IID& id); // true also for the interface itself
};

// An argument or result as the operation has it. It owns what it refers to until the call is over.
template <class Type>
struct QarAutomationValue {
    Type value{};

    HRESULT Read(const VARIANT& from) { return ReadVariant(from, value); }
    any Take() { return value; }
};

template <>
struct QarAutomationValue<BSTR> {
    BSTR value = nullptr;
    any text;

    HRESULT Read(const VARIANT& from)
    {
        const HRESULT status = VariantChangeType(text.Out(), &from, 0, VT_BSTR);
        value = text->bstrVal;
        return status;
    }
    any Take() { return any::Own({VT_BSTR, {.bstrVal = value}}); }
};

template <>
struct QarAutomationValue<VARIANT> {
    VARIANT value{};

    HRESULT Read(const VARIANT& from)
    {
        value = from; // borrowed
        return S_OK;
    }
    any Take() { return any::Own(value); }
};

template <class Object>
struct QarAutomationValue<Object*> {
    Object* value = nullptr;
    QarVar<Object> object;

    HRESULT Read(const VARIANT& from)
    {
        if (from.vt != VT_DISPATCH) return DISP_E_TYPEMISMATCH;
        value = object = from.pdispVal;
        return value || !from.pdispVal ? S_OK : DISP_E_TYPEMISMATCH;
    }
    any Take() { return QarBaseDispatch_var(QarTake(value)); }
};

// Fills the table of one interface.
template <class Interface>
class QarAutomation : public QarAutomationTable
{
  public:
    QarAutomation() : QarAutomationTable(QarInterfaceTag<Interface>()) {}

    // The last argument of the operation is the result, all others go in. Reading a property changes nothing, so that
    // callers may try it; a function is only called as a method.
    template <class Class, class... Arguments>
    const QarAutomation& Get(const std::string& name, HRESULT (Class::*operation)(Arguments...)) const
    {
        constexpr int count = sizeof...(Arguments) - 1;
        for (const std::string& each : {name, "get_" + name})
            Add(each, DISPATCH_METHOD | DISPATCH_PROPERTYGET, count, Bind<count>(operation));
        return *this;
    }
    template <class Class, class... Arguments>
    const QarAutomation& Function(const std::string& name, HRESULT (Class::*operation)(Arguments...)) const
    {
        constexpr int count = sizeof...(Arguments) - 1;
        Add(name, DISPATCH_METHOD, count, Bind<count>(operation));
        return *this;
    }
    // The last argument is the new value.
    template <class Class, class... Arguments>
    const QarAutomation& Put(const std::string& name, HRESULT (Class::*operation)(Arguments...)) const
    {
        constexpr int count = sizeof...(Arguments);
        Add(name, DISPATCH_PROPERTYPUT, count, Bind<count>(operation));
        Add("put_" + name, DISPATCH_METHOD | DISPATCH_PROPERTYPUT, count, Bind<count>(operation));
        return *this;
    }
    // No result.
    template <class Class, class... Arguments>
    const QarAutomation& Sub(const std::string& name, HRESULT (Class::*operation)(Arguments...)) const
    {
        constexpr int count = sizeof...(Arguments);
        Add(name, DISPATCH_METHOD, count, Bind<count>(operation));
        return *this;
    }

  private:
    template <int In, class Class, class... Arguments>
    static Call Bind(HRESULT (Class::*operation)(Arguments...))
    {
        return [operation](void* interface, const VARIANT* arguments, any& result) {
            const QarVar<Interface> object = static_cast<Interface*>(interface); // the call may delete the component
            std::tuple<QarAutomationValue<std::remove_cvref_t<Arguments>>...> values;
            HRESULT status = S_OK;
            int next = 0;
            [[maybe_unused]] const auto read = [&](auto& value) {
                if (next == In || FAILED(status)) return;
                if (const HRESULT taken = value.Read(arguments[next++]); taken != S_OK) status = taken;
            };
            std::apply([&](auto&... value) { (read(value), ...); }, values);
            if (FAILED(status)) return status;
            const HRESULT done =
                std::apply([&](auto&... value) { return ((*object).*operation)(value.value...); }, values);
            if constexpr (In < sizeof...(Arguments)) result = std::get<In>(values).Take();
            return done == S_OK ? status : done;
        };
    }
};

// Declares the table of an interface, in a .cpp file. It lives as long as the process.
#define QAR_AUTOMATION(Interface)                                                                                      \
    [[maybe_unused]] static const QarAutomation<Interface>& QAR_JOIN(qarAutomation, __LINE__) =                        \
        (*new QarAutomation<Interface>)
