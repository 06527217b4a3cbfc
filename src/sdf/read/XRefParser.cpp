/*
 * Fills the document's table of object positions from classic tables and cross-reference streams.
 * The header comes first, as its position is added to the offsets in the file; then the last
 * startxref leads to the newest section, and Prev and XRefStm lead on to the older ones.
 * ReadSection picks the format by the first character, and both formats hand their entries to
 * Store and their dictionary to KeepTrailer. The steps share the stream position, the last token
 * and the operand stack, so their order matters, and the stack has to be empty before operands are
 * counted. A broken rule throws, which ends the reading.
 */
#include "sdf/read/XRefParser.h"

#include <algorithm>
#include <cstring>

#include "base/core/Analytics.h"
#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/read/CharClass.h"
#include "sdf/read/FileScan.h"
#include "sdf/streams/FileStream.h"

namespace qox::SDF {
namespace {

constexpr uint64_t kHeaderSearched = 1024;
constexpr size_t kEntrySize = 20;  // of a classic table; some programs count on it
// Three such fields fill the entry buffer of ReadStreamEntries exactly, so this limit has to be
// checked before anything is read into it.
constexpr uint32_t kWidest = 63;   // field in a cross-reference stream
// Also gives the size of the buffer in TakeUsualEntries, which must not be asked for more.
constexpr size_t kMostUsual = 64;  // entries that are read at once
// Entries of a stream get their slots in such steps, so a count that is far too high adds few
// slots beyond what the data really holds.
constexpr uint64_t kGrownAtOnce = 64;

// The limit lies just below 2^53, up to which a double holds whole numbers exactly, and leaves
// room to add the header offset. NaN fails both comparisons and is refused too. A fraction is cut
// off.
uint64_t ToOffset(double number) {
  QOX_REQUIRE(number >= 0 && number < 9e15, "Bad xref");
  return static_cast<uint64_t>(number);
}

// Big-endian, of any width.
uint64_t TakeField(const unsigned char*& at, uint32_t width) {
  // Moves the caller's pointer on, so successive calls take successive fields. The bytes 01 02
  // give 1 * 256 + 2 = 258. A width of 0 gives 0, and of more than 8 bytes only the last 8 count,
  // as the others are shifted out.
  uint64_t value = 0;
  for (const unsigned char* const end = at + width; at < end; ++at) value = value << 8 | *at;
  return value;
}

// So many digits, and nothing else.
bool ReadDigits(const unsigned char* text, size_t count, uint64_t& value) {
  value = 0;
  // One test at the end is enough: a byte below '0' wraps round to a large number, as a space does
  // with 32 - 48 = 240 in 8 bits. When the result is false, the value means nothing.
  unsigned most = 0;
  for (size_t i = 0; i < count; ++i) {
    const unsigned digit = static_cast<unsigned char>(text[i] - '0');
    most = std::max(most, digit);
    value = value * 10 + digit;
  }
  return most <= 9;
}

// First numbers and counts.
using Subsections = std::vector<std::pair<uint64_t, uint64_t>>;

// Sorts its own copy. Comparing neighbours is enough: a part that reaches a later one also reaches
// the one next to it. (0, 3) and (2, 4) overlap, as 2 - 0 < 3; (0, 3) and (3, 1) just touch.
bool Overlap(Subsections parts) {
  std::ranges::sort(parts);
  for (size_t i = 1; i < parts.size(); ++i)
    if (parts[i].first - parts[i - 1].first < parts[i - 1].second) return true;
  return false;
}

bool IsIdentifier(const Obj* id) {
  return id && !id->IsIndirect() && id->IsArray() && id->Size() == 2 && id->GetAt(0)->IsString() &&
         id->GetAt(1)->IsString();
}

StringRef Bytes(const Obj& text) { return {text.GetBuffer(), text.Size()}; }

}  // namespace

// The limit is the file size in bytes, but at least 1048576 and at most kMaxObjectNumber. It is
// computed from m_file_size, which therefore has to stay declared before m_max_number.
TrailerParser::TrailerParser(Document& doc, Filters::Filter& source)
    : Parser(&doc, source),
      m_file_size(GetFilterSize(source)),
      m_max_number(std::min<uint64_t>(kMaxObjectNumber, std::max<uint64_t>(1 << 20, m_file_size))) {}

// Afterwards the number itself is a valid index, hence the size of one more. The table is never
// made smaller here.
void TrailerParser::GrowTo(uint64_t number) {
  QOX_REQUIRE(number <= m_max_number, "Bad obj num");
  if (number >= mp_doc->xref.GetSize()) mp_doc->xref.Resize(number + 1);
}

Indirect*& TrailerParser::Slot(uint64_t number) {
  GrowTo(number);
  return *mp_doc->xref.GetEntry(number);
}

// A file may claim any number, but not have more objects than bytes. What was cut off again keeps its memory. Damaged
// tables have thousands of sections that claim more than they hold, so each room is twice the one before.
void TrailerParser::ExpectEntries(uint64_t first, uint64_t count) {
  // In a file of 80000 bytes, a section that claims a million entries gets room for 10000.
  // Returning early costs no entries, since GrowTo still makes slots as they are needed.
  const uint64_t size = mp_doc->xref.GetSize(), expected = std::min({first + count, m_max_number, m_file_size / 8});
  if (expected <= std::max(size, 2 * m_room)) return;
  m_room = expected;
  mp_doc->xref.Resize(expected);
  mp_doc->xref.Resize(size);
}

// Turns a reference into the table's own slot for that number, even if no entry has named it yet.
// kNotLocated marks such a slot as merely referred to. Number 0 and numbers beyond the limit
// become null, so one bad reference doesn't spoil the whole dictionary.
bool TrailerParser::ContainerOperator(StringRef token) {
  uint32_t number, generation;
  if (!TakeReference(token, &number, &generation)) return false;
  if (number == 0 || number > m_max_number) {
    m_operand_stack.PushNull();
    return true;
  }
  Indirect*& slot = Slot(number);
  if (!slot) slot = new Indirect(*mp_doc, nullptr, Indirect::kNotLocated, number, generation, Indirect::e_free, false);
  m_operand_stack.PushObj(slot);
  return true;
}

// The trailer lives in entry 0, which must be a free one. A classic table is stored before its
// trailer is bound, so the entry may already be there with another state, which is set back.
void TrailerParser::BindTrailer(Obj* trailer) {
  Indirect*& slot = Slot(0);
  if (!slot) slot = new Indirect(*mp_doc, nullptr, Indirect::kNotLocated, 0, 65535, Indirect::e_free, false);
  if (slot->GetState() != Indirect::e_free) {
    slot->SetState(Indirect::e_free);
    m_findings.OnCorrupt();
  }
  slot->SetDirect(trailer);
}

void XRefParser::ReadAll() {
  m_header_offset = ReadHeader();
  ReadSections({});
}

// Runs a second time, with a shift, when the oldest table turns out to be numbered too high.
void XRefParser::ReadSections(Shift shift) {
  const uint64_t start = FindStartXRef();
  mp_doc->xref.SetLastXRefOffset(start);
  mp_doc->xref.SetHeaderOffset(m_header_offset);
  const Section newest = ReadSection(m_header_offset + start, true, shift);
  // What a newer section tells, no older one changes.
  Section oldest = newest;
  // Holds offsets from the start of the file, with the header offset added. Without it, tables
  // that point at each other would be read forever.
  std::set<uint64_t> seen{newest.offset};
  for (;;) {
    // The stream of a hybrid file is read after its table and before Prev, which sets its rank.
    // Its result is dropped, so the chain goes on from the table's trailer and not from the
    // stream's own Prev. A stream seen before is skipped, while a repeated Prev is an error.
    if (const Obj* hybrid = oldest.trailer->FindObj(N::XRefStm)) {
      const uint64_t stream = m_header_offset + ToOffset(hybrid->GetNumber());
      if (seen.insert(stream).second) ReadSection(stream, false, shift);
    }
    const Obj* previous = oldest.trailer->FindObj(N::Prev);
    if (!previous) break;
    const uint64_t offset = m_header_offset + ToOffset(previous->GetNumber());
    if (!seen.insert(offset).second) {
      ReportAnalyticsEvent(4, "XRef reference loop");
      QOX_FAIL("XRef reference loop detected. The file is not a valid PDF document.");
    }
    oldest = ReadSection(offset, false, shift);
  }

  // True in the second run, which keeps the check below from starting a third.
  const bool is_shifted = shift.by && shift.section == oldest.offset;
  const Indirect* first =
      oldest.first_number < mp_doc->xref.GetSize() ? *mp_doc->xref.GetEntry(oldest.first_number) : nullptr;
  // A first table should start at 0. If it says "1 6", the entry for 1 must lead to an object 1;
  // if not, the whole chain is read again with that table's first section shifted by 1, so that
  // its entries become 0 to 5. Cross-reference streams report 0 and never get here.
  if (oldest.first_number && !is_shifted && !(first && HasNumber(first->GetLocation(), first->GetNumber()))) {
    m_findings.OnCorrupt();
    m_operand_stack.Clear();
    // These dictionaries refer to slots of the table, so they go before it is cleared.
    m_trailers.clear();
    mp_doc->xref.Clear();
    return ReadSections({oldest.offset, oldest.first_number});
  }
  if (m_findings) CheckTrailers(*newest.trailer, *oldest.trailer);
}

// The offset must be that of the first digit: from "12 0 obj" the part before the space is
// compared. 15 bytes hold the 10 digits of the largest 32-bit number and the space. This moves the
// stream, which does no harm between sections, as ReadSection seeks for itself.
bool XRefParser::HasNumber(uint64_t offset, uint32_t number) {
  m_stream.Seek(static_cast<ptrdiff_t>(offset), Filters::Filter::e_begin);
  unsigned char bytes[15];
  StringRef text(bytes, m_stream.Read(bytes, sizeof bytes));
  uint32_t found = 0;
  return text.SplitAtChar(' ').first.ParseUInt32(&found) && found == number;
}

// The position of the "%" of the header; all others count from there.
uint64_t XRefParser::ReadHeader() {
  unsigned char bytes[kHeaderSearched];
  m_stream.Seek(0, Filters::Filter::e_begin);
  const StringRef text(bytes, m_stream.Read(bytes, sizeof bytes));
  m_stream.Seek(0, Filters::Filter::e_begin);
  std::string header;
  // A missing header is no failure here: offsets then count from the start of the file.
  try {
    header = SkipHeader();
  } catch (const Common::Exception&) {
  }
  const uint32_t offset = header.empty() ? StringRef::kNotFound : text.Find(header);
  if (m_findings) {
    // Levels 3 to 8 ask for a version from 1.0 to 1.7, and those from 9 on for 2.0. The line must
    // end right behind the version.
    const char major = m_findings.Level() <= 8 ? '1' : '2', minor = major == '1' ? '7' : '0';
    if (m_findings.Level() >= 3 &&
        !(text.StartsWith("%PDF-") && text.size() >= 14 && text[5] == major && text[6] == '.' && text[7] >= '0' &&
          text[7] <= minor && (text[8] == '\r' || text[8] == '\n')))
      m_findings.Add(SyntaxFinding::wrong_header);
    if (offset != 0) {
      m_findings.Add(SyntaxFinding::bytes_before_header);
    } else {
      const StringRef behind = text.SubView(static_cast<int32_t>(header.size()));
      // The set starts with a zero byte, so its length has to be given.
      const StringRef comment = behind.TrimStart(StringRef("\0\t\n\f\r ", 6));
      bool is_binary = comment.size() >= 5 && comment[0] == '%';
      // Four bytes of 128 or more must follow the "%", as in E2 E3 CF D3.
      for (uint32_t i = 1; is_binary && i < 5; ++i) is_binary = static_cast<unsigned char>(comment[i]) >= 128;
      // Only the last part says that the comment is the very next line.
      if (m_findings.Level() >= 9 && m_findings.Level() <= 11)
        is_binary &= behind.StartsWith("\r\n%") || behind.StartsWith("\n%") || behind.StartsWith("\r%");
      if (!is_binary) m_findings.Add(SyntaxFinding::no_binary_comment);
    }
  }
  if (offset == StringRef::kNotFound) return 0;
  mp_doc->header = header;
  // The number of the object right behind the header is kept because ReadTable accepts position 0
  // for that one alone. The clamp to 4e9 keeps the cast within 32 bits.
  const int next = SkipSpace();
  if (IsDigit(next) && GetObj())
    mp_doc->first_object = static_cast<uint32_t>(std::clamp(m_operand_stack.GetNumberAt(0), 0.0, 4e9));
  m_operand_stack.Clear();
  return offset;
}

// Searches backwards in blocks, and the last keyword in the file wins. Each block but the first
// also takes 9 bytes of the one behind it, so a keyword across the border is found. With 40000
// bytes, the first block starts at 23616; the second runs from 7232 to 23625.
uint64_t XRefParser::FindStartXRef() {
  constexpr StringRef kKeyword = "startxref";
  constexpr uint64_t kBlock = 16384;
  m_stream.Seek(0, Filters::Filter::e_end);
  const auto size = static_cast<uint64_t>(m_stream.Tell());
  std::string block;
  for (uint64_t end = size;;) {
    const uint64_t start = end - std::min(end, kBlock);
    block.resize(std::min<uint64_t>(size - start, kBlock + kKeyword.size()));
    m_stream.Seek(static_cast<ptrdiff_t>(start), Filters::Filter::e_begin);
    QOX_REQUIRE(m_stream.Read(reinterpret_cast<unsigned char*>(block.data()), block.size()) == block.size(),
                "Backing Filter failed to return the expected bytes. Document failed to load.");
    if (const size_t found = block.rfind(kKeyword.View()); found != std::string::npos) {
      m_stream.Seek(static_cast<ptrdiff_t>(start + found + kKeyword.size()), Filters::Filter::e_begin);
      break;
    }
    // At position 0 there is nothing left to search, which also ends the loop for an empty file.
    QOX_REQUIRE(start > 0, "PDF startxref not found. The file is not a valid PDF document.");
    end = start;
  }
  m_operand_stack.Clear();
  GetObj();
  QOX_REQUIRE(m_operand_stack.Size() == 1, "startxref expects a single argument");
  // Has to come right after the number is read, as it goes on from there.
  if (m_findings) CheckEnd();
  return ToOffset(m_operand_stack.GetNumberAt(0));
}

// 16 bytes are enough: behind "%%EOF" at most one line end of two bytes may follow, so anything
// more shows up in the rest.
void XRefParser::CheckEnd() {
  m_stream.SkipWhile(kWhiteSpace.has);
  unsigned char bytes[16];
  StringRef rest(bytes, m_stream.Read(bytes, sizeof bytes));
  if (!rest.ConsumePrefix("%%EOF") || (!rest.empty() && rest != "\r" && rest != "\n" && rest != "\r\n"))
    m_findings.Add(SyntaxFinding::bytes_behind_end);
}

XRefParser::Section XRefParser::ReadSection(uint64_t offset, bool is_newest, Shift shift) {
  m_stream.Seek(static_cast<ptrdiff_t>(offset), Filters::Filter::e_begin);
  const int first = SkipSpace();
  // White space before the table means that the given offset was not quite its start.
  if (static_cast<uint64_t>(m_stream.Tell()) != offset) mp_doc->has_moved_table = true;
  // An "x" begins the keyword of a classic table; anything else must be an object header such as
  // "12 0 obj". A shift concerns classic tables only.
  return first == 'x' ? ReadTable(offset, is_newest, shift) : ReadXRefStream(offset, is_newest);
}

XRefParser::Section XRefParser::ReadTable(uint64_t offset, bool is_newest, Shift shift) {
  ReadToken();
  QOX_REQUIRE(StringRef(m_token).StartsWith("xref"), "xref table not found");
  if (m_findings && !IsDigit(PeekAfterEOL())) m_findings.Add(SyntaxFinding::xref_not_on_own_line);
  // Applies to the first section of this one table and is set to 0 behind it.
  uint32_t shifted = shift.section == offset ? shift.by : 0;
  bool is_faulty = shifted > 0;
  Section section{offset, 0, nullptr};
  std::vector<uint32_t> named;  // here, and in no newer section
  Subsections parts;
  bool is_first = true;
  m_operand_stack.Clear();
  while (GetObj()) {
    if (m_findings && (m_stream.Get() != ' ' || !IsDigit(m_stream.Peek())))
      m_findings.Add(SyntaxFinding::xref_range_not_parted);
    QOX_REQUIRE(GetObj(), "Bad xref");
    const auto start = static_cast<uint32_t>(m_operand_stack.GetNonNegativeIntAt(0));
    const auto count = static_cast<uint32_t>(m_operand_stack.GetNonNegativeIntAt(1));
    // Keeps the subtraction of the shift in the numbers below from wrapping round.
    QOX_REQUIRE(start >= shifted, "Bad xref");
    if (is_first) section.first_number = start;
    is_first = false;
    parts.emplace_back(start, count);
    m_operand_stack.Clear();
    ExpectEntries(start, count);
    const auto keep = [&](uint32_t i, const Entry& entry) {
      const uint64_t number = uint64_t{start} - shifted + i;
      // An entry in use at position 0 is stored as free, except for the first object behind the
      // header.
      const bool in_use = entry.type == 'n' && (entry.value != 0 || number == mp_doc->first_object);
      if (in_use && Store(number, Indirect::e_in_use, m_header_offset + entry.value, entry.generation))
        named.push_back(static_cast<uint32_t>(number));
      else if (!in_use)
        Store(number, Indirect::e_free, entry.type == 'f' ? entry.value : 0, entry.generation);
    };
    int64_t last = 0;
    for (uint32_t i = 0; i < count; ++i) {
      Entry usual[kMostUsual];
      // The inner loop moves i itself, and the outer step counts the entry that ReadEntry takes.
      // With 100 usual entries, 64 are taken at once, number 64 goes through ReadEntry, and the
      // other 35 follow at once.
      const size_t taken = TakeUsualEntries(std::span(usual).first(std::min<size_t>(count - i, kMostUsual)));
      // One growth for the whole batch, up to its last number.
      if (taken) GrowTo(uint64_t{start} - shifted + i + taken - 1);
      for (size_t k = 0; k < taken; ++k) keep(i++, usual[k]);
      if (i == count) break;
      if (m_findings) {
        SkipSpace();
        // Compares the starts of two neighbouring entries, which should lie 20 bytes apart.
        if (i > 0 && m_stream.Tell() - last != ptrdiff_t{kEntrySize}) m_findings.OnDoubtful();
        last = m_stream.Tell();
      }
      Entry entry;
      if (!ReadEntry(entry)) {
        m_findings.OnDoubtful();
        is_faulty = true;
        break;
      }
      keep(i, entry);
    }
    // A section that was too short has already used up this keyword. Reading on would take the
    // trailer's dictionary for the start of a section.
    if (m_token == "trailer") break;
    shifted = 0;
  }
  QOX_REQUIRE(StringRef(m_token).StartsWith("trailer"), "Missing trailer.");
  if (is_faulty) mp_doc->misplaced.insert(named.begin(), named.end());  // the next update names them again
  if (m_token != "trailer") m_findings.OnDoubtful();
  if (m_findings && Overlap(std::move(parts))) m_findings.OnCorrupt();
  m_operand_stack.Clear();
  StartAtDepthZero();
  GetObj();
  QOX_REQUIRE(m_operand_stack.Size() == 1 && m_operand_stack.GetObjAt(0)->IsDict(),
              "Operator trailer expects a single dictionary");
  section.trailer = KeepTrailer(m_operand_stack.Pop(), is_newest);
  return section;
}

// Nearly all entries are written in the same way. Takes as many of them as come next, and fewer where the window of the
// stream ends.
size_t XRefParser::TakeUsualEntries(std::span<Entry> entries) {
  if (m_findings) return 0;  // they are worth a closer look
  m_stream.SkipWhile(kWhiteSpace.has);
  const unsigned char* const window = m_stream.PeekWindow(entries.size() * kEntrySize);
  // Without a window for all, a single entry is tried. If that fails too, the result is 0 and the
  // caller turns to ReadEntry.
  if (!window) return entries.size() > 1 ? TakeUsualEntries(entries.first(1)) : 0;
  const unsigned char* text = window;
  size_t taken = 0;
  for (uint64_t value, generation; taken < entries.size(); ++taken) {
    const unsigned char type = text[17];
    // The layout is 10 digits, a space, 5 digits, a space, the type and white space. Whatever
    // differs, or has too high a generation, is left for ReadEntry to judge.
    if (!ReadDigits(text, 10, value) || text[10] != ' ' || !ReadDigits(text + 11, 5, generation) || text[16] != ' ' ||
        (type != 'n' && type != 'f') || !kWhiteSpace(text[18]) || generation > UINT16_MAX)
      break;
    entries[taken] = {value, static_cast<uint16_t>(generation), static_cast<char>(type)};
    // With a line end of one byte, the next entry already starts at byte 19.
    text += kWhiteSpace(text[19]) ? kEntrySize : kEntrySize - 1;
  }
  // The copy is not looked at; reading it moves the stream behind the entries that were taken.
  unsigned char used[kMostUsual * kEntrySize];
  m_stream.ReadFromWindow(used, static_cast<size_t>(text - window));
  return taken;
}

bool XRefParser::ReadEntry(Entry& entry) {
  // A table may hold fewer entries than it says.
  if (!GetObj()) return false;
  // Checks the text of the last token, so it must run before the next GetObj replaces it. An
  // unusual length is just noted, but a sign or a point makes the entry corrupt.
  const auto is_whole = [this](size_t usual_size) {
    if (m_token.size() != usual_size) m_findings.OnDoubtful();
    return std::ranges::all_of(m_token, IsDigit);
  };
  QOX_REQUIRE(is_whole(10) && GetObj() && is_whole(5) && !GetObj() && (m_token == "n" || m_token == "f"),
              "Cross reference table is corrupt.");
  const uint64_t value = ToOffset(m_operand_stack.GetNumberAt(0));
  const int generation = m_operand_stack.GetNonNegativeIntAt(1);
  // Many say 65536 for free numbers. An object with such a generation would be lost to others after an update, as its
  // references stay.
  QOX_REQUIRE(generation <= UINT16_MAX || m_token == "f" || value == 0, "Cross reference table is corrupt.");
  // The cast turns the 65536 of a free number into 0.
  entry = {value, static_cast<uint16_t>(generation), m_token[0]};
  m_operand_stack.Clear();
  return true;
}

// The newest one is the document's; the others live as long as this parser.
Obj* XRefParser::KeepTrailer(Obj* trailer, bool is_newest) {
  // Either way the dictionary has an owner from here on, and the pointer that is returned only
  // borrows it.
  if (is_newest) {
    BindTrailer(trailer);
  } else {
    m_trailers.emplace_back(new Indirect(*mp_doc, trailer, 0, 0, 65535, Indirect::e_free, false));
  }
  return trailer;
}

// ReadTable takes true to mean that no newer section has named this number.
bool XRefParser::Store(uint64_t number, uint8_t state, uint64_t location, uint32_t generation) {
  GrowTo(number);
  return mp_doc->xref.Locate(number, state, location, generation);
}

XRefParser::Section XRefParser::ReadXRefStream(uint64_t offset, bool is_newest) {
  QOX_REQUIRE(ParseToKeyword(true).StartsWith("obj"), "Object header not found");
  QOX_REQUIRE(m_operand_stack.Size() == 2, "Operator obj expects two arguments");
  const auto number = static_cast<uint32_t>(m_operand_stack.GetNonNegativeIntAt(0));
  const auto generation = static_cast<uint16_t>(m_operand_stack.GetNonNegativeIntAt(1));
  QOX_REQUIRE(ParseToKeyword(true) == "stream", "PDF 1.5 XRef table is not a stream object");
  // Skips one line end, so that the data starts at the very next byte. Behind a lone CR, that byte
  // already belongs to the data.
  if (m_stream.Get() == '\r' && m_stream.Peek() == '\n') m_stream.Get();
  const auto data_offset = static_cast<uint64_t>(m_stream.Tell());
  QOX_REQUIRE(m_operand_stack.Size() == 1 && m_operand_stack.GetObjAt(0)->IsDict(),
              "Stream expects a dictionary as an argument");
  std::unique_ptr<Dict> dict(static_cast<Dict*>(m_operand_stack.Pop()));
  // The stream doubles as the trailer, since its dictionary holds keys such as Prev. It gets its
  // owner before the entries are read, as these may throw.
  Obj* stream = KeepTrailer(new FileStream(std::move(dict), data_offset, number, generation), is_newest);
  if (is_newest) m_newest_is_stream = mp_doc->has_xref_stream = true;

  const auto size = static_cast<uint64_t>(ToNonNegativeInt(stream->Get(N::Size).Value()->GetNumber()));
  const Obj& w = *stream->Get(N::W).Value();
  uint32_t widths[3];
  for (int i = 0; i < 3; ++i) widths[i] = static_cast<uint32_t>(ToNonNegativeInt(w.GetAt(i)->GetNumber()));
  QOX_REQUIRE(std::ranges::max(widths) <= kWidest, "Bad xref");
  // Must outlive the reader below, which draws from it.
  const std::unique_ptr<Filters::Filter> decoded = stream->GetDecodedStream();
  Filters::FilterReader data(*decoded);
  if (const Obj* index = stream->FindObj(N::Index)) {
    Subsections parts;
    // Pairs of first number and count: [0 3 10 2] stands for 0 to 2 and 10 to 11. An odd number at
    // the end is ignored.
    for (size_t i = 0; i + 1 < index->Size(); i += 2) {
      parts.emplace_back(ToNonNegativeInt(index->GetAt(i)->GetNumber()),
                         ToNonNegativeInt(index->GetAt(i + 1)->GetNumber()));
      ReadStreamEntries(data, widths, parts.back().first, parts.back().second);
    }
    if (m_findings && Overlap(std::move(parts))) m_findings.OnCorrupt();
  } else {
    ReadStreamEntries(data, widths, 0, size);
  }
  return {offset, 0, stream};
}

void XRefParser::ReadStreamEntries(Filters::FilterReader& data, const uint32_t (&widths)[3], uint64_t first,
                                   uint64_t count) {
  ExpectEntries(first, count);
  // With widths 1, 2 and 1, the entry 01 00 0F 00 is of type 1, at position 15, with generation 0.
  const size_t size = widths[0] + widths[1] + widths[2];
  const uint64_t end = first + count;
  for (uint64_t number = first; number < end; ++number) {
    unsigned char entry[3 * kWidest];
    // Where it is cut off, it lacks objects that the file may have.
    QOX_REQUIRE(data.Peek() >= 0 && data.Read(entry, size) == size, "Cross reference table is corrupt.");
    const unsigned char* at = entry;
    // Without a type field, every entry is in use.
    const auto type = widths[0] ? static_cast<uint8_t>(TakeField(at, widths[0])) : uint8_t{1};
    const uint64_t location = TakeField(at, widths[1]);
    const auto generation = static_cast<uint32_t>(TakeField(at, widths[2]));
    // For a compressed object this field is an index in its object stream, so the limit doesn't
    // apply.
    QOX_REQUIRE(generation <= UINT16_MAX || type != Indirect::e_in_use, "Cross reference table is corrupt.");
    if (type > Indirect::e_compressed) m_findings.OnDoubtful();
    if (number >= mp_doc->xref.GetSize()) GrowTo(std::min(number + kGrownAtOnce, end) - 1);
    // Only here is the location a position in the file; for a compressed object it is the number
    // of a stream, to which no header offset may be added.
    if (type == Indirect::e_in_use)
      Store(number, type, m_header_offset + location, generation);
    else  // other types stand for null
      Store(number, type <= Indirect::e_compressed ? type : uint8_t{Indirect::e_free}, location, generation);
  }
}

// Reports at most one finding about identifiers, as each return ends the check.
void XRefParser::CheckTrailers(const Obj& newest, const Obj& oldest) {
  if (m_newest_is_stream && m_findings.Level() <= 2) m_findings.Add(SyntaxFinding::xref_stream);
  const Obj* id = newest.FindObj(N::ID);
  if (!IsIdentifier(id)) return m_findings.Add(SyntaxFinding::no_identifier);
  if (m_findings.Level() >= 3 && (id->GetAt(0)->Size() == 0 || id->GetAt(1)->Size() == 0))
    return m_findings.Add(SyntaxFinding::empty_identifier);
  const Obj* old = oldest.FindObj(N::ID);
  // With a single section there is nothing to compare, and an older trailer without an identifier
  // is let pass.
  if (&newest == &oldest || !IsIdentifier(old)) return;
  for (size_t i = 0; i < 2; ++i)
    if (Bytes(*id->GetAt(i)) != Bytes(*old->GetAt(i))) return m_findings.Add(SyntaxFinding::identifiers_differ);
}

}  // namespace qox::SDF
