/*
 * Carries the bytes of attached files and of sounds between annotations and the XML of XFDF. On
 * the way out, WriteFileAttributes describes what hangs on the annotation, and WriteFileData
 * writes its bytes as a data element of hexadecimal digits. On the way in, ReadFile chooses by the
 * element's name between ReadSound and ReadAttachment. Both get their stream from CreateStream,
 * which turns the text back into bytes and keeps the named filters if they can decode them. The
 * tables of sound attributes serve both directions, so a change there alters reading and writing
 * alike.
 */
#include "forms/fdf/xfdf/XFDFData.h"

#include <sstream>

#include "base/core/Exception.h"
#include "forms/fdf/xfdf/XFDFAttributes.h"
#include "io/streams/ReadAllBytes.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::FDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr struct { const char *attribute, *key; } kSoundNumbers[] = {{"bits", "B"}, {"channels", "C"}, {"rate", "R"}};

constexpr struct {
  const char *attribute, *name;
} kSoundEncodings[] = {{"raw", "Raw"}, {"signed", "Signed"}, {"mulaw", "muLaw"}, {"alaw", "ALaw"}};

// Takes the stream under F, and the one under UF when there is no F. ReadAttachment puts its
// stream under F, so what was read is found here again.
const Obj* FindFileStream(const Obj& annot) {
  const Obj* const files = SDF::FindDict(SDF::FindDict(&annot, "FS"), "EF");
  const Obj* const file = SDF::FindLive(files, N::F) ? SDF::FindLive(files, N::F) : SDF::FindLive(files, "UF");
  return file && file->IsStream() ? file : nullptr;
}
const Obj* FindSound(const Obj& annot) {
  const Obj* const sound = SDF::FindLive(&annot, "Sound");
  return sound && sound->IsStream() ? sound : nullptr;
}

// The names of the filters, with a comma between them
std::string GetFilters(const Obj& stream) {
  const Obj* const filters = SDF::FindLive(&stream, N::Filter);
  if (!filters || filters->IsName()) return filters ? filters->GetName() : "";
  std::string names;
  // An entry that is no name adds an empty text but keeps its comma, so the names after it hold
  // their places. What is neither a name nor an array gives an empty text.
  for (size_t i = 0; filters->IsArray() && i < filters->Size(); ++i)
    names += (i ? "," : "") + std::string(filters->GetAt(i)->IsName() ? filters->GetAt(i)->GetName() : "");
  return names;
}

// Its first part tells: all of it may be more than fits into memory.
bool IsReadable(const Obj& stream) {
  // Decoding stops after 16777216 bytes (1 << 24), or earlier where the data end. An exception up
  // to there means that the filters don't fit.
  constexpr size_t kEnough = 1 << 24;
  try {
    const auto data = stream.GetDecodedStream();
    size_t read = 0;
    for (size_t size; read < kEnough && (size = data->Size()) > 0; read += size) data->Consume(size);
    return true;
  } catch (const Common::Exception&) {
    return false;
  }
}

// A filter that the bytes don't fit isn't theirs. Where the encoding isn't told, plain texts stand as they are.
Obj& CreateStream(SDF::Document& doc, const XMLNode& element, const XMLNode& data) {
  const std::string *const encoding = data.FindAttribute("encoding"), *const type = element.FindAttribute("mimetype");
  const std::string text = data.GetText();
  // A told encoding decides alone; the MIME type counts just where none is told. Everything that
  // isn't text by this rule has to be hexadecimal, or ReadHex throws.
  const bool is_text = encoding ? *encoding == "ascii" || *encoding == "ASCII" : type && *type == "text/plain";
  const std::vector<unsigned char> bytes =
      is_text ? std::vector<unsigned char>(text.begin(), text.end()) : ReadHex(text);
  // The bytes go in as they came. If they are encoded, the Filter entry set below is what tells
  // readers so, which is why it can be taken away again without touching them.
  Obj& stream = *doc.CreateIndirectStream(bytes.data(), bytes.size(), nullptr);
  const std::string* const filter = data.FindAttribute("filter");
  if (!filter || filter->empty() || is_text) return stream;
  Obj& filters = *stream.PutArray(N::Filter);
  std::istringstream names(*filter);
  // The order of the names is the order of decoding: "ASCII85Decode,FlateDecode" becomes an array
  // of these two, and a single name an array of one.
  for (std::string name; std::getline(names, name, ',');) filters.PushBackName(SDF::Key(name));
  if (!IsReadable(stream)) stream.Erase(N::Filter);
  return stream;
}

void ReadSound(const XMLNode& element, const XMLNode& data, Obj& annot) {
  Obj& sound = CreateStream(annot.RequireDoc(), element, data);
  sound.PutName(N::Type, "Sound");
  for (const auto& [attribute, key] : kSoundNumbers) {
    const std::string* const value = element.FindAttribute(attribute);
    // A scratch array for the parsed numbers, of which the first counts. A missing attribute, or
    // one that yields no number, leaves the sound without that key.
    const SDF::ObjHolder numbers(new SDF::Array);
    if (value) ReadNumbers(*value, *numbers);
    if (numbers->Size()) sound.PutNumber(key, numbers->GetAt(0)->GetNumber());
  }
  // The comparison is exact, so an unknown encoding, or a known one in other case, sets no E.
  if (const std::string* const encoding = element.FindAttribute("encoding"))
    for (const auto& known : kSoundEncodings)
      if (*encoding == known.attribute) sound.PutName("E", known.name);
  annot.Put("Sound", &sound);
}

void ReadAttachment(const XMLNode& element, const XMLNode* data, Obj& annot) {
  Obj& file = *annot.RequireDoc().CreateIndirectDict();
  file.PutName(N::Type, "Filespec");
  if (const std::string* const name = element.FindAttribute("file")) {
    file.PutText(N::F, UString(StringRef(*name)));
    file.PutText("UF", UString(StringRef(*name)));
  }
  // The file specification is attached before the data are looked at, so an element without data
  // still leaves the annotation with its file name.
  annot.Put("FS", &file);
  if (!data) return;
  Obj& stream = CreateStream(annot.RequireDoc(), element, *data);
  file.PutDict("EF")->Put(N::F, &stream);
  if (const std::string* const type = element.FindAttribute("mimetype")) stream.PutName(N::Subtype, SDF::Key(*type));
  Obj& facts = *stream.PutDict("Params");
  for (const auto& [attribute, key] : {std::pair{"creation", "CreationDate"}, {"modification", "ModDate"}})
    if (const std::string* const date = element.FindAttribute(attribute)) facts.PutString(key, *date);
  const SDF::ObjHolder size(new SDF::Array);
  if (const std::string* const text = element.FindAttribute("size")) ReadNumbers(*text, *size);
  if (size->Size()) facts.PutNumber("Size", size->GetAt(0)->GetNumber());
}

}  // namespace

// Two digits make a byte, the first of them waiting in high: for "78 9c", 7 waits until 8 gives 16
// * 7 + 8 = 120, then 9 and c give 156. An empty text gives no bytes.
std::vector<unsigned char> ReadHex(const std::string& text) {
  std::vector<unsigned char> bytes;
  int high = -1;
  for (const char c : text) {
    if (std::isspace(static_cast<unsigned char>(c))) continue;
    // Setting bit 0x20 turns capital letters into small ones, so both cases are accepted.
    const int digit = c >= '0' && c <= '9'                     ? c - '0'
                      : (c | 0x20) >= 'a' && (c | 0x20) <= 'f' ? (c | 0x20) - 'a' + 10
                                                               : -1;
    QOX_REQUIRE(digit >= 0, "Invalid Hexadecimal string in file attachment.");
    if (high >= 0) bytes.push_back(static_cast<unsigned char>(16 * high + digit));
    high = high < 0 ? digit : -1;
  }
  // A digit still waiting here means that their number was odd, which is an error and not padded
  // with a zero.
  QOX_REQUIRE(high < 0, "Invalid Hexadecimal string in file attachment.");
  return bytes;
}

void WriteFileAttributes(XMLTextWriter& writer, const Obj& annot) {
  if (const Obj* const file = SDF::FindDict(&annot, "FS")) {
    // For the name UF goes before F, the other way round than for the stream, since UF is the
    // entry meant for Unicode names.
    const Obj* const name = SDF::FindLive(file, "UF") ? SDF::FindLive(file, "UF") : SDF::FindLive(file, N::F);
    if (name) writer.AddAttribute("file", WriteText(*name));
  }
  if (const Obj* const file = FindFileStream(annot)) {
    if (const Obj* const type = SDF::FindName(file, N::Subtype)) writer.AddAttribute("mimetype", WriteText(*type));
    const Obj* const facts = SDF::FindDict(file, "Params");
    for (const auto& [attribute, key] : {std::pair{"creation", "CreationDate"}, {"modification", "ModDate"}})
      if (const Obj* const date = SDF::FindLive(facts, key)) writer.AddAttribute(attribute, WriteText(*date));
    if (const Obj* const size = SDF::FindNumber(facts, "Size"))
      writer.AddAttribute("size", std::to_string(static_cast<int64_t>(size->GetNumber())));
  }
  if (const Obj* const sound = FindSound(annot)) {
    for (const auto& [attribute, key] : kSoundNumbers)
      if (const Obj* const value = SDF::FindNumber(sound, key))
        writer.AddAttribute(attribute, FormatXFDFNumber(value->GetNumber()));
    for (const auto& known : kSoundEncodings)
      if (SDF::HasName(sound, "E", known.name)) writer.AddAttribute("encoding", known.attribute);
  }
}

// An annotation with both a file and a sound gets the data of the file; one with neither gets no
// element.
void WriteFileData(XMLTextWriter& writer, const Obj& annot) {
  const Obj* const stream = FindFileStream(annot) ? FindFileStream(annot) : FindSound(annot);
  if (!stream) return;
  // What a filter needs besides its name has no place in XFDF.
  const bool is_stored = !SDF::FindLive(stream, N::DecodeParms) && SDF::FindLive(stream, N::Filter);
  // Bytes with a filter and no parameters go out still encoded, with the filter's name beside
  // them. In other cases they are decoded first and no filter is named, so that a reader never
  // gets encoded bytes that it lacks the parameters for.
  const std::vector<unsigned char> bytes =
      Filters::ReadAll(is_stored ? *stream->GetRawStream(true) : *stream->GetDecodedStream());
  // This is the number of bytes, not of digits: two digits are written for each byte.
  writer.AddAttribute("length", std::to_string(bytes.size()));
  if (is_stored) writer.AddAttribute("filter", GetFilters(*stream));
  writer.AddAttribute("encoding", "hex");
  writer.AddAttribute("MODE", "raw");  // as stored; "filtered" would be decoded text
  writer.WriteElement("data", [&bytes](Filters::FilterWriter& out) { out.WriteHex(bytes.data(), bytes.size()); });
}

// A sound without data changes nothing, whereas a file attachment is read even then, for its name.
void ReadFile(const XMLNode& element, Obj& annot) {
  const XMLNode* const data = element.FindChild("data");
  if (element.name == "sound" && data) ReadSound(element, *data, annot);
  if (element.name == "fileattachment") ReadAttachment(element, data, annot);
}

}  // namespace qox::FDF
