#pragma once

#include <gtest/gtest.h>
#include <regex>
#include <string>

// The text as the message says to write it, or with what has to stand in place of wrong words, as in: Instead of "N*m",
// write: Nm
inline std::string WithAdvice(std::string text, const std::string& message)
{
    static const std::regex wholeText("understood\\. Write: (.+)\n");
    std::smatch whole;
    if (std::regex_search(message, whole, wholeText)) {
        const std::size_t name = text.starts_with("formula ") ? text.find(" = ") : text.npos, // the command stays
            begin = text.starts_with("check ") ? 6
                    : name == text.npos        ? 0
                                               : name + 3;
        return text.substr(0, begin) + whole[1].str();
    }
    static const std::regex advice("Instead of \"(.+?)\", write: (.+?)(?:\n|\\. (?=Instead|Or ))");
    for (std::sregex_iterator words(message.begin(), message.end(), advice), end; words != end; ++words) {
        const std::size_t place = text.find((*words)[1].str());
        EXPECT_NE(place, text.npos) << text << "\n  " << message;
        if (place != text.npos) text.replace(place, (*words)[1].length(), (*words)[2]);
    }
    return text;
}
