#pragma once

#include "QarKnowledgeInterfaces.h"

class QarZebInst;

// A parameter: a named, typed value that tells its listeners when it changes. Stored ones are features of a document,
// volatile ones live as long as a handle holds them. All of them answer QarIParmEvents, QarIParmAsStored,
// QarIParmTolerance, QarIZebMKS and QarIValue, too.
//
// Setting a value: numbers are in storage units; a text is read with its unit, a number alone counts in the type's own
// unit. A text that doesn't read, and a value outside the range or the authorised values, is refused: the error manager
// gets a QarJUXDuvValueError and the old value stays. The event of a change follows inside the call.
//
// Nothing else is refused here: a constant takes another value, and so does a parameter that a relation computes, until
// that evaluates again. Ask IsReadOnly before, as QarosParameter does.
class QarIZebParm : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebParm)

    enum UserAccessMode {
        ParmInvisible = 0, // texts of relations can't use it
        ParmRead = 1,
        ParmWrite = 2,
        ParmNormal = 3,
        ParmUser = 4 // as normal, and made by the user: only these are listed by sets
    };

    // Never null.
    virtual QarIZebType_var Type() const = 0;
    // Name that the user gave, else the role. Cheap: asked of every candidate in each parse, as are the next ones.
    virtual QarUnicodeString Name() const = 0;
    // Gives that name; an empty one takes it away. Tells the naming manager (MarkToRecompute), then sends the rename
    // event.
    virtual void Rename(const QarUnicodeString& name) = 0;
    // The user gave a name, which then stands alone in paths.
    virtual QarZeb::Boolean IsNamed() const = 0;
    // Path as the naming manager writes it from the publisher.
    virtual QarUnicodeString Pathname(const QarIParmPublisher_var& publisher,
                                      QarUnicodeString* rootName = nullptr) const = 0;
    // The text by which the language reaches the parameter from the publisher. Both give Name() for volatile parameters
    // and without naming manager.
    virtual QarUnicodeString RelativeName(const QarIParmPublisher_var& publisher) const = 0;
    // Name by its place: InternalRole, else GetFunction, else the type's name.
    virtual QarUnicodeString Role(const QarIParmPublisher_var& publisher) const = 0;
    // Display text of the value, with unit ("50mm", "true"). A Real that got a unit with SetMKS shows it, too: as the
    // magnitude that the unit names writes its values ("30m_s"), else with the unit's name.
    virtual QarUnicodeString Show() const = 0;
    // The same; contains "<unset>" when there is no value.
    virtual QarUnicodeString Content() const = 0;
    // Number in that unit.
    virtual QarUnicodeString ShowReal(const QarIZebUnit_var& unit) const = 0;
    // Constant, of access 0 or 1, or driven. A design table decides for its outputs with IsParamReadOnly.
    virtual QarZeb::Boolean IsReadOnly() const = 0;
    // Null without value.
    virtual QarIZebInst_var Value() const = 0;
    // For the tree walk. The value where it lies; null when unset or when reading does more (lists, attributes).
    virtual const QarZebInst* PlainValue() const { return nullptr; }
    // The same as a number to be overwritten; null when anybody would notice or might refuse it.
    virtual QarZebInst* PlaceForNumber() { return nullptr; }
    virtual void Valuate(const QarZeb::Boolean& value) = 0;
    virtual void Valuate(const QarUnicodeString& value) = 0;
    virtual void Valuate(const double& value) = 0;
    virtual void Valuate(const int& value) = 0;
    // A null or unset value unsets.
    virtual void Valuate(const QarIZebInst_var& value) = 0;
    template <std::same_as<bool> Value>
    void Valuate(Value) = delete; // would be an integer
    // Type, name and links stay.
    virtual QarZeb::Boolean IsSet() const = 0;
    virtual void Unset() = 0;
    virtual QarZeb::Boolean IsConst() const = 0;
    virtual void SetConst(QarZeb::Boolean constant) = 0;
    virtual UserAccessMode UserAccess() const = 0;
    virtual void SetUserAccess(UserAccessMode mode) = 0;
    // Only kept.
    virtual int Visibility() const = 0;
    virtual void SetVisibility(int visibility) = 0;
    // Gives access to the parameter's ranges and lists.
    virtual QarIParmManipulator_var CreateManipulator() = 0;
    // Null drops the object, not what it holds.
    virtual void SetManipulator(const QarIParmManipulator_var& manipulator) = 0;
    // Null when nothing is restricted.
    virtual QarIParmManipulator_var Manipulator() const = 0;
    // What drives the parameter, or null. Asked for QarIZebRelation, and compared as an object.
    virtual QarIParmValuator_var Relation() const = 0;
    // Null releases. Evaluates nothing. Not stored: relations take their outputs again after loading. strong is only
    // kept.
    virtual void SetRelation(const QarIParmValuator_var& valuator, QarZeb::Boolean strong) = 0;
    // New list, or null: relations with this parameter among their inputs (relparamin), active or not, in order. From
    // an inverse index, since searches for cycles live on it. A volatile stand-in of a feature answers for the
    // feature. flag is 1.
    virtual QarListValQarBaseUnknown_var* ImpactedRelations(int flag) const = 0;
    // Only kept ("QarPackageMethodConstants").
    virtual void SetFamily(const QarUnicodeString& family) = 0;
    virtual QarUnicodeString Family() const = 0;
    // The object becomes the value: feature, list, parameter or null.
    virtual void ValuateObject(const QarBaseUnknown_var& object) = 0;
    virtual QarZeb::Boolean IsHidden() const = 0;
    virtual void SetHidden(const QarZeb::Boolean& hidden) = 0;
    // At first the name given at creation ("Value", "Activity"). Renaming leaves it.
    virtual QarUnicodeString InternalRole() const = 0;
    virtual void SetInternalRole(const QarUnicodeString& role) = 0;
};
