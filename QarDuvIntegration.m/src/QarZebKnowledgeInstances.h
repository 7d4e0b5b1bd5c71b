#pragma once

#include "QarEZebGenericInstance.h"

// The instances that others know by their class.

// A sheet, whose first reader brings its copy up to date.
class QarZebDTSheetInstance : public QarEZebGenericInstance
{
    QAR_CLASS(QarZebDTSheetInstance, QarEZebGenericInstance, QarIInstance, QarIDynamicAttributes,
              QarIAttributesDescription, QarIZebFeature)
  public:
    bool isToBeRefreshed = true;

  protected:
    const char* TypeName() const override { return "DTSheetType"; }
};

// A link with its name, as an item of a list. Belongs to no document.
class QarZebNamedURLInstance : public QarEZebGenericInstance
{
    QAR_CLASS(QarZebNamedURLInstance, QarEZebGenericInstance, QarIInstance)
  public:
    QarZebNamedURLInstance() = default;
    QarZebNamedURLInstance(const QarUnicodeString& name, const QarUnicodeString& location)
        : name(name), location(location)
    {
    }

    QarUnicodeString name, location;

  protected:
    const char* TypeName() const override { return "ZNANamedURL"; }
};
