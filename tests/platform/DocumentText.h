/*
 * Cuts the third word out of each saved line that begins with a star, and keeps the other lines
 * whole.
 */
#pragma once

#include "QarDocumentWriter.h"

#include <sstream>
#include <string>

// The document as it is saved, without the stamps.
inline std::string DocumentText(const QarDocument& document)
{
    std::istringstream saved(QarDocumentWriter(document, "").Text());
    std::string text;
    for (std::string line; std::getline(saved, line); text += line + "\n") {
        if (line[0] != '*') continue;
        // "*A b c d" becomes "*A b d".
        const std::size_t stamp = line.find(' ', line.find(' ') + 1);
        line.erase(stamp, line.find(' ', stamp + 1) - stamp);
    }
    return text;
}
