/*
 * Works out the number to write for a target type; one that is no magnitude gets it unconverted.
 */
#include "QarZebUsrAny.h"

#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"

double QarZebUsrAny::NumberFor(const QarIZebType_var& type) const
{
    const QarIZebMagnitude_var magnitude = type;
    return stored_ && magnitude ? magnitude->Unit()->ConvertToMKS(AsReal()) : AsReal();
}
