#pragma once

// The functions that are in the packages of the type dictionary, as its visitors see them.
class QarZebDictionaryIndex
{
  public:
    enum predefined_types { Function, Method, Attribute, Operator, Event, Signature };
};
