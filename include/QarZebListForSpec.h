#pragma once

#include "QarISpecAttrAccess.h"
#include "QarZebList.h"

// A list attribute of a feature, as a list of the language. The items live in the attribute alone: reading a plain
// value gives a new parameter each time. Without the attribute the list is empty and takes nothing.
class QarZebListForSpec : public QarZebList
{
    QAR_CLASS(QarZebListForSpec, QarZebList)
  public:
    QarZebListForSpec(const QarISpecObject_var& feature, const QarUnicodeString& attributeName);

    int GetSize() const override;
    int GetIndexOfItem(QarBaseUnknown* item, int start) const override;
    HRESULT RemoveItem(int position) override;
    HRESULT Sort() override;
    // The type of the items is the attribute's.
    HRESULT SetListType(const QarUnicodeString&) override { return E_FAIL; }

  protected:
    QarBaseUnknown_var KeptAt(int position) const override;
    HRESULT InsertAt(int position, const QarBaseUnknown_var& item) override;
    // Also one more than the last.
    HRESULT ReplaceAt(int position, const QarBaseUnknown_var& item) override;
    void MoveItem(int from, int to) override;
    bool Refuses(const QarBaseUnknown_var& item) const override { return GetIndexOfItem(item, 1) != 0; }
    void TakeItems(const QarListValQarBaseUnknown_var& items) override;

  private:
    // Null when there is no such list.
    QarISpecAttrKey_var Key() const;

    QarISpecAttrAccess_var feature_;
    QarUnicodeString attributeName_;
};
