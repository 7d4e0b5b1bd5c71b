#include "QarZebUnitErrors.h"

#include "QarErrorScope.h"
#include "QarIZebRelation.h"
#include "QarMsgCatalog.h"
#include "QarZebEvalContext.h"

// What a plain number measures is called "Nothing", which tells a user little.
static QarUnicodeString Shown(const QarUnicodeString& unit)
{
    return unit == "Nothing" ? QarGetNlsString("QarParamKernel", "PlainNumber") : unit;
}

// Of an evaluation that is being checked.
static QarBaseUnknown_var Relation()
{
    const QarZebEvalContext* evaluation = QarErrorScope::Evaluation();
    return evaluation ? QarBaseUnknown_var(evaluation->Relation()) : NULL_var;
}

static QarUnicodeString Text(const char* key, std::initializer_list<QarUnicodeString> parameters)
{
    return QarErrorScope::InLine(QarGetNlsString("QarParamKernel", key, parameters));
}

QarZebAssignMKS::QarZebAssignMKS(const QarUnicodeString& unit, const QarUnicodeString& other,
                                 const QarUnicodeString& function)
    : QarDuvError(Text(ClassName(), {Shown(unit), Shown(other), function}), Relation(), QarJUXErrorSeverity::Warning,
                  " ", " ")
{
}

QarZebCompareMKS::QarZebCompareMKS(const QarUnicodeString& unit, const QarUnicodeString& operation,
                                   const QarUnicodeString& other)
    : QarDuvError(Text(ClassName(), {Shown(unit), operation, Shown(other)}), Relation(), QarJUXErrorSeverity::Warning,
                  " ", " ")
{
}
