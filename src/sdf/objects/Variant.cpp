// Objects as variants, the form in which JSON shows them. A text that begins with '|' is marked: "|N|Type" is a name,
// "|S||x" the string |x; with an 'h' in the mark, hexadecimal bytes follow.
#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "base/core/StringConcat.h"
#include "base/text/UString.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Nesting.h"
#include "sdf/objects/VariantForms.h"
#include "sdf/streams/FileStream.h"

namespace qox::SDF {
namespace {

// The lead byte tells how many continuation bytes must follow: C3 asks for one, E2 for two. A
// stray continuation byte, C0, C1 and anything above F4 can't lead.
bool IsUtf8(StringRef text) {
  for (const unsigned char *p = text.Bytes(), *end = p + text.size(); p != end;) {
    int more = *p < 0x80                  ? 0
               : *p >= 0xC2 && *p <= 0xDF ? 1
               : *p >= 0xE0 && *p <= 0xEF ? 2
               : *p >= 0xF0 && *p <= 0xF4 ? 3
                                          : -1;
    // Also refuses a sequence that the end cuts off: E2 82 as the last two bytes leaves 2, but the
    // lead needs itself and 2 more.
    if (more < 0 || end - p <= more) return false;
    for (++p; more; --more, ++p) {
      if ((*p & 0xC0) != 0x80) return false;
    }
  }
  return true;
}

// Even a plain name gets the hexadecimal form when it begins with '|', as it would otherwise be
// read as a mark. The test for an empty text has to stand before Front().
JSONValue NameForm(StringRef text, bool plain) {
  if (text.empty() || text.Front() == '|' || !IsUtf8(text)) return JSONValue(StringRef("|Nh|" + ToHex(text)));
  return JSONValue(plain ? text : StringRef("|N|" + text.ToStdString()));
}

// Text where the bytes come back from it, else the bytes themselves.
JSONValue StringForm(const Str& string) {
  std::string text = string.GetUTF8String();
  // Takes the same way through UString as FromVariant does, so the comparison shows what reading
  // would give. The bytes FE FF 00 41 read as "A" but come back as the single byte 41, so they are
  // written in hexadecimal.
  if (Str(UString(StringRef(text))).Bytes() != string.Bytes()) {
    return JSONValue(StringRef("|Sh|" + ToHex(string.Bytes())));
  }
  return JSONValue(StringRef(text.starts_with('|') ? "|S|" + text : text));
}

// Takes the mark off a text and says whether hexadecimal bytes follow.
bool TakeMark(StringRef* text) {
  if (text->Front() != '|') return false;
  // Splits at the first '|' after the leading one, so later ones stay in the text: "|S||x" gives
  // the mark "S" and the rest "|x". The letter of the kind isn't looked at here, as CreateEmpty
  // has already chosen by it.
  auto [mark, rest] = text->SubView(1).SplitAtChar('|');
  *text = rest;
  return mark.Contains('h');
}

Obj* CreateFromDict(const JSONValue& value, Document* doc) {
  JSONValue form = value.Get(kFormKey);
  StringRef marks = form.GetStringRef();
  if (marks.Contains('F')) return new FileStream(std::make_unique<Dict>(), 0, 0, 0);
  if (marks.Contains('I')) return nullptr;
  if (marks.Contains('X') && doc) {
    uint64_t number = GetCount(value, "obj");
    // Gives the document's own entry, not a new object. A number beyond the table, or a place
    // without an entry, falls through to an empty dictionary, as does a missing document.
    Indirect* entry = number < doc->xref.GetSize() ? *doc->xref.GetEntry(number) : nullptr;
    if (entry) return entry;
  }
  return new Dict;
}

// Chooses only the kind; FromVariant fills in the contents afterwards, going by that kind.
Obj* CreateEmpty(const JSONValue& value, Document* doc) {
  switch (value.GetType()) {
    case JSONValue::eArray:
      return new Array;
    case JSONValue::eDict:
      return CreateFromDict(value, doc);
    case JSONValue::eString:
      // Matches "|N|" and "|Nh|" alike. A name that was exported plain has no mark and so comes
      // back as a string.
      return value.GetStringRef().StartsWith("|N") ? static_cast<Obj*>(new Name("")) : new Str("");
    case JSONValue::eInt:
    case JSONValue::eDouble:
      return new Number(0);
    case JSONValue::eBool:
      return new Bool(false);
    default:
      return new Null;
  }
}

}  // namespace

std::string ToHex(StringRef bytes) { return StringConcat(ConcatPiece::HexBytes(bytes)); }

// Two digits make a byte, and an odd last one is dropped: "414" gives the single byte 41. What
// HexDigit answers with a negative value counts as 0.
std::string FromHex(StringRef digits) {
  const auto value = [](char c) { return std::max(HexDigit(c), 0); };
  std::string bytes(digits.size() / 2, '\0');
  for (uint32_t i = 0; i < bytes.size(); ++i) {
    bytes[i] = static_cast<char>(value(digits[2 * i]) << 4 | value(digits[2 * i + 1]));
  }
  return bytes;
}

uint64_t GetCount(const JSONValue& dictionary, StringRef key) {
  // The half makes the cast round to the nearest: 2.6 becomes 3.1 and then 3. Negative values, NaN
  // and those from 2^63 on give 0, and are sorted out before the cast, which would be undefined
  // for them.
  double value = dictionary.Get(key).GetDouble() + 0.5;
  return value >= 1 && value < 0x1p63 ? static_cast<uint64_t>(value) : 0;
}

// The high half is written only when it isn't zero: 0x100000005 becomes "offset_h" 1 and "offset"
// 5, which GetOffset joins again.
void PutOffset(JSONValue& dictionary, uint64_t offset) {
  if (offset > UINT32_MAX) dictionary.Put("offset_h", static_cast<double>(offset >> 32));
  dictionary.Put("offset", static_cast<double>(offset & UINT32_MAX));
}

uint64_t GetOffset(const JSONValue& dictionary) {
  return GetCount(dictionary, "offset_h") << 32 | GetCount(dictionary, "offset");
}

void Obj::ToVariant(JSONValue& out, const VariantExport* flags) const {
  if (IsIndirect()) return static_cast<const Indirect*>(this)->ToVariant(out, flags);
  switch (GetType()) {
    case e_null:
      out = JSONValue::Null();
      return;
    case e_bool:
      out = JSONValue(GetBool());
      return;
    case e_number:
      out = JSONValue(GetNumber());
      return;
    case e_name:
      out = NameForm(GetName(), flags && flags->plain_names);
      return;
    case e_string:
      out = StringForm(*static_cast<const Str*>(this));
      return;
    case e_stream:
      return static_cast<const FileStream*>(this)->ToVariant(out, flags);
    case e_array: {
      const Nesting level(*this);
      out.MakeArray();
      auto elements = static_cast<const Array*>(this)->Elements();
      for (uint32_t i = 0; i < elements.size(); ++i) {
        JSONValue element;
        elements[i]->ToVariant(element, flags);
        out.SetAt(i, std::move(element));
      }
      return;
    }
    case e_dict: {
      const Nesting level(*this);
      out.MakeDict();
      for (auto [key, value] : *static_cast<const Dict*>(this)) {
        JSONValue member;
        value->ToVariant(member, flags);
        // Keys are names by their place, so they go without a mark whatever the flags say; only
        // those that need hexadecimal bytes keep one, which FromVariant takes off again.
        out.Put(NameForm(key->Text(), true), std::move(member));
      }
      return;
    }
  }
}

// The object keeps its kind and reads the value as that kind; it never turns into another. Arrays
// and dictionaries are emptied first, so the value replaces the old contents and isn't merged with
// them.
void Obj::FromVariant(const JSONValue& value, Document* doc) {
  if (IsIndirect()) return static_cast<Indirect*>(this)->FromVariant(value, doc);
  StringRef text = value.GetStringRef();
  switch (GetType()) {
    case e_null:
      return;
    case e_bool:
      static_cast<Bool*>(this)->m_value = value.GetBool();
      return;
    case e_number:
      static_cast<Number*>(this)->m_value = value.GetDouble();
      return;
    case e_name: {
      bool is_hex = TakeMark(&text);
      return static_cast<Name*>(this)->Assign(is_hex ? StringRef(FromHex(text)) : text);
    }
    case e_string: {
      bool is_hex = TakeMark(&text);
      if (is_hex) return static_cast<Str*>(this)->Assign(StringRef(FromHex(text)));
      // Text is encoded anew here, while hexadecimal bytes above go in just as they are.
      return static_cast<Str*>(this)->Assign(UString(text));
    }
    case e_stream:
      return static_cast<FileStream*>(this)->FromVariant(value, doc);
    case e_array: {
      auto* array = static_cast<Array*>(this);
      array->Clear();
      for (uint32_t i = 0; i < value.ArraySize(); ++i) {
        Obj::PushBack(ObjHolder(CreateObjFromVariant(value.GetAt(i), doc)));
      }
      return;
    }
    case e_dict: {
      auto* dict = static_cast<Dict*>(this);
      dict->Clear();
      // A value that isn't a dictionary leaves this one empty.
      if (!value.GetDict()) return;
      for (const auto& [key, member] : *value.GetDict()) {
        ObjHolder object(CreateObjFromVariant(member, doc));
        StringRef name = key.GetStringRef();
        bool is_hex = TakeMark(&name);
        Obj::Put(is_hex ? Key(FromHex(name)) : Key(name), std::move(object));
      }
      return;
    }
  }
}

// Nested values come back here through FromVariant, one call for each member. The holder keeps the
// object until it is filled, and null from CreateEmpty is passed on to the caller.
Obj* CreateObjFromVariant(const JSONValue& value, Document* doc) {
  ObjHolder object(CreateEmpty(value, doc));
  if (object) object->FromVariant(value, doc);
  return object.release();
}

// Null when the text can't be parsed. There is no document, so a form marked 'X' becomes a plain
// dictionary.
Obj* CreateFromJSON(const UString& text) {
  uint32_t error_offset = 0;
  const char* error = nullptr;
  JSONValue value = JSONValue::ParseJSON(StringRef(text.ConvertToUtf8()), &error_offset, &error);
  return error ? nullptr : CreateObjFromVariant(value, nullptr);
}

}  // namespace qox::SDF
