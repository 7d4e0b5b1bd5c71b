#pragma once

#include "CException.h"
#include "any.h"

#include <initializer_list>

// Holds one object of another program and calls its members by their numbers.
class COleDispatchDriver
{
  public:
    COleDispatchDriver() = default;
    COleDispatchDriver(const COleDispatchDriver&) = delete;
    COleDispatchDriver& operator=(const COleDispatchDriver&) = delete;

    // A new application object. False when none can be made.
    bool CreateDispatch(const CLSID& id);
    // Takes over the caller's reference, or leaves it to him.
    void AttachDispatch(IDispatch* object, bool autoRelease = true);
    void ReleaseDispatch() { object_ = {}; }
    // Without a reference for the caller.
    IDispatch* GetDispatch() const { return object_; }

    // These throw a COleDispatchException for an error that the program reports, else a COleException.
    any InvokeHelper(DISPID id, int kind, std::initializer_list<any> arguments = {}) const;
    any GetProperty(DISPID id) const { return InvokeHelper(id, DISPATCH_PROPERTYGET); }
    void SetProperty(DISPID id, const any& value) const { InvokeHelper(id, DISPATCH_PROPERTYPUT, {value}); }

  private:
    QarBaseDispatch_var object_;
};
