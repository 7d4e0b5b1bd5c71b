#pragma once

#include "QarUnicodeString.h"

#include <pugixml.hpp>
#include <string>

// Texts in a workbook keep characters that XML can't hold as "_x000D_".
QarUnicodeString DecodedText(const std::string& stored);
std::string EncodedText(const QarUnicodeString& text);

// Of a text that may have differently formatted pieces.
QarUnicodeString ReadCellText(pugi::xml_node item);
