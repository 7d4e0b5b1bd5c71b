#pragma once

#include <gtest/gtest.h>
#include <regex>
#include <string>
#include <vector>

// Whole commands that the message gives, each in quotes.
inline std::vector<std::string> CommandsIn(const std::string& message)
{
    static const std::regex command(R"( ('(?:[^']|'\\'')+')(?=[ ,.\n]))");
    std::vector<std::string> commands;
    for (std::sregex_iterator found(message.begin(), message.end(), command), end; found != end; ++found)
        commands.push_back((*found)[1]);
    return commands;
}

// Where the text begins that belongs to the command.
inline std::size_t BeginOfText(const std::string& line)
{
    for (const std::string command : {"rule ", "check "})
        if (line.starts_with(command)) return command.length();
    for (const std::string command : {"formula ", "law ", "reaction ", "action ", "modify "})
        if (line.starts_with(command)) return line.find(" = ") + 3;
    return 0;
}

// The text as the message says to write it, or with what has to stand in place of wrong words, as in: Instead of "N*m",
// write: Nm
inline std::string WithAdvice(std::string text, const std::string& message)
{
    static const std::regex wholeText("understood\\. Write: (.+)\n");
    std::smatch whole;
    if (std::regex_search(message, whole, wholeText)) return text.substr(0, BeginOfText(text)) + whole[1].str();
    static const std::regex advice("Instead of \"(.+?)\", write: (.+?)(?:\n|\\. (?=[A-Z]))"),
        superfluous("Leave out the (?:first )?\"(.+?)\"\\.");
    for (const std::regex& sentence : {advice, superfluous})
        for (std::sregex_iterator words(message.begin(), message.end(), sentence), end; words != end; ++words) {
            const std::string wrong = (*words)[1], right = words->size() > 2 ? (*words)[2].str() : "";
            const std::size_t place = text.find(wrong, BeginOfText(text));
            EXPECT_NE(place, text.npos) << text << "\n  " << message;
            if (place != text.npos) text.replace(place, wrong.length(), right);
        }
    return text;
}
