#pragma once

#include "QarKnowledgeInterfaces.h"

// A list of objects and parameters. A list parameter gives it as its value's object. Positions count from 1.
class QarIList : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIList)

    virtual int GetSize() const = 0;
    // Gives 0, or 1 when the item is null, or E_FAIL outside the list.
    virtual HRESULT GetItem(int position, QarBaseUnknown_var& item) const = 0;
    // Null outside the list.
    virtual QarBaseUnknown* GetItem(int position) const = 0;
    // First match from start, 0 for none.
    virtual int GetIndexOfItem(QarBaseUnknown* item, int start) const = 0;
    // 0 and size + 1 append.
    virtual HRESULT SetItem(int position, QarBaseUnknown* item) = 0;
    // Before the item that has this position.
    virtual HRESULT InsertItem(int position, QarBaseUnknown* item) = 0;
    virtual HRESULT RemoveItem(int position) = 0;
    virtual HRESULT RemoveAll() = 0;
    virtual HRESULT Reorder(int from, int to) = 0;
    virtual HRESULT Sort() = 0;
    // Name of a comparison.
    virtual HRESULT SetSortingExpression(const QarUnicodeString& name) = 0;
    virtual QarUnicodeString GetSortingExpression() const = 0;
    // Always 0.
    virtual int IsSorted() const = 0;
    // Type of the items; empty for any.
    virtual HRESULT SetListType(const QarUnicodeString& typeName) = 0;
    virtual QarUnicodeString GetListType() const = 0;
    virtual HRESULT LockListType() = 0;
    virtual HRESULT UnLockListType() = 0;
    virtual int IsListTypeLocked() const = 0;
    virtual int IsTypeSet() const = 0;
    virtual HRESULT UnsetListType() = 0;
    // Non-zero when allowed.
    virtual int IsDuplicateElementsAllowed() const = 0;
    virtual HRESULT AllowDuplicateElements(int allow) = 0;
    // Operator folded over the items.
    virtual void SetOperation(const QarUnicodeString& name) = 0;
    virtual QarUnicodeString GetOperation() const = 0;
    virtual HRESULT GetOperationResult(QarIZebParm_var& result) = 0;
};
