#include "QarSpecListSizes.h"

#include "QarISpecAttrAccess.h"
#include "QarISpecAttrTechno.h"
#include "QarSpecObject.h"

int QarSpecGetListAnySize(const QarISpecObject_var& feature, const QarISpecAttrKey_var& key, int& resolved,
                          int& unresolved)
{
    const QarSpecObject* object = QarSpecObject::Of(feature);
    const int size = object ? object->GetListSize(key) : 0;
    resolved = object ? object->CountResolved(key) : 0;
    unresolved = size - resolved;
    return size;
}

int QarSpec_ListSize(const QarBaseUnknown_var& feature, const QarISpecAttrKey_var& key)
{
    const QarISpecAttrAccess_var access = feature;
    return access ? access->GetListSize(key) : 0;
}

HRESULT QarSpecGetListAnyDef(const QarISpecObject_var& feature, const QarISpecAttrKey_var& key, QarRawCollint*& defined)
{
    defined = nullptr;
    const int size = QarSpec_ListSize(feature, key);
    const QarISpecAttrTechno_var links = feature;
    if (!size) return E_FAIL;
    defined = new QarRawCollint;
    for (int i = 1; i <= size; ++i) {
        QarUnicodeString text;
        defined->Append(links && SUCCEEDED(links->GetLinkText(key, text, i)) && text.GetLengthInChar());
    }
    return S_OK;
}
