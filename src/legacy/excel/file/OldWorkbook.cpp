/*
 * Opens the workbook stream of a compound file, checks its version, decrypts it if it has a
 * password record, and reads what holds for all sheets. The steps build on one another: views of
 * records point into m_stream, so it must be final before ReadGlobals indexes it, and ReadSheets
 * and ReadPalette take their records from that index. Sheets get just their stretch of the stream
 * and an index of it. Colours and number codes are looked up later in what was read here.
 */
#include "legacy/excel/file/OldWorkbook.h"

#include <set>

#include "base/core/Exception.h"
#include "legacy/cfb/OldPassword.h"
#include "legacy/drawing/DrawingLook.h"

namespace qox::Legacy {

namespace {

constexpr uint16_t kExcel97 = 0x0600, kRc4 = 1;
constexpr size_t kBlock = 1024;

// The first eight come twice in front of those that a workbook may change.
constexpr uint32_t kColours[] = {0x000000, 0xFFFFFF, 0xFF0000, 0x00FF00, 0x0000FF, 0xFFFF00, 0xFF00FF, 0x00FFFF,
                                 0x800000, 0x008000, 0x000080, 0x808000, 0x800080, 0x008080, 0xC0C0C0, 0x808080,
                                 0x9999FF, 0x993366, 0xFFFFCC, 0xCCFFFF, 0x660066, 0xFF8080, 0x0066CC, 0xCCCCFF,
                                 0x000080, 0xFF00FF, 0xFFFF00, 0x00FFFF, 0x800080, 0x800000, 0x008080, 0x0000FF,
                                 0x00CCFF, 0xCCFFFF, 0xCCFFCC, 0xFFFF99, 0x99CCFF, 0xFF99CC, 0xCC99FF, 0xFFCC99,
                                 0x3366FF, 0x33CCCC, 0x99CC00, 0xFFCC00, 0xFF9900, 0xFF6600, 0x666699, 0x969696,
                                 0x003366, 0x339966, 0x003300, 0x333300, 0x993300, 0x993366, 0x333399, 0x333333};
constexpr size_t kFixedColours = 8;

ByteSpan ReadStream(const CompoundFile& file) {
  for (const StringRef name : {"Workbook", "Book"})
    if (const CompoundFile::Entry* stream = file.Find(name)) return file.Read(*stream);
  QOX_FAIL("Workbook stream not found!!");
}

// How many bytes of a record's body are never encrypted
size_t CountPlain(const Biff& record) {
  constexpr uint16_t kPlain[] = {BiffId::begin, BiffId::password, 0x00E1, 0x0194, 0x0195, 0x0196, 0x0138};
  if (record.id == BiffId::sheet) return 4;
  return std::ranges::find(kPlain, record.id) == std::end(kPlain) ? 0 : record.body.size();
}

ByteSpan Decrypt(const ByteSpan& stream, Bytes description, StringRef password) {
  QOX_REQUIRE(ByteReader(description).Read<uint16_t>() == kRc4,
              "The file is encrypted with an unsupported encryption type.");
  // The whole stream goes through the cipher, plain bytes included, so that its blocks keep their
  // places. The loop below then puts the plain bytes back.
  std::vector<unsigned char> plain = OldPassword(description.subspan(2), password).DecryptStream(stream.bytes, kBlock);
  Biff record;
  for (BiffReader reader(stream.bytes); reader.Next(record);) {
    // The walk is over the encrypted stream, where the heads are readable. With a sheet's body at
    // 100, begin is 96 and end 104: the head of 4 bytes and the place are copied back. The limit
    // at Tell serves bodies shorter than 4 bytes.
    const size_t body = reader.Tell() - record.body.size(), begin = body - 4, end = body + CountPlain(record);
    std::copy(stream.bytes.begin() + begin, stream.bytes.begin() + std::min(end, reader.Tell()), plain.begin() + begin);
  }
  return ByteSpan(std::move(plain));
}

}  // namespace

bool BeginsTooOldWorkbook(StringRef start) noexcept {
  // The sizes are given because the zeros within would end the strings.
  constexpr StringRef kBegins[] = {{"\x09\x00\x04\x00", 4},
                                   {"\x09\x02\x06\x00", 4},
                                   {"\x09\x04\x06\x00", 4},
                                   {"\x09\x08\x08\x00", 4}};  // of versions 2 to 5
  return std::ranges::any_of(kBegins, [start](StringRef begin) { return start.StartsWith(begin); });
}

OldWorkbook::OldWorkbook(CompoundFile file, StringRef password) : m_file(std::move(file)) {
  m_stream = ReadStream(m_file);
  BiffReader reader(m_stream.bytes);
  Biff record;
  QOX_REQUIRE(reader.Next(record) && record.id == BiffId::begin && record.Read().Read<uint16_t>() == kExcel97,
              kTooOldWorkbook);
  while (reader.Next(record) && record.id != BiffId::end)
    if (record.id == BiffId::password) {
      m_stream = Decrypt(m_stream, record.body, password);
      // The reader still walks the stream that was just replaced, so it must not go on.
      break;
    }
  ReadGlobals();
  ReadSheets();
  ReadPalette();
}

void OldWorkbook::ReadGlobals() {
  m_records = BiffIndex(m_stream.bytes);
  BiffReader reader(m_stream.bytes);
  Biff record;
  // Passes the `begin` of the globals, so that another one in the loop opens a part within them.
  reader.Next(record);
  // A place is where the head of a record begins, so it is taken before Next, and after SkipPart
  // has moved the reader.
  for (size_t place = reader.Tell(); reader.Next(record) && record.id != BiffId::end; place = reader.Tell()) {
    if (record.id == BiffId::begin) reader.SkipPart();
    if (record.id == BiffId::shared_texts) m_texts = SharedTextTable(m_stream.bytes, place);
    m_records.Add(record.id, place);
  }
  m_references = OldReferences(m_records);
  for (const Bytes format : m_records.GetAll(BiffId::number_format)) {  // of equal numbers the last one counts
    ByteReader reader(format);
    const auto number = reader.Read<uint16_t>();
    m_number_codes[number] = ReadLongText(reader);
  }
}

// No two sheets share records: each ends where the next one begins, wherever that leads in a damaged file.
void OldWorkbook::ReadSheets() {
  const Bytes stream = m_stream.bytes;
  std::vector<size_t> places;
  for (const Bytes body : m_records.GetAll(BiffId::sheet)) {
    ByteReader reader(body);
    OldSheet sheet;
    // Entry i of `places` belongs to m_sheets[i]. A place beyond the stream becomes its end and is
    // passed over below.
    places.push_back(std::min<size_t>(reader.Read<uint32_t>(), stream.size()));
    sheet.visibility = reader.Read<uint8_t>() & 3;
    sheet.kind = static_cast<OldSheet::Kind>(reader.Read<uint8_t>());
    sheet.name = ReadShortText(reader);
    m_sheets.push_back(std::move(sheet));
  }
  std::set<size_t> taken;
  std::vector<size_t> sorted = places;
  sorted.push_back(stream.size());
  std::ranges::sort(sorted);
  for (size_t i = 0; i < places.size(); ++i) {
    // Of several sheets at one place the first can get the records; the others stay without.
    if (places[i] >= stream.size() || !taken.insert(places[i]).second) continue;
    // With places 500 and 200 in 900 bytes, `sorted` is 200, 500, 900: the first sheet ends at
    // 900, the second at 500. The stream's size in the list ensures that there is a greater value.
    const size_t end = *std::ranges::upper_bound(sorted, places[i]);
    const Bytes records = stream.subspan(places[i], end - places[i]);
    if (BiffReader(records).PeekId() != BiffId::begin) continue;
    m_sheets[i].records = records;
    m_sheets[i].index = SheetIndex(records);
  }
}

void OldWorkbook::ReadPalette() {
  // Makes 64 colours: 0 to 7 are fixed, 8 to 63 start as the defaults and may be replaced, so the
  // third own colour becomes number 10.
  m_palette.assign(kColours, kColours + kFixedColours);
  m_palette.insert(m_palette.end(), std::begin(kColours), std::end(kColours));
  ByteReader own(m_records.GetLast(BiffId::palette));
  const size_t count = std::min(own.ReadCount<uint16_t>(4), std::size(kColours));
  for (size_t i = 0; i < count; ++i) {
    const auto red = own.Read<uint8_t>(), green = own.Read<uint8_t>(), blue = own.Read<uint8_t>();
    own.Skip(1);
    m_palette[kFixedColours + i] = uint32_t{red} << 16 | uint32_t{green} << 8 | blue;
  }
}

std::string OldWorkbook::FindNumberCode(uint16_t number) const {
  constexpr std::pair<uint16_t, const char*> kKnown[] = {
      {0, "General"},    {1, "0"},         {2, "0.00"},           {3, "#,##0"},
      {4, "#,##0.00"},   {9, "0%"},        {10, "0.00%"},         {11, "0.00E+00"},
      {12, "# ?/?"},     {13, "# ?\?/??"}, {14, "m/d/yyyy"},      {15, "d-mmm-yy"},
      {16, "d-mmm"},     {17, "mmm-yy"},   {18, "h:mm AM/PM"},    {19, "h:mm:ss AM/PM"},
      {20, "h:mm"},      {21, "h:mm:ss"},  {22, "m/d/yyyy h:mm"}, {45, "mm:ss"},
      {46, "[h]:mm:ss"}, {47, "mm:ss.0"},  {48, "##0.0E+0"},      {49, "@"}};
  // Codes of the file go before the known ones, even for the same number.
  const auto own = m_number_codes.find(number);
  if (own != m_number_codes.end()) return own->second;
  const auto* known = std::ranges::find(kKnown, number, &std::pair<uint16_t, const char*>::first);
  return known == std::end(kKnown) ? std::string() : known->second;
}

std::string OldWorkbook::GetNumberCode(uint16_t cell_format) const {
  // `cell_format` counts the records of that kind from 0; the number of the code begins at byte 2.
  return FindNumberCode(ByteFields(m_records.Get(BiffId::cell_format, cell_format)).Get<uint16_t>(2));
}

// Beyond the palette are those of the system: 65 the background of cells, 78 that of charts.
uint32_t OldWorkbook::GetColour(uint32_t index) const noexcept {
  constexpr uint32_t kWhite = 0xFFFFFF;
  if (index < m_palette.size()) return m_palette[index];
  return index == 65 || index == 78 ? kWhite : 0;
}

// 8 bits each of red, green and blue, or the number in the lowest
uint32_t OldWorkbook::GetDrawnColour(uint32_t colour) const noexcept {
  return colour & e_colour_by_number ? GetColour(colour & 0xFF) : ToRgb(colour);
}

}  // namespace qox::Legacy
