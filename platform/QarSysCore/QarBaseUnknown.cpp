#include "QarBaseUnknown.h"

#include "QarCallbackManager.h"
#include "QarEventTable.h"
#include "QarKnownNames.h"
#include "QarMetaClass.h"
#include "QarSubscriptions.h"
#include "QarSysWeakRef.h"

#include <algorithm>
#include <vector>

namespace
{
// References of a part that is being destroyed: destructors may take some and give them back.
constexpr int Dying = 1 << 30;
} // namespace

// What a component has beside its main object. Whoever refers to the component weakly holds this.
struct QarComponentState : QarSysWeakRef {
    explicit QarComponentState(QarBaseUnknown* main) : QarSysWeakRef(main) {}

    struct Part {
        const QarClassInfo* info;
        QarBaseUnknown* object;
    };

    std::vector<Part> parts;
    QarMetaClass* lateType = nullptr;
    QarSubscriptions subscriptions;

    // Null when it isn't made yet.
    QarBaseUnknown* Find(const QarClassInfo* info) const
    {
        for (const Part& part : parts)
            if (part.info == info) return part.object;
        return nullptr;
    }
    template <class Visitor>
    void ForEachExtension(const Visitor& visit) const
    {
        for (std::size_t i = 0; i < parts.size(); ++i) // others may be made meanwhile
            if (const QarBaseUnknown_var part = parts[i].object) visit(*part);
    }

    QarBaseUnknown* Extension(QarBaseUnknown* main, const QarClassInfo* info)
    {
        if (QarBaseUnknown* known = Find(info)) return known;
        QarBaseUnknown* made = info->create();
        if (!made) return nullptr;
        made->main_ = main;
        // Takes back the maker's reference. If the extension's constructor has given handles away, they hold the main
        // object.
        if (--made->references_ > 0) main->AddRef();
        parts.push_back({info, made});
        made->ChangeComponentState(QarBaseUnknown::outOfMemory, QarBaseUnknown::inMemory);
        return made;
    }

    // Extensions that somebody holds live on, and belong to the component again when it comes back.
    void DropExtensions()
    {
        for (Part& part : parts) {
            if (!part.object) continue;
            QarEventTable::Forget(part.object);
            part.object->detached_ = part.object->references_ > 0;
            if (!part.object->detached_) delete std::exchange(part.object, nullptr);
        }
    }
    void ForgetDetached(const QarBaseUnknown* extension)
    {
        const auto own = std::ranges::find(parts, extension, &Part::object);
        if (own != parts.end()) own->object = nullptr;
    }
    void TakeExtensionsBack()
    {
        std::erase_if(parts, [](const Part& part) { return !part.object; });
        for (const Part& part : parts) part.object->detached_ = false;
        ForEachExtension([](QarBaseUnknown& part) {
            part.ChangeComponentState(QarBaseUnknown::outOfMemory, QarBaseUnknown::inMemory);
        });
    }
};

QarBaseUnknown::~QarBaseUnknown()
{
    QarKnownNames::Change(*this); // another object may soon have this address
    // An object on the stack ends here, others have ended before.
    references_ = Dying;
    if (state_) {
        main_ = this; // an extension may have got parts of its own in its constructor
        EndComponent();
    }
    QarEventTable::Forget(this);
    if (!state_) return;
    state_->object_ = nullptr;
    state_->Release();
}

void QarBaseUnknown::LastReferenceGone()
{
    if (main_ != this) {
        QarBaseUnknown* main = main_;
        if (detached_) {
            references_ = Dying;
            main->state_->ForgetDetached(this);
            delete this;
        }
        main->Release();
        return;
    }
    references_ = Dying;
    EndComponent();
    if (references_ > Dying) { // somebody who heard of the end keeps a handle
        references_ -= Dying;
        return;
    }
    asksItselfFirst_ = true; // for its destructor
    delete this;
}

void QarBaseUnknown::EndComponent()
{
    QarBaseUnknown* main = main_;
    if (main->ended_ || main->ending_) return;
    const QarBaseUnknown_var held = main;
    main->ending_ = true;
    main->TellOfEnd();
    QarEventTable::Leave(main);
    if (main->state_) main->state_->ForEachExtension([](QarBaseUnknown& part) { part.TellOfEnd(); });
    main->ending_ = false;
    main->ended_ = true;
    main->asksItselfFirst_ = false;
    QarKnownNames::Change(*main);
    if (main->state_) main->state_->DropExtensions();
}

void QarBaseUnknown::TellOfEnd()
{
    try {
        ChangeComponentState(inMemory, outOfMemory);
    } catch (...) {
        // Often called from a destructor, and the other parts must hear of the end, too.
    }
}

void QarBaseUnknown::ReviveComponent()
{
    main_->ended_ = false;
    QarKnownNames::Change(*this);
    main_->asksItselfFirst_ = !State().lateType;
    State().TakeExtensionsBack();
}

void QarBaseUnknown::SetLateType(QarMetaClass* type)
{
    State().lateType = type;
    if (main_->ended_) {
        State().parts.clear(); // each lives as long as somebody holds it
        QarEventTable::Forget(main_);
    }
    main_->asksItselfFirst_ = !type && !main_->ended_;
}

std::vector<const QarBaseUnknown*> QarBaseUnknown::ListeningParts() const
{
    std::vector<const QarBaseUnknown*> listening;
    if (main_->listening_) listening.push_back(main_);
    if (main_->state_)
        main_->state_->ForEachExtension([&](const QarBaseUnknown& part) {
            if (part.listening_) listening.push_back(&part);
        });
    return listening;
}

QarComponentState& QarBaseUnknown::State()
{
    if (!main_->state_) main_->state_ = new QarComponentState(main_);
    return *main_->state_;
}

QarSubscriptions& QarBaseUnknown::Subscriptions() { return State().subscriptions; }

void* QarBaseUnknown::AskOthers(const IID& id, QarBaseUnknown*& part)
{
    if (ended_) return nullptr;
    if (asksItselfFirst_) return AskExtensions(*ObjectClass().Meta(), id, part);
    const QarMetaClass::Place& known = state_->lateType->FindPlace(id);
    if (known.kind != QarKindOf(this)) return AskAll(id, part);
    if (known.isNowhere) return nullptr;
    const bool isAsked = QarKindOf(part) == known.partKind && !part->detached_;
    if (!isAsked) part = known.extension ? state_->Find(known.extension) : this;
    if (!part) return AskAll(id, part); // which makes it
    return reinterpret_cast<char*>(part) + known.offset;
}

void* QarBaseUnknown::AskAll(const IID& id, QarBaseUnknown*& part)
{
    const unsigned version = QarMetaClass::Version();
    QarMetaClass& type = *state_->lateType;
    void* found = AskExtensions(type, id, part);
    if (!found) {
        part = this;
        found = OwnInterface(id);
    }
    if (!found) found = AskExtensions(*ObjectClass().Meta(), id, part);
    QarMetaClass::Place place{.kind = QarKindOf(this), .isNowhere = !found};
    if (found) {
        place.partKind = QarKindOf(part);
        place.extension = part == this ? nullptr : &part->ObjectClass();
        place.offset = static_cast<char*>(found) - reinterpret_cast<char*>(part);
    }
    type.KeepPlace(id, place, version);
    return found;
}

void* QarBaseUnknown::AskExtensions(QarMetaClass& type, const IID& id, QarBaseUnknown*& part)
{
    for (const QarClassInfo* info : type.FindExtensions(id)) {
        part = State().Extension(this, info);
        if (!part) continue;
        if (void* found = part->OwnInterface(id)) return found;
    }
    return nullptr;
}

QarBaseUnknown* QarBaseUnknown::FindPart(const IID& id, void*& interface) const
{
    QarBaseUnknown* part = main_;
    interface = main_->asksItselfFirst_ ? main_->OwnInterface(id) : nullptr;
    if (!interface) interface = main_->AskOthers(id, part);
    return interface ? part : nullptr;
}

HRESULT QarBaseUnknown::QueryInterface(const IID& id, void** object) const
{
    QarBaseUnknown* part = FindPart(id, *object);
    if (!part) return E_FAIL;
    part->AddRef();
    return S_OK;
}

HRESULT QarBaseUnknown::QueryInterface(const char* interfaceName, void** object) const
{
    return QueryInterface(IID(interfaceName), object);
}

void* QarBaseUnknown::OwnInterface(const IID& id) const
{
    return id == IID_QarBaseUnknown ? const_cast<QarBaseUnknown*>(this) : nullptr;
}

QarBaseUnknown* QarBaseUnknown::GetImpl(int which) const
{
    if (IsNull()) return nullptr;
    return which == 0 ? main_ : const_cast<QarBaseUnknown*>(this);
}

const QarClassInfo& QarBaseUnknown::ClassInfo()
{
    // It names nothing: the main object answers QarBaseUnknown, not its extensions.
    static const QarClassInfo info{"QarBaseUnknown", nullptr, nullptr, &QarNames<>, &CreateItself};
    return info;
}

QarMetaClass* QarBaseUnknown::MetaObject() { return ClassInfo().Meta(); }

const char* QarBaseUnknown::IsA() const { return ObjectClass().name; }

int QarBaseUnknown::IsAKindOf(const char* name) const
{
    const QarComponentState* state = main_->state_;
    return ObjectClass().Meta()->IsAKindOf(name) || (state && state->lateType && state->lateType->IsAKindOf(name));
}

QarMetaClass* QarBaseUnknown::GetMetaObject() const
{
    const QarComponentState* state = main_->state_;
    return state && state->lateType ? state->lateType : main_->ObjectClass().Meta();
}

QarSysWeakRef* QarBaseUnknown::GetComponentWeakRef()
{
    State().AddRef();
    return &State();
}

QarCallbackManager* QarBaseUnknown::GetCallbackManager()
{
    if (IsNull()) return nullptr;
    return QarCast<QarCallbackManager>(State().Extension(main_, &QarCallbackManager::ClassInfo()));
}

void QarBaseUnknown::ChangeComponentState(int, int) {}

QarConditionRegistration::QarConditionRegistration(const QarConditionRegistration*& first, const IID& id,
                                                   Condition condition)
    : id_(id), condition_(condition), next_(first)
{
    first = this;
    QarMetaClass::NoteCondition(id);
}

bool QarConditionRegistration::Refuses(const QarConditionRegistration* first, const IID& id, const QarBaseUnknown* part)
{
    for (const QarConditionRegistration* condition = first; condition; condition = condition->next_) {
        if (!(condition->id_ == id)) continue;
        const QarBaseUnknown_var object = part->GetImpl(0); // null while it is destroyed
        if (!object || !condition->condition_(object)) return true;
    }
    return false;
}

int QarSysWeakRef::Release()
{
    const int left = --references_;
    if (left == 0) delete static_cast<QarComponentState*>(this);
    return left;
}

// Interfaces in a chain, the last declared one first.
static const QarDeclaredInterface* lastDeclared = nullptr;

QarDeclaredInterface::QarDeclaredInterface(const IID& id) : id_(id), next_(std::exchange(lastDeclared, this)) {}

int QueryDicoIIDNameByName(const char* interfaceName, IID& id)
{
    const IID asked(interfaceName);
    for (const QarDeclaredInterface* declared = lastDeclared; declared; declared = declared->next_) {
        if (!(declared->id_ == asked)) continue;
        id = declared->id_;
        return 1;
    }
    return 0;
}
