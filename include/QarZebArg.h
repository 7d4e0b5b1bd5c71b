#pragma once

#include "QarIZebArg.h"
#include "QarZebExprComponent.h"

// An argument of a signature: one typed slot, maybe unnamed, with a direction.
class QarZebArg : public QarZebExprComponent, public virtual QarIZebArg
{
    QAR_CLASS(QarZebArg, QarZebExprComponent, QarIZebArg)
  public:
    QarZebArg(const QarIZebType_var& type, const QarUnicodeString& name, Mode mode);

    QarUnicodeString Name() const override { return QarZebExprComponent::Name(); }
    void Rename(const QarUnicodeString& name) override { QarZebExprComponent::Rename(name); }
    QarIZebType_var Type() const override { return QarZebExprComponent::Type(); }
    // With the type's name at level 0, else with the name that users see.
    QarUnicodeString Show(int level) const;
    QarUnicodeString Show() const override { return Show(1); }
    QarUnicodeString InternalShow() const { return Show(0); }

    Mode GetMode() const override { return mode_; }
    void SetMode(Mode mode) override { mode_ = mode; }
    const char* ModeName() const;
    QarZeb::Boolean IsConst() const { return mode_ == In; }

    QarIZebArg_var Clone() const { return QarMake<QarZebArg>(Type(), Name(), mode_); }
    // Whether the other argument can take what this one gives.
    QarZeb::Boolean Match(const QarIZebArg_var& other) const;

  private:
    Mode mode_;
};
