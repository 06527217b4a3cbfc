#include "forms/fdf/xfdf/XMLNode.h"

#include <string_view>

#include "base/core/Exception.h"
#include "base/text/XmlEscape.h"
#include "io/packages/XMLParser.h"

namespace qox::FDF {
namespace {

constexpr size_t kDeepest = 1000;

std::string LocalName(std::string_view name) { return std::string(name.substr(name.rfind('@') + 1)); }

class TreeBuilder final : public XML::XMLParser {
public:
  explicit TreeBuilder(Filters::FilterReader& reader) : XMLParser(reader, false) {}

  XMLNode document;

protected:
  void OnStartElement(const char* name, const char** attributes) override {
    QOX_REQUIRE(m_open.size() < kDeepest, "The XML text nests too deep");
    XMLNode& node = m_open.back()->children.emplace_back();
    node.name = LocalName(name);
    for (; *attributes; attributes += 2) node.attributes.emplace_back(LocalName(attributes[0]), attributes[1]);
    m_open.push_back(&node);
  }
  void OnEndElement(const char*) override { m_open.pop_back(); }
  void OnCharacterData(const char* text, int length) override {
    std::vector<XMLNode>& children = m_open.back()->children;
    if (children.empty() || !children.back().name.empty()) children.emplace_back();
    children.back().text.append(text, length);
  }

private:
  std::vector<XMLNode*> m_open{&document};
};

void AppendMarkup(const XMLNode& node, std::string& markup) {
  if (node.name.empty()) {
    markup += XMLEscape(node.text);
    return;
  }
  markup += "<" + node.name;
  for (const auto& [name, value] : node.attributes) markup += " " + name + "=\"" + XMLEscapeAttribute(value) + "\"";
  markup += ">";
  for (const XMLNode& child : node.children) AppendMarkup(child, markup);
  markup += "</" + node.name + ">";
}

}  // namespace

const std::string* XMLNode::FindAttribute(const char* attribute) const {
  for (const auto& [key, value] : attributes)
    if (key == attribute) return &value;
  return nullptr;
}

const XMLNode* XMLNode::FindChild(const char* element) const {
  for (const XMLNode& child : children)
    if (child.name == element) return &child;
  return nullptr;
}

std::string XMLNode::GetText() const {
  std::string result;
  for (const XMLNode& child : children) result += child.text;
  return result;
}

std::string XMLNode::GetMarkup() const {
  std::string markup;
  for (const XMLNode& child : children) AppendMarkup(child, markup);
  return markup;
}

XMLNode ParseXML(Filters::FilterReader& reader) {
  TreeBuilder builder(reader);
  builder.ParseAll();
  QOX_REQUIRE(!builder.document.children.empty(), "The XML text is empty");
  return std::move(builder.document.children[0]);
}

}  // namespace qox::FDF
