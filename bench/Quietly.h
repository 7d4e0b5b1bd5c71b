#pragma once

#include "QarZebEngine.h"

#include <iostream>

// Keeps what the commands of a document print from the screen. Starts the engine.
class Quietly
{
  public:
    Quietly() { [[maybe_unused]] static const bool started = (QarZebEngine::Init(NULL_var), true); }
    Quietly(const Quietly&) = delete;
    ~Quietly() { std::cout.rdbuf(screen_); }

  private:
    std::streambuf* const screen_ = std::cout.rdbuf(nullptr);
};
