// Reads the text of a packet: first as a tree of XML elements, then what the elements mean in RDF.
#include <algorithm>
#include <cctype>
#include <iterator>
#include <set>

#include "base/core/Exception.h"
#include "base/text/Unicode.h"
#include "io/packages/XMLParser.h"
#include "io/streams/ExtBufInputFilter.h"
#include "tools/conformance/xmp/XmpPacket.h"

namespace qox::PDF::PDFA {
namespace {

constexpr char kRDF[] = "http://www.w3.org/1999/02/22-rdf-syntax-ns#";
constexpr char kXML[] = "http://www.w3.org/XML/1998/namespace";
constexpr size_t kDeepest = 100;  // metadata need less than ten levels

struct Name {
  std::string uri, local;
  bool Is(const char* other_uri, const char* other) const { return local == other && uri == other_uri; }
  bool IsRDF(const char* other) const { return Is(kRDF, other); }
};

// The parser gives a name as URI, '@' and local name. The last '@' splits it, since a URI may hold
// one itself and an XML name can't: "x@y@title" becomes "x@y" and "title". A name without '@' is
// in no namespace and gets an empty URI.
Name SplitName(const char* full) {
  const std::string_view name(full);
  const size_t at = name.rfind('@');
  if (at == std::string_view::npos) return {"", std::string(name)};
  return {std::string(name.substr(0, at)), std::string(name.substr(at + 1))};
}

struct Node {
  Name name{};
  std::vector<std::pair<Name, std::string>> attributes{};
  std::vector<Node> children{};
  std::string text{};

  const std::string* Find(const char* uri, const char* attribute) const {
    for (const auto& [key, value] : attributes)
      if (key.Is(uri, attribute)) return &value;
    return nullptr;
  }
};

class TreeReader final : public XML::XMLParser {
public:
  explicit TreeReader(Filters::FilterReader& text) : XMLParser(text, false, "UTF-8") {}
  Node root;

protected:
  // m_open points into vectors that grow. This works because a vector of children gets a new
  // element only while its owner is on top: the earlier siblings are closed by then, and m_open no
  // longer points to them. The root counts too, so at most 99 elements can be open at once. That
  // bound also limits the recursion over the finished tree.
  void OnStartElement(const char* name, const char** attributes) override {
    QOX_REQUIRE(m_open.size() < kDeepest, "The metadata are nested too deeply");
    Node& node = m_open.back()->children.emplace_back(Node{.name = SplitName(name)});
    for (; *attributes; attributes += 2) node.attributes.emplace_back(SplitName(attributes[0]), attributes[1]);
    m_open.push_back(&node);
  }
  void OnEndElement(const char*) override { m_open.pop_back(); }
  // The text of one element can come in several pieces; those before, between and after its
  // children are joined in the same string.
  void OnCharacterData(const char* text, int length) override { m_open.back()->text.append(text, length); }

private:
  std::vector<Node*> m_open = {&root};
};

bool IsBlank(const std::string& text) {
  return std::ranges::all_of(text, [](unsigned char c) { return std::isspace(c); });
}

// An element or attribute that says something about the value, and is none itself
bool IsRemark(const Name& name) {
  return name.uri == kXML || name.IsRDF("about") || name.IsRDF("ID") || name.IsRDF("nodeID") ||
         name.IsRDF("datatype") || name.IsRDF("parseType") || name.IsRDF("resource") || name.IsRDF("type") ||
         name.uri.empty();
}

// Declared early because the readers call each other: ReadProperty goes to MakeList or
// MakeStructure, and these come back to it for items and fields.
XmpValue ReadProperty(const Node& node);

void RequireOnce(const std::vector<XmpValue>& fields) {
  std::set<std::pair<std::string_view, std::string_view>> names;
  for (const XmpValue& field : fields)
    QOX_REQUIRE(names.emplace(field.uri, field.name).second, "The metadata have %s twice", field.name.c_str());
}

// A field may be written as an attribute or as a child element, and both give the same simple
// value: pdf:Keywords="plants" is read like the element with that text. The check at the end
// therefore covers both forms together.
void ReadFields(const Node& node, std::vector<XmpValue>& fields) {
  QOX_REQUIRE(IsBlank(node.text), "The metadata have text between the fields of %s", node.name.local.c_str());
  for (const auto& [name, value] : node.attributes)
    if (!IsRemark(name)) fields.push_back({.uri = name.uri, .name = name.local, .text = value});
  for (const Node& child : node.children) fields.push_back(ReadProperty(child));
  RequireOnce(fields);
}

// A structure with an rdf:value is that value; its other fields are remarks on it.
void MakeStructure(const Node& node, XmpValue& value) {
  std::vector<XmpValue> fields;
  ReadFields(node, fields);
  const auto own = std::ranges::find_if(fields, [](const XmpValue& f) { return f.name == "value" && f.uri == kRDF; });
  if (own == fields.end()) {
    value.kind = XmpValue::e_structure;
    value.parts = std::move(fields);
    return;
  }
  // The value is moved out before erase, which shifts the later fields over its place. What is
  // left in fields are the remarks.
  XmpValue inner = std::move(*own);
  fields.erase(own);
  value.kind = inner.kind;
  value.text = std::move(inner.text);
  value.parts = std::move(inner.parts);
  // A language on the rdf:value itself wins over the one that ReadProperty took from the element
  // around it.
  if (!inner.language.empty()) value.language = std::move(inner.language);
  value.qualifiers = std::move(fields);
}

// The caller has checked the name with IsList, so what is neither Bag nor Seq is Alt. Items are
// read like properties, which names them rdf:li; that name is cleared because items have none.
void MakeList(const Node& node, XmpValue& value) {
  value.kind = node.name.local == "Bag"   ? XmpValue::e_bag
               : node.name.local == "Seq" ? XmpValue::e_seq
                                          : XmpValue::e_alt;
  QOX_REQUIRE(IsBlank(node.text), "The metadata have text between the items of %s", value.name.c_str());
  for (const Node& child : node.children) {
    QOX_REQUIRE(child.name.IsRDF("li"), "The metadata have a list with %s in it", child.name.local.c_str());
    value.parts.push_back(ReadProperty(child));
    value.parts.back().uri.clear();
    value.parts.back().name.clear();
  }
}

bool IsList(const Name& name) { return name.IsRDF("Bag") || name.IsRDF("Seq") || name.IsRDF("Alt"); }

XmpValue ReadProperty(const Node& node) {
  QOX_REQUIRE(!node.name.uri.empty(), "The metadata have %s, which is in no namespace", node.name.local.c_str());
  XmpValue value{.uri = node.name.uri, .name = node.name.local};
  if (const std::string* const language = node.Find(kXML, "lang")) value.language = *language;
  // The forms are told apart in this order. With parseType the children are the fields themselves.
  // Without it, an element has either no child, and is a text, a reference or fields in
  // attributes, or one child that holds the list or the structure.
  if (const std::string* const kind = node.Find(kRDF, "parseType")) {
    QOX_REQUIRE(*kind == "Resource", "The metadata have %s in a form that isn't allowed", node.name.local.c_str());
    MakeStructure(node, value);
  } else if (node.children.empty()) {
    const bool has_fields =
        std::ranges::any_of(node.attributes, [](const auto& attribute) { return !IsRemark(attribute.first); });
    const std::string* const reference = node.Find(kRDF, "resource");
    if (has_fields) {
      MakeStructure(node, value);
    } else {
      value.is_reference = reference;
      value.text = reference ? *reference : node.text;
    }
  } else {
    QOX_REQUIRE(node.children.size() == 1 && IsBlank(node.text), "The metadata have %s with more than one value",
                node.name.local.c_str());
    const Node& inner = node.children[0];
    IsList(inner.name) ? MakeList(inner, value) : MakeStructure(inner, value);
  }
  return value;
}

// Searches depth first, so rdf:RDF may be the outermost element or stand inside others such as
// x:xmpmeta; the first one counts.
const Node* FindRDF(const Node& node) {
  if (node.name.IsRDF("RDF")) return &node;
  for (const Node& child : node.children)
    if (const Node* const found = FindRDF(child)) return found;
  return nullptr;
}

// Without a mark at its beginning, a packet in UTF-16 or UTF-32 shows by the zeros around its first "<".
std::string ToUTF8(const std::string& bytes) {
  const auto begins_with = [&](std::string_view start) { return bytes.starts_with(start); };
  using namespace std::string_view_literals;
  // UTF-32 has to be tested before UTF-16: its little-endian mark FF FE 00 00 begins with FF FE,
  // the mark of UTF-16. The sv literals keep the zeros, at which a plain string would end.
  const bool big_32 = begins_with("\0\0\xFE\xFF"sv) || begins_with("\0\0\0<"sv);
  if (big_32 || begins_with("\xFF\xFE\0\0"sv) || begins_with("<\0\0\0"sv)) {
    std::string text;
    for (size_t i = 0; i + 4 <= bytes.size(); i += 4) {
      uint32_t point = 0;
      // Builds the number from its highest byte down. Little-endian 3C 00 00 00 is read from index
      // 3 to 0 and gives 0x3C, which is "<".
      for (size_t k = 0; k < 4; ++k) point = point << 8 | static_cast<uint8_t>(bytes[i + (big_32 ? k : 3 - k)]);
      uint8_t out[8];
      size_t written = 0;
      Uni::CodePoint_to_UTF8_Multi(point, out, sizeof out, &written);
      text.append(reinterpret_cast<const char*>(out), written);
    }
    return text;
  }
  const bool big_16 = begins_with("\xFE\xFF"sv) || begins_with("\0<"sv);
  if (!big_16 && !begins_with("\xFF\xFE"sv) && !begins_with("<\0"sv)) return bytes;
  std::u16string units;
  for (size_t i = 0; i + 2 <= bytes.size(); i += 2)
    units += static_cast<char16_t>(static_cast<uint8_t>(bytes[i + (big_16 ? 0 : 1)]) << 8 |
                                   static_cast<uint8_t>(bytes[i + (big_16 ? 1 : 0)]));
  return Uni::FromUTF16Native(units);
}

// The parser tells of namespaces, but neither of their prefixes nor of instructions. Each search goes on where the last
// one ended: the text may be large, and is not known to be XML yet.
void ReadDeclarations(std::string_view text, XmpPacket& packet) {
  constexpr std::string_view kDeclaration = "xmlns:", kInstruction = "<?xpacket", kBlanks = " \t\r\n";
  for (size_t at = text.find(kDeclaration); at != text.npos; at = text.find(kDeclaration, at)) {
    const size_t name = at + kDeclaration.size();
    at = text.find_first_of("='\"<>", name);
    if (at == text.npos) break;
    if (text[at] != '=') continue;
    std::string_view prefix = text.substr(name, at - name);
    // In "xmlns:dc = 'u'" the name runs up to the equals sign and is "dc ", so the blanks at its
    // end are cut off.
    prefix = prefix.substr(0, prefix.find_last_not_of(kBlanks) + 1);
    at = text.find_first_not_of(kBlanks, at + 1);
    if (at == text.npos) break;
    if (text[at] != '"' && text[at] != '\'') continue;
    const size_t uri = at + 1;
    at = text.find(text[at], uri);
    if (at == text.npos) break;
    // A URI that is declared again keeps its first prefix.
    packet.prefixes.try_emplace(std::string(text.substr(uri, at - uri)), prefix);
  }
  packet.has_wrapper = false;
  for (size_t at = text.find(kInstruction); at != text.npos; at = text.find(kInstruction, at)) {
    const size_t end = std::min(text.find("?>", at), text.size());
    const std::string_view data = text.substr(at, end - at);
    packet.has_wrapper = true;
    if (data.find("bytes") != data.npos || data.find("encoding") != data.npos) packet.has_old_attributes = true;
    at = end;
  }
}

}  // namespace

XmpPacket::XmpPacket(const std::string& bytes) {
  if (bytes.empty()) return;
  std::string text = ToUTF8(bytes);
  // Compared before the zeros are cut off; a UTF-8 packet with zeros behind it would otherwise
  // count as converted.
  is_utf8 = text == bytes;
  text.erase(text.find_last_not_of('\0') + 1);  // some programs fill the room behind the packet with zeros
  ReadDeclarations(text, *this);
  Filters::ExtBufInputFilter source(reinterpret_cast<const unsigned char*>(text.data()), text.size());
  Filters::FilterReader reader(source);
  TreeReader tree(reader);
  tree.ParseAll();
  const Node* const rdf = FindRDF(tree.root);
  // Without rdf:RDF the packet has no properties, which is no error; its prefixes and wrapper are
  // recorded all the same.
  if (!rdf) return;
  for (const Node& subject : rdf->children) {
    QOX_REQUIRE(subject.name.IsRDF("Description"), "The metadata describe %s", subject.name.local.c_str());
    std::vector<XmpValue> described;
    ReadFields(subject, described);
    std::ranges::move(described, std::back_inserter(properties));
  }
  // ReadFields has looked for doubles within each Description; this finds a property that two of
  // them share.
  RequireOnce(properties);
}

}  // namespace qox::PDF::PDFA
