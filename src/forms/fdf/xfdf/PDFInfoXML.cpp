/*
 * Converts the PDFInfo dictionary of an FDF into the pdf-info element and back, with its fields,
 * widgets, pages and actions. Writing pairs a widget's entry with the annotation of the same name,
 * which supplies the appearance. Reading goes the other way: it fills a widget's entry first and
 * then makes an annotation from it and from the field it names. The order of elements matters
 * there, as a widget can only find a field that was read before it. Attributes are added to the
 * writer before the element that carries them is started.
 */
#include "forms/fdf/xfdf/PDFInfoXML.h"

#include <cmath>
#include <map>
#include <unordered_map>

#include "base/text/XmlEscape.h"
#include "forms/fdf/appearances/AnnotPicture.h"
#include "forms/fdf/describe/RestoredWidget.h"
#include "forms/fdf/xfdf/AppearanceXML.h"
#include "forms/fdf/xfdf/EntryAttributes.h"
#include "forms/fdf/xfdf/MeasureXML.h"
#include "forms/fdf/xfdf/TriggersXML.h"
#include "forms/fdf/xfdf/XFDFAnnots.h"
#include "forms/fdf/xfdf/XFDFAttributes.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::FDF {

using SDF::N;
using SDF::Obj;
using A = EntryAttribute;

namespace {

constexpr char kNamespace[] = "urn:kavello:pdf-info";
constexpr char kNoState[] = "_DEFAULT";  // the appearance of a widget that has only one

constexpr A kInfo[] = {{"import-version", "ImportVersion", A::number, nullptr}};
constexpr A kPage[] = {{"number", "Number", A::number, nullptr}};
constexpr A kField[] = {{"type", "FieldType", A::name, nullptr},
                        {"name", "Name", A::text, nullptr},
                        {"tooltip-name", "TU", A::text},
                        {"flags", "Flags", A::names},
                        {"max-len", "MaxLength", A::number}};
// The field and page attributes are written even when empty, as they tell where the widget
// belongs. An index or a rotation of 0 is left out and comes back as 0.
constexpr A kWidget[] = {{"field", "Field", A::text, nullptr},
                         {"page", "Page", A::number, nullptr},
                         {"index", "Index", A::number, "0"},
                         {"modified-date", "ModifiedDate", A::text},
                         {"appearance", "Appearance", A::name},
                         {"rotation", "Rotation", A::number, "0"},
                         {"flags", "Flags", A::names},
                         {"title", "Author", A::text},
                         {"name", "NM", A::text},
                         {"quadding", "Quadding", A::name}};
constexpr A kRect[] = {{"x1", "x1", A::number, nullptr},
                       {"y1", "y1", A::number, nullptr},
                       {"x2", "x2", A::number, nullptr},
                       {"y2", "y2", A::number, nullptr}};
constexpr A kLock[] = {{"type", "Type", A::name},
                       {"action", "Action", A::name},
                       {"permission", "P", A::number},
                       {"fields", "Fields", A::texts}};
constexpr A kBorder[] = {{"style", "Style", A::name, "Solid"}, {"width", "Width", A::number, "1"}};
constexpr A kFont[] = {{"name", "Name", A::name, nullptr},
                       {"size", "Size", A::number, "0"},
                       {"type", "Type", A::name, "Type1"},
                       {"horizontal-scaling", "HorizontalScaling", A::number, "100"},
                       {"text-rendering", "TextRendering", A::number, "0"}};
constexpr A kOption[] = {{"value", "Value", A::text, nullptr}, {"display-value", "DisplayValue", A::text}};
constexpr A kCaptions[] = {{"Normal", "Normal", A::text}, {"Rollover", "Rollover", A::text}, {"Down", "Down", A::text}};
// This entry lies in the widget's own dictionary, not in one below it, so both ways pass the
// widget's entry itself.
constexpr A kCustomData[] = {{"bytes", "QoxCustomData", A::text}};
// Parts of 255; those that are 0 aren't written.
void WriteColor(XMLTextWriter& writer, const Obj* color, const char* element) {
  constexpr const char* kParts[] = {"r", "g", "b"};
  // Parts are rounded to the nearest: 0.5 gives 127.5 and so 128, while 0.001 gives 0 and is left
  // out. Black is thus an element without attributes. Entries after the third are ignored.
  for (size_t i = 0; i < 3 && i < color->Size(); ++i)
    if (const long part = std::lround(255 * color->GetAt(i)->GetNumber()))
      writer.AddAttribute(kParts[i], std::to_string(part));
  writer.StartElement(element);
  writer.EndElement();
}
void ReadColor(const XMLNode& element, Obj& dict, const char* key) {
  // An opacity of 0 stands for no colour at all, so the entry isn't even created. That differs
  // from black, which is an array of three zeros.
  if (const std::string* const opacity = element.FindAttribute("a"); opacity && *opacity == "0") return;
  Obj& color = *dict.PutArray(key);
  for (const char* const part : {"r", "g", "b"}) {
    const std::string* const value = element.FindAttribute(part);
    // The division brings 128 back as about 0.502; a part that wasn't written counts as 0, so the
    // array has three numbers.
    color.PushBackNumber(value ? ReadNumber(*value) / 255 : 0);
  }
}

void WriteFont(XMLTextWriter& writer, const Obj* font) {
  if (!font) return;
  WriteEntries(writer, font, kFont);
  writer.StartElement("font");
  for (const auto& [element, key] : {std::pair{"stroke-color", "StrokeColor"}, {"fill-color", "FillColor"}}) {
    const Obj* const color = SDF::FindArray(font, key);
    // Black is what a missing colour means for a font, so it isn't written. Parts beyond the end
    // of a short array count as 0.
    const bool is_black = !color || std::ranges::all_of(std::array{0, 1, 2}, [color](size_t i) {
      return i >= color->Size() || color->GetAt(i)->GetNumber() == 0;
    });
    if (!is_black) WriteColor(writer, color, element);
  }
  writer.EndElement();
}
void ReadFont(const XMLNode& element, Obj& dict) {
  Obj& font = *dict.PutDict("Font");
  ReadEntries(element, font, kFont);
  if (const XMLNode* const color = element.FindChild("stroke-color")) ReadColor(*color, font, "StrokeColor");
  if (const XMLNode* const color = element.FindChild("fill-color")) ReadColor(*color, font, "FillColor");
}

void WriteField(XMLTextWriter& writer, const Obj& entry) {
  WriteEntries(writer, &entry, kField);
  writer.StartElement("ffield");
  WriteTriggers(writer, "actions", SDF::FindDict(&entry, "Actions"));
  if (const Obj* const value = SDF::FindLive(&entry, "DefaultValue"))
    if (const std::string text = WriteText(*value); !text.empty()) writer.WriteTextElement("default-value", text, true);
  WriteFont(writer, SDF::FindDict(&entry, "Font"));
  if (const Obj* const options = SDF::FindArray(&entry, "Options")) {
    // An empty array still gets its element, so that ReadField creates Options again.
    writer.StartElement("options");
    for (size_t i = 0; i < options->Size(); ++i) WriteEmpty(writer, "option", options->GetAt(i), kOption);
    writer.EndElement();
  }
  writer.EndElement();
}
void ReadField(const XMLNode& element, Obj& entry) {
  entry.PutName(N::Type, "Field");
  // The attributes have to be read before the children, since default-value below looks at
  // FieldType to choose its type.
  ReadEntries(element, entry, kField);
  for (const XMLNode& child : element.children) {
    if (child.name == "actions") {
      ReadTriggers(child, *entry.PutDict("Actions"));
    } else if (child.name == "default-value") {
      // A button's value is the name of one of its states, such as Off; other fields get a text.
      const bool is_state = SDF::HasName(&entry, "FieldType", "Btn");
      is_state ? entry.PutName("DefaultValue", child.GetText())
               : entry.PutText("DefaultValue", UString(StringRef(child.GetText())));
    } else if (child.name == "font") {
      ReadFont(child, entry);
    } else if (child.name == "options") {
      Obj& options = *entry.PutArray("Options");
      for (const XMLNode& option : child.children)
        if (option.name == "option") ReadEntries(option, *options.PushBackDict(), kOption);
    }
  }
}

// The usual border, a solid one of width 1 without a colour, isn't written. A missing colour means black.
void WriteBorder(XMLTextWriter& writer, const Obj& entry) {
  const Obj* const border = SDF::FindDict(&entry, "Border");
  const Obj* const color = SDF::FindArray(border, "Color");
  const Obj* const width = SDF::FindNumber(border, "Width");
  if (!border || (!color && SDF::HasName(border, "Style", "Solid") && width && width->GetNumber() == 1)) return;
  WriteEntries(writer, border, kBorder);
  writer.StartElement("border");
  if (color) {
    WriteColor(writer, color, "color");
  } else {
    // A border without colour has to say so, because ReadBorder takes a missing color element as
    // black.
    writer.AddAttribute("a", "0");
    writer.StartElement("color");
    writer.EndElement();
  }
  writer.EndElement();
}
void ReadBorder(const XMLNode& element, Obj& entry) {
  Obj& border = *entry.PutDict("Border");
  ReadEntries(element, border, kBorder);
  const XMLNode* const color = element.FindChild("color");
  // An empty node has neither an opacity nor parts, so ReadColor stores 0 0 0 for it.
  ReadColor(color ? *color : XMLNode(), border, "Color");
}

// Lists the states by name alone; their looks are not written here. A picture goes under kNoState
// with its text in a Normal element, and with neither of them the appearances element is left out.
void WriteStates(XMLTextWriter& writer, const Obj& entry, const std::string& picture) {
  const Obj* const states = SDF::FindDict(&entry, "Appearances");
  if (!states && picture.empty()) return;
  writer.StartElement("appearances");
  if (states) {
    for (const SDF::DictEntry state : states->Entries()) {
      writer.AddAttribute("name", WriteText(*state.key));
      writer.StartElement("aappearance");
      writer.EndElement();
    }
  }
  if (!picture.empty()) {
    writer.AddAttribute("name", kNoState);
    writer.StartElement("aappearance");
    writer.WriteTextElement("Normal", picture, false);
    writer.EndElement();
  }
  writer.EndElement();
}

// The annotation of a widget's entry has its appearance.
using AnnotsByName = std::unordered_map<std::u16string, const Obj*>;
AnnotsByName FindWidgets(const Obj& fdf) {
  AnnotsByName widgets;
  // The first annotation of a name is kept by try_emplace, so one in Annots wins over one in Add,
  // and that over one in Modify.
  for (const char* const list : {"Annots", "Add", "Modify"}) {
    const Obj* const annots = SDF::FindArray(&fdf, list);
    for (size_t i = 0; annots && i < annots->Size(); ++i)
      if (SDF::HasName(annots->GetAt(i), N::Subtype, N::Widget))
        widgets.try_emplace(SDF::FindText(annots->GetAt(i), N::NM).Body(), annots->GetAt(i));
  }
  return widgets;
}

// The annotation is the one that FindWidgets knows by the entry's name, or null when there is
// none. The entry supplies the properties and annot only the look.
void WriteWidget(XMLTextWriter& writer, const Obj& entry, const Obj* annot, const XFDFExportOptions& options) {
  const bool has_appearance = SDF::FindDict(annot, N::AP);
  // A widget's look goes out in one form: a signature as a picture when pictures are asked for,
  // otherwise the whole AP when appearances are. The field type is looked up in the annotation
  // itself.
  const bool is_picture = options.with_pictures && has_appearance && SDF::HasName(annot, N::FT, "Sig");
  WriteEntries(writer, &entry, kWidget);
  writer.StartElement("widget");
  WriteEmpty(writer, "rect", SDF::FindDict(&entry, N::Rect), kRect);
  if (const Obj* const lock = SDF::FindDict(&entry, "Lock")) WriteEmpty(writer, "lock", lock, kLock);
  WriteBorder(writer, entry);
  if (const Obj* const color = SDF::FindArray(&entry, "BackgroundColor")) WriteColor(writer, color, "background-color");
  WriteTriggers(writer, "actions", SDF::FindDict(&entry, "Actions"));
  WriteStates(writer, entry, is_picture ? DrawPicture(PDF::Annot(const_cast<Obj*>(annot))) : std::string());
  if (options.with_appearances && has_appearance && !is_picture)
    writer.WriteTextElement("AP", WriteAppearances(*SDF::FindDict(annot, N::AP)), false);
  WriteAppearanceReferences(writer, entry);
  if (const Obj* const extra = SDF::FindDict(&entry, "Extra")) {
    writer.StartElement("extra");
    WriteFont(writer, SDF::FindDict(extra, "Font"));
    writer.EndElement();
  }
  if (const Obj* const captions = SDF::FindDict(&entry, "Captions"))
    WriteEmpty(writer, "captions", captions, kCaptions);
  if (SDF::FindLive(&entry, "QoxCustomData")) WriteEmpty(writer, "qox-custom-data", &entry, kCustomData);
  writer.EndElement();
}

// Fills the entry from one child. Names that aren't listed are passed over; AP and appearance are
// among them, as ReadWidget needs the annotation for those.
void ReadWidgetChild(const XMLNode& child, Obj& entry) {
  if (child.name == "rect") {
    ReadEntries(child, *entry.PutDict(N::Rect), kRect);
  } else if (child.name == "lock") {
    ReadEntries(child, *entry.PutDict("Lock"), kLock);
  } else if (child.name == "border") {
    ReadBorder(child, entry);
  } else if (child.name == "background-color") {
    ReadColor(child, entry, "BackgroundColor");
  } else if (child.name == "actions") {
    ReadTriggers(child, *entry.PutDict("Actions"));
  } else if (child.name == "extra") {
    if (const XMLNode* const font = child.FindChild("font")) ReadFont(*font, *entry.PutDict("Extra"));
  } else if (child.name == "captions") {
    ReadEntries(child, *entry.PutDict("Captions"), kCaptions);
  } else if (child.name == "qox-custom-data") {
    ReadEntries(child, entry, kCustomData);
  } else if (child.name == "apref") {
    ReadAppearanceReference(child, entry);
  } else if (child.name == "appearances") {
    Obj& states = *entry.PutDict("Appearances");
    // A state comes back as an empty dictionary under its name. kNoState is no state of the widget
    // but marks the picture, which ReadWidget handles.
    for (const XMLNode& state : child.children)
      if (const std::string* const name = state.FindAttribute("name"); name && *name != kNoState) states.PutDict(*name);
  }
}

void ReadWidget(const XMLNode& element, Obj& entry, const Obj* field, Obj& annot) {
  entry.PutName(N::Type, "Widget");
  ReadEntries(element, entry, kWidget);
  for (const XMLNode& child : element.children) ReadWidgetChild(child, entry);
  // RestoreWidget is given the finished entry, so it follows the loop. The appearance is put after
  // it, and so replaces an AP that may be set by then.
  RestoreWidget(entry, field, annot);
  const XMLNode* const appearance = element.FindChild("AP") ? element.FindChild("AP") : element.FindChild("appearance");
  // A damaged text gives null, and the annotation keeps what it has by now. RequireDoc needs an
  // annotation that belongs to a document, which ReadPDFInfo ensures by creating it as an indirect
  // object.
  if (appearance)
    if (SDF::ObjHolder appearances = ReadAppearances(appearance->GetText(), annot.RequireDoc()))
      annot.Put(N::AP, std::move(appearances));
  const XMLNode* const states = element.FindChild("appearances");
  for (size_t i = 0; states && i < states->children.size(); ++i) {
    const std::string* const name = states->children[i].FindAttribute("name");
    const XMLNode* const picture = states->children[i].FindChild("Normal");
    if (name && *name == kNoState && picture) ShowPicture(PDF::Annot(&annot), picture->GetText());
  }
}

void WritePages(XMLTextWriter& writer, const Obj* pages) {
  if (!pages || pages->Size() == 0) return;
  writer.StartElement("pages");
  for (size_t i = 0; i < pages->Size(); ++i) {
    const Obj* const page = pages->GetAt(i);
    if (!page->IsDict()) continue;
    WriteEntries(writer, page, kPage);
    writer.StartElement("page");
    WriteTriggers(writer, "actions", SDF::FindDict(page, "Actions"));
    WriteViewports(writer, SDF::FindArray(page, "VP"));
    writer.EndElement();
  }
  writer.EndElement();
}
void ReadPages(const XMLNode& element, Obj& pages) {
  for (const XMLNode& page : element.children) {
    if (page.name != "page") continue;
    Obj& entry = *pages.PushBackDict();
    ReadEntries(page, entry, kPage);
    for (const XMLNode& child : page.children) {
      if (child.name == "actions") ReadTriggers(child, *entry.PutDict("Actions"));
      // A page may have several viewports; the first creates the VP array and the next ones are
      // added to it in order.
      if (child.name == "viewport") ReadViewport(child, *SDF::GetOrCreateArray(entry, "VP").PushBackDict());
    }
  }
}

void WriteData(XMLTextWriter& writer, const Obj& fdf, const Obj& data, const XFDFExportOptions& options) {
  // Built once for the whole list, so that a widget's annotation is found without a search through
  // the arrays.
  const AnnotsByName widgets = FindWidgets(fdf);
  for (size_t i = 0; i < data.Size(); ++i) {
    const Obj& entry = *data.GetAt(i);
    if (SDF::HasName(&entry, N::Type, "Field")) WriteField(writer, entry);
    // Entries of another type are passed over. The order of Data is kept, which matters to
    // ReadPDFInfo: fields have to stand before their widgets.
    if (!SDF::HasName(&entry, N::Type, "Widget")) continue;
    const auto annot = widgets.find(SDF::FindText(&entry, N::NM).Body());
    WriteWidget(writer, entry, annot == widgets.end() ? nullptr : annot->second, options);
  }
}

}  // namespace

void WritePDFInfo(XMLTextWriter& writer, const Obj& fdf, const XFDFExportOptions& options) {
  const Obj* const info = SDF::FindDict(&fdf, "PDFInfo");
  writer.AddAttribute("xmlns", kNamespace);
  writer.AddAttribute("version", "2");
  if (SDF::FindNumber(info, "ImportVersion")) {
    WriteEntries(writer, info, kInfo);
  } else {
    // Without a number in the dictionary, 4 is written, so the attribute is there in both cases.
    writer.AddAttribute("import-version", "4");
  }
  writer.StartElement("pdf-info");
  if (const Obj* const order = SDF::FindArray(info, "CalculationOrder"); order && order->Size())
    WriteFieldNames(writer, "calculation-order", *order);
  WriteTriggers(writer, "document-actions", SDF::FindDict(info, "GlobalActions"));
  WritePages(writer, SDF::FindArray(info, "Pages"));
  if (const Obj* const data = SDF::FindArray(info, "Data")) WriteData(writer, fdf, *data, options);
  const Obj* const annots = SDF::FindArray(&fdf, N::Annots);
  for (size_t i = 0; annots && i < annots->Size(); ++i) WriteCustomAnnot(writer, *annots->GetAt(i), options);
  writer.EndElement();
}

void ReadPDFInfo(const XMLNode& element, Obj& fdf) {
  Obj& info = *fdf.PutDict("PDFInfo");
  info.PutNumber("Version", 1);
  ReadEntries(element, info, kInfo);
  Obj& data = *info.PutArray("Data");
  // Fields read so far by name, for the widgets that follow. The map doesn't own them; they belong
  // to Data.
  std::map<std::string, const Obj*> fields;
  for (const XMLNode& child : element.children) {
    if (child.name == "calculation-order") {
      ReadFieldNames(child, *info.PutArray("CalculationOrder"));
    } else if (child.name == "document-actions") {
      ReadTriggers(child, *info.PutDict("GlobalActions"));
    } else if (child.name == "pages") {
      ReadPages(child, *info.PutArray("Pages"));
    } else if (child.name == "ffield") {
      Obj& field = *data.PushBackDict();
      ReadField(child, field);
      // With two fields of one name the first is kept, and widgets that name it go to that one.
      if (const std::string* const name = child.FindAttribute("name")) fields.try_emplace(*name, &field);
    } else if (child.name == "widget") {
      const std::string* const name = child.FindAttribute("field");
      // A widget without a field attribute, or whose field hasn't been read yet, is built with a
      // null field.
      const auto field = name ? fields.find(*name) : fields.end();
      // The dictionary is made indirect before it is filled, as ReadWidget asks it for its
      // document, and it joins Annots only after that.
      Obj& annot = *fdf.RequireDoc().CreateIndirectDict();
      ReadWidget(child, *data.PushBackDict(), field == fields.end() ? nullptr : field->second, annot);
      SDF::GetOrCreateArray(fdf, N::Annots).PushBack(&annot);
    }
  }
}

}  // namespace qox::FDF
