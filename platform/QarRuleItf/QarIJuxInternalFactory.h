#pragma once

#include "QarKnowledgeInterfaces.h"

class QarPathElement;

// On feature containers, for the suite's other libraries. All give null on failure.
class QarIJuxInternalFactory : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxInternalFactory)

    // A copy of the parameter. It can keep a link to that, but doesn't follow its changes. Link mode 0: without link,
    // 1: with one, 2: as the user's setting says. Document link not 0: by way of the links between documents that the
    // product structure keeps.
    virtual QarIZebParm_var CreateExternalLinkParameter(const QarIZebParm_var& source, int linkMode,
                                                        int documentLink) = 0;
    // The same for the parameter on the first path, linked in the context of the product on the second one.
    virtual QarIZebParm_var CreateParameterFromPath(QarPathElement* parameter, QarPathElement* context) = 0;
    // Makes an inactive pattern, for the caller to start. Its text may name these parameters.
    virtual QarISpecObject_var InstantiatePattern(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                  QarListValQarBaseUnknown_var* parameters,
                                                  const QarUnicodeString& body, const QarIParmPublisher_var& publisher,
                                                  const QarZeb::Boolean& named) = 0;
    virtual QarIZebRelationExp_var
    CreateProgramRelation(const QarUnicodeString& name, const QarUnicodeString& comment, const QarUnicodeString& unused,
                          QarListValQarBaseUnknown_var* parameters, const QarUnicodeString& body,
                          const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named) = 0;
    virtual QarIZebRelationExp_var
    CreateCheckRelation(const QarUnicodeString& name, const QarUnicodeString& comment, const QarUnicodeString& unused,
                        QarListValQarBaseUnknown_var* parameters, const QarUnicodeString& body,
                        const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named) = 0;
};
