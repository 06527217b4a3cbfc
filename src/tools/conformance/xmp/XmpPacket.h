// A packet of XMP metadata as a tree of properties, and back.
//
//   <?xpacket begin="" id="W5M0MpCehiHzreSzNTczkc9d"?>
//   <x:xmpmeta> <rdf:RDF> <rdf:Description rdf:about="" xmlns:dc="...">
//     <pdf:Keywords>plants</pdf:Keywords>                                      a simple value
//     <dc:creator> <rdf:Seq> <rdf:li>Ann</rdf:li> </rdf:Seq> </dc:creator>     a list; also rdf:Bag and rdf:Alt
//     <stRef:x rdf:parseType="Resource"> <stRef:a>1</stRef:a> </stRef:x>       a structure of fields
//
// A property is known by the URI of its namespace and its name. Prefixes only stand in the text; the packet remembers
// those that it came with.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::PDF::PDFA {

namespace Uri {
inline constexpr char kDC[] = "http://purl.org/dc/elements/1.1/";
inline constexpr char kXMP[] = "http://ns.adobe.com/xap/1.0/";
inline constexpr char kPDF[] = "http://ns.adobe.com/pdf/1.3/";
inline constexpr char kId[] = "http://www.aiim.org/pdfa/ns/id/";
inline constexpr char kAccessibilityId[] = "http://www.aiim.org/pdfua/ns/id/";
inline constexpr char kExtension[] = "http://www.aiim.org/pdfa/ns/extension/";
inline constexpr char kSchema[] = "http://www.aiim.org/pdfa/ns/schema#";
inline constexpr char kProperty[] = "http://www.aiim.org/pdfa/ns/property#";
inline constexpr char kType[] = "http://www.aiim.org/pdfa/ns/type#";
inline constexpr char kField[] = "http://www.aiim.org/pdfa/ns/field#";
}  // namespace Uri

struct XmpValue {
  enum Kind : uint8_t { e_simple, e_structure, e_bag, e_seq, e_alt };

  std::string uri{}, name{};  // empty for the items of a list
  Kind kind = e_simple;
  std::string text{};
  std::vector<XmpValue> parts{};       // items or fields
  std::string language{};              // of a text; empty when it has none
  std::vector<XmpValue> qualifiers{};  // other remarks on the value
  bool is_reference = false;           // the text is a URI that is written as one

  bool IsSimple() const noexcept { return kind == e_simple; }
  bool IsList() const noexcept { return kind >= e_bag; }
  bool IsInLanguages() const noexcept;  // one text, in several languages
  const XmpValue* Find(StringRef field_uri, StringRef field_name) const noexcept;
  // The text for whoever has no other wish; null when there is none. An error when a text lacks its language.
  const XmpValue* FindDefaultText() const;
};

class XmpPacket {
public:
  XmpPacket() = default;
  explicit XmpPacket(const std::string& bytes);  // an error tells what is wrong with them; no bytes are an empty packet
  std::string Write() const;

  std::vector<XmpValue> properties;
  std::map<std::string, std::string> prefixes;  // by URI, as the packet declares them
  bool has_wrapper = true;                      // the instructions around the packet
  bool is_utf8 = true;                          // as it came
  bool has_old_attributes = false;              // they tell the size or the encoding

  const XmpValue* Find(StringRef uri, StringRef name) const noexcept;
  void Erase(StringRef uri, StringRef name);
  void SetText(const char* uri, const char* name, std::string text);
  void SetDefaultText(const char* uri, const char* name, std::string text);  // other languages stay

private:
  XmpValue& Get(const char* uri, const char* name);
};

}  // namespace qox::PDF::PDFA
