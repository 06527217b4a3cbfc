/*
 * Converts between the values of PDF entries and the texts of XFDF attributes. Each row of
 * kAttributes ties an attribute to an entry and a pair of functions, and callers walk the whole
 * table in either direction, so a further plain attribute needs only a row. A write function
 * returns an empty text when there is nothing to write, and a read function puts its result
 * straight into the dictionary. The helpers for numbers and text also serve callers outside the
 * table, such as those for lines and vertices.
 */
#include "forms/fdf/xfdf/XFDFAttributes.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/core/StringConcat.h"
#include "base/text/Unicode.h"
#include "base/text/XmlEscape.h"
#include "forms/fdf/xfdf/XMLNode.h"
#include "pdf/annot/ColorArray.h"
#include "sdf/objects/Lookup.h"

namespace qox::FDF {

using SDF::Obj;

namespace {

UString ToUString(const std::string& utf8) { return UString(StringRef(utf8)); }

void ReadText(Obj& annot, const char* key, const std::string& value) { annot.PutText(key, ToUString(value)); }
// WriteText writes strings and names alike, so the row has to say which of them is made on the way
// back.
void ReadName(Obj& annot, const char* key, const std::string& value) { annot.PutName(key, SDF::Key(value)); }

std::string WriteNumber(const Obj& value) { return value.IsNumber() ? FormatXFDFNumber(value.GetNumber()) : ""; }
// Text without a number is stored as 0, not left out, since ReadNumber doesn't tell the two apart.
void PutNumber(Obj& annot, const char* key, const std::string& value) { annot.PutNumber(key, ReadNumber(value)); }

std::string WriteBool(const Obj& value) { return !value.IsBool() ? "" : value.GetBool() ? "yes" : "no"; }
// Anything but "no" and "false" is true, even an empty text.
void ReadBool(Obj& annot, const char* key, const std::string& value) {
  annot.PutBool(key, value != "no" && value != "false");
}

std::string WriteList(const Obj& value) { return WriteNumbers(value); }
void ReadList(Obj& annot, const char* key, const std::string& value) { ReadNumbers(value, *annot.PutArray(key)); }

// The place of a word is its bit in /F: "print" has index 2 and so stands for 4. A word inserted
// before others would change the meaning of all that follow.
constexpr const char* kFlags[] = {"invisible", "hidden",   "print",  "nozoom",       "norotate",
                                  "noview",    "readonly", "locked", "togglenoview", "lockedcontents"};

std::string WriteFlags(const Obj& value) {
  // Goes through a signed type because a negative double can't be converted to an unsigned one
  // directly. 68 is 64 + 4, bits 6 and 2, and gives "print,readonly". Bits beyond the last word
  // are dropped.
  const auto flags = value.IsNumber() ? static_cast<uint32_t>(static_cast<int64_t>(value.GetNumber())) : 0;
  std::string text;
  for (size_t i = 0; i < std::size(kFlags); ++i) {
    if (!(flags & 1u << i)) continue;
    if (!text.empty()) text += ",";
    text += kFlags[i];
  }
  return text;
}
void ReadFlags(Obj& annot, const char* key, const std::string& value) {
  uint32_t flags = 0;
  // Each comma or space ends a word, so "print, readonly" has an empty one in between, which
  // matches nothing, like any unknown word. After the last word, begin is size() + 1 and the loop
  // ends. An empty text stores 0.
  for (size_t begin = 0; begin <= value.size();) {
    const size_t end = std::min(value.find_first_of(", ", begin), value.size());
    const std::string word = value.substr(begin, end - begin);
    const auto flag = std::ranges::find(kFlags, word);
    if (flag != std::end(kFlags)) flags |= 1u << (flag - kFlags);
    begin = end + 1;
  }
  annot.PutNumber(key, flags);
}

std::string WriteColor(const Obj& value) {
  // In PDF an empty array means no colour, and no colour has two components.
  if (PDF::CountComponents(&value) == 0 || PDF::CountComponents(&value) == 2) return {};
  const PDF::ColorPt rgb = PDF::ReadAsRGB(&value);
  const auto byte = [&rgb](int i) { return static_cast<int>(std::lround(255 * std::clamp(rgb[i], 0., 1.))); };
  return StringPrintf("#%02X%02X%02X", byte(0), byte(1), byte(2));
}
// One that is too short is none.
void ReadColor(Obj& annot, const char* key, const std::string& value) {
  uint32_t rgb = 0;
  if (value.size() != 7) return;
  // All six digits must be used up, or the entry stays as it was. "#FF8000" gives 1, 128/255 and
  // 0. WriteColor multiplies by 255 and rounds, so the same digits come out again.
  const auto [end, error] = std::from_chars(value.data() + 1, value.data() + 7, rgb, 16);
  if (error != std::errc() || end != value.data() + 7) return;
  Obj& color = *annot.PutArray(key);
  for (const int shift : {16, 8, 0}) color.PushBackNumber((rgb >> shift & 0xFF) / 255.0);
}

// Any name but "Group" counts as a reply, and ReadReplyType likewise stores "R" for all but
// "group".
std::string WriteReplyType(const Obj& value) {
  return !value.IsName() ? "" : value.IsName("Group") ? "group" : "reply";
}
void ReadReplyType(Obj& annot, const char* key, const std::string& value) {
  annot.PutName(key, value == "group" ? "Group" : "R");
}

std::string WriteSymbol(const Obj& value) { return !value.IsName() ? "" : value.IsName("P") ? "paragraph" : "none"; }
void ReadSymbol(Obj& annot, const char* key, const std::string& value) {
  annot.PutName(key, value == "paragraph" ? "P" : "None");
}

// Never empty, as whatever is unknown is left. WriteAttribute therefore decides which kinds get
// the attribute at all.
std::string WriteJustification(const Obj& value) {
  const double code = value.IsNumber() ? value.GetNumber() : 0;
  return code == 1 ? "centered" : code == 2 ? "right" : "left";
}
// Takes the words of redactions besides the usual ones. Any other word is 0, left.
void ReadJustification(Obj& annot, const char* key, const std::string& value) {
  const bool is_centered = value == "centered" || value == "Centered";
  annot.PutNumber(key, is_centered ? 1 : value == "right" || value == "Right-justified" ? 2 : 0);
}

// The annotation that it replies to, by name
std::string WriteReference(const Obj& value) {
  // A dictionary is the other annotation itself, of which /NM is written. Otherwise the value is
  // the name already, which is also what ReadText stores; nothing here looks up the annotation for
  // it.
  return value.IsDict() ? SDF::FindText(&value, SDF::N::NM).ConvertToUtf8() : WriteText(value);
}

// The order of the rows is the order in which attributes are written. The functions of a row must
// agree on the type of the entry, or a value that was read would be lost when it is written again.
constexpr XFDFAttribute kAttributes[] = {
    {"page", "Page", WriteNumber, PutNumber},
    {"rect", "Rect", WriteList, ReadList},
    {"flags", "F", WriteFlags, ReadFlags},
    {"name", "NM", WriteText, ReadText},
    {"date", "M", WriteText, ReadText},
    {"creationdate", "CreationDate", WriteText, ReadText},
    {"title", "T", WriteText, ReadText},
    {"subject", "Subj", WriteText, ReadText},
    {"color", "C", WriteColor, ReadColor},
    {"interior-color", "IC", WriteColor, ReadColor},
    {"unredacted-interior-color", "AFC", WriteColor, ReadColor},
    {"opacity", "CA", WriteNumber, PutNumber},
    {"icon", "Name", WriteText, ReadName},
    {"state", "State", WriteText, ReadText},
    {"statemodel", "StateModel", WriteText, ReadText},
    {"inreplyto", "IRT", WriteReference, ReadText},
    {"replyType", "RT", WriteReplyType, ReadReplyType},
    {"IT", "IT", WriteText, ReadName},
    {"rotation", "Rotate", WriteNumber, PutNumber},
    {"open", "Open", WriteBool, ReadBool},
    {"fringe", "RD", WriteList, ReadList},
    {"coords", "QuadPoints", WriteList, ReadList},
    {"callout", "CL", WriteList, ReadList},
    {"justification", "Q", WriteJustification, ReadJustification},
    {"overlay-text", "OverlayText", WriteText, ReadText},
    {"overlay-text-repeat", "Repeat", WriteBool, ReadBool},
    {"caption", "Cap", WriteBool, ReadBool},
    {"caption-style", "CP", WriteText, ReadName},
    {"leader-offset", "LLO", WriteNumber, PutNumber},
    {"leaderExtend", "LLE", WriteNumber, PutNumber},
    {"leaderLength", "LL", WriteNumber, PutNumber},
    {"symbol", "Sy", WriteSymbol, ReadSymbol},
    {"TextColor", "TextColor", WriteColor, ReadColor},
    {"FontSize", "FontSize", WriteNumber, PutNumber},
};

// Searched from both sides, and the first match wins, so an element or a subtype that stood here
// twice would hide its later row.
constexpr struct {
  const char *element, *subtype;
} kElements[] = {
    {"text", "Text"},
    {"link", "Link"},
    {"freetext", "FreeText"},
    {"line", "Line"},
    {"square", "Square"},
    {"circle", "Circle"},
    {"polygon", "Polygon"},
    {"polyline", "PolyLine"},
    {"highlight", "Highlight"},
    {"underline", "Underline"},
    {"squiggly", "Squiggly"},
    {"strikeout", "StrikeOut"},
    {"stamp", "Stamp"},
    {"caret", "Caret"},
    {"ink", "Ink"},
    {"sound", "Sound"},
    {"projection", "Projection"},
    {"redact", "Redact"},
    {"fileattachment", "FileAttachment"},
};

}  // namespace

std::span<const XFDFAttribute> GetXFDFAttributes() { return kAttributes; }

// Null is an ordinary answer: WriteXFDFAnnot skips such a kind, and WriteCustomAnnot looks for it.
const char* FindXFDFElement(StringRef subtype) {
  for (const auto& kind : kElements)
    if (StringRef(kind.subtype) == subtype) return kind.element;
  return nullptr;
}
const char* FindXFDFSubtype(StringRef element) {
  for (const auto& kind : kElements)
    if (StringRef(kind.element) == element) return kind.subtype;
  return nullptr;
}

std::string FormatXFDFNumber(double number) {
  constexpr int kDecimals = 4;
  char buffer[330];  // the longest one has 309 digits before its point
  // A finite number has a point here, where the cutting of zeros stops at the latest: "100.0000"
  // becomes "100." and then "100", and "12.5000" becomes "12.5".
  const char* end = std::to_chars(buffer, std::end(buffer), number, std::chars_format::fixed, kDecimals).ptr;
  while (end[-1] == '0') --end;
  if (end[-1] == '.') --end;
  const std::string text(buffer, static_cast<size_t>(end - buffer));
  // A tiny negative number is rounded to "-0.0000" and cut to "-0".
  return text == "-0" ? "0" : text;
}

double ReadNumber(const std::string& text) {
  double number = 0;
  // from_chars accepts neither blanks nor a plus in front. It stops at what doesn't fit, so "12pt"
  // gives 12, and it leaves the 0 when there is no number or one out of range.
  const size_t begin = std::min(text.find_first_not_of(" +"), text.size());
  std::from_chars(text.data() + begin, text.data() + text.size(), number);
  // from_chars also reads "inf" and "nan", which PDF has no numbers for.
  return std::isfinite(number) ? number : 0;
}

// Entries that are no numbers are written as 0, so the others keep their places and points stay
// whole.
std::string WriteNumbers(const Obj& array, bool in_points) {
  std::string text;
  for (size_t i = 0; array.IsArray() && i < array.Size(); ++i) {
    if (i > 0) text += in_points && i % 2 == 0 ? ";" : ",";
    text += array.GetAt(i)->IsNumber() ? FormatXFDFNumber(array.GetAt(i)->GetNumber()) : "0";
  }
  return text;
}

void ReadNumbers(const std::string& text, Obj& array) {
  constexpr char kBetween[] = " ,;\t\r\n";
  // Appends without clearing the array. A run of separators counts as one, so "1, 2;3" adds three
  // numbers, and a text without words adds none, which ReadBorder relies on. A word that is no
  // number adds 0.
  for (size_t begin = text.find_first_not_of(kBetween); begin < text.size();) {
    const size_t end = std::min(text.find_first_of(kBetween, begin), text.size());
    array.PushBackNumber(ReadNumber(text.substr(begin, end - begin)));
    begin = text.find_first_not_of(kBetween, end);
  }
}

static std::string GetSafeText(const Obj& value) {
  if (value.IsName()) {  // of bytes, which are UTF-8 in newer documents
    const StringRef bytes(value.GetName());
    return ToXMLSafeUtf8(UString(bytes, Uni::IsStrictUTF8(bytes) ? UString::e_src_utf8 : UString::e_src_ascii).View());
  }
  return value.IsString() ? ToXMLSafeUtf8(value.GetAsPDFText().View()) : std::string();
}

// Escaped already, unlike the result of WriteText, so it must not be escaped again.
std::string WriteValue(const Obj& value) { return XMLEscapeContent(GetSafeText(value)); }

std::string WriteText(const Obj& value) {
  std::string text = GetSafeText(value);
  // Readers of XML make line feeds of all line ends.
  for (size_t i = 0; (i = text.find('\r', i)) != text.npos;) {
    // Of a pair only the line feed is kept, and a lone carriage return is replaced: "a\r\nb\rc"
    // becomes "a\nb\nc".
    if (i + 1 < text.size() && text[i + 1] == '\n') {
      text.erase(i, 1);
    } else {
      text[i] = '\n';
    }
  }
  return text;
}

}  // namespace qox::FDF
