// A CMap that depends on others than the predefined ones is written anew, so that its document stands on its own.
#include <algorithm>
#include <charconv>

#include "base/core/FlexVector.h"
#include "io/codecs/Codecs.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/font/CMapStm.h"
#include "pdf/font/CMapText.h"
#include "pdf/font/LumosaResources.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Fnt {
namespace {

// The program comes from the decoded stream of the document, or, for a CMap without a stream
// object, from the resources by its name. If there is none the result is empty, and
// LeadingComments then finds nothing in it.
std::string ReadProgram(const CMapStm& cmap) {
  const SDF::Obj* stream = cmap.GetSDFObj();
  const auto program = stream ? stream->GetDecodedStream() : Resource::GetCMapStream(cmap.GetName());
  if (!program) return {};
  Filters::FilterReader reader(*program);
  FlexVector<unsigned char, 0> bytes;
  ReadAllBytes(reader, bytes);
  return StringRef(bytes.data(), bytes.size()).ToStdString();
}

// The lines of comments that a program begins with. There must be something behind them.
std::string_view LeadingComments(std::string_view program) {
  // Goes on to the first line that doesn't start with '%', or to "%%EndComments", which is left
  // out because ComposeProgram writes that line itself. From "%!PS\n%%EndComments\n..." it keeps
  // "%!PS\n". A program of nothing but comments gives an empty view, as does one whose last
  // comment has no line end.
  for (size_t line = 0; line < program.size();) {
    const std::string_view rest = program.substr(line);
    if (rest[0] != '%' || rest.starts_with("%%EndComments")) return program.substr(0, line);
    const size_t end = rest.find('\n');
    if (end == rest.npos) break;
    line += end + 1;
  }
  return {};
}

std::string SmallHex(uint32_t value, int digits) { return Hex(value, digits, true); }

// The shortest text that reads back as the same double, whatever the locale: 2.0 becomes "2". It
// has at most 24 characters, so the buffer is large enough.
std::string Number(double value) {
  char text[32];
  return {text, std::to_chars(text, text + sizeof text, value).ptr};
}

// Parentheses and backslashes get a backslash in front, so that none of them ends or nests the
// string: a(b is written as (a\(b).
std::string Literal(const SDF::Obj& string) {
  std::string text = "(";
  for (const char c : SDF::BytesOf(string)) {
    if (c == '(' || c == ')' || c == '\\') text += '\\';
    text += c;
  }
  return text + ')';
}

// Empty unless registry, ordering and supplement are all there with the right types, so that the
// program gets a complete dictionary or none.
std::string DescribeCollection(const SDF::Obj& stream) {
  const SDF::Obj* info = SDF::FindDict(&stream, SDF::N::CIDSystemInfo);
  const SDF::Obj* registry = SDF::FindLive(info, SDF::N::Registry);
  const SDF::Obj* ordering = SDF::FindLive(info, SDF::N::Ordering);
  const SDF::Obj* supplement = SDF::FindNumber(info, SDF::N::Supplement);
  if (!registry || !registry->IsString() || !ordering || !ordering->IsString() || !supplement) return {};
  return "/CIDSystemInfo 3 dict dup begin\n  /Registry " + Literal(*registry) + " def\n  /Ordering " +
         Literal(*ordering) + " def\n  /Supplement " + Number(supplement->GetNumber()) + " def\nend def\n\n";
}

}  // namespace

// Works from the top of the chain down: the parent is flattened first, so its tables already hold
// what the CMaps above it map when this one inherits them. The chain ends at a missing parent, a
// predefined one or one that isn't a CMapStm, and this becomes the parent here too. The header
// gets this CMap's comments before those of its parents.
void CMapStm::FlattenUseCMap(std::string* header) {
  if (header) {
    *header += LeadingComments(ReadProgram(*this));
    *header += '\n';
  }
  const auto* shared = dynamic_cast<const CMapStm*>(m_parent.get());
  if (!shared || IsPredefinedName(shared->GetName())) return;
  // Parents are shared and const, so a copy is flattened and the original stays as it was.
  CMapStm parent(*shared);
  parent.FlattenUseCMap(header);
  for (size_t i = 0; i < m_tables.size(); ++i) m_tables[i].Inherit(parent.m_tables[i]);
  m_code_spaces.insert(m_code_spaces.end(), parent.m_code_spaces.begin(), parent.m_code_spaces.end());
  m_parent = parent.m_parent;
}

std::vector<std::string> CMapStm::DescribeCodeSpaces() const {
  std::vector<CodeSpace> spaces = m_code_spaces;
  for (int32_t length = 1; spaces.empty() && length <= 4; ++length) {
    // The shift leaves ones in just as many bytes as the codes have: for length 2, 0xFFFFFFFF >>
    // 16 is 0xFFFF.
    if (!m_tables[length - 1].Empty()) spaces.push_back({length, 0, 0xFFFFFFFF >> 8 * (4 - length)});
  }
  std::vector<std::string> lines;
  for (const CodeSpace& space : spaces) {
    const int digits = 2 * space.length;
    std::string line = "  <" + SmallHex(space.first, digits) + "> <" + SmallHex(space.last, digits) + ">\n";
    lines.push_back(std::move(line));
  }
  // A flattened CMap may have the same code space as its parents. Sorting puts equal lines next to
  // each other, as std::unique needs them.
  std::sort(lines.begin(), lines.end());
  lines.erase(std::unique(lines.begin(), lines.end()), lines.end());
  return lines;
}

// Needs m_stream, whose dictionary describes the collection; WriteStream returns early without it.
std::string CMapStm::ComposeProgram(bool maps_to_cids, StringRef header) const {
  std::vector<std::string> singles, ranges;
  for (size_t i = 0; i < m_tables.size(); ++i) {
    const int digits = static_cast<int>(2 * (i + 1));
    const CMapTable& table = m_tables[i];
    // The value is computed for the first code of the line, not of the range: if a range maps 0x20
    // to 0x41, its line that starts at 0x22 gets 0x43.
    const auto target = [&](const CMapTable::Range& range, uint32_t code) {
      if (maps_to_cids) return std::to_string(table.FirstValue(range, code)) + '\n';
      std::string text = "<";
      for (const char16_t unit : table.TextBefore(range)) text += SmallHex(unit, 4);
      return text + SmallHex(range.ValueOf(code) & 0xFFFF, 4) + ">\n";
    };
    for (const CMapTable::Range& range : table.Ranges()) {
      if (range.first == range.last) {
        singles.push_back('<' + SmallHex(range.first, digits) + "> " + target(range, range.first));
        continue;
      }
      // The codes of a line have the same first byte.
      const uint32_t other_bytes = i ? 0xFFFFFFFF >> 8 * (4 - i) : 0xFF;
      // A two-byte range from 0x01F0 to 0x0210 becomes two lines, 0x01F0 to 0x01FF and 0x0200 to
      // 0x0210. The counter has 64 bits because a 32-bit one would go from 0xFFFFFFFF back to 0
      // and the loop wouldn't end.
      for (uint64_t first = range.first; first <= range.last;) {
        const auto code = static_cast<uint32_t>(first);
        const uint32_t last = std::min(range.last, code | other_bytes);
        ranges.push_back('<' + SmallHex(code, digits) + "> <" + SmallHex(last, digits) + "> " + target(range, code));
        first = uint64_t{last} + 1;
      }
    }
  }

  std::string program;
  if (!header.empty()) program = header.ToStdString() + "%%EndComments\n\n";
  program += "/CIDInit /ProcSet findresource begin\n\n12 dict begin\n\nbegincmap\n\n";
  if (m_parent) program += '/' + m_parent->GetName().ToStdString() + " usecmap\n\n";
  program += DescribeCollection(*m_stream);
  program += "/CMapName /" + SDF::GetEscapedNameText(SDF::Name(m_name)) + " def\n\n";
  program += std::string("/CMapType ") + (maps_to_cids ? '1' : '2') + " def\n\n";
  if (!m_is_horizontal) program += "/WMode 1 def\n\n";
  AppendTable(program, DescribeCodeSpaces(), "codespacerange");
  program += '\n';
  AppendTable(program, singles, maps_to_cids ? "cidchar" : "bfchar");
  AppendTable(program, ranges, maps_to_cids ? "cidrange" : "bfrange");
  return program + "endcmap\nCMapName currentdict /CMap defineresource pop\nend\nend\n\n%%EndResource\n%%EOF\n";
}

// The program is composed first, while m_stream still gives the collection. The new stream is
// filled in completely before the two objects trade their numbers.
void CMapStm::WriteStream(bool maps_to_cids, StringRef header) const {
  if (!m_stream) return;
  const std::string program = ComposeProgram(maps_to_cids, header);
  SDF::Document& doc = m_stream->RequireDoc();
  SDF::Obj& made =
      *doc.CreateIndirectStream(program.data(), program.size(), std::make_unique<Filters::FlateEncode>(nullptr));
  made.PutName(SDF::N::Type, "CMap");
  made.PutName(SDF::N::CMapName, m_name);
  // The dictionary has to name the same parent as the program, since a reader of this kind prefers
  // the dictionary's entry to "usecmap".
  if (m_parent) made.PutName(SDF::N::UseCMap, m_parent->GetName());
  for (const SDF::Key key : {SDF::Key(SDF::N::CIDSystemInfo), SDF::Key(SDF::N::WMode)}) {
    if (const SDF::Obj* value = m_stream->FindObj(key)) made.PutCopy(key, *value);
  }
  // Whatever refers to the old program now finds the new one.
  doc.Swap(m_stream->GetObjNum(), made.GetObjNum());
}

}  // namespace qox::PDF::Fnt
