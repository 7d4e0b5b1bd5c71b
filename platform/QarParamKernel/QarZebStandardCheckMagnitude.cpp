/*
 * Answers without reading any of its parameters, so null arguments and a null context pass.
 */
#include "QarZebStandardCheckMagnitude.h"

QarZeb::Boolean QarZebStandardCheckMagnitude(QarListValQarBaseUnknown_var*, const QarIZebParm_var&,
                                             const QarZebEvalContext*)
{
    return QarZeb::True;
}
