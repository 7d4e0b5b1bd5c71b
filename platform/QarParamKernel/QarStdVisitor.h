#pragma once

#include "QarVisitorAdapter.h"

// Collects the visited objects that answer an interface.
class QarStdVisitor : public QarVisitorAdapter
{
    QAR_CLASS(QarStdVisitor, QarVisitorAdapter)
  public:
    // The list is the caller's and outlives the visit.
    QarStdVisitor(const IID& id, QarListValQarBaseUnknown_var& list) : id_(id), list_(list) {}

    HRESULT Visit(QarBaseUnknown* object) override
    {
        if (object->FindInterface(id_)) list_.Append(object);
        return S_OK;
    }

  private:
    IID id_;
    QarListValQarBaseUnknown_var& list_;
};

// The same for the caller to release.
inline QarIVisitor* QarZebCreateStandardVisitor(const IID& id, QarListValQarBaseUnknown_var& list)
{
    return new QarStdVisitor(id, list);
}
