/*
 * Tests the automation layer from the bottom up: conversion of variants, registration of a
 * program, calls through a driver and conversion of code pages. Echo plays the program. The driver
 * reaches it either by a class id, which exists while a QarAutomationServer lives, or by attaching
 * an object directly.
 */
#include "COleDispatchDriver.h"
#include "CodePage.h"
#include "DecimalComma.h"
#include "QarAutomationServer.h"
#include "ShownValue.h"

#include <cmath>
#include <gtest/gtest.h>

namespace
{
// A program whose only member gives its arguments as one text.
class Echo : public virtual QarBaseDispatch
{
    QAR_CLASS(Echo, QarBaseUnknown, QarBaseDispatch)
  public:
    static constexpr DISPID join = 7, fail = 8;

    HRESULT Invoke(DISPID id, int, const VARIANT* arguments, int count, VARIANT* result,
                   QarUnicodeString& error) override
    {
        if (id == fail) {
            error = "out of paper";
            return DISP_E_EXCEPTION;
        }
        if (id != join) return DISP_E_MEMBERNOTFOUND;
        QarUnicodeString all, text;
        // An argument that can't become text is left out without an error, as the null between
        // "two" and 3.5 in the test below.
        for (int i = 0; i < count; ++i)
            if (SUCCEEDED(ReadVariant(arguments[i], text))) all += text + ";";
        *result = any(all).Detach();
        return S_OK;
    }
};

any Object() { return QarMake<Echo>(); }

} // namespace

TEST(Automation, ValuesConvertBetweenAllKinds)
{
    const DecimalComma comma;
    // One half of a surrogate pair, which is no valid UTF-16 on its own.
    const QarUnicodeString half(std::u16string_view(u"\xD83D"));
    // The result is what Shown gives, or the kind of failure. Halves go to the even neighbour: 2.5
    // gives 2 and 3.5 gives 4. So 2147483647.5 would become 2147483648, one more than VT_I4 holds,
    // while -2147483648.4 still fits.
    const struct {
        any from;
        VARTYPE type;
        const char* result;
        unsigned short flags = 0;
    } cases[] = {
        {0.1, VT_BSTR, "text 0.1"},
        {0.1 + 0.2, VT_BSTR, "text 0.30000000000000004"},
        {100000.0, VT_BSTR, "text 100000"},
        {-2.5e300, VT_BSTR, "text -2.5e+300"},
        {-7, VT_BSTR, "text -7"},
        {true, VT_BSTR, "text -1"},
        {true, VT_BSTR, "text True", VARIANT_ALPHABOOL},
        {false, VT_BSTR, "text False", VARIANT_ALPHABOOL},
        {any(), VT_BSTR, "text "},
        {true, VT_I4, "int -1"},
        {" 2.5 ", VT_R8, "real 2.500000"},
        {"+1e3", VT_I2, "short 1000"},
        {2.5, VT_I4, "int 2"},
        {3.5, VT_I4, "int 4"},
        {-2147483648.4, VT_I4, "int -2147483648"},
        {any(), VT_R8, "real 0.000000"},
        {" TRUE", VT_BOOL, "true"},
        {"0.5", VT_BOOL, "true"},
        {0, VT_BOOL, "false"},
        {any(), VT_BOOL, "false"},
        {any::Null(), VT_NULL, "null"},
        {Object(), VT_DISPATCH, "object"},
        {"2,5", VT_R8, "mismatch"},
        {"2.5mm", VT_R8, "mismatch"},
        {"", VT_R8, "mismatch"},
        {"nan", VT_R8, "mismatch"},
        {"+-1", VT_R8, "mismatch"},
        {"yes", VT_BOOL, "mismatch"},
        {half, VT_R8, "mismatch"},
        {any::Null(), VT_BSTR, "mismatch"},
        {Object(), VT_I4, "mismatch"},
        {1, VT_DISPATCH, "mismatch"},
        {32768, VT_I2, "overflow"},
        {2147483647.5, VT_I4, "overflow"},
        {std::nan(""), VT_I4, "overflow"},
        {"1e999", VT_R8, "overflow"},
    };
    for (const auto& row : cases) {
        any value = row.from;
        VARIANT content = value.Detach();
        // Source and target are the same variant, so this covers conversion in place, where a
        // failure could spoil the source.
        const HRESULT status = VariantChangeType(&content, &content, row.flags, row.type);
        any result(content);
        VariantClear(&content);
        if (status == S_OK) {
            EXPECT_EQ(Shown(result), row.result) << Shown(row.from);
        } else {
            // Each failure other than DISP_E_OVERFLOW counts as a mismatch here.
            EXPECT_STREQ(status == DISP_E_OVERFLOW ? "overflow" : "mismatch", row.result) << Shown(row.from);
            EXPECT_EQ(result->vt, row.from->vt) << "a failure leaves it as it was";
        }
    }
}

TEST(Automation, AProgramIsThereAsLongAsItIsRegistered)
{
    CLSID id;
    HKEY key;
    constexpr const OLECHAR* path = u"Excel.Application\\CurVer";
    EXPECT_TRUE(FAILED(CLSIDFromProgID(u"Excel.Application", id)));
    EXPECT_NE(RegOpenKeyExW(HKEY_CLASSES_ROOT, path, 0, 0, key), 0);
    COleDispatchDriver driver;
    {
        // The registration lasts to the end of this block. The same lookups fail before it, and
        // CreateDispatch fails after it.
        const QarAutomationServer server("Excel.Application", 16, &QarMake<Echo>);
        ASSERT_EQ(CLSIDFromProgID(u"Excel.Application", id), S_OK);
        ASSERT_EQ(RegOpenKeyExW(HKEY_CLASSES_ROOT, path, 0, 0, key), 0);
        OLECHAR version[260];
        // Goes in as the size of the buffer in bytes, not in characters, and comes back as the
        // size of the text.
        int bytes = sizeof version;
        ASSERT_EQ(RegQueryValueW(key, nullptr, version, bytes), 0);
        EXPECT_EQ(std::u16string_view(version), u"Excel.Application.16");
        // Had the query left `bytes` at the size of the buffer, one byte less would still be
        // plenty and the next call would succeed.
        int tooFew = bytes - 1;
        EXPECT_NE(RegQueryValueW(key, nullptr, version, tooFew), 0);
        EXPECT_TRUE(driver.CreateDispatch(id));
    }
    // The server is gone, but the object it made lives on in the driver.
    EXPECT_EQ(Shown(driver.InvokeHelper(Echo::join, DISPATCH_METHOD, {1, "two", any::Null(), 3.5})), "text 1;two;3.5;");
    EXPECT_FALSE(driver.CreateDispatch(id));
}

TEST(Automation, FailedCallsTellWhoFailed)
{
    COleDispatchDriver driver;
    EXPECT_THROW(driver.GetProperty(Echo::join), COleException) << "nothing to call";
    driver.AttachDispatch(QarGive(QarBaseDispatch_var(QarMake<Echo>())));
    EXPECT_THROW(driver.GetProperty(99), COleException);
    // The message is to be compared, which EXPECT_THROW can't do. FAIL reports a call that doesn't
    // throw.
    try {
        driver.SetProperty(Echo::fail, 1);
        FAIL();
    } catch (const COleDispatchException& error) {
        EXPECT_EQ(error.GetErrorMessage(), "out of paper");
    }
}

TEST(Automation, CodePageConversionsNeverWriteBeyondTheBuffer)
{
    const char* narrow = "\xE2\x82\xAC!"; // the euro sign
    // Length -1 means up to the closing zero, which is counted: the euro sign, "!" and zero make 3
    // units. No buffer and size 0 ask for the size alone.
    const int needed = MultiByteToWideChar(0, 0, narrow, -1, nullptr, 0);
    ASSERT_EQ(needed, 3);
    std::vector<OLECHAR> wide(needed);
    EXPECT_EQ(MultiByteToWideChar(0, 0, narrow, -1, wide.data(), needed - 1), 0);
    // Must be read before another call can set the error anew.
    EXPECT_EQ(HRESULT_FROM_WIN32(GetLastError()), static_cast<HRESULT>(0x8007007A));
    ASSERT_EQ(MultiByteToWideChar(0, 0, narrow, -1, wide.data(), needed), needed);

    // The euro sign takes 3 bytes in UTF-8, so with "!" and zero it is 5, and a size of 4 must
    // fail.
    std::vector<char> back(5);
    EXPECT_EQ(WideCharToMultiByte(0, 0, wide.data(), -1, back.data(), 4, nullptr, nullptr), 0);
    ASSERT_EQ(WideCharToMultiByte(0, 0, wide.data(), -1, back.data(), 5, nullptr, nullptr), 5);
    EXPECT_STREQ(back.data(), narrow);
    EXPECT_EQ(WideCharToMultiByte(0, 0, nullptr, -1, back.data(), 5, nullptr, nullptr), 0);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_PARAMETER);
}
