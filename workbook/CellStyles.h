#pragma once

#include "WorkbookPackage.h"

#include <map>
#include <set>
#include <string>
#include <vector>

// The looks of cells, which refer to them by number. One of them is the format for texts, "@": what is typed into such
// a cell is never read as a number or formula.
class CellStyles
{
  public:
    explicit CellStyles(WorkbookPackage::Part& part);

    bool IsText(int style) const;
    bool IsDate(int style) const;
    // The same look, but for texts, or for whatever is typed.
    int AsText(int style) { return IsText(style) ? style : WithFormat(style, textFormat); }
    int AsGeneral(int style) { return WithFormat(style, generalFormat); }

  private:
    static constexpr int generalFormat = 0, textFormat = 49;

    // 0 when there is no such style.
    int FormatOf(int style) const;
    int WithFormat(int style, int format);

    WorkbookPackage::Part& part_;
    pugi::xml_node list_;
    std::vector<pugi::xml_node> styles_;
    std::set<int> textFormats_{textFormat}, dateFormats_; // others are the workbook's own
    std::map<std::string, int> byContent_;                // by all that they say
};
