#include "MeantFormula.h"

#include "Evaluation.h"
#include "ParameterText.h"
#include "QarAscii.h"
#include "QarErrorScope.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarNameForms.h"
#include "QarParmDictionary.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebFindMeantUnit.h"
#include "QarZebInst.h"
#include "QarZebMajordomeDocument.h"
#include "QarZebMeasure.h"
#include "QarZebMendText.h"
#include "QarZebOnlyComputes.h"
#include "QarZebParameterPath.h"
#include "QarZebParmLimits.h"
#include "QarZebRoundedQuantity.h"
#include "QarZebSourceText.h"
#include "QarZebUnitAdvice.h"
#include "QarZebValuateParameter.h"
#include "QarZebValueServices.h"
#include "QarZebWithCommonUnit.h"
#include "RelationText.h"

#include <algorithm>

constexpr std::u16string_view signs = u"+-*/<>=(),;^²³·×÷"; // between names

// Words that name nothing. They aren't read as a formula, which would look for similar names in the whole document.
static bool IsPlainText(const QarUnicodeString& text, const QarISpecObject_var& root)
{
    const bool hasSign = FindSign(u"+-*/.=<>(^²³·×÷−√&%\\[{", text.Units()) != std::u16string_view::npos;
    QarUnicodeString words = text;
    words.ToLower();
    const bool divides = QarFindWord(words.Units(), u"mod") != std::u16string_view::npos; // n Mod 3
    const bool isMeasured = QarIsDigit(text[0]);                                          // 50W_m2K
    return !hasSign && !divides && !isMeasured && !QarZebFindByPath(root, QarZebValueServices::SuppressBackQuote(text));
}

// Whether it is a value, or would be one in another notation, of which its message tells.
static bool IsMeantAsValue(const QarUnicodeString& text, const QarIZebType_var& wanted)
{
    if (ReadConstant(text) || QarZebFindMeantValue(text).GetLengthInChar()) return true;
    const auto measure = QarZebMeasure::Read(text);
    if (!measure) return false;
    const bool isRotation = wanted && wanted->Name() == "AngularSpeed"; // 1450/min
    return QarZebFindTypedUnit(measure->symbol).GetLengthInChar() ||
           (isRotation && QarZebFindMeantRotation(measure->symbol).GetLengthInChar());
}

// A number with a quotient of units that has no symbol, as formulas have it: 1450/1min for "1450 1/min" and "1450
// min-1". Empty for all else.
static QarUnicodeString AsQuotient(const QarUnicodeString& text, const QarISpecObject_var& root)
{
    const auto measure = QarZebMeasure::Read(text);
    if (!measure) return {};
    const auto isName = [&](const QarUnicodeString& name) { return !!QarZebFindByPath(root, name); };
    const std::size_t length = text.Units().size() - measure->symbol.Units().size();
    const QarUnicodeString quotient = QarZebFindTypedQuotient(measure->symbol, isName),
                           number = Trimmed(text.Units().substr(0, length));
    return quotient.GetLengthInChar() ? number + quotient : "";
}

// Values in a row, as the list that they are without its name: "3kg; 5kg", "(3kg, 5kg)" and "(3kg, 5kg).Sum()". Empty
// for all else.
static QarUnicodeString AsList(const QarUnicodeString& text)
{
    std::u16string_view items = text.Units(), behind;
    if (items.starts_with(u'(')) {
        const std::size_t close = std::min(EndOfBracket(items) - 1, items.size()); // which may be missing
        const std::u16string_view rest = items.substr(std::min(close + 1, items.size()));
        if (rest.empty() || rest[0] == u'.') {
            behind = rest;
            items = items.substr(1, close - 1);
        }
    }
    const bool hasSeparator = items.find(u';') != items.npos || items.find(u", ") != items.npos; // unlike 2,5
    if (!hasSeparator) return {};
    return "List(" + QarZebWithCommonUnit(QarUnicodeString(items)) + ")" + QarUnicodeString(behind);
}

// The longest part from the beginning that is the name of a parameter. Names may hold signs, too: Width (mm)
static std::size_t LengthOfKnownName(std::u16string_view text, const QarISpecObject_var& root)
{
    constexpr std::size_t longest = 60;
    for (std::size_t end = std::min(text.size(), longest); end > 0; --end) {
        const bool endsWord = end == text.size() || signs.find(text[end]) != signs.npos;
        if (endsWord && QarZebFindByPath(root, Trimmed(text.substr(0, end)))) return end;
    }
    return 0;
}

// With back quotes around the names that need them in texts, which many forget.
static QarUnicodeString WithBackQuotes(const QarUnicodeString& text, const QarISpecObject_var& root)
{
    constexpr int longestFormula = 200; // descriptions are longer, and hold many words to look for
    if (text.GetLengthInChar() > longestFormula) return text;
    QarUnicodeString mended;
    for (std::u16string_view rest = text.Units(); !rest.empty();) {
        const std::size_t length = LengthOfKnownName(rest, root),
                          end = length ? length : std::min(FindSign(signs, rest), rest.size());
        QarUnicodeString part(rest.substr(0, end));
        const QarUnicodeString name = Trimmed(part.Units());
        if (length) part.ReplaceAll(name, QarZebValueServices::AsWritten(name));
        mended += part + QarUnicodeString(rest.substr(end, 1));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return mended;
}

std::optional<MeantFormula> MeantFormula::Read(const QarUnicodeString& assignment, const QarISpecObject_var& root)
{
    const auto [name, typeName, value] = ReadDeclaration(assignment);
    if (!value) return {};
    const QarIZebParm_var parameter = QarZebFindByPath(root, ReadName(name));
    const QarIZebType_var wanted = parameter ? parameter->Type() : QarParmDictionary::FindType(typeName.value_or(""));
    if (IsMeantAsValue(*value, wanted) || IsPlainText(*value, root)) return {};
    MeantFormula formula(root);
    if (!formula.Parse(AsQuotient(*value, root)) && !formula.Parse(*value) &&
        !formula.Parse(WithBackQuotes(*value, root)) && !formula.Parse(AsList(*value)))
        return {};
    const bool isList = formula.type_->IsaKindOf(QarParmDictionary::ListType);
    if (!isList && QarZebInst::KindOf(formula.type_) == QarZebInst::Kind::Object) return {};
    if (parameter && formula.named_.Locate(parameter)) return {}; // the formula would read its own result
    formula.CompleteUnit(wanted);
    return formula;
}

bool MeantFormula::Parse(const QarUnicodeString& text)
{
    if (text == body_) return false; // this text was tried before
    body_ = text;
    QarZebUntypedFormula formula(text, root_);
    if (formula.mistake) {
        const QarUnicodeString mended = QarZebMendText(
            text, [this](const QarUnicodeString& next) { return QarZebUntypedFormula(next, root_).mistake.release(); });
        if (!mended.GetLengthInChar()) return false;
        body_ = mended;
        formula = QarZebUntypedFormula(mended, root_);
    }
    type_ = formula.type;
    tree_ = formula.value;
    named_ = formula.named;
    return true;
}

// For a parameter that measures something, a ratio or count gets the unit that it lacks.
void MeantFormula::CompleteUnit(const QarIZebType_var& wanted)
{
    const QarIZebMagnitude_var magnitude = wanted;
    const QarIZebType_var& number = QarParmDictionary::RealType;
    const bool wantsNumber = wanted && wanted->IsaReal() && !magnitude;
    const QarIZebMKSUnit_var unit = magnitude ? magnitude->MKS() : wantsNumber ? number->MKS() : QarIZebMKSUnit_var();
    Parse(QarZebRoundedQuantity::Mend(body_, tree_->Node(), unit));
    const QarUnicodeString angle = QarZebUnitAdvice::WithoutConversion(tree_->Node(), nullptr);
    if (angle.GetLengthInChar() && !wantsNumber) body_ = angle;
    const QarIZebType_var completed = wantsNumber ? number : QarIZebType_var(magnitude);
    const QarUnicodeString complete =
        completed ? QarZebUnitAdvice::Complete(body_, tree_->Node(), completed->MKS()) : QarUnicodeString();
    if (complete.GetLengthInChar() && Parse(complete)) type_ = completed;
    if (wanted == number) Count();
}

// Whoever has a Real for a quantity counts it, as for a price by weight. Only he knows how he reads a thermometer.
void MeantFormula::Count()
{
    const QarIZebMagnitude_var quantity = type_;
    if (!quantity || quantity->Name() == "Temperature") return;
    const QarUnicodeString text = QarZebNeedsBrackets(tree_->Node()) ? "(" + body_ + ")" : body_;
    Parse(text + "/1" + quantity->Unit()->Symbol());
}

QarUnicodeString MeantFormula::FindWrongUnits() const
{
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    tree_->CheckMagnitude(&context);
    return RecordedErrors().Strip(3, '\n');
}

bool MeantFormula::HasUnitWithoutType() const
{
    return type_ == QarParmDictionary::RealType && !QarZebUnitAdvice::Fits(tree_->Node(), type_->MKS());
}

bool MeantFormula::Fits(const QarIZebParm_var& parameter) const
{
    if (!QarZebOnlyComputes(tree_->Node())) return !QarZebParmLimits::Of(parameter->Manipulator()).Restrict();
    const QarErrorScope errors(QarErrorScope::Forget);
    try {
        const QarIZebParm_var result = ComputeOnce(body_, root_, parameter);
        return result && !QarZebValuateParameter(parameter, result->Value(), 1).IsError();
    } catch (...) { // whatever is wrong with it
        return false;
    }
}
