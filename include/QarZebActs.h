#pragma once

class QarZebFctExpr;

// Whether the call does something, besides giving a value and changing a list. Others may have changed an attribute
// since it was set.
bool QarZebActs(const QarZebFctExpr& call);
