#pragma once

#include <cstdint>

// Identifies an interface by a number that follows from its name alone, so every library has the same one.
class IID
{
  public:
    constexpr IID() = default;
    constexpr explicit IID(const char* name) : number_(Hash(name)), name_(name) {}

    const char* GetName() const { return name_; }
    constexpr std::uint64_t Number() const { return number_; }

    friend constexpr bool operator==(const IID& a, const IID& b) { return a.number_ == b.number_; }

  private:
    static constexpr std::uint64_t Hash(const char* text)
    {
        std::uint64_t hash = 0xcbf29ce484222325u; // FNV-1a
        for (; *text; ++text) hash = (hash ^ static_cast<unsigned char>(*text)) * 0x100000001b3u;
        return hash;
    }

    std::uint64_t number_ = 0;
    const char* name_ = "";
};

// Identifies a class of another library in the same way.
using CLSID = IID;

// Finds a declared interface by name; 0 for a name that no library declares.
int QueryDicoIIDNameByName(const char* interfaceName, IID& id);

template <class Interface>
class QarVar;

// Stands for an interface class where QAR_INTERFACE tells what the runtime knows of it.
template <class Interface>
struct QarInterfaceTag {
};

template <class Class>
concept QarIsInterface = requires
{
    QarInterfaceId(QarInterfaceTag<Class>());
};

class QarDeclaredInterface
{
  public:
    explicit QarDeclaredInterface(const IID& id);

  private:
    friend int QueryDicoIIDNameByName(const char* interfaceName, IID& id);

    const IID& id_;
    const QarDeclaredInterface* next_;
};

template <class Base = void>
using QarBaseInterface = Base;

// Declares an interface, its handle QarIX_var and its identifier IID_QarIX. An interface that derives from another one
// names it: QAR_INTERFACE(QarosLaw, QarosRelation). Who answers it answers that one, too.
#define QAR_INTERFACE(Interface, ...)                                                                                  \
    class Interface;                                                                                                   \
    using Interface##_var = QarVar<Interface>;                                                                         \
    inline constexpr IID IID_##Interface{#Interface};                                                                  \
    constexpr const IID& QarInterfaceId(QarInterfaceTag<Interface>) { return IID_##Interface; }                        \
    [[maybe_unused]] constexpr QarInterfaceTag<QarBaseInterface<__VA_ARGS__>> QarInterfaceBase(                        \
        QarInterfaceTag<Interface>)                                                                                    \
    {                                                                                                                  \
        return {};                                                                                                     \
    }                                                                                                                  \
    inline const QarDeclaredInterface QarDeclared##Interface { IID_##Interface }

// First line of an interface class: gives it its name, as QarIX::ClassName().
#define QAR_INTERFACE_CLASS(Interface)                                                                                 \
  public:                                                                                                              \
    static const char* ClassName() { return IID_##Interface.GetName(); }

QAR_INTERFACE(QarBaseUnknown);
