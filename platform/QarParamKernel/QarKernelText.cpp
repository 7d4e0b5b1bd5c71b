#include "QarKernelText.h"

#include "QarMsgCatalog.h"

QarUnicodeString QarKernelText(const char* key, std::initializer_list<QarUnicodeString> parameters)
{
    QarUnicodeString text = QarGetNlsString("QarParamKernel", key, parameters).Strip(3, ' '); // of an empty parameter
    if (text.GetLengthInChar()) return text;
    // Without catalog the key still tells something, and the parameters what it is about.
    text = key;
    for (const QarUnicodeString& parameter : parameters)
        if (parameter.GetLengthInChar()) text += " " + parameter;
    return text;
}
