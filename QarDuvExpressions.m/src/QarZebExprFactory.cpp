/*
 * Makes the signatures, nodes, variables, evaluators and parameters of which expressions consist,
 * and hands them out as interfaces. The methods store nothing in the factory; most just pass their
 * arguments to one constructor. Real choices are made in CreateParm and CreateConstantParm, which
 * go by the type and depend on the order of their tests. A single static factory is made here at
 * program start.
 */
#include "QarZebExprFactory.h"

#include "QarParmDictionary.h"
#include "QarZebArg.h"
#include "QarZebClause.h"
#include "QarZebEvaluatorExp.h"
#include "QarZebExprAttr.h"
#include "QarZebExprServices.h"
#include "QarZebInstr.h"
#include "QarZebList.h"
#include "QarZebParmAttr.h"
#include "QarZebParmPointerVolatile.h"
#include "QarZebProc.h"
#include "QarZebWholeNumber.h"

#include <cstdio>

// The constructor of the first factory replaces the null.
constinit QarZebExprFactory* QarZebExprFactory::ExprFactory = nullptr;
// The pointer above is initialised at compile time, so it is null before this constructor runs and
// can't be reset to null afterwards.
static QarZebExprFactory defaultFactory;

QarIZebArg_var QarZebExprFactory::CreateArg(const QarIZebType_var& type, const QarUnicodeString& name,
                                            QarIZebArg::Mode mode) const
{
    return QarMake<QarZebArg>(type, name, mode);
}

QarIZebSignature_var QarZebExprFactory::CreateSignature(const QarIZebType_var& kind, const QarUnicodeString& name) const
{
    return QarMake<QarZebSignature>(kind, name, NULL_var);
}

// Nodes

QarIZebTerm_var QarZebExprFactory::CreateFctExpr(const QarIZebSignature_var& signature, const QarIZebType_var& kind,
                                                 int spread) const
{
    return QarMake<QarZebFctExpr>(signature, kind, spread);
}

QarIZebTerm_var QarZebExprFactory::CreateStatement(const QarIZebSignature_var& signature,
                                                   const QarIZebType_var& kind) const
{
    // A statement has no class of its own: it is a function node with a spread of 0.
    return CreateFctExpr(signature, kind, 0);
}

QarIZebTerm_var QarZebExprFactory::CreateClause(const QarIZebSignature_var& signature,
                                                const QarIZebType_var& kind) const
{
    return QarMake<QarZebClause>(signature, kind);
}

QarIZebTerm_var QarZebExprFactory::CreateComposedInstr(const QarIZebSignature_var& signature,
                                                       const QarIZebType_var& kind) const
{
    return QarMake<QarZebInstr>(signature, kind);
}

QarIZebTerm_var QarZebExprFactory::CreateAttribute(const QarIZebSignature_var& signature) const
{
    return QarMake<QarZebExprAttr>(signature);
}

QarIZebTerm_var QarZebExprFactory::CreateProcedure(const QarIZebSignature_var& signature, const QarIZebTerm_var& body,
                                                   const QarIZebType_var& kind) const
{
    const auto procedure = QarMake<QarZebProc>(signature, body, kind);
    // The body goes to the constructor and also becomes a sub-expression. The overload without a
    // body passes null and adds nothing.
    procedure->AddSubExpr(body);
    return procedure;
}

QarIZebTerm_var QarZebExprFactory::CreateProcedure(const QarIZebSignature_var& signature,
                                                   const QarIZebType_var& kind) const
{
    return QarMake<QarZebProc>(signature, NULL_var, kind);
}

// The unnamed text has no effect on the variable.
QarIZebFvar_var QarZebExprFactory::CreateFormalVar(const QarIZebArg_var& argument, int flags,
                                                   const QarUnicodeString&) const
{
    return QarMake<QarZebFvar>(argument, flags);
}

QarIZebFvar_var QarZebExprFactory::CreateFormalVar(const QarIZebType_var& type, const QarUnicodeString& name,
                                                   QarZeb::Boolean flag) const
{
    return QarMake<QarZebFvar>(type, name, flag);
}

QarIZebFvar_var QarZebExprFactory::CreateConstant(const QarIZebInst_var& value, const QarUnicodeString& name,
                                                  QarZeb::Boolean flag) const
{
    return QarMake<QarZebFvar>(value, name, flag);
}

QarIZebEvaluator_var QarZebExprFactory::CreateEvaluator(QarZebTerm* root) const
{
    return QarMake<QarZebEvaluatorExp>(root);
}

// Parameters

QarIZebParm_var QarZebExprFactory::CreateParm(const QarIZebType_var& type, const QarUnicodeString& name, int mode) const
{
    // The mode goes before the type: a parameter bound to an attribute gets neither the name nor a
    // look at what kind of type it has.
    if (mode == QarZebFvar::AttributeBound) return QarMake<QarZebParmAttr>(type);
    // Tested by kind, so a type derived from the list type gives a QarZebList as well.
    if (type->IsaKindOf(QarParmDictionary::ListType)) return QarMake<QarZebList>(name);
    // Both pointer types are compared exactly, and ahead of the feature test, so that they can't
    // end as a QarZebParmSpec. The pointers start out leading to nothing.
    if (type == QarZebExprServices::PointerType) return CreatePointer(NULL_var, name);
    if (type == QarZebExprServices::ValuePointerType) return CreateValuePointer(NULL_var, name);
    // From here on it matters only whether the mode is zero.
    const QarZeb::Boolean flag = mode != 0;
    if (type->IsaKindOf(QarParmDictionary::FeatureType))
        return QarMake<QarZebParmSpec>(type, name, flag, QarZeb::False);
    // Only the integer type itself gets the class for whole numbers; a type derived from it goes
    // on to the plain QarZebParm.
    if (type == QarParmDictionary::IntegerType)
        return QarMake<QarZebWholeNumber>(type, name, flag, NULL_var, QarZeb::False);
    return QarMake<QarZebParm>(type, name, flag, NULL_var, QarZeb::False);
}

QarIZebParm_var QarZebExprFactory::CreateConstantParm(const QarIZebInst_var& value, const QarUnicodeString& name,
                                                      QarZeb::Boolean flag) const
{
    // No value gives no parameter, so callers must be ready for null.
    if (!value) return NULL_var;
    const QarIZebType_var type = value->Type();
    // A value without a type is reported but not refused. The tests below have to check the type
    // for this reason, and such a value ends as a plain QarZebParm.
    if (!type) std::fputs("Probleme majeur vType nul\n", stderr);
    if (type && type->IsaKindOf(QarParmDictionary::ListType)) return QarMake<QarZebList>(name);
    // Here it is the undefined type that leads to a QarZebParmSpec, while CreateParm chooses that
    // class for features.
    if (type && type->IsaKindOf(QarZebContext::UndefinedType)) return QarMake<QarZebParmSpec>(value, name, flag);
    return QarMake<QarZebParm>(value, name, flag);
}

QarIZebParm_var QarZebExprFactory::CreatePointer(const QarBaseUnknown_var& object, const QarUnicodeString& name) const
{
    // The object may be null, as it is when CreateParm asks for a pointer.
    return QarMake<QarZebParmPointerVolatile>(QarZebExprServices::PointerType, object, name);
}

QarIZebParm_var QarZebExprFactory::CreateValuePointer(const QarIZebParm_var& parameter,
                                                      const QarUnicodeString& name) const
{
    // The same class serves both sorts of pointer; the type given to it is what tells them apart,
    // and IsVolatile compares with just these two.
    return QarMake<QarZebParmPointerVolatile>(QarZebExprServices::ValuePointerType, parameter, name);
}
