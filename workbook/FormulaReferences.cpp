/*
 * Scans a formula once from left to right and lists what it refers to: cells, names, functions,
 * tables, and a catch-all entry where the cells can't be told from the text. Reader keeps what one
 * piece means for the next, such as a sheet name, a table name or the function whose bracket
 * follows. MovedFormula uses the positions of the cell references to replace just those pieces, as
 * in a formula copied to another cell.
 */
#include "FormulaReferences.h"

#include "QarAscii.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>

namespace
{
using Kind = FormulaReference::Kind;

bool IsWordPart(char c)
{
    // Bytes above 0x7F belong to UTF-8 letters, so names in any language stay whole.
    return QarIsOfName(c) || (c & 0x80) || std::string_view(".\\?$").find(c) != std::string_view::npos;
}

// Functions that reach cells which the formula doesn't name.
constexpr std::array<std::string_view, 5> farReaching = {"INDIRECT", "OFFSET", "CELL", "GETPIVOTDATA", "EVALUATE"};

// Functions that give their third argument the size of another one.
struct ResizingFunction {
    std::string_view name;
    // The index of the argument whose size counts.
    std::size_t sizeArgument; // from 0
    bool takesLength;
};
constexpr std::array<ResizingFunction, 3> resizing = {
    {{"SUMIF", 0, false}, {"AVERAGEIF", 0, false}, {"LOOKUP", 1, true}}};

// Reads "$B$7" as column 2 and row 7, both fixed, "B" as a column alone and "$7" as a fixed row
// alone. A part that is absent stays 0, and a word that fits none of these gives nothing.
std::optional<ReferenceCorner> ReadCorner(std::string_view word)
{
    const auto takeSign = [&] {
        const bool isFixed = word.starts_with('$');
        word.remove_prefix(isFixed);
        return isFixed;
    };
    ReferenceCorner corner;
    // Whether this sign belongs to the column or the row is known only once letters have been
    // looked for.
    const bool isFirstFixed = takeSign();
    const std::size_t letters =
        std::ranges::find_if(word, [](char c) { return c == '$' || QarIsDigit(c); }) - word.begin();
    if (letters) {
        corner.column = ReadColumn(word.substr(0, letters));
        // Words such as "Total5" end here, as "Total" is no column.
        if (!corner.column) return std::nullopt;
        corner.isColumnFixed = isFirstFixed;
        word.remove_prefix(letters);
        if (word.empty()) return corner;
        corner.isRowFixed = takeSign();
    } else {
        corner.isRowFixed = isFirstFixed;
    }
    corner.row = ReadRow(word);
    return corner.row ? std::optional(corner) : std::nullopt;
}

bool IsCell(const ReferenceCorner& corner) { return corner.row && corner.column; }

class Reader
{
  public:
    explicit Reader(std::string_view formula) : formula_(formula) {}

    std::vector<FormulaReference> Read()
    {
        while (place_ < formula_.size()) ReadOn();
        // The list is moved out, so a Reader serves for one call.
        return std::move(found_);
    }

  private:
    // A pair of brackets that is being read, with the function in front of it, if that is a resizing one.
    struct Call {
        const ResizingFunction* function = nullptr;
        FormulaReference::Sizes outerSizes = {};
        std::array<std::size_t, 3> arguments = {}; // where in found_ the references of each begin
        std::size_t argument = 0;
    };

    // Past the end this gives a character that matches no sign, which saves the callers a bounds
    // check.
    char At(std::size_t place) const { return place < formula_.size() ? formula_[place] : '\0'; }
    // For everything but cells, which AddCells records with their place in the formula. Here begin
    // and end stay 0.
    void Add(Kind kind, std::string name = {}) { found_.push_back({kind, std::move(name), {}, {}, 0, 0, sizes_}); }

    void ReadOn()
    {
        const char c = formula_[place_];
        // A sheet name holds only for the word directly after it, so it is taken out here and
        // dropped before any other piece.
        if (IsWordPart(c)) return ReadWord(std::exchange(sheet_, {}));
        sheet_.clear();
        if (c == '"')
            ReadQuoted();
        else if (c == '\'')
            SetSheet(ReadQuoted());
        else if (c == '[')
            SkipBrackets();
        else if (c == '#')
            SkipErrorValue();
        else
            ReadSign(formula_[place_++]);
    }

    void ReadSign(char c)
    {
        if (c == ':') Add(Kind::Anything); // between anything but plain cells
        // Braces are counted too, so that the commas of an array such as {1,2} don't pass for
        // commas of the function around it.
        if (c == '(' || c == '{') calls_.push_back({std::exchange(function_, nullptr), sizes_, {found_.size()}});
        if (calls_.empty()) return;
        if (c == ',') BeginArgument(calls_.back());
        if (c != ')' && c != '}') return;
        // After the bracket the sizes of the enclosing argument hold again.
        sizes_ = calls_.back().outerSizes;
        calls_.pop_back();
    }

    void BeginArgument(Call& call)
    {
        // Arguments after the third are counted but not recorded.
        if (++call.argument < call.arguments.size()) call.arguments[call.argument] = found_.size();
        sizes_ = call.outerSizes;
        if (!call.function || call.argument != 2) return;
        const auto& [name, sizeArgument, takesLength] = *call.function;
        // The two numbers enclose the references of the argument that gives the size. In
        // SUMIF(A1:A9,">1",C1) the function is entry 0 and A1:A9 is entry 1, so the second comma
        // sets 1 and 2, and C1 is added with them.
        sizes_ = {call.arguments[sizeArgument], call.arguments[sizeArgument + 1], takesLength};
    }

    std::string ReadQuoted()
    {
        const char quote = formula_[place_++];
        std::string text;
        for (; place_ < formula_.size(); text += formula_[place_++]) {
            if (formula_[place_] != quote) continue;
            // A doubled quote stands for one: the first is stepped over and the loop adds the
            // second, so 'It''s' gives It's. A quote that is never closed ends with the formula.
            if (At(++place_) != quote) break;
        }
        return text;
    }

    // Notes the worksheet of the cells that follow.
    void SetSheet(std::string name)
    {
        // A quoted name without "!" can't be placed, so it counts as a reference to anything.
        if (At(place_) != '!') return Add(Kind::Anything);
        ++place_;
        // Several worksheets, or one of another workbook.
        if (name.find_first_of(":[") != name.npos) Add(Kind::Anything);
        sheet_ = std::move(name);
    }

    // Brackets hold columns of a table, or the number of another workbook.
    void SkipBrackets()
    {
        const std::string_view rest = formula_.substr(place_);
        const bool isOwnRow = rest.starts_with("[[#This Row]") || rest.starts_with("[#This Row]");
        // Brackets without a table name in front count as anything, unless they name the row of
        // the formula.
        const Kind kind = isOwnRow ? Kind::OwnRow : table_.empty() ? Kind::Anything : Kind::Table;
        Add(kind, std::exchange(table_, {}));
        int depth = 0;
        do {
            const char c = formula_[place_++];
            if (c == '\'') ++place_; // the next character is no bracket
            // Brackets nest: "[[#This Row],[Price]]" goes through the depths 2, 1, 2 and 1 before
            // it ends at 0.
            depth += (c == '[') - (c == ']');
        } while (depth > 0 && place_ < formula_.size());
    }

    void SkipErrorValue()
    {
        const std::string_view rest = formula_.substr(place_);
        const std::size_t end = rest.find_first_of("!?");
        const bool isKnown = rest.starts_with("#N/A") || end < 8;
        // "#REF!" ends at its mark, 5 characters on, while "#N/A" has none and is matched by
        // itself. Any other "#" is skipped alone and counts as anything.
        place_ += rest.starts_with("#N/A") ? 4 : isKnown ? end + 1 : 1;
        if (!isKnown) Add(Kind::Anything);
    }

    std::string_view TakeWord()
    {
        const std::size_t begin = place_;
        while (IsWordPart(At(place_))) ++place_;
        return formula_.substr(begin, place_ - begin);
    }

    void ReadWord(const std::string& sheet)
    {
        const std::size_t begin = place_;
        const std::string_view word = TakeWord();
        if (At(place_) == '!') return SetSheet(std::string(word));
        // This has to come before the word is tried as a cell, because a function such as LOG10 is
        // also a valid place.
        if (At(place_) == '(') return ReadFunction(UpperCase(word));
        if (At(place_) == '[') {
            table_ = UpperCase(word); // the brackets tell which of its cells
            return;
        }

        const std::optional<ReferenceCorner> first = ReadCorner(word);
        if (At(place_) == ':') {
            const std::size_t colon = place_++;
            const std::string_view second = TakeWord();
            // Here the colon joins two sheets, as in Jan:Mar!A1, and not two cells.
            if (At(place_) == '!') return SetSheet(std::string(word) + ":" + std::string(second));
            const std::optional<ReferenceCorner> last = ReadCorner(second);
            // Both ends must be of one kind: cells, whole columns or whole rows. "A1:C" is no
            // range.
            const bool isRange =
                first && last && At(place_) != '(' && !first->row == !last->row && !first->column == !last->column;
            if (isRange) return AddCells(sheet, *first, *last, begin);
            // Back to the colon, so that what follows is read on its own. In A1:INDEX(...) A1
            // becomes a cell, and ReadSign then notes the colon as anything.
            place_ = colon;
        }
        // A column or row without a partner is no cell: "AB" alone goes on as a name, "12" as a
        // number.
        if (first && IsCell(*first)) return AddCells(sheet, *first, *first, begin);
        if (QarIsDigit(word.front()) || word.front() == '.') return;
        const std::string name = UpperCase(word);
        if (name != "TRUE" && name != "FALSE") Add(Kind::Name, name);
    }

    void ReadFunction(std::string name)
    {
        if (std::ranges::find(farReaching, name) != farReaching.end()) Add(Kind::Anything);
        const auto found = std::ranges::find(resizing, name, &ResizingFunction::name);
        function_ = found == resizing.end() ? nullptr : &*found;
        Add(Kind::Function, std::move(name));
    }

    void AddCells(const std::string& sheet, const ReferenceCorner& first, const ReferenceCorner& last,
                  std::size_t begin)
    {
        // The place begins after any sheet name and "!", so whoever replaces this piece leaves the
        // sheet alone.
        found_.push_back({Kind::Cells, sheet, first, last, begin, place_, sizes_});
    }

    std::string_view formula_;
    std::size_t place_ = 0;
    std::string sheet_, table_;                  // of the cells that follow
    const ResizingFunction* function_ = nullptr; // whose bracket follows
    std::vector<Call> calls_;                    // inside each other
    FormulaReference::Sizes sizes_;              // for what is read now
    std::vector<FormulaReference> found_;
};

// Beyond the last row or column a reference goes on at the first.
int Moved(int number, int by, int most) { return ((number - 1 + by) % most + most) % most + 1; }
} // namespace

ReferenceCorner ReferenceCorner::Moved(int rows, int columns) const
{
    ReferenceCorner moved = *this;
    // A row of 0 means whole columns and must stay 0, or "A:C" would turn into a range of cells.
    if (row && !isRowFixed) moved.row = ::Moved(row, rows, mostRows);
    if (column && !isColumnFixed) moved.column = ::Moved(column, columns, mostColumns);
    return moved;
}

std::string ReferenceCorner::Text() const
{
    std::string text;
    if (column && isColumnFixed) text += '$';
    if (column) text += ColumnText(column);
    if (row && isRowFixed) text += '$';
    if (row) text += std::to_string(row);
    return text;
}

CellRange FormulaReference::Range() const
{
    // The corners may be written in any order, so "C5:A1" gives A1:C5. An absent row or column is
    // 0 at both ends and opens up to the full sheet: "A:C" runs from row 1 to the last one.
    const auto [top, bottom] = std::minmax(first.row, last.row);
    const auto [left, right] = std::minmax(first.column, last.column);
    return {{std::max(top, 1), std::max(left, 1)}, {bottom ? bottom : mostRows, right ? right : mostColumns}};
}

FormulaReference FormulaReference::Moved(int rows, int columns) const
{
    // Name, sizes and place in the text stay as they were. Wrapping can swap the corners, which
    // Range sorts again.
    FormulaReference moved = *this;
    moved.first = first.Moved(rows, columns);
    moved.last = last.Moved(rows, columns);
    return moved;
}

std::string UpperCase(std::string_view text)
{
    std::string upper(text);
    // Changes only a to z, so the bytes of other UTF-8 letters stay intact.
    for (char& c : upper)
        if (c >= 'a' && c <= 'z') c -= 'a' - 'A';
    return upper;
}

std::vector<FormulaReference> ReadReferences(std::string_view formula) { return Reader(formula).Read(); }

std::string MovedFormula(std::string_view formula, int rows, int columns)
{
    std::string moved;
    std::size_t copied = 0;
    for (const FormulaReference& reference : ReadReferences(formula)) {
        // What is skipped here is copied unchanged with the text before the next cell reference.
        // "A1+$B$2*SUM(C:C)" moved by one row and one column gives "B2+$B$2*SUM(D:D)".
        if (reference.kind != Kind::Cells) continue;
        moved += formula.substr(copied, reference.begin - copied);
        moved += reference.first.Moved(rows, columns).Text();
        const std::string_view old = formula.substr(reference.begin, reference.end - reference.begin);
        // The old text decides, not the corners, so that "A:A" or "A1:A1" keeps its colon.
        if (old.find(':') != old.npos) moved.append(":").append(reference.last.Moved(rows, columns).Text());
        copied = reference.end;
    }
    return moved.append(formula.substr(copied));
}
