#pragma once

#include "QarZebListBase.h"
#include "QarZebParm.h"

#include <unordered_set>

// The list value of the language, as long as an evaluation needs it. It is a parameter, the value of that parameter and
// the list itself. An item may be null. A list never holds itself; lists that hold each other live until one of them is
// emptied.
class QarZebList : public QarZebParm, public virtual QarIZebInst, public QarZebListBase
{
    QAR_CLASS(QarZebList, QarZebParm, QarIZebInst, QarIList)
  public:
    // Empty, of any type, with duplicates allowed.
    explicit QarZebList(const QarUnicodeString& name = "");
    QarZebList(const QarZebList& other);
    QarZebList& operator=(const QarZebList& other);
    ~QarZebList() override;

    int GetSize() const override { return items_.Size(); }
    HRESULT RemoveItem(int position) override;
    HRESULT RemoveAll() override;
    HRESULT Reorder(int from, int to) override;
    HRESULT Sort() override;
    HRESULT SetSortingExpression(const QarUnicodeString& name) override;
    QarUnicodeString GetSortingExpression() const override { return sortingExpression_; }
    HRESULT SetListType(const QarUnicodeString& typeName) override;
    QarUnicodeString GetListType() const override { return listType_; }
    HRESULT LockListType() override { return E_FAIL; }
    HRESULT UnLockListType() override { return E_FAIL; }
    int IsListTypeLocked() const override { return 0; }
    HRESULT UnsetListType() override { return SetListType(""); }
    int IsDuplicateElementsAllowed() const override { return duplicatesAllowed_ ? -1 : 0; }
    HRESULT AllowDuplicateElements(int allow) override;
    void SetOperation(const QarUnicodeString& name) override;
    QarUnicodeString GetOperation() const override { return operation_; }
    HRESULT GetOperationResult(QarIZebParm_var& result) override;

    // As a parameter and as its value: only lists go in and out. The rest raises the invalid-type error.
    QarIZebType_var Type() const override;
    QarUnicodeString Show() const override { return "List"; }
    QarZeb::Boolean IsSet() const override { return QarZeb::True; }
    void Unset() override;
    QarIZebInst_var Value() const override { return this; }
    const QarZebInst* PlainValue() const override { return nullptr; }
    // Takes the items, their type and the sorting expression of the other list.
    void ValuateObject(const QarBaseUnknown_var& other) override;
    QarZeb::Boolean AsBoolean() const override;
    int AsInteger() const override;
    double AsReal() const override;
    QarUnicodeString AsString() const override;
    QarBaseUnknown_var AsObject() const override { return this; }
    using QarZebParm::Compare;
    QarZeb::Boolean Compare(const QarIZebInst_var& other) const override;

    static HRESULT ConvertCollectionToList(const QarListValQarBaseUnknown_var& from, QarIList_var& to);
    static HRESULT ConvertListToCollection(const QarIList_var& from, QarListValQarBaseUnknown_var& to);

  protected:
    QarBaseUnknown_var KeptAt(int position) const override { return items_[position]; }
    HRESULT InsertAt(int position, const QarBaseUnknown_var& item) override;
    HRESULT ReplaceAt(int position, const QarBaseUnknown_var& item) override;
    bool Refuses(const QarBaseUnknown_var& item) const override;
    virtual void MoveItem(int from, int to);
    void Take(QarZebInst value) override { ValuateObject(value.AsObject()); }
    // Replaces the present items. Raises, and changes nothing, when there is one that the list can't hold.
    virtual void TakeItems(const QarListValQarBaseUnknown_var& items);

  private:
    void Remember(const QarBaseUnknown_var& item);
    void Forget(const QarBaseUnknown_var& item);
    bool Accept(QarBaseUnknown_var& item) const;
    QarIZebFunction_var FindComparison(const QarUnicodeString& name) const;
    void CopySortingExpression(const QarIList& other);

    QarUnicodeString listType_, sortingExpression_, operation_;
    QarIZebFunction_var sortingFunction_, operationFunction_; // null when the name means nothing
    QarListValQarBaseUnknown_var items_;
    std::unordered_multiset<const QarBaseUnknown*> held_; // identities of the items, while duplicates are refused
    bool duplicatesAllowed_ = true;
};
