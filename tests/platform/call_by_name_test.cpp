/*
 * Tests how a script reaches C++ objects by the names of their members. Interfaces made for the
 * test get automation tables, Shape and Circle implement them, and Told calls a member through
 * InvokeByName and gives the result or the failure as a word to compare. The later tests do the
 * same with late types, exceptions and parameters, and go through a collection with an enumerator.
 * Many tables run on shared objects, so the order of their rows matters.
 */
#include "CException.h"
#include "QarAutomationTable.h"
#include "QarBaseObject.h"
#include "QarEnumDisp.h"
#include "QarError.h"
#include "QarMetaClass.h"
#include "QarParmDictionary.h"
#include "QarZebUsrFactory.h"
#include "QarosParameter.h"
#include "ShownValue.h"

#include <gtest/gtest.h>
#include <stdexcept>

QAR_INTERFACE(QarosShape, QarosBase);
QAR_INTERFACE(QarosCircle, QarosShape);
QAR_INTERFACE(QarosSquare, QarosShape);

// The signatures differ on purpose: values, constant references, texts, a short and interfaces as
// input. A last reference that isn't constant, such as `sides`, is what the script gets as the
// result.
class QarosShape : public virtual QarosBase
{
    QAR_INTERFACE_CLASS(QarosShape)

    virtual HRESULT get_Sides(int& sides) = 0;
    virtual HRESULT Scale(const double& factor, BSTR unit) = 0;
    virtual HRESULT GetSize(short index, double& size) = 0;
    virtual HRESULT put_Size(short index, double size) = 0;
    virtual HRESULT Copy(QarosShape* from, QarosShape*& copy) = 0;
    virtual HRESULT Fail(int how) = 0;
};

class QarosCircle : public virtual QarosShape
{
    QAR_INTERFACE_CLASS(QarosCircle)

    virtual HRESULT ScaleCircle(double factor) = 0;
};

class QarosSquare : public virtual QarosShape
{
    QAR_INTERFACE_CLASS(QarosSquare)
};

// Derived tables may come before their bases.
QAR_AUTOMATION(QarosCircle).Sub("Scale", &QarosCircle::ScaleCircle);
// One method may have two names, as Copy has, and one name two methods, as Size has for reading
// and writing; the kind of the call decides between those.
QAR_AUTOMATION(QarosShape)
    .Get("Sides", &QarosShape::get_Sides)
    .Sub("Scale", &QarosShape::Scale)
    .Get("Size", &QarosShape::GetSize)
    .Put("Size", &QarosShape::put_Size)
    .Function("Copy", &QarosShape::Copy)
    .Function("Duplicate", &QarosShape::Copy)
    .Sub("Fail", &QarosShape::Fail);
// It adds no member, so whatever a script finds here is inherited.
QAR_AUTOMATION(QarosSquare);

namespace
{
// As the engine's is called.
class QarZebStopEvaluationError : public QarError
{
    // InvokeByName turns other exceptions into a status, but lets this one through to its caller.
    QAR_ERROR(QarZebStopEvaluationError, QarError)
};

class Shape : public QarBaseObject, public virtual QarosShape
{
    QAR_CLASS(Shape, QarBaseObject, QarosShape)
  public:
    HRESULT get_Name(BSTR& name) override
    {
        name = name_.ConvertToBSTR();
        return S_OK;
    }
    HRESULT put_Name(BSTR name) override { return name_.BuildFromBSTR(name); }
    // Leaves `sides` alone. The "int 0" in the test shows that the result starts at zero.
    HRESULT get_Sides(int&) override { return S_OK; }
    HRESULT Scale(const double& factor, BSTR unit) override
    {
        // Both arguments leave a trace, the factor in the size and the unit in the name, so later
        // rows can tell whether the call took place.
        size_ *= factor;
        return name_.BuildFromBSTR(unit);
    }
    HRESULT GetSize(short index, double& size) override
    {
        // Written even for index 0, where the call fails. Told then checks that nothing of it
        // reaches the script.
        size = size_ * index;
        return index ? S_OK : E_INVALIDARG;
    }
    HRESULT put_Size(short index, double size) override
    {
        size_ = size / index;
        return S_OK;
    }
    HRESULT Copy(QarosShape* from, QarosShape*& copy) override
    {
        // No copy at all: the caller gets a reference of its own to the same object. Null gives
        // null, which still shows as "object".
        copy = QarGive(QarosShape_var(from));
        return S_OK;
    }
    HRESULT Fail(int how) override
    {
        // 1 to 3 throw an exception of a different family each, and any other number the one that
        // stops an evaluation.
        if (how == 1) QarError::Throw((new QarError)->Setup("no room", 0));
        if (how == 2) throw COleDispatchException("no paper");
        if (how == 3) throw std::runtime_error("no time");
        QarError::Throw(new QarZebStopEvaluationError);
    }

  protected:
    QarUnicodeString name_ = "shape";
    double size_ = 1;
};

class Circle : public Shape, public virtual QarosCircle
{
    QAR_CLASS(Circle, Shape, QarosCircle)
  public:
    HRESULT ScaleCircle(double factor) override
    {
        size_ *= factor;
        name_ = "circle";
        // A success that isn't S_OK: it has to reach the caller unchanged and must not count as a
        // failure.
        return S_FALSE;
    }
};

// Extensions of late types, of which one derives from the other.
class RoundShape : public Shape, public virtual QarosCircle
{
    QAR_CLASS(RoundShape, Shape, QarosCircle)
  public:
    // The name tells which extension has answered.
    RoundShape() { name_ = "round"; }
    HRESULT ScaleCircle(double) override { return S_OK; }
};
// Serves two late types. TestRoundSquare gets SquareShape as well, by way of its base TestSquare;
// TestSquareRound is the mirror image.
QAR_EXTENSION(RoundShape, "TestRound", "TestRoundSquare");

class SquareShape : public Shape, public virtual QarosSquare
{
    QAR_CLASS(SquareShape, Shape, QarosSquare)
  public:
    SquareShape() { name_ = "square"; }
};
QAR_EXTENSION(SquareShape, "TestSquare", "TestSquareRound");

const char* StatusName(HRESULT status)
{
    switch (status) {
    case DISP_E_MEMBERNOTFOUND:
        return "no member";
    case DISP_E_BADPARAMCOUNT:
        return "wrong count";
    case DISP_E_TYPEMISMATCH:
        return "mismatch";
    case DISP_E_OVERFLOW:
        return "overflow";
    case DISP_E_EXCEPTION:
        return "exception";
    default:
        return "failure";
    }
}

constexpr int method = DISPATCH_METHOD, get = DISPATCH_PROPERTYGET, put = DISPATCH_PROPERTYPUT;

HRESULT Call(const QarBaseDispatch_var& object, const char* name, int kind, const std::vector<any>& arguments,
             any& result)
{
    std::vector<VARIANT> given;
    // Copies the bare variants, whose texts and objects still belong to `arguments`. So they are
    // not cleared here, and are good just for the duration of the call.
    for (const any& argument : arguments) given.push_back(*argument);
    return object->InvokeByName(name, kind, given.data(), static_cast<int>(given.size()), result.Out());
}

std::string Told(const QarBaseDispatch_var& object, const char* name, int kind, const std::vector<any>& arguments = {})
{
    any result;
    const HRESULT status = Call(object, name, kind, arguments, result);
    if (FAILED(status)) {
        // A failed call must leave the result empty.
        EXPECT_EQ(result->vt, VT_EMPTY);
        return StatusName(status);
    }
    return Shown(result);
}

QarUnicodeString LastReason()
{
    const QarVar<QarError> error = QarTake(QarError::QarGetLastError(DISP_E_EXCEPTION));
    return error ? error->GetNLSDiagnostic() : QarUnicodeString();
}

QarIZebParm_var Parameter(const char* type, const char* value)
{
    const QarIZebParm_var parameter = QarZebUsrFactory::Current()->CreateParm(QarParmDictionary::FindType(type), "p");
    // An empty text leaves the parameter unset.
    if (*value) parameter->Valuate(QarUnicodeString(value));
    return parameter;
}
} // namespace

TEST(CallByName, FindsMembersWithTheirArguments)
{
    const QarBaseDispatch_var shape = QarosBase_var(QarMake<Shape>()), circle = QarosBase_var(QarMake<Circle>());
    // An object variant that holds null, and an object that is no QarosShape. Copy takes the first
    // and refuses the second.
    const any noObject = static_cast<QarBaseDispatch*>(nullptr),
              other = QarBaseDispatch_var(QarMake<QarEnumDisp>(nullptr, IID_QarosBase, 0, 0));
    // The rows build on each other. Scale by 3 makes the size 3, and the refused "3 m" leaves it
    // so; Size(2) is then 6. Putting 4 at index 2 makes the size 2, and true counts as -1, so the
    // next read gives -2. The circle's own Scale hides the inherited one, hence the wrong count
    // with two arguments.
    const struct {
        QarBaseDispatch_var object;
        const char* name;
        int kind;
        std::vector<any> arguments;
        const char* result;
    } calls[] = {
        {shape, "Name", get, {}, "text shape"},
        {shape, "nAME", method | get, {}, "text shape"},
        {shape, "get_Name", method, {}, "text shape"},
        {shape, "Name", put, {2.5}, "empty"},
        {shape, "put_Name", method, {shape}, "mismatch"},
        {shape, "Name", get, {}, "text 2.5"},
        {shape, "Sides", get, {}, "int 0"},
        {shape, "Sides", put, {1}, "no member"},
        {shape, "Scale", method, {"3", any()}, "empty"},
        {shape, "Scale", method, {"3 m", any()}, "mismatch"},
        {shape, "Size", get, {2}, "real 6.000000"},
        {shape, "Size", put, {2, 4}, "empty"},
        {shape, "Size", get, {true}, "real -2.000000"},
        {shape, "Size", get, {0}, "failure"},
        {shape, "Size", get, {40000}, "overflow"},
        {shape, "Size", get, {any::Null()}, "mismatch"},
        {shape, "Size", get, {}, "wrong count"},
        {shape, "Name", get, {1}, "wrong count"},
        {shape, "Copy", method, {circle}, "object"},
        {shape, "Duplicate", method, {noObject}, "object"},
        {shape, "Duplicate", get, {noObject}, "no member"},
        {shape, "Copy", method, {other}, "mismatch"},
        {shape, "Copy", method, {1}, "mismatch"},
        {shape, "Value", get, {}, "no member"},
        {shape, "", get, {}, "no member"},
        // Its own one, and what it inherits
        {circle, "Scale", method, {2}, "empty"},
        {circle, "Scale", method, {2, "mm"}, "wrong count"},
        {circle, "Name", get, {}, "text circle"},
        {circle, "Size", get, {1}, "real 2.000000"},
    };
    for (const auto& call : calls)
        EXPECT_EQ(Told(call.object, call.name, call.kind, call.arguments), call.result) << call.name;
    // A null result is allowed when the caller doesn't want one. The temporary any lives until the
    // call is over.
    EXPECT_EQ(circle->InvokeByName("Scale", method, &*any(2), 1, nullptr), S_FALSE);
}

TEST(CallByName, ReachesThePartOfTheMostDerivedTypeWhateverElseAnswers)
{
    const struct {
        const char *type, *base, *name;
    } cases[] = {{"TestRoundSquare", "TestSquare", "text round"}, {"TestSquareRound", "TestRound", "text square"}};
    // Both orders are tried, so that an answer that merely follows the order of the extensions
    // fails in one of them.
    for (const auto& [type, base, name] : cases) {
        const QarBaseUnknown_var object = QarMake<QarError>();
        object->SetLateType(QarMetaClass::Declare(type, base));
        // Both interfaces are there, so the name below depends on which part is asked.
        ASSERT_TRUE(QarosCircle_var(object) && QarosSquare_var(object));
        EXPECT_EQ(Told(object, "Name", get), name);
    }
}

TEST(CallByName, TurnsExceptionsIntoAStatusWithTheirReason)
{
    const QarBaseDispatch_var shape = QarMake<Shape>();
    int how = 0;
    for (const char* reason : {"no room", "no paper", "no time"}) {
        EXPECT_EQ(Told(shape, "Fail", method, {++how}), "exception");
        EXPECT_EQ(LastReason(), reason);
    }
    // `how` is 4 by now, which throws the exception that isn't turned into a status.
    EXPECT_THROW(Told(shape, "Fail", method, {++how}), QarError::ThrowSmartPtr) << "the evaluation stops";
}

TEST(CallByName, ReadsAndChangesParameters)
{
    const QarIZebParm_var held = Parameter("Length", "5mm");
    const any length = QarBaseDispatch_var(held);
    // Numbers count in metres for a length: 0.03 gives 30mm. An empty value unsets the parameter,
    // while null, a wrong unit and 3e9 for an integer leave it as it was.
    const struct {
        const char *type, *before;
        any value;
        const char *after, *read;
    } cases[] = {
        {"Length", "", "25 mm", "25mm", "real 0.025000"},
        {"Length", "", 0.03, "30mm", "real 0.030000"},
        {"Length", "1mm", length, "5mm", "real 0.005000"},
        {"Length", "1mm", any(), "<unset>", "empty"},
        {"Length", "1mm", "wide", "1mm", "real 0.001000"},
        {"Length", "1mm", "3kg", "1mm", "real 0.001000"},
        {"Length", "1mm", any::Null(), "1mm", "real 0.001000"},
        {"Integer", "1", short(3), "3", "int 3"},
        {"Integer", "1", 2.6, "3", "int 3"},
        {"Integer", "1", 3e9, "1", "int 1"},
        {"Boolean", "false", -1, "true", "true"},
        {"Boolean", "false", "True", "true", "true"},
        {"Boolean", "true", "perhaps", "true", "true"},
        {"String", "", true, "true", "text true"},
        {"String", "", 0.1, "0.1", "text 0.1"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.type + (" = " + Shown(row.value)));
        const QarIZebParm_var parameter = Parameter(row.type, row.before);
        // Compared before the call. Where `after` equals what is there already, the row expects a
        // refusal, and the put must not succeed.
        const bool isChanged = parameter->Content() != row.after;
        EXPECT_EQ(Told(parameter, "Value", put, {row.value}) == "empty", isChanged) << "a refusal is told";
        EXPECT_STREQ(parameter->Content().CastToCharPtr(), row.after);
        EXPECT_EQ(Told(parameter, "Value", get), row.read);
    }
    EXPECT_EQ(Told(held, "Valuate", method, {"2kg"}), "exception");
    // -1 means not found: the reason has to quote the refused text.
    EXPECT_NE(LastReason().SearchSubString("2kg"), -1) << LastReason().CastToCharPtr();
}

TEST(CallByName, ParametersStandForTheirValue)
{
    const QarIZebParm_var width = Parameter("Length", "5mm"), unset = Parameter("Length", ""),
                          holder = QarZebUsrFactory::Current()->CreateObjectReference(width);
    double number = 0;
    EXPECT_EQ(ReadVariant(*any(QarBaseDispatch_var(width)), number), S_OK);
    EXPECT_EQ(number, 0.005);
    // Set to 0 first, else the 0.005 of the call before could pass for a result.
    EXPECT_EQ(ReadVariant(*any(QarBaseDispatch_var(holder)), number = 0), S_OK) << "of what it holds";
    EXPECT_EQ(number, 0.005);
    EXPECT_EQ(ReadVariant(*any(QarBaseDispatch_var(QarMake<Shape>())), number), DISP_E_TYPEMISMATCH);
    EXPECT_EQ(ReadVariant(*any(static_cast<QarBaseDispatch*>(nullptr)), number), DISP_E_TYPEMISMATCH);

    any found;
    EXPECT_EQ(Call(holder, "Value", get, {}, found), S_OK);
    // Value of a reference gives the parameter it refers to, not that one's number.
    EXPECT_TRUE(QarBaseDispatch_var(found->pdispVal) == width);
    // The holder now refers to itself, so following the references would go round for ever.
    holder->ValuateObject(holder);
    EXPECT_EQ(ReadVariant(*any(QarBaseDispatch_var(holder)), number), DISP_E_TYPEMISMATCH) << "and comes to an end";
    // Breaks the circle, in which the holder would keep itself alive.
    holder->Unset();
}

TEST(CallByName, GoesThroughObjects)
{
    const QarBaseUnknown_var shape = QarMake<Shape>(), stranger = QarMake<QarError>();
    IUnknown* objects[] = {shape, nullptr, stranger, shape};
    // Four objects, beginning at the first. Next and Skip below pass the shape, the null and the
    // stranger, so one is left when Clone is called.
    const IEnumVARIANT_var items = QarMake<QarEnumDisp>(objects, IID_QarosBase, 4, 0);
    any first, second;
    unsigned fetched = 0;
    EXPECT_EQ(items->Next(1, first.Out(), &fetched), S_OK);
    EXPECT_TRUE(QarBaseUnknown_var(first->pdispVal) == shape);
    EXPECT_EQ(items->Skip(1), S_OK);
    EXPECT_EQ(items->Next(1, first.Out(), nullptr), S_OK);
    // The stranger is no QarosBase. Its turn still succeeds, with null for the object.
    EXPECT_EQ(first->pdispVal, nullptr) << "it has no such interface";

    IEnumVARIANT* copy = nullptr;
    EXPECT_EQ(items->Clone(copy), S_OK);
    const IEnumVARIANT_var rest = QarTake(copy);
    // The clone begins where the original stands and then moves on its own: each has one object
    // left, although the other has been used up.
    for (const IEnumVARIANT_var& each : {items, rest}) {
        VARIANT left[2];
        EXPECT_EQ(each->Next(2, left, &fetched), S_FALSE);
        EXPECT_EQ(fetched, 1u);
        // Clears the first of the two alone, as Next filled no more than that.
        VariantClear(left);
        EXPECT_EQ(each->Skip(1), S_FALSE);
    }
    EXPECT_EQ(items->Reset(), S_OK);
    // Skipping exactly to the end is still a full success; S_FALSE begins one further.
    EXPECT_EQ(items->Skip(4), S_OK);
}
