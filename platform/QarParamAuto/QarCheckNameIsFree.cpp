#include "QarCheckNameIsFree.h"

#include "QarBaseDispatch.h"
#include "QarFailFor.h"
#include "QarMsgCatalog.h"
#include "QarZebChildParameter.h"

#include <algorithm>

HRESULT QarCheckNameIsFree(const QarIParmPublisher_var& place, const QarUnicodeString& name,
                           const QarIZebParm_var& parameter)
{
    const auto isInTheWay = [&](const QarISpecObject_var& other) {
        return other->GetFather() == place && !(other == parameter) &&
               QarIZebParm_var(other)->UserAccess() == QarIZebParm::ParmUser;
    };
    const QarListValQarISpecObject_var named = QarZebFindAllBelow(place, name, IID_QarIZebParm);
    if (std::ranges::none_of(named, isInTheWay)) return S_OK;
    return QarFailFor(DISP_E_EXCEPTION, QarGetNlsString("QarParamKernel", "NameInUse", {name}));
}
