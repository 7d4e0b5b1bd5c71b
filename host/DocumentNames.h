#pragma once

#include "DocumentRelations.h"
#include "DocumentScripts.h"
#include "QarIDesignTable.h"
#include "Refused.h"

// What the names mean with which commands begin. "Find…" gives null where there is no such thing, "Get…" throws
// Refused.
class DocumentNames
{
  public:
    explicit DocumentNames(const QarISpecObject_var& root) : root_(root), relations_(root), scripts_(root) {}

    // Of the document, or of one of its relations.
    QarIZebParm_var FindParameter(const QarUnicodeString& name) const;
    QarIZebParm_var GetParameter(const QarUnicodeString& name, const std::string& wayOut = "") const;
    // A parameter, relation or script of the document; actions and reactions are relations here.
    QarISpecObject_var Find(const QarUnicodeString& name) const;
    QarISpecObject_var Get(const QarUnicodeString& name) const;
    QarISpecObject_var GetRelation(const QarUnicodeString& name) const;
    QarIDesignTable_var GetTable(const QarUnicodeString& name) const;

    // Throws Refused for a name that is taken, but not by the renamed feature itself. `declaration`: of a new
    // parameter; tells how the present one takes it.
    void CheckIsFree(const QarUnicodeString& name, const QarUnicodeString& declaration = "",
                     const QarISpecObject_var& renamed = NULL_var) const;

    // For a name that means nothing of that kind; tells what it means, or which one is meant, else the way out.
    Refused Missing(const std::string& kind, const QarUnicodeString& name, const std::string& wayOut = "") const;
    // One that is written nearly like this, and one that may be meant also where more is wrong. Empty for none.
    QarUnicodeString FindLike(const QarUnicodeString& name) const;
    QarUnicodeString FindMeant(const QarUnicodeString& name) const;

  private:
    // Not of a relation.
    QarISpecObject_var FindOwnParameter(const QarUnicodeString& name, QarNameForm form) const;
    std::string TellParametersOfRelation(const QarUnicodeString& name) const;

    const QarISpecObject_var root_;
    const DocumentRelations relations_;
    const DocumentScripts scripts_;
};
