/*
 * Checks the type dictionary that QarGlobalFunctions hands out: creating types and packages,
 * finding attributes and functions, and making objects through a delegate. The helpers look a type
 * up, describe an attribute, or add a function to a package. Functions are searched in an index,
 * which calls a visitor for what it finds. TestFunctionLibrary and TestBoltMaker are named to the
 * dictionary by strings and called back by it. Since the dictionary is shared, a test has to make
 * types and packages before it uses them, and may find those of other tests there.
 */
#include "QarAttributeInfos.h"
#include "QarGlobalFunctions.h"
#include "QarIAddTypeLibrary.h"
#include "QarIAttributesDescription.h"
#include "QarIDelegateInstanciation.h"
#include "QarITypeDictionaryInternal.h"
#include "QarParmDictionary.h"
#include "QarZebDictionary.h"
#include "QarZebDictionaryIndexVisitor.h"
#include "QarZebEquationContext.h"
#include "QarZebInstanceAdapter.h"
#include "TestSignature.h"

#include <gtest/gtest.h>

#include <memory>

namespace
{
QarITypeDictionary_var Dictionary() { return QarGlobalFunctions::GetTypeDictionary(); }

// The result of the lookup is ignored: an unknown name gives an empty variable, which the tests
// check for.
QarIType_var Type(const char* name)
{
    QarIType_var type;
    Dictionary()->LookupType(name, type);
    return type;
}

// The label differs from the name, so a test can tell whether a search went by one or the other.
QarAttributeInfos Attribute(const QarIType_var& type, const char* name, bool writable = true)
{
    return QarAttributeInfos(type, name, QarUnicodeString("label of ") + name, writable, 0, 0, "");
}

// The package has to exist, or the check below fails. A test that expects a refusal therefore
// calls the dictionary itself.
QarIZebSignature_var Add(const char* name, const char* package)
{
    const QarIZebSignature_var signature = QarMake<TestSignature>(name);
    EXPECT_TRUE(SUCCEEDED(Dictionary()->AddSignatureToPackage(signature, package)));
    return signature;
}

// Looks functions up by their name.
struct NameVisitor : QarZebDictionaryIndexVisitor {
    explicit NameVisitor(const char* name) : name(name) {}
    // The index gets a pointer to the member, so the visitor has to live as long as the visit.
    const QarUnicodeString* GetSoughtName() const override { return &name; }
    void visit(QarZebDictionaryIndexElement& element) override { found.Append(element.GetSignature()); }

    QarUnicodeString name;
    QarListValQarBaseUnknown_var found;
};

QarListValQarBaseUnknown_var Functions(const char* name)
{
    NameVisitor visitor(name);
    EXPECT_TRUE(SUCCEEDED(QarITypeDictionaryInternal_var(Dictionary())->VisitIndex(visitor)));
    return visitor.found;
}

class TestFunctionLibrary : public virtual QarIAddTypeLibrary
{
    QAR_CLASS(TestFunctionLibrary, QarBaseUnknown, QarIAddTypeLibrary)
  public:
    void Add() override
    {
        // Runs at each loading. The second time the package exists and its creation is refused,
        // which does no harm, since the function is added to the package that is there.
        Dictionary()->CreatePackage("Library", {});
        ::Add("bend", "Library");
    }
};

class TestBolt : public QarZebInstanceAdapter
{
    QAR_CLASS(TestBolt, QarZebInstanceAdapter, QarIInstance)
};

class TestBoltMaker : public virtual QarIDelegateInstanciation
{
    QAR_CLASS(TestBoltMaker, QarBaseUnknown, QarIDelegateInstanciation)
  public:
    HRESULT InstanciateType(const QarBaseUnknown_var& destination, const QarUnicodeString&, const QarUnicodeString&,
                            QarIInstance_var& instance, const QarInstanciationContextImpl*) override
    {
        // This refusal comes from the delegate and not from the dictionary, so the test can see
        // that its result reaches the caller.
        if (!destination) return E_FAIL;
        instance = QarMake<TestBolt>();
        return S_OK;
    }
};
} // namespace

// Types and packages last as long as the process, so each test has names of its own for them.

TEST(TypeDictionary, CreatedTypesStandASecondTime)
{
    const QarIType_var feature = Type("Feature");
    QarIType_var base, derived, again;
    ASSERT_EQ(Dictionary()->CreateType("Gear", "A gear", feature, base,
                                       {Attribute(Type("Length"), "Radius"), Attribute(feature, "Hub", false)},
                                       nullptr),
              S_OK);
    // A derived type may declare an attribute of its base again with another type: Radius is a
    // length in Gear and a string in Worm.
    ASSERT_EQ(Dictionary()->CreateType("Worm", "", base, derived, {Attribute(Type("String"), "Radius")}, nullptr),
              S_OK);
    EXPECT_TRUE(derived->IsaSortOf(feature));
    EXPECT_EQ(base->UserName(), "A gear");
    EXPECT_TRUE(QarParmDictionary::FindType("Gear") == base) << "every dictionary knows the type";

    EXPECT_TRUE(FAILED(Dictionary()->CreateType("Gear", "", feature, again, {}, nullptr)));
    // A refused second creation still hands out the type that has the name.
    EXPECT_TRUE(again == base);
    const QarIAttributesDescription_var gear = base;
    QarListValQarAttributeInfos attributes;
    // With 0 the list holds the type's own attributes, Radius and Hub, without those that come
    // from Feature.
    gear->List(attributes, 0);
    EXPECT_EQ(attributes.Size(), 2) << "a refused creation changes nothing";

    // A type needs a base type. The variable still held Gear from before, so the refusal has to
    // empty it as well.
    EXPECT_TRUE(FAILED(Dictionary()->CreateType("Orphan", "", NULL_var, again, {}, nullptr)));
    EXPECT_FALSE(again);
    EXPECT_FALSE(Type("Orphan"));
    EXPECT_FALSE(Type(""));
}

TEST(TypeDictionary, AttributesComeFromTheNearestType)
{
    QarIType_var shaft, axle;
    // Axle derives from Shaft and Shaft from Feature. Name is found at Axle, Radius one step up,
    // and Owner and Layer at Feature.
    Dictionary()->CreateType("Shaft", "", Type("Feature"), shaft, {Attribute(Type("Length"), "Radius")}, nullptr);
    Dictionary()->CreateType("Axle", "", shaft, axle, {Attribute(Type("String"), "Name", false)}, nullptr);
    const QarIAttributesDescription_var attributes = axle;
    const struct {
        const char *name, *type;
        bool writable;
    } cases[] = {
        {"Name", "String", false}, // its own, not the feature's
        {"Radius", "Length", true},
        {"Owner", "Feature", false},
        {"Layer", "Integer", true},
    };
    for (const auto& [name, type, writable] : cases) {
        // The caller owns what FindByName returns, hence the unique_ptr.
        const std::unique_ptr<QarAttributeInfos> found(attributes->FindByName(name));
        ASSERT_TRUE(found) << name;
        EXPECT_TRUE(found->Type() == Type(type)) << name;
        EXPECT_EQ(found->IsWritable(), writable) << name;
    }
    // The search by name heeds upper and lower case and doesn't look at labels; FindByNLSName is
    // the one that does.
    EXPECT_FALSE(attributes->FindByName("radius"));
    EXPECT_FALSE(attributes->FindByName("label of Radius"));
    const std::unique_ptr<QarAttributeInfos> labelled(attributes->FindByNLSName("label of Radius"));
    ASSERT_TRUE(labelled);
    EXPECT_EQ(labelled->Name(), "Radius");
}

TEST(TypeDictionary, PackagesHoldTypesAndFunctions)
{
    QarListValQarUnicodeString former, names;
    // Other tests may have left packages in the shared dictionary, so the list is compared with
    // its former state and not with fixed names. It counts from 1.
    Dictionary()->ListPackages(former);
    EXPECT_EQ(former[1], "Standard");
    ASSERT_EQ(Dictionary()->CreatePackage("First", {}), S_OK);
    ASSERT_EQ(Dictionary()->CreatePackage("Second", {}), S_OK);
    Dictionary()->ListPackages(names);
    former.Append("First");
    former.Append("Second");
    EXPECT_TRUE(names == former) << "in order of creation";

    const QarIType_var length = Type("Length");
    EXPECT_EQ(Dictionary()->AddTypeToPackage(length, "First", 1), S_OK);
    // Adding a type to the same package a second time is a success and not an error.
    EXPECT_EQ(Dictionary()->AddTypeToPackage(length, "First", 1), S_OK);
    QarIType_var found;
    EXPECT_EQ(Dictionary()->LookupTypeInPackage("Length", "First", found), S_OK);
    EXPECT_TRUE(found == length);
    // A type is found only in the package that it was added to, and a failed lookup empties the
    // variable that held the length.
    EXPECT_TRUE(FAILED(Dictionary()->LookupTypeInPackage("Length", "Second", found)));
    EXPECT_FALSE(found);

    const QarIZebSignature_var turn = Add("turn", "First"), stop = Add("stop", "First"), other = Add("turn", "Second");
    EXPECT_TRUE(FAILED(Dictionary()->CreatePackage("First", {})));
    QarListValQarBaseUnknown_var functions;
    Dictionary()->ListSignatures("First", functions);
    EXPECT_TRUE(functions == (QarListValQarBaseUnknown_var{turn, stop})) << "the package keeps its content";
    // The index finds functions across the packages, and by their whole name: "turn" gives two,
    // "tur" none.
    EXPECT_TRUE(Functions("turn") == (QarListValQarBaseUnknown_var{turn, other}));
    EXPECT_EQ(Functions("tur").Size(), 0);

    EXPECT_TRUE(FAILED(Dictionary()->AddSignatureToPackage(turn, "Missing")));
    // functions still held the two of "First", so the listing has to clear it even for a package
    // that doesn't exist.
    Dictionary()->ListSignatures("Missing", functions);
    EXPECT_EQ(functions.Size(), 0);
}

TEST(TypeDictionary, IndexDescribesFunctionsAsTheyAreNow)
{
    struct Visitor : QarZebDictionaryIndexVisitor {
        QarListValQarUnicodeString keys;
        std::string description;
        QarListValQarUnicodeString packages;

        void visit(QarZebDictionaryIndexElement& element) override
        {
            int length = 0;
            // The text is taken by its length and not up to a terminating zero.
            const char* text = element.getDescription(length);
            description = std::string(text, length);
            keys.Append(element.getKey());
            packages = element.getRepositories();
        }
        // Ends the visit only after two functions, so a second, unexpected one would still show up
        // in keys.
        int isEndOfVisit() override { return keys.Size() == 2; }
        int isTypeToBeInspected(QarZebDictionaryIndex::predefined_types type) override
        {
            // The index leaves out kinds that get 0. So "function" isn't visited, and Scale is,
            // once it has been made a method.
            return type == QarZebDictionaryIndex::Method ? 2 : 0;
        }
    } visitor;

    Dictionary()->CreatePackage("Third", {});
    Dictionary()->CreatePackage("Fourth", {});
    Add("function", "Third");
    const QarIZebSignature_var method = Add("Scale", "Third");
    // The method is changed after it was added to both packages. The index has to show its present
    // arguments, and has to visit it once with both packages and not once for each.
    Dictionary()->AddSignatureToPackage(method, "Fourth");
    method->SetNotation(QarIZebSignature::MethodMode, nullptr);
    method->AddArgument(QarMake<TestArgument>(QarParmDictionary::FeatureType));
    method->AddArgument(QarMake<TestArgument>(QarParmDictionary::RealType));
    method->SetReturnedArg(QarMake<TestArgument>(QarParmDictionary::VoidType));
    method->SetUserVisibility(QarZeb::False);

    QarITypeDictionaryInternal_var(Dictionary())->VisitIndex(visitor);
    // The key is the name, an @ before each argument type, and @@ before the returned type.
    EXPECT_TRUE(visitor.keys == (QarListValQarUnicodeString{"Scale@Feature@Real@@VoidType"}));
    EXPECT_TRUE(visitor.packages == (QarListValQarUnicodeString{"Third", "Fourth"}));
    EXPECT_NE(visitor.description.find("N=\"M\""), std::string::npos);
    EXPECT_NE(visitor.description.find("Visible=\"N\""), std::string::npos);
}

TEST(TypeDictionary, FunctionsOfLibrariesLeaveAndComeBack)
{
    QarZebDictionary* libraries = QarZebEquationContext::GetDictionary();
    // Calls TestFunctionLibrary::Add, which creates the package, so the loading has to come before
    // the test adds its own "bend" there.
    libraries->LoadLibraryWhithoutInitMethods("TestFunctionLibrary");
    const QarIZebSignature_var own = Add("bend", "Library");
    EXPECT_EQ(Functions("bend").Size(), 2);

    // Takes out the functions that the library brought. The one that the test added to the same
    // package stays.
    libraries->SetInitMethods(0);
    QarListValQarBaseUnknown_var functions;
    Dictionary()->ListSignatures("Library", functions);
    EXPECT_TRUE(functions == QarListValQarBaseUnknown_var{own});
    EXPECT_TRUE(Functions("bend") == QarListValQarBaseUnknown_var{own});

    libraries->LoadLibraryWhithoutInitMethods("TestFunctionLibrary");
    EXPECT_EQ(Functions("bend").Size(), 2);
}

TEST(TypeDictionary, DelegateMakesObjectsOfItsTypes)
{
    QarIType_var bolt, plain;
    Dictionary()->CreateDelegatedType("Bolt", "", Type("Feature"), bolt, {}, "TestBoltMaker");
    // The variable bolt now holds Nut, which doesn't matter, as the types are asked for by name
    // below.
    Dictionary()->CreateDelegatedType("Nut", "", Type("Feature"), bolt, {}, "MissingLibrary");
    Dictionary()->CreateType("Plain", "", Type("Feature"), plain, {}, nullptr);
    // The delegate only asks for some destination, so any object serves.
    const QarBaseUnknown_var destination = Type("Plain");
    QarIInstance_var instance;
    EXPECT_EQ(Dictionary()->InstanciateType(destination, "M8", "Bolt", instance), S_OK);
    ASSERT_TRUE(instance);
    EXPECT_TRUE(instance->IsAKindOf("TestBolt"));
    EXPECT_TRUE(FAILED(Dictionary()->InstanciateType(NULL_var, "M8", "Bolt", instance))) << "refused by the delegate";
    // Plain has no delegate, the delegate of Nut doesn't exist, and Missing is no type. The
    // failures have to leave instance empty, though it held a bolt before.
    for (const char* type : {"Plain", "Nut", "Missing", ""}) {
        EXPECT_TRUE(FAILED(Dictionary()->InstanciateType(destination, "M8", type, instance))) << type;
        EXPECT_FALSE(instance);
    }
}
