#pragma once

#include "QarIZebArg.h"
#include "QarKnowledgeInterfaces.h"

class QarZebTerm;

// A node of an expression tree. Layers hold the values of one activation each, counted from 0. Operations that a kind
// of node doesn't know raise the invalid-type error.
class QarIZebTerm : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebTerm)

    // Source text without publisher.
    virtual QarUnicodeString Show() const = 0;
    // Kind of node, never null; the value's type is that of Result.
    virtual QarIZebType_var Type() const = 0;
    virtual QarIZebArg_var ReturnedArg() const = 0;
    // Parameter that holds the value.
    virtual QarIZebParm_var Result() const = 0;
    // Variable that receives the value.
    virtual QarIZebFvar_var OutVar() const = 0;
    virtual int Layers() const = 0;
    virtual int CurrentLayer() const = 0;
    // Opens a layer on the whole subtree and selects it.
    virtual void NewLayer() = 0;
    // Back to one fresh layer.
    virtual void DeleteLayers() = 0;
    virtual void RemoveLayer(int layer) = 0;
    virtual void SelectLayer(int layer) = 0;
    // The node's variables, or null.
    virtual QarListValQarBaseUnknown_var* FormalVars() const = 0;
    // Text of the current value.
    virtual QarUnicodeString Content() const = 0;
    // Writes the source text with names relative to the publisher.
    virtual void Gen(QarZebStream& stream, const QarIParmPublisher_var& publisher) const = 0;
    // mode joined with the way the subtree uses the variable.
    virtual QarIZebArg::Mode CheckMode(const QarIZebFvar_var& variable, QarIZebArg::Mode mode) const = 0;
    virtual QarZeb::Boolean IsRunnable() = 0;
    // Computes the value into Result.
    virtual void Eval(const QarZebEvalContext* context) = 0;
    // Unit check.
    virtual QarZeb::Boolean CheckMagnitude(const QarZebEvalContext* context) = 0;
    // Gives term the outside variables.
    virtual void AddVars(const QarIZebTerm_var& term) const = 0;
    virtual void Add(const QarIZebFvar_var& variable) = 0;
    // "<", type name, "> ", name.
    virtual QarUnicodeString Identify() const = 0;
    // Null for variables.
    virtual QarIZebSignature_var Signature() const = 0;
    virtual void SetPrototype(const QarIZebSignature_var& signature) = 0;
    // Operand i from 0.
    virtual void EvalSubTerm(int i, const QarZebEvalContext* context) = 0;
    // New list of the operands' parameters, or null.
    virtual QarListValQarBaseUnknown_var* Interface() const = 0;
    // Valuates the result.
    virtual void SetResult(const QarIZebInst_var& instance) = 0;
    // Takes a copy.
    virtual void SetLocalVars(const QarListValQarBaseUnknown_var* variables) = 0;
    virtual QarListValQarBaseUnknown_var* LocalVars() const = 0;
    virtual QarListValQarBaseUnknown_var* SubExpressions() const = 0;
    // From 0.
    virtual QarIZebTerm_var GetSubExpr(int i) const = 0;
    virtual void AddSubExpr(const QarIZebTerm_var& term) = 0;
    virtual void SetLineno(int line) = 0;
    // -1 at first.
    virtual int GetLineno() const = 0;
    // For the engine's walks through a tree: its own node behind the interface.
    virtual QarZebTerm& Node() = 0;
};
