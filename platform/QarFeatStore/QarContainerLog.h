#pragma once

#include "QarIZebMorlanObjectFinder.h"
#include "QarUnicodeString.h"

#include <deque>

// The last changes that the engine made to the objects of a container. Their labels name the steps of undo.
class QarContainerLog : public virtual QarIZebMorlanObjectFinder
{
    QAR_CLASS(QarContainerLog, QarBaseUnknown, QarIZebMorlanObjectFinder)
  public:
    struct Entry {
        QarBaseUnknown_var object, other;
        int code;
        QarUnicodeString label;
    };
    static constexpr std::size_t longest = 100;

    HRESULT RecordModification(const QarBaseUnknown_var& object, const QarBaseUnknown_var& other, int code,
                               const char* label) override;
    HRESULT IsTemporarilyBroken(const QarIInstance_var& instance, int& broken) override;

    const std::deque<Entry>& Entries() const { return entries_; }
    void SetTemporarilyBroken(const QarBaseUnknown_var& object, int broken);

  private:
    std::deque<Entry> entries_;
    QarListValQarBaseUnknown_var broken_;
};
