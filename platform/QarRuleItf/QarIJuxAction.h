#pragma once

#include "QarKnowledgeInterfaces.h"

// An action: a program with arguments of its own, which a user or a reaction starts.
class QarIJuxAction : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxAction)

    // New arguments and a new text over the candidate parameters. 1 when both were accepted. The signature reads
    // "(by : #In Length) : #Void", or "() : #Void" without arguments.
    virtual int ModifyAction(QarListValQarBaseUnknown_var* parameters, const QarUnicodeString& signature,
                             const QarUnicodeString& body, const QarIParmPublisher_var& publisher,
                             const QarZeb::Boolean& named) = 0;
};
