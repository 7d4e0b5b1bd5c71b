#pragma once

#include "QarZebParmFactoryBase.h"

// Makes the parameters of a container: features without father until a publisher takes them. Also what the engine's
// start sets for everybody.
class QarZebRelationFeatureFactory : public QarZebParmFactoryBase
{
    QAR_CLASS(QarZebRelationFeatureFactory, QarZebParmFactoryBase)
  public:
    // 1 from the first step of the engine's start to the last step of its end. While it is 0, relations ignore events
    // and no function can be declared.
    static inline int nbinit_ = 0;
    // Names in texts stand between back quotes.
    static inline QarZeb::Boolean _pathEncadres = QarZeb::True;
    // The sheets of design tables that live. Not counted.
    static inline QarListPtrQarBaseUnknown* _SheetsList = new QarListPtrQarBaseUnknown;

    // Words that names may not be, and texts that they may not contain. Filled by the engine's start, deleted by its
    // end; the next call makes a new list.
    static QarListValQarUnicodeString* GetKeywords();
    static QarListValQarUnicodeString* GetProhibitedSubStrings();
    static void DeleteKeywords();
    static void DeleteProhibitedSubStrings();

    // Whether libraries of functions are loaded when one is asked for. Those named here, with ";" in between, are
    // loaded with the others.
    static int GetDynamicLibrairies() { return dynamicLibraries_; }
    static void SetDynamicLibrairies(int on) { dynamicLibraries_ = on; }
    static void SetLoadLibrary(const QarUnicodeString& names);
    static QarZeb::Boolean GetLoadLibraryTraces() { return traces_; }
    static void SetLoadLibraryTraces(QarZeb::Boolean on) { traces_ = on; }

    // Called at each restore. There is nothing to do.
    void GererlUndo() {}

    // A feature type gives the placeholder of a deleted feature; objects and pointers aren't stored.
    QarIZebParm_var CreateParm(const QarIZebType_var& type, const QarUnicodeString& name) override;
    QarIRelativeParameter_var CreateRelativeParameter(const QarUnicodeString& key) override;

  private:
    static inline int dynamicLibraries_ = 0;
    static inline QarZeb::Boolean traces_ = QarZeb::False;

    QarIZebParm_var Make(const QarUnicodeString& name, const QarIZebInst_var& value) override;
};
