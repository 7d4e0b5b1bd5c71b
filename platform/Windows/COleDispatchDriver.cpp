/*
 * Creates or adopts an automation object and passes calls on to its Invoke, turning failure
 * statuses into exceptions.
 */
#include "COleDispatchDriver.h"

#include "QarAutomationServer.h"

#include <vector>

bool COleDispatchDriver::CreateDispatch(const CLSID& id)
{
    const QarAutomationServer* server = QarAutomationServer::Find(id);
    object_ = server ? server->MakeApplication() : QarBaseDispatch_var();
    return object_ != NULL_var;
}

void COleDispatchDriver::AttachDispatch(IDispatch* object, bool autoRelease)
{
    object_ = autoRelease ? QarTake(object) : QarBaseDispatch_var(object);
}

any COleDispatchDriver::InvokeHelper(DISPID id, int kind, std::initializer_list<any> arguments) const
{
    if (!object_) throw COleException(E_POINTER);
    // Plain copies that own nothing; the argument list keeps the values alive until the call is
    // over.
    std::vector<VARIANT> borrowed;
    borrowed.reserve(arguments.size());
    for (const any& argument : arguments) borrowed.push_back(*argument);

    any result;
    QarUnicodeString error;
    const HRESULT status =
        object_->Invoke(id, kind, borrowed.data(), static_cast<int>(borrowed.size()), result.Out(), error);
    // This status is a failure too, so it has to be asked for first, or the program's message
    // would be lost.
    if (status == DISP_E_EXCEPTION) throw COleDispatchException(error);
    if (FAILED(status)) throw COleException(status);
    return result;
}
