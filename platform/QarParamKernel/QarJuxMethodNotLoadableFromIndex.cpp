#include "QarJuxMethodNotLoadableFromIndex.h"

#include "QarKernelText.h"

QarJuxMethodNotLoadableFromIndex::QarJuxMethodNotLoadableFromIndex(const QarUnicodeString& function)
    : QarDuvError(QarKernelText(ClassName(), {function}), NULL_var, QarJUXErrorSeverity::Silent, " ", " ")
{
}
