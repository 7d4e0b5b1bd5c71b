/*
 * Reads signatures from texts and writes them as texts. Each of the two parsing methods sets up
 * its own majordome and context, and returns null on success or else a copy of the error. The
 * other direction builds the declaration piece by piece and puts names into back quotes where the
 * scanner wouldn't read them as one plain name.
 */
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
    // Whatever the failed parse has put there is dropped, so an error comes with an empty
    // signature.
    signature = NULL_var;
    // A copy, because the context ends with this method.
    return context.GetParseError()->Clone();
}

QarZebParseError* QarZebTermFactory::ParseDictionary(const QarUnicodeString& text,
                                                     QarListValQarBaseUnknown_var*& signatures) const
{
    // The list has to exist already: the parsed signatures are added behind those it holds.
    QAR_ASSERT(signatures);
    QarZebMajordomeArg majordome;
    QarZEBExpressionParseContext context(*this, majordome);
    QarListValQarBaseUnknown_var* parsed = nullptr;
    // The loop below reads the list after a failure too, so the context has to set it in both
    // cases.
    const bool isParsed = context.ParseDictionary(text, parsed);
    // After an error, these are the signatures that stand before it.
    for (const QarBaseUnknown_var& signature : *parsed) signatures->Append(signature);
    return isParsed ? nullptr : context.GetParseError()->Clone();
}

namespace
{
// "#1_" and the like, which most texts have. No word of the language has a digit or an underscore.
bool IsNumbered(std::u16string_view name)
{
    // True for "#12_", false for "#" alone and for "#a1".
    constexpr std::u16string_view numbers = u"0123456789_";
    return name.size() > 1 && name[0] == u'#' && name.find_first_not_of(numbers, 1) == name.npos;
}

// Adds the name, in back quotes unless a declaration can have it without.
void Write(const QarUnicodeString& name, std::u16string& declaration)
{
    QarZebCppParseType word;
    // The scanner has to find a NAME that is as long as the whole text. A keyword has another
    // kind, and where more stands behind the first word, the lengths differ. Numbered names are
    // let through without a scanner.
    const bool isPlain = IsNumbered(name.Units()) ||
                         (QarZebScanner(name).NextWord(word) == NAME && word.length == name.GetLengthInChar());
    if (!isPlain) declaration += u'`';
    declaration += name.Units();
    if (!isPlain) declaration += u'`';
}
} // namespace

QarUnicodeString QarZebTermFactory::ComputeInternalSignature(const QarIZebSignature_var& signature) const
{
    QAR_ASSERT(signature);
    const auto* arguments = signature->Prototype();
    // An input a of type Real and a Boolean result give "(a :  #In Real) : Boolean" and a line
    // break.
    std::u16string text = u"(";
    if (!arguments) return "(";
    for (const QarIZebArg_var argument : *arguments) {
        const QarIZebArg::Mode mode = argument->GetMode();
        // More than the opening bracket means that an argument stands there already.
        if (text.size() > 1) text += u',';
        Write(argument->Name(), text);
        text += mode == QarIZebArg::In ? u" :  #In " : mode == QarIZebArg::Out ? u" :  #Out " : u" :  #InOut ";
        Write(argument->Type()->Name(), text);
    }
    text += u") : ";
    Write(signature->ReturnedArg()->Type()->Name(), text);
    text += u'\n';
    return QarUnicodeString(std::u16string_view(text));
}
