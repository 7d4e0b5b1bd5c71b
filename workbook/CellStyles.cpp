#include "CellStyles.h"

#include "IsDateFormat.h"
#include "WorkbookError.h"
#include "XmlElements.h"

#include <algorithm>
#include <sstream>
#include <utility>

namespace
{
// Those that every spreadsheet program has.
constexpr std::pair<int, int> ownDateFormats[] = {{14, 22}, {27, 36}, {45, 45}, {47, 47}, {50, 58}};

std::string Content(pugi::xml_node style)
{
    std::ostringstream content;
    style.print(content, "", pugi::format_raw);
    return content.str();
}
} // namespace

CellStyles::CellStyles(WorkbookPackage::Part& part) : part_(part), list_(Child(part.xml.document_element(), "cellXfs"))
{
    for (const pugi::xml_node format : Child(part.xml.document_element(), "numFmts").children()) {
        const std::string_view code = format.attribute("formatCode").value();
        const int number = format.attribute("numFmtId").as_int();
        if (code == "@") textFormats_.insert(number);
        if (IsDateFormat(code)) dateFormats_.insert(number);
    }
    for (pugi::xml_node style = Child(list_, "xf"); style; style = Next(style, "xf")) styles_.push_back(style);
    if (styles_.empty()) throw WorkbookError("The workbook is damaged: its cells have no styles.");
}

bool CellStyles::IsText(int style) const { return textFormats_.contains(FormatOf(style)); }

bool CellStyles::IsDate(int style) const
{
    const int format = FormatOf(style);
    return dateFormats_.contains(format) || std::ranges::any_of(ownDateFormats, [&](const auto& range) {
               return format >= range.first && format <= range.second;
           });
}

int CellStyles::FormatOf(int style) const
{
    return style >= 0 && style < static_cast<int>(styles_.size()) ? styles_[style].attribute("numFmtId").as_int() : 0;
}

int CellStyles::WithFormat(int style, int format)
{
    if (byContent_.empty()) // who only reads needs none
        for (int number = 0; number < std::ssize(styles_); ++number)
            byContent_.emplace(Content(styles_[number]), number);
    const int source = style >= 0 && style < static_cast<int>(styles_.size()) ? style : 0;
    pugi::xml_node copy = list_.append_copy(styles_[source]);
    SetAttribute(copy, "numFmtId", std::to_string(format));
    SetAttribute(copy, "applyNumberFormat", "1");
    const auto [known, isNew] = byContent_.emplace(Content(copy), static_cast<int>(styles_.size()));
    if (isNew) {
        styles_.push_back(copy);
        SetAttribute(list_, "count", std::to_string(styles_.size()));
        part_.isChanged = true;
    } else {
        RemoveElement(copy);
    }
    return known->second;
}
