#pragma once

#include "QarKnowledgeInterfaces.h"

// 1 when both texts were accepted. Also the test for an action.
class QarIJuxAction : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxAction)

    virtual int ModifyAction(QarListValQarBaseUnknown_var* parameters, const QarUnicodeString& signature,
                             const QarUnicodeString& body, const QarIParmPublisher_var& publisher,
                             const QarZeb::Boolean& named) = 0;
};
