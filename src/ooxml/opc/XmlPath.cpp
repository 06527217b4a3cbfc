/*
 * Finds an element of a parsed XML part by a short path and gives its text or a count. ReadSteps
 * cuts the path into steps, and Find follows them from the root of the tree, with FindChild
 * picking one child at a time. A step that finds nothing makes all later ones empty, and errors
 * while reading the part end the same way.
 */
#include "ooxml/opc/XmlPath.h"

#include <vector>

#include "base/core/Exception.h"
#include "ooxml/opc/OfficePackage.h"

namespace qox::opc {

namespace {

using XML::Node;

struct Step {
  StringRef name;
  StringRef attribute, value;  // empty: the number counts
  uint32_t number = 1;
};

StringRef DropPrefix(StringRef name) { return name.Contains(':') ? name.SplitAtChar(':').second : name; }

std::vector<Step> ReadSteps(StringRef path) {
  std::vector<Step> steps;
  for (const StringRef text : path.Trim("/").Split('/')) {
    auto [name, condition] = text.SplitAtChar('[');
    Step step{DropPrefix(name.Trim(" ")), {}, {}, 1};
    condition = condition.TakeUntilChar(']').Trim(" ");
    if (condition.ConsumePrefix("@")) {
      const auto [attribute, value] = condition.SplitAtChar('=');
      step.attribute = DropPrefix(attribute.Trim(" "));
      step.value = value.Trim(" \t\n\"'");
    } else if (!condition.ParseUInt32(&step.number)) {
      // Without a usable condition the first one is meant, so "item" and "item[1]" choose the same
      // element.
      step.number = 1;
    }
    steps.push_back(step);
  }
  return steps;
}

struct Found {
  const Node* chosen = nullptr;
  uint32_t count = 0;  // of all that have the name
};

Found FindChild(const XML::Tree& tree, const Node& parent, const Step& step) {
  Found found;
  for (const Node* child = parent.First(); child; child = child->Next()) {
    if (tree.LocalName(child->GetName()) != step.name) continue;
    // Counted before the test, so numbers start at 1 and item[0] finds nothing. The loop goes on
    // after a match because CountXmlElements needs the full count.
    ++found.count;
    const bool suits = step.attribute.empty()
                           ? found.count == step.number
                           : tree.FindAttribute(*child, step.attribute).value_or("").EqualsIgnoreCase(step.value);
    if (suits && !found.chosen) found.chosen = child;
  }
  return found;
}

Found Find(Part& part, StringRef path) {
  if (path.Trim("/").empty()) return {};
  try {
    const XML::Tree& tree = part.Content();
    Found found{&tree.Root()};
    for (const Step& step : ReadSteps(path)) found = found.chosen ? FindChild(tree, *found.chosen, step) : Found();
    return found;
  } catch (const Common::Exception&) {
    return {};
  }
}

void AddText(const Node& node, std::string& text) {
  text += node.Text().View();
  for (const Node* child = node.First(); child; child = child->Next()) AddText(*child, text);
}

}  // namespace

std::optional<std::string> FindXmlText(Part& part, StringRef path) {
  const Node* node = Find(part, path).chosen;
  if (!node) return {};
  std::string text;
  AddText(*node, text);
  return text;
}

uint32_t CountXmlElements(Part& part, StringRef path) {
  const Found found = Find(part, path);
  // A path that ends in a condition chooses at most one element, so the answer is 1 or 0.
  return path.Trim(" ").EndsWith("]") ? found.chosen != nullptr : found.count;
}

}  // namespace qox::opc
