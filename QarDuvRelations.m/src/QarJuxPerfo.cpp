/*
 * Gives the listed types the interface QarIJuxPerfo, with no method or data of its own.
 */
#include "QarIJuxPerfo.h"

class QarJuxPerfo : public virtual QarIJuxPerfo
{
    QAR_CLASS(QarJuxPerfo, QarBaseUnknown, QarIJuxPerfo)
};
QAR_EXTENSION(QarJuxPerfo, "RelationExpPg", "RelationExpCtr", "RelationExpFct", "DesignTable", "Literal", "ListType",
              "QarSpecNewLitt", "Constraint", "MFparameter");
