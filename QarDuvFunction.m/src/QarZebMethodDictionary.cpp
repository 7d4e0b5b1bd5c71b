/*
 * Holds the signatures that expressions can call, picks the one that fits a call, and suggests
 * another name when none does. Filling is lazy: lookups, getters and AddMethod go through
 * InitMethods, whose progress number is kept in the kernel dictionary and not in this object. A
 * lookup tries an attribute first, then a remembered answer, then the signatures registered under
 * the name, and last the index of the packages. The nearest miss and the list flag of a lookup
 * stay in members, so they must be read before the next lookup overwrites them.
 */
#include "QarZebMethodDictionary.h"

#include "QarAssertion.h"
#include "QarDuvErrorManager.h"
#include "QarGlobalFunctions.h"
#include "QarIAttributesDescription.h"
#include "QarITypeDictionary.h"
#include "QarITypeDictionaryInternal.h"
#include "QarIZebFunction.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebDictionaryIndexVisitor.h"
#include "QarZebEquationContext.h"
#include "QarZebExprServices.h"
#include "QarZebMethodFactory.h"
#include "QarZebOverloadResolution.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebSignature.h"
#include "QarZebSignatureFromExprTree.h"
#include "QarZebSpelling.h"
#include "QarZebStdEval.h"
#include "QarZebSwitches.h"

#include <algorithm>
#include <memory>
#include <span>

QarZebMethodDictionary* QarZebMethodDictionary::_MethodDictionary = nullptr;

QarZebMethodDictionary* QarZebMethodDictionary::GetMethodDictionary()
{
    if (!_MethodDictionary) _MethodDictionary = new QarZebMethodDictionary;
    return _MethodDictionary;
}

// The pointer is cleared before the destructor runs, so a later GetMethodDictionary makes a new
// dictionary instead of returning the deleted one.
void QarZebMethodDictionary::DeleteStaticMethodDictionary() { delete std::exchange(_MethodDictionary, nullptr); }

// The state in the kernel outlives this object. Without the reset, a dictionary made after a
// deletion would count as filled and stay empty.
QarZebMethodDictionary::QarZebMethodDictionary() { QarZebEquationContext::GetDictionary()->SetInitMethods(0); }
QarZebMethodDictionary::~QarZebMethodDictionary() = default;

// Empties the dictionary and lets the next lookup fill it again. The members for the forms keep
// their old signatures until AddForms replaces them, which is why their getters run InitMethods
// first.
void QarZebMethodDictionary::Init(const QarIContainer_var& container)
{
    methods_.RemoveAll();
    constants_.RemoveAll();
    // Remembered answers are stored beside the signatures of each name, so they go with them.
    byName_.clear();
    QarZebEquationContext::GetDictionary()->SetInitMethods(0);
    container_ = container;
}

// A positive state means filled or being filled. Zero runs the whole sequence, while a negative
// state skips the forms and the base library and makes only the last load.
void QarZebMethodDictionary::InitMethods()
{
    QarZebDictionary& kernel = *QarZebEquationContext::GetDictionary();
    const int state = kernel.GetInitMethods();
    if (state > 0) return;
    // Must come before the loading: AddForms calls AddMethod, which calls InitMethods again, and
    // only the positive state ends that recursion.
    kernel.SetInitMethods(1);
    if (state == 0) {
        AddForms();
        kernel.LoadLibraryWhithoutInitMethods("QarZebDicoBaseMath");
    }
    kernel.LoadLibraryWhithoutInitMethods(nullptr);
}

// The type registry runs this when it misses a type, which a library may declare.
[[maybe_unused]] static const bool handedOver = [] {
    QarTypeRegistry::SetLibraries([] {
        // While nbinit_ is zero, a missed type neither loads libraries nor creates the dictionary.
        if (QarZebRelationFeatureFactory::nbinit_) QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    });
    // The value carries no information; it gives the static an initializer, and that registers the
    // callback at program start.
    return true;
}();

namespace
{
// Holds a reference and pointers to type handles, so the types are read when MakeForm runs. The
// array behind the argument list is a temporary, so a Form has to be used within the call that
// builds it and not stored.
struct Form {
    const char* name;
    QarIZebType_var& kind;
    std::initializer_list<QarIZebType_var*> arguments;
    QarZebPrinterFunction printer;
    QarZebFormFunction function;
    bool isControl = false;
};

// Turns a table row into a signature whose arguments are all inputs. The row for "for" gets a1 as
// object, a2 as list and a3 as object.
QarIZebSignature_var MakeForm(const Form& form)
{
    const QarZebMethodFactory& factory = QarZebMethodFactory::myFactory_;
    const auto signature =
        QarMake<QarZebSignature>(form.kind, form.name, QarMake<QarZebEvaluatorFct>(form.function, form.isControl));
    signature->SetReturnedArg(factory.CreateResult(QarZebContext::ObjectType));
    // Sets the limit of three arguments for a form; a longer one needs more names here.
    constexpr const char* names[] = {"a1", "a2", "a3"};
    int i = 0;
    for (const QarIZebType_var* type : form.arguments)
        signature->AddArgument(factory.CreateArg(names[i++], *type, QarIZebArg::In));
    // Overload resolution compares notations, so a form is found only by a call in printer
    // notation.
    signature->SetNotation(QarIZebSignature::PrinterMode, form.printer);
    return signature;
}

// The factory supplies the prototype of a predicate operator, and only the evaluator is replaced.
QarIZebSignature_var MakeConnective(const char* name, QarZebFormFunction function)
{
    const QarIZebSignature_var signature = QarZebMethodFactory::myFactory_.CreatePredicateOperator(name);
    QarCast<QarZebSignature>(signature)->SetEvaluator(QarMake<QarZebEvaluatorFct>(function));
    return signature;
}
} // namespace

void QarZebMethodDictionary::AddForms()
{
    // Returns what it registers, so the member and the list refer to the same signature.
    const auto add = [&](const QarIZebSignature_var& signature) {
        AddMethod(signature);
        return signature;
    };
    const auto addForm = [&](const Form& form) { return add(MakeForm(form)); };
    QarIZebType_var &object = ObjectType, &integer = QarParmDictionary::IntegerType, &list = ListType;

    and_ = add(MakeConnective("and", &_and_));
    or_ = add(MakeConnective("or", &_or_));
    ifThenDeclarative_ = addForm({"ifthenD", CompoundType, {&object, &object}, &_show_if_then_d_, &_if_then_d_});
    block_ = addForm({"", BlockType, {&object}, &_show_block_, &_fexec_});
    // The array is indexed by node kind. The four shapes that test a condition share one evaluator
    // and differ in printer and number of arguments; a plain else has nothing to test and runs
    // through _do_.
    ifThenElse_[IfThen] = addForm({"ifthen", CompoundType, {&object, &object}, &_show_if_then_, &_if_then_else_, true});
    ifThenElse_[ElseIf] = addForm({"elseif", CompoundType, {&object, &object}, &_show_elseif_, &_if_then_else_, true});
    ifThenElse_[IfThenElse] =
        addForm({"ifthenelse", CompoundType, {&object, &object, &object}, &_show_ifthenelse_, &_if_then_else_, true});
    ifThenElse_[ElseIfElse] =
        addForm({"elseifelse", CompoundType, {&object, &object, &object}, &_show_elseifelse_, &_if_then_else_, true});
    ifThenElse_[Else] = addForm({"else", CompoundType, {&object}, &_show_else_, &_do_, true});
    ifThenElse_[For] = addForm({"for", CompoundType, {&object, &list, &object}, &_show_for_, &_for_});
    ifThenElse_[ForWhile] =
        addForm({"forwhile", CompoundType, {&integer, &object, &object}, &_show_forwhile_, &_forwhile_});
}

// Loading comes first, so signatures from the libraries precede one that is added from outside.
// That order counts: resolution stops at the first exact fit and otherwise keeps an earlier fit
// unless a later one is better. Nothing filters duplicates.
void QarZebMethodDictionary::AddMethod(const QarIZebSignature_var& m)
{
    QAR_ASSERT(m != NULL_var);
    InitMethods();
    methods_.Append(m);
    // The longer list also outdates remembered answers, because its length is part of their key.
    // An answer stored with 1 signature isn't found once there are 2.
    byName_[m->Name()].methods.push_back(m);
}

// Ignores null. Unlike AddMethod it doesn't load first, so a constant added before the first
// lookup stands ahead of those that loading may add.
void QarZebMethodDictionary::AddConstant(const QarIZebParm_var& constant)
{
    if (constant) constants_.Append(constant);
}

// Searches in order of registration, so the first constant of a name hides later ones. Null when
// there is none.
QarIZebParm_var QarZebMethodDictionary::FindConstant(const QarUnicodeString& name)
{
    InitMethods();
    for (const QarIZebParm_var constant : constants_)
        if (constant->Name() == name) return constant;
    return NULL_var;
}

QarIZebSignature_var QarZebMethodDictionary::GetMethodAnd()
{
    InitMethods();
    return and_;
}

QarIZebSignature_var QarZebMethodDictionary::GetMethodOr()
{
    InitMethods();
    return or_;
}

QarIZebSignature_var QarZebMethodDictionary::GetMethodBlock()
{
    InitMethods();
    return block_;
}

QarIZebSignature_var QarZebMethodDictionary::GetMethodIfThenDeclarative()
{
    InitMethods();
    return ifThenDeclarative_;
}

QarIZebSignature_var QarZebMethodDictionary::GetMethodIfThenElse(IfThenElseNode node)
{
    // The check relies on Else being the lowest and ForWhile the highest node. A new node outside
    // that range must move these bounds too.
    QAR_ASSERT(node >= Else && node <= ForWhile);
    InitMethods();
    return ifThenElse_[node];
}

// Resolution

// An argument that may be repeated may be left out, too.
int QarZebMethodDictionary::LeastCount(const QarIZebSignature& signature)
{
    const int count = signature.PrototypeSize(), rank = signature.RankOfOptionalArguments();
    // An explicit rank wins over the variable number; rank 0 means that none was set. With three
    // arguments, rank 2 gives a least count of 1, a variable number without rank gives 2, and
    // neither gives 3.
    const int firstOptional = !rank && signature.HasVariableArgNb() ? count : rank;
    return firstOptional ? firstOptional - 1 : count;
}

// Three arguments with rank 2 take one to three operands; with a variable number as well, there is
// no upper limit.
bool QarZebMethodDictionary::TakesCount(const QarIZebSignature& signature, int given)
{
    const bool isTooMany = given > signature.PrototypeSize() && !signature.HasVariableArgNb();
    return given >= LeastCount(signature) && !isTooMany;
}

namespace
{
// Shows the functions of that name in packages to a search, except those that it has seen.
class PackageSearch : public QarZebDictionaryIndexVisitor
{
  public:
    // The seen signatures and the resolution are only referred to, so both must outlive the visit.
    PackageSearch(const QarUnicodeString& name, std::span<const QarIZebSignature_var> seen,
                  QarZebOverloadResolution& resolution)
        : name_(name), seen_(seen), resolution_(resolution)
    {
    }

    // visit doesn't compare names itself, so it depends on the index honouring this one.
    const QarUnicodeString* GetSoughtName() const override { return &name_; }
    void visit(QarZebDictionaryIndexElement& element) override
    {
        const QarIZebSignature_var candidate = element.GetSignature();
        // Skipping known signatures spares a second trial of those the dictionary has already
        // shown. A skipped one leaves isExact_ as it was.
        if (std::ranges::find(seen_, candidate) == seen_.end()) isExact_ = resolution_.Try(candidate);
    }
    int isEndOfVisit() override { return isExact_; }

  private:
    QarUnicodeString name_;
    std::span<const QarIZebSignature_var> seen_;
    QarZebOverloadResolution& resolution_;
    bool isExact_ = false;
};

// The attribute that a call names, as a signature of its own. Null when it names none.
QarIZebSignature_var FindAttribute(const QarZebCall& call, QarZebSignatureFromExprTree* operands)
{
    if (call.notation != QarIZebSignature::AttributeMode || call.arguments.empty()) return NULL_var;
    const QarIZebType_var& owner = call.arguments.front();
    QarIAttributesDescription_var description = owner;
    QarAttributeInfos* found = nullptr;
    // A variable without type has no description to ask, so the operands look for one that has the
    // attribute and deliver both. Otherwise the type of the owner is asked.
    if (!QarZebEnhancedParser && operands && owner == QarZebContext::UndeterminedType)
        description = operands->FindAttributesDescription(1, call.name, found);
    else if (description)
        found = description->FindByName(call.name);
    // Takes ownership of what either branch found, so it is released on each way out.
    const std::unique_ptr<QarAttributeInfos> attribute(found);
    if (!attribute) return NULL_var;
    // An attribute without a type still gives a signature, with the undefined type.
    const QarIZebType_var type = attribute->Type() ? attribute->Type() : QarIType_var(QarZebContext::UndefinedType);
    return QarZebMethodFactory::myFactory_.CreateAttribute(attribute->Name(), type, description);
}

// Whether a variable that gets its type from its use is among the operands: what fits then depends on its object.
bool HasOpenOperand(const QarZebCall& call)
{
    return std::ranges::find(call.arguments, QarZebContext::UndeterminedType) != call.arguments.end();
}

// A call with exactly the arguments that a signature declares.
class SignatureCall
{
  public:
    // The values are kept in members; both users keep this object alive for as long as they work
    // with the call made from it.
    explicit SignatureCall(const QarIZebSignature& signature)
        : name_(signature.Name()), result_(signature.ReturnedArg()->Type()), notation_(signature.Notation())
    {
        for (const QarIZebArg_var argument : *signature.Prototype()) types_.push_back(argument->Type());
    }

    QarZebCall Get() const { return {name_, notation_, result_, types_}; }

  private:
    QarUnicodeString name_;
    QarIZebType_var result_;
    QarIZebSignature::Mode notation_;
    std::vector<QarIZebType_var> types_;
};
} // namespace

QarIZebSignature_var QarZebMethodDictionary::FindBestMethod(const QarIZebSignature_var& m, QarZeb::Boolean lazy,
                                                            QarZebSignatureFromExprTree* operands)
{
    QAR_ASSERT(m != NULL_var);
    return FindBestMethod(SignatureCall(*m).Get(), lazy, operands);
}

QarIZebSignature_var QarZebMethodDictionary::FindBestMethod(const QarZebCall& call, QarZeb::Boolean lazy,
                                                            QarZebSignatureFromExprTree* operands)
{
    InitMethods();
    // Cleared first, so that a lookup answered by an attribute or from memory doesn't show results
    // of the one before.
    nearest_ = NULL_var;
    listForRepeated_ = false;
    if (const QarIZebSignature_var attribute = FindAttribute(call, operands)) return attribute;

    const QarIZebSignature_var method = Answer(call, lazy, operands);
    // A library that couldn't be loaded doesn't matter once there is a function.
    if (method) QarDuvErrorManager::Instance()->ErrorSettle("QarJuxMethodNotLoadableFromIndex", QarErrorScope::Forget);
    return method;
}

// Remembers answers for calls with one or two operands, the common size that the key has room for.
QarIZebSignature_var QarZebMethodDictionary::Answer(const QarZebCall& call, bool lazy,
                                                    QarZebSignatureFromExprTree* operands)
{
    const QarITypeDictionaryInternal_var packages = QarGlobalFunctions::GetTypeDictionary();
    const auto namesakes = byName_.find(call.name);
    // Without a registered namesake there is no entry to remember an answer in, so the packages
    // are searched each time.
    if (namesakes == byName_.end()) return Search(call, lazy, operands, {}, *packages);
    auto& [methods, answers] = namesakes->second;
    const std::size_t count = call.arguments.size();
    // Excluding empty calls also protects front and back below. Calls with open variables need the
    // full search, because it also settles the types of these variables.
    if (count < 1 || count > 2 || HasOpenOperand(call)) return Search(call, lazy, operands, methods, *packages);

    // The key lists what can change the result, including the language version and the state of
    // the index. With one operand, front and back are the same, so f(T) and f(T, T) differ only in
    // count.
    const Question question = {call.arguments.front()->Identity(),
                               call.arguments.back()->Identity(),
                               call.result->Identity(),
                               count,
                               call.notation,
                               lazy,
                               QarZebExprServices::LanguageVersion,
                               packages->IndexChanges(),
                               methods.size()};
    if (const auto known = answers.find(question); known != answers.end()) return known->second;
    const QarIZebSignature_var method = Search(call, lazy, operands, methods, *packages);
    // A miss is searched again so that nearest_ gets filled. An answer that takes a list isn't
    // kept either, because a remembered one leaves listForRepeated_ false.
    if (method && !listForRepeated_) answers.emplace(question, method);
    return method;
}

QarIZebSignature_var QarZebMethodDictionary::Search(const QarZebCall& call, bool lazy,
                                                    QarZebSignatureFromExprTree* operands,
                                                    std::span<const QarIZebSignature_var> methods,
                                                    QarITypeDictionaryInternal& packages)
{
    QarZebOverloadResolution resolution(call, lazy, operands);
    // An exact fit among the registered signatures ends the search before the packages are
    // visited.
    if (!resolution.TryAll(methods)) {
        PackageSearch search(call.name, methods, resolution);
        packages.VisitIndex(search);
    }
    resolution.SettleOpenVariables();
    nearest_ = resolution.Nearest();
    listForRepeated_ = resolution.TakesListForRepeated();
    return resolution.Chosen();
}

namespace
{
// Looks for what a misspelled call may have meant. It doesn't announce a sought name, since the
// name given is the one that failed.
class MeantSearch : public QarZebDictionaryIndexVisitor
{
  public:
    explicit MeantSearch(const QarZebCall& unknown) : notation_(unknown.notation), spelling_(unknown.name) {}

    void Try(const QarIZebSignature_var& candidate)
    {
        if (candidate->Notation() == notation_)
            spelling_.Compare(candidate->Name());
        else if (!other_ && CanReplace(*candidate) && spelling_.IsLike(candidate->Name()))
            other_ = candidate;
    }
    void visit(QarZebDictionaryIndexElement& element) override { Try(element.GetSignature()); }
    void TryAttributes(const QarIAttributesDescription_var& description)
    {
        QarListValQarAttributeInfos attributes;
        if (description) description->List(attributes);
        for (const QarAttributeInfos& attribute : attributes) spelling_.Compare(attribute.Name());
    }
    QarZebMethodDictionary::Meant Found() const
    {
        // A similar name in the same notation wins; the signature of another notation is returned
        // only without one, so a result never carries both.
        const QarUnicodeString name = spelling_.Found();
        return {name, name.GetLengthInChar() ? QarIZebSignature_var() : other_};
    }

  private:
    bool CanReplace(const QarIZebSignature& candidate) const
    {
        using enum QarIZebSignature::Mode;
        // An unknown method may stand for a function or an attribute, and any other notation only
        // for a method: for f(a), a method f of an object can be offered.
        const QarIZebSignature::Mode notation = candidate.Notation();
        const bool isOther =
            notation_ == MethodMode ? notation == FunctionMode || notation == AttributeMode : notation == MethodMode;
        return isOther && candidate.IsUserVisible();
    }

    QarIZebSignature::Mode notation_;
    QarZebSpelling spelling_;
    QarIZebSignature_var other_; // the first one of another notation
};
} // namespace

QarZebMethodDictionary::Meant QarZebMethodDictionary::FindMeant(const QarZebCall& unknown)
{
    InitMethods();
    MeantSearch search(unknown);
    // Registered signatures come before those of packages, so they are preferred as the one of
    // another notation.
    for (const QarIZebSignature_var method : methods_) search.Try(method);
    const QarITypeDictionaryInternal_var packages = QarGlobalFunctions::GetTypeDictionary();
    packages->VisitIndex(search);
    if (unknown.notation == QarIZebSignature::AttributeMode) search.TryAttributes(unknown.arguments.front());
    return search.Found();
}

// Resolves against the signatures listed for events instead of the registered ones, and leaves
// nearest_ untouched. Null when no event fits.
QarIZebSignature_var QarZebMethodDictionary::FindBestEvent(const QarIZebSignature_var& m)
{
    QAR_ASSERT(m != NULL_var);
    InitMethods();
    QarListValQarBaseUnknown_var events;
    QarGlobalFunctions::GetTypeDictionary()->ListSignatures("QarPackageEvents", events);
    const SignatureCall sent(*m);
    const QarZebCall call = sent.Get();
    // Lazy, so events that can't run are accepted, too. Without operands no variable counts as
    // open.
    QarZebOverloadResolution resolution(call, true, nullptr);
    for (const QarIZebSignature_var event : events)
        if (event->Name() == call.name && resolution.Try(event)) break;
    return resolution.Chosen();
}

// Listings

const QarListValQarBaseUnknown_var* QarZebMethodDictionary::Methods()
{
    InitMethods();
    return &methods_;
}

const QarListValQarBaseUnknown_var* QarZebMethodDictionary::Constants()
{
    InitMethods();
    return &constants_;
}

// Lists the signatures in order of registration and marks those that can't run with question
// marks.
QarUnicodeString QarZebMethodDictionary::Trace()
{
    QarUnicodeString text = "Liste des formes generiques :\n";
    for (const QarIZebSignature_var signature : *Methods())
        text += (QarIZebFunction_var(signature)->IsRunnable() ? "        " : " ?? --> ") + signature->Name() + "\n";
    return text;
}
