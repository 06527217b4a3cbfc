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
  explicit SpanFilter(ByteSpan span)
      : ExtBufInputFilter(span.bytes.data(), span.bytes.size()), m_span(std::move(span)) {}
  std::unique_ptr<Filter> CreateInputIterator() override { return Placed(std::make_unique<SpanFilter>(m_span)); }

private:
  ByteSpan m_span;
};

}  // namespace

StringRef Part::ContentType() const { return m_package.GetContentTypes().Get(m_name); }

Part* Part::Related(StringRef id_or_type) const { return m_package.FindTarget(m_relationships, id_or_type); }

StringRef Part::Link(StringRef id) const {
  if (id.empty()) return {};
  const Relationship* link = m_relationships.Find({.id = id, .mode = RelationshipQuery::external});
  return link ? StringRef(link->target) : StringRef();
}

std::unique_ptr<Filters::Filter> Part::Open() const {
  if (!m_edited) return m_source ? (*m_source)() : nullptr;
  auto bytes = std::make_unique<Filters::MemoryFilter>(4096, false);
  Filters::FilterWriter writer(*bytes);
  m_tree->Write(writer);
  writer.Flush();
  bytes->SetAsInputFilter();
  return bytes;
}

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
  std::unique_ptr<Filters::Filter> stream = Open();
  if (!stream) return *(m_tree = std::make_shared<XML::Tree>());
  try {
    Filters::ChecksumFilter summed(std::move(stream));
    Filters::FilterReader reader(summed);
    m_tree = std::make_shared<XML::Tree>(reader);
    m_is_damaged = m_checksum && summed.GetSum() != m_checksum;
  } catch (const Common::Exception&) {
    m_failure = std::current_exception();
    throw;
  }
  return *m_tree;
}

XML::Tree& Part::Edit() {
  QOX_REQUIRE(Content().IsWhole(), "%s nests too deep to be changed", m_name.c_str());
  m_edited = true;
  return *m_tree;
}

void Part::Release() {
  if (!m_edited) m_tree.reset();
}

void Part::Read(XML::Name each, const std::function<void(const XML::Node&)>& take) const {
  const std::unique_ptr<Filters::Filter> stream = Open();
  if (!stream) return;
  Filters::FilterReader reader(*stream);
  XML::Tree::ReadEach(reader, each, take);
}

void Part::ForgetTree() {
  m_tree.reset();
  m_checksum = 0;
  m_is_damaged = false;
  m_failure = nullptr;
  m_edited = false;
}

void Part::SetData(ByteSpan data) {
  ForgetTree();
  m_source = std::make_shared<const Source>([data = std::move(data)] { return std::make_unique<SpanFilter>(data); });
}

void Part::SetStream(std::unique_ptr<Filters::Filter> stream) {
  ForgetTree();
  std::shared_ptr<Filters::Filter> kept = std::move(stream);
  m_source = std::make_shared<const Source>([kept] { return kept->CreateInputIterator(); });
}

void Part::SetTree(XML::Tree tree) {
  ForgetTree();
  m_source.reset();
  m_tree = std::make_shared<XML::Tree>(std::move(tree));
  m_edited = true;
}

bool Part::HasSameContent(const Part& other) const {
  return this == &other || (!m_edited && !other.m_edited && m_source == other.m_source);
}

void Part::Write(Filters::FilterWriter& out) const {
  if (m_edited) return m_tree->Write(out);
  const std::unique_ptr<Filters::Filter> stream = Open();
  if (!stream) return;
  Filters::FilterReader reader(*stream);
  out.WriteFilter(reader);
}

}  // namespace qox::opc
