/*
 * Finds elements in an XML part by a simple path and returns their text or their number. ReadSteps
 * cuts the path into steps; Walk goes down from the root, where List gathers the children of the
 * step's name and Choose picks one of them. Find and Count both build on Walk. The lists are kept
 * between calls and point into the part's tree, so that tree must not change or go while they are
 * used.
 */
#include "io/opc/XmlPath.h"

#include "base/core/Exception.h"
#include "io/opc/OfficePackage.h"

namespace qox::opc {

using XML::Node;

namespace {

StringRef DropPrefix(StringRef name) { return name.Contains(':') ? name.SplitAtChar(':').second : name; }

// Up to the next slash, unless that belongs to a value in quotes
StringRef TakeStep(StringRef& path) {
  // In "property[@name='a/b']" the slash within the quotes doesn't end the step.
  char quote = '\0';
  uint32_t length = 0;
  for (; length < path.size() && (quote || path[length] != '/'); ++length) {
    const char c = path[length];
    if (quote ? c == quote : c == '\'' || c == '"') quote = quote ? '\0' : c;
  }
  const StringRef step = path.TakeFront(length);
  path.ConsumePrefix("/");
  return step;
}

StringRef ReadValue(StringRef text) {
  text = text.Trim(" \t\n");
  if (!text.StartsWith("'") && !text.StartsWith("\"")) return text.TakeUntilChar(']').TrimEnd(" \t\n");
  const char quote = text.TakeFront(1)[0];
  // A value in quotes ends at the same kind of quote, so it may contain ']' or the other kind.
  return text.TakeUntilChar(quote);
}

void AddText(const Node& node, std::string& text) {
  text += node.Text().View();
  for (const Node* child = node.First(); child; child = child->Next()) AddText(*child, text);
}

}  // namespace

struct XmlTexts::Step {
  StringRef name;
  StringRef attribute, value;  // empty: the number counts
  uint32_t number = 1;

  const Node* Choose(const XML::Tree& tree, const std::vector<const Node*>& nodes) const {
    // For "[0]" the unsigned number - 1 wraps to the greatest value, which lies beyond the list,
    // so nothing is chosen.
    if (attribute.empty()) return number - 1 < nodes.size() ? nodes[number - 1] : nullptr;
    for (const Node* node : nodes)
      if (const auto found = tree.FindAttribute(*node, attribute); found && found->EqualsIgnoreCase(value)) return node;
    return nullptr;
  }
};

std::vector<XmlTexts::Step> XmlTexts::ReadSteps(StringRef path) {
  std::vector<Step> steps;
  for (path = path.Trim("/"); !path.empty();) {
    // "item[2]" splits into "item" and "2]".
    auto [name, condition] = TakeStep(path).SplitAtChar('[');
    Step step{DropPrefix(name.Trim(" ")), {}, {}, 1};
    condition = condition.TrimStart(" ");
    if (condition.ConsumePrefix("@")) {
      const auto [attribute, value] = condition.SplitAtChar('=');
      step.attribute = DropPrefix(attribute.Trim(" "));
      step.value = ReadValue(value);
    } else if (!condition.TakeUntilChar(']').Trim(" ").ParseUInt32(&step.number)) {
      // No condition, or one that isn't a number, means the first element.
      step.number = 1;
    }
    steps.push_back(step);
  }
  return steps;
}

const std::vector<const Node*>& XmlTexts::List(const Node& parent, StringRef name) {
  // Asking for item[1], item[2] and so on goes through the parent's children once, not once per
  // item. The returned reference stays valid as the map grows.
  const auto [place, is_new] = m_children.try_emplace({&parent, name.ToStdString()});
  std::vector<const Node*>& nodes = place->second;
  if (!is_new) return nodes;
  const XML::Tree& tree = m_part->Content();
  for (const Node* child = parent.First(); child; child = child->Next())
    if (tree.LocalName(child->GetName()) == name) nodes.push_back(child);
  return nodes;
}

// The element that the last step chooses, out of so many
const Node* XmlTexts::Walk(StringRef path, size_t& count) {
  count = 0;
  if (path.Trim("/").empty()) return nullptr;
  try {
    const XML::Tree& tree = m_part->Content();
    const Node* node = &tree.Root();
    const std::vector<Step> steps = ReadSteps(path);
    for (size_t i = 0; i < steps.size(); ++i) {
      if (!node) return nullptr;
      const std::vector<const Node*>& nodes = List(*node, steps[i].name);
      node = steps[i].Choose(tree, nodes);
      // Set even when the last step chooses nothing: "item[9]" among three items gives a count of
      // 3 and no node.
      if (i + 1 == steps.size()) count = nodes.size();
    }
    return node;
  } catch (const Common::Exception&) {
    return nullptr;
  }
}

std::optional<std::string> XmlTexts::Find(StringRef path) {
  size_t count = 0;
  const Node* node = Walk(path, count);
  if (!node) return {};
  std::string text;
  AddText(*node, text);
  return text;
}

uint32_t XmlTexts::Count(StringRef path) {
  size_t count = 0;
  const Node* node = Walk(path, count);
  // With three items, "item" counts 3, "item[2]" counts 1 and "item[9]" counts 0.
  return path.Trim(" ").EndsWith("]") ? node != nullptr : static_cast<uint32_t>(count);
}

}  // namespace qox::opc
