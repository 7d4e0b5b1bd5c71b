/* The language. Each rule calls an action of the parse context, at the line of the word that it is about. */

%require "3.8"
%expect 0
%define api.pure full
%define api.prefix {expression_}
%define api.token.prefix {}
%define api.value.type {QarZebCppParseType}
%param {QarZebReading& reading}
/* A word that can't stand where it does is told before anything that is wrong with the words before it. */
%define parse.lac full
%define lr.default-reduction accepting
%define parse.error custom

%code requires {
#include "QarZebCppParseType.h"

class QarZebReading;
}

%code {
#include "QarZebReading.h"

#include <algorithm>

// The stack never moves, and what leaves by exception has nothing to free.
#define YYINITDEPTH 500
#define YYMAXDEPTH 500

namespace
{
int expression_lex(QarZebCppParseType* word, QarZebReading& reading) { return reading.NextWord(*word); }
// Only nesting that is too deep gets here.
void expression_error(QarZebReading& reading, const char*) { reading.RefuseDepth(); }

using Context = QarZEBExpressionParseContext;
using Forms = QarZebMethodDictionary;

// Names of operators and methods
const QarUnicodeString Plus = "+", Minus = "-", Times = "*", Over = "/", Power = "**", Less = "<", Greater = ">",
                       LessOrEqual = "<=", GreaterOrEqual = ">=", And = "and", Or = "or", GetItem = "GetItem",
                       SetItem = "SetItem";

// Actions that share their name with another
constexpr QarIZebType_var (Context::*TypeOfWord)(Context::TypeWord) = &Context::MakeExprType;
constexpr QarIZebType_var (Context::*TypeOfName)(const QarUnicodeString&) = &Context::MakeExprType;
constexpr QarIZebTerm_var (Context::*DeclareWithValue)(const QarUnicodeString&, const QarIZebTerm_var&) =
    &Context::AddParamLocal;

QarIZebTerm* Variable(QarZebReading& reading, const QarZebCppParseType& name)
{
    return reading.Make(name, &Context::MakeExprVariable, reading.Tool(name), reading.IsReference(name));
}

QarIZebTerm* Negative(QarZebReading& reading, const QarZebCppParseType& minus, const QarZebCppParseType& value)
{
    return reading.Make(minus, &Context::MakeExprOperation, NULL_var, Minus, value.term);
}
}
}

%token LET SET LBRACE RBRACE
%token NAME PATH_NAME ASSIGNED_NAME FUNCTION_NAME RELATIVE_NAME OBJECT_NAME RELATIVE_OBJECT_NAME LIST_NAME
%token TYPE_REAL TYPE_INTEGER TYPE_STRING TYPE_BOOLEAN TYPE_VOID
%token DIR_IN DIR_OUT DIR_INOUT

/* Mode words, with which a text begins; nothing else may stand between them here. */
%token FORMULA_MODE CHECK_MODE CONSTRAINT_MODE RULE_MODE EQUATIONS_MODE
%token FORMULA_EDIT_MODE CONSTRAINT_EDIT_MODE CHECK_EDIT_MODE RULE_EDIT_MODE EQUATIONS_EDIT_MODE
%token SIGNATURE_MODE DICTIONARY_MODE

%token IF ELSE THEN FOR INSIDE WHILE
%token IMPLY OR AND POWER MEMBER
%token REAL_NUMBER STRING BOOLEAN INTEGER_NUMBER
%token NOT_EQUAL EQUAL GREATER_EQUAL LESS_EQUAL

%left OR
%left AND

%%

input
    : unit_list
    ;

unit_list
    : unit
    | unit_list unit
    ;

unit
    : check_definition
    | formula_definition
    | rule_definition
    | equations_definition
    | constraint_definition
    | edited_body
    | signature_definition
    | dictionary
    ;

/* Declarations */

basic_type
    : TYPE_INTEGER  { $$.code = Context::IntegerWord; }
    | TYPE_BOOLEAN  { $$.code = Context::BooleanWord; }
    | TYPE_REAL     { $$.code = Context::RealWord; }
    | TYPE_VOID     { $$.code = Context::VoidWord; }
    | TYPE_STRING   { $$.code = Context::StringWord; }
    ;

type_spec
    : basic_type    { $$.type = reading.Make($1, TypeOfWord, static_cast<Context::TypeWord>($1.code)); }
    | NAME          { $$.type = reading.Make($1, TypeOfName, reading.Name($1)); }
    ;

direction
    : DIR_IN        { $$.code = QarIZebArg::In; }
    | DIR_OUT       { $$.code = QarIZebArg::Out; }
    | DIR_INOUT     { $$.code = QarIZebArg::InOut; }
    ;

argument_list
    : %empty
    | argument_list ',' argument
    | argument
    ;

argument
    : plain_name ':' direction type_spec
        { reading.At($1).AddParamEx(reading.Name($1), static_cast<QarIZebArg::Mode>($3.code), $4.type); }
    ;

signature_tail
    : '(' argument_list ')' ':' type_spec   { reading.At($5).SetReturnedType($5.type); }
    ;

/* The name of what is declared has its parameters right behind it. */

rule_header
    : RULE_MODE plain_name signature_tail               { reading.Refuse($2); }
    | RULE_MODE FUNCTION_NAME signature_tail            { reading.At($2).MakeRule(reading.Name($2)); }
    ;

check_header
    : CHECK_MODE plain_name signature_tail              { reading.Refuse($2); }
    | CHECK_MODE FUNCTION_NAME signature_tail           { reading.At($2).MakeCheck(reading.Name($2)); }
    ;

constraint_header
    : CONSTRAINT_MODE plain_name signature_tail         { reading.Refuse($2); }
    | CONSTRAINT_MODE FUNCTION_NAME signature_tail      { reading.At($2).MakeConstraint(reading.Name($2)); }
    ;

formula_header
    : FORMULA_MODE plain_name signature_tail            { reading.Refuse($2); }
    | FORMULA_MODE FUNCTION_NAME signature_tail         { reading.At($2).MakeFormula(reading.Name($2)); }
    ;

equations_header
    : EQUATIONS_MODE plain_name signature_tail          { reading.Refuse($2); }
    | EQUATIONS_MODE FUNCTION_NAME signature_tail       { reading.At($2).MakeEquation(reading.Name($2)); }
    ;

signature_definition
    : SIGNATURE_MODE plain_name signature_tail          { reading.Refuse($2); }
    | SIGNATURE_MODE FUNCTION_NAME signature_tail       { reading.At($2).MakeSignature(reading.Name($2)); }
    ;

dictionary
    : DICTIONARY_MODE dictionary_entries
    ;

dictionary_entries
    : dictionary_entries dictionary_entry ';'
    | dictionary_entry ';'
    ;

dictionary_entry
    : plain_name signature_tail                         { reading.Refuse($1); }
    | FUNCTION_NAME signature_tail
        { reading.At($1).MakeListSignature(reading.Name($1)); reading.Context().ClearParamExs(); }
    | MEMBER plain_name signature_tail                  { reading.Refuse($2); }
    | MEMBER FUNCTION_NAME signature_tail
        { reading.At($2).MakeListSignatureMethode(reading.Name($2)); reading.Context().ClearParamExs(); }
    | '*' plain_name signature_tail                     { reading.Refuse($2); }
    | '*' FUNCTION_NAME signature_tail
        { reading.At($2).MakeListSignatureEvent(reading.Name($2)); reading.Context().ClearParamExs(); }
    ;

/* Definitions and bodies */

rule_definition
    : rule_header LBRACE rule_body RBRACE
        {
            reading.Context().LinkRuleBody($3.term);
            reading.Context().ClearParamExs();
        }
    ;

check_definition
    : check_header LBRACE check_body RBRACE
        {
            reading.At($3).LinkCheckBody($3.term);
            reading.Context().ClearParamExs();
        }
    ;

constraint_definition
    : constraint_header LBRACE constraint_body RBRACE
        {
            reading.At($3).LinkCheckBody($3.term);
            reading.Context().ClearParamExs();
        }
    ;

formula_definition
    : formula_header LBRACE formula_body RBRACE
        {
            reading.At($3).LinkFormulaBody($3.term);
            reading.Context().ClearParamExs();
        }
    ;

equations_definition
    : equations_header LBRACE equations_body RBRACE
        {
            reading.At($3).LinkEquationBody($3.term);
            reading.Context().ClearParamExs();
        }
    ;

edited_body
    : FORMULA_EDIT_MODE formula_body        { reading.At($2).MakeFormulaEdit($2.term); }
    | CHECK_EDIT_MODE check_body            { reading.At($2).MakeCheckEdit($2.term); }
    | CONSTRAINT_EDIT_MODE constraint_body  { reading.At($2).MakeCheckEdit($2.term); }
    | EQUATIONS_EDIT_MODE equations_body    { reading.At($2).MakeEquationEdit($2.term); }
    | RULE_EDIT_MODE rule_body              { reading.Context().MakeRuleEdit($2.term); }
    ;

plain_name
    : NAME
    | PATH_NAME
    ;

formula_body
    : expression
    ;

rule_body
    : statements
        { $$.term = reading.Make($1, &Context::MakeBloc, 1); reading.Context().CloseParameterList(); }
    ;

equations_body
    : equation_list
        { $$.term = reading.Make($1, &Context::MakeBloc, 0); reading.Context().CloseParameterList(); }
    ;

equation_list
    : equation_list ';' equation    { reading.Context().AddParameter($3.term, 0); }
    | equation                      { reading.Context().OpenParameterList(); reading.Context().AddParameter($1.term, 0); }
    ;

equation
    : NAME ':' type_spec
        {
            reading.At($1).AddParamEx(reading.Name($1), QarIZebArg::Undefined, $3.type);
            $$.term = Variable(reading, $1);
        }
    | condition
    ;

check_body
    : implication
    | condition
    ;

/* Statements */

statements
    : %empty                        { $$ = {}; reading.Context().OpenParameterList(); }
    | statement_list
    ;

statement_list
    : statement_list statement      { if ($2.term) reading.Context().AddParameter($2.term, 0); }
    | statement
        { reading.Context().OpenParameterList(); if ($1.term) reading.Context().AddParameter($1.term, 0); }
    ;

branch
    : block_open statement_list block_close
        { $$.term = reading.Make($1, &Context::MakeBloc, 0); reading.Context().CloseParameterList(); }
    | simple_statement
        {
            reading.Context().OpenParameterList();
            reading.Context().AddParameter($1.term, 0);
            $$.term = reading.Make($1, &Context::MakeBloc, 0);
            reading.Context().CloseParameterList();
        }
    ;

else_part
    : ELSE branch
        { $$.term = reading.Make($1, &Context::MakeExprIfThenElse, Forms::Else, NULL_var, $2.term, NULL_var); }
    | ELSE IF condition branch
        { $$.term = reading.Make($1, &Context::MakeExprIfThenElse, Forms::ElseIf, $3.term, $4.term, NULL_var); }
    | ELSE IF condition branch else_part
        { $$.term = reading.Make($1, &Context::MakeExprIfThenElse, Forms::ElseIfElse, $3.term, $4.term, $5.term); }
    ;

statement
    : simple_statement
    | IF condition branch
        { $$.term = reading.Make($1, &Context::MakeExprIfThenElse, Forms::IfThen, $2.term, $3.term, NULL_var); }
    | IF condition branch else_part
        { $$.term = reading.Make($1, &Context::MakeExprIfThenElse, Forms::IfThenElse, $2.term, $3.term, $4.term); }
    | FOR variable INSIDE arith
        { reading.At($2).CheckLoopVariable($2.term, $4.term); }
      branch
        { $$.term = reading.Make($1, &Context::MakeExprFor, $2.term, $4.term, $6.term, 0); }
    | FOR variable WHILE
        { reading.At($2).CheckLoopVariable($2.term, NULL_var); }
      condition branch
        { $$.term = reading.Make($1, &Context::MakeExprFor, $2.term, $5.term, $6.term, 1); }
    | let_declaration
    ;

implication
    : IF condition THEN condition
        { $$.term = reading.Make($1, &Context::MakeExprIfThenDeclarative, $2.term, $4.term); }
    | condition IMPLY condition
        { $$.term = reading.Make($2, &Context::MakeExprIfThenDeclarative, $1.term, $3.term); }
    ;

expression
    : condition
    ;

simple_statement
    : SET ASSIGNED_NAME '=' expression
        {
            QarIZebTerm* target = Variable(reading, $2);
            $$.term = reading.Make($2, &Context::MakeExprSet, target, $4.term, true);
        }
    | ASSIGNED_NAME '=' expression
        {
            QarIZebTerm* target = Variable(reading, $1);
            $$.term = reading.Make($1, &Context::MakeExprAffectation, target, $3.term);
        }
    | function_call
    | method_call
    | method_call '=' expression
        { $$.term = reading.Make($1, &Context::MakeExprAffectation, $1.term, $3.term); }
    | attribute_access '=' expression
        { $$.term = reading.Make($1, &Context::MakeExprAffectation, $1.term, $3.term); }
    | LIST_NAME '[' expression ']' '=' expression
        {
            QarIZebTerm* list = Variable(reading, $1);
            reading.Context().OpenParameterList();
            reading.Context().AddParameter($6.term, 0);
            reading.Context().AddParameter($3.term, 0);
            $$.term = reading.Make($1, &Context::MakeExprMethod, list, SetItem);
            reading.Context().CloseParameterList();
        }
    ;

/* Conditions and comparisons */

condition
    : condition AND condition
        { $$.term = reading.Make($2, &Context::MakeExprPredicateOperation, $1.term, And, $3.term); }
    | condition OR condition
        { $$.term = reading.Make($2, &Context::MakeExprPredicateOperation, $1.term, Or, $3.term); }
    | comparison
    ;

comparison
    : arith '>' arith           { $$.term = reading.Make($2, &Context::MakeExprComparator, $1.term, Greater, $3.term); }
    | arith '<' arith           { $$.term = reading.Make($2, &Context::MakeExprComparator, $1.term, Less, $3.term); }
    | arith EQUAL arith         { $$.term = reading.Make($2, &Context::MakeExprComparison, $1.term, $3.term, true); }
    | arith NOT_EQUAL arith     { $$.term = reading.Make($2, &Context::MakeExprComparison, $1.term, $3.term, false); }
    | arith LESS_EQUAL arith    { $$.term = reading.Make($2, &Context::MakeExprComparator, $1.term, LessOrEqual, $3.term); }
    | arith GREATER_EQUAL arith
        { $$.term = reading.Make($2, &Context::MakeExprComparator, $1.term, GreaterOrEqual, $3.term); }
    | arith
    ;

constraint_body
    : arith '>' number          { $$.term = reading.Make($2, &Context::MakeExprComparator, $1.term, Greater, $3.term); }
    | arith '<' number          { $$.term = reading.Make($2, &Context::MakeExprComparator, $1.term, Less, $3.term); }
    | arith EQUAL number        { $$.term = reading.Make($2, &Context::MakeExprComparison, $1.term, $3.term, true); }
    | arith NOT_EQUAL number    { $$.term = reading.Make($2, &Context::MakeExprComparison, $1.term, $3.term, false); }
    | arith LESS_EQUAL number   { $$.term = reading.Make($2, &Context::MakeExprComparator, $1.term, LessOrEqual, $3.term); }
    | arith GREATER_EQUAL number
        { $$.term = reading.Make($2, &Context::MakeExprComparator, $1.term, GreaterOrEqual, $3.term); }
    ;

/* Values. -a*b is -(a*b), but a minus behind "*", "/" or "**" takes only its operand. */

arith
    : signed_product
    | arith '+' signed_product  { $$.term = reading.Make($2, &Context::MakeExprOperation, $1.term, Plus, $3.term); }
    | arith '-' signed_product  { $$.term = reading.Make($2, &Context::MakeExprOperation, $1.term, Minus, $3.term); }
    ;

signed_product
    : product
    | '-' signed_product        { $$.term = Negative(reading, $1, $2); }
    ;

product
    : power
    | product '*' factor        { $$.term = reading.Make($2, &Context::MakeExprOperation, $1.term, Times, $3.term); }
    | product '/' factor        { $$.term = reading.Make($2, &Context::MakeExprOperation, $1.term, Over, $3.term); }
    ;

factor
    : power
    | '-' factor                { $$.term = Negative(reading, $1, $2); }
    ;

power
    : operand
    | power POWER exponent      { $$.term = reading.Make($2, &Context::MakeExprOperation, $1.term, Power, $3.term); }
    ;

exponent
    : operand
    | '-' exponent              { $$.term = Negative(reading, $1, $2); }
    ;

operand
    : '(' condition ')'         { $$ = $2; }
    | function_call
    | method_call
    | attribute_access
    | variable
    | unsigned_literal
    | indexed_element
    ;

function_call
    : FUNCTION_NAME paren_arguments
        {
            $$.term = reading.Make($1, &Context::MakeExprFunction, reading.Text($1));
            reading.Context().CloseParameterList();
        }
    ;

object_ref
    : OBJECT_NAME               { $$.term = Variable(reading, $1); }
    | unsigned_literal
    | RELATIVE_OBJECT_NAME      { $$.term = Variable(reading, $1); }
    ;

ref_method_call
    : object_ref MEMBER FUNCTION_NAME paren_arguments
        {
            $$.term = reading.Make($3, &Context::MakeExprMethod, $1.term, reading.Text($3));
            reading.Context().CloseParameterList();
        }
    ;

attribute_name
    : OBJECT_NAME
    | NAME
    | ASSIGNED_NAME
    ;

ref_attribute
    : object_ref MEMBER attribute_name
        { $$.term = reading.Make($3, &Context::MakeExprAttribute, $1.term, reading.Text($3)); }
    | object_ref MEMBER STRING
        { $$.term = reading.Make($3, &Context::MakeExprAttribute, $1.term, reading.Literal()); }
    ;

chain_base
    : attribute_access
    | method_call
    | function_call
    ;

method_call
    : ref_method_call
    | chain_base MEMBER FUNCTION_NAME paren_arguments
        {
            $$.term = reading.Make($3, &Context::MakeExprMethod, $1.term, reading.Text($3));
            reading.Context().CloseParameterList();
        }
    ;

attribute_access
    : ref_attribute
    | chain_base MEMBER NAME
        { $$.term = reading.Make($3, &Context::MakeExprAttribute, $1.term, reading.Text($3)); }
    | chain_base MEMBER STRING
        { $$.term = reading.Make($3, &Context::MakeExprAttribute, $1.term, reading.Literal()); }
    ;

variable
    : plain_name                { $$.term = Variable(reading, $1); }
    | RELATIVE_NAME             { $$.term = Variable(reading, $1); }
    ;

unsigned_literal
    : STRING
        { $$.term = reading.Make($1, &Context::MakeExprString, reading.Literal()); }
    | unsigned_number
    | BOOLEAN                   { $$.term = reading.Make($1, &Context::MakeExprBoolean, $1.code); }
    ;

number
    : unsigned_number
    | negative_number
    ;

negative_number
    : '-' unsigned_number       { $$.term = Negative(reading, $1, $2); }
    ;

unsigned_number
    : REAL_NUMBER NAME          { $$.term = reading.Make($2, &Context::MakeExprDim, $1.number, reading.Text($2)); }
    | INTEGER_NUMBER NAME       { $$.term = reading.Make($2, &Context::MakeExprDim, $1.number, reading.Text($2)); }
    | INTEGER_NUMBER            { $$.term = reading.Make($1, &Context::MakeExprReal, $1.number); }
    | REAL_NUMBER               { $$.term = reading.Make($1, &Context::MakeExprReal, $1.number); }
    ;

indexed_element
    : LIST_NAME '[' expression ']'
        {
            QarIZebTerm* list = Variable(reading, $1);
            reading.Context().OpenParameterList();
            reading.Context().AddParameter($3.term, 0);
            $$.term = reading.Make($1, &Context::MakeExprMethod, list, GetItem);
            reading.Context().CloseParameterList();
        }
    ;

paren_arguments
    : '(' argument_values ')'
    | '(' ')'                   { reading.Context().OpenParameterList(); }
    ;

argument_values
    : argument_values ',' expression
        { reading.Context().AddParameter($3.term, 0); }
    | expression
        { reading.Context().OpenParameterList(); reading.Context().AddParameter($1.term, 0); }
    ;

/* Local variables */

let_declaration
    : LET ASSIGNED_NAME '=' expression
        {
            reading.Context().NoteStart(reading.TextBehind($3));
            $$.term = reading.Make($2, DeclareWithValue, reading.Name($2), $4.term);
        }
    | LET let_names '(' plain_name ')'
        {
            const QarListValQarUnicodeString names = reading.At($4).GetLocalVarsToAdd();
            for (const QarUnicodeString& name : names)
                reading.Context().AddParameter(reading.Context().AddParamLocal(name, reading.Tool($4)), 1);
            reading.Context().ResetLocalVarsToAdd();
            $$.term = nullptr;
        }
    | LET let_names '(' plain_name ')' '=' expression
        { reading.At($6).RefuseTypedStart(reading.Tool($4), $7.term, reading.TextBehind($6)); }
    | LET let_names ':' ASSIGNED_NAME '=' expression
        { reading.At($3).RefuseTypedStart(reading.Tool($4), $6.term, reading.TextBehind($5)); }
    ;

let_names
    : let_names ',' let_name
    | let_name
    ;

let_name
    : FUNCTION_NAME             { reading.Context().AddLocalVariableName(reading.Name($1)); }
    | NAME                      { reading.Context().AddLocalVariableName(reading.Name($1)); }
    ;

block_open
    : LBRACE                    { reading.Context().StartBlock(); }
    ;

block_close
    : RBRACE                    { reading.Context().EndBlock(); }
    ;

%%

static int yyreport_syntax_error(const yypcontext_t* place, QarZebReading& reading)
{
    yysymbol_kind_t expected[YYNTOKENS];
    const auto end = expected + yypcontext_expected_tokens(place, expected, YYNTOKENS);
    reading.RefuseWord([&](int kind) { return std::find(expected, end, YYTRANSLATE(kind)) != end; });
}
