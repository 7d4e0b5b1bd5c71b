#pragma once

#include "QarUnicodeString.h"
#include "any.h"

#include <vector>

// A script's text as words. Letter case is ignored, comments and continued lines are gone.
struct QarScriptWord {
    enum Kind {
        Name,
        Constant, // number, text or one of the words for a value
        LineEnd,
        TextEnd,

        // Words of the language.
        And,
        As,
        ByRef,
        ByVal,
        Call,
        Dim,
        Do,
        Each,
        Else,
        ElseIf,
        End,
        Exit,
        For,
        Function,
        If,
        In,
        Is,
        Let,
        Loop,
        Mod,
        Next,
        Not,
        Or,
        ReDim,
        Select,
        Set,
        Sub,
        Then,
        To,
        Until,
        Wend,
        While,
        With,
        Xor,
        LeftOut, // of other dialects and languages, where it could pass for something else

        // Signs.
        Colon,
        Comma,
        Dot,
        Open,
        Close,
        Plus,
        Minus,
        Times,
        Divide,
        DivideInteger,
        Power,
        Join,
        Equal,
        Unequal,
        Less,
        Greater,
        LessEqual,
        GreaterEqual
    };

    Kind kind;
    int line;
    QarUnicodeString text; // as it is written
    QarUnicodeString name; // in small letters, of a name or a word of the language
    any value = {};        // of a constant
    bool isApart = false;  // behind a blank or a line end
};

inline bool QarIsScriptSubroutine(QarScriptWord::Kind word)
{
    return word == QarScriptWord::Sub || word == QarScriptWord::Function;
}

// The last one is the end of the text. Throws a QarScriptError with its line.
std::vector<QarScriptWord> QarReadScriptWords(const QarUnicodeString& text);
// Whether the word ends a block or begins the next part of it.
bool QarEndsScriptBlock(QarScriptWord::Kind word);
bool QarEndsScriptStatement(QarScriptWord::Kind word);
bool QarBeginsScriptStatement(const std::vector<QarScriptWord>& words, std::size_t position);
// Where the end is missing, as in damaged texts, the next subroutine begins.
bool QarEndsScriptSubroutine(const std::vector<QarScriptWord>& words, std::size_t position);
// How users write a word or sign of the language.
QarUnicodeString QarShowScriptWord(QarScriptWord::Kind kind);
