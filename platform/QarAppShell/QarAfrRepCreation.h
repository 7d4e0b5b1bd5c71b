#pragma once

// While a script runs, the frame holds back building what shows the changed objects (0), and then builds it in one go.
// There is nothing to show here.
inline void QarAfrRepCreation(int) {}
inline void QarAfrForceRepCreation() {}
