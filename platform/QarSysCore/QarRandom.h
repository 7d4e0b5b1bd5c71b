#pragma once

// Random numbers from 0 to 32767, both reached. One generator for the process; the same seed gives the same series.
int QarRand();
void QarSRand(unsigned seed);
