#pragma once

#include "QarIDocEnvironment.h"
#include "QarIExternalSourceControl.h"
#include "QarIPDMNomadNaming.h"

#include <map>
#include <vector>

// Data management as environment of documents. The name of the class is the one that it goes by. Its files have names
// that begin with "vault:".
class MORLAN5 : public virtual QarIDocEnvironment,
                public virtual QarIPDMNomadNaming,
                public virtual QarIExternalSourceControl
{
    QAR_CLASS(MORLAN5, QarBaseUnknown, QarIDocEnvironment, QarIPDMNomadNaming, QarIExternalSourceControl)
  public:
    // What it knows.
    static inline const QarDocument* known = nullptr;
    // By flag; E_FAIL without.
    static inline std::map<int, HRESULT> answers;
    // What it was told to do.
    static inline std::vector<int> actions;

    QarIDocId* GetDocId(const QarUnicodeString& path, const char*) override;
    HRESULT GetDescriptor(QarIDocId* id, QarDocDescriptor& descriptor) override
    {
        descriptor = {id, "txt"};
        return S_OK;
    }
    HRESULT GetDocumentObject(QarDocument* document, QarBaseUnknown_var& object) override;

    HRESULT IsSynchronized(unsigned short flag) override { return Answer(flag); }
    HRESULT Synchronize(unsigned short flag) override
    {
        actions.push_back(flag);
        return Answer(flag);
    }
    HRESULT GetOptimizationState(int&) override { return E_FAIL; }
    HRESULT GetOptimizationFlag(int&) override { return E_FAIL; }
    HRESULT GetCopyModeFlag(int&) override { return E_FAIL; }
    HRESULT GetLinkableName_B(_SEQUENCE_octet&) override { return E_FAIL; }
    HRESULT SetSourceFromName_B(const _SEQUENCE_octet&) override { return E_FAIL; }
    HRESULT GetSourceControlName_B(_SEQUENCE_octet&) override { return E_FAIL; }
    HRESULT SetSourceControlName_B(const _SEQUENCE_octet&) override { return E_FAIL; }

  private:
    static HRESULT Answer(int flag)
    {
        const auto found = answers.find(flag);
        return found == answers.end() ? E_FAIL : found->second;
    }
};
