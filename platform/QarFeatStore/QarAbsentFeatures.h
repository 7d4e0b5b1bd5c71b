#pragma once

#include "QarBaseUnknown.h"
#include "QarUnicodeString.h"
#include "QarUuid.h"

#include <unordered_map>

class QarSpecObject;

// The features of one document that are not in it now, although somebody holds them: those that were deleted, and any
// while the document isn't open. They are empty. References to them are stored as the document's path and the feature's
// UUID, and resolve again when the document is opened, since it then fills these very features.
//
// Held by the document and by the features.
class QarAbsentFeatures : public virtual QarBaseUnknown
{
    QAR_CLASS(QarAbsentFeatures, QarBaseUnknown)
  public:
    QarAbsentFeatures() = default;
    ~QarAbsentFeatures() override;

    // Those of the document at that path. Empty: those of which only the UUID is known, since their document had no
    // path.
    static QarVar<QarAbsentFeatures> Of(const QarUnicodeString& path);

    // Empty until the document is saved.
    const QarUnicodeString& Path() const { return path_; }
    // The document is at that path now. What was missing from the one before counts as missing from this one.
    void SetPath(const QarUnicodeString& path);

    void Add(QarSpecObject& feature);
    // It is back, or nobody holds it any more.
    void Remove(QarSpecObject& feature);
    // Null when there is none.
    QarVar<QarSpecObject> Find(const QarUuid& uuid) const;
    // Makes one when there is none.
    QarVar<QarSpecObject> Get(const QarUuid& uuid);
    // When an absent feature has the UUID of this one, it is the same object: all that refers to it refers to this one
    // from now on. False when there is none.
    bool GiveWay(QarSpecObject& feature);

  private:
    void Forget();

    QarUnicodeString path_;
    std::unordered_map<QarUuid, QarSpecObject*, QarUuid::Hash> features_; // each leaves when it dies
};
