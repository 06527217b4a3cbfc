// Part of OfficePackage.h: one file of the package, and what it points to.
#include "base/core/Exception.h"
#include "io/opc/OfficePackage.h"
#include "io/packages/ChecksumFilter.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MemoryFilter.h"
#include "io/streams/ReadAllBytes.h"

namespace qox::opc {

namespace {

// The filter's bytes stay as long as the filter.
class SpanFilter final : public Filters::ExtBufInputFilter {
public:
  // The base is set up first, so it takes the pointer and size before the span is moved into the
  // member.
  explicit SpanFilter(ByteSpan span)
      : ExtBufInputFilter(span.bytes.data(), span.bytes.size()), m_span(std::move(span)) {}
  std::unique_ptr<Filter> CreateInputIterator() override { return Placed(std::make_unique<SpanFilter>(m_span)); }

private:
  ByteSpan m_span;
};

// Visits the nodes below `top` in document order, without recursion, so deep nesting costs no
// stack. For a(b), c the order is a, b, c. `top` itself isn't compared.
const XML::Node* FindFirst(const XML::Node& top, XML::Name name) {
  const XML::Node* node = top.First();
  while (node && node->GetName() != name) {
    if (node->First()) {
      node = node->First();
      continue;
    }
    while (node != &top && !node->Next()) node = node->Parent();
    // Having climbed back to `top`, the search is over, and the siblings of `top` stay out of it.
    node = node == &top ? nullptr : node->Next();
  }
  return node;
}

}  // namespace

StringRef Part::ContentType() const { return m_package.GetContentTypes().Get(m_name); }

Part* Part::Related(StringRef id_or_type) const { return m_package.FindTarget(m_relationships, id_or_type); }

StringRef Part::Link(StringRef id) const {
  if (id.empty()) return {};
  // The id of a relationship to a part inside the package gives an empty result.
  const Relationship* link = m_relationships.Find({.id = id, .mode = RelationshipQuery::external});
  return link ? StringRef(link->target) : StringRef();
}

std::unique_ptr<Filters::Filter> Part::Open() const {
  // Stored bytes are opened directly. Edited or made content is first written to memory. Write
  // calls Open only for stored or empty parts, which end here, so the two don't call each other
  // endlessly.
  if (!m_edited && !m_maker) return m_source ? (*m_source)() : nullptr;
  auto bytes = std::make_unique<Filters::MemoryFilter>(4096, false);
  Filters::FilterWriter writer(*bytes);
  Write(writer);
  writer.Flush();
  bytes->SetAsInputFilter();
  return bytes;
}

// Neither reader refers to the part. The first shares the source, the second keeps the bytes as
// they are now, so later edits don't show in it. An empty part gives an empty stream here, where
// Open gives null.
std::function<std::unique_ptr<Filters::Filter>()> Part::GetReader() const {
  if (!m_edited && m_source) return [source = m_source] { return (*source)(); };
  return [data = Data()] { return std::make_unique<SpanFilter>(data); };
}

ByteSpan Part::Data() const {
  const std::unique_ptr<Filters::Filter> stream = Open();
  return stream ? ByteSpan(Filters::ReadAll(*stream)) : ByteSpan();
}

const XML::Tree& Part::Content() {
  if (m_failure) std::rethrow_exception(m_failure);
  if (m_tree) return *m_tree;
  try {
    if (m_maker)
      m_tree = std::make_shared<XML::Tree>(MakeTree());
    else
      ReadTree();
  } catch (const Common::Exception&) {
    // Later calls throw this again without another try, until Forget clears it as new content is
    // set.
    m_failure = std::current_exception();
    throw;
  }
  return *m_tree;
}

void Part::ReadTree() {
  std::unique_ptr<Filters::Filter> stream = Open();
  if (!stream) {
    m_tree = std::make_shared<XML::Tree>();
    return;
  }
  Filters::ChecksumFilter summed(std::move(stream));
  Filters::FilterReader reader(summed);
  m_tree = std::make_shared<XML::Tree>(reader);
  // The sum grows while the parser reads, so it is compared only after the tree is built.
  m_is_damaged = m_checksum && summed.GetSum() != m_checksum;
}

XML::Tree Part::MakeTree() const {
  XML::Tree tree = m_maker->make();
  const auto& [parent, make] = m_maker->elements;
  if (!make) return tree;
  const XML::Node* into = FindFirst(tree.Root(), parent);
  QOX_REQUIRE(into, "%s has no place for its elements", m_name.c_str());
  // Each element is copied at once, as the maker may clear its own tree before the next.
  make([&](const XML::Node& each) { tree.Copy(*into, tree, each); });
  return tree;
}

XML::Tree& Part::Edit() {
  // This also loads the tree that is returned below. If it throws, the part isn't marked as edited
  // and is still saved from its source or maker.
  QOX_REQUIRE(Content().IsWhole(), "%s nests too deep to be changed", m_name.c_str());
  m_edited = true;
  return *m_tree;
}

void Part::Release() {
  // An edited tree is the only place that holds the changes.
  if (!m_edited) m_tree.reset();
}

XML::Tree Part::Read(XML::Name each, const Take& take) const {
  // Made elements of the wanted name go straight to `take`, without being written and parsed. Any
  // other name, or an edited part, takes the way through Open.
  if (!m_edited && m_maker && m_maker->elements.make && m_maker->each == each) {
    m_maker->elements.make(take);
    return m_maker->make();
  }
  const std::unique_ptr<Filters::Filter> stream = Open();
  if (!stream) return {};
  Filters::FilterReader reader(*stream);
  return XML::Tree::ReadEach(reader, each, take);
}

// Every setter of new content but SetElements starts here, so at most one of source, maker and
// edited tree is left to say what the part holds. Name and relationships stay.
void Part::Forget() {
  m_source.reset();
  m_maker.reset();
  m_tree.reset();
  m_checksum = 0;
  m_is_damaged = false;
  m_failure = nullptr;
  m_edited = false;
}

void Part::SetData(ByteSpan data) {
  Forget();
  m_source = std::make_shared<const Source>([data = std::move(data)] { return std::make_unique<SpanFilter>(data); });
}

void Part::SetStream(std::unique_ptr<Filters::Filter> stream) {
  Forget();
  // Shared, since a std::function must be copyable. Each opening gets a reader of its own.
  std::shared_ptr<Filters::Filter> kept = std::move(stream);
  m_source = std::make_shared<const Source>([kept] { return kept->CreateInputIterator(); });
}

void Part::SetTree(XML::Tree tree) {
  Forget();
  m_tree = std::make_shared<XML::Tree>(std::move(tree));
  // Without this mark, Write would find neither source nor maker and save nothing.
  m_edited = true;
}

void Part::SetMaker(std::function<XML::Tree()> make) {
  Forget();
  m_maker = std::make_shared<const Maker>(Maker{std::move(make), {}, {}});
}

void Part::SetElements(XML::Name parent, XML::Name each, std::function<void(const Take&)> make) {
  QOX_REQUIRE(m_maker, "%s has no maker", m_name.c_str());
  // Other parts may share the old maker, so a changed copy takes its place.
  auto maker = std::make_shared<Maker>(*m_maker);
  maker->each = each;
  maker->elements = {parent, std::move(make)};
  m_maker = std::move(maker);
}

bool Part::HasSameContent(const Part& other) const {
  // Compares where content comes from, not the bytes: equal bytes from two sources count as
  // different, and two empty parts as the same.
  return this == &other || (!m_edited && !other.m_edited && m_source == other.m_source && m_maker == other.m_maker);
}

void Part::Write(Filters::FilterWriter& out) const {
  if (m_edited) return m_tree->Write(out);
  // Hands the elements to the output one by one, where MakeTree would gather them all in memory.
  if (m_maker) return m_maker->Write(out);
  const std::unique_ptr<Filters::Filter> stream = Open();
  if (!stream) return;
  Filters::FilterReader reader(*stream);
  out.WriteFilter(reader);
}

}  // namespace qox::opc
