#pragma once

#include "LifeCycleObject.h"
#include "QarAbsentFeatures.h"
#include "QarIAlias.h"
#include "QarIContainer.h"
#include "QarILinkableObject.h"
#include "QarIProperty.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecEvents.h"
#include "QarISpecObject.h"
#include "QarISpecUpdate.h"
#include "QarIUuid.h"
#include "QarIncomingReferences.h"
#include "QarSpecChange.h"

#include <functional>

class QarUndoHistory;

// The main object of every feature. Its container holds it; a start-up, and a feature without container, live as long
// as a handle does. A feature has its start-up's attributes and values until it is given others.
//
// A deleted feature, and one whose document isn't open, stays as an empty object while somebody refers to it: queries
// answer null, and it is filled again when the deletion is undone or the document opened.
class QarSpecObject final : public virtual QarISpecObject,
                            public virtual QarISpecAttrAccess,
                            public virtual QarISpecEvents,
                            public virtual QarISpecUpdate,
                            public virtual QarILinkableObject,
                            public virtual QarIUuid,
                            public virtual QarIProperty,
                            public virtual QarIAlias,
                            public virtual LifeCycleObject
{
    QAR_CLASS(QarSpecObject, QarBaseUnknown, QarISpecObject, QarISpecAttrAccess, QarISpecEvents, QarISpecUpdate,
              QarILinkableObject, QarIUuid, QarIProperty, QarIAlias, LifeCycleObject)
  public:
    // A start-up; features are instantiated from it.
    explicit QarSpecObject(QarMetaClass* lateType);
    ~QarSpecObject() override;

    // The main object behind any handle on a feature. Null for what is none, and for a deleted one.
    static QarSpecObject* Of(const QarBaseUnknown* object);

    const char* IsA() const override;
    bool IsFeature() const override { return true; }

    // Names and place

    QarUnicodeString GetName() const override { return name_; }
    void SetName(const QarUnicodeString& name) override;
    QarUnicodeString GetDisplayName() const override;
    void SetDisplayName(const QarUnicodeString& name) override;
    void SetAutoNameFather(const QarISpecObject_var& father) override;
    void SetAlias(const QarUnicodeString& alias) override;
    QarUnicodeString GetAlias() const override;
    QarUnicodeString GetType() const override { return IsA(); }
    int IsSubTypeOf(const QarUnicodeString& lateType) const override;
    QarISpecObject_var GetStartUp() const override { return AsInterface(startUp_); }
    QarISpecObject_var GetReference() const override { return AsInterface(reference_); }
    QarISpecObject_var GetFather() const override { return AsInterface(father_); }
    QarIContainer_var GetFeatContainer() const override;
    QarDocument* GetDocument() override;
    const QarUuid* GetUuid() override { return &uuid_; }
    QarISpecObject_var Instanciate(const QarUnicodeString& name, const QarIContainer_var& container, int = 0) override;
    HRESULT GetProperty(const QarUnicodeString& name, int& value) const override;
    HRESULT SetProperty(const QarUnicodeString& name, int value) override;

    // Attributes

    QarISpecAttribute_var AddAttribute(const QarUnicodeString& name, int kind, int elementKind = 0,
                                       int quality = 0) override;
    // Adds the attribute of that key, unless it is there.
    void Require(const QarISpecAttrKey_var& key);
    void RemoveAttribute(const QarUnicodeString& name) override;
    QarListValQarBaseUnknown_var* ListAttributes() const override;
    QarListValQarBaseUnknown_var* InverseAttrLink(const char* className, const QarUnicodeString& attribute,
                                                  const QarUnicodeString& document) override;

    QarISpecAttrKey_var GetKey(const QarUnicodeString& name) const override;
    int HasAttribute(const QarISpecAttrKey_var& key) const override { return Find(key) != nullptr; }
    int HasValue(const QarISpecAttrKey_var& key) const override { return GetListSize(key) != 0; }
    void ClearValue(const QarISpecAttrKey_var& key) override;
    int GetQuality(const QarISpecAttrKey_var& key) const override;
    void SetQuality(const QarISpecAttrKey_var& key, int quality) override;
    int GetListSize(const QarISpecAttrKey_var& key) const override;

    QarUnicodeString GetString(const QarISpecAttrKey_var& key, int index = 0) const override;
    HRESULT SetString(const QarISpecAttrKey_var& key, const QarUnicodeString& value, int index = 0) override;
    int GetInteger(const QarISpecAttrKey_var& key, int index = 0) const override;
    HRESULT SetInteger(const QarISpecAttrKey_var& key, int value, int index = 0) override;
    double GetReal(const QarISpecAttrKey_var& key, int index = 0) const override;
    HRESULT SetReal(const QarISpecAttrKey_var& key, double value, int index = 0) override;
    int GetBoolean(const QarISpecAttrKey_var& key, int index = 0) const override;
    HRESULT SetBoolean(const QarISpecAttrKey_var& key, int value, int index = 0) override;
    _SEQUENCE_octet GetOctets(const QarISpecAttrKey_var& key, int index = 0) const override;
    HRESULT SetOctets(const QarISpecAttrKey_var& key, const _SEQUENCE_octet& value, int index = 0) override;
    QarISpecObject_var GetSpecObject(const QarISpecAttrKey_var& key, int index = 0) const override;
    HRESULT SetSpecObject(const QarISpecAttrKey_var& key, const QarISpecObject_var& value, int index = 0) override;
    QarBaseUnknown_var GetObject(const QarISpecAttrKey_var& key, int index = 0) const override;
    HRESULT SetObject(const QarISpecAttrKey_var& key, const QarBaseUnknown_var& value, int index = 0) override;

    QarListValQarUnicodeString* GetStrings(const QarISpecAttrKey_var& key) const override;
    HRESULT SetStrings(const QarISpecAttrKey_var& key, const QarListValQarUnicodeString& values) override;
    QarListValQarISpecObject_var* GetSpecObjects(const QarISpecAttrKey_var& key,
                                                 const char* interfaceName = nullptr) const override;
    int Locate(const QarISpecAttrKey_var& key, const QarBaseUnknown_var& object) const override;
    HRESULT RemoveElement(const QarISpecAttrKey_var& key, int index) override;
    HRESULT RemoveSpecObject(const QarISpecAttrKey_var& key, const QarISpecObject_var& object, int keep = 0) override;
    void MoveElement(const QarISpecAttrKey_var& key, int from, int to) override;
    void MoveSpecObject(const QarISpecAttrKey_var& key, const QarISpecObject_var& object, int index) override;

    // Events

    const char* GetDeleteNotification() const override { return "QarSpecDelete"; }
    const char* GetModifyNotification() const override { return "QarSpecModify"; }
    int AddSubscription(const QarBaseUnknown_var& publisher, const char* event, QarEventMethod method, const char* tag,
                        void* data) override;
    int RemoveSubscriptionsOn(const QarBaseUnknown_var& publisher, const char* event, const char* tag,
                              void* data = nullptr) override;
    int RemoveInterfaceSubscriptions(const QarBaseUnknown_var& publisher, const char* tag) override;
    int AddCallback(QarBaseUnknown* subscriber, const char* event, QarEventMethod method, void* data) override;
    void RemoveCallback(QarBaseUnknown* subscriber, int id) override;

    // Update. QarSpecUpdate has the whole story.

    int IsUpToDate(const QarBaseUnknown_var& domain = NULL_var) override;
    void SetUpToDate(int upToDate) override;
    int GetUpdateStamp() const override { return static_cast<int>(stamp_); }
    HRESULT Update(const QarBaseUnknown_var& domain = NULL_var) override;
    HRESULT Build() override;

    // Deletion

    HRESULT Remove(const QarISpecObject_var& feature, int = 0) override;
    // The last step of a deletion: extensions that override it end with this one.
    HRESULT remove(int closing) override;
    // The same, unless it is under way. Calls that first.
    void DeleteOnce(const std::function<void()>& letGo);
    // Deletes the feature, beginning with what its extensions do.
    void Delete();
    bool WillBeRemoved() const { return willBeRemoved_; }
    // Whether it isn't there since it was deleted, and not since an undo has taken back that it was made.
    bool WasDeleted() const { return wasDeleted_; }

    // For the modeler

    // Changes whenever an attribute or its value may have changed.
    unsigned VersionOfAttributes() const { return version_; }
    // Entries that stand for something.
    int CountResolved(const QarISpecAttrKey_var& key) const;
    // The feature to which the entry refers, also one that isn't there now.
    QarVar<QarSpecObject> Referred(const QarISpecAttrKey_var& key, int index = 0) const;
    // Refers to the feature, also to one that isn't there now.
    void Refer(const QarISpecAttrKey_var& key, const QarVar<QarSpecObject>& feature);
    struct Attribute {
        QarISpecAttrKey* key;
        std::uint8_t kind; // of the value, or of the entries of a list
        bool isList;
        bool isRemoved; // keeps its place, should it come back
        std::uint8_t quality;
        unsigned keptIn; // the step of undo that knows all that it held before
        QarSpecValue value;
    };

    // An attribute of a start-up, with the value that features have at first.
    void Declare(const QarISpecAttrKey_var& key, int quality, QarSpecValue initial);
    void DeclareLike(const QarSpecObject& other);
    // Puts the change in place, tells nobody, and leaves in it what was there before.
    void Exchange(QarSpecChange& change);
    // Overwrites a number that the feature has of its own, and on which nothing depends. False when there is none.
    bool OverwriteReal(const QarISpecAttrKey* key, double value);
    // The display name, empty until one is set.
    const QarUnicodeString& GivenName() const { return displayName_; }
    // The attributes that are the feature's own or have another value than its start-up's.
    const std::vector<Attribute>& OwnAttributes() const { return attributes_; }
    const QarIncomingReferences& References() const { return references_; }
    QarSpecObject* Father() const { return father_; }
    // Grows when a reference between two documents comes or goes.
    static unsigned DocumentLinks() { return documentLinks_; }
    QarContainer* Container() const { return container_; }
    // The document in which it was, or which isn't open. Null for a feature in a container.
    const QarAbsentFeatures* AbsentFrom() const { return absentFrom_; }
    // Grows with each feature that is made; one that comes back has its old one.
    int PlaceInContainer() const { return placeInContainer_; }

  private:
    friend class QarAbsentFeatures;     // knows it when it isn't there
    friend class QarContainer;          // holds the feature
    friend class QarDocumentReader;     // fills it
    friend class QarDocumentWriter;     // writes it
    friend class QarFeatureNames;       // finds it
    friend class QarIncomingReferences; // tells it that it has outputs
    friend class QarSpecUpdate;         // keeps its marks
    friend class QarUndoHistory;        // brings it back

    class Deletion;

    // Known to be one, which needs no query.
    static QarISpecObject* AsInterface(QarSpecObject* feature)
    {
        return feature && !feature->IsNull() ? feature : nullptr;
    }

    static constexpr int deepest = 1000; // fathers above each other

    struct Property {
        QarUnicodeString name;
        int value = 0;
        unsigned keptIn = 0; // the step of undo that knows the value from before it
    };
    // Made with 0 when there is none yet.
    Property& OwnProperty(const QarUnicodeString& name);

    const Attribute* Find(const QarISpecAttrKey* key) const;
    // The feature's own attribute, to be changed. When there is none yet, it is made with the start-up's value, or as
    // removed if the start-up hasn't got it, either.
    Attribute& Own(QarISpecAttrKey* key);
    const QarSpecEntry* Read(const QarISpecAttrKey* key, int index) const;
    template <class Value>
    Value Read(const QarISpecAttrKey_var& key, int index) const;
    HRESULT WriteValue(const QarISpecAttrKey_var& key, QarSpecEntry entry, int index);
    HRESULT Write(const QarISpecAttrKey_var& key, QarSpecEntry entry, int index);
    HRESULT StoreComponent(const QarISpecAttrKey_var& key, const QarBaseUnknown_var& value, int index);
    QarVar<QarSpecObject> MakeLike(const QarUnicodeString& name, QarContainer* place);
    void CopyAttributes(const QarSpecObject& other);
    void ReferToOwnChildren(const QarSpecObject& original);
    void TellCopied();
    void Touched(const QarISpecAttrKey* key, QarSpecObject* written = nullptr);

    bool CanHold(const QarSpecObject* child) const;
    // Null while its changes aren't recorded.
    QarUndoHistory* History() const;
    bool IsChild(const QarSpecObject* feature, const QarISpecAttrKey* key) const;
    // From 0, -1 when absent.
    int LocateChild(const QarSpecObject& child, const QarISpecAttrKey* key) const;
    template <class Visitor>
    void ForEachChild(Visitor visit) const;
    std::vector<QarVar<QarSpecObject>> Children() const;
    void LeaveFather();
    void DeleteIfChild(QarSpecObject* feature, const QarISpecAttrKey* key);
    // The feature and its components go in a deletion, or don't after all.
    void AnnounceRemoval(bool isComing = true);
    // Takes the values away from a feature that doesn't come back.
    void Empty();
    // The same while all features of its container go. These aren't told that it no longer refers to them: those that
    // somebody still holds forget it afterwards, by ForgetContainer.
    void EmptyWithContainer();
    void ForgetContainer();

    // Makes the change, and notes it for undo.
    void Change(QarSpecChange&& change);
    // Gives it another mark, tells nobody, and answers the former one.
    QarSpecState PutMark(QarSpecState state);
    void Put(QarSpecChange::Value& change);
    void Put(QarSpecChange::Entry& change);
    void Put(QarSpecChange::ListEdit& change);
    void Put(QarSpecChange::Declaration& change);
    void Put(QarSpecChange::Name& change);
    void Put(QarSpecChange::DisplayName& change);
    void Put(QarSpecChange::Father& change);
    void Put(QarSpecChange::Property& change);
    void Put(QarSpecChange::Existence& change);
    // The feature to which the entry refers, or null. If another one has taken over the references to that feature, the
    // entry refers to this one from now on.
    static QarSpecObject* Target(QarSpecEntry& entry);
    void Link(QarSpecEntry& entry, const Attribute& attribute);
    void Unlink(const QarSpecEntry& entry, QarISpecAttrKey* key);
    // All references to the other feature lead to this one from now on, also those that come back later. Undo knows
    // nothing of that.
    void TakeReferencesTo(QarSpecObject& other);
    // Called when the feature is deleted: it refers to nobody until it is back. Gives, in the order of its values,
    // since when each reference was there, which RenewReferences needs.
    std::vector<std::uint64_t> WithdrawReferences();
    void RenewReferences(const std::vector<std::uint64_t>& since);
    void RestoreOrderOfReferences();
    // Called when one of both begins or ceases to refer to the other.
    void NoteDocumentLink(const QarSpecObject& other) const;
    // The feature comes or goes, and all its references with it.
    void NoteDocumentLinks() const;

    static inline unsigned documentLinks_ = 1;

    QarUnicodeString name_, displayName_;
    QarVar<QarSpecObject> startUp_, reference_;
    QarISpecAttrKey* fatherKey_ = nullptr;
    mutable int placeInFather_ = 0; // near which the father's list has it
    int placeInContainer_ = -1;
    QarVar<QarAbsentFeatures> absentFrom_;
    QarVar<QarSpecObject> successor_; // has taken the references to this one
    std::vector<Property> properties_;
    QarUuid uuid_;
    unsigned madeIn_ = 0;   // the step of undo that has made it, and needs to know nothing else of it
    unsigned markedIn_ = 0; // the step of undo that knows the mark from before it
    unsigned listedIn_ = 0; // number of the last list made by QarUndoHistory that has the feature
    bool willBeRemoved_ = false;
    bool isBeingRemoved_ = false;
    bool isTakenOut_ = false; // of its father's attribute, before it is deleted
    bool wasDeleted_ : 1 = false;
    bool goesWithContainer_ : 1 = false;
    // What each changed value touches is together, and last what each relation that follows touches, too.
    QarContainer* container_ = nullptr;
    std::vector<Attribute> attributes_;
    QarIncomingReferences references_;
    QarSpecObject* father_ = nullptr;
    unsigned stamp_ = 0; // compared for being equal: it may begin again after the highest one
    unsigned version_ = 0;
    QarSpecState state_ = QarSpecState::Outdated;
    bool isListed_ = false, isLeftBehind_ = false; // in the lists of its container
    bool isBeingUpdated_ = false;
    bool letsMarksWait_ = false, isMarkWaiting_ = false;
    bool waitsForCalls_ = false;
    bool mayHaveOutputs_ = false; // false: no attribute of quality Output has ever referred to a feature
};
