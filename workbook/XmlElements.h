#pragma once

#include <initializer_list>
#include <pugixml.hpp>
#include <string>
#include <string_view>

// Elements by their names without prefix: some programs write "x:row" for "row".
bool IsNamed(pugi::xml_node element, std::string_view name);
// The first one, and the next one after `element`; null when there is none.
pugi::xml_node Child(pugi::xml_node parent, std::string_view name);
pugi::xml_node Next(pugi::xml_node element, std::string_view name);

// New ones take the prefix of `parent`.
pugi::xml_node Append(pugi::xml_node parent, std::string_view name);
pugi::xml_node InsertBefore(pugi::xml_node next, std::string_view name);
// The child of that name. A new one comes behind those of the `formers` that are there.
pugi::xml_node Require(pugi::xml_node parent, std::string_view name, std::initializer_list<const char*> formers);
// With all in it.
void RemoveElement(pugi::xml_node element);
void SetAttribute(pugi::xml_node element, const char* name, const std::string& value);

// What stands directly in the element, whatever comments are in between.
std::string TextOf(pugi::xml_node element);
