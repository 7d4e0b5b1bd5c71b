#pragma once

#include "QarEZebGenericInstance.h"

#include <optional>

// Instances that are also used by their class, not only by their interfaces.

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

// An action. Doesn't offer QarIZebFeature, which tells the type: a class beside the action does.
class QarZebJuxActionInstance : public QarEZebGenericInstance
{
    QAR_CLASS(QarZebJuxActionInstance, QarEZebGenericInstance, QarIInstance, QarIDynamicAttributes,
              QarIAttributesDescription)
  public:
    std::optional<QarUnicodeString> newBody; // waits for the signature that goes with it

  protected:
    const char* TypeName() const override { return "OrvelAction"; }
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
