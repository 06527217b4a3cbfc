// Writes a packet as text, one property a line.
#include <set>

#include "tools/conformance/xmp/XmpPacket.h"

namespace qox::PDF::PDFA {
namespace {

// The constructor registers these before it looks at the packet, so a prefix that the packet
// declares for one of these URIs is ignored. Another URI that wishes for "dc" finds it taken and
// gets "ns2", or the next number that is free.
constexpr std::pair<const char*, const char*> kUsualPrefixes[] = {
    {"http://www.w3.org/1999/02/22-rdf-syntax-ns#", "rdf"},
    {Uri::kDC, "dc"},
    {Uri::kXMP, "xmp"},
    {Uri::kPDF, "pdf"},
    // These have the only prefixes that readers accept.
    {Uri::kId, "pdfaid"},
    {Uri::kAccessibilityId, "pdfuaid"},
    {Uri::kExtension, "pdfaExtension"},
    {Uri::kSchema, "pdfaSchema"},
    {Uri::kProperty, "pdfaProperty"},
    {Uri::kType, "pdfaType"},
    {Uri::kField, "pdfaField"}};

// Serves text and attribute values alike, hence the quote. A literal carriage return would reach
// the reader as a line feed, so it goes out as a reference. The cast keeps the bytes of longer
// UTF-8 characters, negative where char is signed, from being taken for control characters.
std::string Escape(const std::string& text) {
  std::string out;
  for (const char c : text) {
    if (c == '<')
      out += "&lt;";
    else if (c == '>')
      out += "&gt;";
    else if (c == '&')
      out += "&amp;";
    else if (c == '"')
      out += "&quot;";
    else if (c == '\r')
      out += "&#xD;";
    else
      out += static_cast<unsigned char>(c) < ' ' && c != '\n' && c != '\t' ? ' ' : c;  // others are no XML
  }
  return out;
}

class PacketWriter {
public:
  // All namespaces are declared on rdf:Description, ahead of the first property, so the whole
  // packet has to be searched for URIs before anything is written.
  explicit PacketWriter(const XmpPacket& packet) {
    for (const auto& [uri, prefix] : kUsualPrefixes) AddPrefix(uri, prefix);
    for (const XmpValue& property : packet.properties) AddPrefixes(property, packet);
  }

  std::string Write(const XmpPacket& packet) {
    m_out =
        "<?xpacket begin=\"\xEF\xBB\xBF\" id=\"W5M0MpCehiHzreSzNTczkc9d\"?>\n"
        "<x:xmpmeta xmlns:x=\"adobe:ns:meta/\">\n"
        " <rdf:RDF xmlns:rdf=\"http://www.w3.org/1999/02/22-rdf-syntax-ns#\">\n"
        "  <rdf:Description rdf:about=\"\"";
    for (const std::string& uri : m_used) m_out += "\n    xmlns:" + m_prefixes[uri] + "=\"" + Escape(uri) + '"';
    m_out += ">\n";
    for (const XmpValue& property : packet.properties) Write(property, NameOf(property), 3);
    m_out += "  </rdf:Description>\n </rdf:RDF>\n</x:xmpmeta>\n";
    // Twenty lines of 100 bytes make 2000 bytes that can be used up without moving what follows.
    // The "w" at the end says that the packet may be changed in place.
    for (int line = 0; line < 20; ++line) m_out += std::string(99, ' ') + '\n';  // room for editors of packets
    return m_out + "<?xpacket end=\"w\"?>";
  }

private:
  // The first call for a URI decides, later ones change nothing. The insertion both tests and
  // reserves a name: two URIs without a wish get "ns1" and "ns2".
  void AddPrefix(const std::string& uri, const std::string& wish) {
    if (m_prefixes.contains(uri)) return;
    std::string prefix = wish.empty() ? "ns1" : wish;
    for (int i = 2; !m_taken.insert(prefix).second; ++i) prefix = "ns" + std::to_string(i);
    m_prefixes[uri] = prefix;
  }

  void AddPrefixes(const XmpValue& value, const XmpPacket& packet) {
    if (!value.uri.empty()) {
      const auto declared = packet.prefixes.find(value.uri);
      AddPrefix(value.uri, declared == packet.prefixes.end() ? "" : declared->second);
      // The rdf:RDF element declares this one already.
      if (m_prefixes[value.uri] != "rdf") m_used.insert(value.uri);
    }
    for (const XmpValue& part : value.parts) AddPrefixes(part, packet);
    for (const XmpValue& qualifier : value.qualifiers) AddPrefixes(qualifier, packet);
  }

  std::string NameOf(const XmpValue& value) { return m_prefixes[value.uri] + ':' + value.name; }

  void Write(const XmpValue& value, const std::string& name, size_t indent) {
    const std::string blanks(indent, ' ');
    m_out += blanks + '<' + name;
    if (!value.language.empty()) m_out += " xml:lang=\"" + Escape(value.language) + '"';
    if (!value.qualifiers.empty()) {
      m_out += " rdf:parseType=\"Resource\">\n";
      // With its qualifiers the copy would come back to this branch without end. The language is
      // on the outer element already.
      XmpValue own = value;
      own.qualifiers.clear();
      own.language.clear();
      Write(own, "rdf:value", indent + 1);
      for (const XmpValue& qualifier : value.qualifiers) Write(qualifier, NameOf(qualifier), indent + 1);
      m_out += blanks;
    } else if (value.is_reference) {
      m_out += " rdf:resource=\"" + Escape(value.text) + "\"/>\n";
      // This element has closed itself, so the end tag below must not follow.
      return;
    } else if (value.kind == XmpValue::e_structure) {
      m_out += " rdf:parseType=\"Resource\">\n";
      for (const XmpValue& field : value.parts) Write(field, NameOf(field), indent + 1);
      m_out += blanks;
    } else if (value.IsList()) {
      // The bracket and the line break are part of the name, so that it completes the start tag
      // and the end tag alike.
      const std::string list = value.kind == XmpValue::e_bag   ? "rdf:Bag>\n"
                               : value.kind == XmpValue::e_seq ? "rdf:Seq>\n"
                                                               : "rdf:Alt>\n";
      m_out += ">\n" + blanks + " <" + list;
      for (const XmpValue& item : value.parts) Write(item, "rdf:li", indent + 2);
      m_out += blanks + " </" + list + blanks;
    } else {
      m_out += '>' + Escape(value.text);
    }
    m_out += "</" + name + ">\n";
  }

  std::string m_out;
  std::map<std::string, std::string> m_prefixes;  // by URI
  std::set<std::string> m_taken, m_used;
};

}  // namespace

std::string XmpPacket::Write() const { return PacketWriter(*this).Write(*this); }

}  // namespace qox::PDF::PDFA
