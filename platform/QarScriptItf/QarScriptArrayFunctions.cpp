#include "QarScriptArray.h"
#include "QarScriptError.h"
#include "QarScriptFunctions.h"
#include "QarScriptValues.h"

namespace
{
using Arguments = std::span<const any>;

// The positions of a dimension, the first one without a second argument.
QarScriptArray::Bounds BoundsOf(Arguments arguments)
{
    const auto* array = QarScriptArray::In(arguments[0]);
    if (!array) QarScriptError::FailValue(arguments[0], "AnArray");
    const std::size_t dimension = arguments.size() < 2 ? 1 : QarScriptToInteger(arguments[1]);
    if (dimension < 1 || dimension > array->Dimensions().size()) QarScriptError::Fail("EmptyArray");
    return array->Dimensions()[dimension - 1];
}

constexpr QarScriptBuiltin functions[] = {
    {"Array", 0, 1 << 20,
     [](Arguments a) {
         return QarScriptArray::Of({a.begin(), a.end()});
     }},
    {"LBound", 1, 2, [](Arguments a) -> any { return BoundsOf(a).first; }},
    {"UBound", 1, 2, [](Arguments a) -> any { return BoundsOf(a).last; }},
};
} // namespace

std::span<const QarScriptBuiltin> QarScriptArrayFunctions() { return functions; }
