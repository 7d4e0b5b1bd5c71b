#pragma once

#include "QarMsgCatalog.h"

// A text of design tables for the user.
inline QarUnicodeString QarDesignTableText(const QarString& key,
                                           std::initializer_list<QarUnicodeString> parameters = {})
{
    return QarGetNlsString("QarZebDesignTable", key, parameters);
}
