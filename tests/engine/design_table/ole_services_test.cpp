/*
 * Checks helpers that convert texts and pass on COM objects, with TestMoniker binding to one
 * object so that found pointers and reference counts can be followed.
 */
#include "Ole.h"
#include "QarZebOleServices.h"

#include <cstdlib>
#include <gtest/gtest.h>

namespace
{
class Named : public virtual QarBaseDispatch
{
    QAR_CLASS(Named, QarBaseUnknown, QarBaseDispatch)
};

// Names one object, or nothing.
class TestMoniker : public IMoniker
{
    QAR_CLASS(TestMoniker, QarBaseUnknown)
  public:
    explicit TestMoniker(const QarBaseUnknown_var& object) : object_(object) {}

    HRESULT BindToObject(IBindCtx* context, IMoniker*, const IID& interface, void** object) override
    {
        // Insists on a context, so a lookup called with a null one succeeds just because it makes
        // its own; QueryInterface adds the reference that the caller gets.
        return context && object_ ? object_->QueryInterface(interface, object) : E_FAIL;
    }

  private:
    QarBaseUnknown_var object_;
};
} // namespace

TEST(OleServices, TextsPassTheCodePage)
{
    OLECHAR* wide = nullptr;
    char* narrow = nullptr;
    ASSERT_EQ(AnsiToUnicode("\xE2\x82\xAC!", &wide), S_OK);
    EXPECT_EQ(std::u16string_view(wide), u"\u20AC!");
    ASSERT_EQ(UnicodeToAnsi(wide, &narrow), S_OK);
    EXPECT_STREQ(narrow, "\xE2\x82\xAC!");
    // The two results come from different allocators, so each has to go back through its own
    // function.
    CoTaskMemFree(wide);
    std::free(narrow);
    EXPECT_EQ(AnsiToUnicode(nullptr, &wide), S_OK);
    EXPECT_EQ(wide, nullptr);
    EXPECT_EQ(UnicodeToAnsi(nullptr, &narrow), S_OK);
    EXPECT_EQ(narrow, nullptr);
}

// The sanitizer tells when a reference is kept or dropped.
TEST(OleServices, ObjectsAreFoundByTheirMonikerAndMovedIntoADriver)
{
    const auto object = QarMake<Named>();
    EXPECT_EQ(GetIDispatchFromMoniker(nullptr, nullptr), nullptr);
    EXPECT_EQ(GetIDispatchFromMoniker(new TestMoniker(NULL_var), new IBindCtx), nullptr);
    EXPECT_EQ(GetIDispatchFromMonikerString("Sheet1"), nullptr);
    for (IBindCtx* context : {static_cast<IBindCtx*>(nullptr), new IBindCtx}) {
        IDispatch* found = GetIDispatchFromMoniker(new TestMoniker(object), context);
        ASSERT_EQ(found, static_cast<IDispatch*>(object));
        // The variant gets a reference of its own, so the one from the lookup can be released
        // next.
        VARIANT value = any(found).Detach();
        found->Release();

        COleDispatchDriver driver;
        Variant2DispatchDriver(value, driver);
        EXPECT_EQ(value.vt, VT_EMPTY);
        // A null object leaves the driver with the one it had.
        value = {VT_DISPATCH, {.pdispVal = nullptr}};
        Variant2DispatchDriver(value, driver);
        EXPECT_EQ(driver.GetDispatch(), found);
        DispatchDriver2Variant(driver, value);
        EXPECT_EQ(value.pdispVal, found);
    }
}
