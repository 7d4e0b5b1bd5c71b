#include "QarJuxSpecificListener.h"

QarJuxSpecificListener::QarJuxSpecificListener(const QarUnicodeString& event, const QarIJuxReaction_var&)
    : event_(event), isInstanceMode_(event != "ValueChange" && event != "Update (MechanicalFeature: Feature): VoidType")
{
}
QarJuxSpecificListener::~QarJuxSpecificListener() = default;

void QarJuxSpecificListener::SetSources(const QarListValQarBaseUnknown_var&) {}

HRESULT QarJuxSpecificListener::OnAttributeChanged(const QarIInstance_var&, const QarUnicodeString&,
                                                   const QarIValue_var&)
{
    return E_FAIL;
}

HRESULT QarJuxSpecificListener::OnSpecificEvent(const QarIInstance_var&, const QarIZebSignature_var&,
                                                const QarListValQarBaseUnknown_var&)
{
    return E_FAIL;
}
