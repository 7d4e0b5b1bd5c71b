#pragma once

#include "QarKnowledgeInterfaces.h"
#include "QarZebFunctions.h"

// Describes something callable: name, arguments, result and the way a call is written.
class QarIZebSignature : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebSignature)

    enum Mode {
        FunctionMode = 1,  // name(arguments)
        MethodMode = 2,    // object.name(arguments)
        OperatorMode = 3,  // infix
        PrinterMode = 4,   // written by its printer
        AttributeMode = 5, // object.name
        SignatureMode = 6  // bare signature or event
    };

    virtual QarUnicodeString Name() const = 0;
    virtual void Rename(const QarUnicodeString& name) = 0;
    // Name (arguments): result, with the displayed type names. Reactions compare it with the event text that they
    // keep.
    virtual QarUnicodeString Show() const = 0;
    // No effect.
    virtual void SetFamily(const QarUnicodeString& family) = 0;
    // Empty.
    virtual QarUnicodeString Family() const = 0;
    // MethodMode at first.
    virtual Mode Notation() const = 0;
    virtual void SetNotation(Mode notation, QarZebPrinterFunction printer) = 0;
    // Number of declared arguments.
    virtual int PrototypeSize() const = 0;
    // The arguments, the signature's own list; may be null.
    virtual QarListValQarBaseUnknown_var* Prototype() const = 0;
    // Void at first.
    virtual QarIZebArg_var ReturnedArg() const = 0;
    virtual void AddArgument(const QarIZebArg_var& argument) = 0;
    // Takes a copy.
    virtual void SetPrototype(const QarListValQarBaseUnknown_var* arguments) = 0;
    // Mode must be out.
    virtual void SetReturnedArg(const QarIZebArg_var& argument) = 0;
    // The last argument may be repeated.
    virtual QarZeb::Boolean HasVariableArgNb() const = 0;
    virtual void SetVariableArgNb(const QarZeb::Boolean& variable) = 0;
    // True at first.
    virtual void SetUserVisibility(const QarZeb::Boolean& visible) = 0;
    virtual QarZeb::Boolean IsUserVisible() const = 0;
    // Of the constants QarZebSigInfo…
    virtual void SetInformation(unsigned int information) = 0;
    virtual unsigned int GetInformation() const = 0;
    virtual void SetAllowedEditionContext(unsigned short mask) = 0;
    virtual unsigned short GetAllowedEditionContext() const = 0;
    virtual void SetFunctionQuality(unsigned short quality) = 0;
    // First optional argument from 1, 0 for none.
    virtual void SetRankOfOptionalArguments(int rank) = 0;
    virtual int RankOfOptionalArguments() const = 0;
};
