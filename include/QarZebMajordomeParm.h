#pragma once

#include "QarIParmPublisher.h"
#include "QarIZebParm.h"
#include "QarZebCandidateNames.h"
#include "QarZebMajordome.h"
#include "QarZebShownNames.h"

#include <optional>

// A parameter that can't keep a value which a text gives it, and the type of one that could.
struct QarZebUnfitParameter {
    QarIZebParm_var parameter; // null when there is none
    QarIZebType_var neededType;
};

// For texts about the parameters of a document. It gets all that a text may name, and tells afterwards what it names.
//
// Many texts can be parsed with one majordome. It tells of the last one. A new one for each text costs hardly more,
// however many candidates there are: all majordomes share the names that were read (QarZebCandidateNames).
class QarZebMajordomeParm : public QarZebMajordome
{
  public:
    // The candidates, which may be null, must outlive it. They go by their names as seen from the publisher, or,
    // without `byName`, by their places: a1, a2 and so on. The few others follow them.
    QarZebMajordomeParm(const QarListValQarBaseUnknown_var* candidates, QarZeb::Boolean byName,
                        const QarIParmPublisher_var& publisher, const QarListValQarBaseUnknown_var& others = {});
    QarZebMajordomeParm(const QarZebMajordomeParm&) = delete;

    QarIZebFvar_var FindParameter(const QarUnicodeString& name, int position, int decoded) override;
    QarIZebFvar_var FindRelativeParameter(const QarUnicodeString& name, int position) override;
    QarZeb::Boolean IsKanjiAsked() const override;

    // The k-th name that was found in the text is called "#k_", both in the signature and in the renamed text. Null
    // when the term is no expression.
    QarIZebSignature_var DeduceSignature(const QarIZebTerm_var& term, const QarIZebType_var& result) override;
    QarListValQarBaseUnknown_var* DeduceParms() override;
    QarUnicodeString OperateRename(const QarUnicodeString& text, int prefix) override;
    QarUnicodeString TextRenamed() const override { return renamedText_; }

    int SetExpectedType(const QarIZebFvar_var& variable, const QarIZebType_var& type) override;
    QarZeb::Boolean IsSupporting(const QarIZebFvar_var& variable, const QarIZebType_var& type) override;
    QarIAttributesDescription_var FindAttributesDescription(const QarIZebFvar_var& variable,
                                                            const QarUnicodeString& attribute,
                                                            QarAttributeInfos*& information) override;
    QarIZebType_var MainType(const QarIZebFvar_var& variable) override;
    QarIZebType_var VariableType(const QarIZebFvar_var& variable) override;

    // The text was taken before, perhaps by a former version.
    void ReadFormerText() { isNewText_ = false; }
    // The text comes instead of one that shows these names: each goes on to mean what it is shown for, unless only
    // others of that name are candidates while its document is open. A former text keeps all that it shows.
    void ReadAsShown(const QarZebShownNames& shown) { shown_ = shown; }
    const QarIParmPublisher_var& Publisher() const { return publisher_; }
    bool IsByName() const { return byName_; }
    // Whether each name of the text means one parameter. The error manager hears of one that may mean several.
    bool IsClear() const;
    QarIZebFvar_var FindHolder(const QarUnicodeString& name) override;
    QarIZebParm_var ParameterOf(const QarIZebTerm_var& variable) override;

    void NoteUnfit(const QarIZebFvar_var& variable, const QarIZebType_var& type) override;
    const QarZebUnfitParameter& Unfit() const { return unfit_; }

    // Which parameter a text means by "a1", "a2" and so on that names its parameters by their places. 0 for other
    // names.
    static int PlaceNamed(const QarUnicodeString& name);

    // Forgets the last text, except its renamed one.
    virtual void CleanMajordome();

  protected:
    void CompareNames(QarZebSpelling& spelling) override;

    // A name that was found.
    struct Used {
        QarIZebFvar_var variable;
        QarIZebParm_var parameter; // null when it stands for something else
        QarUnicodeString newName;
    };

    // Names that were found, by their places from 0.

    // Finds what the name means, and gives its place among these; -1 when it means nothing that the text may name.
    virtual int UseName(const QarUnicodeString& name);
    int FindUsed(const QarUnicodeString& name) const { return usedNames_.Find(name, Form()); }
    // With the name "#k_" unless another one is given.
    int Use(const QarUnicodeString& name, const QarIZebType_var& type, QarIZebArg::Mode mode,
            const QarIZebParm_var& parameter, const QarUnicodeString& newName = "");
    // The parameter that "a1", "a2" and so on stands for. Null in a text that calls parameters by their names.
    QarIZebParm_var FindPlace(const QarUnicodeString& name) const;
    // What a reader of the document finds by that name, or by the path or number that he is shown, if the text may name
    // it. Asked where no candidate has the name, or others have it, too.
    virtual QarIZebParm_var FindInDocument(const QarUnicodeString& name);
    // Whether it is the variable or the result of a law.
    static bool IsFormalParameter(const QarISpecObject_var& parameter);
    // Notes that the text names it there.
    QarIZebFvar_var Refer(int place, const QarUnicodeString& name, int position);
    // Null for a constant or a local variable.
    const Used* Find(const QarIZebFvar_var& variable) const;
    bool IsNewText() const { return isNewText_; }

  private:
    struct Reference {
        int position, length, place;
    };

    QarIZebParm_var FindCandidate(const QarUnicodeString& name);
    QarIZebParm_var FindMeant(const QarUnicodeString& name, const QarIZebParm_var& candidate);
    QarIZebParm_var FindShown(const QarUnicodeString& name, const QarIZebParm_var& candidate);
    QarIZebParm_var FindBeside(const QarIZebParm_var& referred, const QarUnicodeString& name);
    bool IsReferred(const QarIZebParm_var& parameter);
    QarIZebArg::Mode ModeFor(const QarIZebParm_var& parameter) const;
    QarIZebParm_var FindRelative(const QarUnicodeString& key) const;
    void SettleType(const Used& used);
    bool IsCompatible(const Used& used, const QarIZebType_var& type) const;

    const QarListValQarBaseUnknown_var& candidates_;
    const QarListValQarBaseUnknown_var others_;
    QarZebCandidateNames namesOfOthers_;
    bool byName_, isNewText_ = true;
    bool isDeclaring_ = false; // the name that is looked up
    QarIParmPublisher_var publisher_;
    QarZebShownNames shown_;

    std::vector<Used> used_;
    QarZebNameIndex usedNames_;
    QarZebKeyIndex<const QarBaseUnknown*> usedVariables_;
    std::vector<Reference> references_;
    std::optional<QarListValQarBaseUnknown_var> referred_; // to by the text, once somebody has asked
    QarListValQarUnicodeString unclearNames_;              // also of others than the text has
    QarListValQarBaseUnknown_var parameters_;              // of the signature
    QarUnicodeString renamedText_;
    QarZebUnfitParameter unfit_;
};
