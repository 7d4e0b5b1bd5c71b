#pragma once

#include "QarUnicodeString.h"
#include "WorkbookPackage.h"

#include <map>
#include <string>
#include <vector>

// The looks of cells, which refer to them by number. Part of a look is how numbers are shown, as "0.0 \"mm\"". What is
// typed into a cell with the format for texts, "@", is never read as a number or formula.
class CellStyles
{
  public:
    explicit CellStyles(WorkbookPackage::Part& part);

    // "General" when there is no such style.
    const QarUnicodeString& NumberFormat(int style) const { return FormatOf(style).code; }
    bool IsText(int style) const { return NumberFormat(style) == "@"; }
    bool IsDate(int style) const { return FormatOf(style).isDate; }
    // Whether the protection of a worksheet keeps such cells from being changed.
    bool IsLocked(int style) const;
    // The same look, but for texts, or for whatever is typed.
    int AsText(int style) { return IsText(style) ? style : WithFormat(style, textFormat); }
    int AsGeneral(int style) { return WithFormat(style, generalFormat); }

  private:
    static constexpr int generalFormat = 0, textFormat = 49;

    struct Format {
        QarUnicodeString code;
        bool isDate;
    };
    struct Style {
        pugi::xml_node node;
        const Format* format;
    };

    bool IsThere(int style) const { return style >= 0 && style < std::ssize(styles_); }
    const Format& FormatOf(int style) const { return IsThere(style) ? *styles_[style].format : formats_.at(0); }
    void Add(pugi::xml_node style);
    int WithFormat(int style, int format);

    WorkbookPackage::Part& part_;
    pugi::xml_node list_;
    std::map<int, Format> formats_;
    std::vector<Style> styles_;
    std::map<std::string, int> byContent_; // by all that they say
};
