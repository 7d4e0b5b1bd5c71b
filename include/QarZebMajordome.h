#pragma once

#include "QarIAttributesDescription.h"
#include "QarIZebFvar.h"
#include "QarIZebParm.h"
#include "QarIZebSignature.h"
#include "QarIZebType.h"
#include "QarZebNameIndex.h"
#include "QarZebParseException.h"
#include "QarZebSetting.h"

#include <vector>

class QarZebSpelling;

// Tells a parse what the names of its text mean. Lives on the stack of whoever has a text parsed, and keeps what was
// found out: the variables, the signature, the text with its names replaced. This one knows the local variables of the
// text and the constants of the language; derived ones know parameters.
class QarZebMajordome
{
  public:
    QarZebMajordome() = default;
    // Takes over only what GetInformation gives.
    QarZebMajordome(const QarZebMajordome& other) : information_(other.information_) {}
    QarZebMajordome& operator=(const QarZebMajordome&) = delete;
    virtual ~QarZebMajordome() = default;

    // Names. `position` is that of the name in the parsed text. A name between back quotes reaches the parser as a
    // placeholder; decoded not 0: the name isn't one. All give null for an unknown name.

    virtual QarIZebFvar_var FindLocalParameter(const QarUnicodeString& name, int position, int decoded);
    virtual QarIZebFvar_var FindParameter(const QarUnicodeString& name, int position, int decoded);
    virtual QarIZebFvar_var FindRelativeParameter(const QarUnicodeString& name, int position);
    // The name as it is declared and found: without its back quotes, if it stands in any, which gives True. A name with
    // further ones inside keeps them all, so that nothing is found by it.
    QarZeb::Boolean DecodeParameterName(const QarUnicodeString& name, int position, QarUnicodeString& decoded) const;
    // As the user wrote it, with back quotes.
    virtual QarUnicodeString GetRealName(const QarUnicodeString& name, int position) const;
    virtual QarZeb::Boolean IsKanjiAsked() const { return QarZeb::False; }
    // The known name that is meant by an unknown one, as the text has to write it. Empty when that can't be told.
    QarUnicodeString FindMeantName(const QarUnicodeString& unknown);

    // What is refused in a new text. Stored texts may go on with it.

    // What has the name already, so that no new local variable can get it. Null when the name is free.
    virtual QarIZebFvar_var FindHolder(const QarUnicodeString&) { return NULL_var; }
    // Whether the text may assign a value to the term.
    virtual bool MaySet(const QarIZebTerm_var&) { return true; }
    // The parameter that the text names there. Null for anything else.
    virtual QarIZebParm_var ParameterOf(const QarIZebTerm_var&) { return NULL_var; }

    // The signature of the expression, and the parameters for its arguments, as a new list for the caller.

    virtual void SetSignature(const QarIZebSignature_var& signature, QarListValQarBaseUnknown_var* variables);
    virtual QarIZebSignature_var DeduceSignature(const QarIZebTerm_var& term, const QarIZebType_var& result);
    virtual QarListValQarBaseUnknown_var* DeduceParms();
    // Notes what a body calls: the flags of all signatures end up in the body's own.
    void DeduceSignatureInfo(const QarIZebSignature_var& called);
    unsigned int GetInformation() const { return information_; }
    void SetInvalid() { information_ |= QarZebSigInfoInvalid; }

    // The text without its first `prefix` characters, with its names replaced; also kept.
    virtual QarUnicodeString OperateRename(const QarUnicodeString& text, int prefix);
    virtual QarUnicodeString TextRenamed() const { return QarUnicodeString(); }

    // Variables that hold an object get their type from their use.

    // Not 0 when the variable can have the type.
    virtual int SetExpectedType(const QarIZebFvar_var&, const QarIZebType_var&) { return 0; }
    virtual QarZeb::Boolean IsSupporting(const QarIZebFvar_var&, const QarIZebType_var&) { return QarZeb::False; }
    // The type that knows the attribute, and what it knows, for the caller to delete; both null without.
    virtual QarIAttributesDescription_var FindAttributesDescription(const QarIZebFvar_var& variable,
                                                                    const QarUnicodeString& attribute,
                                                                    QarAttributeInfos*& information);
    virtual QarZeb::Boolean SupportsMultiType() const { return QarZeb::True; }
    virtual QarIZebType_var MainType(const QarIZebFvar_var&) { return NULL_var; }
    virtual QarIZebType_var VariableType(const QarIZebFvar_var&) { return NULL_var; }

    // Called when the text gives the variable a value that it can't keep. A variable of that type could.
    virtual void NoteUnfit(const QarIZebFvar_var&, const QarIZebType_var&) {}

    // Reading the text

    // With usual spaces between its words.
    const QarUnicodeString& Text() const { return text_; }
    // Gives the text that the scanner reads, of the same length: without what stands in texts, comments and quoted
    // names. Null, or the error of what isn't closed, for the caller to release. Its line counts from character
    // `firstTyped`.
    QarZebParseException* PreprocessString(const QarUnicodeString& text, QarUnicodeString& scanned, int firstTyped = 0);
    // The next text literal, in order.
    QarUnicodeString GetCurrentConstant();

    // Local variables, which live as long as their block.

    void AddLocalParam(const QarIZebFvar_var& variable);
    QarListValQarBaseUnknown_var* LocalParams() { return &locals_; }
    // Whether a loop of the text counts with it, so that it stays whole.
    bool CountsLoop(const QarIZebFvar_var& variable) const;
    void StartBlock() { blocks_.push_back(locals_.Size()); }
    void EndBlock();

  protected:
    // Compares a wrong name with each name that the text may use.
    virtual void CompareNames(QarZebSpelling& spelling);
    // Makes it as new, apart from the text.
    void ForgetParse();
    // What `find` gives for a name of the text, which may mean one that is written in another form.
    template <class Find>
    QarIZebFvar_var FindInForms(const QarUnicodeString& name, const Find& find)
    {
        return QarFindInForms(name, [&](QarNameForm form) {
            const QarZebSetting present(form_, form);
            return find();
        });
    }
    // The form in which names are looked up now: FindInForms sets it.
    QarNameForm Form() const { return form_; }
    // Null when none is in sight.
    QarIZebFvar_var FindLocalVariable(const QarUnicodeString& name) const;
    // How many characters of the text the name takes there.
    int LengthInText(const QarUnicodeString& name, int position) const;

    unsigned int information_ = QarZebSigInfoInternal;

  private:
    // A text literal or quoted name, with what delimits it.
    struct Piece {
        int position, length;
    };
    QarZebParseException* RefuseInches(std::size_t quote, int firstTyped);
    const Piece* FindQuotedName(int position) const;
    void KeepLocals(int count);

    QarListValQarBaseUnknown_var locals_;
    QarZebNameIndex localNames_;
    QarNameForm form_ = QarNameForm::AsWritten;
    std::vector<int> blocks_; // number of local variables before each open one

    QarUnicodeString text_;
    std::vector<Piece> literals_, quotedNames_; // in order
    std::size_t nextLiteral_ = 0;
};
