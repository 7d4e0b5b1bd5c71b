#pragma once

#include "QarStatus.h"
#include "QarVar.h"

#include <cstddef>
#include <cstdint>
#include <vector>

class QarCallbackManager;
class QarMetaClass;
class QarSysWeakRef;
struct QarClassInfo;
struct QarComponentState;
struct QarSubscriptions;

// Base of every counted object. A component is a main object and the extensions that are bound to its late type or
// class; each of these parts derives from QarBaseUnknown. Parts count their own references, and a part that is held
// holds the main object. Always a virtual base.
class QarBaseUnknown
{
  public:
    // A new object has one reference, which its maker gives back once a handle holds it (QarMake does both).
    QarBaseUnknown() : main_(this) {}
    QarBaseUnknown(const QarBaseUnknown&) : QarBaseUnknown() {}
    QarBaseUnknown& operator=(const QarBaseUnknown&) { return *this; }
    virtual ~QarBaseUnknown();

    int AddRef()
    {
        if (references_ == 0) main_->AddRef();
        return ++references_;
    }
    int Release()
    {
        const int left = --references_;
        if (left == 0) LastReferenceGone();
        return left;
    }

    // Whether more than one handle holds this part.
    bool IsShared() const { return references_ > 1; }

    // The interface with one reference for the caller, or E_FAIL and null.
    HRESULT QueryInterface(const IID& id, void** object) const;
    HRESULT QueryInterface(const char* interfaceName, void** object) const;

    // The interface without a reference, or null. Handles ask with it.
    void* FindInterface(const IID& id) const
    {
        if (main_->asksItselfFirst_)
            if (void* own = main_->OwnInterface(id)) return own;
        QarBaseUnknown* part = const_cast<QarBaseUnknown*>(this);
        return main_->AskOthers(id, part);
    }

    // 0: the main object. 1: the part that answers the interface asked. Null once the component is deleted.
    QarBaseUnknown* GetImpl(int which = 1) const;
    // The main object's address, also once it is deleted. Only for comparing.
    const QarBaseUnknown* Identity() const { return main_; }
    int IsEqual(const QarBaseUnknown_var& other) const { return other == this; }
    int IsNull() const { return main_->ended_; }

    static const char* ClassName() { return "QarBaseUnknown"; }
    static const QarClassInfo& ClassInfo();
    static QarMetaClass* MetaObject();
    static QarBaseUnknown* CreateItself() { return nullptr; }
    // Name of the class; for a document, a container or a feature the name of its type.
    virtual const char* IsA() const;
    // Not 0 when the class, the late type or one above them has that name.
    virtual int IsAKindOf(const char* name) const;
    // The late type, else the class.
    QarMetaClass* GetMetaObject() const;

    // With one reference for the caller.
    QarSysWeakRef* GetComponentWeakRef();
    // Publishes the events of this component. Null once it is deleted.
    virtual QarCallbackManager* GetCallbackManager();
    // Whether anybody has ever subscribed to an event of this component.
    bool WasListenedTo() const { return main_->heard_; }

    // The states of a component.
    static constexpr int inMemory = 1, outOfMemory = 2;
    // Called when the component leaves memory: first on the main object, to which events can still be sent, then on
    // each extension. All of them still answer. Overrides end with the base's; errors raised here are lost. Called with
    // `inMemory` on a new extension, which knows its component by then, and on one that comes back with its component.
    virtual void ChangeComponentState(int from, int to);

    // Features subscribe anew to what comes back. Others need not care: their subscriptions to a component last until
    // it is gone for good.
    virtual bool IsFeature() const { return false; }

    // For the modeler. The end of a component comes by itself with its last handle; one that is ended before leaves its
    // handles valid, and can be taken back, with the extensions that somebody still holds. Those are lost when it gets
    // another type meanwhile.
    void SetLateType(QarMetaClass* type);
    void EndComponent();
    void ReviveComponent();

    // Extensions whose classes have the same group exclude each other: only those of the most derived late type are
    // made. A common base class sets it.
    static constexpr const char* QarGroup = nullptr;

  protected:
    virtual const QarClassInfo& ObjectClass() const { return ClassInfo(); }
    // The interface if this object's own class answers it. QAR_CLASS overrides both.
    virtual void* OwnInterface(const IID& id) const;

  private:
    friend struct QarComponentState;
    friend class QarEventTable;
    friend class QarKnownNames;

    void LastReferenceGone();
    void TellOfEnd();
    // Asks the parts of this main object that FindInterface has not asked. Begins with the part that is given, and
    // tells which one answers.
    void* AskOthers(const IID& id, QarBaseUnknown*& part);
    void* AskAll(const IID& id, QarBaseUnknown*& part);
    void* AskExtensions(QarMetaClass& type, const IID& id, QarBaseUnknown*& part);
    // The part that answers, and its interface.
    QarBaseUnknown* FindPart(const IID& id, void*& interface) const;
    // Those that have subscribed to something.
    std::vector<const QarBaseUnknown*> ListeningParts() const;
    QarComponentState& State();
    // To the events of this main object.
    QarSubscriptions& Subscriptions();

    int references_ = 1;
    bool detached_ : 1 = false;       // an extension that outlives its component
    bool listening_ : 1 = false;      // has subscribed to something
    bool asksItselfFirst_ : 1 = true; // of a main object, as all below: has no late type, whose extensions come first
    bool ending_ : 1 = false;
    bool ended_ : 1 = false;
    bool isNameKnown_ : 1 = false; // QarKnownNames hears of it
    std::uint16_t heard_ = 0;      // a bit for each group of events (QarEventId) to which somebody has subscribed
    QarBaseUnknown* main_;
    QarComponentState* state_ = nullptr; // made when needed
};

// Objects with the same virtual functions are of one kind: they have the same parts in the same places.
inline const void* QarKindOf(const QarBaseUnknown* object) { return *reinterpret_cast<const void* const*>(object); }

// The object as one of that class, or null when it is none.
template <class Class>
Class* QarCast(const QarBaseUnknown* object)
{
    // Most often the next object is of the same kind as the last one. Searching its bases takes a hundred times as
    // long.
    static const void* lastKind = nullptr;
    static std::ptrdiff_t place = 0;
    static bool isOne = false;

    if (!object) return nullptr;
    auto* begin = reinterpret_cast<char*>(const_cast<QarBaseUnknown*>(object));
    const void* kind = QarKindOf(object);
    if (kind != lastKind) {
        Class* found = dynamic_cast<Class*>(const_cast<QarBaseUnknown*>(object));
        lastKind = kind;
        isOne = found != nullptr;
        place = isOne ? reinterpret_cast<char*>(found) - begin : 0;
    }
    return isOne ? reinterpret_cast<Class*>(begin + place) : nullptr;
}

#include "QarClass.h"
