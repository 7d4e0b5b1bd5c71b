#pragma once

// What the user's session offers.
class QarUILevelManager
{
  public:
    // 0: bodies have no structure that can be analysed.
    static int ZEB_HYBRIDBODY() { return hybridBody_; }
    static void SetHybridBody(int on) { hybridBody_ = on; }

  private:
    static inline int hybridBody_ = 1;
};
