/*
 * Copies entries between a dictionary and the attributes of an XML element, led by tables of rows.
 * On writing, a value becomes text and is compared with the row's usual one; on reading, the text
 * becomes an object of the row's kind, and a missing attribute falls back to the usual one. Both
 * ways use the same row, so a changed table changes both.
 */
#include "forms/fdf/xfdf/EntryAttributes.h"

#include <charconv>

#include "forms/fdf/xfdf/XFDFAttributes.h"
#include "sdf/objects/Lookup.h"

namespace qox::FDF {

using SDF::Obj;

namespace {

// The value's own type decides first; kind only picks the words for a boolean and the separator of
// a list. An array 0 0 612 792 in a numbers row becomes 0,0,612,792.
std::string ToText(const Obj& value, EntryAttribute::Kind kind) {
  if (value.IsNumber()) return FormatExactNumber(value.GetNumber());
  if (value.IsBool())
    return kind == EntryAttribute::yes_no ? value.GetBool() ? "yes" : "no" : value.GetBool() ? "true" : "false";
  if (!value.IsArray()) return WriteText(value);
  std::string list;
  for (size_t i = 0; i < value.Size(); ++i) {
    if (i > 0) list += kind == EntryAttribute::names ? ' ' : ',';
    if (!value.GetAt(i)->IsArray()) list += ToText(*value.GetAt(i), kind);
  }
  return list;
}

void ReadList(const std::string& text, EntryAttribute::Kind kind, Obj& list) {
  if (kind == EntryAttribute::numbers) return ReadNumbers(text, list);
  for (const StringRef part : StringRef(text).Split(kind == EntryAttribute::names ? ' ' : ',')) {
    if (part.empty()) continue;
    kind == EntryAttribute::names ? list.PushBackName(part) : list.PushBackText(UString(part));
  }
}

void Read(const std::string& text, const EntryAttribute& row, Obj& dict) {
  switch (row.kind) {
    case EntryAttribute::text:
      dict.PutText(row.key, UString(StringRef(text)));
      break;
    case EntryAttribute::name:
      dict.PutName(row.key, SDF::Key(text));
      break;
    case EntryAttribute::number:
      dict.PutNumber(row.key, ReadNumber(text));
      break;
    case EntryAttribute::boolean:
      dict.PutBool(row.key, text == "true");
      break;
    case EntryAttribute::yes_no:
      dict.PutBool(row.key, text != "no" && text != "false");
      break;
    default:
      ReadList(text, row.kind, *dict.PutArray(row.key));
  }
}

}  // namespace

void WriteEntries(XMLTextWriter& writer, const Obj* dict, std::span<const EntryAttribute> rows) {
  for (const EntryAttribute& row : rows) {
    const Obj* const value = SDF::FindLive(dict, row.key);
    const std::string text = value ? ToText(*value, row.kind) : std::string();
    // Compared as text: a number 0.0 is formatted as 0 and left out when the usual one is 0. With
    // a null usual the attribute is written even if the entry is missing.
    if (!row.usual || (!text.empty() && text != row.usual)) writer.AddAttribute(row.attribute, text);
  }
}

void WriteEmpty(XMLTextWriter& writer, const char* element, const Obj* dict, std::span<const EntryAttribute> rows) {
  // Attributes go in before the element is started, as AddAttribute gathers them for the next
  // StartElement.
  WriteEntries(writer, dict, rows);
  writer.StartElement(element);
  writer.EndElement();
}

void ReadEntries(const XMLNode& element, Obj& dict, std::span<const EntryAttribute> rows) {
  for (const EntryAttribute& row : rows) {
    const std::string* const text = element.FindAttribute(row.attribute);
    if (text) {
      Read(*text, row, dict);
    } else if (row.usual && *row.usual) {
      Read(row.usual, row, dict);
    }
  }
}

std::string FormatExactNumber(double number) {
  char buffer[32];
  // Gives the shortest digits that read back as the same double, whatever the locale. A negative
  // zero equals 0 and is replaced, or it would come out as -0.
  return {buffer, std::to_chars(buffer, std::end(buffer), number == 0 ? 0 : number).ptr};
}

}  // namespace qox::FDF
