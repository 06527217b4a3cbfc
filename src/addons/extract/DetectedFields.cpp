/*
 * Turns JSON about boxes seen on pages into form fields. AddDetectedFields makes one Names for the
 * whole document and a FormPage for each usable entry of "pages", hands it the elements and then
 * calls Finish. FormPage takes each box into page space, removes the older fields below it or
 * gives way to them, and creates the widget. Radio buttons wait in a list until Finish puts them
 * on the page.
 */
#include "addons/extract/DetectedFields.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>

#include "base/core/Exception.h"
#include "base/values/JSONValue.h"
#include "forms/fields/ChangeField.h"
#include "forms/widgets/ChoiceWidget.h"
#include "forms/widgets/NewWidget.h"
#include "forms/widgets/RadioButtonGroup.h"
#include "graphics/vector/Quad.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldMerge.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

namespace {

struct FieldType {
  const char* name;
  const WidgetKind* kind;
};
constexpr FieldType kTypes[] = {
    {"formTextField", &kTextWidget},
    {"formCheckBox", &kCheckBox},
    {"formComboBox", &kComboBox},
    {"formListBox", &kListBox},
    {"formButton", &kPushButton},
    {"formRadioButton", &kRadioButton},
    {"formDigitalSignature", &kSignatureWidget},
};

// Joins the words with single spaces. Empty ones add no space, so "First", "" and "Name" give
// "First Name".
UString ReadWords(const JSONValue& owner) {
  std::string text;
  const JSONValue words = owner.Get("words");
  for (uint32_t i = 0; i < words.ArraySize(); ++i) {
    const std::string word = words.GetAt(i).Get("content").GetString();
    if (!text.empty() && !word.empty()) text += ' ';
    text += word;
  }
  return UString(StringRef(text));
}

// Gives nothing unless there are exactly four numbers, and Add then skips the element.
std::optional<Rect> ReadRect(const JSONValue& element) {
  const JSONValue sides = element.Get("rect");
  if (sides.ArraySize() != 4) return {};
  for (uint32_t i = 0; i < 4; ++i)
    if (!sides.GetAt(i).IsNumber()) return {};
  return Rect(sides.GetAt(0).GetDouble(), sides.GetAt(1).GetDouble(), sides.GetAt(2).GetDouble(),
              sides.GetAt(3).GetDouble());
}

// Boxes that only touch don't overlap: with a.x2 = 10 and b.x1 = 10 the first test is already
// false.
bool Overlap(const Rect& a, const Rect& b) { return a.x2 > b.x1 && b.x2 > a.x1 && a.y2 > b.y1 && b.y2 > a.y1; }

// Keeps field names distinct over all pages, starting from those that the document has.
class Names {
public:
  explicit Names(const PDFDoc& doc) {
    SDF::Obj* const form = doc.GetAcroForm();
    for (FieldIterator field(form); form && !field.AtEnd(); field.Next()) m_used.insert(field.GetName());
  }

  // The name itself, or with a number behind it
  UString MakeUnique(const UString& name) {
    UString unique = name;
    // If "Name" is taken, "Name1" is tried, then "Name2". The counter stays at the last number
    // tried, so the next "Name" goes on with "Name3" and doesn't test the earlier ones again. An
    // empty name is returned as it is and never recorded.
    for (int& number = m_numbers[name]; !name.Empty() && !m_used.insert(unique).second;)
      unique = name + UString(StringRef(std::to_string(++number)));
    return unique;
  }

private:
  std::set<UString> m_used;
  std::map<UString, int> m_numbers;  // the last that was tried
};

class FormPage {
public:
  FormPage(PDFDoc& doc, Page page, bool from_top, bool replaces, Names& names)
      : m_doc(doc),
        m_page(page),
        m_to_page(page.GetDefaultMatrix(from_top).Inverse()),
        m_replaces(replaces),
        m_names(names) {
    // Only widgets that are on the page now are collected. Fields added later don't join m_old, so
    // detected fields neither replace nor block one another.
    for (uint32_t i = 0; i < page.GetNumAnnots(); ++i)
      if (const Annot annot(page.GetAnnot(i)); annot.Is(Annot::e_widget)) m_old.push_back(annot);
  }

  void Add(const JSONValue& element) {
    const auto* const type = std::ranges::find(kTypes, element.Get("type").GetString(), &FieldType::name);
    const std::optional<Rect> place = ReadRect(element);
    // Unknown types and bad places end here, before MakeRoom could remove an old field for
    // nothing.
    if (type == std::end(kTypes) || !place) return;
    const Rect rect = BoxOf(ToQuad(*place, m_to_page));
    if (!MakeRoom(rect)) return;
    const bool has_label = type->kind == &kCheckBox || type->kind == &kRadioButton;
    const UString name = ReadWords(element.Get(has_label ? "label" : "fieldKey"));
    if (type->kind == &kRadioButton) return AddRadioButton(rect, name);
    const bool is_signature = type->kind == &kSignatureWidget;
    // Signature fields go to CreateWidget with an empty name, whatever the JSON calls them.
    const UString unique = is_signature ? UString() : m_names.MakeUnique(name);
    AddField(rect, *type->kind, unique, ReadWords(element));
  }

  // Belongs after the last Add, and just once: until then the radio buttons aren't on the page,
  // and a second call would insert them again.
  void Finish() {
    for (const Annot& button : m_buttons) m_page.AnnotInsert(m_page.GetNumAnnots(), button.GetSDFObj());
  }

private:
  // False when an old field lies there and stays. One that shows elsewhere, too, only leaves this place.
  bool MakeRoom(const Rect& rect) {
    const auto is_below = [&](const Annot& old) { return Overlap(rect, old.GetRect()); };
    // Old fields win: a single overlap is enough to refuse the new one.
    if (!m_replaces) return std::ranges::none_of(m_old, is_below);
    for (const Annot& old : m_old) {
      if (!is_below(old)) continue;
      UnlinkField(*old.GetSDFObj());
      m_page.AnnotRemove(old.GetSDFObj());
    }
    // Removed widgets leave the list as well, or the next element at this place would unlink them
    // a second time.
    std::erase_if(m_old, is_below);
    return true;
  }

  void AddField(const Rect& rect, const WidgetKind& kind, const UString& name, const UString& text) {
    Widget widget = CreateWidget(m_doc.GetDocument(), rect, name, kind);
    // Kinds are told apart by address, so the reference has to lead to the very constants that
    // kTypes points to. A copy would match none of them.
    if (&kind == &kTextWidget) ChangeField(widget.GetField(), text);
    if (&kind == &kPushButton) widget.SetContents(text);
    // The words seen in a choice field become its single option.
    if ((&kind == &kComboBox || &kind == &kListBox) && !text.Empty()) AddOptions(widget, {&text, 1});
    RefreshAppearance(widget);
    m_page.AnnotInsert(m_page.GetNumAnnots(), widget.GetSDFObj());
  }

  // Those of a page are one group, called by its number. When a field of another kind is called so, it isn't joined.
  UString FindGroupName() {
    const UString number(StringRef(std::to_string(m_page.GetIndex())));
    const FieldIterator known = FindField(m_doc.GetAcroForm(), number);
    // An existing radio group with this name takes the new buttons in. If a text field is called
    // "3", the group for number 3 becomes "31" by way of MakeUnique.
    const bool is_group = !known.AtEnd() && known.Current().GetType() == Field::e_radio;
    return is_group ? number : m_names.MakeUnique(number);
  }

  void AddRadioButton(const Rect& rect, const UString& label) {
    // The group is made with the first radio button, so pages without any get none.
    if (!m_group) m_group = RadioButtonGroup::Create(m_doc.GetDocument(), FindGroupName());
    m_buttons.push_back(m_group->Add(rect, label.ConvertToUtf8()));
    RefreshAppearance(m_buttons.back());
  }

  PDFDoc& m_doc;
  Page m_page;
  const Matrix2D m_to_page;
  const bool m_replaces;
  Names& m_names;
  std::vector<Annot> m_old, m_buttons;
  std::optional<RadioButtonGroup> m_group;
};

}  // namespace

void AddDetectedFields(PDFDoc& doc, StringRef json, bool replaces) {
  const JSONValue all = JSONValue::ParseJSON(json), pages = all.Get("pages");
  // Without "properties" places count from the top. If they are there, only "originTop" means
  // that.
  const bool from_top =
      !all.Contains("properties") || all.Get("properties").Get("coordinateSystem").GetString() == "originTop";
  Names names(doc);
  for (uint32_t i = 0; i < pages.ArraySize(); ++i) {
    const JSONValue& page = pages.GetAt(i);
    const JSONValue number = page.Get("properties").Get("pageNumber"), elements = page.Get("formElements");
    // Page numbers start at 1. Entries with another type of number, or one beyond the last page,
    // are skipped, and the other pages still get their fields.
    if (number.GetType() != JSONValue::eInt || number.GetInt() < 1 ||
        static_cast<uint32_t>(number.GetInt()) > doc.GetPageCount())
      continue;
    FormPage form(doc, doc.GetPage(static_cast<uint32_t>(number.GetInt())), from_top, replaces, names);
    for (uint32_t k = 0; k < elements.ArraySize(); ++k) form.Add(elements.GetAt(k));
    form.Finish();
  }
}

}  // namespace qox::PDF
