#pragma once

// The functions of the language on objects, laws, sheets and macros, and the events to which reactions can listen.
void QarZebAddPackageFunctions();
