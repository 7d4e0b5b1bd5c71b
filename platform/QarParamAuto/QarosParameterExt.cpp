/*
 * Carries script calls over to the parameter behind the extension, which is fetched with
 * GetImpl(0) on each call; when there is none, the answer is E_FAIL. Plain values reach the
 * parameter through Set, whether they come as a VARIANT by put_Value or as text by Valuate.
 * Objects and Empty are dealt with in SetValue before that. Methods that change something open a
 * QarJournalCall before they do so and pass their result through its End.
 */
#include "QarBaseObject.h"
#include "QarCheckNameIsFree.h"
#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarIAllowUserInfo.h"
#include "QarIBaseAccess.h"
#include "QarIProxyObject.h"
#include "QarJUXDuvValueError.h"
#include "QarJournalCall.h"
#include "QarStatusOf.h"
#include "QarZebDrivers.h"
#include "QarZebInst.h"
#include "QarZebParmServices.h"
#include "QarZebValuateParameter.h"
#include "QarZebValueServices.h"
#include "QarosParameter.h"
#include "any.h"

// Parameters as scripts see them, stored and volatile ones and lists.
class QarosParameterExt : public QarBaseObject, public virtual QarosParameter
{
    QAR_CLASS(QarosParameterExt, QarBaseObject, QarosParameter)
  public:
    HRESULT get_Name(BSTR& name) override;
    // Goes through Rename, so that an assigned name gets the same check and is journaled as a
    // Rename.
    HRESULT put_Name(BSTR name) override { return Rename(name); }
    HRESULT get_Value(VARIANT& value) override;
    HRESULT put_Value(const VARIANT& value) override;
    HRESULT Valuate(BSTR text) override;
    HRESULT Rename(BSTR name) override;
    HRESULT put_Comment(BSTR comment) override;
    HRESULT get_Hidden(short& hidden) override;
    HRESULT put_Hidden(short hidden) override;

  private:
    // To be given a value. Null once it is deleted; throws for one that a relation computes.
    QarIZebParm_var Settable() const;
    // Does the work of put_Value, which journals the outcome.
    HRESULT SetValue(const VARIANT& value);
};
QAR_EXTENSION(QarosParameterExt, "QarZebParm", "Literal", "ListType");

using Kind = QarZebInst::Kind;

// Value

namespace
{
any PlainValue(const QarIZebInst& value)
{
    switch (QarZebInst::KindOf(value.Type())) {
    case Kind::Boolean:
        return static_cast<bool>(value.AsBoolean());
    case Kind::Integer:
        return value.AsInteger();
    case Kind::Real:
        return value.AsReal();
    default:
        // Kinds without a case of their own, such as Enumeration, go out as text.
        return value.AsString();
    }
}

QarZebInst ParameterValue(const any& value, Kind kind)
{
    // Scripts have Booleans as numbers, too, and write them with capitals.
    if (bool flag = false; kind == Kind::Boolean && SUCCEEDED(ReadVariant(*value, flag)))
        return QarZebInst(QarZeb::Boolean(flag));
    QarUnicodeString text;
    switch (value->vt) {
    case VT_BOOL:
        // VARIANT_TRUE is -1, so the test is against VARIANT_FALSE and not for 1.
        return QarZebInst(QarZeb::Boolean(value->boolVal != VARIANT_FALSE));
    case VT_I2:
        return QarZebInst(int(value->iVal));
    case VT_I4:
        return QarZebInst(value->lVal);
    case VT_R8:
        return QarZebInst(value->dblVal);
    default:
        ReadVariant(*value, text);
        return QarZebInst(text);
    }
}
} // namespace

HRESULT QarosParameterExt::get_Value(VARIANT& value)
{
    return QarStatusOf([&] {
        const QarIZebParm_var parameter = GetImpl(0);
        if (!parameter) return E_FAIL;
        // Comes before IsSet and Value, so that they see the parameter as the hook leaves it.
        QarDocumentServices::RunReadingHook(parameter);
        const QarIZebInst_var held = parameter->IsSet() ? parameter->Value() : QarIZebInst_var();
        // Nothing is written here, so the caller must pass an empty VARIANT for an unset parameter
        // to read as VT_EMPTY.
        if (!held) return S_OK;
        if (const QarBaseUnknown_var object = held->AsObject()) {
            const QarBaseDispatch_var seen = QarAutomationObjectOf(object);
            value = any(seen).Detach();
            // An object that scripts can't see is a failure, unlike an unset parameter.
            return seen ? S_OK : E_FAIL;
        }
        value = PlainValue(*held).Detach();
        return S_OK;
    });
}

// Last step for plain values. It gives E_FAIL for a missing parameter and throws when the
// parameter doesn't take the value, with the value as shown to the user in the error.
static HRESULT Set(const QarIZebParm_var& parameter, const QarZebInst& value)
{
    const QarIProxyObject_var proxy = parameter;
    if (!parameter || (proxy && proxy->GetStatus())) return E_FAIL; // its document is closed
    const QarIZebInst_var given = QarMake<QarZebInst>(value);
    // When the switch is not to be made, the parameter keeps its value and the script still gets
    // S_OK.
    if (!QarZebMaySwitch(*parameter, given)) return S_OK;
    if (!QarZebValuateParameter(parameter, given, 0).IsError()) return S_OK;
    // Must be alive while the error is thrown, hence it stands before Throw.
    const QarErrorScope withoutLine(QarErrorScope::HandOn); // that of a text that runs the script would mislead
    QarError::Throw(new QarJUXDuvValueError(parameter, value.Show()));
}

QarIZebParm_var QarosParameterExt::Settable() const
{
    const QarIZebParm_var parameter = GetImpl(0);
    // Runs before anything is changed. A null parameter comes back as null, which SetValue and Set
    // both check for.
    QarZebRequireSettable(parameter);
    return parameter;
}

HRESULT QarosParameterExt::put_Value(const VARIANT& value)
{
    return QarStatusOf([&] {
        QarJournalCall call(QarosParameter::ClassName(), this, "put_Value", value);
        // If SetValue throws, End isn't reached.
        return call.End(SetValue(value));
    });
}

// Sorts out by kind and type what the script gave: an object for an object parameter, Empty to
// take the value away, Null to be refused, and the rest as a plain value for Set.
HRESULT QarosParameterExt::SetValue(const VARIANT& value)
{
    const QarIZebParm_var parameter = Settable();
    if (!parameter) return E_FAIL;
    const Kind kind = QarZebInst::KindOf(parameter->Type());
    if (kind == Kind::Object && value.vt == VT_DISPATCH) {
        // A null object pointer is passed on as null. Otherwise the parameter gets the object
        // behind the automation object, not the latter.
        parameter->ValuateObject(value.pdispVal ? value.pdispVal->GetImpl(0) : nullptr);
        return S_OK;
    }
    any plain;
    if (const HRESULT status = ReadVariant(value, plain); FAILED(status)) return status;
    if (plain->vt == VT_NULL) return DISP_E_TYPEMISMATCH;
    if (plain->vt == VT_EMPTY) {
        QarZebTakeValueAway(parameter);
        return S_OK;
    }
    HRESULT status = S_OK;
    if (int nearest = 0; kind == Kind::Integer || kind == Kind::Enumeration) {
        const HRESULT read = ReadVariant(*plain, nearest);
        // Only overflow ends it here. Other failures, such as a text that isn't a plain number,
        // are left for the parameter to judge.
        if (read == DISP_E_OVERFLOW) return read;
        if (plain->vt == VT_R8) { // the parameter would cut off the decimals
            // For 2.7 the parameter gets the integer that ReadVariant made of it, not the double,
            // which it would cut to 2.
            plain = nearest;
            status = read;
        }
    }
    const HRESULT set = Set(parameter, ParameterValue(plain, kind));
    // A result of Set other than S_OK comes first. Otherwise the script gets the status of reading
    // the double, so a note that it wasn't whole isn't lost.
    return set == S_OK ? status : set;
}

HRESULT QarosParameterExt::Valuate(BSTR text)
{
    return QarStatusOf([&] {
        QarJournalCall call(QarosParameter::ClassName(), this, "Valuate", text);
        QarUnicodeString value;
        // The text goes to the parameter as it is, without the rounding and the handling of Empty
        // that put_Value has.
        return FAILED(value.BuildFromBSTR(text)) ? E_FAIL : call.End(Set(Settable(), QarZebInst(value)));
    });
}

// Name, comment and visibility

HRESULT QarosParameterExt::get_Name(BSTR& name)
{
    return QarStatusOf(name, [&] {
        const QarIZebParm_var parameter = GetImpl(0);
        if (!parameter) return E_FAIL;
        const QarIParmPublisher_var root = QarZebParmServices::GetLocalLiteralsRoot(parameter, NULL_var);
        // The name is relative to the root found for this parameter, and its back quotes are taken
        // off for the script.
        name = QarZebValueServices::SuppressBackQuote(parameter->RelativeName(root)).ConvertToBSTR();
        return S_OK;
    });
}

HRESULT QarosParameterExt::Rename(BSTR name)
{
    return QarStatusOf([&] {
        const QarIZebParm_var parameter = GetImpl(0);
        QarUnicodeString text;
        if (!parameter || FAILED(text.BuildFromBSTR(name))) return E_FAIL;
        const QarISpecObject_var feature = parameter;
        const QarIParmPublisher_var place = feature ? feature->GetFather() : feature;
        // The check stands before the journal call, so a refused name leaves no Rename in the
        // journal.
        if (const HRESULT status = QarCheckNameIsFree(place, text, parameter); FAILED(status)) return status;
        QarJournalCall call(QarosParameter::ClassName(), this, "Rename", name);
        parameter->Rename(text);
        return call.End(S_OK);
    });
}

HRESULT QarosParameterExt::put_Comment(BSTR comment)
{
    return QarStatusOf([&] {
        const QarIAllowUserInfo_var parameter = GetImpl(0);
        QarUnicodeString text;
        if (!parameter || FAILED(text.BuildFromBSTR(comment))) return E_FAIL;
        QarJournalCall call(QarosParameter::ClassName(), this, "put_Comment", comment);
        parameter->SetComment(text);
        return call.End(S_OK);
    });
}

HRESULT QarosParameterExt::get_Hidden(short& hidden)
{
    return QarStatusOf([&] {
        const QarIZebParm_var parameter = GetImpl(0);
        if (!parameter) return E_FAIL;
        // Scripts expect -1 for true, since their Not works on bits.
        hidden = parameter->IsHidden() ? VARIANT_TRUE : VARIANT_FALSE;
        return S_OK;
    });
}

// A list that nobody may see can't be hidden or shown.
HRESULT QarosParameterExt::put_Hidden(short hidden)
{
    return QarStatusOf([&] {
        const QarIZebParm_var parameter = GetImpl(0);
        if (!parameter) return E_FAIL;
        QarJournalCall call(QarosParameter::ClassName(), this, "put_Hidden", hidden != 0);
        parameter->SetHidden(hidden != 0);
        // SetHidden gives no status, so the state is read back to find out whether it took effect.
        // Any number but 0 means hidden.
        return call.End(parameter->IsHidden() == (hidden != 0) ? S_OK : E_FAIL);
    });
}
