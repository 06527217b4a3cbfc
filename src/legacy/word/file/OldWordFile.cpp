/*
 * Opens an old Word file and builds its text, so that an index into the text is a position as the
 * file's tables count it. The constructor loads the streams and decrypts them if needed, before a
 * table is read. Then it collects the pieces and sections, decodes the text and places the
 * formats. ReadText corrects the ends and widths of the pieces, so what relies on these has to
 * come after it. GetStory and GetPart later divide the one text into its stories.
 */
#include "legacy/word/file/OldWordFile.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "legacy/cfb/OldPassword.h"
#include "legacy/cfb/TextDecode.h"
#include "legacy/word/file/OldFonts.h"

namespace qox::Legacy {

namespace {

constexpr size_t kCipherBlock = 512, kClear = 68;  // the beginning of the main stream isn't encrypted
constexpr uint64_t kMostShared = 10;  // pieces may share bytes; more text than this many times the stream is an attack

// The entries of the table of pieces: first lists of modifiers, then the pieces
constexpr uint8_t kModifierList = 1, kPieces = 2;

// One unit a byte, as positions count them. Control characters mean the same in all code pages.
std::array<char16_t, 256> MakeUnits(uint32_t code_page) {
  std::array<char16_t, 256> units;
  for (size_t i = 0; i < units.size(); ++i) {
    const auto byte = static_cast<unsigned char>(i);
    const UString letter(
        StringRef(i < 0x80 ? std::string(1, static_cast<char>(i)) : DecodeText({&byte, 1}, code_page)));
    // Zero and bytes that the code page can't decode keep their own value, so each byte still
    // gives one unit.
    units[i] = i == 0 || letter.Empty() ? static_cast<char16_t>(i) : letter.GetAt(0);
  }
  return units;
}

// Old files have the second byte of a character first.
char16_t DecodePair(Bytes pair, uint32_t code_page) {
  // In code page 932 the bytes A0 82 become 82 A0, one kana. With a zero as the second byte, the
  // first is a character alone: 41 00 is the letter A.
  const unsigned char swapped[2] = {pair[1], pair[0]};
  const Bytes letter = swapped[0] ? Bytes(swapped) : Bytes(swapped).last(1);
  if (!swapped[0] && swapped[1] < 0x80) return swapped[1];
  const UString text(StringRef(DecodeText(letter, code_page)));
  return text.Empty() ? u'?' : text.GetAt(0);
}

}  // namespace

OldWordFile::OldWordFile(std::shared_ptr<const CompoundFile> file, StringRef password, uint32_t place)
    : m_file(std::move(file)), m_info(ByteReader(m_file->Read("WordDocument").bytes, place).ReadRest()) {
  m_main = m_file->Read("WordDocument");
  // Compared in 64 bits, as a large place plus 32 could wrap.
  QOX_REQUIRE(m_main.bytes.size() >= uint64_t{place} + 32, "The document has no text");
  m_data = m_file->Read("Data");
  // Before Word 97 the tables lie in the main stream, between all else.
  m_tables = m_info.IsWord97() ? m_file->Read(m_info.has_second_table ? "1Table" : "0Table") : m_main;
  if (m_info.is_encrypted) Decrypt(password, place);
  ReadPieces();
  ReadSections();
  ReadText();
  PlaceRuns(ReadFormats(OldWordTable::text_formats, false));
  PlaceParagraphs(ReadFormats(OldWordTable::paragraph_formats, true));
}

void OldWordFile::Decrypt(StringRef password, uint32_t place) {
  if (m_info.is_obfuscated) QOX_FAIL("XOR-obfuscated DOC files are not supported at this time.");
  if (!m_info.IsWord97()) QOX_FAIL("Encrypted Word95 DOC files are not supported at this time.");
  const OldPassword cipher(m_tables.bytes, password);
  std::vector<unsigned char> main = cipher.DecryptStream(m_main.bytes, kCipherBlock);
  // Decrypting garbles the part that was never encrypted, so it is copied back from the original.
  std::copy_n(m_main.bytes.begin(), std::min(kClear, main.size()), main.begin());
  m_main = ByteSpan(std::move(main));
  m_tables = ByteSpan(cipher.DecryptStream(m_tables.bytes, kCipherBlock));
  m_data = ByteSpan(cipher.DecryptStream(m_data.bytes, kCipherBlock));
  // The first reading of the info took in encrypted fields, so it is read again.
  m_info = OldWordInfo(m_main.bytes.subspan(place));
}

// Stories follow each other in the text. With lengths 100, 20 and 30 the third one is 120 to 150,
// or 120 to 130 if the text ends at 130. The sum has 64 bits so that damaged lengths can't wrap.
OldWordFile::Range OldWordFile::GetStory(Story story) const noexcept {
  uint64_t begin = 0;
  for (size_t i = 0; i < static_cast<size_t>(story); ++i) begin += m_info.story_lengths[i];
  const uint64_t end = begin + m_info.story_lengths[static_cast<size_t>(story)], size = m_text.size();
  return {static_cast<uint32_t>(std::min(begin, size)), static_cast<uint32_t>(std::min(end, size))};
}

OldWordFile::Range OldWordFile::GetPart(Story story, uint32_t begin, uint32_t end) const noexcept {
  const Range all = GetStory(story);
  // The end is cut first and the begin then held to it, so the range never runs backwards. In a
  // story from 120 to 150, the part 10 to 50 becomes 130 to 150.
  end = std::min(end, all.end - all.begin);
  return {all.begin + std::min(begin, end), all.begin + end};
}

Bytes OldWordFile::GetTable(OldWordTable table) const noexcept { return m_info.FindTable(m_tables.bytes, table); }

// A change is either the number of a list, or a modifier of 8 bits with an operand of 8.
Bytes OldWordFile::FindPieceModifiers(uint16_t change, const std::vector<Bytes>& lists) {
  if (change == 0) return {};
  // Odd values name a list by their upper 15 bits: 5 is list 2.
  if (change & 1) return change / 2u < lists.size() ? lists[change / 2] : Bytes();
  const auto code = static_cast<uint8_t>(change >> 1 & 0x7F), operand = static_cast<uint8_t>(change >> 8);
  const uint16_t today = TranslateOldCode(code, ModifierForm::older);
  if (today == 0) return {};
  auto modifier = std::make_unique<std::array<unsigned char, 3>>();
  // The change is written out as a list of one modifier, in the form that the file's other lists
  // have. 0x01AA is code 85 with operand 1: the bytes 35 08 01 in Word 97, 55 01 before.
  const size_t size = m_info.IsWord97() ? 3 : 2;
  if (m_info.IsWord97())
    *modifier = {static_cast<unsigned char>(today), static_cast<unsigned char>(today >> 8), operand};
  else
    *modifier = {code, operand, 0};
  // The result points into this array, which is held by pointer so that it stays in place as the
  // vector grows.
  m_short_changes.push_back(std::move(modifier));
  return Bytes(*m_short_changes.back()).first(size);
}

void OldWordFile::ReadPieces() {
  std::vector<Bytes> lists;
  ByteReader reader(GetTable(OldWordTable::pieces));
  while (reader.Peek<uint8_t>() == kModifierList) {
    reader.Skip(1);
    const auto size = reader.Read<int16_t>();
    // Leaves the file without pieces, which ReadText then reports as a document without text.
    if (size < 0) return;
    lists.push_back(reader.ReadBytes(static_cast<size_t>(size)));
  }
  if (reader.Read<uint8_t>() != kPieces) {  // all the text lies in one piece
    const uint32_t end = std::min<uint64_t>(m_info.text_end, m_main.bytes.size());
    if (end > m_info.text_begin) m_pieces.push_back({0, end - m_info.text_begin, m_info.text_begin, 1, {}});
    return;
  }
  const Plex pieces(reader.ReadBytes(reader.Read<uint32_t>()), 8);
  FormatBudget budget(*this);
  for (size_t i = 0; i < pieces.GetCount(); ++i) {
    const uint32_t begin = pieces.GetPosition(i), end = pieces.GetPosition(i + 1);
    // Keeps the pieces ascending and apart from each other, as ReadText appends them in this
    // order.
    if (end <= begin || (!m_pieces.empty() && begin < m_pieces.back().end)) continue;
    auto place = ByteFields(pieces[i]).Get<uint32_t>(2);
    const bool is_narrow = !m_info.IsWord97() || place >> 30 & 1;
    // Narrow pieces store twice their offset, with bit 30 as the mark: 0x40001000 lies at 0x800.
    if (m_info.IsWord97()) place = is_narrow ? (place & 0xBFFFFFFF) / 2 : place;
    const auto change = ByteFields(pieces[i]).Get<uint16_t>(6);
    m_pieces.push_back(
        {begin, end, place, uint8_t(is_narrow ? 1 : 2), budget.Take(FindPieceModifiers(change, lists), end - begin)});
  }
}

void OldWordFile::ReadText() {
  const uint32_t code_page = m_info.IsWord97() ? uint32_t{e_page_western} : FindCodePage(*this);
  const std::array<char16_t, 256> units = MakeUnits(code_page);
  const bool is_double_byte = !m_info.IsWord97() && IsDoubleByte(code_page);
  for (Piece& piece : m_pieces) {
    if (is_double_byte) piece.width = 2;
    // A single piece may count bytes up to here, so 1000 of them become 500 characters.
    if (is_double_byte && m_pieces.size() == 1) piece.end = piece.begin + (piece.end - piece.begin) / 2;
    const Bytes bytes = ByteFields(m_main.bytes).GetPart(piece.place, uint64_t{piece.end - piece.begin} * piece.width);
    // A piece that runs past the stream ends where its bytes do.
    piece.end = piece.begin + static_cast<uint32_t>(bytes.size() / piece.width);
    const uint64_t size = uint64_t{piece.end};
    // Must come before the text grows, since the begin of a damaged piece could ask for gigabytes
    // of spaces.
    QOX_REQUIRE(size <= kMostShared * m_main.bytes.size(), "The document is damaged");
    m_text.resize(piece.begin, u' ');  // what no piece covers
    if (piece.width == 1) {
      for (const unsigned char byte : bytes) m_text += units[byte];
    } else if (is_double_byte) {
      // An odd byte at the end is dropped.
      for (size_t i = 0; i + 1 < bytes.size(); i += 2) m_text += DecodePair(bytes.subspan(i, 2), code_page);
    } else if (!bytes.empty()) {
      m_text.resize(piece.end);
      std::memcpy(m_text.data() + piece.begin, bytes.data(), bytes.size() / 2 * 2);
    }
  }
  QOX_REQUIRE(!m_text.empty(), "The document has no text");
}

// A section without properties has all that is usual.
void OldWordFile::ReadSections() {
  const Plex sections(GetTable(OldWordTable::sections), 12);
  for (size_t i = 0; i < sections.GetCount(); ++i) {
    // The entry has the offset of the properties in the main stream, where a size of 16 bits
    // precedes them.
    ByteReader reader(m_main.bytes, ByteFields(sections[i]).Get<uint32_t>(2));
    const auto size = reader.Read<int16_t>();
    const uint32_t end = sections.GetPosition(i + 1);
    // Sections are told apart by their ends alone, so one that doesn't end behind the last is left
    // out.
    if (!m_sections.empty() && end <= m_sections.back().end) continue;
    m_sections.push_back({end, size > 0 ? reader.ReadBytes(static_cast<size_t>(size)) : Bytes()});
  }
}

}  // namespace qox::Legacy
