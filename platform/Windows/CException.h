#pragma once

#include "QarStatus.h"
#include "QarUnicodeString.h"

inline constexpr int MB_OK = 0;

// A failed automation call. Thrown by value.
class CException
{
  public:
    virtual ~CException() = default;

    QarUnicodeString GetErrorMessage() const { return message_; }
    // Shows it in a box.
    void ReportError(int type, unsigned message) const;

  protected:
    explicit CException(const QarUnicodeString& message);

  private:
    QarUnicodeString message_;
};

// The call didn't get through.
class COleException : public CException
{
  public:
    explicit COleException(HRESULT status);
};

// The program itself reported an error.
class COleDispatchException : public CException
{
  public:
    explicit COleDispatchException(const QarUnicodeString& message) : CException(message) {}
};
