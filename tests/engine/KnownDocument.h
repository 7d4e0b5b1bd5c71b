#pragma once

#include "QarDocument.h"
#include "QarIZebParm.h"
#include "QarIZebRelationExp.h"
#include "QarZebChildParameter.h"
#include "SumRelation.h"

// A document whose relations are made from texts, as a user makes them: over all parameters, by their names. Rules may
// call its scripts, too.
class KnownDocument
{
  public:
    KnownDocument();
    KnownDocument(const KnownDocument&) = delete;
    ~KnownDocument();

    QarDocument& Get() const { return *document_; }
    QarIZebParm_var AddLength(const char* name, double value) { return MakeLength(*document_, name, value); }
    QarIZebParm_var AddReal(const char* name, double value);
    // Null when there is none.
    QarIZebParm_var Find(const char* name) { return QarZebFindChild(document_->Root(), name, IID_QarIZebParm); }
    QarListValQarBaseUnknown_var Parameters() { return Children(QarIZebParm::ClassName()); }
    QarListValQarBaseUnknown_var Relations() { return Children(QarIZebRelation::ClassName()); }
    // Closes it and opens the file.
    void Reopen(const QarUnicodeString& file);
    void SaveAndReopen();

    QarIZebRelation_var AddFormula(const QarIZebParm_var& output, const char* body);
    // Of a late type of the test's own, which has what formulas have.
    QarIZebRelation_var AddFormula(const char* lateType, const QarIZebParm_var& output, const char* body);
    // Its text may also name these objects.
    QarIZebRelation_var AddRule(const char* body, const QarListValQarBaseUnknown_var& objects = {});
    // With these arguments, as "x : #In Length, y : #Out Real".
    QarIZebRelation_var AddAction(const char* arguments, const char* body,
                                  const QarListValQarBaseUnknown_var& objects = {});
    QarIZebRelation_var AddCheck(const char* body);
    QarIZebRelation_var AddConstraint(const char* body, double precision);
    QarISpecObject_var AddScript(const char* name, const char* arguments, const char* statements);

  private:
    QarListValQarBaseUnknown_var Children(const char* interfaceName);
    // The parameters, the scripts, and these objects.
    QarListValQarBaseUnknown_var Candidates(const QarListValQarBaseUnknown_var& objects);
    QarIZebRelation_var Place(const QarIZebRelation_var& relation);

    QarDocument* document_;
};
