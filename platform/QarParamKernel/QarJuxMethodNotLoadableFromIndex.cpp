/*
 * Composes a silent error without a source object; its catalog text takes the function's name as
 * parameter.
 */
#include "QarJuxMethodNotLoadableFromIndex.h"

#include "QarMsgCatalog.h"

QarJuxMethodNotLoadableFromIndex::QarJuxMethodNotLoadableFromIndex(const QarUnicodeString& function)
    : QarDuvError(QarGetNlsString("QarParamKernel", ClassName(), {function}), NULL_var, QarJUXErrorSeverity::Silent,
                  " ", " ")
{
}
