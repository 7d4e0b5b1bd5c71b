#pragma once

// The vocabulary for knowledge objects, one file for each family, in order of registration. Their types have to exist.
void QarZebAddFeatureFunctions();
void QarZebAddLawFunctions();
void QarZebAddSheetFunctions();
void QarZebAddScriptFunctions();
// To which reactions can listen.
void QarZebAddEvents();
