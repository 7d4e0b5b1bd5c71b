#pragma once

#include "QarBaseUnknown.h"
#include "QarStatus.h"

QAR_INTERFACE(QarIMmiPartInfrastructureSettingAtt);

// The user's settings of parts, found under the name "QarMmuPartInfrastructureSettingCtrl".
class QarIMmiPartInfrastructureSettingAtt : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIMmiPartInfrastructureSettingAtt)

    // Whether copies of parameters of other documents follow them.
    virtual HRESULT GetLinkExternalParameters(unsigned char& on) = 0;
};
