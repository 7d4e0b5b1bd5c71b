#pragma once

#include "QarBaseDispatch.h"

#include <functional>

// A program that can be driven through automation. It is installed as long as this object lives.
class QarAutomationServer
{
  public:
    // Makes a new application object each time; null when it can't.
    using Maker = std::function<QarBaseDispatch_var()>;

    QarAutomationServer(const char* name, int version, Maker maker);
    ~QarAutomationServer();
    QarAutomationServer(const QarAutomationServer&) = delete;
    QarAutomationServer& operator=(const QarAutomationServer&) = delete;

    // Of several with one name the last one made. Null when there is none.
    static const QarAutomationServer* Find(const CLSID& id);

    const CLSID& Id() const { return id_; }
    int Version() const { return version_; }
    QarBaseDispatch_var MakeApplication() const { return maker_(); }

  private:
    CLSID id_;
    int version_;
    Maker maker_;
};

// Fails when the program isn't installed.
HRESULT CLSIDFromProgID(const OLECHAR* name, CLSID& id);

// The registry has one key, which tells the version of "Excel.Application" while that is installed. 0 is success.
enum class HKEY { None, ClassesRoot, ExcelVersion };
inline constexpr HKEY HKEY_CLASSES_ROOT = HKEY::ClassesRoot;

int RegOpenKeyExW(HKEY root, const OLECHAR* path, int options, int access, HKEY& key);
// `bytes`: the size of the buffer, then of the value with its closing zero.
int RegQueryValueW(HKEY key, const OLECHAR* subkey, OLECHAR* value, int& bytes);
int RegCloseKey(HKEY key);
