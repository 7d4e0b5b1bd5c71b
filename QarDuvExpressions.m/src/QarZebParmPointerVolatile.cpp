/*
 * Makes a parameter of the given type and name and gives it the object as its value at once.
 */
#include "QarZebParmPointerVolatile.h"

QarZebParmPointerVolatile::QarZebParmPointerVolatile(const QarIZebType_var& type, const QarBaseUnknown_var& object,
                                                     const QarUnicodeString& name)
    : QarZebParmSpec(type, name, QarZeb::False, QarZeb::False)
{
    ValuateObject(object);
}
