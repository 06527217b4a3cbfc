/*
 * Collects the keyed entries of dictionaries and finds out what an attribute or a property element
 * says. Find climbs from the innermost scope outwards and at each step searches the end of that
 * scope's chain of sources. What it returns carries the dictionary it came from, so that links
 * inside are resolved from the right part. Entries are bare pointers, so the markup must outlive
 * the object.
 */
#include "convert/xps/package/XpsResources.h"

#include <algorithm>

#include "convert/xps/package/XpsPackage.h"
#include "convert/xps/package/XpsValues.h"
#include "io/schema/office/xps.h"

namespace qox::XPS {
namespace {

namespace xps = XML::xps;
using XML::Node;

constexpr int kMostSources = 100;  // a dictionary may lead to itself

// "{StaticResource key}"
StringRef GetKey(StringRef reference) {
  // "{StaticResource key}" loses its braces, then the word, then the blank, which leaves "key".
  StringRef rest = reference.Trim("{} \t\r\n");
  rest.ConsumePrefix("StaticResource");
  return rest.TrimStart(" \t\r\n");
}

const Node* FindPropertyElement(const Node& owner, std::initializer_list<XML::Name> elements) {
  for (XML::Walk walk(owner); const Node* child = walk.Next();)
    if (std::ranges::find(elements, child->GetName()) != elements.end()) return child;
  return nullptr;
}

}  // namespace

void XpsResources::Read(const Node& dictionary, XpsPackage& package) {
  if (const auto source = dictionary.Get(xps::Dictionary::Source)) m_source = package.FindDictionary(m_part, *source);
  // Of two entries with the same key the first one stays. Elements without a key are passed over.
  for (XML::Walk walk(dictionary); const Node* entry = walk.Next();)
    if (const auto key = entry->Get(xps::Canvas::xpsk_Key)) m_entries.try_emplace(key->ToStdString(), entry);
}

void XpsResources::ReadProperty(const Node& property, XpsPackage& package) {
  if (const Node* const dictionary = property.Child(xps::el::ResourceDictionary)) Read(*dictionary, package);
}

const XpsResources& XpsResources::GetSource() const {
  const XpsResources* source = this;
  // The limit ends a chain that runs in a circle, at whichever dictionary the last step reached.
  for (int i = 0; i < kMostSources && source->m_source; ++i) source = source->m_source;
  return *source;
}

XpsProperty XpsResources::Find(StringRef reference) const {
  const std::string key = GetKey(reference).ToStdString();
  for (const XpsResources* place = this; place; place = place->m_outer) {
    const XpsResources& source = place->GetSource();
    const auto found = source.m_entries.find(key);
    if (found != source.m_entries.end()) return {.element = found->second, .home = &source};
  }
  QOX_FAIL("\"%s\" was not found in the Resource Dictionary", key.c_str());
}

XpsProperty GetProperty(const Node& owner, XML::Attribute<StringRef> attribute,
                        std::initializer_list<XML::Name> elements, const XpsResources& resources) {
  if (const Node* const property = FindPropertyElement(owner, elements)) {
    XML::Walk walk(*property);
    // An empty property element gives a null element, and the attribute isn't asked then.
    return {.element = walk.Next(), .home = &resources};
  }
  const StringRef text = owner.Get(attribute).value_or(StringRef()).Trim(" \t\r\n");
  if (text.StartsWith("{")) return resources.Find(text);
  return {.text = text, .home = &resources};
}

// Of several transforms the last one applies first.
Matrix2D GetTransform(const Node& owner, XML::Attribute<StringRef> attribute, std::initializer_list<XML::Name> elements,
                      const XpsResources& resources) {
  const XpsProperty property = GetProperty(owner, attribute, elements, resources);
  // Without an attribute or an element the text is empty, which reads as the identity.
  if (!property.element) return ReadMatrix(property.text);
  Matrix2D matrix;
  // Siblings in a property element are further transforms of the same list. Siblings of a
  // dictionary entry are unrelated entries, so of a named one only itself counts.
  const bool is_named = !FindPropertyElement(owner, elements);
  for (const Node* one = property.element; one; one = is_named ? nullptr : one->Next())
    if (one->GetName() == xps::el::MatrixTransform)
      matrix *= ReadMatrix(one->Get(xps::Transform::Matrix).value_or(StringRef()));
  return matrix;
}

}  // namespace qox::XPS
