#pragma once

#include "QarDuvListNaming.h"
#include "QarIAlias.h"
#include "QarINavigateFilter.h"
#include "QarIParmRestore.h"
#include "QarIParmSelector.h"
#include "QarIReplace.h"
#include "QarIZebManageUndo.h"
#include "QarZebListBase.h"
#include "QarZebListOperations.h"
#include "QarZebParmAdapter.h"

#include <cstdint>
#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

class QarZebRelation;

// A list that a document keeps. It is a parameter, the value of that parameter and the list itself. Its items are
// features: objects and parameters of the document themselves, and for each value given to it a parameter of its own.
// It never holds itself.
//
// A list changes when one of its items does, and loses those that are deleted.
class QarDuvList : public QarZebParmAdapter,
                   public QarZebListBase,
                   public virtual QarIParmRestore,
                   public virtual QarIZebManageUndo,
                   public virtual QarIAlias,
                   public virtual QarINavigateFilter,
                   public virtual QarIParmSelector,
                   public virtual QarIReplace
{
    QAR_CLASS(QarDuvList, QarZebParmAdapter, QarIList, QarIParmRestore, QarIZebManageUndo, QarIAlias,
              QarINavigateFilter, QarIParmSelector, QarIReplace)
  public:
    static constexpr bool handsChangesOn = true; // QarEventMethod

    // Names of its attributes.
    static const QarUnicodeString sComment, sDuplication, sIsSorted, sListType, sOperationResult, sSortExpression,
        sValues;

    // Sent after a change of value that also concerns relations which only fill the list. Those that have found out
    // that they do hear nothing else: many may append to one list, and none follows what the others append.
    static constexpr const char* changeForAll = "OnChangeForAll";
    void SendChangeValueNotification(QarZeb::Boolean effective) override;

    // Items

    int GetSize() const override;
    // Nothing happens when the object stands there already.
    HRESULT SetItem(int position, QarBaseUnknown* object) override;
    // Only what is within reach.
    HRESULT SetItemInternal(int position, const QarBaseUnknown_var& object) override;
    HRESULT RemoveItem(int position) override;
    HRESULT RemoveAll() override;
    HRESULT Reorder(int from, int to) override;
    int IsDuplicateElementsAllowed() const override;
    HRESULT AllowDuplicateElements(int allow) override;

    HRESULT IsElementValidForReplace(const QarUnicodeString& role, const QarBaseUnknown_var& element,
                                     QarUnicodeString& message, int& valid, const QarBaseUnknown_var& old) override;
    HRESULT Replace(const QarUnicodeString& role, QarBaseUnknown_var& element, const QarBaseUnknown_var& old) override;

    // Type of the items. The lock is only kept, for whoever shows the list.

    HRESULT SetListType(const QarUnicodeString& typeName) override;
    QarUnicodeString GetListType() const override;
    HRESULT LockListType() override { return KeepTypeLock(QarZeb::True); }
    HRESULT UnLockListType() override { return KeepTypeLock(QarZeb::False); }
    int IsListTypeLocked() const override { return Rights().isTypeLocked; }
    HRESULT UnsetListType() override;

    // Sorting and folding

    // Equal items change places.
    HRESULT Sort() override;
    HRESULT SetSortingExpression(const QarUnicodeString& name) override;
    QarUnicodeString GetSortingExpression() const override;
    void SetOperation(const QarUnicodeString& name) override;
    QarUnicodeString GetOperation() const override;
    // Also kept with the list, as a parameter.
    HRESULT GetOperationResult(QarIZebParm_var& result) override;

    // As a parameter

    void SetAlias(const QarUnicodeString& alias) override { Rename(alias); }
    QarUnicodeString GetAlias() const override;
    QarZeb::Boolean IsNamed() const override;
    QarUnicodeString Name() const override;
    void Rename(const QarUnicodeString& name) override;
    QarUnicodeString Role(const QarIParmPublisher_var& publisher) const override;
    QarUnicodeString InternalRole() const override;
    void SetInternalRole(const QarUnicodeString& role) override;

    UserAccessMode UserAccess() const override;
    void SetUserAccess(UserAccessMode mode) override;
    QarZeb::Boolean IsConst() const override { return Rights().isConstant; }
    void SetConst(QarZeb::Boolean constant) override { SetRight(&QarDuvListRights::isConstant, constant); }
    QarZeb::Boolean IsHidden() const override { return Rights().isHidden; }
    void SetHidden(const QarZeb::Boolean& hidden) override;
    QarZeb::Boolean IsReadOnly() const override;
    unsigned char IsShown(QarINavigateObject*) override;
    QarIZebParm_var SelectedLiteral() override { return this; }

    QarUnicodeString Show() const override { return "List"; }
    // Its value is the list. It is never without one, and only takes those of other lists.
    QarIZebInst_var Value() const override;
    const QarZebInst* PlainValue() const override { return nullptr; }
    QarZeb::Boolean IsSet() const override { return QarZeb::True; }
    void Unset() override {}
    // Takes the items, their type and the sorting expression of the other list.
    void ValuateObject(const QarBaseUnknown_var& other) override;

    // Sharing

    // While the list is being deleted: where the relations of that container that read it find the copy that they
    // share. The first one puts it there. Null at any other time.
    QarIZebParm_var* CopyForReaders(const QarIContainer_var& container);
    // Shows the items of the other list until it is edited itself. Nobody edits the other one. Who takes an item and
    // sets its value sets it for all lists that show it.
    void Share(const QarIZebParm_var& other);
    // A new list becomes a copy of the other one of its document, and holds whatever that holds.
    void CopyAll(const QarDuvList& other);
    // Called before an item changes, or may do so.
    void KeepOwnItems();
    // For each item that isn't there now, such as a list of a closed document, what is stored; null for the others.
    static std::vector<QarVar<QarSpecObject>> AbsentItemsOf(const QarIList_var& list);
    // Puts those into a copy, in the same places.
    static void PutAbsentItems(const QarIList_var& copy, const std::vector<QarVar<QarSpecObject>>& absent);
    // The first list that shows the items of this one, or null.
    static QarSpecObject* SharedBy(const QarSpecObject& list, const QarSpecObject* except = nullptr);

    // Life

    QarIContainer_var GetContainer() const { return Feature().GetFeatContainer(); }
    void Restore() override;
    void SuppressEvents() override;
    void RestoreEvents() override;
    void AttributesChanged() override;
    void Copied() override;
    void BeingDeleted() override;

    // The parameter that tells others how many items a stored list has. A file may name any object in its place, which
    // is none.
    static QarIZebParm_var SizeOf(const QarISpecAttrAccess& list);

    // Whether the relation follows the change that the list tells of now. Always true for one that no document keeps.
    static bool Concerns(const QarIList_var& list, const QarZebRelation& reader);
    // Whether lists tell now of items that are there again, and perhaps as they were.
    static bool TellOfReturn() { return tellOfReturn_; }
    // Whether items of the list may come and go with other documents.
    static bool FollowsDocuments(const QarIList_var& list);
    static bool DoAnyFollowDocuments() { return doAnyFollowDocuments_; }
    // Whether that change may have given the items other drivers.
    static bool MayHaveOtherDrivers(const QarIList_var& list);

    // Whether the lists of that document can hold the object.
    static bool CanHold(const QarDocument* document, const QarBaseUnknown_var& object);
    // Whether the list can't hold the object, since that lies in another document. Never for one that no document
    // keeps.
    static bool IsOutOfReach(const QarIList_var& list, const QarBaseUnknown_var& object);

    // Whether an item of the list, or of one in it, has no last value while its document is closed.
    static bool LacksItems(const QarIList_var& list);
    // Whether that is true of any list.
    static bool DoesAnyLackItems() { return Lack::lists != 0; }

    // The next item behind that position, 0 at the end. Passes values that only the list refers to: no relation drives
    // them, and long lists mostly hold such values.
    int NextThatMayBeDriven(int position) const;

    // Its attributes.
    struct Keys {
        using Key = const QarISpecAttrKey_var;
        Key items, copies, shared, deleted, placesOfDeleted, listType, duplication, sortExpression, operationResult,
            comment, alias, localName;
    };
    static const Keys& Key();

  protected:
    QarIZebType_var StoredType() const override;
    void ValueChanged() override;
    void Take(QarZebInst value) override { ValuateObject(value.AsObject()); }

    // What a semantic link designates, when it is within reach.
    QarBaseUnknown_var KeptAt(int position) const override { return Behind(Stored(position)); }
    HRESULT InsertAt(int position, const QarBaseUnknown_var& object) override;
    HRESULT ReplaceAt(int position, const QarBaseUnknown_var& object) override;
    bool Refuses(const QarBaseUnknown_var& object) const override;

  private:
    // An item, however often it stands in the list.
    struct Watched {
        QarBaseUnknown_WR item;
        int places = 0;
        int deletion = 0, change = 0; // numbers of the subscriptions
    };

    // Held by each list that lacks an item itself.
    struct Lack {
        Lack() { ++lists; }
        Lack(const Lack&) = delete;
        ~Lack() { --lists; }

        static inline int lists = 0;
    };

    QarISpecObject_var Stored(int position) const { return Keeper().GetSpecObject(Key().items, position); }
    // What has the items: the list itself, or the one that it shares.
    const QarSpecObject& Keeper() const;
    // Null when it has its own items.
    QarVar<QarSpecObject> Shared() const;
    void LeaveShared();
    void ListSharedItems();
    void ReferToItemsOf(const QarSpecObject& other);
    void FinishCopy(const QarIList& original);

    // Editing, of which nobody is told yet
    void RemoveItemInternal(int position);
    void ReplaceBehind(int position, const std::vector<QarISpecObject_var>& items);
    void Append(const QarISpecObject_var& stored);
    void MoveItem(int from, int to);
    void Discard(const QarISpecObject_var& stored);
    // Called when an item has changed, or others may stand at its place. One that comes behind the last doesn't count.
    void NoteOtherItems() { hasItemsSince_ = ++changes_; }
    // So many at the beginning are as this list has taken them from the other one.
    QarZebCountedItems CountTakenFrom(const QarIList& source) const;

    // Telling of it
    enum class Audience {
        All,
        Readers,       // all but relations that only fill the list: an item has come or gone, or was moved
        SettledReaders // the same, but what drives the items is as before: one has another value, or a mere value came
    };
    HRESULT Told(Audience audience = Audience::All);
    HRESULT ToldOfEdit(Audience readers = Audience::Readers);
    // A list that tells of a change, of its own or of an item.
    struct Teller {
        QarVar<QarDuvList> list;
        Audience audience;
        bool isShownItem = false; // of the list whose items it shows
        void Tell() const { isShownItem ? list->FollowShared(audience) : list->HandOn(audience); }
    };
    void Tell(Audience audience = Audience::All) { TellInTurn({this, audience}); }
    static void TellInTurn(const Teller& first);
    void HandOn(Audience audience);
    void FollowShared(Audience audience);
    void FollowEdit() const;
    // Rules that begin with an empty list run again.
    void FillFromTheStart() const;
    void ComputeAgain() const;
    bool Concerns(const QarZebRelation& reader) const;

    // What may come in, and as what
    QarISpecObject_var Admit(const QarBaseUnknown_var& object);
    std::vector<QarISpecObject_var> AdmitBehind(int position, const QarIList& source);
    void CopyValues();
    void CopyItemsOfFormula();
    QarISpecObject_var KeepCopy(const QarIZebParm_var& value);
    QarISpecObject_var KeepLink(const QarISpecObject_var& item);
    bool IsWithinReach(const QarBaseUnknown_var& object) const { return CanHold(Feature().GetDocument(), object); }
    // The same for an item of another list, whose items this one takes. The user is told of what it leaves out.
    bool LeavesOut(const QarBaseUnknown_var& item) const;
    // Whether the item may be given to the list now, or those of the other one: a text can be run.
    bool MayTake(const QarBaseUnknown_var& item) const;
    bool MayTakeItemsOf(const QarIList& source, int known) const;
    bool HoldsWhatIsOutOfReach() const;
    QarISpecObject_var ThroughOwnProxy(const QarISpecObject_var& item) const;
    void TakeOwnProxies();

    // The item for which a stored feature stands.
    static QarBaseUnknown_var Behind(const QarISpecObject_var& stored);

    // Items that were deleted in other documents
    void NoteDeleted(int position);
    int PlaceOfDeleted(int note) const;
    // Called before an item comes or goes: those that would stand behind that position do so afterwards, too.
    void MovePlacesOfDeleted(int behind, int by, int firstNote = 1);
    void ForgetDeleted();
    bool PutBackDeleted();
    bool DropDeleted();
    void FollowDeletions();

    // Subscriptions
    bool HasPlace(const QarISpecObject_var& stored) const;
    void InsertCB(const QarISpecObject_var& stored);
    bool RemoveCB(const QarISpecObject_var& stored);
    void GereCB(int on);
    void Subscribe(Watched& watched);
    void Unsubscribe(Watched& watched);
    void FollowDocuments();
    void FollowItems();
    void RespondingToDocumentNotif(const char* event, void* publisher, QarNotification* notification, void* data,
                                   int id);
    int CountAbsentItems() const;
    bool MayHaveChanged(const QarBaseUnknown_var& item, unsigned since) const;
    void RespondingToChangeNotif(const char* event, void* publisher, QarNotification* notification, void* data, int id);
    void RespondingToDeleteNotif(const char* event, void* publisher, QarNotification* notification, void* data, int id);

    void KeepName(const QarISpecAttrKey_var& key, const QarUnicodeString& name);
    HRESULT SetText(const QarISpecAttrKey_var& key, const QarUnicodeString& text);
    const QarIZebFunction_var& GetSortEvaluator();
    const QarIZebFunction_var& GetOperationEvaluator();
    HRESULT KeepResult(const QarIZebParm_var& result);

    QarDuvListNaming* Naming() const;
    QarDuvListRights Rights() const;
    void SetRight(QarZeb::Boolean QarDuvListRights::*right, QarZeb::Boolean on);
    HRESULT KeepTypeLock(QarZeb::Boolean on);

    // The items, and for each semantic link among what is stored, which of them it stands for.
    std::unordered_map<const QarBaseUnknown*, Watched> watched_;
    std::unordered_map<const QarBaseUnknown*, const QarBaseUnknown*> linked_;
    std::map<const QarBaseUnknown*, QarIZebParm_var>* copiesForReaders_ = nullptr; // by container
    // Found when first used. Null when the name means nothing.
    std::optional<QarIZebFunction_var> sortEvaluator_, operationEvaluator_;
    bool followsItems_ = true, followsDocuments_ = false, isHandingOn_ = false;
    Audience audience_ = Audience::All; // of what it tells now
    // What QarSession::Changes was when the list has last looked at the items elsewhere. 0: they may have changed while
    // this document was closed.
    unsigned knowsItemsAt_ = 0;
    std::optional<Lack> lack_;
    bool holdsLists_ = false, refersElsewhere_ = false; // other than through a proxy
    static inline bool isCopying_ = false;              // a list with those in it
    static inline bool tellOfReturn_ = false, doAnyFollowDocuments_ = false;
    // Each change that lists tell of has a number. The one that they are told of now, or 0, and the last that this list
    // has told of.
    static inline std::uint64_t changes_ = 0, change_ = 0;
    std::uint64_t lastChange_ = 0;
    static inline std::vector<Teller>* tellers_ = nullptr; // those that are still to tell of it
    // Since when the list has the items that it has, but for those behind them. Who copies a list while that grows
    // needn't look at all items each time.
    std::uint64_t hasItemsSince_ = ++changes_;
    struct Taken {
        const QarDuvList* source = nullptr; // may be gone
        std::uint64_t at = 0;
        QarZebCountedItems counted;
    } taken_;
};
