#pragma once

#include "QarBaseDispatch.h"
#include "QarUnicodeString.h"

#include <concepts>
#include <utility>

// Owns one VARIANT with its text or its reference. Copies are deep.
class any
{
  public:
    any() { VariantInit(&value_); }
    any(short value) : value_{VT_I2, {.iVal = value}} {}
    any(int value) : value_{VT_I4, {.lVal = value}} {}
    any(double value) : value_{VT_R8, {.dblVal = value}} {}
    // Only a real bool: every pointer would turn into one.
    any(std::same_as<bool> auto value) : value_{VT_BOOL, {.boolVal = value ? VARIANT_TRUE : VARIANT_FALSE}} {}
    any(const QarUnicodeString& text) : value_{VT_BSTR, {.bstrVal = text.ConvertToBSTR()}} {}
    any(const char* text) : any(QarUnicodeString(text)) {}
    // Takes a reference of its own.
    any(QarBaseDispatch* object);
    template <std::derived_from<QarBaseDispatch> Object>
    any(const QarVar<Object>& object) : any(static_cast<QarBaseDispatch*>(static_cast<Object*>(object)))
    {
    }
    explicit any(const VARIANT& value) : value_(value)
    {
        if (OwnsMemory()) Copy();
    }
    any(const any& other) : any(other.value_) {}
    any(any&& other) noexcept : value_(other.Detach()) {}
    any& operator=(const any& other) { return *this = any(other); } // apart from the other one: see QarListItems
    any& operator=(any&& other) noexcept
    {
        std::swap(value_, other.value_);
        return *this;
    }
    ~any()
    {
        if (OwnsMemory()) VariantClear(&value_);
    }

    static any Null();
    // Takes over the text or reference.
    static any Own(const VARIANT& value)
    {
        any owner;
        owner.value_ = value;
        return owner;
    }

    const VARIANT& operator*() const { return value_; }
    const VARIANT* operator->() const { return &value_; }
    // To be filled by a call.
    VARIANT* Out()
    {
        if (OwnsMemory()) VariantClear(&value_);
        value_.vt = VT_EMPTY;
        return &value_;
    }
    // Puts more behind a text.
    void Append(std::u16string_view more) { QarAppendToBSTR(value_.bstrVal, more); }
    // The caller owns the result.
    VARIANT Detach()
    {
        const VARIANT value = value_;
        VariantInit(&value_);
        return value;
    }

  private:
    // Numbers have nothing to copy or to free, and scripts calculate with them in loops.
    bool OwnsMemory() const { return value_.vt >= VT_BSTR && value_.vt <= VT_ARRAY; }
    // Gives the value a text or reference of its own, in place of the one that it has taken from another value.
    void Copy();

    VARIANT value_;
};

void BuildAnyFromVariant(any& to, const VARIANT& from);
// Without looking at the old content.
void ConvertAnyToVariant(const any& from, VARIANT& to);
// The value itself, for an object its "Value".
HRESULT ReadVariant(const VARIANT& from, any& value);
