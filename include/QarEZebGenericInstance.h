#pragma once

#include "QarZebInstanceAdapter.h"

// Base of the instances of knowledge objects, through which the language knows their type and attributes. A derived
// class tells the type.
class QarEZebGenericInstance : public QarZebInstanceAdapter
{
    QAR_CLASS(QarEZebGenericInstance, QarZebInstanceAdapter)
  public:
    // The type of that name in that package, else Feature. With one reference for the caller.
    QarIType* ChercherTypePackage(const QarUnicodeString& typeName, const QarUnicodeString& packageName) const;

    // The type of the object as a whole, whichever of its extensions is asked.
    QarIZebType_var GetType() override;
    QarIType* Type() const override;
    QarIInstance* IsSupporting(const QarIType_var& type) const override;
    // Its late type comes first: functions may be declared for that.
    HRESULT ListSupportedTypes(QarListValQarIType_var& types) const override;

  protected:
    // In the package "Pellam"; null for a class that overrides Type.
    virtual const char* TypeName() const { return nullptr; }

  private:
    mutable QarIType_var type_; // of that name, once it was found
};
