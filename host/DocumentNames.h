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

    // A parameter of the document, or of one of its relations.
    QarIZebParm_var FindParameter(const QarUnicodeString& name) const;
    QarIZebParm_var GetParameter(const QarUnicodeString& name, const std::string& wayOut = "") const;
    // A parameter, relation or script of the document; actions and reactions are relations here.
    QarISpecObject_var Find(const QarUnicodeString& name) const;
    QarISpecObject_var Get(const QarUnicodeString& name) const;
    QarIDesignTable_var GetTable(const QarUnicodeString& name) const;
    // "Design table.1\Configuration", the parameter that chooses the row. Empty for none.
    QarUnicodeString RowOf(const QarIDesignTable_var& table) const;

    // Throws Refused for a name that is taken, but not by the renamed feature itself. With the declaration of a new
    // parameter, the error tells how the present one can take its value.
    void CheckIsFree(const QarUnicodeString& name, const QarUnicodeString& declaration = "",
                     const QarISpecObject_var& renamed = NULL_var) const;
    // The text of that error; empty for a free name.
    std::string WhyTaken(const QarUnicodeString& name, const QarUnicodeString& declaration = "",
                         const QarISpecObject_var& renamed = NULL_var) const;

    // The error for a name that nothing of that kind has. Tells what has the name, or which may be meant, else the way
    // out.
    Refused Missing(const std::string& kind, const QarUnicodeString& name, const std::string& wayOut = "") const;
    // A present name that is written nearly like this one, such as "Formula.1\Activity" for "Formula.1.activity".
    // FindMeant also sees other mistakes. Empty for none.
    QarUnicodeString FindLike(const QarUnicodeString& name) const;
    QarUnicodeString FindMeant(const QarUnicodeString& name) const;

  private:
    // Leaves out the parameters of relations.
    QarISpecObject_var FindOwnParameter(const QarUnicodeString& name, QarNameForm form) const;
    std::string TellSettableOfRelation(const QarUnicodeString& name) const;
    QarUnicodeString FindMisspelt(const QarUnicodeString& name) const;
    QarUnicodeString FindOfRelation(const QarUnicodeString& name) const;
    QarUnicodeString FindInSets(const QarUnicodeString& name) const;
    bool IsMessageToMake(const QarUnicodeString& path) const;
    std::string InsteadOfParameter(const QarISpecObject_var& other) const;

    const QarISpecObject_var root_;
    const DocumentRelations relations_;
    const DocumentScripts scripts_;
};
