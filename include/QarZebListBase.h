#pragma once

#include "QarIList.h"
#include "QarIProxyObject.h"
#include "QarIZebFunction.h"
#include "QarIZebSignature.h"

#include <vector>

// What lists do alike, however they keep their items: which positions there are, when a repeat is refused, what a type
// takes and how functions run on the items. Positions count from 1.
class QarZebListBase : public virtual QarIList
{
  public:
    HRESULT GetItem(int position, QarBaseUnknown_var& item) const override;
    QarBaseUnknown* GetItem(int position) const override;
    // Values are found by an equal value, everything else by itself.
    int GetIndexOfItem(QarBaseUnknown* item, int start) const override;
    HRESULT SetItem(int position, QarBaseUnknown* item) override;
    HRESULT InsertItem(int position, QarBaseUnknown* item) override;
    // SetItem and InsertItem choose between these: the first two take duplicates, the others refuse them.
    virtual HRESULT SetItemInternal(int position, const QarBaseUnknown_var& item);
    HRESULT InsertItemInternal(int position, const QarBaseUnknown_var& item);
    HRESULT SetItemWithoutRepeat(int position, const QarBaseUnknown_var& item);
    HRESULT InsertItemWithoutRepeat(int position, const QarBaseUnknown_var& item);
    int IsSorted() const override { return 0; }
    int IsTypeSet() const override { return GetListType().GetLengthInChar() != 0; }

  protected:
    bool Has(int position) const { return position >= 1 && position <= GetSize(); }
    // At a position that the list has.
    QarBaseUnknown_var ItemAt(int position) const { return QarBehindProxy(KeptAt(position)); }
    virtual QarBaseUnknown_var KeptAt(int position) const = 0;
    // E_FAIL when the list can't hold the item. One more than the last position appends.
    virtual HRESULT InsertAt(int position, const QarBaseUnknown_var& item) = 0;
    virtual HRESULT ReplaceAt(int position, const QarBaseUnknown_var& item) = 0;
    // Whether it would be a duplicate. An item that can't be read might be the same.
    virtual bool Refuses(const QarBaseUnknown_var& item) const = 0;

    // The object as one of the type. Null when it is none.
    static QarBaseUnknown_var AsOneOf(const QarIType_var& type, const QarBaseUnknown_var& object);

    // The function, or else the operator, of that name for two items. Null when the name means nothing.
    QarIZebFunction_var FindItemFunction(const QarUnicodeString& name, const QarIZebType_var& result,
                                         QarIZebSignature::Mode notation) const;
    // The positions of the items, the lowest item's first. Equal ones change places. E_FAIL when a comparison fails, of
    // which nobody else hears.
    static HRESULT Order(const QarListValQarBaseUnknown_var& items, const QarIZebFunction_var& isLower,
                         std::vector<int>& order);
    // Valuates the result with the first item, then with what the operation makes of the result and each of the others.
    // E_FAIL when one is no parameter or an operation fails, of which nobody else hears.
    HRESULT Fold(const QarIZebFunction_var& operation, const QarIZebParm_var& result) const;
};
