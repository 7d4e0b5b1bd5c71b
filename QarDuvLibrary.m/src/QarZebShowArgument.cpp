/*
 * Notes the argument's object as read and has its unit found first, because Show at the end builds
 * the text.
 */
#include "QarZebShowArgument.h"

#include "QarZebExprServices.h"
#include "QarZebFoundObjects.h"
#include "QarZebOperatorUnits.h"

QarUnicodeString QarZebShowArgument(const QarIZebParm_var& argument, const QarZebEvalContext* context)
{
    if (!argument) return {};
    QarZebFoundObjects::NoteRead(QarZebExprServices::ObjectIn(argument)); // which shows its name
    QarZebFindUnit(argument, context);
    return argument->Show();
}
