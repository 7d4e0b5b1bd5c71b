/*
 * Finds and creates the parameters below a publisher on behalf of scripts. A name is looked up
 * from the publisher itself, while positions, the count and the enumeration come from the list
 * that parameters_ reads. The Create methods for the single kinds differ mainly in the factory
 * call, which they pass as a lambda to the common Create. That one checks the name, makes the
 * parameter, names it if needed, opens it to the user and places it.
 */
#include "QarosParametersImpl.h"

#include "GetParamByVariantIndex.h"
#include "QarCheckNameIsFree.h"
#include "QarEnumDisp.h"
#include "QarFailFor.h"
#include "QarIBaseAccess.h"
#include "QarISpecObject.h"
#include "QarIZebMagnitude.h"
#include "QarJournalCall.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarStatusOf.h"
#include "QarZebChildParameter.h"
#include "QarZebParameterPath.h"
#include "QarZebParmServices.h"
#include "QarZebValueServices.h"

static QarUnicodeString TextOf(BSTR text) { return QarUnicodeString(QarUnitsOf(text)); }

QarosParametersImpl::QarosParametersImpl(const QarIParmPublisher_var& root, unsigned char recursive)
    : root_(root), isRecursive_(recursive != 0), parameters_(root, isRecursive_)
{
}

HRESULT QarosParametersImpl::get_Parent(QarBaseDispatch*& parent)
{
    return QarStatusOf(parent, [&] {
        parent = QarGive(QarAutomationObjectOf(root_));
        return parent ? S_OK : E_FAIL;
    });
}

HRESULT QarosParametersImpl::get_Name(BSTR& name)
{
    return QarStatusOf(name, [&] {
        name = QarUnicodeString("Parameters").ConvertToBSTR();
        return S_OK;
    });
}

// Finding

HRESULT QarosParametersImpl::get_Count(int& count)
{
    return QarStatusOf([&] {
        // Counts the same list that Item indexes and get__NewEnum walks, so the three agree on
        // what belongs to the collection.
        count = parameters_.Read().Size();
        return S_OK;
    });
}

HRESULT QarosParametersImpl::get__NewEnum(IUnknown*& items)
{
    return QarStatusOf(items, [&] {
        const QarListValQarBaseUnknown_var& parameters = parameters_.Read();
        // The enumerator takes a plain array of IUnknown pointers, so the list is unrolled into
        // one that lives until this lambda returns.
        std::vector<IUnknown*> members(parameters.begin(), parameters.end());
        items = new QarEnumDisp(members.data(), IID_QarosParameter, parameters.Size(), 0);
        return S_OK;
    });
}

QarIZebParm_var QarosParametersImpl::FindNamed(const QarUnicodeString& name) const
{
    // A recursive collection reads the name as a path from root_; otherwise just a direct child of
    // root_ can match. If neither gives a parameter, a message of that name is tried.
    QarIZebParm_var found =
        isRecursive_ ? QarZebFindByPath(root_, name) : QarIZebParm_var(QarZebFindChild(root_, name, IID_QarIZebParm));
    if (!found) found = QarZebMakeMessage(root_, name);
    // An invisible parameter counts as not found, and Item then goes on to its list with the same
    // index.
    return found && found->UserAccess() != QarIZebParm::ParmInvisible ? found : NULL_var;
}

HRESULT QarosParametersImpl::Item(const VARIANT& index, QarosParameter*& parameter)
{
    return QarStatusOf(parameter, [&] {
        if (index.vt == VT_BSTR) parameter = QarGive(QarosParameter_var(FindNamed(TextOf(index.bstrVal))));
        // Relies on parameter being null before the name lookup. With a numeric index such as 2
        // the line above does nothing, so a leftover pointer would be returned here as if it had
        // been found.
        if (parameter) return S_OK;
        const QarListValQarBaseUnknown_var& parameters = parameters_.Read();
        int position = 0;
        const HRESULT status = GetParamByVariantIndex(index, parameters, position);
        if (SUCCEEDED(status)) parameter = QarGive(QarosParameter_var(parameters[position]));
        return status;
    });
}

HRESULT QarosParametersImpl::GetItem(BSTR name, QarBaseDispatch*& item)
{
    QarosParameter* found = nullptr;
    // A reference to a QarBaseDispatch pointer can't bind to a QarosParameter pointer, so Item
    // fills a local that is converted afterwards. The VARIANT only borrows the name; it is never
    // cleared, and the string stays with the caller.
    const HRESULT status = Item({VT_BSTR, {.bstrVal = name}}, found);
    item = found;
    return status;
}

// Creating

static void NameByNumber(const QarIZebParm_var& parameter, const QarISpecObject_var& father)
{
    const QarISpecObject_var feature = parameter;
    // The father has to be set before the display name is read, and that name is then stored as
    // the parameter's own.
    feature->SetAutoNameFather(father);
    parameter->Rename(feature->GetDisplayName()); // lists keep their own
}

void QarosParametersImpl::Place(const QarIZebParm_var& parameter)
{
    // Where the publisher doesn't let the user append, the parameter goes to the current parameter
    // set instead of directly below root_.
    if (!root_->AllowUserAppend()) return QarZebParmServices::AddToCurrentParameterSet(parameter, root_);
    root_->Append(parameter);
}

// The order of the steps matters. The name is checked before the factory is asked, so a refused
// name leaves no parameter behind. Name and access are settled before Place, so the parameter is
// complete when it is appended. The result is handed out last.
template <class Maker, class... Arguments>
HRESULT QarosParametersImpl::Create(QarosParameter*& made, Maker make, const char* method, BSTR name,
                                    const Arguments&... arguments)
{
    return QarStatusOf(made, [&] {
        // End is reached on success only; when a step below returns early, the call object is
        // destroyed without it.
        QarJournalCall call(QarosParameters::ClassName(), this, method, name, arguments...);
        if (const HRESULT status = QarCheckNameIsFree(root_, TextOf(name), NULL_var); FAILED(status)) return status;
        const QarIZebParmFactory_var factory = root_->GetContainer();
        const QarIZebParm_var parameter = factory ? make(*factory, TextOf(name)) : NULL_var;
        if (!parameter) return E_FAIL;
        // SysStringLen answers 0 for a null BSTR as well as for an empty one, so both lead to the
        // automatic name.
        if (!SysStringLen(name)) NameByNumber(parameter, root_);
        parameter->SetUserAccess(QarIZebParm::ParmUser);
        Place(parameter);
        made = QarGive(QarosParameter_var(parameter));
        return call.End(S_OK, parameter);
    });
}

HRESULT QarosParametersImpl::CreateInteger(BSTR name, int value, QarosParameter*& made)
{
    const auto make = [&](auto& factory, const auto& text) { return factory.CreateInteger(text, value); };
    return Create(made, make, "CreateInteger", name, value);
}

HRESULT QarosParametersImpl::CreateString(BSTR name, BSTR value, QarosParameter*& made)
{
    const auto make = [&](auto& factory, const auto& text) { return factory.CreateString(text, TextOf(value)); };
    return Create(made, make, "CreateString", name, value);
}

HRESULT QarosParametersImpl::CreateBoolean(BSTR name, short value, QarosParameter*& made)
{
    // VARIANT_FALSE is 0, and every other value counts as true: a script's -1 and a plain 1 both
    // give true. The journal gets this flag too, not the raw short.
    const bool flag = value != VARIANT_FALSE;
    const auto make = [&](auto& factory, const auto& text) {
        return factory.CreateBoolean(text, QarZeb::Boolean(flag));
    };
    return Create(made, make, "CreateBoolean", name, flag);
}

HRESULT QarosParametersImpl::CreateReal(BSTR name, double value, QarosParameter*& made)
{
    const auto make = [&](auto& factory, const auto& text) { return factory.CreateReal(text, value); };
    return Create(made, make, "CreateReal", name, value);
}

HRESULT QarosParametersImpl::CreateDimension(BSTR name, BSTR magnitude, double value, QarosParameter*& made)
{
    return QarStatusOf(made, [&] {
        // The magnitude is resolved before Create runs, so an unknown one fails with its own
        // message before the name is checked or the call is journaled.
        const QarIZebMagnitude_var type = QarParmDictionary::FindMagnitude(TextOf(magnitude));
        if (!type) return QarFailFor(E_FAIL, QarGetNlsString("QarParamKernel", "NoSuchMagnitude", {TextOf(magnitude)}));
        // Here the factory takes the magnitude ahead of the name.
        const auto make = [&](auto& factory, const auto& text) { return factory.CreateDimension(type, text, value); };
        return Create(made, make, "CreateDimension", name, magnitude, value);
    });
}

HRESULT QarosParametersImpl::CreateList(BSTR name, QarosParameter*& made)
{
    const auto make = [](auto& factory, const auto& text) { return factory.CreateList(text); };
    return Create(made, make, "CreateList", name);
}
