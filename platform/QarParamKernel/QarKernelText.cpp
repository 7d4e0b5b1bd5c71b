#include "QarKernelText.h"

#include "QarMsgCatalog.h"

QarUnicodeString QarKernelText(const char* key, std::initializer_list<QarUnicodeString> parameters)
{
    const QarUnicodeString text = QarGetNlsString("QarParamKernel", key, parameters);
    return text.GetLengthInChar() ? text : QarUnicodeString(key);
}
