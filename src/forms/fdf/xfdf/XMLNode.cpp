/*
 * Builds a tree of nodes from the events of an XML parser and turns parts of it back into markup.
 * ParseXML runs a TreeBuilder whose stack of open nodes starts with a nameless document node;
 * start tags push, end tags pop, and text goes to the node on top. The root element is then moved
 * out of the builder. Namespaces are kept apart from names, so the lookups compare local names
 * alone, while GetMarkup has to declare the namespaces anew.
 */
#include "forms/fdf/xfdf/XMLNode.h"

#include <string_view>

#include "base/core/Exception.h"
#include "base/text/XmlEscape.h"
#include "io/packages/XMLParser.h"

namespace qox::FDF {
namespace {

constexpr size_t kDeepest = 1000;

constexpr char kXMLSpace[] = "http://www.w3.org/XML/1998/namespace";

// "namespace@name"
void Split(std::string_view full_name, std::string& space, std::string& name) {
  // The last @ divides, as a namespace may have one itself. Without any, npos + 1 wraps to 0: the
  // whole text is the name and space stays as it was.
  const size_t at = full_name.rfind('@');
  if (at != full_name.npos) space = full_name.substr(0, at);
  name = full_name.substr(at + 1);
}

class TreeBuilder final : public XML::XMLParser {
public:
  TreeBuilder(Filters::FilterReader& reader, const char* encoding) : XMLParser(reader, false, encoding) {}

  XMLNode document;

protected:
  void OnStartElement(const char* name, const char** attributes) override {
    // The document node takes one place, so elements may nest 999 deep. This also bounds the
    // recursion of AppendMarkup.
    QOX_REQUIRE(m_open.size() < kDeepest, "The XML text nests too deep");
    XMLNode& node = m_open.back()->children.emplace_back();
    Split(name, node.space, node.name);
    for (; *attributes; attributes += 2) {
      XMLNode::Attribute& attribute = node.attributes.emplace_back();
      Split(attributes[0], attribute.space, attribute.name);
      attribute.value = attributes[1];
    }
    // The pointer stays valid while the node is open: its parent gets further children, which
    // might move it in memory, after it has been closed.
    m_open.push_back(&node);
  }
  void OnEndElement(const char*) override { m_open.pop_back(); }
  void OnCharacterData(const char* text, int length) override {
    std::vector<XMLNode>& children = m_open.back()->children;
    // The parser may deliver one text in pieces, which are joined here. Text after an element
    // starts a node of its own, so "a<b/>c" gives three children.
    if (children.empty() || !children.back().name.empty()) children.emplace_back();
    children.back().text.append(text, length);
  }

private:
  std::vector<XMLNode*> m_open{&document};
};

// Rich text has attributes of one namespace beside its own, whose prefix some readers expect to be this one.
void AppendMarkup(const XMLNode& node, const std::string& space, std::string& markup) {
  if (node.name.empty()) {
    markup += XMLEscapeContent(node.text);
    return;
  }
  const auto append = [&markup](const std::string& name, const std::string& value) {
    markup += " " + name + "=\"" + XMLEscapeAttribute(value) + "\"";
  };
  markup += "<" + node.name;
  // Declared where it differs from the parent's, as children inherit a default namespace.
  if (node.space != space) append("xmlns", node.space);
  std::string other_space;
  for (const auto& [attribute_space, name, value] : node.attributes) {
    const bool is_other = !attribute_space.empty() && attribute_space != kXMLSpace;
    // The first foreign namespace gets the prefix; attributes of a second one are left out.
    if (is_other && other_space.empty()) append("xmlns:xfa", other_space = attribute_space);
    if (!is_other || other_space == attribute_space)
      append((is_other ? "xfa:" : attribute_space.empty() ? "" : "xml:") + name, value);
  }
  markup += ">";
  for (const XMLNode& child : node.children) AppendMarkup(child, node.space, markup);
  markup += "</" + node.name + ">";
}

}  // namespace

std::string XMLEscapeContent(const std::string& text) {
  std::string escaped = XMLEscape(text);
  // This comes after XMLEscape, which would otherwise see the new ampersands.
  for (size_t i = escaped.find('\r'); i != escaped.npos; i = escaped.find('\r', i)) escaped.replace(i, 1, "&#13;");
  return escaped;
}

const std::string* XMLNode::FindAttribute(const char* attribute) const {
  for (const Attribute& it : attributes)
    if (it.name == attribute) return &it.value;
  return nullptr;
}

const XMLNode* XMLNode::FindChild(const char* element) const {
  for (const XMLNode& child : children)
    if (child.name == element) return &child;
  return nullptr;
}

// For "a<b>c</b>d" this gives "ad", since elements have no text of their own but a child that
// holds it.
std::string XMLNode::GetText() const {
  std::string result;
  for (const XMLNode& child : children) result += child.text;
  return result;
}

std::string XMLNode::GetMarkup() const {
  std::string markup;
  for (const XMLNode& child : children) AppendMarkup(child, space, markup);
  return markup;
}

XMLNode ParseXML(Filters::FilterReader& reader, const char* encoding) {
  TreeBuilder builder(reader, encoding);
  builder.ParseAll();
  QOX_REQUIRE(!builder.document.children.empty(), "The XML text is empty");
  return std::move(builder.document.children[0]);
}

}  // namespace qox::FDF
