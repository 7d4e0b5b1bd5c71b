#pragma once

#include "QarAutomationServer.h"

// Stands in for a spreadsheet program: "Excel.Application" is installed as long as the result lives. Its workbooks are
// real .xlsx and .xlsm files, but it computes no formulas and shows nothing.
QarAutomationServer QarRegisterWorkbookProgram();
