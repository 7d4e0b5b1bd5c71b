/*
 * Offers the built-in library to the dictionary under a name. Loading the program registers that
 * name, the extension of the same name creates the object, and its Add fills in the base part
 * first and then the math part.
 */
#include "QarIAddTypeLibrary.h"
#include "QarICreateInstance.h"
#include "QarZebDicoLibraryBase.h"
#include "QarZebDictionary.h"

// The built-in library, as the kernel's dictionary finds and runs it.
class QarZebDicoBaseMath : public virtual QarIAddTypeLibrary
{
    QAR_CLASS(QarZebDicoBaseMath, QarBaseUnknown, QarIAddTypeLibrary)
  public:
    void Add() override
    {
        QarZebDicoLibraryBase().Add();
        QarZebDicoLibraryMath().Add();
    }
};

class QarZebDicoBaseMathExt : public virtual QarICreateInstance
{
    QAR_CLASS(QarZebDicoBaseMathExt, QarBaseUnknown, QarICreateInstance)
  public:
    HRESULT CreateInstance(QarBaseUnknown** object) override
    {
        *object = new QarZebDicoBaseMath;
        return S_OK;
    }
};
QAR_EXTENSION(QarZebDicoBaseMathExt, "QarZebDicoBaseMath");

// The comma yields true, so the variable exists just to make the call during static
// initialization.
static const bool offered = (QarZebDictionary::AddLibrary("QarZebDicoBaseMath"), true);
