/*
 * Builds the /PDFInfo dictionary of an FDF document from the fields, widgets and pages that it is
 * handed one by one. The constructor makes the dictionary and its Data array, and the other
 * methods append to them. Adding a widget adds its field first, so the entry of the field comes
 * before it and the index of the widget is known. Two members carry state between calls: the names
 * of the fields that are described already, and the place of each widget within its field. The
 * references to annotations that have the appearances are written by a free function, which needs
 * none of this.
 */
#include "forms/fdf/describe/FormDescriber.h"

#include "forms/fdf/describe/ActionEntries.h"
#include "forms/fdf/describe/FieldEntry.h"
#include "forms/fdf/describe/FlagNames.h"
#include "forms/pages/AnnotExport.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/Scripts.h"

namespace qox::FDF {

using PDF::Annot;
using SDF::N;
using SDF::Obj;

namespace {

// The style of the border is the index, so the order must be that of its enum. RestoreBorder looks
// for the same names.
constexpr const char* kBorderStyles[] = {"Solid", "Dashed", "Beveled", "Inset", "Underline"};
constexpr struct {
  Annot::State state;
  const char* name;
} kStates[] = {{Annot::e_normal, "Normal"}, {Annot::e_rollover, "Rollover"}, {Annot::e_down, "Down"}};

// Both colours come from /MK, but that of the border goes into Border and that of the background
// into the entry itself, where RestoreBorder looks for them.
void DescribeBorder(const PDF::Widget& widget, Obj& entry) {
  const PDF::BorderStyle style = widget.GetBorderStyle();
  Obj& border = *entry.PutDict("Border");
  border.PutName("Style", kBorderStyles[style.style]);
  border.PutNumber("Width", style.width);
  const Obj* const appearances = SDF::FindDict(widget.GetSDFObj(), N::MK);
  DescribeColor(SDF::FindLive(appearances, N::BC), border, "Color");
  DescribeColor(SDF::FindLive(appearances, N::BG), entry, "BackgroundColor");
}

// Gathers the names of the states from the normal, rollover and down appearances. A name that
// several of them have gets one entry, an empty dictionary, since the name is what counts.
void DescribeStates(const PDF::Widget& widget, Obj& entry) {
  Obj& states = *entry.PutDict("Appearances");
  for (const N key : {N::N, N::R, N::D}) {
    if (const Obj* const appearances = SDF::FindDict(SDF::FindDict(widget.GetSDFObj(), N::AP), key))
      for (const SDF::DictEntry appearance : appearances->Entries()) SDF::GetOrCreateDict(states, *appearance.key);
  }
  // An active state is told even when no names were found, and the empty dictionary then stays.
  // Without either, the dictionary goes again. Names without an active state give "_DEFAULT",
  // which RestoreState doesn't take for a value.
  if (const char* const active = widget.GetActiveAppearanceState()) {
    entry.PutName("Appearance", active);
  } else if (states.Size() == 0) {
    entry.Erase("Appearances");
  } else {
    entry.PutName("Appearance", "_DEFAULT");
  }
}

void DescribeRect(const PDF::Widget& widget, Obj& entry) {
  const int32_t rotation = widget.GetRotation();
  entry.PutNumber("Rotation", rotation);
  Rect rect = widget.GetRect();
  // Swaps width and height around the upper left corner. With a quarter turn, (100, 200, 150, 220)
  // is 50 wide and 20 high; it becomes (100, 170, 120, 220), 20 wide and 50 high, and (100, 220)
  // stays where it was. A rotation of 0 or 180 changes nothing.
  if (rotation % 180) rect = {rect.x1, rect.y2 - (rect.x2 - rect.x1), rect.x1 + (rect.y2 - rect.y1), rect.y2};
  Obj& corners = *entry.PutDict(N::Rect);
  for (const auto& [key, value] : {std::pair{"x1", rect.x1}, {"y1", rect.y1}, {"x2", rect.x2}, {"y2", rect.y2}})
    corners.PutNumber(key, value);
}

// Copies the keys that it names and no others. One that is missing, or isn't of the type looked
// for, is left out of the copy.
void DescribeLock(const Obj& lock, Obj& entry) {
  Obj& copy = *entry.PutDict("Lock");
  for (const char* const key : {"Type", "Action"})
    if (const Obj* const name = SDF::FindName(&lock, key)) copy.PutName(key, name->GetName());
  if (const Obj* const fields = SDF::FindArray(&lock, N::Fields)) PutFieldNames(*fields, copy, N::Fields);
  if (const Obj* const permission = SDF::FindNumber(&lock, N::P)) copy.PutNumber(N::P, permission->GetNumber());
}

// The dictionary is made for the first caption that has text, so a widget without captions gets no
// such key.
void DescribeCaptions(const PDF::Widget& widget, Obj& entry) {
  for (const auto& [state, name] : kStates)
    if (const UString caption = widget.GetCaption(state); !caption.Empty())
      SDF::GetOrCreateDict(entry, "Captions").PutText(name, caption);
}

// How the appearance mixes with the page, as style sheets call it; empty when it covers it.
std::string FindBlendMode(const Obj& appearance) {
  const Obj* const states = SDF::FindDict(SDF::FindDict(&appearance, N::Resources), N::ExtGState);
  if (!states) return {};
  // The content of the appearance isn't read: the first graphics state with a mode other than
  // Normal or Compatible decides, whether or not it is used.
  for (const SDF::DictEntry state : states->Entries()) {
    const Obj* const mode = SDF::FindName(state.value, N::BM);
    if (!mode || mode->IsName("Normal") || mode->IsName("Compatible")) continue;
    std::string name;
    // Every capital but the first gets a hyphen before it: "ColorDodge" becomes "color-dodge", and
    // "Multiply" becomes "multiply".
    for (const char c : StringRef(mode->GetName()).View()) {
      const bool is_upper = c >= 'A' && c <= 'Z';
      if (is_upper && !name.empty()) name += '-';
      name += static_cast<char>(is_upper ? c + 'a' - 'A' : c);
    }
    return name;
  }
  return {};
}

}  // namespace

// The order of the members matters, as the Data array is made within the dictionary that the first
// one refers to. Both are references, so `fdf` must outlive the describer.
FormDescriber::FormDescriber(Obj& fdf, int version)
    : m_info(*fdf.PutDict("PDFInfo")), m_data(*m_info.PutArray("Data")) {
  m_info.PutNumber("Version", 1);
  m_info.PutNumber("ImportVersion", version);
}

void FormDescriber::AddField(const PDF::Field& node) {
  const PDF::Field field = node.ResolveFieldDict();
  const Obj* const type = field.FindAttribute(N::FT);
  const UString name = field.IsValid() ? field.GetName() : UString();
  // The name is inserted last, so a field that is passed over for want of a type or name isn't
  // noted as described. A failed insertion means that the name had its entry before.
  if (!type || name.Empty() || !m_names.insert(name.Body()).second) return;
  const std::vector<Obj*> widgets = field.GetWidgets();
  for (size_t i = 0; i < widgets.size(); ++i) m_indexes.try_emplace(widgets[i], i);
  DescribeField(field, *m_data.PushBackDict());
}

void FormDescriber::AddWidget(const PDF::Widget& widget, const PDF::Field& field, uint32_t page,
                              const std::string& name, bool has_custom_appearance) {
  // Must come before the index is looked up below, which would otherwise note 0 for the widget,
  // and try_emplace would keep that.
  AddField(field);
  const Obj& dict = *widget.GetSDFObj();
  Obj& entry = *m_data.PushBackDict();
  entry.PutName(N::Type, "Widget");
  // A widget that its field doesn't list gets index 0.
  entry.PutNumber("Index", static_cast<double>(m_indexes.try_emplace(&dict, 0).first->second));
  entry.PutText("Field", field.GetName());
  entry.PutText("ModifiedDate", SDF::FindText(&dict, N::M));
  entry.PutNumber("Page", page);
  DescribeBorder(widget, entry);
  if (const UString author = SDF::FindText(&dict, "Author"); !author.Empty()) entry.PutText("Author", author);
  entry.PutString(N::NM, name);
  // Only 1 and 2 have names here. With any other value, or none, the key is left out.
  if (const Obj* const quadding = field.FindAttribute(N::Q); quadding && quadding->IsNumber())
    if (const double side = quadding->GetNumber(); side == 1 || side == 2)
      entry.PutName("Quadding", side == 1 ? "Centered" : "Right-justified");
  DescribeTriggers(SDF::FindDict(&dict, N::AA), SDF::FindDict(&dict, N::A), TriggersOf::widget,
                   *entry.PutDict("Actions"));
  DescribeStates(widget, entry);
  if (has_custom_appearance) DescribeAppearances(widget, entry);
  DescribeRect(widget, entry);
  DescribeCaptions(widget, entry);
  const Obj* const stored = SDF::FindNumber(&dict, N::F);
  // Goes through a signed integer because a negative double can't be converted to an unsigned one
  // with a defined result. This way -1 becomes 0xFFFFFFFF, with every bit set.
  const auto flags = stored ? static_cast<uint32_t>(static_cast<int64_t>(stored->GetNumber())) : 0;
  Obj& names = *entry.PutArray("Flags");
  // A name is added when the bit is set, or for when_clear when it isn't: 0 gives NoPrint, 4 gives
  // nothing, and 6 gives Hidden.
  for (const WidgetFlagName& flag : kWidgetFlagNames)
    if (!(flags & flag.bit) == flag.when_clear) names.PushBackName(flag.name);
  // A dictionary with a /T is the field as well, so its /DA isn't one that the widget has apart
  // from the field.
  if (const Obj* const appearance = SDF::FindLive(&dict, N::DA);
      appearance && appearance->IsString() && !SDF::FindLive(&dict, N::T))
    DescribeFont(field, *entry.PutDict("Extra"));
  if (const UString data = SDF::FindText(&dict, "QoxCustomData"); !data.Empty()) entry.PutText("QoxCustomData", data);
  if (const Obj* const lock = SDF::FindDict(&dict, "Lock"); lock && field.GetType() == PDF::Field::e_signature)
    DescribeLock(*lock, entry);
}

void FormDescriber::AddPage(const PDF::Page& page, uint32_t number) {
  const Obj* const actions = SDF::FindDict(page.GetSDFObj(), N::AA);
  Obj* const viewports = SDF::FindArray(page.GetSDFObj(), "VP");
  // A page with neither gets no entry, and Pages itself is made for the first page that needs one.
  if (!actions && !viewports) return;
  Obj& entry = *SDF::GetOrCreateArray(m_info, "Pages").PushBackDict();
  entry.PutNumber("Number", number);
  if (actions) DescribeTriggers(actions, nullptr, TriggersOf::widget, *entry.PutDict("Actions"));
  if (viewports) entry.Put("VP", PDF::CopyWithoutPages(*viewports, m_info.RequireDoc()));
}

// The calculation order is written in any case, even when empty, and keeps the order of /CO
// without the fields that have no name. GlobalActions depends on `with_actions`, and Init within
// it on there being a script.
void FormDescriber::AddDocument(const PDF::PDFDoc& doc, bool with_actions) {
  Obj& order = *m_info.PutArray("CalculationOrder");
  const Obj* const fields = SDF::FindArray(doc.GetAcroForm(), N::CO);
  for (size_t i = 0; fields && i < fields->Size(); ++i)
    if (const UString name = GetFieldName(*fields->GetAt(i)); !name.Empty()) order.PushBackText(name);
  if (!with_actions) return;
  Obj& actions = *m_info.PutDict("GlobalActions");
  for (const UString& script : SDF::GetDocumentJavaScripts(doc.GetDocument())) {
    Obj& entry = *SDF::GetOrCreateArray(actions, "Init").PushBackDict();
    entry.PutName("Name", "JavaScript");
    entry.PutText("JavaScript", script);
  }
  const Obj* const open = doc.GetOpenAction();
  // An open action may also be an array, which is a destination and has no actions to describe.
  if (open && open->IsDict()) DescribeActions(*open, *actions.PutArray("Open"));
}

void DescribeAppearances(const Annot& annot, Obj& entry) {
  Obj* const dict = annot.GetSDFObj();
  // The reference consists of the object and generation number, which a direct object doesn't
  // have.
  if (!dict->IsIndirect()) return;
  const Rect rect = annot.GetRect();
  const auto add = [&](Annot::State state, const char* state_name, const char* name, const Obj& appearance) {
    if (!appearance.IsStream()) return;
    Obj& reference = *SDF::GetOrCreateArray(entry, "Aprefs").PushBackDict();
    reference.PutNumber("ObjNum", dict->GetObjNum());
    reference.PutNumber("GenNum", dict->GetGenNum());
    reference.PutNumber("X", rect.x1);
    reference.PutNumber("Y", rect.y2);
    // Normal is the state that is meant when there is no AnnotState.
    if (state != Annot::e_normal) reference.PutName("AnnotState", state_name);
    if (name) reference.PutName("AppearanceState", name);
    if (const std::string mode = FindBlendMode(appearance); !mode.empty())
      reference.PutName("BlendMode", SDF::Key(mode));
  };
  constexpr N kKeys[] = {N::N, N::R, N::D};
  for (const auto& [state, state_name] : kStates) {
    // The state is the index, so kKeys must have the order of the enum: normal, rollover, down.
    const Obj* const appearance = SDF::FindLive(SDF::FindDict(dict, N::AP), kKeys[state]);
    // A dictionary has one appearance for each named state, and `add` passes over what isn't a
    // stream. A stream is the sole appearance and has no name to tell.
    if (appearance && appearance->IsDict()) {
      for (const SDF::DictEntry named : appearance->Entries()) add(state, state_name, named.key->c_str(), *named.value);
    } else if (appearance) {
      add(state, state_name, nullptr, *appearance);
    }
  }
}

}  // namespace qox::FDF
