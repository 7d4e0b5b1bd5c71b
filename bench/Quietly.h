#pragma once

#include "StartEngine.h"

#include <iostream>

// Keeps what the commands of a document print from the screen. Starts the engine.
class Quietly
{
  public:
    Quietly() { StartEngine(); }
    Quietly(const Quietly&) = delete;
    ~Quietly() { std::cout.rdbuf(screen_); }

  private:
    std::streambuf* const screen_ = std::cout.rdbuf(nullptr);
};
