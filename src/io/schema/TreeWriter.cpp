// Writes a tree as XML. All namespaces are declared at the first element, by the prefixes of the file that was read, as
// values such as mc:Choice's Requires name them. They also keep the names that they had there: programs refuse files
// that have some of the Strict edition and some of the other one.
#include <algorithm>
#include <set>

#include "base/core/Exception.h"
#include "io/schema/Schema.h"
#include "io/schema/Tree.h"
#include "io/schema/office/mc.h"
#include "io/schema/office/xml.h"

namespace qox::XML {
namespace {

// Writes the tree in two passes. The first visits all nodes, and the made elements, to learn which
// namespaces are used, and gives each a prefix; the second writes tags, attributes and text. The
// prefixes must be complete before the first tag, since all declarations stand there. Made
// elements go through the same steps as the tree's own and come just before the end tag of the
// first element with the asked name to close.
constexpr char kStrictNames[] = "http://purl.oclc.org/ooxml/";  // how they begin

// Characters that XML can't carry are left out: programs refuse the whole file for them.
void WriteEscaped(Filters::FilterWriter& out, StringRef text, bool in_attribute) {
  const char* plain = text.begin();
  for (const char* c = text.begin(); c != text.end(); ++c) {
    // Null lets the character through, while an empty string drops it.
    const char* escape = nullptr;
    ptrdiff_t size = 1;  // of what the escape stands for
    switch (*c) {
      case '&':
        escape = "&amp;";
        break;
      case '<':
        escape = "&lt;";
        break;
      case '>':
        escape = in_attribute ? nullptr : "&gt;";
        break;
      case '\r':
        // Written as a reference in text as well, since a parser turns a bare one into a line
        // feed.
        escape = "&#xD;";
        break;
      case '"':
        escape = in_attribute ? "&quot;" : nullptr;
        break;
      case '\n':
        // A parser turns bare line ends and tabs in attributes into blanks; references keep them.
        escape = in_attribute ? "&#xA;" : nullptr;
        break;
      case '\t':
        escape = in_attribute ? "&#x9;" : nullptr;
        break;
      case '\xEF': {  // U+FFFE and U+FFFF
        const StringRef rest(c, text.end() - c);
        if (!rest.StartsWith("\xEF\xBF\xBE") && !rest.StartsWith("\xEF\xBF\xBF")) break;
        escape = "";
        size = 3;
        break;
      }
      default:
        if (static_cast<unsigned char>(*c) < ' ') escape = "";
        break;
    }
    if (!escape) continue;
    out.WriteString(StringRef(plain, c - plain));
    out.WriteString(escape);
    // Skips what the escape replaces; the step back makes up for the loop's own increment. In
    // "a&b" this writes "a", then the escape, and goes on at "b".
    plain = c + size;
    c = plain - 1;
  }
  out.WriteString(StringRef(plain, text.end() - plain));
}

// `begin` says whether the children follow; only then comes the end.
template <class Begin, class End>
void Visit(const Node& top, Begin begin, End end) {
  // Climbs by parent links and needs no stack, so depth costs nothing. It never leaves `top`: its
  // siblings aren't visited.
  for (const Node* node = &top;;) {
    if (begin(*node)) {
      if (node->First()) {
        node = node->First();
        continue;
      }
      end(*node);
    }
    while (node != &top && !node->Next()) end(*(node = node->Parent()));
    if (node == &top) return;
    node = node->Next();
  }
}

}  // namespace

class TreeWriter {
public:
  TreeWriter(const Tree& tree, Filters::FilterWriter& out, const Tree::MadeElements* more)
      : m_tree(tree), m_out(out), m_more(more) {}

  void Write() {
    // An empty tree writes nothing at all, not even the XML declaration.
    if (!m_tree.Root().First()) return;
    ChoosePrefixes();
    m_out.WriteString("<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\n");
    for (const Node* node = m_tree.Root().First(); node; node = node->Next()) WriteWhole(*node);
    // End clears m_more when it writes the made elements. If it is still set, no element had the
    // asked name.
    QOX_REQUIRE(!m_more, "There is no place for the made elements");
  }

private:
  void WriteWhole(const Node& top) {
    Visit(
        top, [this](const Node& node) { return Begin(node); }, [this](const Node& node) { End(node); });
  }
  void CountSpaces();
  void ChoosePrefixes();
  StringRef UriOf(uint16_t space) const;
  bool Begin(const Node& node);
  void End(const Node& node) {
    if (m_more && node.GetName() == m_more->parent)
      std::exchange(m_more, nullptr)->make([this](const Node& each) { WriteWhole(each); });
    m_out.WriteString("</");
    WriteName(node.GetName());
    m_out.WriteUChar('>');
  }
  void WriteName(Name name);
  void WriteDeclarations();

  const Tree& m_tree;
  Filters::FilterWriter& m_out;
  const Tree::MadeElements* m_more;  // until they are written
  std::set<uint16_t> m_used;
  std::map<uint16_t, std::string> m_prefixes;  // of each namespace
  std::map<std::string, uint16_t> m_declared;
  bool m_first = true;
};

void TreeWriter::CountSpaces() {
  // By name number: those of the schemas first, then the tree's own.
  std::vector<bool> seen(Schema::CountNames() + m_tree.m_names.size());
  size_t known = seen.size();
  const auto use = [&](Name name) {
    const auto id = static_cast<uint16_t>(name);
    QOX_REQUIRE(id < known, "A made element has a name that no schema lists");
    if (seen[id]) return;
    seen[id] = true;
    m_used.insert(m_tree.SpaceOf(name));
  };
  const auto count = [&](const Node& node) {
    use(node.GetName());
    for (uint16_t i = 0; i < node.m_value_count; ++i) use(node.Values()[i].name);
    return true;
  };
  const auto nothing = [](const Node&) {};
  Visit(m_tree.Root(), count, nothing);
  if (!m_more) return;
  // Only listed names are allowed from here on. In a made element, a higher number belongs to
  // another tree and would stand for some other name in this one.
  known = Schema::CountNames();
  m_more->make([&](const Node& each) { Visit(each, count, nothing); });
}

// A namespace that the file doesn't name follows the edition of the others.
StringRef TreeWriter::UriOf(uint16_t space) const {
  if (space >= Schema::CountNamespaces()) return m_tree.SpaceUri(space);
  const auto& read = m_tree.m_read_uris;
  if (const auto found = read.find(space); found != read.end()) return found->second;
  // One URI of the Strict edition in the file is enough to choose that edition for namespaces the
  // file didn't name.
  const bool is_strict =
      std::any_of(read.begin(), read.end(), [](const auto& row) { return row.second.starts_with(kStrictNames); });
  return Schema::Uri(space, is_strict ? kStrictNames : "");
}

void TreeWriter::ChoosePrefixes() {
  CountSpaces();
  const uint16_t xml_space = Schema::NamespaceOf(xml::space);
  // These two are not in m_declared, so they get no declaration.
  m_prefixes = {{0, ""}, {xml_space, "xml"}};
  for (const auto& [prefix, space] : m_tree.m_prefixes) {
    // Default declarations aren't repeated: elements that stood in a default namespace are written
    // with a prefix.
    if (prefix.empty() || !space) continue;
    m_declared.emplace(prefix, space);
    // If a namespace has several prefixes, names use the first in the order of the map. The others
    // are still declared, since values may name them.
    m_prefixes.try_emplace(space, prefix);
  }
  const uint16_t mc_space = Schema::NamespaceOf(mc::el::AlternateContent);
  const bool ignorable = !m_tree.m_ignorable.empty() || std::any_of(m_used.begin(), m_used.end(), [](uint16_t space) {
    return space < Schema::CountNamespaces() && Schema::IsIgnorable(space);
  });
  // The attribute mc:Ignorable needs a prefix even if no element or attribute of the tree uses
  // that namespace. This must precede the loop, which gives the prefixes.
  if (ignorable) m_used.insert(mc_space);
  for (uint16_t space : m_used) {
    if (m_prefixes.contains(space)) continue;
    const bool known = space < Schema::CountNamespaces();
    std::string prefix =
        known ? Schema::Prefix(space).ToStdString() : m_tree.m_spaces[space - Schema::CountNamespaces()].prefix;
    // Then underscores are added until the prefix is free: "w" becomes "w_" if the file uses "w"
    // for something else.
    if (prefix.empty()) prefix = "u_";
    while (m_declared.contains(prefix)) prefix += '_';
    m_declared.emplace(prefix, space);
    m_prefixes.emplace(space, prefix);
  }
}

void TreeWriter::WriteName(Name name) {
  // Throws for a namespace that CountSpaces didn't meet, as only those and the declared ones have
  // prefixes.
  const std::string& prefix = m_prefixes.at(m_tree.SpaceOf(name));
  if (!prefix.empty()) {
    m_out.WriteString(prefix);
    m_out.WriteUChar(':');
  }
  m_out.WriteString(m_tree.LocalName(name));
}

void TreeWriter::WriteDeclarations() {
  std::string ignorable;
  for (const auto& [prefix, space] : m_declared) {
    m_out.WriteString(" xmlns:" + prefix + "=\"");
    WriteEscaped(m_out, UriOf(space), true);
    m_out.WriteUChar('"');
    // A listed namespace is marked only if it is used; those that the file itself named as
    // ignorable are marked wherever they are declared.
    const bool marked = space < Schema::CountNamespaces() && Schema::IsIgnorable(space) && m_used.contains(space);
    const auto& asked = m_tree.m_ignorable;
    if (marked || std::find(asked.begin(), asked.end(), space) != asked.end())
      ignorable += (ignorable.empty() ? "" : " ") + prefix;
  }
  if (ignorable.empty()) return;
  m_out.WriteUChar(' ');
  WriteName(mc::Ignorable);
  m_out.WriteString("=\"" + ignorable + "\"");
}

// True when its children follow.
bool TreeWriter::Begin(const Node& node) {
  if (node.Type() == Schema::kText) {
    WriteEscaped(m_out, node.Text(), false);
    return false;
  }
  m_out.WriteUChar('<');
  WriteName(node.GetName());
  // Once for the whole document, between the name and the attributes of the first element.
  if (std::exchange(m_first, false)) WriteDeclarations();
  for (uint16_t i = 0; i < node.m_value_count; ++i) {
    const Node::Value& value = node.Values()[i];
    // The value without a name is the element's text, which follows behind the tag.
    if (value.name == Name{}) continue;
    m_out.WriteUChar(' ');
    WriteName(value.name);
    m_out.WriteString("=\"");
    WriteEscaped(m_out, value.Get(), true);
    m_out.WriteUChar('"');
  }
  const StringRef text = node.Text();
  // An element that waits for made elements can't be closed at once even if it is empty, because
  // End writes them.
  if (text.empty() && !node.First() && !(m_more && node.GetName() == m_more->parent)) {
    m_out.WriteString("/>");
    return false;
  }
  m_out.WriteUChar('>');
  WriteEscaped(m_out, text, false);
  return true;
}

void Tree::Write(Filters::FilterWriter& out, const MadeElements* more) const { TreeWriter(*this, out, more).Write(); }

}  // namespace qox::XML
