/*
 * Registers PI, E and NULL as constants that formulas can use by name, in the family
 * QarPackageMethodConstants of the method dictionary. QarZebDicoLibraryMath::Add creates the
 * package of that name just before it calls this.
 */
#include "QarMathConstants.h"
#include "QarZebBuiltins.h"
#include "QarZebMethodDictionary.h"
#include "QarZebMethodFactory.h"
#include "QarZebParmSpec.h"
#include "QarZebUsrFactory.h"

void QarZebAddConstants()
{
    const auto number = [](const char* name, double value) {
        return QarZebMethodFactory::myFactory_.CreateParm(name, QarZebUsrFactory::Current()->Bind(value), QarZeb::True);
    };
    // NULL is built as a parameter of undefined type, not bound from a number like the other two.
    const QarIZebParm_var constants[] = {
        number("PI", QarPI),
        number("E", 2.71828), // formulas rely on these digits
        QarMake<QarZebParmSpec>(QarZebContext::UndefinedType, "NULL", QarZeb::False, QarZeb::True),
    };
    for (const QarIZebParm_var& constant : constants) {
        constant->SetFamily("QarPackageMethodConstants");
        QarZebMethodDictionary::GetMethodDictionary()->AddConstant(constant);
    }
}
