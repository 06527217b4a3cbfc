/*
 * Sorts the child elements of a command into queues by key, in the order in which they stand
 * there, and hands them out from the front. Tokens are compared without regard to case, names of
 * other elements exactly.
 */
#include "editor/commands/templates/FieldData.h"

#include "base/text/UString.h"
#include "base/text/Unicode.h"

namespace qox::PDF::Editor {
namespace {

std::u32string ToSmallLetters(StringRef text) {
  std::u32string letters = UString(text).ConvertToUtf32();
  for (char32_t& letter : letters) letter = Uni::LowerCase(letter);
  return letters;
}

}  // namespace

FieldData::FieldData(pugi::xml_node command) {
  for (const pugi::xml_node node : command.children()) {
    if (node.type() != pugi::node_element) continue;
    if (StringRef(node.name()) == "Text" && node.attribute("Token"))
      m_texts[ToSmallLetters(node.attribute("Token").value())].push_back(node);
    else
      m_elements[node.name()].push_back(node);
  }
}

bool FieldData::HasNext(const std::string& key, pugi::xml_node taken) const {
  const auto found = m_texts.find(ToSmallLetters(key));
  return found != m_texts.end() && !found->second.empty() && found->second.front() != taken;
}

pugi::xml_node FieldData::Take(const std::string& key) {
  // Asking for an unknown key leaves an empty queue behind, so HasNext has to check for empty
  // ones.
  std::deque<pugi::xml_node>* nodes = &m_texts[ToSmallLetters(key)];
  if (nodes->empty()) nodes = &m_elements[key];
  if (nodes->empty()) return {};
  const pugi::xml_node node = nodes->front();
  // Without these attributes the node stays in front and serves each later key of its name.
  if (node.attribute("Repeat") || StringRef(node.attribute("Repeatable").value()).EqualsIgnoreCase("true"))
    nodes->pop_front();
  return node;
}

}  // namespace qox::PDF::Editor
