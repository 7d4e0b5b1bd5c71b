#pragma once

#include "QarCommand.h"
#include "QarIJuxNamingManager.h"

#include <cstdint>
#include <memory>
#include <unordered_map>

// Writes the path of an object: the names of all that lies between the context and the object, and its own, joined by
// backslashes. Neither the top of the document nor what is hidden has a place in it.
//
// In a session, the names that were asked for are kept with their objects until the application is idle. None that is
// kept is out of date: QarKnownNames tells when one of them may have changed.
class QarJuxNamingManager : public QarCommand, public virtual QarIJuxNamingManager
{
    QAR_CLASS(QarJuxNamingManager, QarCommand, QarIJuxNamingManager)
  public:
    enum Mode { KeepUntilIdle, KeepUntilReset, KeepNothing };

    QarJuxNamingManager();

    void SetMode(int mode) override;
    int GetMode() override { return mode_; }
    void ResetCache() override;
    QarUnicodeString GetName(const QarBaseUnknown_var& object, const QarBaseUnknown_var& context, int validate,
                             int qualify, QarUnicodeString* rootName) override;
    // Only objects whose names are kept.
    QarBaseUnknown_var FindObjectByName(const QarUnicodeString& name) override;
    int Reserved() override { return 0; }
    void MarkToRecompute(const QarBaseUnknown_var& object) override;

  private:
    // An object and its place in the tree of names.
    struct Entry {
        const Entry& Top() const { return father ? father->Top() : *this; }
        // From the top.
        QarUnicodeString Path() const { return father && !isVolatile ? beginningBelow : WritePath(); }
        QarUnicodeString WritePath() const;
        // What lies above it, or null.
        const Entry* FindAbove(const QarBaseUnknown_var& above) const;

        QarBaseUnknown_var object;
        std::uint64_t version = 0; // of QarKnownNames
        std::shared_ptr<const Entry> father;
        QarBaseUnknown_var hider;        // may hide what lies below the object
        QarUnicodeString beginningBelow; // of the paths of what lies below the object
        bool isVolatile = false;         // its name is asked for each time; what lies below it goes without
        bool standsAlone = false;        // by a name that the user gave
    };
    using EntryPtr = std::shared_ptr<const Entry>;

    EntryPtr Find(const QarBaseUnknown_var& object);
    static void PlaceBelow(const EntryPtr& father, Entry& entry);
    QarUnicodeString PathFrom(const QarBaseUnknown_var& context, const QarBaseUnknown_var& object, bool isQualified,
                              QarUnicodeString* rootName);

    bool KeepsNames() const;
    void Keep(const EntryPtr& entry);
    void AwaitIdle();

    int mode_;
    std::unordered_map<const QarBaseUnknown*, EntryPtr> entries_;
    std::unordered_map<QarUnicodeString, QarBaseUnknown_var> objects_; // by path
};
