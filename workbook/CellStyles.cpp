/*
 * Reads the cell styles of a workbook into a list that is indexed by style number, each with its
 * XML node and number format, and adds styles on demand. The constructor collects the formats
 * first, because each style then points at one of them. Changes go straight to the XML tree, and
 * the part is marked as changed only when a style is really new.
 */
#include "CellStyles.h"

#include "IsDateFormat.h"
#include "XmlElements.h"

#include <sstream>
#include <utility>

namespace
{
// Those that every spreadsheet program has. The others up to 163 are dates or money, written as in the user's country.
constexpr std::pair<int, const char*> ownFormats[] = {
    {0, "General"},
    {1, "0"},
    {2, "0.00"},
    {3, "#,##0"},
    {4, "#,##0.00"},
    {9, "0%"},
    {10, "0.00%"},
    {11, "0.00E+00"},
    {12, "# ?/?"},
    {13, "# ?\?/??"}, // no trigraph
    {14, "mm-dd-yy"},
    {15, "d-mmm-yy"},
    {16, "d-mmm"},
    {17, "mmm-yy"},
    {18, "h:mm AM/PM"},
    {19, "h:mm:ss AM/PM"},
    {20, "h:mm"},
    {21, "h:mm:ss"},
    {22, "m/d/yy h:mm"},
    {37, "#,##0 ;(#,##0)"},
    {38, "#,##0 ;[Red](#,##0)"},
    {39, "#,##0.00;(#,##0.00)"},
    {40, "#,##0.00;[Red](#,##0.00)"},
    {45, "mm:ss"},
    {46, "[h]:mm:ss"},
    {47, "mmss.0"},
    {48, "##0.0E+0"},
    {49, "@"},
};
constexpr std::pair<int, int> datesOfCountries[] = {{27, 36}, {50, 58}};

// Raw output has no indentation, so styles that differ only in layout compare as equal.
std::string Content(pugi::xml_node style)
{
    std::ostringstream content;
    style.print(content, "", pugi::format_raw);
    return content.str();
}
} // namespace

CellStyles::CellStyles(WorkbookPackage::Part& part)
    : part_(part),
      list_(Require(part.xml.document_element(), "cellXfs", {"numFmts", "fonts", "fills", "borders", "cellStyleXfs"}))
{
    const auto define = [&](int number, const char* code) { formats_[number] = {code, IsDateFormat(code)}; };
    for (const auto& [number, code] : ownFormats) define(number, code);
    for (const auto& [first, last] : datesOfCountries)
        for (int number = first; number <= last; ++number) define(number, "yyyy-mm-dd");
    // These come last, so a workbook's own code replaces a built-in one with the same number.
    for (const pugi::xml_node format : Child(part.xml.document_element(), "numFmts").children())
        define(format.attribute("numFmtId").as_int(), format.attribute("formatCode").value());
    for (pugi::xml_node style = Child(list_, "xf"); style; style = Next(style, "xf")) Add(style);
    if (styles_.empty()) Add(Append(list_, "xf")); // which is only stored once another one is needed
}

void CellStyles::Add(pugi::xml_node style)
{
    const auto known = formats_.find(style.attribute("numFmtId").as_int());
    // The pointers stay valid because a map doesn't move its elements. A format number that nobody
    // defined counts as "General".
    styles_.push_back({style, known == formats_.end() ? &formats_.at(generalFormat) : &known->second});
}

bool CellStyles::IsLocked(int style) const
{
    const pugi::xml_node node = styles_[IsThere(style) ? style : 0].node;
    // A cell is locked unless its style says otherwise, so a missing element or attribute means
    // true.
    return Child(node, "protection").attribute("locked").as_bool(true);
}

int CellStyles::WithFormat(int style, int format)
{
    // Of equal styles the first keeps its place here, as emplace doesn't replace.
    if (byContent_.empty()) // who only reads needs none
        for (int number = 0; number < std::ssize(styles_); ++number)
            byContent_.emplace(Content(styles_[number].node), number);
    const int source = IsThere(style) ? style : 0;
    // The copy is made in the list itself, changed, and then compared by content. Asking twice for
    // the same look therefore gives the same number, and the second copy is removed again.
    pugi::xml_node copy = list_.append_copy(styles_[source].node);
    SetAttribute(copy, "numFmtId", std::to_string(format));
    SetAttribute(copy, "applyNumberFormat", "1");
    // The size before Add is the number that the new style gets.
    const auto [known, isNew] = byContent_.emplace(Content(copy), static_cast<int>(styles_.size()));
    if (isNew) {
        Add(copy);
        SetAttribute(list_, "count", std::to_string(styles_.size()));
        part_.isChanged = true;
    } else {
        RemoveElement(copy);
    }
    return known->second;
}
