#pragma once

#include <new>

// For what must not stop halfway, such as a change and the way back, or the deletion of a feature. Where an allocation
// would fail meanwhile, it gets a reserve. Once that is used up, and there is no memory for another one, such work
// fails before it has begun. What destructors do must be tried all the same: std::nothrow.
class QarMemoryReserve
{
  public:
    QarMemoryReserve();
    explicit QarMemoryReserve(std::nothrow_t);
    QarMemoryReserve(const QarMemoryReserve&) = delete;
    ~QarMemoryReserve();

  private:
    const std::new_handler former_;
};
