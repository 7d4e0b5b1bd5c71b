/*
 * Gives tests an instance whose attributes are parameters, kept by the adapter it derives from.
 */
#pragma once

#include "QarIType.h"
#include "QarIValue.h"
#include "QarParmDictionary.h"
#include "QarZebInstanceAdapter.h"
#include "QarZebUsrFactory.h"

// An object with attributes of its own, in no document.
class TestBox : public QarZebInstanceAdapter
{
    QAR_CLASS(TestBox, QarZebInstanceAdapter, QarIInstance, QarIDynamicAttributes, QarIAttributesDescription)
  public:
    explicit TestBox(const QarIType_var& type = QarIType_var(QarParmDictionary::FeatureType)) : type_(type) {}

    QarIType* Type() const override { return QarGive(type_); }

    // The attribute's type is taken from the value, which therefore must not be null.
    void AddAttribute(const char* name, const QarIZebParm_var& value) { Add(name, value->Type(), value, 0); }
    // Takes over the reference that GetValue hands out.
    QarIZebParm_var Attribute(const char* name) const { return QarTake(GetValue(name)); }

  private:
    QarIType_var type_;
};
