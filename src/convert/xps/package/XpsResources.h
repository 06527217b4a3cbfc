// What the markup names in place of writing it out: "{StaticResource key}" stands for a brush, a geometry, a transform
// or a visual in a dictionary of the element itself, of one around it, or of the page.
//
//   <Canvas.Resources><ResourceDictionary> <SolidColorBrush x:Key="key" .../> </ResourceDictionary></Canvas.Resources>
//   <Canvas.Resources><ResourceDictionary Source="/shared.dict"/></Canvas.Resources>
#pragma once

#include <initializer_list>
#include <optional>
#include <unordered_map>

#include "base/values/Matrix2D.h"
#include "convert/xps/package/MadeObjects.h"
#include "io/schema/Node.h"

namespace qox::XPS {

class XpsPackage;
class XpsResources;

// What an attribute or a property element says: a text or an element.
struct XpsProperty {
  StringRef text{};
  const XML::Node* element = nullptr;
  const XpsResources* home = nullptr;  // what its own references and links are seen from

  explicit operator bool() const noexcept { return element || !text.empty(); }
};

class XpsResources {
public:
  // The part is the one whose links are seen from there; its name must stay.
  explicit XpsResources(StringRef part, const XpsResources* outer = nullptr) : m_part(part), m_outer(outer) {}
  XpsResources(const XpsResources&) = delete;

  void Read(const XML::Node& dictionary, XpsPackage& package);
  void ReadProperty(const XML::Node& property, XpsPackage& package);  // such as Canvas.Resources

  StringRef GetPart() const noexcept { return m_part; }
  XpsProperty Find(StringRef reference) const;  // an error when nothing has the key
  MadeObjects& GetMade() const noexcept { return m_made; }

private:
  const XpsResources& GetSource() const;  // what stands in for this one

  const StringRef m_part;
  const XpsResources* const m_outer;
  const XpsResources* m_source = nullptr;  // a dictionary with a source hides what it has itself
  std::unordered_map<std::string, const XML::Node*> m_entries;
  mutable MadeObjects m_made;  // for its entries and the elements beside it
};

// An attribute, or the first element in one of these property elements, which goes first.
XpsProperty GetProperty(const XML::Node& owner, XML::Attribute<StringRef> attribute,
                        std::initializer_list<XML::Name> elements, const XpsResources& resources);
// The same for transforms, as one matrix
Matrix2D GetTransform(const XML::Node& owner, XML::Attribute<StringRef> attribute,
                      std::initializer_list<XML::Name> elements, const XpsResources& resources);

}  // namespace qox::XPS
