/*
 * Keeps a list of values in the lines of a text file, either one value per line or a value with
 * its companion. The setters write the file, read it back into the local copy and then note
 * layout, kind and magnitude as attributes of the feature; SetSourceFile derives these notes from
 * the file it is given. The getters work on the local copy and use the notes to turn cells into
 * numbers or texts. Results of type int are 1 for success and 0 for failure.
 */
#include "QarFiles.h"
#include "QarISpecAttribute.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarSpecObject.h"
#include "QarZebTextSheet.h"

#include <algorithm>
#include <cmath>
#include <limits>

// A text sheet as a list of the values that an attribute may take. It has no line of names.

namespace
{
const QarUnicodeString kindName = "Kind", magnitudeName = "Magnitude", layoutName = "IsStandard";

// The numbers that stand for the kinds in documents.
constexpr std::pair<TCKind, int> storedKinds[] = {{TCInteger, 1}, {TCReal, 2}, {TCText, 3}};

// Integers are asked for first; what is neither integer nor real counts as text.
TCKind KindOf(const QarIZebType_var& type)
{
    if (type == QarParmDictionary::IntegerType) return TCInteger;
    return type->IsaReal() ? TCReal : TCText;
}

bool IsEmpty(const QarUnicodeString& text) { return !text.GetLengthInChar(); }
} // namespace

bool QarZebTextSheet::Store(const QarUnicodeString& attribute, int value)
{
    return feature_ && feature_->AddAttribute(attribute, TCInteger) &&
           SUCCEEDED(feature_->SetInteger(feature_->GetKey(attribute), value));
}

// 0 also stands for a missing feature or attribute, which is why the stored kinds begin at 1.
int QarZebTextSheet::Stored(const QarUnicodeString& attribute) const
{
    return feature_ && feature_->GetKey(attribute) ? feature_->GetInteger(feature_->GetKey(attribute)) : 0;
}

int QarZebTextSheet::IsStandard() { return Stored(layoutName); }

TCKind QarZebTextSheet::GetStandardType()
{
    // A stored 2 gives TCReal; 0 matches no entry and ends in TCOctets.
    for (const auto& [kind, stored] : storedKinds)
        if (stored == Stored(kindName)) return kind;
    return TCOctets;
}

// What is measured

QarUnicodeString QarZebTextSheet::GetMagnitude()
{
    const QarISpecAttrKey_var key = feature_ ? feature_->GetKey(magnitudeName) : QarISpecAttrKey_var();
    return key ? feature_->GetString(key) : QarUnicodeString();
}

QarUnicodeString QarZebTextSheet::GetMKSUnit()
{
    const QarIZebMagnitude_var magnitude = QarParmDictionary::FindMagnitude(GetMagnitude());
    return magnitude ? magnitude->MKSUnit()->Symbol() : QarUnicodeString();
}

QarUnicodeString QarZebTextSheet::AddUnitExtension(const QarUnicodeString& value, const QarUnicodeString& name)
{
    // Without a name the result is empty, but with an unknown magnitude the value comes back
    // unchanged.
    if (IsEmpty(name)) return {};
    const QarIZebMagnitude_var magnitude = QarParmDictionary::FindMagnitude(name);
    return magnitude ? QarJuxServices::AddUnitExtension(value, magnitude->Unit()->Symbol()) : value;
}

// Notes of what kind the values are. Plain numbers have no magnitude, whatever was there before.
bool QarZebTextSheet::StoreKind(TCKind kind, const QarIZebMagnitude_var& magnitude)
{
    // The kind must be one of storedKinds, since the result of the search is used unchecked. Both
    // callers see to that.
    const auto stored = std::ranges::find(storedKinds, kind, &std::pair<TCKind, int>::first);
    if (!Store(kindName, stored->second)) return false;
    tolerance_ = magnitude ? magnitude->Tolerance() : 0;
    feature_->AddAttribute(magnitudeName, TCText);
    return SUCCEEDED(
        feature_->SetString(feature_->GetKey(magnitudeName), magnitude ? magnitude->Name() : QarUnicodeString()));
}

// Reading

int QarZebTextSheet::SetSourceFile(const QarUnicodeString& path)
{
    SetSourceFilePath(path);
    if (!UpdateLocalCopy(0, 0)) return 0;
    const int columns = Columns();
    // One column is noted as 1, two as 2, any other number as 0. The note is made even if there
    // are no rows and the call fails.
    if (!Store(layoutName, columns <= 2 ? columns : 0) || !Rows()) return 0;
    if (columns == 2) return 1;
    // The first cell decides the kind and magnitude of the whole column.
    const QarIZebType_var type = QarJuxServices::TypeOfValue(Cell(1, 1));
    return StoreKind(KindOf(type), type);
}

int QarZebTextSheet::GetDiscreteValues(QarListValQarUnicodeString& values, QarListValQarUnicodeString& companions)
{
    // Both lists are appended to, not cleared, and stay parallel: one entry in each for every row.
    if (Columns() != 2) return 0;
    for (int row = 1; row <= Rows(); ++row) {
        values.Append(Cell(row, 1));
        companions.Append(Cell(row, 2));
    }
    return Rows() != 0;
}

int QarZebTextSheet::GetDiscreteValues(void** values, TCKind* kind)
{
    // values points to a pointer to the caller's collection, which must suit the kind:
    // QarUnicodeString for TCText, double for TCReal, int for TCInteger. The cast can't check
    // this.
    if (!values || !*values || Columns() != 1 || !Rows()) return 0;
    const TCKind wanted = kind ? *kind : GetStandardType();
    const bool isMeasured = wanted == TCReal && !IsEmpty(GetMagnitude());
    const QarIZebMagnitude_var magnitude =
        isMeasured ? QarParmDictionary::FindMagnitude(GetMagnitude()) : QarIZebMagnitude_var();
    if (isMeasured && !magnitude) return 0;
    for (int row = 1; row <= Rows(); ++row) {
        const QarUnicodeString text = Cell(row, 1);
        double number = 0;
        if (wanted == TCText) {
            static_cast<QarListValQarUnicodeString*>(*values)->Append(text);
        } else if (isMeasured) {
            // A cell that the magnitude can't read is left out, so there may be fewer values than
            // rows. A plain number that can't be read ends the call instead, and the values before
            // it stay in the collection.
            if (magnitude->ReadText(text, number)) static_cast<QarRawColldouble*>(*values)->Append(number);
        } else if (wanted == TCReal) {
            if (!QarJuxServices::IsNumerical(text, number)) return 0;
            static_cast<QarRawColldouble*>(*values)->Append(number);
        } else if (wanted == TCInteger) {
            if (!QarJuxServices::IsNumerical(text, number)) return 0;
            // Keeps the cast within int. 2147483648 is refused, and so is -2147483648, because its
            // absolute value is above the maximum.
            if (std::abs(number) > std::numeric_limits<int>::max()) return 0;
            static_cast<QarRawCollint*>(*values)->Append(static_cast<int>(number));
        }
    }
    return 1;
}

// Writing

// The file gets exactly these lines, or stays as it is when they wouldn't be read so.
bool QarZebTextSheet::WriteValues(const std::vector<QarListValQarUnicodeString>& rows)
{
    if (!GetOrientation() || FAILED(QarFileAccess(GetSourceFile(), 0))) return false;
    std::string content;
    for (const QarListValQarUnicodeString& row : rows) {
        // ReadSource ends the columns at an empty cell of the first line, and the table at a line
        // without text. So "a", "" can't come first, while "", "b" may follow later. Empty content
        // marks the first row, as each appended row leaves at least a line end.
        const bool endsTable = content.empty() ? std::ranges::any_of(row, IsEmpty) : std::ranges::all_of(row, IsEmpty);
        if (endsTable || !AppendLine(row, content)) return false;
    }
    // Reading back brings the local copy, which the getters use, in line with the file.
    return WriteFile(content) && UpdateLocalCopy(0, 0);
}

int QarZebTextSheet::SetDiscreteValues(const QarListValQarUnicodeString& values,
                                       const QarListValQarUnicodeString& companions)
{
    if (values.Size() != companions.Size()) return 0;
    std::vector<QarListValQarUnicodeString> rows;
    for (int i = 1; i <= values.Size(); ++i) rows.push_back({values[i], companions[i]});
    return WriteValues(rows) && Store(layoutName, 2);
}

int QarZebTextSheet::SetDiscreteValues(TCKind kind, void* values)
{
    if (!values) return 0;
    std::vector<QarListValQarUnicodeString> rows;
    QarIZebMagnitude_var magnitude;
    // Integers come as numbers, but reals as texts, which can carry a unit.
    if (kind == TCInteger) {
        for (const int value : *static_cast<const QarRawCollint*>(values)) rows.push_back({QarNumberText(value)});
    } else if (kind == TCReal || kind == TCText) {
        for (const QarUnicodeString& value : *static_cast<const QarListValQarUnicodeString*>(values))
            rows.push_back({value});
    } else {
        return 0;
    }
    if (kind == TCReal && !rows.empty()) {
        // Lists count from 1, so this is the first value. It gives the magnitude for all; if it
        // isn't real, the call ends before the file is touched.
        const QarIZebType_var type = QarJuxServices::TypeOfValue(rows.front()[1]);
        if (!type->IsaReal()) return 0;
        magnitude = type;
    }
    // The order matters: when writing fails, the notes on kind and layout stay as they were.
    return WriteValues(rows) && StoreKind(kind, magnitude) && Store(layoutName, 1);
}
