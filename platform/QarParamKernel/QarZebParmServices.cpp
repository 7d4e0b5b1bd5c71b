#include "QarZebParmServices.h"

#include "QarIZebNaming.h"

int QarZebParmServices::evaluationForced_ = 0;

QarISpecObject_var QarZebParmServices::GetRootFather(const QarISpecObject_var& feature)
{
    QarISpecObject_var top = feature;
    while (const QarISpecObject_var father = top ? top->GetFather() : QarISpecObject_var()) top = father;
    return top;
}

QarUnicodeString QarZebParmServices::GetObjectPathname(const QarBaseUnknown_var& object, const QarIParmPublisher_var&)
{
    const QarIZebNaming_var naming = object;
    return naming ? naming->Name() : QarUnicodeString();
}
