// Parses XML into a tree: each element is bound to a class by its parent's class and its own name.
#include <expat.h>

#include <algorithm>
#include <exception>
#include <set>

#include "base/core/Exception.h"
#include "io/schema/Schema.h"
#include "io/schema/Tree.h"
#include "io/schema/TreeMemory.h"
#include "io/schema/office/a.h"
#include "io/schema/office/m.h"
#include "io/schema/office/mc.h"
#include "io/schema/office/w.h"
#include "io/schema/office/xml.h"

namespace qox::XML {
namespace {

// Feeds the source to expat in chunks and builds the tree from its callbacks. At a start tag the
// namespaces are declared, the name is bound to a class by the parent's class, the node is
// appended and its attributes are stored. At an end tag the pending text is flushed, wrappers are
// marked as opened or skipped, and the element's scopes go. The callbacks share a stack of open
// elements, a stack of scopes and one text buffer, which gathers text up to the next tag. With a
// handler set, finished elements of one name are handed on and their memory is used again.
constexpr int kChunk = 65536;
constexpr std::string_view kBlanks = " \t\r\n";

bool IsBlank(std::string_view text) { return text.find_first_not_of(kBlanks) == text.npos; }

std::pair<std::string_view, std::string_view> SplitName(std::string_view name) {
  const size_t colon = name.find(':');
  return colon == name.npos ? std::pair(std::string_view(), name)
                            : std::pair(name.substr(0, colon), name.substr(colon + 1));
}

// Some programs write runs of formulas where those of text belong, and what a graphic holds in a namespace of their
// own.
uint16_t SecondNamespace(const Node& parent, uint16_t space) {
  if (parent.Type() == w::P::kType && space == Schema::NamespaceOf(m::el::oMath)) return Schema::NamespaceOf(w::el::p);
  // 0 stands for no second namespace, and the element then becomes an unknown one.
  if (parent.Type() != a::GraphicalObjectData::kType) return 0;
  return Schema::FindNamespace(parent.Get(a::GraphicalObjectData::uri).value_or(StringRef()));
}

}  // namespace

class TreeBuilder {
public:
  explicit TreeBuilder(Tree& tree) : m_tree(tree), m_parser(XML_ParserCreate(nullptr), XML_ParserFree) {
    QOX_REQUIRE_AS("m_parser", m_parser, "XML parser create");
    XML_SetUserData(m_parser.get(), this);
    // This parser doesn't resolve namespaces itself: names arrive as written, such as "w:p", and
    // xmlns declarations arrive among the attributes.
    XML_SetElementHandler(m_parser.get(), Handle<&TreeBuilder::Start, const char*, const char**>,
                          Handle<&TreeBuilder::End, const char*>);
    XML_SetCharacterDataHandler(m_parser.get(), Handle<&TreeBuilder::AddText, const char*, int>);
    XML_SetStartDoctypeDeclHandler(m_parser.get(),
                                   Handle<&TreeBuilder::RefuseDoctype, const char*, const char*, const char*, int>);
    // The prefix xml holds without a declaration. It and the root lie at the bottom of their
    // stacks and are never popped, so each element finds a parent in m_open.back().
    m_scopes.push_back({"xml", Schema::NamespaceOf(xml::space)});
    m_open.push_back({tree.m_root, false, m_scopes.size(), nullptr, {}});
  }

  void HandOn(Name each, const Tree::Take& take) { m_each = each, m_take = &take; }

  void Parse(Filters::FilterReader& source) {
    // The 1 only lets the loop begin. A read of 0 bytes is still passed on, as the final chunk, so
    // that expat can report a document that ends too early.
    for (size_t size = 1; size;) {
      void* buffer = XML_GetBuffer(m_parser.get(), kChunk);
      QOX_REQUIRE_AS("buffer", buffer, "could not allocate buffer to hold XML data");
      size = source.Read(static_cast<unsigned char*>(buffer), kChunk);
      const XML_Status status = XML_ParseBuffer(m_parser.get(), static_cast<int>(size), size == 0);
      // Comes before the status check: a stopped parser reports an error too, and that would hide
      // the real cause.
      if (m_failure) std::rethrow_exception(m_failure);
      QOX_REQUIRE_AS("status != XML_STATUS_ERROR", status != XML_STATUS_ERROR, "XML parse error: %s",
                     XML_ErrorString(XML_GetErrorCode(m_parser.get())));
    }
  }

private:
  struct Scope {
    std::string prefix;
    uint16_t space;
  };
  struct Open {
    Node* node;
    bool keep_blanks;
    // How many scopes there were before the element's own declarations; End cuts the stack back to
    // it.
    size_t scopes;
    // Null for a first child.
    Node* before;  // the sibling that precedes
    TreeMemory::Mark mark;
  };

  // Exceptions can't pass through expat.
  template <auto kMember, class... Arguments>
  static void Handle(void* data, Arguments... arguments) {
    auto& self = *static_cast<TreeBuilder*>(data);
    // expat may still make some calls after it is told to stop. They are ignored, so the first
    // exception is the one that is kept.
    if (self.m_failure) return;
    try {
      (self.*kMember)(arguments...);
    } catch (...) {
      self.m_failure = std::current_exception();
      XML_StopParser(self.m_parser.get(), XML_FALSE);
    }
  }

  void RefuseDoctype(const char*, const char*, const char*, int) { QOX_FAIL("DOCTYPE is not allowed"); }
  void AddText(const char* text, int length) {
    if (!m_too_deep) m_text.append(text, length);
  }

  void Start(const char* name, const char** attributes);
  void End(const char*);
  void Declare(const char** attributes);
  uint16_t FindSpace(std::string_view prefix) const;
  void ReadAttributes(Open& open, const char** attributes);
  void Bind(const Node& parent, uint16_t space, std::string_view local, Node& node);
  static bool BindIn(uint16_t space, const Node& parent, std::string_view local, Node& node);
  void NoteIgnorable(std::string_view prefixes);
  void NoteProcessed(StringRef names);
  bool IsProcessed(const Node& node) const;
  void FlushText(bool at_end);
  void CleanWordText(bool at_end);
  void HideWrapper(const Open& open);
  Node* ChooseBranch(const Node& alternatives);
  bool Knows(StringRef prefixes) const;
  void Release(const Open& open);

  Tree& m_tree;
  std::unique_ptr<XML_ParserStruct, void (*)(XML_Parser)> m_parser;
  std::exception_ptr m_failure;
  std::string m_text;
  std::vector<Scope> m_scopes;
  std::vector<Open> m_open;
  size_t m_too_deep = 0;  // open elements that are left out
  // Namespaces and names, "*" for all, that mc:ProcessContent lists: who doesn't know them reads what they hold.
  std::set<std::pair<uint16_t, std::string>> m_processed;
  Name m_each{};
  const Tree::Take* m_take = nullptr;
};

uint16_t TreeBuilder::FindSpace(std::string_view prefix) const {
  // Searched from the innermost scope outwards, so that a new declaration of a prefix hides the
  // older one.
  for (size_t i = m_scopes.size(); i--;) {
    if (m_scopes[i].prefix == prefix) return m_scopes[i].space;
  }
  QOX_REQUIRE(prefix.empty(), "XML parse error: unbound prefix");
  return 0;
}

void TreeBuilder::Declare(const char** attributes) {
  for (; *attributes; attributes += 2) {
    std::string_view name = attributes[0];
    // "xmlns" and "xmlns:w" are declarations, while a name such as "xmlnsw" is an ordinary
    // attribute.
    if (!name.starts_with("xmlns") || (name.size() > 5 && name[5] != ':')) continue;
    // Takes off the colon as well: "xmlns:w" leaves "w", and a bare "xmlns" leaves the empty
    // prefix of the default namespace.
    name.remove_prefix(std::min<size_t>(name.size(), 6));
    const StringRef uri = attributes[1];
    // An empty URI takes the default namespace back, which is a scope with namespace 0.
    const uint16_t space = uri.empty() ? 0 : m_tree.AddSpace(uri, name);
    m_scopes.push_back({std::string(name), space});
    m_tree.m_prefixes.try_emplace(std::string(name), space);
    if (space && space < Schema::CountNamespaces()) m_tree.m_read_uris.try_emplace(space, uri.ToStdString());
  }
}

void TreeBuilder::Start(const char* name, const char** attributes) {
  // The root has an entry too, so 1001 entries mean 1000 open elements, and the next is left out.
  // The stack doesn't grow for it, so what it holds fails the same test and is only counted.
  if (m_open.size() > Tree::kMostLevels) {
    QOX_REQUIRE(!m_take, "The XML nests too deep");
    ++m_too_deep;
    m_tree.m_is_whole = false;
    return;
  }
  // The text belongs to the parent, which is still at the back of the stack here.
  if (!m_text.empty()) FlushText(false);
  const Open parent = m_open.back();
  // The mark is taken after the parent's text is stored and before the node is made. Going back to
  // it takes this element and nothing that precedes it.
  Open open{nullptr, parent.keep_blanks, m_scopes.size(), nullptr, m_tree.m_memory->GetMark()};
  // Must come before the name is resolved, as an element may declare its own prefix.
  Declare(attributes);
  // Read before Append makes the new node the last child.
  if (parent.node->m_last) open.before = const_cast<Node*>(parent.node->At(parent.node->m_last));
  open.node = &m_tree.m_memory->AddNode();
  const auto [prefix, local] = SplitName(name);
  Bind(*parent.node, FindSpace(prefix), local, *open.node);
  m_tree.Append(*parent.node, *open.node);
  ReadAttributes(open, attributes);
  // Pushed only now, because ReadAttributes may still change keep_blanks in it.
  m_open.push_back(open);
}

void TreeBuilder::Bind(const Node& parent, uint16_t space, std::string_view local, Node& node) {
  if (BindIn(space, parent, local, node)) return;
  const uint16_t second = SecondNamespace(parent, space);
  if (second && BindIn(second, parent, local, node)) return;
  node.m_type = Schema::kUnknown;
  // The name is kept even without a class, so that the element can be written back.
  node.m_name = m_tree.AddName(space, local);
}

// An element without a namespace is taken for the first of its name that may stand here.
bool TreeBuilder::BindIn(uint16_t space, const Node& parent, std::string_view local, Node& node) {
  // Namespace 0 tries all that schemas list, one after the other; any other is tried alone.
  // Namespaces of the tree's own lie above the range and are refused.
  const uint16_t last = space ? space : Schema::CountNamespaces() - 1;
  if (last >= Schema::CountNamespaces()) return false;
  for (; space <= last; ++space) {
    const Name name = Schema::FindName(space, local);
    if (name == Name{}) continue;
    // Set even when no class is found. Bind overwrites it if all attempts fail.
    node.m_name = name;
    node.m_type = Schema::FindClass(parent, name);
    if (node.m_type != Schema::kUnknown) return true;
  }
  return false;
}

void TreeBuilder::ReadAttributes(Open& open, const char** attributes) {
  size_t count = 0;
  for (const char** a = attributes; *a; a += 2) ++count;
  if (!count) return;
  QOX_REQUIRE(count < 0xFFFF, "An element has too many attributes");
  // Has room for each attribute, declarations included. Those that aren't kept leave free places
  // at the end, and only `used` of them count.
  Node::Value* values = m_tree.m_memory->AddValues(count);
  uint16_t used = 0;
  for (; *attributes; attributes += 2) {
    const std::string_view name = attributes[0];
    if (name.starts_with("xmlns") && (name.size() == 5 || name[5] == ':')) continue;
    const auto [prefix, local] = SplitName(name);
    // An attribute without a prefix has no namespace. The default namespace holds for elements
    // only, so FindSpace isn't asked.
    const Name known = m_tree.AddName(prefix.empty() ? 0 : FindSpace(prefix), local);
    // Kept as a list of namespaces and not as an attribute, as the prefixes may differ when the
    // tree is written.
    if (known == mc::Ignorable) {
      NoteIgnorable(attributes[1]);
      continue;
    }
    if (local == "ProcessContent" && m_tree.SpaceOf(known) == Schema::NamespaceOf(mc::Ignorable))
      NoteProcessed(attributes[1]);
    // Holds for this element's text and, as Start copies the flag from the parent, for all that
    // lies within.
    if (known == xml::space && std::string_view(attributes[1]) == "preserve") open.keep_blanks = true;
    values[used].name = known;
    m_tree.m_memory->SetText(values[used++], attributes[1]);
  }
  open.node->m_values = TreeMemory::Link(open.node, values);
  open.node->m_value_count = used;
}

void TreeBuilder::NoteIgnorable(std::string_view prefixes) {
  for (StringRef rest = prefixes; !rest.empty();) {
    const StringRef prefix = rest.TakeUntilAnyOf(" \t\r\n");
    rest = rest.TrimStart(" \t\r\n");
    // Resolved at once, while the scopes hold. A prefix that isn't declared raises an error here,
    // whereas NoteProcessed passes over it.
    if (!prefix.empty()) m_tree.m_ignorable.push_back(FindSpace(prefix.View()));
  }
}

void TreeBuilder::NoteProcessed(StringRef names) {
  while (!(names = names.TrimStart(" \t\r\n")).empty()) {
    // "x:* y:item" gives the namespace of x with "*", and that of y with "item".
    const auto [prefix, local] = SplitName(names.TakeUntilAnyOf(" \t\r\n").View());
    const auto scope = std::ranges::find(m_scopes.rbegin(), m_scopes.rend(), prefix, &Scope::prefix);
    if (scope != m_scopes.rend()) m_processed.emplace(scope->space, local);
  }
}

bool TreeBuilder::IsProcessed(const Node& node) const {
  if (m_processed.empty()) return false;
  const uint16_t space = m_tree.SpaceOf(node.m_name);
  return m_processed.contains({space, "*"}) ||
         m_processed.contains({space, m_tree.LocalName(node.m_name).ToStdString()});
}

// Word counts line ends as blanks, and blanks at either end only where xml:space keeps them.
void TreeBuilder::CleanWordText(bool at_end) {
  const Open& open = m_open.back();
  for (char& c : m_text) {
    if (c == '\r' || c == '\n' || (c == '\t' && !open.keep_blanks)) c = ' ';
  }
  if (open.keep_blanks) return;
  // If there are only blanks, npos + 1 is 0 and the whole text goes.
  if (at_end) m_text.erase(m_text.find_last_not_of(' ') + 1);
  // Blanks at the front go only before the first child. Behind a child they separate words, as do
  // those at the end when another child follows.
  if (!open.node->m_last) m_text.erase(0, m_text.find_first_not_of(' '));
}

void TreeBuilder::FlushText(bool at_end) {
  const Open& open = m_open.back();
  if (m_tree.SpaceOf(open.node->m_name) == Schema::NamespaceOf(w::el::p)) CleanWordText(at_end);
  // Text without children becomes the element's own value, even if it is blank. Text beside
  // children becomes nodes among them, where blanks stay only in elements of unknown class.
  if (at_end && !open.node->m_last) {
    if (!m_text.empty()) m_tree.SetValue(*open.node, Name{}, m_text);
  } else if (open.node->m_type == Schema::kUnknown || !IsBlank(m_text)) {
    Node& text = m_tree.m_memory->AddNode();
    text.m_type = Schema::kText;
    m_tree.Append(*open.node, text);
    m_tree.SetValue(text, Name{}, m_text);
  }
  m_text.clear();
}

void TreeBuilder::End(const char*) {
  // Elements that are left out have no entry on the stack, so there is nothing to pop.
  if (m_too_deep) {
    --m_too_deep;
    return;
  }
  // Needs the element still on the stack, while Release needs its parent there; the pop stands
  // between the two.
  if (!m_text.empty()) FlushText(true);
  const Open open = m_open.back();
  m_open.pop_back();
  HideWrapper(open);
  m_scopes.resize(open.scopes);
  // The flags are set by now, so the handler sees the element as it would stand in a finished
  // tree. Its nodes are gone once the handler returns.
  if (m_take && open.node->m_name == m_each) {
    (*m_take)(*open.node);
    Release(open);
  }
}

void TreeBuilder::HideWrapper(const Open& open) {
  Node& node = *open.node;
  const uint8_t marks = Schema::Marks(node.m_type);
  if (marks & Schema::kOpen) node.m_flags |= Node::kOpened;
  if (marks & Schema::kSkip) node.m_flags |= Node::kSkipped;
  if (node.m_type == Schema::kUnknown && IsProcessed(node)) node.m_flags |= Node::kOpened;
  // Requires may name prefixes that the choice itself declares, so it is judged while they hold.
  if (node.m_type == mc::Choice::kType && !Knows(node.Get(mc::Choice::Requires).value_or(StringRef())))
    node.m_flags |= Node::kSkipped;
  if (node.m_type != mc::AlternateContent::kType) return;
  node.m_flags |= Node::kOpened;
  const Node* chosen = ChooseBranch(node);
  for (const Node* branch = node.First(); branch; branch = branch->Next()) {
    // Replaces the flags that the branches got at their own ends. If none is chosen, all are
    // skipped.
    const_cast<Node*>(branch)->m_flags = branch == chosen ? Node::kOpened : Node::kSkipped;
  }
}

// In Word's text the last branch that holds anything: it is the simplest. Elsewhere, and in the format of such text,
// the first that we know.
Node* TreeBuilder::ChooseBranch(const Node& alternatives) {
  const Name parent = alternatives.Parent()->m_name;
  // With a known Choice and a Fallback that both hold elements, w:r gets the Fallback and w:rPr
  // the Choice.
  const bool in_word = m_tree.SpaceOf(parent) == Schema::NamespaceOf(w::el::p) && parent != w::el::rPr;
  const Node *last = nullptr, *known = nullptr;
  for (const Node* branch = alternatives.First(); branch; branch = branch->Next()) {
    if (branch->First()) last = branch;
    if (!known && !(branch->m_flags & Node::kSkipped)) known = branch;
  }
  return const_cast<Node*>(in_word ? last : known);
}

bool TreeBuilder::Knows(StringRef prefixes) const {
  while (!prefixes.empty()) {
    const StringRef prefix = prefixes.TakeUntilAnyOf(" ");
    prefixes = prefixes.TrimStart(" ");
    const auto scope =
        std::find_if(m_scopes.rbegin(), m_scopes.rend(), [&](const Scope& s) { return s.prefix == prefix.View(); });
    // One prefix that fails is enough to refuse the whole list, while an empty list counts as
    // known. "v" is refused even where its namespace is listed.
    if (scope == m_scopes.rend() || scope->space >= Schema::CountNamespaces() || prefix == "v") return false;
  }
  return true;
}

void TreeBuilder::Release(const Open& open) {
  Node& parent = *m_open.back().node;
  // Without a sibling before it, the element was the only child and the parent is empty again.
  parent.m_last = 0;
  if (open.before) {
    // The sibling takes over where the element's next link led. Links are distances from their
    // holder, so the link is worked out anew and not copied.
    open.before->m_next = TreeMemory::Link(*open.before, *open.node->At(open.node->m_next));
    parent.m_last = TreeMemory::Link(parent, *open.before);
  }
  // Must come last, as the lines above still read the element's node.
  m_tree.m_memory->ReturnTo(open.mark);
}

Tree::Tree(Filters::FilterReader& source) : Tree() { TreeBuilder(*this).Parse(source); }

Tree Tree::ReadEach(Filters::FilterReader& source, Name each, const Take& take) {
  Tree tree;
  TreeBuilder builder(tree);
  // Must come before Parse, which hands elements on while it reads.
  builder.HandOn(each, take);
  builder.Parse(source);
  return tree;
}

}  // namespace qox::XML
