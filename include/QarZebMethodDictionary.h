#pragma once

#include "QarIContainer.h"
#include "QarIZebParm.h"
#include "QarIZebSignature.h"
#include "QarZebContext.h"

#include <array>
#include <compare>
#include <map>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

class QarZebSignatureFromExprTree;

// A call whose signature is looked for.
struct QarZebCall {
    const QarUnicodeString& name;
    QarIZebSignature::Mode notation;
    const QarIZebType_var& result;              // what it has to give
    std::span<const QarIZebType_var> arguments; // their types; that of a method's object comes first
};

// Everything that the language can call, with one signature for each set of argument types, and the choice among them.
// Its functions are declared by libraries, which load with the first question.
class QarZebMethodDictionary : public QarZebContext
{
  public:
    enum IfThenElseNode { Else, ElseIf, ElseIfElse, IfThen, IfThenElse, For, ForWhile };

    // The one of the process, made when it is first asked for.
    static QarZebMethodDictionary* GetMethodDictionary();
    static void DeleteStaticMethodDictionary();

    QarZebMethodDictionary();
    ~QarZebMethodDictionary() override;

    // Forgets everything; the next question loads it again.
    virtual void Init(const QarIContainer_var& container);
    virtual QarIContainer_var Container() const { return container_; }
    // Makes the control forms and loads the libraries, unless that is done.
    virtual void InitMethods();
    void SortMethods() {}

    // The signature must not change once a call may have found it.
    void AddMethod(const QarIZebSignature_var& signature);
    void AddConstant(const QarIZebParm_var& constant);

    // The signature that fits a call: the first whose first argument has exactly the type of the call's, else the first
    // that fits at all. Null when there is none. `lazy` takes those that can't run, too. The operands may be null.
    QarIZebSignature_var FindBestMethod(const QarZebCall& call, QarZeb::Boolean lazy,
                                        QarZebSignatureFromExprTree* operands);
    QarIZebSignature_var FindBestMethod(const QarIZebSignature_var& call, QarZeb::Boolean lazy,
                                        QarZebSignatureFromExprTree* operands);
    // How many arguments a call needs at least, and whether it may have that many.
    static int LeastCount(const QarIZebSignature& signature);
    static bool TakesCount(const QarIZebSignature& signature, int given);
    // The one that came closest in the last search, for its error message.
    QarIZebSignature_var SoLetsGetTheNearestMethod() const { return nearest_; }
    // What is meant by a name that nothing of this notation has: another name, or something that is called in another
    // notation, as the method "Sum" for a function "SUM". Both are empty when that can't be told.
    struct Meant {
        QarUnicodeString name;
        QarIZebSignature_var otherwise;
    };
    Meant FindMeant(const QarZebCall& unknown);
    // Whether the last search took a list in place of repeated arguments.
    int LastMethodUsedListForMultipleArgs() const { return listForRepeated_; }
    QarIZebSignature_var FindBestEvent(const QarIZebSignature_var& call);
    // Null when unknown.
    QarIZebParm_var FindConstant(const QarUnicodeString& name);

    QarIZebSignature_var GetMethodAnd();
    QarIZebSignature_var GetMethodOr();
    QarIZebSignature_var GetMethodBlock();
    QarIZebSignature_var GetMethodIfThenDeclarative();
    QarIZebSignature_var GetMethodIfThenElse(IfThenElseNode node);

    const QarListValQarBaseUnknown_var* Methods();
    const QarListValQarBaseUnknown_var* Constants();
    // All signatures by name, those that can't run marked.
    QarUnicodeString Trace();

  private:
    // All that decides which method of a name fits a call of one or two operands.
    struct Question {
        const QarBaseUnknown *first, *second, *result; // types, which live as long as the process
        std::size_t operands;
        QarIZebSignature::Mode notation;
        bool lazy;
        int languageVersion, indexChanges;
        std::size_t candidates;

        auto operator<=>(const Question&) const = default;
    };
    struct Namesakes {
        std::vector<QarIZebSignature_var> methods;
        std::map<Question, QarIZebSignature_var> answers; // documents ask the same few questions all the time
    };

    void AddForms();
    QarIZebSignature_var Answer(const QarZebCall& call, bool lazy, QarZebSignatureFromExprTree* operands);
    QarIZebSignature_var Search(const QarZebCall& call, bool lazy, QarZebSignatureFromExprTree* operands,
                                std::span<const QarIZebSignature_var> methods, QarITypeDictionaryInternal& packages);

    static QarZebMethodDictionary* _MethodDictionary;

    QarIZebSignature_var and_, or_, block_, ifThenDeclarative_;
    std::array<QarIZebSignature_var, 7> ifThenElse_; // by IfThenElseNode
    QarIContainer_var container_;
    QarIZebSignature_var nearest_;
    bool listForRepeated_ = false;
    QarListValQarBaseUnknown_var constants_, methods_;
    std::unordered_map<QarUnicodeString, Namesakes> byName_;
};
