/*
 * Learns from the first object and the hint tables of a linearized file which bytes each page
 * needs. The constructor reads the first object and notes the page count and where the hint
 * streams lie. ReadTables, which needs the opened document, unpacks and joins those streams and
 * hands each reader a Table that starts at its own offset. ReadPages must run before ReadGroups,
 * since it finds where the first page begins. An error in the tables makes everything invalid,
 * except in those of the thumbnails, which are then left out. Numbers from the file are checked
 * before memory is sized by them.
 */
#include "viewer/download/LinearHints.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/core/Exception.h"
#include "io/codecs/BitStreamReader.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/read/Parser.h"

namespace qox::View {

using SDF::N;
using SDF::Obj;

namespace {

constexpr uint64_t kSmallestPage = 20;        // bytes of the shortest dictionary. Damaged files count billions of pages
constexpr size_t kLongestTables = 32u << 20;  // unpacked; and no longer than the file, unless that is tiny

// Gives nothing for null, other types, negative numbers and NaN, which fails the negated
// comparison. Below 1e15 a double holds whole numbers exactly and the cast can't overflow; a
// fraction is cut, so 7.9 gives 7.
std::optional<uint64_t> WholeNumber(const Obj* number) {
  if (!number || !number->IsNumber()) return std::nullopt;
  const double value = number->GetNumber();
  if (!(value >= 0 && value < 1e15)) return std::nullopt;
  return static_cast<uint64_t>(value);
}

// The file tells a position, the document wants an object number. So the header at that position
// is parsed just for its number: "12 0 obj" leaves two operands, and object 12 is then taken from
// the document. The position is a real one and doesn't pass through ToPosition.
const Obj& StreamAt(SDF::Document& doc, uint64_t position) {
  const std::unique_ptr<Filters::Filter> file = doc.OpenAt(position);
  SDF::Parser parser(nullptr, *file);
  parser.ParseToKeyword(true);
  const double number = parser.m_operand_stack.Size() == 2 ? parser.m_operand_stack.GetNumberAt(0) : 0;
  const Obj* const stream = number > 0 && number < UINT32_MAX ? doc.GetObj(static_cast<uint32_t>(number)) : nullptr;
  QOX_REQUIRE(stream && stream->IsStream(), "The hint stream is not where the file says");
  return *stream;
}

}  // namespace

// Runs of numbers; each run begins with a new byte.
class LinearHints::Table {
public:
  Table(const std::vector<unsigned char>& data, uint64_t start) {
    QOX_REQUIRE(start < data.size(), "A hint table lies outside of its stream");
    m_num_bits = (data.size() - start) * 8;
    m_source = std::make_unique<Filters::ExtBufInputFilter>(data.data() + start, data.size() - start);
    m_reader = std::make_unique<Filters::BitStreamReader>(*m_source, 32);
  }

  uint32_t Get(int bits = 32) {
    m_reader->SetWidth(bits);
    return m_reader->GetSample();
  }
  // Widths are themselves numbers of 16 bits. They are checked here because Get returns no more
  // than 32 bits.
  int GetWidth() {
    const uint32_t width = Get(16);
    QOX_REQUIRE(width <= 32, "A hint table has numbers of more than 32 bits");
    return static_cast<int>(width);
  }
  void Skip(int count, int bits = 32) {
    while (count--) Get(bits);
  }
  // Needed after each run whose bits don't fill whole bytes: three numbers of 5 bits take 15, and
  // the next run begins at bit 16.
  void EndRun() { m_reader->SkipToByte(); }
  uint64_t GetBitCount() const noexcept { return m_num_bits; }

private:
  uint64_t m_num_bits;
  std::unique_ptr<Filters::Filter> m_source;
  std::unique_ptr<Filters::BitStreamReader> m_reader;
};

LinearHints::LinearHints(Filters::Filter& file, uint64_t file_size) : m_file_size(file_size) {
  try {
    if (!ReadStart(file)) m_num_pages = 0;
  } catch (const Common::Exception&) {
    m_num_pages = 0;
  }
}

// Sets m_num_pages last, so a file that is turned down halfway stays invalid even if m_streams has
// an entry already.
bool LinearHints::ReadStart(Filters::Filter& file) {
  SDF::Parser parser(nullptr, file);
  if (parser.ParseToKeyword(true) != "obj" || parser.m_operand_stack.Size() != 2) return false;
  if (parser.ParseToKeyword(true) != "endobj" || parser.m_operand_stack.Size() != 1) return false;
  const SDF::ObjHolder dict(parser.m_operand_stack.Pop());
  // A file that has grown since it was linearized fails here, as its size no longer agrees with L.
  // A missing L fails as well, for an empty optional equals no number.
  if (!dict->IsDict() || !dict->FindObj("Linearized") || WholeNumber(dict->FindObj(N::L)) != m_file_size) return false;
  const auto object = WholeNumber(dict->FindObj("O")), pages = WholeNumber(dict->FindObj(N::N));
  // In a file that begins with another page than the first one, the tables count in another way.
  const Obj* const first_page = dict->FindObj("P");
  const Obj* const hints = SDF::FindArray(dict.get(), "H");
  if (!object || !pages || (first_page && WholeNumber(first_page) != 0) || !hints) return false;
  // A file of 1,000,000 bytes may claim 50,000 pages at most. This bounds the resize in ReadPages,
  // and the other limits let both numbers fit into 32 bits.
  if (!*object || *object >= UINT32_MAX || *pages > m_file_size / kSmallestPage || *pages >= UINT32_MAX) return false;
  if (hints->Size() != 2 && hints->Size() != 4) return false;
  // Two numbers describe one stream, four describe two. The check above ensures that i + 1 exists.
  for (size_t i = 0; i < hints->Size(); i += 2) {
    const auto start = WholeNumber(hints->GetAt(i)), size = WholeNumber(hints->GetAt(i + 1));
    if (!start || !size) return false;
    m_streams.push_back({*start, *size});
  }
  m_first_object = static_cast<uint32_t>(*object);
  m_num_pages = static_cast<uint32_t>(*pages);
  return true;
}

void LinearHints::ReadTables(SDF::Document& doc) {
  if (!IsValid()) return;
  try {
    ReadStreams(doc);
  } catch (const Common::Exception&) {
    Invalidate();
  }
}

// m_references and m_groups may stay as they are, because they are reached through m_pages, which
// is empty now.
void LinearHints::Invalidate() noexcept {
  m_num_pages = 0;
  m_pages.clear();
  m_thumbs.clear();
  m_outline = m_dests = {};
}

void LinearHints::ReadStreams(SDF::Document& doc) {
  // A small stream can unpack to a huge one. For a file of 10,000 bytes the limit is 75,536, for
  // large files 32 MB, and it holds for each stream by itself.
  const size_t longest = std::min<uint64_t>(kLongestTables, m_file_size + (1 << 16));
  const Obj& main = StreamAt(doc, m_streams[0].offset);
  std::vector<unsigned char> data = Filters::ReadAll(*main.GetDecodedStream(), longest);
  // The offsets of the tables count within the joined bytes, and all of them are taken from the
  // dictionary of the first stream.
  if (m_streams.size() > 1) {
    const auto more = Filters::ReadAll(*StreamAt(doc, m_streams[1].offset).GetDecodedStream(), longest);
    data.insert(data.end(), more.begin(), more.end());
  }
  const auto groups = WholeNumber(main.FindObj(N::S));
  QOX_REQUIRE(groups, "The hint tables lack the one of shared objects");
  // 0 can stand for a missing table, since the one of the pages lies at offset 0.
  const auto find = [&](const char* key) { return WholeNumber(main.FindObj(key)).value_or(0); };
  ReadPages({data, 0});
  ReadGroups({data, *groups});
  // This "O" is an offset in the unpacked data, unlike the "O" in ReadStart, which is an object
  // number.
  if (const uint64_t outline = find("O")) m_outline = ReadObjects({data, outline});
  if (const uint64_t dests = find("E")) m_dests = ReadObjects({data, dests});
  try {
    if (const uint64_t thumbs = find("T")) ReadThumbs({data, thumbs});
  } catch (const Common::Exception&) {  // pages can do without
    m_thumbs.clear();
  }
}

// With a stream of 200 bytes at 500, hint 499 stays and hint 500 becomes 700. The second stream is
// compared with the position already moved, which is right when the streams are in ascending
// order.
uint64_t LinearHints::ToPosition(uint64_t hint) const noexcept {
  for (const ByteRange& stream : m_streams)
    if (hint >= stream.offset) hint += stream.size;
  return hint;
}

// In a file of 1000 bytes, 900 to 1500 gives 100 bytes at 900, and 1200 to 1300 gives an empty
// range at 1000. An end before the start gives an empty range too.
ByteRange LinearHints::ToRange(uint64_t start, uint64_t end) const noexcept {
  start = std::min(start, m_file_size);
  return {start, std::clamp(end, start, m_file_size) - start};
}

// After the header the table is stored by columns: the object counts of all pages, then their
// sizes, their numbers of references, and at last the references. Hence one loop for each. A value
// is the least one plus a difference.
void LinearHints::ReadPages(Table table) {
  const uint32_t least_objects = table.Get();
  m_first_page = ToPosition(table.Get());
  const int object_bits = table.GetWidth();
  const uint32_t least_size = table.Get();
  const int size_bits = table.GetWidth();
  table.Skip(1);  // where the contents begin, and how long they are
  table.Skip(1, 16);
  table.Skip(1);
  table.Skip(1, 16);
  const int count_bits = table.GetWidth(), reference_bits = table.GetWidth();
  table.Skip(2, 16);
  QOX_REQUIRE(least_objects, "A page has no objects");

  // The first page has numbers of its own, those of the others begin with 1.
  m_pages.resize(m_num_pages);
  // With first object 20 and counts 7, 4 and 3, the pages get the objects 20, 1 and 5: the count
  // of the first page doesn't move the others.
  uint64_t object = 1;
  for (Page& page : m_pages) {
    const uint64_t count = uint64_t{least_objects} + table.Get(object_bits);
    const bool is_first = &page == &m_pages[0];
    page.object = is_first ? m_first_object : static_cast<uint32_t>(std::min<uint64_t>(object, UINT32_MAX));
    if (!is_first) object += count;
  }
  table.EndRun();
  uint64_t position = m_first_page;
  for (Page& page : m_pages) page.end = position += uint64_t{least_size} + table.Get(size_bits);
  table.EndRun();
  size_t references = 0;
  // Running totals: counts 0, 3 and 2 give the ends 0, 3 and 5, so the third page has references 3
  // and 4.
  for (Page& page : m_pages) page.references_end = references += table.Get(count_bits);
  table.EndRun();
  // The total comes from the file, so it is held against the bits of the table before memory is
  // taken: 100 bytes allow 800 references.
  QOX_REQUIRE(references <= table.GetBitCount(), "Pages need more shared objects than the hint table has");
  m_references.resize(references);
  for (uint32_t& group : m_references) group = table.Get(reference_bits);
}

// The groups of the first page come first, and lie in it.
void LinearHints::ReadGroups(Table table) {
  table.Skip(1);
  const uint64_t shared = ToPosition(table.Get());
  const uint32_t num_first = table.Get(), count = table.Get();
  table.GetWidth();  // of the numbers of objects
  const uint32_t least_size = table.Get();
  const int size_bits = table.GetWidth();
  QOX_REQUIRE(count <= m_file_size && num_first <= count, "There are more shared objects than bytes");
  uint64_t position = m_first_page;
  for (uint32_t i = 0; i < count; ++i) {
    // Groups lie end to end within two areas. With the first page at 1000, num_first 2, shared
    // 9000 and sizes 100, 50 and 80, they begin at 1000, 1100 and 9000.
    if (i == num_first) position = shared;
    const uint64_t end = position + least_size + table.Get(size_bits);
    m_groups.push_back(ToRange(position, end));
    position = end;
  }
}

ByteRange LinearHints::ReadObjects(Table table) const {
  table.Skip(1);
  const uint64_t start = ToPosition(table.Get());
  table.Skip(1);
  return ToRange(start, start + table.Get());
}

void LinearHints::ReadThumbs(Table table) {
  uint64_t object = table.Get();
  uint64_t position = ToPosition(table.Get());
  const uint32_t count = table.Get();
  const int gap_bits = table.GetWidth();
  const uint32_t least_size = table.Get();
  const int size_bits = table.GetWidth();
  const uint32_t least_objects = table.Get();
  const int object_bits = table.GetWidth();
  table.Skip(4);  // the objects that thumbnails share
  QOX_REQUIRE(count <= m_num_pages, "There are more thumbnails than pages");
  m_thumbs.resize(count);
  uint64_t page = 0;
  for (Thumb& thumb : m_thumbs) {
    // The number stored is how many pages without a thumbnail come between: gaps 0, 2 and 0 give
    // pages 1, 4 and 5. Pages thus ascend strictly, as the search in FindThumb requires.
    page += uint64_t{table.Get(gap_bits)} + 1;
    QOX_REQUIRE(page <= m_num_pages, "A thumbnail belongs to no page");
    thumb.page = static_cast<uint32_t>(page);
  }
  table.EndRun();
  for (Thumb& thumb : m_thumbs) {
    thumb.object = static_cast<uint32_t>(std::min<uint64_t>(object, UINT32_MAX));
    object += uint64_t{least_objects} + table.Get(object_bits);
  }
  table.EndRun();
  for (Thumb& thumb : m_thumbs) {
    const uint64_t end = position + least_size + table.Get(size_bits);
    thumb.range = ToRange(position, end);
    position = end;
  }
}

uint32_t LinearHints::GetPageObject(uint32_t page) const noexcept {
  return page && page <= m_pages.size() ? m_pages[page - 1].object : 0;
}

// The page's own bytes come first, then its groups in the order of the references. A group that
// begins where the last range ends is joined to it: 300 bytes at 1000 and 50 at 1300 become 350 at
// 1000. References to groups that don't exist are passed over.
std::vector<ByteRange> LinearHints::GetPageRanges(uint32_t number) const {
  if (!number || number > m_pages.size()) return {};
  const bool is_first = number == 1;
  const Page& page = m_pages[number - 1];
  std::vector<ByteRange> ranges{ToRange(is_first ? m_first_page : m_pages[number - 2].end, page.end)};
  for (size_t i = is_first ? 0 : m_pages[number - 2].references_end; i < page.references_end; ++i) {
    if (m_references[i] >= m_groups.size()) continue;
    const ByteRange& group = m_groups[m_references[i]];
    if (ranges.back().GetEndOffset() == group.offset)
      ranges.back().size += group.size;
    else
      ranges.push_back(group);
  }
  return ranges;
}

// With thumbnails for pages 1, 4 and 5, a search for 3 lands on 4, so the page must be compared
// once more.
const LinearHints::Thumb* LinearHints::FindThumb(uint32_t page) const noexcept {
  const auto found = std::ranges::lower_bound(m_thumbs, page, {}, &Thumb::page);
  return found != m_thumbs.end() && found->page == page ? &*found : nullptr;
}
uint32_t LinearHints::GetThumbObject(uint32_t page) const noexcept {
  const Thumb* const thumb = FindThumb(page);
  return thumb ? thumb->object : 0;
}
ByteRange LinearHints::GetThumbRange(uint32_t page) const noexcept {
  const Thumb* const thumb = FindThumb(page);
  return thumb ? thumb->range : ByteRange();
}

}  // namespace qox::View
