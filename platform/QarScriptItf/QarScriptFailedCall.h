#pragma once

#include "QarError.h"
#include "any.h"

#include <span>

// A member of an object that a script called, and that failed.
struct QarScriptFailedCall {
    QarBaseDispatch& object;
    const QarUnicodeString& name;
    int kind;
    std::span<const any> arguments; // with the new value of a property
    HRESULT status;
    QarVar<QarError> reason = {}; // that the member left as last error

    // Throws a QarScriptError that names the reason and the way out.
    [[noreturn]] void Tell() const;

  private:
    bool IsPut() const { return kind == DISPATCH_PROPERTYPUT; }

    [[noreturn]] void TellMissingMember() const;
    [[noreturn]] void TellCount() const;
    // These return when that isn't the reason.
    void TellMissingItem() const;
    void TellReportedError() const;
};
