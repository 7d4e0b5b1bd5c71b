#pragma once

#include "QarBaseUnknown.h"
#include "QarUnicodeString.h"

#include <source_location>

// Base of all errors. What is thrown is a counted handle, the nested ThrowSmartPtr of each class; these derive from
// each other like the classes, so that a handler of a base catches its derived errors:
//
//     catch (const QarError::ThrowSmartPtr& error) { text = error->GetNLSMessage(); }
class QarError : public virtual QarBaseUnknown
{
    QAR_CLASS(QarError, QarBaseUnknown)
  public:
    class ThrowSmartPtr
    {
      public:
        explicit ThrowSmartPtr(const QarVar<QarError>& error) : error_(error) {}
        QarError* operator->() const { return error_; }

      protected:
        QarVar<QarError> error_;
    };

    explicit QarError(unsigned id = 0);
    QarError(unsigned id, const char* key, const char* catalog);
    QarError(const char* key, const char* catalog);

    // Both throw, never return, and take over the maker's reference.
    [[noreturn]] static void Throw(QarError* error, const char* file = std::source_location::current().file_name(),
                                   int line = std::source_location::current().line());
    [[noreturn]] virtual void raise() { throw ThrowSmartPtr(QarTake(this)); }

    // Text for the user and reason of the failure. Never empty: without a text that of an unexpected error.
    virtual QarUnicodeString GetNLSMessage() const;
    virtual QarUnicodeString GetNLSDiagnostic() const;
    // A new error of the same class with the same content.
    virtual QarError* CloneSelf() const { return new QarError(*this); }
    QarError* Setup(const QarUnicodeString& text, int value);

    // Whether the error manager has heard of it, so that whoever catches it needn't tell again.
    bool IsReported() const { return reported_; }
    void SetReported() { reported_ = true; }

    virtual int GetErrorTable() const { return 0; }
    void Flush() {}

    // Where it was raised.
    const char* GetSourceFile() const { return file_; }
    int GetSourceLine() const { return line_; }

    // What is being handled, as an error: also a lack of memory, and whatever other libraries throw. Only in a handler.
    static QarVar<QarError> Caught();

    // The error that a failed script or service left behind, with one reference, or null.
    static QarError* QarGetLastError(HRESULT status, void* = nullptr);
    static void QarSetLastError(HRESULT status, QarError* error);
    static void QarCleanLastError();

  protected:
    QarUnicodeString text_;

  private:
    QarString key_;
    QarString catalog_;
    const char* file_ = "";
    int line_ = 0;
    bool reported_ = false;
};

// First line of an error class, in place of QAR_CLASS.
#define QAR_ERROR(Class, BaseClass)                                                                                    \
    QAR_CLASS(Class, BaseClass)                                                                                        \
  public:                                                                                                              \
    class ThrowSmartPtr : public BaseClass::ThrowSmartPtr                                                              \
    {                                                                                                                  \
      public:                                                                                                          \
        explicit ThrowSmartPtr(const QarVar<Class>& error) : BaseClass::ThrowSmartPtr(error) {}                        \
        Class* operator->() const { return static_cast<Class*>(static_cast<QarError*>(error_)); }                      \
    };                                                                                                                 \
    [[noreturn]] void raise() override { throw ThrowSmartPtr(QarTake(this)); }                                         \
    Class* CloneSelf() const override { return new Class(*this); }                                                     \
                                                                                                                       \
  private:
