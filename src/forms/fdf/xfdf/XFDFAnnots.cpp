/*
 * Turns an annotation dictionary into one XML element, and fills a dictionary from such an
 * element. Plain entries go through the table of GetXFDFAttributes both ways, while borders, line
 * ends, rich text and pictures, which don't match one attribute each, have code of their own.
 * Attributes belong to the element that is started next, so WriteElement calls what adds them
 * before StartElement, and what writes children after it. Reading stores the subtype first, then
 * attributes, then children, as later steps look at what earlier ones stored.
 */
#include "forms/fdf/xfdf/XFDFAnnots.h"

#include <algorithm>
#include <cmath>

#include "annots/text/FreeText.h"
#include "base/core/Exception.h"
#include "base/core/StringConcat.h"
#include "base/text/XmlEscape.h"
#include "base/values/CSSStyle.h"
#include "forms/fdf/appearances/AnnotPicture.h"
#include "forms/fdf/xfdf/AppearanceXML.h"
#include "forms/fdf/xfdf/MeasureXML.h"
#include "forms/fdf/xfdf/XFDFActions.h"
#include "forms/fdf/xfdf/XFDFAttributes.h"
#include "forms/fdf/xfdf/XFDFData.h"
#include "io/streams/ExtBufInputFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::FDF {

using SDF::N;
using SDF::Obj;

namespace {

// Redactions name the sides of their text in other words, and may have their colour elsewhere.
std::string WriteAttribute(const XFDFAttribute& row, const Obj& dict) {
  // For a redaction, /OC goes before /C, as ReadXFDFAnnot keeps the outline's colour there. /C is
  // used only when /OC is no array.
  const bool is_redaction = SDF::HasName(&dict, N::Subtype, "Redact"), is_color = StringRef(row.key) == "C";
  const Obj* const own_color = is_redaction && is_color ? SDF::FindArray(&dict, N::OC) : nullptr;
  const Obj* const value = own_color ? own_color : SDF::FindLive(&dict, row.key);
  if (!value) return {};
  // Only free text and redactions give their /Q; for other kinds it is dropped even when present.
  // A /Q that is no number counts as 0, which is left.
  if (StringRef(row.key) != "Q") return row.write(*value);
  if (!is_redaction) return SDF::HasName(&dict, N::Subtype, "FreeText") ? row.write(*value) : std::string();
  const double side = value->IsNumber() ? value->GetNumber() : 0;
  return side == 1 ? "Centered" : side == 2 ? "Right-justified" : "Left-justified";
}

// An empty text means nothing to write, so a value that its row can't express leaves no attribute
// behind. Pop-ups come through here too, from WriteChildren.
void WriteAttributes(XMLTextWriter& writer, const Obj& dict) {
  for (const XFDFAttribute& row : GetXFDFAttributes()) {
    const std::string text = WriteAttribute(row, dict);
    if (!text.empty()) writer.AddAttribute(row.name, text);
  }
}
// Goes by the table and not by the element, so attributes without a row are passed over here.
void ReadAttributes(const XMLNode& element, Obj& dict) {
  for (const XFDFAttribute& row : GetXFDFAttributes())
    if (const std::string* const value = element.FindAttribute(row.name)) row.read(dict, row.key, *value);
}

// The letters are those of /S in /BS. Clouds are missing because they are kept in /BE and handled
// apart.
constexpr struct {
  const char *name, *letter;
} kBorderStyles[] = {{"solid", "S"}, {"dash", "D"}, {"bevelled", "B"}, {"inset", "I"}, {"underline", "U"}};

// /BS, or else /Border, and /BE
void WriteBorder(XMLTextWriter& writer, const Obj& annot) {
  // /BS wins: /Border is looked up only without it, so what follows never mixes the two.
  const Obj* const style = SDF::FindDict(&annot, N::BS);
  const Obj* const border = style ? nullptr : SDF::FindArray(&annot, N::Border);
  const Obj* const effect = SDF::FindDict(&annot, "BE");
  const bool is_cloudy = SDF::HasName(effect, N::S, "C");
  // In /Border the width stands third and the dashes fourth, after two corner radii: [0 0 2 [3 1]]
  // gives a width of 2, the style "dash" and dashes of "3,1".
  const Obj* const width = style                          ? SDF::FindNumber(style, N::W)
                           : border && border->Size() > 2 ? border->GetAt(2)
                                                          : nullptr;
  const Obj* const dashes = style                          ? SDF::FindArray(style, N::D)
                            : border && border->Size() > 3 ? border->GetAt(3)
                                                           : nullptr;
  if (width && width->IsNumber()) writer.AddAttribute("width", FormatXFDFNumber(width->GetNumber()));
  // /Border has no name for its style, so the dashes decide. With /BS the name stays null until
  // the loop finds its letter.
  const char* name = border && dashes ? "dash" : border ? "solid" : nullptr;
  for (const auto& known : kBorderStyles)
    if (SDF::HasName(style, N::S, known.letter)) name = known.name;
  // Beside another style, the intensity tells of the clouds.
  if (is_cloudy && (!name || StringRef(name) == "solid" || !SDF::FindNumber(effect, N::I))) name = "cloudy";
  // Dashes with clouds of intensity 2 give the style "dash" and the intensity "2", from which
  // ReadBorder makes both again. Without an intensity nothing else would tell of the clouds, so
  // "cloudy" takes the place of "dash".
  if (name) writer.AddAttribute("style", name);
  if (dashes && dashes->IsArray()) writer.AddAttribute("dashes", WriteNumbers(*dashes));
  if (const Obj* const intensity = is_cloudy ? SDF::FindNumber(effect, N::I) : nullptr)
    writer.AddAttribute("intensity", FormatXFDFNumber(intensity->GetNumber()));
}

// Makes /BS and /BE only as attributes ask for them, and never a /Border.
void ReadBorder(const XMLNode& element, Obj& annot) {
  if (const std::string* const name = element.FindAttribute("style")) {
    for (const auto& known : kBorderStyles)
      if (*name == known.name) SDF::GetOrCreateDict(annot, N::BS).PutName(N::S, known.letter);
    if (*name == "cloudy") SDF::GetOrCreateDict(annot, "BE").PutName(N::S, "C");
  }
  const auto read_number = [&](const char* attribute, N group, const char* key) {
    const std::string* const value = element.FindAttribute(attribute);
    if (!value) return;
    // Read as a list to tell a missing number from 0: a width of "0" is stored, while an empty one
    // doesn't even make the dictionary.
    const SDF::ObjHolder numbers(new SDF::Array);
    ReadNumbers(*value, *numbers);
    if (numbers->Size()) SDF::GetOrCreateDict(annot, group).PutNumber(key, numbers->GetAt(0)->GetNumber());
  };
  read_number("width", N::BS, "W");
  read_number("intensity", N::BE, "I");
  // An intensity alone means clouds, also beside "dash", so /BE gets its /S here whichever
  // attribute made it.
  if (Obj* const effect = SDF::FindDict(&annot, N::BE)) effect->PutName(N::S, "C");
  if (const std::string* const dashes = element.FindAttribute("dashes"))
    ReadNumbers(*dashes, *SDF::GetOrCreateDict(annot, N::BS).PutArray(N::D));
}

// The ends of a line have an attribute each, and share an entry.
void WriteLine(XMLTextWriter& writer, const Obj& annot) {
  // [10 20 30 40] becomes "10,20;30,40", which is cut at its semicolon into "10,20" and "30,40".
  // With four entries there is exactly one semicolon.
  if (const Obj* const line = SDF::FindArray(&annot, N::L); line && line->Size() == 4) {
    const std::string numbers = WriteNumbers(*line, true);
    writer.AddAttribute("start", numbers.substr(0, numbers.find(';')));
    writer.AddAttribute("end", numbers.substr(numbers.find(';') + 1));
  }
  const Obj* const endings = SDF::FindLive(&annot, "LE");
  // A single name, as ReadLine stores it for free text, is the head. Of an array, entries after
  // the second are ignored.
  if (endings && endings->IsName()) writer.AddAttribute("head", endings->GetName());
  constexpr const char* kEnds[] = {"head", "tail"};
  for (size_t i = 0; endings && endings->IsArray() && i < std::min<size_t>(endings->Size(), 2); ++i)
    writer.AddAttribute(kEnds[i], WriteText(*endings->GetAt(i)));
  if (const Obj* const offset = SDF::FindArray(&annot, "CO"); offset && offset->Size() == 2) {
    const std::string numbers = WriteNumbers(*offset);
    writer.AddAttribute("caption-offset-h", numbers.substr(0, numbers.find(',')));
    writer.AddAttribute("caption-offset-v", numbers.substr(numbers.find(',') + 1));
  }
}

void ReadLine(const XMLNode& element, Obj& annot) {
  const std::string *const start = element.FindAttribute("start"), *const end = element.FindAttribute("end");
  // ReadNumbers splits at commas and semicolons alike, so the joined text gives four numbers in
  // order. One end without the other makes no line.
  if (start && end) ReadNumbers(*start + "," + *end, *annot.PutArray("L"));
  const std::string* const across = element.FindAttribute("caption-offset-h");
  const std::string* const up = element.FindAttribute("caption-offset-v");
  if (across || up) {
    Obj& offset = *annot.PutArray("CO");
    // The entry is a pair, so a missing half counts as 0: a vertical offset of 5 alone gives [0
    // 5].
    for (const std::string* const part : {across, up}) offset.PushBackNumber(part ? ReadNumber(*part) : 0);
  }
  const std::string *const head = element.FindAttribute("head"), *const tail = element.FindAttribute("tail");
  if (!head && !tail) return;
  // Free text with a head gets one plain name, and a tail is dropped. This needs /Subtype, which
  // ReadXFDFAnnot puts before it calls here.
  if (SDF::HasName(&annot, N::Subtype, "FreeText") && head) {
    annot.PutName("LE", SDF::Key(*head));
    return;
  }
  // The place in the array tells which end is meant, so a missing one must be filled: a tail of
  // "OpenArrow" alone gives [/None /OpenArrow].
  Obj& endings = *annot.PutArray("LE");
  for (const std::string* const ending : {head, tail})
    endings.PushBackName(ending ? SDF::Key(*ending) : SDF::Key("None"));
}

// Rich text is markup only when it is sound by itself: it must not break out of its element.
void WriteRichText(XMLTextWriter& writer, const std::string& text) {
  // What goes out is made anew from the parsed tree, not copied from the entry. Where parsing
  // throws, the whole text is escaped and travels as plain characters. Both results are ready for
  // XML, hence the false below, where plain text is passed with true.
  std::string markup;
  try {
    Filters::ExtBufInputFilter source(reinterpret_cast<const unsigned char*>(text.data()), text.size());
    Filters::FilterReader reader(source);
    XMLNode root;
    root.children.push_back(ParseXML(reader));
    markup = root.GetMarkup();
  } catch (const std::exception&) {
    markup = XMLEscape(text);
  }
  writer.WriteTextElement("contents-richtext", markup, false);
}

// Empty for a missing entry as well as for one that is neither string nor name, so callers need a
// single test.
std::string FindText(const Obj& annot, const char* key) {
  const Obj* const text = SDF::FindLive(&annot, key);
  return text ? WriteText(*text) : std::string();
}

// Other programs know the text of a box by it: without one, it is made from what the text looks like.
std::string GetDefaultStyle(const Obj& annot) {
  // An own /DS is returned for any kind of annotation, but only free text gets one made for it.
  const std::string own = FindText(annot, "DS");
  if (!own.empty() || !SDF::HasName(&annot, N::Subtype, "FreeText")) return own;
  const PDF::FreeText box(const_cast<Obj*>(&annot));
  const double size = box.GetFontSize();
  const std::string font = box.GetFontName();
  // Without a size or a font no style is made, and WriteChildren then leaves out the element.
  if (size <= 0 || font.empty()) return {};
  CSSStyle style;
  style.declarations["font-family"] = font;
  style.declarations["font-size"] = FormatXFDFNumber(size) + "pt";
  if (const PDF::FreeText::Color color = box.GetTextColor(); color.count == 3) {
    // Clamped before scaling, so that each part fits two hex digits: 1, 0.5 and 0 give 255, 128
    // and 0, thus "#FF8000". A colour without exactly three components is left out of the style.
    const auto part = [&color](int i) { return std::lround(255 * std::clamp(color.components[i], 0., 1.)); };
    style.declarations["color"] = StringPrintf("#%02lX%02lX%02lX", part(0), part(1), part(2));
  }
  return style.ToString();
}

// A stamp as a picture needs no other appearance.
void WriteAppearance(XMLTextWriter& writer, const Obj& annot, const XFDFExportOptions& options) {
  const Obj* const appearances = SDF::FindDict(&annot, N::AP);
  const bool is_picture = options.with_pictures && SDF::HasName(&annot, N::Subtype, "Stamp");
  if (appearances && options.with_appearances && !is_picture)
    writer.WriteTextElement("appearance", WriteAppearances(*appearances), false);
  if (const std::string picture = is_picture ? DrawPicture(PDF::Annot(const_cast<Obj*>(&annot))) : ""; !picture.empty())
    writer.WriteTextElement("imagedata", picture, false);
  // Written whatever the options say, but WriteElement doesn't come here at all when it has none.
  WriteAppearanceReferences(writer, annot);
}

void WriteChildren(XMLTextWriter& writer, const Obj& annot) {
  if (const Obj* const action = SDF::FindDict(&annot, N::A)) WriteXFDFActions(writer, *action);
  for (const auto& [element, text] : {std::pair{"contents", FindText(annot, "Contents")},
                                      {"defaultappearance", FindText(annot, "DA")},
                                      {"defaultstyle", GetDefaultStyle(annot)}})
    if (!text.empty()) writer.WriteTextElement(element, text, true);
  if (const std::string text = FindText(annot, "RC"); !text.empty()) WriteRichText(writer, text);
  if (const Obj* const popup = SDF::FindDict(&annot, N::Popup)) {
    // The pop-up shares the table with its parent. Its attributes must be added before its
    // StartElement, or they would go to a later element.
    WriteAttributes(writer, *popup);
    writer.StartElement("popup");
    writer.EndElement();
  }
  if (const Obj* const vertices = SDF::FindArray(&annot, "Vertices"))
    writer.WriteTextElement("vertices", WriteNumbers(*vertices, true), true);
  if (const Obj* const strokes = SDF::FindArray(&annot, "InkList")) {
    writer.StartElement("inklist");
    // An entry that is no array gives an empty gesture, which is read back as an empty stroke, so
    // those after it keep their places.
    for (size_t i = 0; i < strokes->Size(); ++i)
      writer.WriteTextElement("gesture", WriteNumbers(*strokes->GetAt(i), true), true);
    writer.EndElement();
  }
  if (const Obj* const measure = SDF::FindDict(&annot, "Measure")) WriteMeasure(writer, *measure);
  if (const std::string data = FindText(annot, "QoxCustomData"); !data.empty()) {
    writer.AddAttribute("bytes", data);
    writer.StartElement("qox-custom-data");
    writer.EndElement();
  }
}

// Stores one child by its name; unknown names change nothing. Attributes have been read by then,
// so a child for the same entry, such as defaultappearance, replaces what an attribute gave. The
// annotation must belong to a document, which pop-ups and appearances ask for.
void ReadChild(const XMLNode& child, Obj& annot) {
  const auto put_text = [&annot](const char* key, const std::string& text) {
    annot.PutText(key, UString(StringRef(text)));
  };
  if (child.name == "contents") {
    put_text("Contents", child.GetText());
  } else if (child.name == "defaultappearance") {
    put_text("DA", child.GetText());
  } else if (child.name == "defaultstyle") {
    put_text("DS", child.GetText());
  } else if (child.name == "contents-richtext") {
    // Nodes without a name are text. When there are no others, the content was plain or escaped,
    // and its text is stored instead of markup.
    const bool is_markup = std::ranges::any_of(child.children, [](const XMLNode& node) { return !node.name.empty(); });
    put_text("RC", is_markup ? child.GetMarkup() : child.GetText());
    // Fills /Contents only while it is missing. A contents element that comes later still replaces
    // it.
    if (!annot.FindObj("Contents") && !is_markup) put_text("Contents", child.GetText());
  } else if (child.name == "popup") {
    // A pop-up is an annotation of its own, so it becomes an indirect object. Its type and subtype
    // are put by hand, since ReadXFDFAnnot doesn't know this element.
    Obj& popup = *annot.RequireDoc().CreateIndirectDict();
    popup.PutName(N::Type, N::Annot);
    popup.PutName(N::Subtype, N::Popup);
    ReadAttributes(child, popup);
    annot.Put(N::Popup, &popup);
  } else if (child.name == "vertices") {
    ReadNumbers(child.GetText(), *annot.PutArray("Vertices"));
  } else if (child.name == "inklist") {
    // Each gesture becomes an array inside the array: "1,2;3,4" gives [1 2 3 4]. Children of other
    // names are skipped.
    Obj& strokes = *annot.PutArray("InkList");
    for (const XMLNode& stroke : child.children)
      if (stroke.name == "gesture") ReadNumbers(stroke.GetText(), *strokes.PushBackArray());
  } else if (child.name == "OnActivation" || child.name == "Action" || child.name == "Dest") {
    ReadXFDFActions(child, annot);
  } else if (child.name == "measure") {
    ReadMeasure(child, *annot.PutDict("Measure"));
  } else if (child.name == "apref") {
    ReadAppearanceReference(child, annot);
  } else if (child.name == "appearance" || child.name == "AP") {
    // A null result leaves /AP as it was.
    if (SDF::ObjHolder appearances = ReadAppearances(child.GetText(), annot.RequireDoc()))
      annot.Put(N::AP, std::move(appearances));
  } else if (child.name == "qox-custom-data") {
    if (const std::string* const data = child.FindAttribute("bytes")) put_text("QoxCustomData", *data);
  }
}

void WriteElement(XMLTextWriter& writer, const char* element, const Obj& annot, const XFDFExportOptions* options) {
  WriteAttributes(writer, annot);
  WriteBorder(writer, annot);
  WriteLine(writer, annot);
  WriteFileAttributes(writer, annot);
  writer.StartElement(element);
  WriteChildren(writer, annot);
  if (options) WriteAppearance(writer, annot, *options);
  WriteFileData(writer, annot);
  writer.EndElement();
}

}  // namespace

// Writes nothing for an annotation without a subtype or with one that has no element. Pop-ups have
// none, so they go out only inside their parent.
void WriteXFDFAnnot(XMLTextWriter& writer, const Obj& annot, const XFDFExportOptions* options) {
  const Obj* const subtype = SDF::FindName(&annot, N::Subtype);
  if (const char* const element = subtype ? FindXFDFElement(subtype->GetName()) : nullptr)
    WriteElement(writer, element, annot, options);
}

// Takes only kinds that WriteXFDFAnnot passes over, so calling both writes an annotation once at
// most. ReadXFDFAnnot doesn't know "custom" and returns false for it.
void WriteCustomAnnot(XMLTextWriter& writer, const Obj& annot, const XFDFExportOptions& options) {
  const Obj* const subtype = SDF::FindName(&annot, N::Subtype);
  if (subtype && !subtype->IsName(N::Widget) && !subtype->IsName(N::Popup) && !FindXFDFElement(subtype->GetName()))
    WriteElement(writer, "custom", annot, &options);
}

bool ReadXFDFAnnot(const XMLNode& element, Obj& annot) {
  const char* const subtype = FindXFDFSubtype(element.name);
  // Nothing has been stored yet at this point, so the annotation is unchanged when the result is
  // false.
  if (!subtype) return false;
  annot.PutName(N::Type, N::Annot);
  annot.PutName(N::Subtype, subtype);
  // The colour of a redaction lands in /C first and is then copied to /OC. Both stay.
  ReadAttributes(element, annot);
  // The colour of a redaction is its outline's, which has an entry of its own.
  if (const Obj* const color = element.name == "redact" ? SDF::FindArray(&annot, N::C) : nullptr)
    annot.PutCopy(N::OC, *color);
  ReadBorder(element, annot);
  ReadLine(element, annot);
  // Some programs have attributes for what others have elements for.
  for (const auto& [attribute, key] : {std::pair{"defaultappearance", "DA"}, {"defaultstyle", "DS"}})
    if (const std::string* const text = element.FindAttribute(attribute)) annot.PutText(key, UString(StringRef(*text)));
  for (const XMLNode& child : element.children) ReadChild(child, annot);
  ReadFile(element, annot);
  // It is turned and faded as the annotation says.
  if (const XMLNode* const picture = element.FindChild("imagedata"))
    ShowPicture(PDF::Annot(&annot), picture->GetText());
  return true;
}

}  // namespace qox::FDF
