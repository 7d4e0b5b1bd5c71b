#include "CellStyles.h"

#include "WorkbookError.h"
#include "XmlElements.h"

#include <sstream>

namespace
{
constexpr const char* textFormat = "49";

std::string Content(pugi::xml_node style)
{
    std::ostringstream content;
    style.print(content, "", pugi::format_raw);
    return content.str();
}
} // namespace

CellStyles::CellStyles(WorkbookPackage::Part& part) : part_(part), list_(Child(part.xml.document_element(), "cellXfs"))
{
    for (pugi::xml_node style = Child(list_, "xf"); style; style = Next(style, "xf")) {
        styles_.push_back(style);
        const int number = static_cast<int>(styles_.size()) - 1;
        if (IsText(number)) textStyles_.emplace(Content(style), number);
    }
    if (styles_.empty()) throw WorkbookError("The workbook is damaged: its cells have no styles.");
}

bool CellStyles::IsText(int style) const
{
    return style >= 0 && style < static_cast<int>(styles_.size()) &&
           std::string_view(styles_[style].attribute("numFmtId").value()) == textFormat;
}

int CellStyles::AsText(int style)
{
    if (IsText(style)) return style;
    const int source = style >= 0 && style < static_cast<int>(styles_.size()) ? style : 0;
    pugi::xml_node copy = list_.append_copy(styles_[source]);
    SetAttribute(copy, "numFmtId", textFormat);
    SetAttribute(copy, "applyNumberFormat", "1");
    const auto [known, isNew] = textStyles_.emplace(Content(copy), static_cast<int>(styles_.size()));
    if (isNew) {
        styles_.push_back(copy);
        SetAttribute(list_, "count", std::to_string(styles_.size()));
        part_.isChanged = true;
    } else {
        RemoveElement(copy);
    }
    return known->second;
}
