#include "QarKernelText.h"

// The texts come with the message catalogs.
QarUnicodeString QarKernelText(const char* key, std::initializer_list<QarUnicodeString> parameters)
{
    QarUnicodeString text = key;
    for (const QarUnicodeString& parameter : parameters)
        if (parameter.GetLengthInChar()) text += " " + parameter;
    return text;
}
