/*
 * Builds the messages of failed automation calls, cut by SubString(0, 255), and shows them through
 * the user handler.
 */
#include "CException.h"

#include "QarMsgCatalog.h"
#include "QarUserHandler.h"

CException::CException(const QarUnicodeString& message) : message_(message.SubString(0, 255)) {}

void CException::ReportError(int, unsigned) const { QarUserHandler::Get().Show({"Error", {}, message_}); }

// As an unsigned number, DISP_E_MEMBERNOTFOUND reads 80020003.
COleException::COleException(HRESULT status)
    : CException(QarGetNlsString("COleException", "CallFailed",
                                 {QarUnicodeString::BuildFromNum(static_cast<std::uint32_t>(status), "%x")}))
{
}
