/*
 * Decides whether a name may be used in a document, and tells two degrees of conflict apart.
 * Another user parameter in the same place, or one that the name would hide, makes
 * QarCheckNameIsFree fail. A knowledge object of that name only leads to a warning through
 * TellOfNamesake.
 */
#include "QarCheckNameIsFree.h"

#include "QarBaseDispatch.h"
#include "QarDuvError.h"
#include "QarFailFor.h"
#include "QarMsgCatalog.h"
#include "QarZebChildParameter.h"
#include "QarZebParameterPath.h"

#include <algorithm>

static void TellOfNamesake(const QarUnicodeString& name)
{
    QarDuvError(QarGetNlsString("QarParamKernel", "NameShared", {name}), NULL_var, QarJUXErrorSeverity::Warning,
                "NameShared", "")
        .Throw();
}

HRESULT QarCheckNameIsFree(const QarIParmPublisher_var& place, const QarUnicodeString& name,
                           const QarIZebParm_var& parameter)
{
    const auto isInTheWay = [&](const QarISpecObject_var& other) {
        // The search goes to any depth, but only direct children of the place count. The parameter
        // itself is left out, so giving it its present name again isn't refused here.
        return other->GetFather() == place && !(other == parameter) &&
               QarIZebParm_var(other)->UserAccess() == QarIZebParm::ParmUser;
    };
    const QarListValQarISpecObject_var named = QarZebFindAllBelow(place, name, IID_QarIZebParm);
    if (std::ranges::any_of(named, isInTheWay) || QarZebHidesParameter(place, name))
        return QarFailFor(DISP_E_EXCEPTION, QarGetNlsString("QarParamKernel", "NameInUse", {name}));
    // Reached only when no parameter is in the way. An empty name gives no warning.
    if (name.GetLengthInChar() && QarZebFindKnowledgeObjectBelow(place, name)) TellOfNamesake(name);
    return S_OK;
}

bool QarIsNameTaken(const QarUnicodeString& name, const QarIParmPublisher_var& root)
{
    return QarZebFindChild(root, name, IID_QarIZebParm) || QarZebFindKnowledgeObjectBelow(root, name);
}

void QarTellIfNameIsTaken(const QarUnicodeString& name, const QarIParmPublisher_var& root)
{
    if (name.GetLengthInChar() && QarIsNameTaken(name, root)) TellOfNamesake(name);
}
