/*
 * Registers the methods of sheets, which read and set cells, search columns and rows, and find
 * configurations. The work is one table, in which a row names the method, its arguments, its
 * result type and its evaluator, and where needed a quality, traits and a function that checks
 * magnitudes. QarZebAddBuiltins makes the signatures from it.
 */
#include "QarDTEvaluators.h"
#include "QarParmDictionary.h"
#include "QarZebBuiltins.h"
#include "QarZebContext.h"
#include "QarZebPackageFunctions.h"

void QarZebAddSheetFunctions()
{
    constexpr auto Method = QarIZebSignature::MethodMode;
    constexpr auto Any = AnyQuality;
    constexpr auto NoFlag = QarZebTrait::NoFlag, Repeats = QarZebTrait::RepeatsLast;
    // Each check goes with one shape of arguments after the sheet: measure with a column, compare
    // with a column and a number, locate with a column and a value, pairs with a name and a value,
    // triples with a name, a comparison and a value.
    constexpr auto measure = &CheckMagnitudeMinMax, compare = &CheckMagnitudeCloserInfSup,
                   locate = &CheckMagnitudeLocate, pairs = &CheckMagnitudeInfSupConfig, triples = &CheckMagnitudeConfig;
    const QarIZebType_var &integer = QarParmDictionary::IntegerType, &real = QarParmDictionary::RealType,
                          &text = QarParmDictionary::StringType, &boolean = QarParmDictionary::BooleanType,
                          &nothing = QarParmDictionary::VoidType, &atom = QarZebContext::AtomType;
    // The rows share these arguments. The sheet has no name and comes first in each row, as the
    // object of the method. SetCell has arguments of its own, because its names differ: indexRow,
    // not rowIndex.
    const QarZebBuiltinArgument sheet{"", QarParmDictionary::FindType("DTSheetType")}, row{"rowIndex", integer},
        column{"columnIndex", integer}, name{"columnName", text}, value{"value", atom}, number{"value", real},
        comparison{"sortType", text}, least{"minValue", atom}, greatest{"maxValue", atom}, line{"indexRow", integer},
        place{"indexColumn", integer}, content{"cellValue", atom};

    // Rows that end with the evaluator leave quality, traits and check at their defaults. The
    // three Config methods declare one pair or triple after the sheet, and Repeats opens the
    // number of arguments beyond it.
    QarZebAddBuiltins(
        "QarPackageMethodDT",
        {
            {"CellAsReal", Method, {sheet, row, column}, real, &GetCellNumericalEv},
            {"CellAsBoolean", Method, {sheet, row, column}, boolean, &GetCellBooleanEv},
            {"CellAsString", Method, {sheet, row, column}, text, &GetCellStringEv},
            {"LocateInColumn", Method, {sheet, column, value}, integer, &LocateValueInColumnEv, Any, NoFlag, locate},
            {"MaxInColumn", Method, {sheet, column}, real, &ColumnMaxEv, Any, NoFlag, measure},
            {"MinInColumn", Method, {sheet, column}, real, &ColumnMinEv, Any, NoFlag, measure},
            {"CloserValueSupInColumn", Method, {sheet, column, number}, real, &ColumnCloserSupEv, Any, NoFlag, compare},
            {"CloserValueInfInColumn", Method, {sheet, column, number}, real, &ColumnCloserInfEv, Any, NoFlag, compare},
            {"CloserInfConfig", Method, {sheet, name, greatest}, integer, &CloserInfConfigEv, Any, Repeats, pairs},
            {"CloserSupConfig", Method, {sheet, name, least}, integer, &CloserSupConfigEv, Any, Repeats, pairs},
            {"CloserConfig", Method, {sheet, name, comparison, least}, integer, &CloserConfigEv, Any, Repeats, triples},
            {"SetCell", Method, {sheet, line, place, content}, nothing, &SetCellEv},
            {"LocateInRow", Method, {sheet, row, value}, integer, &LocateValueInRowEv},
        });
}
