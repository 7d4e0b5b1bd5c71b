/*
 * Gives script tests a collection object with parts, a lid and a size to work on. The table binds
 * script names to the methods of the interface, and TestBox carries them out on its own members.
 * Failures come back as HRESULT codes, except in Break, which throws.
 */
#include "QarosBox.h"

#include "QarAutomationTable.h"
#include "QarEnumDisp.h"
#include "QarError.h"
#include "Result.h"

QAR_AUTOMATION(QarosBox)
    .Function("Item", &QarosBox::Item)
    .Get("Parts", &QarosBox::get_Parts)
    .Get("Lid", &QarosBox::get_Lid)
    .Put("Lid", &QarosBox::put_Lid)
    .Get("Size", &QarosBox::get_Size)
    .Put("Size", &QarosBox::put_Size)
    .Put("Note", &QarosBox::put_Note)
    .Sub("Clear", &QarosBox::Clear)
    .Sub("Break", &QarosBox::Break);

namespace
{
class TestBox : public virtual QarosBox
{
    QAR_CLASS(TestBox, QarBaseUnknown, QarosBox)
  public:
    TestBox()
    {
        for (const int value : {10, 20, 30}) parts_.emplace_back(QarMake<Result>())->value = value;
    }

    HRESULT get_Application(QarBaseDispatch*&) override { return E_FAIL; }
    HRESULT get_Parent(QarBaseDispatch*&) override { return E_FAIL; }
    HRESULT GetItem(BSTR, QarBaseDispatch*&) override { return E_NOTIMPL; }
    HRESULT get_Name(BSTR&) override { return E_FAIL; }
    HRESULT get_Count(int& count) override
    {
        count = static_cast<int>(parts_.size());
        return S_OK;
    }
    HRESULT get__NewEnum(IUnknown*& items) override
    {
        // QarEnumDisp is given an array of plain pointers, while parts_ holds handles, hence this
        // second vector.
        const std::vector<IUnknown*> parts(parts_.begin(), parts_.end());
        items = new QarEnumDisp(const_cast<IUnknown**>(parts.data()), IID_QarBaseDispatch,
                                static_cast<int>(parts.size()), 0);
        return S_OK;
    }

    HRESULT Item(int position, QarBaseDispatch*& part) override
    {
        // Positions count from 1: 1 gives the part 10 and 3 the part 30, while 0 and 4 are
        // refused.
        if (position < 1 || position > static_cast<int>(parts_.size())) return E_INVALIDARG;
        part = QarGive(parts_[position - 1]);
        return S_OK;
    }
    HRESULT get_Parts(QarBaseDispatch*& parts) override
    {
        parts = QarGive(QarBaseDispatch_var(this));
        return S_OK;
    }
    HRESULT get_Lid(QarBaseDispatch*& lid) override
    {
        lid = QarGive(lid_);
        return S_OK;
    }
    HRESULT put_Lid(QarBaseDispatch* lid) override
    {
        // A box that is its own lid would hold a handle to itself.
        if (QarBaseDispatch_var(this) == lid) return E_INVALIDARG;
        lid_ = lid;
        return S_OK;
    }
    HRESULT get_Size(short direction, double& size) override
    {
        // put_Size takes the direction off: size 10 for direction 2 is stored as 8, which reads as
        // 10 for direction 2 and as 11 for direction 3.
        size = size_ + direction;
        return S_OK;
    }
    HRESULT put_Size(short direction, double size) override
    {
        size_ = size - direction;
        return S_OK;
    }
    HRESULT put_Note(BSTR) override { return S_OK; }
    HRESULT Clear() override
    {
        // Lid and size stay; afterwards Item refuses each position.
        parts_.clear();
        return S_OK;
    }
    HRESULT Break(BSTR reason) override
    {
        auto* error = new QarError;
        error->Setup(QarUnicodeString(QarUnitsOf(reason)), 0);
        QarError::Throw(error);
    }

  private:
    std::vector<QarVar<Result>> parts_;
    QarBaseDispatch_var lid_;
    double size_ = 0;
};
} // namespace

QarBaseDispatch_var MakeTestBox() { return QarMake<TestBox>(); }
