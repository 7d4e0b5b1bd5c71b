#pragma once

#include <string_view>

// A number format of spreadsheet programs, such as "[Red]0.0\" cm\"", is a row of pieces.
struct FormatPiece {
    enum Kind {
        Sign,   // one with a meaning, such as "0", or one that stands for itself; "General" counts as one
        Text,   // signs that stand for themselves
        Gap,    // a blank as wide as the sign, or filled with it
        Bracket // a colour, condition or currency
    };
    Kind kind;
    std::string_view text; // without the marks around it

    // Whether it counts time beyond a day or hour, as "[h]" and "[MM]" do.
    bool IsOfDuration() const { return kind == Bracket && text.find_first_not_of("hmsHMS") == std::string_view::npos; }
};

// Takes the first piece away from a format that has one.
FormatPiece TakeFormatPiece(std::string_view& format);
