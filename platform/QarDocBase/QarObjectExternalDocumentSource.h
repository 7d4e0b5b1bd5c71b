#pragma once

#include "QarIDocumentProxy.h"
#include "QarIExternalSourceControl.h"
#include "QarTime.h"

// Base of extensions that tell data management of the file that a feature uses. Answers nothing by itself: a derived
// class names the interfaces.
class QarObjectExternalDocumentSource : public virtual QarIExternalSourceControl, public virtual QarIDocumentProxy
{
    QAR_CLASS(QarObjectExternalDocumentSource, QarBaseUnknown)
  public:
    HRESULT GetOptimizationState(int&) override { return E_FAIL; }
    HRESULT GetOptimizationFlag(int&) override { return E_FAIL; }
    HRESULT GetCopyModeFlag(int&) override { return E_FAIL; }
    // Asked of data management; E_FAIL without it.
    HRESULT IsSynchronized(unsigned short flag) override;
    HRESULT Synchronize(unsigned short flag) override;
    HRESULT GetLinkableName_B(_SEQUENCE_octet&) override { return E_FAIL; }
    HRESULT SetSourceFromName_B(const _SEQUENCE_octet&) override { return E_FAIL; }
    HRESULT GetSourceControlName_B(_SEQUENCE_octet&) override { return E_FAIL; }
    HRESULT SetSourceControlName_B(const _SEQUENCE_octet&) override { return E_FAIL; }

    QarUnicodeString GetType() override { return {}; }
    QarIDocId* GetDocId() override { return nullptr; }
    QarUnicodeString GetStorageName() override { return {}; }
    QarUnicodeString DisplayName() override { return {}; }
    QarBaseUnknown_var GetDocEnvironment() override { return NULL_var; }
    QarDocument* GetQarDocument() override { return nullptr; }
    QarIDocument* GetIDocument() override { return nullptr; }

    // Whether the object was projected into a local file at that time, which may be null.
    virtual HRESULT IsSameSourceProjection(const QarBaseUnknown_var&, QarTime*) { return E_FAIL; }
};
