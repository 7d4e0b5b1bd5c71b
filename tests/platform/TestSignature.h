/*
 * Two plain holders of data that implement the interfaces of a signature and of its arguments. The
 * signature gives back the name, notation, arguments, result and the two flags that were set.
 * Setters for family, information, edition context, quality and rank do nothing, and the getters
 * among these give an empty text or 0. An argument knows nothing but its type.
 */
#pragma once

#include "QarIZebArg.h"
#include "QarIZebSignature.h"
#include "QarIZebType.h"

// A signature and its arguments in place of the engine's.
class TestArgument : public virtual QarIZebArg
{
    QAR_CLASS(TestArgument, QarBaseUnknown, QarIZebArg)
  public:
    explicit TestArgument(const QarIZebType_var& type) : type_(type) {}

    QarUnicodeString Name() const override { return {}; }
    void Rename(const QarUnicodeString&) override {}
    QarUnicodeString Show() const override { return {}; }
    QarIZebType_var Type() const override { return type_; }
    // SetMode changes nothing, so an argument is an input whatever was set before.
    Mode GetMode() const override { return In; }
    void SetMode(Mode) override {}

  private:
    QarIZebType_var type_;
};

class TestSignature : public virtual QarIZebSignature
{
    QAR_CLASS(TestSignature, QarBaseUnknown, QarIZebSignature)
  public:
    explicit TestSignature(const QarUnicodeString& name, Mode notation = FunctionMode)
        : name_(name), notation_(notation)
    {
    }

    QarUnicodeString Name() const override { return name_; }
    void Rename(const QarUnicodeString& name) override { name_ = name; }
    QarUnicodeString Show() const override { return name_; }
    void SetFamily(const QarUnicodeString&) override {}
    QarUnicodeString Family() const override { return {}; }
    Mode Notation() const override { return notation_; }
    // The printer function is dropped; Show gives the bare name in each notation.
    void SetNotation(Mode notation, QarZebPrinterFunction) override { notation_ = notation; }
    int PrototypeSize() const override { return arguments_.Size(); }
    QarListValQarBaseUnknown_var* Prototype() const override
    {
        // This is the signature's own list and no copy: a change through the pointer changes
        // PrototypeSize, too, and the pointer must not outlive the signature. The cast is needed
        // because the method is const and the interface wants a pointer that isn't.
        return const_cast<QarListValQarBaseUnknown_var*>(&arguments_);
    }
    QarIZebArg_var ReturnedArg() const override { return result_; }
    void AddArgument(const QarIZebArg_var& argument) override { arguments_.Append(argument); }
    // The pointer is followed unchecked, so it must not be null.
    void SetPrototype(const QarListValQarBaseUnknown_var* arguments) override { arguments_ = *arguments; }
    void SetReturnedArg(const QarIZebArg_var& argument) override { result_ = argument; }
    QarZeb::Boolean HasVariableArgNb() const override { return variable_; }
    void SetVariableArgNb(const QarZeb::Boolean& variable) override { variable_ = variable; }
    void SetUserVisibility(const QarZeb::Boolean& visible) override { visible_ = visible; }
    QarZeb::Boolean IsUserVisible() const override { return visible_; }
    void SetInformation(unsigned int) override {}
    unsigned int GetInformation() const override { return 0; }
    void SetAllowedEditionContext(unsigned short) override {}
    unsigned short GetAllowedEditionContext() const override { return 0; }
    void SetFunctionQuality(unsigned short) override {}
    void SetRankOfOptionalArguments(int) override {}
    int RankOfOptionalArguments() const override { return 0; }

  private:
    QarUnicodeString name_;
    Mode notation_;
    QarListValQarBaseUnknown_var arguments_;
    QarIZebArg_var result_;
    // A new signature has a fixed number of arguments and is visible.
    QarZeb::Boolean variable_ = QarZeb::False, visible_ = QarZeb::True;
};
