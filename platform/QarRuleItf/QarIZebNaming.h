#pragma once

#include "QarKnowledgeInterfaces.h"

// Name, comment and rights of a knowledge object.
class QarIZebNaming : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebNaming)

    // Numbers from 0 to 9 can be stored.
    enum UserAccessMode : int {
        AccessNone = 0,
        AccessRead = 1, // objects without rights of their own
        AccessInternal = 2,
        AccessFull = 3 // the user may change the object; default of relations
    };

    virtual QarUnicodeString Name() const = 0;
    virtual void Rename(const QarUnicodeString& name) = 0;
    virtual QarUnicodeString Show() const = 0;
    // Knowledge type, or null.
    virtual QarIZebType_var Type() const = 0;
    virtual QarUnicodeString Comment() const = 0;
    virtual void SetComment(const QarUnicodeString& comment) = 0;
    virtual UserAccessMode UserAccess() const = 0;
    virtual void SetUserAccess(UserAccessMode mode) = 0;
};
