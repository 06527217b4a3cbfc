/*
 * Collects names, spans of sheets and files from the indexed records, so that they can be looked
 * up by number. FindSpan and FindFile take an entry's place in its list as its number, so the
 * constructor must keep the order of the records and drop none of them.
 */
#include "legacy/excel/file/OldReferences.h"

#include "legacy/excel/file/BiffText.h"

namespace qox::Legacy {

namespace {

std::string GetBuiltInName(const std::string& name) {
  constexpr const char* kNames[] = {"Consolidate_Area", "Auto_Open",      "Auto_Close",    "Extract",
                                    "Database",         "Criteria",       "Print_Area",    "Print_Titles",
                                    "Recorder",         "Data_Form",      "Auto_Activate", "Auto_Deactivate",
                                    "Sheet_Title",      "_FilterDatabase"};
  // The first character of a built-in name is an index into the list: 6 gives "_xlnm.Print_Area".
  // From 14 on the stored text itself stays behind the prefix.
  const size_t code = name.empty() ? 0 : static_cast<unsigned char>(name[0]);
  return "_xlnm." + (code < std::size(kNames) ? kNames[code] : name);
}

OldName ReadName(Bytes record) {
  constexpr uint16_t kHidden = 1, kBuiltIn = 1 << 5;
  ByteReader reader(record);
  OldName name;
  const auto flags = reader.Read<uint16_t>();
  reader.Skip(1);
  const size_t length = reader.Read<uint8_t>(), size = reader.Read<uint16_t>();
  reader.Skip(2);
  name.sheet = reader.Read<uint16_t>();
  reader.Skip(4);
  name.name = ReadText(reader, length);
  name.is_hidden = flags & kHidden;
  name.is_built_in = flags & kBuiltIn;
  if (name.is_built_in) name.name = GetBuiltInName(name.name);
  // The size covers the tokens alone; what is left of the record are their constants.
  name.formula.tokens = reader.ReadBytes(size);
  name.formula.constants = reader.ReadRest();
  return name;
}

OtherFile ReadFile(Bytes record) {
  constexpr uint16_t kOwn = 0x0401, kFunctions = 0x3A01;
  ByteReader reader(record);
  OtherFile file;
  const size_t sheets = reader.Read<uint16_t>();
  // These two bytes are either a mark or the length of the address, so they are only peeked at. A
  // record of 4 bytes has no room for an address of 0x0401 characters, which tells the two apart.
  const uint16_t length = reader.Peek<uint16_t>();
  if (record.size() <= 4 && (length == kOwn || length == kFunctions)) {
    file.kind = length == kOwn ? OtherFile::Kind::own : OtherFile::Kind::functions;
    return file;
  }
  file.kind = OtherFile::Kind::other;
  file.address = ReadLongText(reader);
  while (file.sheets.size() < sheets && !reader.AtEnd()) file.sheets.push_back(ReadLongText(reader));
  return file;
}

std::string ReadOtherName(Bytes record) {
  ByteReader reader(record, 6);
  return ReadShortText(reader);
}

}  // namespace

OldReferences::OldReferences(const BiffIndex& records) {
  for (const Bytes name : records.GetAll(BiffId::defined_name)) m_names.push_back(ReadName(name));
  for (const uint32_t place : records.GetPlaces(BiffId::other_sheets)) {
    std::vector<unsigned char> spans;
    records.Append(place, spans);  // a record may end within an entry
    ByteReader reader(spans);
    for (size_t left = reader.ReadCount<uint16_t>(6); left > 0; --left) {
      SheetSpan span;
      span.file = reader.Read<uint16_t>();
      span.first = reader.Read<int16_t>();
      span.last = reader.Read<int16_t>();
      m_spans.push_back(span);
    }
  }
  uint32_t number = 0;
  for (const Bytes file : records.GetAll(BiffId::other_file)) {
    m_files.push_back(ReadFile(file));
    // The other kinds keep 0: own, other, other get 0, 1, 2.
    if (m_files.back().kind == OtherFile::Kind::other) m_files.back().number = ++number;
  }
  // Names follow the file that they belong to.
  const std::vector<uint32_t>&files = records.GetPlaces(BiffId::other_file),
        &names = records.GetPlaces(BiffId::other_name);
  const std::vector<Bytes> bodies = records.GetAll(BiffId::other_name);
  // Both lists rise through the stream, so one pass will do: with files at 100 and 300, a name at
  // 200 stops at `file` 1 and goes to m_files[0]. A name in front of the first file is left out.
  for (size_t file = 0, name = 0; name < names.size(); ++name) {
    while (file < files.size() && files[file] < names[name]) ++file;
    if (file > 0) m_files[file - 1].names.push_back(ReadOtherName(bodies[name]));
  }
}

}  // namespace qox::Legacy
