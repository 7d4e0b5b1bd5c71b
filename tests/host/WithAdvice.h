#pragma once

#include <gtest/gtest.h>
#include <regex>
#include <string>

// The text with what the message says to write in place of wrong words, as in: Instead of "N*m", write: Nm
inline std::string WithAdvice(std::string text, const std::string& message)
{
    static const std::regex advice("Instead of \"(.+?)\", write: (.+?)(?:\n|\\. (?=Instead|Or ))");
    for (std::sregex_iterator words(message.begin(), message.end(), advice), end; words != end; ++words) {
        const std::size_t place = text.find((*words)[1].str());
        EXPECT_NE(place, text.npos) << text << "\n  " << message;
        if (place != text.npos) text.replace(place, (*words)[1].length(), (*words)[2]);
    }
    return text;
}
