/*
 * Reads the property sets of an old office file and writes them as the property parts of a new
 * package. AddProperties fetches two streams, ReadSections cuts each into sections, and
 * PropertySet decodes a section into values and names, with the code page read ahead of everything
 * that needs it. Each value keeps a number and a text ready for output; an empty text means that
 * there is nothing to show. Append then picks values by tables of property numbers, while
 * AddUsersOwn goes through the users' own properties and takes their names from the file.
 */
#include "legacy/parts/OldProperties.h"

#include <algorithm>
#include <ctime>
#include <map>

#include "base/text/NumberFormat.h"
#include "base/text/XmlEscape.h"
#include "legacy/cfb/TextDecode.h"
#include "legacy/parts/OfficeParts.h"

namespace qox::Legacy {

namespace {

enum ValueType : uint16_t {
  int16 = 2,
  int32 = 3,
  real32 = 4,
  real64 = 5,
  wide_string = 8,
  boolean = 11,
  uint16 = 18,
  uint32 = 19,
  int64 = 20,
  uint64 = 21,
  bytes_text = 30,
  wide_text = 31,
  file_time = 64,
  vector = 0x1000,  // of the type in the lower bits; 12: each element has a type of its own
  variant = 12,
};

constexpr uint64_t kTicksOfSecond = 10'000'000, kUnixEpoch = 11'644'473'600;  // file times count from 1601 on

struct Value {
  uint16_t type = 0;
  int64_t number = 0;
  std::string text;  // empty: there is none
};

using Section = std::map<uint32_t, Value>;

// Ticks are tenths of a microsecond. 116'444'736'000'000'000 of them are 11'644'473'600 seconds
// and give "1970-01-01T00:00:00Z"; earlier times give an empty text, as do those that cannot be
// formatted.
std::string FormatTime(uint64_t ticks) {
  const uint64_t seconds = ticks / kTicksOfSecond;
  if (seconds < kUnixEpoch) return {};
  const auto time = static_cast<time_t>(seconds - kUnixEpoch);
  std::tm parts{};
  char text[40];
  if (!gmtime_r(&time, &parts) || !std::strftime(text, sizeof text, "%Y-%m-%dT%H:%M:%SZ", &parts)) return {};
  return text;
}

// The size counts characters of two bytes for wide_text but bytes for the other types. Both wide
// types are UTF-16 whatever the section's code page says. A text of nothing but blanks comes back
// empty, so it counts as missing.
std::string ReadText(ByteReader& reader, uint16_t type, uint32_t code_page) {
  const bool is_wide = type == wide_text || type == wide_string;
  // In 64 bits, so that doubling a damaged size near 2^32 does not overflow.
  const uint64_t size = uint64_t{reader.Read<uint32_t>()} * (type == wide_text ? 2 : 1);
  const std::string text = DecodeText(reader.ReadBytes(size), is_wide ? uint32_t{e_page_utf16} : code_page);
  const std::string clean = CleanText(text);
  return StringRef(clean).TrimStart(" \t\r\n").empty() ? std::string() : clean;
}

// Signed where its type is
template <class Number>
void SetNumber(Value& value, Number number) {
  // An unsigned value above the signed range turns negative here, but the text is made from the
  // original number and stays right.
  value.number = static_cast<int64_t>(number);
  value.text = std::to_string(number);
}

// Declared ahead because ReadValue and ReadElements call each other. With a `known_type` of 0 the
// type is read from the data; otherwise the data begin with the value itself.
Value ReadValue(ByteReader& reader, uint32_t code_page, uint16_t known_type = 0);

// Elements begin at multiples of four bytes.
void ReadElements(ByteReader& reader, uint32_t code_page, Value& value) {
  const uint16_t type = value.type & ~vector;
  for (size_t left = reader.ReadCount(4); left > 0 && !reader.AtEnd(); --left) {
    const size_t begin = reader.Tell();
    // Keeps the recursion one level deep, however the data are nested; elements read so far stay
    // in the text.
    if (type == variant && reader.Peek<uint16_t>() & vector) return;  // none stands in another one
    const std::string text = ReadValue(reader, code_page, type == variant ? 0 : type).text;
    // Fills up to four bytes, measured from the element's start: after 10 bytes the difference is
    // -10, whose lowest two bits are 2, so two bytes are skipped. The wrap of the unsigned
    // subtraction does no harm to these bits.
    reader.Skip((begin - reader.Tell()) & 3);
    if (text.empty()) continue;
    if (!value.text.empty()) value.text += "; ";
    value.text += text;
  }
}

Value ReadValue(ByteReader& reader, uint32_t code_page, uint16_t known_type) {
  Value value;
  // The type takes 32 bits in the file, of which the lower 16 tell it.
  value.type = known_type ? known_type : static_cast<uint16_t>(reader.Read<uint32_t>());
  switch (value.type) {
    case int16:
      // The value fills four bytes, so all are read and the upper two dropped.
      SetNumber(value, static_cast<int16_t>(reader.Read<uint32_t>()));
      break;
    case int32:
      SetNumber(value, reader.Read<int32_t>());
      break;
    case uint16:
    case uint32:
      SetNumber(value, reader.Read<uint32_t>());
      break;
    case int64:
      SetNumber(value, reader.Read<int64_t>());
      break;
    case uint64:
      SetNumber(value, reader.Read<uint64_t>());
      break;
    case boolean:
      // Just the lower 16 bits hold the truth value, and any that is not zero means true.
      value.number = reader.Read<uint32_t>() & 0xFFFF ? 1 : 0;
      value.text = value.number ? "true" : "false";
      break;
    case real32:
      value.text = FormatDouble(reader.Read<float>());
      break;
    case real64:
      value.text = FormatDouble(reader.Read<double>());
      break;
    case file_time:
      // The raw ticks are kept beside the text because a file time may also be a duration. Such a
      // one is too small for a date and has an empty text, and Append works from the number.
      value.number = reader.Read<int64_t>();
      value.text = FormatTime(static_cast<uint64_t>(value.number));
      break;
    case wide_string:
    case bytes_text:
    case wide_text:
      value.text = ReadText(reader, value.type, code_page);
      break;
    // Lists of texts or of mixed values become one text, joined by "; ". Other lists end in the
    // default case and stay empty, as does any unknown type.
    case vector | variant:
    case vector | bytes_text:
    case vector | wide_text:
      ReadElements(reader, code_page, value);
      break;
    default:
      break;
  }
  return value;
}

// Reads property 0, which has no type in front: a count, then number, size and name for each
// entry.
std::map<uint32_t, std::string> ReadNames(ByteReader reader, uint32_t code_page) {
  std::map<uint32_t, std::string> names;
  for (size_t left = reader.ReadCount(8); left > 0; --left) {
    const auto number = reader.Read<uint32_t>();
    const size_t begin = reader.Tell(), size = reader.Read<uint32_t>();
    // In UTF-16 the size counts characters, and entries are filled up to four bytes: a size of 3
    // means 4 + 6 bytes and two more to skip. In other code pages the size is in bytes and the
    // next entry follows at once.
    names[number] = CleanText(DecodeText(reader.ReadBytes(code_page == e_page_utf16 ? size * 2 : size), code_page));
    if (code_page == e_page_utf16) reader.Skip((begin - reader.Tell()) & 3);
  }
  return names;
}

constexpr size_t kMostShared = 10;  // values that share bytes are read as long as all have no more than so many times

struct PropertySet {
  explicit PropertySet(Bytes section) {
    ByteReader reader(section);
    reader.Skip(4);
    std::vector<std::pair<uint32_t, uint32_t>> places;
    for (size_t left = reader.ReadCount(8); left > 0; --left) {
      const auto number = reader.Read<uint32_t>();
      places.emplace_back(number, reader.Read<uint32_t>());
    }
    // All places are collected before any value is read, since the code page decides how texts are
    // decoded and may stand anywhere in the list.
    const auto page = std::ranges::find(places, 1u, &std::pair<uint32_t, uint32_t>::first);
    if (page != places.end()) {
      ByteReader value(section, page->second);
      // The page is stored as a signed 16-bit number, so UTF-8 arrives as -535, and the mask makes
      // it 65001 again. A page of 0 leaves the default.
      if (const int64_t stated = ReadValue(value, code_page).number & 0xFFFF) code_page = static_cast<uint32_t>(stated);
    }
    // Places may point at the same bytes many times, which would let a small section grow into a
    // huge result. A section of 1'000 bytes gives its values 10'000 bytes to read; when these are
    // used up, what was read until then is kept.
    size_t left = kMostShared * section.size();
    for (const auto& [number, place] : places) {
      ByteReader value(section, place);
      if (number == 0)
        names = ReadNames(value, code_page);
      else
        values[number] = ReadValue(value, code_page);
      const size_t used = value.Tell() - std::min<size_t>(place, section.size());
      if (used >= left) return;
      left -= used;
    }
  }

  uint32_t code_page = e_page_western;
  Section values;
  std::map<uint32_t, std::string> names;
};

// By the first four bytes of their identifiers
enum SectionKind : uint32_t { summary = 0xF29F85E0, document_summary = 0xD5CDD502, users_own = 0xD5CDD505 };

std::map<uint32_t, PropertySet> ReadSections(Bytes stream) {
  std::map<uint32_t, PropertySet> sections;
  ByteReader reader(stream, 24);
  for (size_t left = reader.ReadCount(20); left > 0; --left) {
    const auto kind = reader.Read<uint32_t>();
    reader.Skip(12);
    // A place behind the end becomes the end itself, because subspan must not start beyond the
    // stream; the section is then empty.
    const size_t place = std::min<size_t>(reader.Read<uint32_t>(), stream.size());
    const bool is_used = kind == summary || kind == document_summary || kind == users_own;
    // Of several sections of a kind the first one counts, and asking before the construction saves
    // decoding the others.
    if (is_used && !sections.contains(kind)) sections.emplace(kind, PropertySet(stream.subspan(place)));
  }
  return sections;
}

// Ties a property number to the element it becomes. Numbers have a meaning only within their
// section: 15 is Words in the one and Company in the other, hence separate tables.
struct Row {
  uint32_t number;
  const char* element;
};

constexpr Row kCore[] = {{2, "dc:title"},    {3, "dc:subject"},       {4, "dc:creator"},
                         {5, "cp:keywords"}, {6, "dc:description"},   {8, "cp:lastModifiedBy"},
                         {9, "cp:revision"}, {12, "dcterms:created"}, {13, "dcterms:modified"}};
constexpr Row kExtended[] = {{7, "Template"},    {10, "TotalTime"},   {14, "Pages"},      {15, "Words"},
                             {16, "Characters"}, {18, "Application"}, {19, "DocSecurity"}};
constexpr Row kMoreExtended[] = {{5, "Lines"},      {6, "Paragraphs"},         {11, "ScaleCrop"},
                                 {15, "Company"},   {16, "LinksUpToDate"},     {17, "CharactersWithSpaces"},
                                 {19, "SharedDoc"}, {22, "HyperlinksChanged"}, {23, "AppVersion"}};

// "11.0000": 16 bits each
std::string FormatVersion(int64_t version) {
  // 0x000B1234 gives "11.4660", as 0x1234 is 4660. The lower part is cut to 9999 to fit four
  // digits, and any major version from 12 on is written as "11.0000".
  const auto major = version >> 16 & 0xFFFF, minor = major < 12 ? std::min<int64_t>(version & 0xFFFF, 9999) : 0;
  char text[16];
  std::snprintf(text, sizeof text, "%d.%04d", static_cast<int>(std::min<int64_t>(major, 11)), static_cast<int>(minor));
  return text;
}

// Writes elements in the order of `rows`, not of the file, and leaves out those without a value or
// text.
void Append(std::string& xml, std::span<const Row> rows, const Section& values) {
  for (const Row& row : rows) {
    const auto found = values.find(row.number);
    if (found == values.end()) continue;
    const StringRef element = row.element;
    const Value& value = found->second;
    std::string text = value.text;
    // An editing time comes as a duration in ticks but is written in minutes, of 600'000'000 ticks
    // each: 36'000'000'000 become "60".
    if (element == "TotalTime" && value.type == file_time) text = std::to_string(value.number / 600'000'000);
    if (element == "AppVersion" && (value.type == int32 || value.type == uint32)) text = FormatVersion(value.number);
    if (text.empty()) continue;
    // The two dates of the core properties must state their format in this attribute; other
    // elements have none.
    const StringRef attribute = element.StartsWith("dcterms") ? " xsi:type=\"dcterms:W3CDTF\"" : "";
    xml += "<" + element.ToStdString() + attribute.ToStdString() + ">" + XMLEscape(text) + "</" +
           element.ToStdString() + ">";
  }
}

void Put(opc::Package& package, PartKind kind, const std::string& xml) {
  AddPart(package, kind).SetData(ByteSpan(std::vector<unsigned char>(xml.begin(), xml.end())));
}

// Types without a case here, such as unsigned and 64-bit numbers or lists, are written as strings
// from their text.
StringRef GetElement(uint16_t type) {
  switch (type) {
    case int16:
    case int32:
      return "vt:i4";
    case real32:
    case real64:
      return "vt:r8";
    case boolean:
      return "vt:bool";
    case file_time:
      return "vt:filetime";
    default:
      return "vt:lpwstr";
  }
}

void AddUsersOwn(opc::Package& package, const PropertySet& set) {
  std::string xml =
      "<Properties xmlns=\"http://schemas.openxmlformats.org/officeDocument/2006/custom-properties\" "
      "xmlns:vt=\"http://schemas.openxmlformats.org/officeDocument/2006/docPropsVTypes\">";
  for (const auto& [number, value] : set.values) {
    const auto name = set.names.find(number);
    // Numbers 0 and 1 are the names and the code page, not properties of the user. A value without
    // a name is left out, because the name is what identifies it to readers.
    if (number < 2 || name == set.names.end()) continue;
    const std::string element = GetElement(value.type).ToStdString();
    xml += "<property fmtid=\"{D5CDD505-2E9C-101B-9397-08002B2CF9AE}\" pid=\"" + std::to_string(number) + "\" name=\"" +
           XMLEscapeAttribute(name->second) + "\"><" + element + ">" + XMLEscape(value.text) + "</" + element +
           "></property>";
  }
  Put(package, PartKind::custom_properties, xml + "</Properties>");
}

}  // namespace

void AddProperties(opc::Package& package, const CompoundFile& file) {
  // The second name is split behind "\x05" because D is a hexadecimal digit and would otherwise
  // become part of the escape. The S of the first name is none, so that one can stay whole.
  const ByteSpan first = file.Read("\x05SummaryInformation"), second = file.Read(
                                                                  "\x05"
                                                                  "DocumentSummaryInformation");
  const auto sections = ReadSections(first.bytes), more = ReadSections(second.bytes);
  std::string core =
      "<cp:coreProperties xmlns:cp=\"http://schemas.openxmlformats.org/package/2006/metadata/core-properties\" "
      "xmlns:dc=\"http://purl.org/dc/elements/1.1/\" xmlns:dcterms=\"http://purl.org/dc/terms/\" "
      "xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\">";
  std::string extended =
      "<Properties xmlns=\"http://schemas.openxmlformats.org/officeDocument/2006/extended-properties\">";
  if (const auto set = sections.find(summary); set != sections.end()) {
    Append(core, kCore, set->second.values);
    Append(extended, kExtended, set->second.values);
  }
  if (const auto set = more.find(document_summary); set != more.end())
    Append(extended, kMoreExtended, set->second.values);
  // These two parts are written even if no property was found, then with an empty root element.
  // The custom one needs a section of its own in the second stream.
  Put(package, PartKind::core_properties, core + "</cp:coreProperties>");
  Put(package, PartKind::extended_properties, extended + "</Properties>");
  if (const auto set = more.find(users_own); set != more.end()) AddUsersOwn(package, set->second);
}

}  // namespace qox::Legacy
