#pragma once

#include "QarEZebGenericInstance.h"
#include "QarIAlias.h"
#include "QarIZebArg.h"
#include "QarIZebParm.h"

// A parameter of a relation, as an item of a list: which one it is and what the relation does with it. Belongs to no
// document.
class QarZebArgInstance : public QarEZebGenericInstance, public virtual QarIAlias
{
    QAR_CLASS(QarZebArgInstance, QarEZebGenericInstance, QarIInstance, QarIAlias, QarIParmPublisher)
  public:
    QarZebArgInstance() = default;
    // The path is that of the publication through which the relation reaches the parameter.
    QarZebArgInstance(const QarBaseUnknown_var& owner, const QarIZebParm_var& parameter, int kind,
                      const QarUnicodeString& technologicalPath)
        : owner(owner), parameter(parameter), kind(kind), technologicalPath(technologicalPath)
    {
    }
    // Empty for a parameter that isn't reached through a publication.
    static QarUnicodeString PathOf(const QarIZebParm_var& parameter);

    // The alias of the parameter.
    QarUnicodeString GetAlias() const override;
    void SetAlias(const QarUnicodeString&) override {}
    QarIValue* GetValue(const QarUnicodeString& name) const override;

    QarBaseUnknown_var owner;
    QarIZebParm_var parameter;
    int kind = QarIZebArg::Undefined;
    QarUnicodeString technologicalPath;

  protected:
    const char* TypeName() const override { return "RelationArgument"; }
};
