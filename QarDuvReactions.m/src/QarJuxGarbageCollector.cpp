/*
 * Collects objects for a later deletion, holds each of them once and deletes them together on
 * request. The list keeps the order of addition, while the set of identities tells quickly whether
 * an object is already held, so both must change together.
 */
#include "QarIJuxGarbageCollector.h"
#include "QarZebServices.h"

#include <unordered_set>
#include <utility>

namespace
{
class QarJuxGarbageCollector : public virtual QarIJuxGarbageCollector
{
    QAR_CLASS(QarJuxGarbageCollector, QarBaseUnknown, QarIJuxGarbageCollector)
  public:
    void Clear() override;
    void AddObject(const QarBaseUnknown_var& object) override;
    void RemoveObject(const QarBaseUnknown_var& object) override;
    void DeleteObjects(QarListValQarBaseUnknown_var* deleted) override;
    void ClearAll() override { Clear(); }

  private:
    QarListValQarBaseUnknown_var objects_;
    std::unordered_set<const QarBaseUnknown*> known_; // the same ones
};
QAR_EXTENSION(QarJuxGarbageCollector, "juxAction");

void QarJuxGarbageCollector::Clear()
{
    objects_.RemoveAll();
    known_.clear();
}

void QarJuxGarbageCollector::AddObject(const QarBaseUnknown_var& object)
{
    // For an identity already in the set, insert gives false in second, so adding an object twice
    // leaves one entry.
    if (object && known_.insert(object->Identity()).second) objects_.Append(object);
}

void QarJuxGarbageCollector::RemoveObject(const QarBaseUnknown_var& object)
{
    if (object && known_.erase(object->Identity())) objects_.RemovePosition(objects_.Locate(object));
}

// Those who hear of a deletion may add objects, which are deleted the next time.
void QarJuxGarbageCollector::DeleteObjects(QarListValQarBaseUnknown_var* deleted)
{
    // Looping over a copy, with the members emptied first, lets additions made meanwhile start a
    // fresh list without disturbing the loop.
    const QarListValQarBaseUnknown_var objects = objects_;
    Clear();
    for (const QarBaseUnknown_var& object : objects) {
        QarZebServices::DeleteObject(object);
        if (deleted) deleted->Append(object);
    }
}
} // namespace
