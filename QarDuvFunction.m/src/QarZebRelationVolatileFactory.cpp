#include "QarZebRelationVolatileFactory.h"

#include "QarZebList.h"
#include "QarZebRaiseExc.h"

QAR_EXTENSION(QarZebRelationVolatileFactory, "QarZebUsrFactory");

QarIList_var QarZebRelationVolatileFactory::CreateList(const QarUnicodeString&) { return QarMake<QarZebList>(); }

void QarZebRelationVolatileFactory::Refuse()
{
    QarZebRaiseExc::Locate("QarDuvFunction.m/src/QarZebRelationVolatileFactory", __LINE__);
    QarZebRaiseExc::RaiseNotYetImplemented();
}
