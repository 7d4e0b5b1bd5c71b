#pragma once

#include "QarIValue.h"
#include "QarZebRights.h"

// What the user may do with a list: as with other knowledge objects, and 40 more when the type of its items is locked.
struct QarDuvListRights : QarZebRights {
    QarZeb::Boolean isTypeLocked = QarZeb::False;

    static QarDuvListRights FromNumber(int number)
    {
        const bool isTypeLocked = number >= typeLockedPart;
        return {QarZebRights::FromNumber(isTypeLocked ? number - typeLockedPart : number), isTypeLocked};
    }
    int Number() const { return typeLockedPart * isTypeLocked + QarZebRights::Number(); }

  private:
    static constexpr int typeLockedPart = 40;
};

// Name, comment and rights of a stored list, and what it is as a value. Extends the feature of the list.
class QarDuvListNaming : public virtual QarIZebNaming, public virtual QarIValue
{
    QAR_CLASS(QarDuvListNaming, QarBaseUnknown, QarIZebNaming, QarIValue)
  public:
    QarUnicodeString Name() const override;
    void Rename(const QarUnicodeString& name) override;
    QarUnicodeString Show() const override { return Name(); }
    QarIZebType_var Type() const override;
    QarUnicodeString Comment() const override;
    void SetComment(const QarUnicodeString& comment) override;
    UserAccessMode UserAccess() const override { return GetUAV().mode; }
    void SetUserAccess(UserAccessMode mode) override;

    // Stored under "Rrights" once they differ from those of a new list.
    QarDuvListRights GetUAV() const;
    void SetUAV(const QarDuvListRights& rights);
    void SendChangeVisuNotification();

    // Only a list can be read. The readings without status raise the invalid-type error.
    QarZeb::Boolean IsSet() const override;
    void Unset() override;
    QarZeb::Boolean IsReadOnly() const override { return UserAccess() == AccessRead; }
    void SetReadOnly(QarZeb::Boolean flag) override;
    QarZeb::Boolean IsConst() const override;
    void SetConst(QarZeb::Boolean flag) override;
    HRESULT AsInteger(int&) const override { return E_FAIL; }
    int AsInteger() const override;
    HRESULT AsReal(double&) const override { return E_FAIL; }
    double AsReal() const override;
    HRESULT AsString(QarUnicodeString& value) const override;
    QarUnicodeString AsString() const override;
    HRESULT AsBoolean(QarZeb::Boolean&) const override { return E_FAIL; }
    QarZeb::Boolean AsBoolean() const override;
    HRESULT AsObject(QarBaseUnknown_var& value) const override;
    QarBaseUnknown_var AsObject() const override;
    QarZeb::Boolean Compare(const QarIValue_var&) const override;
};
