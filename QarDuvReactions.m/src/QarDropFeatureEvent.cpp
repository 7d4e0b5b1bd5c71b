/*
 * Holds what was dropped, on what and where, and presents it to scripts through automation. The
 * data is fixed at construction; the script methods look it up and report failure by HRESULT.
 * GetRoot hands out the event itself, which is how it becomes the argument of a behaviour's
 * script.
 */
#include "QarDropFeatureEvent.h"

#include "QarAutomationTable.h"
#include "QarIBaseAccess.h"
#include "QarStatusOf.h"

// HasCoordinates is overloaded, so the cast picks the variant with an output argument that a
// script can call.
QAR_AUTOMATION(QarDropFeatureEvent)
    .Function("GetDroppedFeature", &QarDropFeatureEvent::GetDroppedFeature)
    .Function("GetTargetOfType", &QarDropFeatureEvent::GetTargetOfType)
    .Function("HasCoordinates",
              static_cast<HRESULT (QarDropFeatureEvent::*)(bool&)>(&QarDropFeatureEvent::HasCoordinates))
    .Function("GetX", &QarDropFeatureEvent::GetX)
    .Function("GetY", &QarDropFeatureEvent::GetY)
    .Function("GetZ", &QarDropFeatureEvent::GetZ);

// The point is copied, so the caller's point may go while a script still keeps the event.
QarDropFeatureEvent::QarDropFeatureEvent(const QarISpecObject_var& dropped, const QarListValQarISpecObject_var& targets,
                                         const QarMathPoint* point)
    : dropped_(dropped), targets_(targets), point_(point ? std::optional(*point) : std::nullopt)
{
}

// Gives a script the object that it sees for the feature, with a reference of its own. Null when there is none.
static HRESULT Show(const QarISpecObject_var& feature, QarosBase*& shown)
{
    return QarStatusOf([&] {
        shown = QarGive(QarosBase_var(QarAutomationObjectOf(feature)));
        return shown ? S_OK : E_FAIL;
    });
}

HRESULT QarDropFeatureEvent::GetDroppedFeature(QarosBase*& feature) { return Show(dropped_, feature); }

HRESULT QarDropFeatureEvent::GetTargetOfType(BSTR interfaceName, QarosBase*& target)
{
    return QarStatusOf(target, [&] {
        QarUnicodeString name;
        if (FAILED(name.BuildFromBSTR(interfaceName))) return E_FAIL;
        const IID id(name.CastToCharPtr());
        // Targets are tried in list order. The first match decides: if it has no automation object
        // the result is E_FAIL, and later targets aren't tried.
        for (const QarISpecObject_var& feature : targets_)
            if (feature->FindInterface(id)) return Show(feature, target);
        return E_FAIL;
    });
}

HRESULT QarDropFeatureEvent::HasCoordinates(bool& has)
{
    has = HasCoordinates();
    return S_OK;
}

HRESULT QarDropFeatureEvent::Get(double (QarMathPoint::*coordinate)() const, double& value) const
{
    // Without a point the value is left as it was, so a caller has to look at the result first.
    if (!point_) return E_FAIL;
    value = ((*point_).*coordinate)();
    return S_OK;
}

HRESULT QarDropFeatureEvent::get_Application(QarBaseDispatch*& application)
{
    application = nullptr;
    return E_FAIL;
}

HRESULT QarDropFeatureEvent::get_Parent(QarBaseDispatch*& parent)
{
    // Having no parent counts as a success with null, whereas get_Application fails.
    parent = nullptr;
    return S_OK;
}

HRESULT QarDropFeatureEvent::get_Name(BSTR& name)
{
    return QarStatusOf(name, [&] {
        name = QarUnicodeString("Event").ConvertToBSTR();
        return S_OK;
    });
}

HRESULT QarDropFeatureEvent::GetItem(BSTR, QarBaseDispatch*& item)
{
    item = nullptr;
    return E_NOTIMPL;
}

// The receiver gets a reference of its own and has to release it, as EventHappened does by taking
// it over.
QarBaseDispatch* QarDropFeatureEvent::GetRoot() { return QarGive(QarBaseDispatch_var(this)); }
