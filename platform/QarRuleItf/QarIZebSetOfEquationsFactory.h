#pragma once

#include "QarKnowledgeInterfaces.h"

QAR_INTERFACE(QarIZebSetOfEquationsFactory);

// Makes sets of equations. Asked of a container, which answers it when the product with the solver is there.
class QarIZebSetOfEquationsFactory : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebSetOfEquationsFactory)

    // Null on failure. The parameters are candidates; `named` as for the other relations.
    virtual QarIZebRelation_var CreateSetOfEquations(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                     const QarListValQarBaseUnknown_var& parameters,
                                                     const QarUnicodeString& body,
                                                     const QarIParmPublisher_var& publisher, QarZeb::Boolean named,
                                                     unsigned char synchronous) = 0;
};
