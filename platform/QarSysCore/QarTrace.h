#pragma once

// Tells on standard error what a part of the system does, while the user wants to know: the setting of its name in the
// repository "Traces" is then not 0. A static object, made when the library loads.
class QarTrace
{
  public:
    QarTrace(const char* name, const char* description, int, const char* output, int);

    int IsActive() const;
    // Nothing while the trace is off.
    void Write(const char* format, ...) __attribute__((format(printf, 2, 3)));

  private:
    const char* name_;
};
