#pragma once

class QarZebTerm;

// What a value gives at the moment, in the stored unit. NaN where that needs more than arithmetic, or a parameter has
// no value.
double QarZebPresentNumber(QarZebTerm& value);
