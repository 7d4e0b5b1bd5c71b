#include "QarScriptArray.h"
#include "QarScriptError.h"
#include "QarScriptFunctions.h"
#include "QarScriptValues.h"

namespace
{
using Arguments = std::span<const any>;

// The positions of a dimension, the first one without a second argument. An array that has no places yet goes from 0 to
// -1, so that loops over it end at once.
QarScriptArray::Bounds BoundsOf(Arguments arguments)
{
    const auto* array = QarScriptArray::In(arguments[0]);
    if (!array) QarScriptError::FailValue(arguments[0], "AnArray");
    const auto& dimensions = array->Dimensions();
    const int dimension = arguments.size() < 2 ? 1 : QarScriptToInteger(arguments[1]);
    if (dimensions.empty() && dimension == 1) return {0, -1};
    const int count = static_cast<int>(dimensions.size());
    if (dimension < 1 || dimension > count)
        QarScriptError::Fail("PositionCount", {QarNumberText(dimension), QarNumberText(count)});
    return dimensions[dimension - 1];
}

// An array inside is a copy, as in an assignment.
any MakeArray(Arguments arguments)
{
    std::vector<any> items(arguments.begin(), arguments.end());
    for (any& item : items) item = QarScriptArray::Separate(std::move(item));
    return QarScriptArray::Of(std::move(items));
}

constexpr QarScriptBuiltin functions[] = {
    {"Array", 0, 1 << 20, &MakeArray},
    {"LBound", 1, 2, [](Arguments a) -> any { return BoundsOf(a).first; }},
    {"UBound", 1, 2, [](Arguments a) -> any { return BoundsOf(a).last; }},
};
} // namespace

std::span<const QarScriptBuiltin> QarScriptArrayFunctions() { return functions; }
