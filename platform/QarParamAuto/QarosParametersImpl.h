#pragma once

#include "QarIParmPublisher.h"
#include "QarosParameters.h"

// The parameters below a publisher.
class QarosParametersImpl : public virtual QarosParameters
{
    QAR_CLASS(QarosParametersImpl, QarBaseUnknown, QarosParameters)
  public:
    // `recursive`: also those of the publishers below it.
    QarosParametersImpl(const QarIParmPublisher_var& root, unsigned char recursive);

    HRESULT get_Application(QarBaseDispatch*& application) override;
    HRESULT get_Parent(QarBaseDispatch*& parent) override;
    HRESULT GetItem(BSTR name, QarBaseDispatch*& item) override;
    HRESULT get_Name(BSTR& name) override;
    HRESULT get_Count(int& count) override;
    HRESULT get__NewEnum(IUnknown*& items) override;

    HRESULT Item(const VARIANT& index, QarosParameter*& parameter) override;
    HRESULT CreateInteger(BSTR name, int value, QarosParameter*& made) override;
    HRESULT CreateString(BSTR name, BSTR value, QarosParameter*& made) override;
    HRESULT CreateBoolean(BSTR name, short value, QarosParameter*& made) override;
    HRESULT CreateReal(BSTR name, double value, QarosParameter*& made) override;
    HRESULT CreateDimension(BSTR name, BSTR magnitude, double value, QarosParameter*& made) override;
    HRESULT CreateList(BSTR name, QarosParameter*& made) override;

  private:
    QarIParmPublisher_var root_;
    bool isRecursive_;
};
