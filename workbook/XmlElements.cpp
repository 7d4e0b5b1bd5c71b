/*
 * Finds, adds and removes pugixml elements by their local names, so that callers needn't care
 * whether a file uses a namespace prefix. Lookups go through IsNamed, and new elements get their
 * prefix from WithPrefix. A null element gives null or an empty text, so lookups can be chained
 * without checks.
 */
#include "XmlElements.h"

#include "WorkbookError.h"

namespace
{
std::string WithPrefix(pugi::xml_node parent, std::string_view name)
{
    const std::string_view known = parent.name();
    const std::size_t colon = known.find(':');
    // Under "x:sheetData", "row" becomes "x:row"; without a colon nothing is put in front.
    return std::string(known.substr(0, colon == known.npos ? 0 : colon + 1)).append(name);
}

// pugixml frees elements by recursion.
struct DepthCheck : pugi::xml_tree_walker {
    bool for_each(pugi::xml_node&) override
    {
        // The walk itself doesn't recurse, so it can throw before the removal would exhaust the
        // stack.
        if (depth() > 100) throw WorkbookError("The workbook is damaged: its elements are nested too deeply.");
        return true;
    }
};
} // namespace

bool IsNamed(pugi::xml_node element, std::string_view name)
{
    const std::string_view full = element.name();
    // "x:row" matches "row" because a colon stands before it; "arrow" has an "r" there and
    // doesn't.
    return full.ends_with(name) && (full.size() == name.size() || full[full.size() - name.size() - 1] == ':');
}

pugi::xml_node Child(pugi::xml_node parent, std::string_view name)
{
    pugi::xml_node child = parent.first_child();
    while (child && !IsNamed(child, name)) child = child.next_sibling();
    return child;
}

pugi::xml_node Next(pugi::xml_node element, std::string_view name)
{
    do element = element.next_sibling();
    while (element && !IsNamed(element, name));
    return element;
}

pugi::xml_node Append(pugi::xml_node parent, std::string_view name)
{
    return parent.append_child(WithPrefix(parent, name).c_str());
}

pugi::xml_node InsertBefore(pugi::xml_node next, std::string_view name)
{
    return next.parent().insert_child_before(WithPrefix(next.parent(), name).c_str(), next);
}

pugi::xml_node Require(pugi::xml_node parent, std::string_view name, std::initializer_list<const char*> formers)
{
    if (const pugi::xml_node known = Child(parent, name)) return known;
    const pugi::xml_node made = parent.prepend_child(WithPrefix(parent, name).c_str());
    // Each former that is found moves the element behind itself, so the last one found decides.
    // The formers must therefore be listed in document order. With none, the element stays first.
    for (const char* former : formers)
        if (const pugi::xml_node place = Child(parent, former)) parent.insert_move_after(made, place);
    return made;
}

void RemoveElement(pugi::xml_node element)
{
    DepthCheck check;
    element.traverse(check);
    element.parent().remove_child(element);
}

void SetAttribute(pugi::xml_node element, const char* name, const std::string& value)
{
    pugi::xml_attribute attribute = element.attribute(name);
    if (!attribute) attribute = element.append_attribute(name);
    attribute.set_value(value.c_str());
}

std::string TextOf(pugi::xml_node element)
{
    // Depending on its parse options, pugixml keeps text in the element itself instead of in a
    // child.
    if (!element.first_child()) return element.child_value();
    std::string text = element.value();
    for (const pugi::xml_node part : element.children())
        if (part.type() == pugi::node_pcdata || part.type() == pugi::node_cdata) text += part.value();
    return text;
}
