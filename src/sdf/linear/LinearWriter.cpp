/*
 * Writes a document in linearized form, with the first page up front and two cross-reference
 * sections that point to each other. The constructor settles order and numbers. Write measures the
 * objects, works out where each part lies, and only then puts out bytes; Commit carries the new
 * numbers and locations over to the document, so it has to follow a Write that succeeded. m_places
 * and m_table are both indexed by the number in the file, but places leave out the hint stream,
 * while locations in the table include it.
 */
#include "sdf/linear/LinearWriter.h"

#include "base/core/Exception.h"
#include "io/streams/CountFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/linear/PrimeData.h"
#include "sdf/write/SaveState.h"

namespace qox::SDF {
namespace {

constexpr uint64_t kLargest = UINT32_MAX;  // the hint tables have 32 bits for a position
// The bytes above 127 in a comment line mark the file as binary for programs that would otherwise
// take it for text.
constexpr char kMark[] = "\r%\xE2\xE3\xCF\xD3\r\n";

// At least one page is a precondition for the rest: the plan and the hint tables use the first
// page without asking whether there is one.
std::vector<Indirect*> SelectPages(const std::vector<PageNode>& nodes) {
  std::vector<Indirect*> pages;
  for (const PageNode& node : nodes)
    if (node.is_page) pages.push_back(node.object);
  QOX_REQUIRE_AS("itr != end", !pages.empty(), "The document contains no pages.");
  return pages;
}

// For parts whose length has to be known before they are written. The flush must come before the
// buffer is read, or the end of the text could still be in the writer.
template <class Body>
std::string ToText(Body&& write) {
  Filters::MemoryFilter memory(4096, false);
  Filters::FilterWriter out(memory);
  write(out);
  out.Flush();
  return {reinterpret_cast<const char*>(memory.GetBuffer()), memory.Count()};
}

}  // namespace

// Each member is built from earlier ones: the nodes give the pages, these the graph, and the graph
// the plan. They are initialized in the order of their declaration, which therefore matters.
// m_context keeps the addresses of m_journal and of the plan's numbers.
LinearWriter::LinearWriter(Document& doc, bool with_streams, bool hex_strings)
    : m_doc(doc),
      m_nodes(ListPageTree(doc)),
      m_pages(SelectPages(m_nodes)),
      m_attributes(doc, m_nodes),
      m_graph(doc, m_attributes, m_pages),
      m_plan(m_graph, m_pages, with_streams),
      m_context{nullptr, &m_journal, &m_plan.numbers, hex_strings},
      m_table(m_plan.ids.size()) {
  const DictIterator encrypt = m_graph.GetObject(0).Find(N::Encrypt);
  if (encrypt.Key()) m_encrypt_dict = encrypt.Value()->GetIndirect();
  // It comes last, as its text depends on where the others lie. Encrypted, it would tell a viewer nothing.
  const Obj* prime = doc.GetRoot()->FindObj(kPrimeDataKey);
  if (!prime || !prime->IsStream() || doc.crypt.writing) return;
  const uint32_t number = m_plan.numbers[prime->GetObjNum()];
  // The others start at 1, so their count is also the last number among them. If the object lies
  // elsewhere, it is written like any other.
  if (number == m_plan.others.count) m_prime_number = number;
}

void LinearWriter::PackObjects() {
  m_packed.reserve(m_plan.packed.size());
  for (const std::vector<uint32_t>& members : m_plan.packed) {
    PackedObjects& objects = m_packed.emplace_back(m_doc);
    // The order of the members here has to be that in FillTable, which records each one's index in
    // its stream.
    for (uint32_t id : members) {
      ObjHolder room;
      objects.Add(m_plan.numbers[id], m_attributes.ValueInFile(m_graph.GetObject(id), room), m_context);
    }
    objects.Close();
  }
}

void LinearWriter::WriteObject(Filters::FilterWriter& out, uint32_t number) {
  const uint32_t id = m_plan.ids[number];
  if (m_plan.IsObjStream(id)) return m_packed[id - m_plan.first_stream].Write(out, number);
  // Empty until MakePrimeObject has run, so that the object is measured as 0 bytes.
  if (number == m_prime_number) return out.WriteString(StringRef(m_prime_object));
  ObjHolder room;
  Indirect& object = m_graph.GetObject(id);
  const Obj& value = m_attributes.ValueInFile(object, room);
  // The encryption dictionary must stay readable without a key, since a reader needs it to obtain
  // one.
  const InTheOpen open(m_doc, &object == m_encrypt_dict);
  WriteIndirectObject(out, {number, 0}, value, &m_context);
}

FileStream::Extent LinearWriter::MeasureStream(const Obj& stream) const {
  return static_cast<const FileStream*>(stream.GetDirect())->MeasureWrite(&m_context);
}

// Lengths have to be measured with the new numbers: a reference to object 7 that becomes 1234 is
// three bytes longer. The length of a stream is computed from its parts, without putting out its
// data; everything else is written to a filter that only counts.
uint64_t LinearWriter::MeasureObject(uint32_t number) {
  const uint32_t id = m_plan.ids[number];
  if (!m_plan.IsObjStream(id) && number != m_prime_number && m_graph.GetObject(id).IsStream())
    return MeasureObjectHead({number, 0}) + MeasureStream(m_graph.GetObject(id)).size + sizeof kObjectEnd - 1;
  Filters::CountFilter counter;
  Filters::FilterWriter out(counter);
  WriteObject(out, number);
  return out.Count();
}

// Returns the position behind the run. From 100, objects of 40 and 60 bytes get the positions 100
// and 140, and the result is 200.
uint64_t LinearWriter::PlaceRun(FilePlan::Run run, uint64_t position) {
  for (uint32_t number = run.first; number < run.first + run.count; ++number) {
    m_places.positions[number] = position;
    position += m_places.sizes[number] = MeasureObject(number);
  }
  return position;
}

// What is known before the objects have their places.
void LinearWriter::FillTable() {
  m_table.assign(m_plan.ids.size(), {0, 0, Indirect::e_in_use});
  // Entry 0 is by convention the head of the list of free objects, with generation 65535.
  m_table[0] = {0, 65535, Indirect::e_free};
  for (size_t i = 0; i < m_plan.packed.size(); ++i) {
    const uint32_t stream = m_plan.numbers[m_plan.first_stream + i];
    uint32_t index = 0;
    // For a packed object the location is the number of its stream and the generation its index
    // there. SetLocations leaves these entries alone, as runs consist of units only.
    for (uint32_t id : m_plan.packed[i]) m_table[m_plan.numbers[id]] = {stream, index++, Indirect::e_compressed};
  }
}

void LinearWriter::SetLocations(FilePlan::Run run, uint64_t shift) {
  for (uint32_t number = run.first; number < run.first + run.count; ++number)
    m_table[number].location = m_places.positions[number] + shift;
}

// Needs the places of all runs. As these do not count the hint stream, the tables do not depend on
// its length, which is known only once they are compressed.
std::string LinearWriter::MakeHintStream() {
  const HintTables tables(m_plan, m_places, m_graph, m_pages);
  std::unique_ptr<Dict> dict(new Dict);
  dict->PutName(N::Filter, N::FlateDecode);
  dict->PutNumber(N::S, static_cast<double>(tables.shared));
  if (tables.outlines) dict->PutNumber(N::O, static_cast<double>(tables.outlines));
  if (tables.dests) dict->PutNumber(N::E, static_cast<double>(tables.dests));
  if (tables.thumbnails) dict->PutNumber(N::T, static_cast<double>(tables.thumbnails));
  const std::string data = Deflate({StringRef(tables.data)});
  return ToText([&](auto& out) { WriteNewStream(out, m_plan.hint_stream, m_doc, *dict, StringRef(data)); });
}

// Needs final locations in the table, since it records where the data of the thumbnails lies in
// the file. It has to run before the main cross-references are made, because it moves them.
void LinearWriter::MakePrimeObject(Layout& layout) {
  std::vector<PageShape> shapes;
  std::vector<ThumbnailPlace> thumbnails;
  for (Indirect* page : m_pages) {
    ObjHolder room;
    shapes.emplace_back(m_attributes.ValueInFile(*page, room));
    const Obj* thumbnail = page->FindObj(N::Thumb);
    const Obj* page_number = thumbnail && thumbnail->IsStream() ? thumbnail->FindObj(kPrimePageKey) : nullptr;
    if (!page_number || !page_number->IsNumber()) continue;
    const FileStream::Extent extent = MeasureStream(*thumbnail);
    if (!extent.data_size) continue;
    // The page number counts from 1 and is rounded: 0.4 becomes 1, 2.5 becomes 3. One beyond the
    // last page ends the save.
    const double wanted = std::max(1., std::round(page_number->GetNumber()));
    QOX_REQUIRE_AS("pages_object_itr != pages_object_end", wanted <= static_cast<double>(m_pages.size()),
                   "Failed to save viewer optimized PDF. There was a page data mismatch.");
    const auto index = static_cast<size_t>(wanted) - 1;
    const uint32_t number = m_plan.numbers[thumbnail->GetObjNum()];
    // The data begins behind the object's head and the stream's own beginning, so both lengths are
    // added to the location.
    thumbnails.push_back({index + 1, m_table[number].location + MeasureObjectHead({number, 0}) + extent.data_offset,
                          extent.data_size, m_plan.numbers[m_pages[index]->GetNumber()]});
  }
  const std::string data = MakePrimeData(shapes, thumbnails);
  std::unique_ptr<Dict> dict(new Dict);
  m_prime_object = ToText([&](auto& out) { WriteNewStream(out, m_prime_number, m_doc, *dict, StringRef(data)); });
  // The data can be found in the object's text because it is written without a filter, and the
  // constructor rules out encryption.
  layout.prime_data = m_table[m_prime_number].location + m_prime_object.find(data);
  layout.prime_size = data.size();
  // The object was measured as empty. As it is the last one, only what follows the objects moves.
  layout.main_xref += m_prime_object.size();
  Indirect& prime = m_graph.GetObject(m_plan.ids[m_prime_number]);
  m_journal.Moved(static_cast<const FileStream&>(*prime.GetDirect()), layout.prime_data, layout.prime_size);
}

// Called twice, first to learn how much room the text takes and then with the real values. The
// keys must be the same both times, which holds because m_prime_number is settled in the
// constructor.
std::string LinearWriter::MakeDictionary(const Layout& layout) const {
  std::string text = std::to_string(m_plan.dictionary) + " 0 obj\r<</Linearized 1";
  const auto put = [&text](const char* key, uint64_t value) { text += key + std::to_string(value); };
  put("/L ", layout.file_size);
  put("/H [ ", layout.hint_stream);
  put(" ", layout.first_page - layout.hint_stream);
  put(" ]/O ", m_plan.first_page.first);
  put("/E ", layout.first_page_end);
  put("/N ", m_pages.size());
  // In a plain table this is the position of the line end just before the first entry.
  put("/T ", layout.main_entries - 1);
  if (m_prime_number) {
    put("/__qoxPrStart ", layout.prime_data);
    put("/__qoxPrSize ", layout.prime_size);
    put("/__qoxPrTotalBytes ", layout.file_size);
  }
  return text + ">>\rendobj\r";
}

// To the objects behind it in the file, or to all others.
std::string LinearWriter::MakeXRef(bool is_first, const Layout& layout) const {
  const auto size = static_cast<uint32_t>(m_table.size());
  const uint32_t first = is_first ? m_plan.dictionary : 0;
  const uint32_t end = is_first ? size : m_plan.dictionary;
  const XRefSection section{m_table, {{first, end - first}}, 0, is_first ? layout.main_xref : 0};
  const XRefPlace place{is_first ? 0 : layout.first_xref, end, is_first ? m_plan.first_xref : m_plan.main_xref,
                        is_first, &m_context};
  return ToText([&](auto& out) { WriteXRefSection(out, section, place, m_doc); });
}

void LinearWriter::WriteRun(Filters::FilterWriter& out, FilePlan::Run run) {
  for (uint32_t number = run.first; number < run.first + run.count; ++number) {
    // The cross-references and hints are made from measured lengths, so one byte of difference
    // would make all later positions wrong. As locations count from the header, the output must be
    // at 0 when Write begins.
    QOX_REQUIRE(static_cast<uint64_t>(out.Tell()) == m_table[number].location,
                "An object is not as long as it was when it was measured");
    WriteObject(out, number);
  }
}

void LinearWriter::Write(Filters::FilterWriter& out, StringRef header) {
  // Both come before any measuring: MakeXRef reads the table, and the size of an object stream is
  // known only once it is packed.
  FillTable();
  PackObjects();
  const uint64_t dictionary = header.size() + sizeof kMark - 1;
  // The dictionary and the first cross-references lie before the objects that they describe, so
  // their room is reserved with the ten digits of 4294967295 in the fields. What the real values
  // leave over is padded.
  Layout layout{kLargest, kLargest, kLargest, kLargest, kLargest, kLargest, kLargest, kLargest, kLargest};
  const size_t dictionary_room = MakeDictionary(layout).size();
  const size_t first_xref_room = MakeXRef(true, layout).size();
  // The 1 is for the line end written after the dictionary.
  layout.first_xref = dictionary + dictionary_room + 1;

  m_places.positions.resize(m_table.size());
  m_places.sizes.resize(m_table.size());
  layout.hint_stream = PlaceRun(m_plan.opening, layout.first_xref + first_xref_room);
  // Starts where the hint stream will lie, as if it had no length; the sizes added below and the
  // shift in SetLocations make up for that.
  layout.first_page_end = PlaceRun(m_plan.first_page, layout.hint_stream);
  layout.main_xref = PlaceRun(m_plan.others, layout.first_page_end);
  // Has to be checked before the hint tables are made, as they would cut off higher bits.
  QOX_REQUIRE(layout.main_xref < kLargest, "The document is too large to be linearized");
  const std::string hints = MakeHintStream();
  layout.first_page = layout.hint_stream + hints.size();
  layout.first_page_end += hints.size();
  layout.main_xref += hints.size();

  SetLocations(m_plan.opening, 0);
  SetLocations(m_plan.first_page, hints.size());
  SetLocations(m_plan.others, hints.size());
  if (m_prime_number) MakePrimeObject(layout);
  m_table[m_plan.dictionary].location = dictionary;
  m_table[m_plan.hint_stream].location = layout.hint_stream;
  if (m_plan.first_xref) {
    m_table[m_plan.first_xref].location = layout.first_xref;
    m_table[m_plan.main_xref].location = layout.main_xref;
  }
  const std::string main_xref = MakeXRef(false, layout);
  // If a plain table opens with xref, a line end, 0 9 and another line end, the search from 5
  // finds the second line end at 8, and the entries begin at 9. A cross-reference stream has no
  // such lines, so its own position is taken.
  layout.main_entries = layout.main_xref + (m_plan.main_xref ? 0 : main_xref.find("\r", 5) + 1);
  layout.file_size = layout.main_xref + main_xref.size();
  QOX_REQUIRE(layout.file_size < kLargest, "The document is too large to be linearized");

  // A text longer than its room would push all objects away from their locations, so that is an
  // error; a shorter one is filled up.
  const auto write_padded = [&out](std::string text, size_t room, char padding) {
    QOX_REQUIRE(text.size() <= room, "XRef Estimate error occurred");
    text.resize(room, padding);
    out.WriteString(StringRef(text));
  };
  out.WriteString(header);
  out.WriteString(kMark);
  write_padded(MakeDictionary(layout), dictionary_room, ' ');
  out.WriteUChar('\r');
  write_padded(MakeXRef(true, layout), first_xref_room, '\r');
  WriteRun(out, m_plan.opening);
  out.WriteString(StringRef(hints));
  WriteRun(out, m_plan.first_page);
  WriteRun(out, m_plan.others);
  out.WriteString(StringRef(main_xref));
  m_first_xref = layout.first_xref;
}

// Takes the old number, so it is of use between Write and Commit. For a packed object the result
// is the number of its stream, not a position; for one that is not in the file it is 0.
uint64_t LinearWriter::FindPlace(const Indirect& object) const {
  return m_table[m_plan.numbers[object.GetNumber()]].location;
}

uint64_t LinearWriter::Commit() {
  std::vector<Indirect*> entries(m_table.size());
  for (uint32_t number = 0; number < entries.size(); ++number) {
    const uint32_t id = m_plan.ids[number];
    // Object streams and the numbers that the plan added for itself have no object in the document
    // so far and get an empty one. Number 0 also has the id 0, but keeps its existing object.
    const bool is_new = number && (id == 0 || m_plan.IsObjStream(id));
    entries[number] = is_new ? new Indirect(m_doc, nullptr, 0, 0, 0, 0, false) : &m_graph.GetObject(id);
  }
  m_attributes.Apply();
  if (m_prime_number)
    for (N key : {N::Filter, N::DecodeParms}) entries[m_prime_number]->Erase(key);  // the new data is plain
  for (uint32_t number = 0; number < entries.size(); ++number) {
    const SavedEntry& saved = m_table[number];
    entries[number]->SetNumber(number);
    entries[number]->SetLocation(saved.location);
    entries[number]->SetGeneration(saved.generation);
    entries[number]->SetState(static_cast<Indirect::State>(saved.state));
  }
  m_doc.xref.Renumber(std::move(entries));
  m_journal.Commit();
  m_doc.first_object = m_plan.dictionary;
  // Cut off at first_stream, as the ids behind it belong to object streams that the document did
  // not have.
  m_doc.Part<SaveState>().final_numbers.assign(m_plan.numbers.begin(), m_plan.numbers.begin() + m_plan.first_stream);
  return m_first_xref;
}

}  // namespace qox::SDF
