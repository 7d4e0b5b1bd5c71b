/*
 * Declares the collection through which scripts reach the parameters below one publisher. root_ is
 * where name lookups start and where new parameters are placed or placed from, while parameters_
 * supplies the list for counts and positions.
 */
#pragma once

#include "QarBaseCollection.h"
#include "QarIParmPublisher.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"
#include "QarKnownParameters.h"
#include "QarosParameters.h"

// The parameters below a publisher.
class QarosParametersImpl : public QarBaseCollection, public virtual QarosParameters
{
    QAR_CLASS(QarosParametersImpl, QarBaseCollection, QarosParameters)
  public:
    // `recursive`: also those of the publishers below it.
    QarosParametersImpl(const QarIParmPublisher_var& root, unsigned char recursive);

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
    // Null when nothing has that name, or when what has it is invisible to the user.
    QarIZebParm_var FindNamed(const QarUnicodeString& name) const;
    // `method` and `arguments`: the call, without the name.
    template <class Maker, class... Arguments>
    HRESULT Create(QarosParameter*& made, Maker make, const char* method, BSTR name, const Arguments&... arguments);
    // Expects a finished parameter: Create has named it and set its access by then.
    void Place(const QarIZebParm_var& parameter);

    QarIParmPublisher_var root_;
    bool isRecursive_;
    // Must stay declared after isRecursive_: its initializer reads that member, and members are
    // initialized in the order of declaration.
    QarKnownParameters parameters_;
};
