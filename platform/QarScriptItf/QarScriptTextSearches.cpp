#include "QarFindText.h"
#include "QarScriptArray.h"
#include "QarScriptError.h"
#include "QarScriptFunctions.h"
#include "QarScriptValues.h"

#include <algorithm>
#include <string>
#include <unicode/uchar.h>
#include <utility>

// Functions that compare texts, or search one for another.
namespace
{
using Arguments = std::span<const any>;
using Units = std::u16string_view;
constexpr std::size_t all = Units::npos;

// The argument that tells what stands between the texts of an array.
const any& SeparatorOf(Arguments arguments)
{
    static const any blank = " ";
    return QarScriptIsGiven(arguments, 1) ? arguments[1] : blank;
}

// The argument that tells how texts are compared: 1, vbTextCompare, is without case.
bool IgnoresCase(Arguments arguments, std::size_t index) { return QarScriptOptional(arguments, index, 0) == 1; }

// A text as it is written, and as it is compared. Both have the same positions.
class Compared
{
  public:
    Compared(const any& value, bool ignoresCase) : written_(value)
    {
        if (!ignoresCase) return;
        folded_ = Written();
        for (char16_t& unit : folded_) unit = static_cast<char16_t>(u_foldCase(unit, U_FOLD_CASE_DEFAULT));
    }
    Units Written() const { return written_; }
    operator Units() const { return folded_.empty() ? Written() : Units(folded_); }
    std::size_t Length() const { return Written().size(); }

  private:
    QarScriptUnits written_;
    std::u16string folded_;
};

// Hands over what stands between the separators, from a position on, in at most so many pieces.
template <class Take>
void TakeApart(const Compared& text, std::size_t begin, const Compared& separator, std::size_t most, Take take)
{
    for (std::size_t count = 1; count < most && separator.Length(); ++count) {
        const std::size_t end = QarFindText(text, separator, begin);
        if (end == all) break;
        take(text.Written().substr(begin, end - begin));
        begin = end + separator.Length();
    }
    take(text.Written().substr(begin));
}

// The position from which to search may stand first, and has to before the way to compare.
any Find(Arguments a)
{
    if (int number; a.size() == 3 && a[0]->vt == VT_BSTR && FAILED(ReadVariant(*a[0], number)))
        QarScriptError::Fail("ForeignWord", {"InStr(a, b, compare)", "InStr(1, a, b, compare)"});
    const std::size_t first = a.size() < 3 ? 0 : 1;
    const bool ignoresCase = IgnoresCase(a, 3);
    const Compared text(a[first], ignoresCase), sought(a[first + 1], ignoresCase);
    const std::size_t start = first ? std::max(QarScriptOptional(a, 0, 1), 1) - 1 : 0;
    return start >= text.Length() ? 0 : static_cast<int>(QarFindText(text, sought, start) + 1);
}

// The last one that ends at a position or before.
any FindLast(Arguments a)
{
    const bool ignoresCase = IgnoresCase(a, 3);
    const Compared text(a[0], ignoresCase), sought(a[1], ignoresCase);
    const int length = static_cast<int>(text.Length()), given = QarScriptOptional(a, 2, -1);
    const int end = given == -1 ? length : given;
    if (end < 1 || end > length) return 0;
    const std::size_t found = QarFindLastText(Units(text).substr(0, end), sought);
    return std::min(static_cast<int>(found + 1), end); // an empty text is found behind the last character
}

any Replace(Arguments a)
{
    const bool ignoresCase = IgnoresCase(a, 5);
    const Compared text(a[0], ignoresCase), sought(a[1], ignoresCase);
    const QarScriptUnits by(a[2]);
    const std::size_t start = std::max(QarScriptOptional(a, 3, 1), 1) - 1;
    const int count = QarScriptOptional(a, 4, -1);
    any replaced = QarScriptTextOf({});
    bool isFirst = true;
    TakeApart(text, std::min(start, text.Length()), sought, count < 0 ? all : std::size_t(count) + 1, [&](Units piece) {
        if (!std::exchange(isFirst, false)) replaced.Append(by);
        replaced.Append(piece);
    });
    return replaced;
}

any Split(Arguments a)
{
    const bool ignoresCase = IgnoresCase(a, 3);
    const Compared text(a[0], ignoresCase), separator(SeparatorOf(a), ignoresCase);
    const int most = QarScriptOptional(a, 2, -1);
    const auto takeApart = [&](auto take) {
        if (text.Length()) TakeApart(text, 0, separator, most < 1 ? all : most, take);
    };
    int count = 0; // an array that is too large is refused before it takes the memory
    takeApart([&](Units) { ++count; });
    const any array = QarScriptArray::Make({{0, count - 1}});
    auto item = QarScriptArray::In(array)->Items().begin();
    takeApart([&](Units piece) { *item++ = QarScriptTextOf(piece); });
    return array;
}

any Join(Arguments a)
{
    QarScriptArray* array = QarScriptArray::In(a[0]);
    if (!array) QarScriptError::FailValue(a[0], "AnArray");
    if (const std::size_t dimensions = array->Dimensions().size(); dimensions > 1)
        QarScriptError::Fail("PositionCount", {"1", QarNumberText(dimensions)});
    const QarScriptUnits separator(SeparatorOf(a));
    any joined = QarScriptTextOf({});
    for (const any& item : array->Items()) {
        if (&item != array->Items().data()) joined.Append(separator);
        joined.Append(QarScriptUnits(item));
    }
    return joined;
}

any Compare(Arguments a)
{
    const bool ignoresCase = IgnoresCase(a, 2);
    const int order = Units(Compared(a[0], ignoresCase)).compare(Compared(a[1], ignoresCase));
    return order < 0 ? -1 : order > 0 ? 1 : 0;
}

constexpr QarScriptBuiltin functions[] = {
    {"InStr", 2, 4, Find},  {"InStrRev", 2, 4, FindLast}, {"Replace", 3, 6, Replace},
    {"Split", 1, 4, Split}, {"Join", 1, 2, Join},         {"StrComp", 2, 3, Compare},
};
} // namespace

std::span<const QarScriptBuiltin> QarScriptTextSearches() { return functions; }
