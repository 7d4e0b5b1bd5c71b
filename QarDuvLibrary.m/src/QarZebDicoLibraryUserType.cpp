/*
 * Makes the package UserDefinedType and then has the types of users loaded. Its name is registered
 * with the dictionary when the program loads, and the extension of the same name creates the
 * object whose Add does the work.
 */
#include "QarGlobalFunctions.h"
#include "QarIAddTypeLibrary.h"
#include "QarICreateInstance.h"
#include "QarITypeDictionary.h"
#include "QarITypeDictionaryDelegate.h"
#include "QarZebDictionary.h"

// The package of the types that users define. The delegate of the type dictionary keeps these, and loads them.
class QarZebDicoLibraryUserType : public virtual QarIAddTypeLibrary
{
    QAR_CLASS(QarZebDicoLibraryUserType, QarBaseUnknown, QarIAddTypeLibrary)
  public:
    void Add() override
    {
        const QarITypeDictionary_var dictionary = QarGlobalFunctions::GetTypeDictionary();
        dictionary->CreatePackage("UserDefinedType", {});
        // A dictionary that has no delegate interface gives null here; the package then exists,
        // but nothing is loaded.
        if (const QarITypeDictionaryDelegate_var delegate = dictionary) delegate->LoadUserTypes();
    }
};

class QarZebDicoUserType : public virtual QarICreateInstance
{
    QAR_CLASS(QarZebDicoUserType, QarBaseUnknown, QarICreateInstance)
  public:
    HRESULT CreateInstance(QarBaseUnknown** object) override
    {
        *object = new QarZebDicoLibraryUserType;
        return S_OK;
    }
};
QAR_EXTENSION(QarZebDicoUserType, "QarZebDicoLibraryUserType");

static const bool offered = (QarZebDictionary::AddLibrary("QarZebDicoLibraryUserType"), true);
