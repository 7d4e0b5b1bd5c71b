/*
 * Presents a table's sheet as an external document source. The sheet knows its source file, while
 * the name under source control is kept as octets in the feature's key ExternalPDMSource, or by
 * the base class when the feature has no such key. A new source goes through ReadFrom, which
 * changes the sheet's file and then lets the owning table follow. Both setters clear the shared
 * time stamp; IsSameSourceProjection fills it, and GetTimeStamp fails while it is unset.
 */
#include "QarSheetExternalSource.h"

#include "QarIDesignTable.h"
#include "QarIRedrawEvent.h"
#include "QarIZebMorlanObjectLog.h"
#include "QarLinkableNames.h"
#include "QarSpecObject.h"
#include "QarZebSheet.h"

namespace
{
int IsNotAModelSheet(const QarBaseUnknown_var& object) { return !QarIZebModelSheet_var(object); }

// Null for any other format. GetLinkableName_B then fails and GetStorageName stays empty, so such
// a sheet has no file to show as a link.
const char* TypeOf(QarIZebSheet::SourceFormat format)
{
    switch (format) {
    case QarIZebSheet::TextFormat:
        return "txt";
    case QarIZebSheet::ExcelFormat:
        return "xls";
    case QarIZebSheet::LotusFormat:
        return "123";
    default:
        return nullptr;
    }
}

QarUnicodeString Hexadecimal(const _SEQUENCE_octet& octets)
{
    constexpr const char* digits = "0123456789ABCDEF";
    std::string text;
    for (unsigned i = 0; i < octets.length(); ++i) {
        // The high half comes first: the octet 0x3F gives digits[3] and digits[15], which is "3F".
        text += digits[octets[i] >> 4];
        text += digits[octets[i] & 15];
    }
    return QarUnicodeString(text);
}
} // namespace

QAR_EXTENSION(QarSheetExternalSource, "DTSheet");
QAR_CONDITION(QarSheetExternalSource, QarIExternalSourceControl, &IsNotAModelSheet);
QAR_CONDITION(QarSheetExternalSource, QarIDocument, &IsNotAModelSheet);
QAR_CONDITION(QarSheetExternalSource, QarIDocumentProxy, &IsNotAModelSheet);

QarZebSheet* QarSheetExternalSource::Sheet() const
{
    const QarIZebSheet_var sheet = GetImpl(0);
    return sheet ? QarCast<QarZebSheet>(sheet->GetImpl()) : nullptr;
}

QarISpecAttrKey_var QarSheetExternalSource::NameKey() const
{
    const QarSpecObject* feature = QarSpecObject::Of(this);
    return feature ? feature->GetKey("ExternalPDMSource") : QarISpecAttrKey_var();
}

HRESULT QarSheetExternalSource::GetOptimizationState(int& state)
{
    QarZebSheet* sheet = Sheet();
    state = !(sheet && sheet->IsSheetLinkedWithOptimization());
    return S_OK;
}

HRESULT QarSheetExternalSource::GetOptimizationFlag(int& flag)
{
    QarZebSheet* sheet = Sheet();
    flag = sheet && sheet->IsSheetLinkedWithOptimization();
    return E_FAIL;
}

HRESULT QarSheetExternalSource::GetCopyModeFlag(int& flag)
{
    if (QarZebSheet* sheet = Sheet()) flag = sheet->CopyMode();
    return S_OK;
}

bool QarSheetExternalSource::ReadFrom(const QarUnicodeString& path)
{
    // Needs a sheet, which the callers have checked. When the change is refused, the table isn't
    // asked to follow.
    if (!Sheet()->ChangeSourceFile(path)) return false;
    const QarIDesignTable_var table = QarSpecObject::Of(this)->GetFather();
    if (table) table->ManageSheetModifications(QarZeb::False);
    return true;
}

HRESULT QarSheetExternalSource::Synchronize(unsigned short flag)
{
    const HRESULT status = QarObjectExternalDocumentSource::Synchronize(flag);
    QarZebSheet* sheet = Sheet();
    // Passes the path that the sheet already has, and only after the base class has succeeded. A
    // writable source is left alone.
    if (SUCCEEDED(status) && sheet && sheet->GetSourceStatus() != QarIZebSheet::SourceWritable)
        ReadFrom(sheet->GetSourceFilePath());
    QarRedraw(GetImpl(0));
    return status;
}

HRESULT QarSheetExternalSource::GetLinkableName_B(_SEQUENCE_octet& name)
{
    QarZebSheet* sheet = Sheet();
    const char* type = sheet ? TypeOf(sheet->GetSourceFormat()) : nullptr;
    if (!type) return E_FAIL;
    name = GetDocumentLinkableName(sheet->GetSourceFilePath(), type);
    return S_OK;
}

HRESULT QarSheetExternalSource::SetSourceFromName_B(const _SEQUENCE_octet& name)
{
    timeStamp_ = {};
    QarZebSheet* sheet = Sheet();
    if (!sheet) return E_FAIL;
    const QarUnicodeString path = GetFileFromName_B(name);
    // A refused change is still a success when the sheet already has that path.
    return ReadFrom(path) || sheet->GetSourceFilePath() == path ? S_OK : E_FAIL;
}

HRESULT QarSheetExternalSource::GetSourceControlName_B(_SEQUENCE_octet& name)
{
    const QarISpecAttrKey_var key = NameKey();
    if (!key) return QarObjectExternalDocumentSource::GetSourceControlName_B(name);
    name = QarSpecObject::Of(this)->GetOctets(key);
    if (!name.length()) return E_FAIL;
    const QarIDocId_var id = QarTake(QarCreateDocIdFromNameB(name));
    const QarBaseUnknown_var environment = id ? id->GetEnvironment() : QarBaseUnknown_var();
    // A stored name of a plain file is moved over: it becomes the sheet's source file, and the key
    // is emptied. The caller then gets S_OK with an empty name, and a later call finds nothing
    // stored and fails. Names of another environment are handed out as they are stored.
    if (!environment || environment->GetImpl()->IsA() != std::string_view("File")) return S_OK;
    SetSourceFromName_B(name);
    name = {};
    return SetSourceControlName_B(name);
}

HRESULT QarSheetExternalSource::SetSourceControlName_B(const _SEQUENCE_octet& name)
{
    timeStamp_ = {};
    const QarISpecAttrKey_var key = NameKey();
    if (!key) return QarObjectExternalDocumentSource::SetSourceControlName_B(name);
    QarSpecObject* feature = QarSpecObject::Of(this);
    // Must return before the former name is read below. GetSourceControlName_B calls back with an
    // empty name while the key still holds a file's name, so the two would otherwise call each
    // other without end.
    if (!name.length()) {
        feature->ClearValue(key);
        return S_OK;
    }
    _SEQUENCE_octet former;
    GetSourceControlName_B(former);
    QarIZebMorlanObjectLog_var(feature)->Log(3, Hexadecimal(former));
    return feature->SetOctets(key, name);
}

QarUnicodeString QarSheetExternalSource::GetStorageName()
{
    QarZebSheet* sheet = Sheet();
    return sheet && TypeOf(sheet->GetSourceFormat()) ? sheet->GetSourceFilePath() : QarUnicodeString();
}

HRESULT QarSheetExternalSource::IsSameSourceProjection(const QarBaseUnknown_var& object, QarTime* time)
{
    const HRESULT status = QarObjectExternalDocumentSource::IsSameSourceProjection(object, time);
    // A time that isn't set doesn't overwrite the stamp of an earlier comparison.
    if (time && time->GetStatus()) timeStamp_ = *time;
    return status;
}

HRESULT QarSheetExternalSource::GetTimeStamp(QarTime& time) const
{
    if (!timeStamp_.GetStatus()) return E_FAIL;
    time = timeStamp_;
    return S_OK;
}
