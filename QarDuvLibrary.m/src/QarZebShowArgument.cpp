#include "QarZebShowArgument.h"

#include "QarZebOperatorUnits.h"

QarUnicodeString QarZebShowArgument(const QarIZebParm_var& argument, const QarZebEvalContext* context)
{
    if (!argument) return {};
    QarZebFindUnit(argument, context);
    return argument->Show();
}
