#pragma once

#include "QarIZebArg.h"
#include "QarIZebFvar.h"
#include "QarIZebSignature.h"
#include "QarIZebTerm.h"
#include "QarZebContext.h"
#include "QarZebMethodDictionary.h"
#include "QarZebParseException.h"
#include "QarZebParseTool.h"
#include "QarZebWayOut.h"

#include <functional>
#include <memory>
#include <vector>

class QarZebMajordome;
class QarZebTerm;
class QarZebTermFactory;

// One parse of one text. The grammar calls the operations below "Actions" for each rule that it has recognised; they
// build the tree. Their first error ends the parse and stays here. A derived context can replace any action.
class QarZEBExpressionParseContext : public QarZebContext
{
  public:
    // Both stay the caller's.
    QarZEBExpressionParseContext(const QarZebTermFactory& factory, QarZebMajordome& majordome);
    // Starts empty, with the same factory and majordome.
    QarZEBExpressionParseContext(const QarZEBExpressionParseContext& other);
    QarZEBExpressionParseContext& operator=(const QarZEBExpressionParseContext&) = delete;
    ~QarZEBExpressionParseContext() override;

    // Entry points. True when the text parsed; only then is there a result.

    // A whole definition: mode word, header and body.
    virtual QarZeb::Boolean ParseExpression(const QarUnicodeString& text, QarIZebTerm_var& term);
    // A body alone. The majordome keeps it with its names replaced.
    virtual QarZeb::Boolean ParseEdit(const QarUnicodeString& mode, const QarUnicodeString& body,
                                      QarIZebTerm_var& term);
    virtual QarZeb::Boolean ParseSignature(const QarUnicodeString& text, QarIZebSignature_var& signature);
    // The list stays the context's.
    virtual QarZeb::Boolean ParseDictionary(const QarUnicodeString& text, QarListValQarBaseUnknown_var*& signatures);

    // What the text has to give, for messages.
    void Expect(const QarIZebType_var& type) { expectedType_ = type; }
    const QarIZebType_var& Expected() const { return expectedType_; }
    bool GivesText() const { return expectedType_ && expectedType_->IsaString(); }

    // Null after a parse that succeeded.
    QarZebParseError* GetParseError() const { return error_.get(); }
    void StoreError(const QarZebParseError* error);
    // Line of the user's text, from 1, of the word that the current action is about.
    int Lineno() const { return line_; }
    int GetErrorLine() const { return line_; }
    // Whether the text had a number with its unit.
    bool HasDimension() const { return hasDimension_; }
    // The type of the term's value, for messages.
    QarUnicodeString TypeName(const QarIZebTerm_var& term) const;
    // What to do with a value that is refused where a whole number is expected, as the end of the message. Empty for a
    // quantity: whoever cuts off its decimals loses its unit.
    QarUnicodeString HowToCutOff(const QarIZebTerm_var& value) const;
    // The way out for a value of a wrong type with a parameter in quotes, which is a text: "My width" + 5mm. Where
    // nothing else stands, the parameter has to be of the type that is expected, if that is given.
    QarZebWayOut InsteadOfText(QarZebTerm& value, const QarIZebType_var& expected = NULL_var) const;

    // What a name of the text means, for derived contexts

    // The name without its back quotes; true if it had any.
    QarZeb::Boolean DecodeParameterName(const QarZebParseTool& name, QarUnicodeString& decoded) const;
    // A local variable, or a constant of the language. Null for any other name.
    QarIZebFvar_var FindLocalParameter(const QarZebParseTool& name) const;
    // Whatever has that name. A relative one begins with "?" or "..\". Null for an unknown name.
    QarIZebFvar_var FindParameter(const QarZebParseTool& name, QarZeb::Boolean relative) const;

    // Actions: values

    virtual QarIZebTerm_var MakeExprVariable(const QarZebParseTool& name, QarZeb::Boolean relative);
    virtual QarIZebTerm_var MakeExprReal(double value);
    virtual QarIZebTerm_var MakeExprBoolean(int value);
    virtual QarIZebTerm_var MakeExprString(const QarUnicodeString& text);
    virtual QarIZebTerm_var MakeExprDim(double value, const QarUnicodeString& unit);
    virtual QarIZebTerm_var MakeExprAttribute(const QarIZebTerm_var& object, const QarUnicodeString& name);

    // Types

    enum TypeWord { VoidWord = 0, BooleanWord = 1, IntegerWord = 3, RealWord = 4, StringWord = 5 };
    virtual QarIZebType_var MakeExprType(TypeWord word);
    // The type "Unknown" when there is none of that name.
    virtual QarIZebType_var MakeExprType(const QarUnicodeString& name);

    // Operations and calls. The arguments of a call are the parameters of the current list.

    // "<", ">", "<=", ">="
    virtual QarIZebTerm_var MakeExprComparator(const QarIZebTerm_var& left, const QarUnicodeString& name,
                                               const QarIZebTerm_var& right);
    // "==" or "<>"
    virtual QarIZebTerm_var MakeExprComparison(const QarIZebTerm_var& left, const QarIZebTerm_var& right,
                                               QarZeb::Boolean equal);
    // "and" or "or"
    virtual QarIZebTerm_var MakeExprPredicateOperation(const QarIZebTerm_var& left, const QarUnicodeString& name,
                                                       const QarIZebTerm_var& right);
    // Without left operand: the sign.
    virtual QarIZebTerm_var MakeExprOperation(const QarIZebTerm_var& left, const QarUnicodeString& name,
                                              const QarIZebTerm_var& right);
    virtual QarIZebTerm_var MakeExprFunction(const QarUnicodeString& name);
    virtual QarIZebTerm_var MakeExprMethod(const QarIZebTerm_var& object, const QarUnicodeString& name);

    // Statements

    virtual QarIZebTerm_var MakeExprAffectation(const QarIZebTerm_var& target, const QarIZebTerm_var& value);
    // "set"
    virtual QarIZebTerm_var MakeExprSet(const QarIZebTerm_var& target, const QarIZebTerm_var& value,
                                        QarZeb::Boolean cast);
    virtual QarIZebTerm_var MakeExprIfThenElse(QarZebMethodDictionary::IfThenElseNode node,
                                               const QarIZebTerm_var& condition, const QarIZebTerm_var& thenPart,
                                               const QarIZebTerm_var& elsePart);
    virtual QarIZebTerm_var MakeExprIfThenDeclarative(const QarIZebTerm_var& condition,
                                                      const QarIZebTerm_var& thenPart);
    // condition 0: over the items of a list.
    virtual QarIZebTerm_var MakeExprFor(const QarIZebTerm_var& variable, const QarIZebTerm_var& second,
                                        const QarIZebTerm_var& body, int condition);
    // A block of the statements in the current list. For a whole body, the declared variables come first.
    virtual QarIZebTerm_var MakeBloc(int isBody);
    virtual void StartBlock();
    virtual void EndBlock();

    // Local variables

    virtual QarIZebTerm_var AddParamLocal(const QarUnicodeString& name, const QarZebParseTool& type);
    // Only a plain value can stand there.
    virtual QarIZebTerm_var AddParamLocal(const QarUnicodeString& name, const QarIZebTerm_var& value);
    // How the text writes the first value of the next local variable, for messages.
    void NoteStart(const QarUnicodeString& text) { start_ = text; }
    // "let NAMES (TYPE) = VALUE"; the text is that of the value.
    [[noreturn]] void RefuseTypedStart(const QarZebParseTool& type, const QarIZebTerm_var& value,
                                       const QarUnicodeString& text);
    virtual void AddLocalVariableName(const QarUnicodeString& name) { localNames_.Append(name); }
    virtual QarListValQarUnicodeString GetLocalVarsToAdd() const { return localNames_; }
    virtual void ResetLocalVarsToAdd() { localNames_.RemoveAll(); }
    // Refuses the variable of a loop that nothing declares. Its list, null for a loop that counts, shows what to
    // declare.
    void CheckLoopVariable(const QarIZebTerm_var& variable, const QarIZebTerm_var& list);

    // Lists of parameters: arguments of calls, statements of blocks. They nest; the action that uses one removes it.

    virtual void OpenParameterList();
    // isLocal 1: the declaration of a local variable, for the whole body.
    virtual void AddParameter(const QarIZebTerm_var& parameter, int isLocal);
    virtual void CloseParameterList() {}

    // Headers of definitions

    virtual void ClearParamExs();
    virtual void AddParamEx(const QarUnicodeString& name, QarIZebArg::Mode mode, const QarIZebType_var& type);
    virtual void SetReturnedType(const QarIZebType_var& type) { returnedType_ = type; }
    virtual void MakeFormula(const QarUnicodeString& name);
    virtual void MakeRule(const QarUnicodeString& name);
    virtual void MakeCheck(const QarUnicodeString& name);
    virtual void MakeConstraint(const QarUnicodeString& name);
    virtual void MakeEquation(const QarUnicodeString& name);
    virtual void MakeSignature(const QarUnicodeString& name);
    virtual void MakeListSignature(const QarUnicodeString& name);
    virtual void MakeListSignatureMethode(const QarUnicodeString& name);
    virtual void MakeListSignatureEvent(const QarUnicodeString& name);

    // Bodies

    virtual void MakeFormulaEdit(const QarIZebTerm_var& body);
    virtual void MakeRuleEdit(const QarIZebTerm_var& body);
    virtual void MakeEquationEdit(const QarIZebTerm_var& body);
    virtual void MakeCheckEdit(const QarIZebTerm_var& body);
    virtual void LinkFormulaBody(const QarIZebTerm_var& body);
    virtual void LinkRuleBody(const QarIZebTerm_var& body);
    virtual void LinkCheckBody(const QarIZebTerm_var& body);
    virtual void LinkEquationBody(const QarIZebTerm_var& body);

    // For the scanner and the grammar

    // Where the word is that the next action is about: its line, and its position in the whole text.
    void SetPlace(int line, int position)
    {
        line_ = line;
        position_ = position;
    }
    // Notes a syntax error and ends the parse.
    [[noreturn]] void Error(const QarZebWayOut& wayOut);
    // Notes the error, which it takes over, and ends the parse.
    [[noreturn]] void ParseFailed(QarZebParseException* error);
    // The same. The way out, if one is known, becomes its text.
    [[noreturn]] void ParseFailed(QarZebParseException* error, const QarZebWayOut& wayOut);

  protected:
    // What an operand belongs to, for the messages about it.
    enum ParentKind {
        ComparisonKind = 1,
        OperatorKind = 2,
        AssignmentKind = 3,
        MethodKind = 4,
        FunctionKind = 5,
        KeywordKind = 6
    };

    // "Function", "Operator" and so on.
    static QarUnicodeString TypeOperateur(ParentKind kind);
    // Adds an operand. Null, or an error for the caller to release when the parent would write into a constant.
    QarZebParseException* AddSubExpr(const QarIZebTerm_var& parent, const QarIZebTerm_var& operand, int position,
                                     ParentKind kind, const QarUnicodeString& name);
    // Traces the signature that was looked for.
    [[noreturn]] void ParseFailedWithTrace(QarZebParseException* error, const QarIZebSignature_var& wanted,
                                           const QarZebWayOut& wayOut = {});
    // No signature fits the call: tells why, by the one that comes nearest.
    [[noreturn]] void RaiseAccurateError(const QarIZebSignature_var& wanted, const QarIZebSignature_var& nearest,
                                         ParentKind kind);
    // The type of the term's value, and the one to name in messages, where a variable has none yet.
    static void TypeOfTerm(QarZebMajordome* majordome, const QarIZebTerm_var& term, QarIZebType_var& type,
                           QarIZebType_var& variableType);
    // The parameters of the current list, which ends.
    QarListValQarBaseUnknown_var GetParameters();

    const QarZebTermFactory& factory_;
    QarZebMajordome& majordome_;

  private:
    class Call;
    enum TextKind { EditedBody, Definition, OtherText };

    void Raz();
    // Scans and parses the text, whose first `prefix` characters are not the user's.
    bool ParseText(const QarUnicodeString& text, int prefix, TextKind kind);
    // Keeps the error, which it takes over, and tells the error manager.
    void NoteError(QarZebParseException* error, const char* traceTitle = "> Parse ERROR  ");
    // Keeps the changes of the way out with the error.
    void NoteChanges(const QarZebParseException& error, const QarZebWayOut& wayOut) const;
    QarIZebSignature_var SpecialFunction(const QarIZebSignature_var& found,
                                         const QarListValQarBaseUnknown_var& arguments);
    QarIZebSignature_var MakeAssignment(Call& call, const QarIZebFvar_var& target, const QarIZebTerm_var& value);
    // As in: let heaviest = 0 heaviest = Masses[1]
    bool LosesUnitOfItem(const QarIZebTerm_var& target, const QarIZebTerm_var& value) const;
    QarZebWayOut InsteadOfWhole(const QarIZebTerm_var& value) const;
    // Such as 2.5 for an integer.
    [[noreturn]] void RefuseDecimals(const QarIZebFvar_var& target, const QarIZebTerm_var& value);
    QarZebWayOut InsteadOfThisName(const QarUnicodeString& name, const QarUnicodeString& own) const;
    // For a word of other notations, whatever it was read as.
    QarZebWayOut InsteadOfForeign(int position) const;
    // The way out for what doesn't exist: a name, an attribute, a method that objects of another type have, and all
    // else that is called.
    QarZebWayOut InsteadOfName(const QarZebParseTool& written) const;
    QarZebWayOut InsteadOfAttribute(const QarIZebTerm_var& object, const QarZebCall& access);
    // For an argument of the current call, counted from 1, that names a parameter where its name is expected as a text.
    QarZebWayOut InsteadOfNamed(int argument) const;
    // For a member of a text that is the name of an object.
    QarZebWayOut InsteadOfTextBefore(const QarUnicodeString& member,
                                     const std::function<bool(const QarIZebType_var&)>& fits) const;
    QarZebWayOut InsteadOfMethod(const QarUnicodeString& name, const QarIZebType_var& object,
                                 const QarIZebType_var& owner) const;
    QarZebWayOut InsteadOfCalled(const QarZebCall& call);
    // For a comparison that misses its first half: Mat == "steel" or "alu".
    QarZebWayOut InsteadOfHalfComparison(QarZebTerm& left, const QarUnicodeString& joint, QarZebTerm& right);
    // For a word that may be meant as a text, by what it is compared with or given to.
    QarZebWayOut InsteadOfWord(const QarZebParseTool& word) const;
    // The first value of a local variable, and how the text writes it, behind the name. Null behind a type.
    struct Start {
        QarIZebTerm_var value;
        QarUnicodeString text;
        int name = 0; // where it stands
    };
    // Stands in for the variable of a loop until CheckLoopVariable refuses it. Null for any other name.
    QarIZebFvar_var MakeUndeclared(const QarZebParseTool& name);
    QarIZebType_var FindDeclaredType(const QarZebParseTool& typeName);
    // Null where the type isn't known.
    [[noreturn]] void RefuseStart(const QarListValQarUnicodeString& names, const QarIZebType_var& type,
                                  const Start& start);
    static QarUnicodeString TypedDeclaration(const QarListValQarUnicodeString& names, const QarIZebType_var& type,
                                             const Start& start);
    // The change to what TypedDeclaration gives for one variable.
    std::vector<QarZebTextChange> InsteadOfDeclaration(const Start& start, const QarUnicodeString& own) const;
    void CheckCondition(const QarIZebTerm_var& condition);
    QarZebWayOut InsteadOfNumber(const QarIZebTerm_var& condition) const;
    // What new texts may not do, since nobody would notice: declare a local variable that is hidden, change an argument
    // that only comes in, and run an action without a place for what it gives back or with what it takes for something
    // else.
    void CheckDeclaration(const QarUnicodeString& name, const QarIZebType_var& type, bool hasValue);
    [[noreturn]] void RefuseChange(const QarIZebTerm_var& argument);
    void CheckPlacesForResults(const QarIZebTerm_var& action, const QarListValQarBaseUnknown_var& arguments);
    [[noreturn]] void RefuseResult(const QarIZebTerm_var& place, const QarIZebArg_var& argument);
    void CheckUnitsForActions(const QarIZebTerm_var& body);
    QarIZebTerm_var Join(const QarIZebTerm_var& node, const QarListValQarBaseUnknown_var& parts) const;
    QarIZebSignature& Header();
    void NameHeader(const QarUnicodeString& name, const QarIZebType_var& result);
    void MakeDefinition(const QarUnicodeString& name, const QarIZebType_var& result, const QarIZebType_var& kind);
    void LinkBody(const QarIZebTerm_var& body);

    QarIZebType_var expectedType_;
    TextKind kind_ = OtherText;
    int firstTyped_ = 0; // where the text of the user begins
    int line_ = -1, position_ = 0;
    bool hasDimension_ = false;
    std::unique_ptr<QarZebParseError> error_;

    QarListValQarBaseUnknown_var parameters_; // of all open lists
    std::vector<int> lists_;                  // number of parameters before each open one
    QarListValQarBaseUnknown_var declarations_;
    QarListValQarUnicodeString localNames_;
    QarUnicodeString start_;
    std::vector<std::pair<QarIZebFvar_var, Start>> starts_; // of the local variables
    QarIZebFvar_var undeclared_;                            // a loop's variable

    QarIZebSignature_var header_; // being read, or null
    QarIZebType_var returnedType_;
    QarIZebTerm_var definition_, editedBody_; // results
    QarIZebSignature_var signature_;
    QarListValQarBaseUnknown_var signatures_;
};
