// The XML form of object trees: an element a value, named after its kind, with the key of its entry as KEY.
#include <charconv>
#include <cmath>

#include "base/core/Exception.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/XMLTextWriter.h"
#include "sdf/streams/FileStream.h"
#include "sdf/streams/Indirect.h"

namespace qox::SDF {
namespace {

constexpr size_t kDeepestTree = 1000;  // references are followed, and a chain of them may be as long as the document
constexpr size_t kLongestText = 4095;  // anything longer is written in hexadecimal

bool IsPlainText(StringRef bytes) {
  if (bytes.size() > kLongestText) return false;
  for (unsigned char c : bytes.View()) {
    bool is_space = c == '\t' || c == '\n';  // readers make a line feed of a carriage return
    if ((c < 32 && !is_space) || c >= 127 || c == '"' || c == '&' || c == '<' || c == '>') return false;
  }
  return true;
}

void WriteValue(XMLTextWriter& out, StringRef element, StringRef value) {
  out.AddAttribute("VAL", value);
  out.StartElement(element);
  out.EndElement();
}

void WriteData(XMLTextWriter& out, StringRef element, Filters::Filter& data, bool as_hex) {
  out.AddAttribute("ENCODING", as_hex ? "HEX" : "ASCII");
  Filters::FilterReader reader(data);
  out.WriteElement(element, XMLTextWriter::FromFilter(reader, as_hex, false));
}

void WriteNumber(XMLTextWriter& out, double value) {
  double whole = std::trunc(value);
  if (std::abs(whole) <= INT32_MAX && AlmostEqual(value, whole)) {
    return WriteValue(out, "INT", std::to_string(static_cast<int32_t>(whole)));
  }
  char text[400];
  char* end = std::to_chars(text, text + sizeof text, value, std::chars_format::fixed, 6).ptr;
  WriteValue(out, "FIXED", StringRef(text, end - text));
}

void WriteString(XMLTextWriter& out, StringRef bytes) {
  Filters::ExtBufInputFilter data(bytes.Bytes(), bytes.size());
  WriteData(out, "STRING", data, !IsPlainText(bytes));
}

// Decoded where that gives plain text, else the bytes as they are, which need their filters again.
void WriteStreamData(XMLTextWriter& out, const FileStream& stream) {
  try {
    auto decoded = stream.GetDecodedStream();
    Filters::FilterReader reader(*decoded);
    unsigned char block[kLongestText + 1];
    StringRef text(block, reader.Read(block, sizeof block));
    if (IsPlainText(text)) {
      Filters::ExtBufInputFilter data(block, text.size());
      out.AddAttribute("MODE", "FILTERED");
      return WriteData(out, "DATA", data, false);
    }
    auto raw = stream.GetRawStream(true);
    out.AddAttribute("MODE", "RAW");
    WriteData(out, "DATA", *raw, true);
  } catch (const Common::Exception&) {  // the dictionary stands without its data
  }
}

}  // namespace

void Obj::WriteTree(XMLTextWriter& out, const char* key, std::set<const Obj*>& active) const {
  if (IsIndirect()) return IsFree() ? void() : GetDirect()->WriteTree(out, key, active);
  if (GetKind() == Kind::Dict && GetObjNum() == 0) return;
  if (IsContainer() && !active.insert(this).second) return;
  QOX_REQUIRE(active.size() <= kDeepestTree, "The object tree is too deep");
  if (key) out.AddAttribute("KEY", key);
  switch (GetType()) {
    case e_null:
      out.StartElement("NULL");
      return out.EndElement();
    case e_bool:
      return WriteValue(out, "BOOL", GetBool() ? "true" : "false");
    case e_number:
      return WriteNumber(out, GetNumber());
    case e_name:
      return WriteValue(out, "NAME", GetName());
    case e_string:
      return WriteString(out, static_cast<const Str*>(this)->Bytes());
    case e_array:
      out.StartElement("ARRAY");
      for (Obj* element : static_cast<const Array*>(this)->Elements()) element->WriteTree(out, nullptr, active);
      break;
    case e_dict:
    case e_stream:
      out.StartElement(IsDict() ? "DICT" : "STREAM");
      for (auto [name, value] : Entries()) value->WriteTree(out, name->c_str(), active);
      if (IsStream()) WriteStreamData(out, *static_cast<const FileStream*>(this));
      break;
  }
  out.EndElement();
  active.erase(this);
}

}  // namespace qox::SDF
