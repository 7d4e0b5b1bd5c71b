#pragma once

#include "WorkbookPackage.h"

#include <map>
#include <string>
#include <vector>

// The looks of cells, which refer to them by number. One of them is the format for texts, "@": what is typed into such
// a cell is never read as a number or formula.
class CellStyles
{
  public:
    explicit CellStyles(WorkbookPackage::Part& part);

    bool IsText(int style) const;
    // The same look, but for texts.
    int AsText(int style);

  private:
    WorkbookPackage::Part& part_;
    pugi::xml_node list_;
    std::vector<pugi::xml_node> styles_;
    std::map<std::string, int> textStyles_; // by all that they say
};
