// PDF syntax of every kind of object.
#include <array>

#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/SecurityHandler.h"
#include "sdf/objects/Nesting.h"
#include "sdf/streams/FileStream.h"
#include "sdf/streams/Indirect.h"

namespace qox::SDF {
namespace {

// Bytes that a name has as they are
constexpr auto kPlain = [] {
  std::array<bool, 256> is_plain{};
  for (unsigned char c = 33; c < 127; ++c) is_plain[c] = true;
  for (const unsigned char c : {'#', '%', '(', ')', '/', '<', '>', '[', ']', '{', '}'}) is_plain[c] = false;
  return is_plain;
}();

void WriteName(Filters::FilterWriter& out, const char* text) {
  out.WriteUChar('/');
  for (;;) {
    const char* run = text;
    while (kPlain[static_cast<unsigned char>(*text)]) ++text;
    if (text != run) out.WriteString(StringRef(run, text - run));
    if (!*text) return;
    out.WriteUChar('#');
    out.WriteHex(reinterpret_cast<const unsigned char*>(text++), 1);
  }
}

void WriteLiteral(Filters::FilterWriter& out, StringRef bytes) {
  out.WriteUChar('(');
  for (uint32_t i = 0; i < bytes.size(); ++i) {
    unsigned char c = bytes[i];
    if (c >= 32 && c < 127) {
      if (c == '(' || c == ')' || c == '\\') out.WriteUChar('\\');
      out.WriteUChar(c);
      continue;
    }
    out.WriteUChar('\\');
    if (c >= 8 && c <= 13 && c != 11) {
      out.WriteUChar("btn\0fr"[c - 8]);
      continue;
    }
    bool digit_follows = i + 1 < bytes.size() && bytes[i + 1] >= '0' && bytes[i + 1] <= '9';
    if (c >= 64 || digit_follows) out.WriteUChar('0' + (c >> 6));
    if (c >= 8 || digit_follows) out.WriteUChar('0' + (c >> 3 & 7));
    out.WriteUChar('0' + (c & 7));
  }
  out.WriteUChar(')');
}

void WriteHexadecimal(Filters::FilterWriter& out, StringRef bytes) {
  out.WriteUChar('<');
  out.WriteHex(bytes.Bytes(), bytes.size());
  out.WriteUChar('>');
}

// As the document's next save wants it; a string that belongs to no document is plain.
void WriteString(Filters::FilterWriter& out, const Str& string, const WriteContext* context) {
  const Indirect* owner = string.GetIndirect();
  const StringRef bytes = string.Bytes();
  if (!owner) return WriteLiteral(out, bytes);
  Document& doc = owner->GetDocument();
  if (doc.crypt.writing && (!context || context->encrypts_strings)) {
    std::vector<unsigned char> encrypted(bytes.Bytes(), bytes.Bytes() + bytes.size());
    const ObjId id = IdInFile(string, context);
    doc.crypt.writing->EncryptString(encrypted, id.number, id.generation);
    return WriteHexadecimal(out, StringRef(encrypted.data(), encrypted.size()));
  }
  context && context->hex_strings ? WriteHexadecimal(out, bytes) : WriteLiteral(out, bytes);
}

void WriteArray(Filters::FilterWriter& out, const Array& array, const WriteContext* context) {
  const Nesting level(array);
  out.WriteUChar('[');
  for (uint32_t i = 0; i < array.Size(); ++i) {
    if (i) out.WriteUChar(i > 1 && (i - 1) % 50 == 0 ? '\n' : ' ');  // lines stay short
    array[i]->Write(out, context);
  }
  out.WriteUChar(']');
}

void WriteEntry(Filters::FilterWriter& out, const Name& key, const Obj& value, const WriteContext* context) {
  WriteName(out, key.c_str());
  if (value.IsIndirect() || value.GetType() <= Obj::e_number) out.WriteUChar(' ');
  value.Write(out, context);
}

// Signatures are never encrypted, and stand in the file as others look for them.
bool IsSignature(const Dict& dict, const Name& key, const Obj& value) {
  return !value.IsIndirect() && value.IsString() && key.Text() == "Contents" && dict.FindObj("ByteRange");
}

void WriteDict(Filters::FilterWriter& out, const Dict& dict, const WriteContext* context) {
  const Nesting level(dict);
  out.WriteString("<<");
  for (auto [key, value] : dict) {
    if (!IsSignature(dict, *key, *value)) {
      WriteEntry(out, *key, *value, context);
      continue;
    }
    WriteName(out, key->c_str());
    WriteHexadecimal(out, static_cast<const Str*>(value)->Bytes());
  }
  out.WriteString(">>");
}

}  // namespace

ObjId IdInFile(const Obj& object, const WriteContext* context) {
  const uint32_t number = object.GetObjNum();
  if (!context || !context->new_numbers) return {number, object.GetGenNum()};
  return {(*context->new_numbers)[number], 0};
}

void WriteStreamDict(Filters::FilterWriter& out, const Dict& dict, uint64_t length, const WriteContext* context) {
  const Nesting level(dict);
  const StringRef length_key = "Length";
  bool is_written = false;
  auto write_length = [&] {
    out.WriteString("/Length ");
    out.WriteUInt64(length);
    is_written = true;
  };
  out.WriteString("<<");
  for (auto [key, value] : dict) {
    if (!is_written && !(key->Text() < length_key)) write_length();
    if (key->Text() != length_key) WriteEntry(out, *key, *value, context);
  }
  if (!is_written) write_length();
  out.WriteString(">>");
}

void Obj::Write(Filters::FilterWriter& out, const WriteContext* context) const {
  switch (GetKind()) {
    case Kind::Indirect: {
      const ObjId id = IdInFile(*this, context);
      if (id.number == 0) return out.WriteString("null");  // what the document doesn't have
      out.WriteUInt32(id.number);
      out.WriteUChar(' ');
      out.WriteUInt32(id.generation);
      return out.WriteString(" R");
    }
    case Kind::Null:
      return out.WriteString("null");
    case Kind::Bool:
      return out.WriteString(GetBool() ? "true" : "false");
    case Kind::Number:
    case Kind::StoredNumber:
    case Kind::OriginalNumber: {
      std::string original;
      if (context && context->original_numbers && context->original_numbers->Find(*this, &original)) {
        return out.WriteString(StringRef(original));
      }
      return GetKind() == Kind::Number ? out.WriteDouble(GetNumber()) : out.WriteExactDouble(GetNumber());
    }
    case Kind::String:
      return WriteString(out, *static_cast<const Str*>(this), context);
    case Kind::Array:
      return WriteArray(out, *static_cast<const Array*>(this), context);
    case Kind::Dict:
      return WriteDict(out, *static_cast<const Dict*>(this), context);
    case Kind::Stream:
      return static_cast<const FileStream*>(this)->Write(out, context);
    default:
      return WriteName(out, static_cast<const Name*>(this)->c_str());
  }
}

std::string GetEscapedNameText(const Obj& name) {
  Filters::MemoryFilter text(64, false);
  Filters::FilterWriter out(text);
  name.Write(out);
  out.Flush();
  return {reinterpret_cast<const char*>(text.GetBuffer()) + 1, text.Count() - 1};
}

}  // namespace qox::SDF
