#include "ExpressionGrammar.h"
#include "QarAssertion.h"
#include "QarZEBExpressionParseContext.h"
#include "QarZebMajordomeArg.h"
#include "QarZebScanner.h"
#include "QarZebTermFactory.h"

// The term factory: signatures as texts.

QarZebParseError* QarZebTermFactory::ParseSignature(const QarUnicodeString& name, const QarUnicodeString& declaration,
                                                    QarIZebSignature_var& signature) const
{
    QarZebMajordomeArg majordome;
    QarZEBExpressionParseContext context(*this, majordome);
    signature = NULL_var;
    if (context.ParseSignature(name + " " + declaration, signature)) return nullptr;
    signature = NULL_var;
    return context.GetParseError()->Clone();
}

QarZebParseError* QarZebTermFactory::ParseDictionary(const QarUnicodeString& text,
                                                     QarListValQarBaseUnknown_var*& signatures) const
{
    QAR_ASSERT(signatures);
    QarZebMajordomeArg majordome;
    QarZEBExpressionParseContext context(*this, majordome);
    QarListValQarBaseUnknown_var* parsed = nullptr;
    const bool isParsed = context.ParseDictionary(text, parsed);
    // Those before an error, too.
    for (const QarBaseUnknown_var& signature : *parsed) signatures->Append(signature);
    return isParsed ? nullptr : context.GetParseError()->Clone();
}

namespace
{
// As a declaration has to write it.
QarUnicodeString Written(const QarUnicodeString& name)
{
    QarZebCppParseType word;
    const bool isPlain = QarZebScanner(name).NextWord(word) == NAME && word.length == name.GetLengthInChar();
    return isPlain ? name : "`" + name + "`";
}
} // namespace

QarUnicodeString QarZebTermFactory::ComputeInternalSignature(const QarIZebSignature_var& signature) const
{
    QAR_ASSERT(signature);
    const auto* arguments = signature->Prototype();
    QarUnicodeString text = "(";
    if (!arguments) return text;
    for (const QarIZebArg_var argument : *arguments) {
        const QarIZebArg::Mode mode = argument->GetMode();
        if (text.GetLengthInChar() > 1) text += ",";
        text += Written(argument->Name()) + " :  ";
        text += mode == QarIZebArg::In ? "#In " : mode == QarIZebArg::Out ? "#Out " : "#InOut ";
        text += Written(argument->Type()->Name());
    }
    return text + ") : " + Written(signature->ReturnedArg()->Type()->Name()) + "\n";
}
