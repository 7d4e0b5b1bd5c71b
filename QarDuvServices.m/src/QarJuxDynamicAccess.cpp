/*
 * Checks that four attributes of an object, one per basic type, can be written by name and read
 * back. Volatile parameters carry the values in, Write gives back the attributes' own parameters,
 * and Hold compares those with what was expected. After a successful write and check the object
 * keeps the second set of values.
 */
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarZebGlobalFunctions.h"

#include <algorithm>
#include <array>

// The self-test of attributes that are read and written by name.
namespace
{
struct Values {
    QarZeb::Boolean flag;
    int count;
    double size;
    const char* text;
};

// The order is that of the fields of Values, of MakeVolatile and of the reads in Hold; a name out
// of place would be written with a value of another type.
constexpr const char* names[] = {"MonZebAMoiMaChereBooleen", "MonZebAMoiMaChereInteger", "MonZebAMoiMaChereReal",
                                 "MonZebAMoiMaChereString"};
using Parameters = std::array<QarIZebParm_var, std::size(names)>;

Parameters MakeVolatile(const Values& values)
{
    const QarIZebParmFactory_var factory = QarZebGlobalFunctions::GetVolatileFactory();
    return {factory->CreateBoolean("", values.flag), factory->CreateInteger("", values.count),
            factory->CreateReal("", values.size), factory->CreateString("", values.text)};
}

// The parameters of the attributes, null where one can't be written.
Parameters Write(const QarBaseUnknown_var& object, const Parameters& values)
{
    Parameters attributes;
    for (std::size_t i = 0; i < std::size(names); ++i) {
        QarZeb::Boolean unchanged = QarZeb::False;
        attributes[i] =
            QarJuxServices::SetAttributeValue(object, names[i], values[i], QarZeb::True, nullptr, unchanged, NULL_var);
    }
    return attributes;
}

bool Hold(const Parameters& attributes, const Values& expected)
{
    std::array<QarIZebInst_var, std::size(names)> read;
    std::ranges::transform(attributes, read.begin(),
                           [](const auto& attribute) { return attribute ? attribute->Value() : QarIZebInst_var(); });
    const auto& [flag, count, size, text] = read;
    // A null read fails the test before it is used. Comparing the reals exactly works because 6
    // and 60 are exact in a double.
    return flag && count && size && text && flag->AsBoolean() == expected.flag &&
           count->AsInteger() == expected.count && size->AsReal() == expected.size && text->AsString() == expected.text;
}
} // namespace

QarZeb::Boolean QarJuxServices::TestDynamicAccess(const QarBaseUnknown_var& object)
{
    constexpr Values first{QarZeb::False, 12, 6, "Well"}, second{QarZeb::True, 120, 60, "WellDone"};

    if (!object) return QarZeb::False;
    // An object that lacks one of the names passes without being written to.
    if (!std::ranges::all_of(names, [&](const char* name) { return bool(FindAttributeValue(object, name)); }))
        return QarZeb::True;
    Parameters given = MakeVolatile(first);
    const Parameters attributes = Write(object, given);
    if (!Hold(attributes, first)) return QarZeb::False;
    // What was written must not live on what it was written from.
    given = MakeVolatile(first);
    // Each value differs between the two sets, so a second write that does nothing is noticed.
    return Hold(attributes, first) && Hold(Write(object, MakeVolatile(second)), second);
}
