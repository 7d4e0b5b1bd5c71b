#include "QarBaseUnknown.h"

#include "QarCallbackManager.h"
#include "QarEventTable.h"
#include "QarMetaClass.h"
#include "QarSysWeakRef.h"

#include <cstring>
#include <vector>

namespace
{
// References of a main object that is being destroyed: destructors may take some and give them back.
constexpr int Dying = 1 << 30;

// States that ChangeComponentState tells about.
constexpr int InMemory = 1;
constexpr int OutOfMemory = 2;
} // namespace

// What a component has beside its main object.
struct QarComponentState {
    struct Part {
        const QarClassInfo* info;
        QarBaseUnknown* object;
    };

    QarMetaClass* lateType = nullptr;
    std::vector<Part> parts;
    QarSysWeakRef* weakReference = nullptr;
    bool ended = false;

    ~QarComponentState()
    {
        if (!weakReference) return;
        weakReference->object_ = nullptr;
        weakReference->Release();
    }

    QarSysWeakRef* WeakReference(QarBaseUnknown* main)
    {
        if (!weakReference) weakReference = new QarSysWeakRef(main);
        weakReference->AddRef();
        return weakReference;
    }

    QarBaseUnknown* Extension(QarBaseUnknown* main, const QarClassInfo* info)
    {
        for (const Part& part : parts)
            if (part.info == info) return part.object;
        QarBaseUnknown* made = info->create();
        if (!made) return nullptr;
        made->main_ = main;
        made->references_ = 0;
        parts.push_back({info, made});
        return made;
    }

    // Tells the extensions that the object leaves memory, then drops them. Those that somebody holds live on.
    void DropExtensions(QarBaseUnknown* main)
    {
        for (std::size_t i = 0; i < parts.size(); ++i) {
            const QarBaseUnknown_var held = parts[i].object;
            held->ChangeComponentState(InMemory, OutOfMemory);
        }
        ended = true;
        QarEventTable::Forget(main);
        const std::vector<Part> dropped = std::exchange(parts, {});
        const QarBaseUnknown_var held = main;
        for (const Part& part : dropped) {
            QarEventTable::Forget(part.object);
            if (part.object->references_ == 0)
                delete part.object;
            else
                part.object->detached_ = true;
        }
    }
};

QarBaseUnknown::~QarBaseUnknown()
{
    if (state_) {
        references_ = Dying;
        if (!state_->ended) state_->DropExtensions(this);
        delete state_;
    }
    QarEventTable::Forget(this);
}

void QarBaseUnknown::LastReferenceGone()
{
    if (main_ != this) {
        QarBaseUnknown* main = main_;
        if (detached_) delete this;
        main->Release();
        return;
    }
    references_ = Dying;
    if (state_ && !state_->ended) state_->DropExtensions(this);
    delete this;
}

QarComponentState& QarBaseUnknown::State()
{
    if (main_ != this) return main_->State();
    if (!state_) state_ = new QarComponentState;
    return *state_;
}

void* QarBaseUnknown::SearchInterface(const IID& id, QarBaseUnknown*& part)
{
    if (state_ && state_->ended) return nullptr;
    if (state_ && state_->lateType)
        if (void* found = AskExtensions(*state_->lateType, id, part)) return found;
    part = this;
    if (void* own = OwnInterface(id)) return own;
    return AskExtensions(*ObjectClass().meta, id, part);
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

HRESULT QarBaseUnknown::QueryInterface(const IID& id, void** object) const
{
    QarBaseUnknown* part = nullptr;
    *object = main_->SearchInterface(id, part);
    if (!*object) return E_FAIL;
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

int QarBaseUnknown::IsNull() const { return main_->state_ && main_->state_->ended; }

const QarClassInfo& QarBaseUnknown::ClassInfo()
{
    static const QarClassInfo info{"QarBaseUnknown", nullptr, nullptr, &QarNames<QarBaseUnknown>, &CreateItself};
    static const QarClassRegistration registration(info);
    return info;
}

QarMetaClass* QarBaseUnknown::MetaObject() { return ClassInfo().meta; }

const char* QarBaseUnknown::IsA() const { return ObjectClass().name; }

int QarBaseUnknown::IsAKindOf(const char* name) const
{
    const QarComponentState* state = main_->state_;
    return ObjectClass().meta->IsAKindOf(name) || (state && state->lateType && state->lateType->IsAKindOf(name));
}

QarMetaClass* QarBaseUnknown::GetMetaObject() const
{
    const QarComponentState* state = main_->state_;
    return state && state->lateType ? state->lateType : main_->ObjectClass().meta;
}

QarSysWeakRef* QarBaseUnknown::GetComponentWeakRef() { return State().WeakReference(main_); }

QarCallbackManager* QarBaseUnknown::GetCallbackManager()
{
    if (IsNull()) return nullptr;
    return QarCast<QarCallbackManager>(State().Extension(main_, &QarCallbackManager::ClassInfo()));
}

void QarBaseUnknown::ChangeComponentState(int, int) {}

void QarBaseUnknown::SetLateType(QarMetaClass* type) { State().lateType = type; }

void QarBaseUnknown::EndComponent()
{
    if (!IsNull()) State().DropExtensions(main_);
}

void QarBaseUnknown::ReviveComponent() { State().ended = false; }

bool QarConditionRegistration::Refuses(const QarConditionRegistration* first, const IID& id, const QarBaseUnknown* part)
{
    for (const QarConditionRegistration* condition = first; condition; condition = condition->next_) {
        if (!(condition->id_ == id)) continue;
        const QarBaseUnknown_var object = part->GetImpl(0);
        if (!condition->condition_(object)) return true;
    }
    return false;
}

int QarSysWeakRef::Release()
{
    const int left = --references_;
    if (left == 0) delete this;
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
