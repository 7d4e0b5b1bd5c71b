#pragma once

#include "QarObjectExternalDocumentSource.h"

class QarISpecAttrKey;
class QarZebSheet;

// What data management knows of a sheet's file. The sheet keeps the file's name in data management in its attribute
// "ExternalPDMSource", which only sheets have whose file is managed. Sheets that lie in the document have no source.
class QarSheetExternalSource : public QarObjectExternalDocumentSource
{
    QAR_CLASS(QarSheetExternalSource, QarObjectExternalDocumentSource, QarIExternalSourceControl, QarIDocumentProxy)
  public:
    HRESULT GetOptimizationState(int& state) override;
    // Always E_FAIL, though `flag` is set.
    HRESULT GetOptimizationFlag(int& flag) override;
    HRESULT GetCopyModeFlag(int& flag) override;
    HRESULT Synchronize(unsigned short flag) override;
    HRESULT GetLinkableName_B(_SEQUENCE_octet& name) override;
    // The sheet reads that file from now on.
    HRESULT SetSourceFromName_B(const _SEQUENCE_octet& name) override;
    // When the stored name is that of a plain file, it is removed, and the sheet reads that file from then on.
    HRESULT GetSourceControlName_B(_SEQUENCE_octet& name) override;
    HRESULT SetSourceControlName_B(const _SEQUENCE_octet& name) override;
    QarUnicodeString GetStorageName() override;
    HRESULT IsSameSourceProjection(const QarBaseUnknown_var& object, QarTime* time) override;

    // Of the last projection. E_FAIL when none is known.
    HRESULT GetTimeStamp(QarTime& time) const;

  private:
    // Null once the feature is deleted.
    QarZebSheet* Sheet() const;
    QarVar<QarISpecAttrKey> NameKey() const;
    bool ReadFrom(const QarUnicodeString& path);

    QarTime timeStamp_;
};
