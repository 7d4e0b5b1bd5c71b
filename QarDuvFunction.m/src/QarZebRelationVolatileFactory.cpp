#include "QarZebRelationVolatileFactory.h"

#include "QarIZebExpression.h"
#include "QarZebList.h"
#include "QarZebRaiseExc.h"

QAR_EXTENSION(QarZebRelationVolatileFactory, "QarZebUsrFactory");

QarIList_var QarZebRelationVolatileFactory::CreateList(const QarUnicodeString&) { return QarMake<QarZebList>(); }

QarIZebExpression_var QarZebRelationVolatileFactory::CopyExpression(const QarIZebExpression_var& expression)
{
    if (!expression) return NULL_var;
    Refuse(__LINE__);
}

void QarZebRelationVolatileFactory::Refuse(int line)
{
    QarZebRaiseExc::Locate("QarDuvFunction.m/src/QarZebRelationVolatileFactory", line);
    QarZebRaiseExc::RaiseNotYetImplemented();
}
