#pragma once

#include "LinearLaw.h"
#include "QarIZebRelationExp.h"
#include "QarNameForms.h"
#include "QarZebRelationFactory.h"

// The relations of a document as the user writes them, with its actions and reactions. New ones lie in its relation
// set; those of a document from elsewhere can lie deeper.
//
// Nothing is made or changed by what throws. A relation that can't be active is made all the same; the error manager
// hears why.
class DocumentRelations
{
  public:
    explicit DocumentRelations(const QarISpecObject_var& root) : root_(root) {}

    // Oldest first.
    QarListValQarISpecObject_var All() const;
    // Null when there is none; of several, the one in the relation set.
    QarISpecObject_var Find(const QarUnicodeString& name, QarNameForm form = QarNameForm::Any) const;

    // What holds the text: for a reaction its action, which may be null.
    static QarIZebRelationExp_var WithText(const QarISpecObject_var& feature);

    // The one to which a parameter belongs, such as its activity. Null for the document's own parameters.
    static QarISpecObject_var OwnerOf(const QarISpecObject_var& parameter);

    // The symmetric relations that tie a parameter; none for anything else. They do nothing without it.
    static QarListValQarISpecObject_var SymmetricWith(const QarIZebParm_var& parameter);

    void AddFormula(const QarIZebParm_var& output, const QarUnicodeString& body) const;
    QarIZebRelationExp_var AddRule(const QarUnicodeString& body) const;
    void AddCheck(const QarUnicodeString& body) const;
    // That it will get.
    QarUnicodeString NameOfNextCheck() const;
    void AddConstraint(const QarUnicodeString& body) const;
    void AddLaw(const QarIZebParm_var& variable, const QarIZebParm_var& result, const QarUnicodeString& body) const;
    void AddSymmetric(const QarIZebParm_var& output, const QarIZebParm_var& input, const LinearLaw& law) const;
    void AddTable(const QarUnicodeString& file) const;
    void AddAction(const QarUnicodeString& name, const QarUnicodeString& arguments, const QarUnicodeString& body) const;
    void AddReaction(const QarIZebParm_var& parameter, const QarUnicodeString& body) const;
    void Modify(const QarISpecObject_var& feature, const QarUnicodeString& body) const;

    // "RELATION: BODY", and for one with a parameter of its own to compute "RELATION: NAME = BODY". A design table has
    // its file as body. Behind the name it says whether the relation is switched off. For actions see ShowAction.
    QarUnicodeString Show(const QarISpecObject_var& feature) const;

  private:
    QarZebRelationFactory& Factory() const;
    QarIZebRelationExp_var Make(const QarZebParsedBody& text) const;
    void Place(const QarISpecObject_var& feature) const;

    const QarISpecObject_var root_;
};
