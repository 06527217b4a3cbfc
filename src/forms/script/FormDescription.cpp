/*
 * Turns a document's form into the JSON that the script runtime reads. A Writer goes through the
 * fields of the form, then through the widgets on the pages, and finally through the calculation
 * order, adding to one serializer as it goes. Fields are identified by their full text names, and
 * a set of the names written keeps them from appearing twice. GetActionScript also serves callers
 * that need just the script of one action.
 */
#include "forms/script/FormDescription.h"

#include <charconv>
#include <unordered_set>

#include "base/format/JsonSerializer.h"
#include "pdf/annot/Annot.h"
#include "pdf/doc/Action.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/Scripts.h"

namespace qox::js {

using PDF::Field;
using SDF::N;
using SDF::Obj;

namespace {

struct NamedFlag {
  uint32_t mask;
  const char* name;
};
// Masks for the field's Ff entry. A value of 0x1001 gives "Multiline" and "ReadOnly", in the order
// of this table.
constexpr NamedFlag kFlags[] = {{0x40000, "Edit"},        {0x10000, "PushButton"}, {0x8000, "Radio"},
                                {0x20000, "Combo"},       {0x1000, "Multiline"},   {0x1, "ReadOnly"},
                                {0x200000, "MultiSelect"}};

struct Trigger {
  uint32_t event;  // see pdf/doc/Action.h
  const char* key;
};
// Pairs the event numbers of GetTriggerAction with the letters under which the runtime looks for
// the scripts; 14 and "F" are the format event.
constexpr Trigger kTriggers[] = {{16, "C"}, {15, "V"}, {13, "K"}, {14, "F"}};

// Empty for arrays and the like.
std::string GetText(const Obj& value) {
  if (value.IsString()) return value.GetAsPDFText().ConvertToUtf8();
  if (value.IsName()) return UString(value.GetName(), UString::e_src_escaped_bytes).ConvertToUtf8();
  if (value.IsBool()) return value.GetBool() ? "true" : "false";
  if (!value.IsNumber()) return {};
  char digits[32];
  // to_chars writes the shortest digits that give the same number again and ignores the locale, so
  // 1.50 becomes "1.5". It adds no terminating null, hence the end pointer.
  return std::string(digits, std::to_chars(digits, std::end(digits), value.GetNumber()).ptr);
}

class Writer {
public:
  explicit Writer(SDF::Document& doc) : m_doc(RefPtr<SDF::Document>(&doc)) {}
  std::string Write();

private:
  void WriteFields();
  void WriteField(Field field);
  void WriteOptions(const Obj* options);
  void WriteActions(Field field);
  void WriteScripts(const char* key, const Obj* action);
  void WriteWidget(Field widget);
  void WriteCalculationOrder();
  template <class Use>
  void ForEachWidget(Use use);

  PDF::PDFDoc m_doc;
  JsonSerializer m_json;
  std::unordered_set<std::string> m_names;  // of the fields that are written
};

// Calls `use` for the widget annotations on the pages, starting with page 1. A field with several
// widgets comes up once for each of them, so callers that want fields have to filter out repeats.
template <class Use>
void Writer::ForEachWidget(Use use) {
  for (PDF::PageIterator page = m_doc.GetPageIterator(1); !page.AtEnd(); ++page)
    for (uint32_t i = 0, count = page.Current().GetNumAnnots(); i < count; ++i) {
      Obj* annot = page.Current().GetAnnot(i);
      if (SDF::HasName(annot, N::Subtype, N::Widget) && Field(annot).IsValid()) use(Field(annot));
    }
}

std::string Writer::Write() {
  m_json.BeginArray("fields");
  WriteFields();
  m_json.EndArray().BeginArray("widgets");
  ForEachWidget([&](Field widget) { WriteWidget(widget); });
  m_json.EndArray().BeginArray("calculationOrder");
  WriteCalculationOrder();
  m_json.EndArray();
  return m_json.GetText().ToStdString();
}

// Some forms don't list all fields that stand on their pages.
void Writer::WriteFields() {
  // The form's own list goes first, so its fields keep their order, and the widgets add what it
  // lacks.
  for (PDF::FieldIterator field(m_doc.GetAcroForm()); !field.AtEnd(); field.Next()) WriteField(field.Current());
  ForEachWidget([&](Field widget) { WriteField(widget); });
}

// Accepts a widget as well as a field, and goes from it to the field that it belongs to.
void Writer::WriteField(Field node) {
  const Field field = node.ResolveFieldDict();
  if (!field.IsValid()) return;
  const std::string name = field.GetName().ConvertToUtf8();
  // The first field of a name wins. This also skips the widgets of fields that the form has listed
  // already.
  if (!m_names.insert(name).second) return;
  m_json.BeginObject("").Write("name", name);
  if (const Obj* value = PDF::GetFieldValue(field)) m_json.Write("value", GetText(*value));
  if (const Obj* value = field.FindAttribute(N::DV)) m_json.Write("defaultValue", GetText(*value));
  if (const Obj* type = field.FindAttribute(N::FT); type && type->IsName()) {
    m_json.Write("type", GetText(*type));
    WriteOptions(field.FindAttribute(N::Opt));
  }
  const Obj* stored = field.FindAttribute(N::Ff);
  // Goes through int64_t because converting a negative floating-point number straight to an
  // unsigned type is undefined. This way, -1 has all bits set. Anything but a number counts as no
  // flags.
  const auto flags =
      stored && stored->IsNumber() ? static_cast<uint32_t>(static_cast<int64_t>(stored->GetNumber())) : 0;
  m_json.BeginArray("flags");
  for (const NamedFlag& flag : kFlags)
    if (flags & flag.mask) m_json.Write("", flag.name);
  m_json.EndArray();
  WriteActions(field);
  m_json.EndObject();
}

void Writer::WriteOptions(const Obj* options) {
  if (!options || !options->IsArray()) return;
  m_json.BeginArray("options");
  for (size_t i = 0; i < options->Size(); ++i) {
    const Obj* const option = options->GetAt(i);
    // An option is either a string, or a pair of the value and the text to display. [(de)
    // (Germany)] gives "de" as value and "Germany" as displayValue, while (de) alone gives just
    // the value.
    const bool has_both = option->IsArray() && option->Size() == 2;
    const Obj* const value = has_both ? option->GetAt(0) : option;
    // Entries whose value isn't a string are left out, so positions in the JSON can differ from
    // those in Opt.
    if (!value->IsString()) continue;
    m_json.BeginObject("").Write("value", GetText(*value));
    if (has_both) m_json.Write("displayValue", GetText(*option->GetAt(1)));
    m_json.EndObject();
  }
  m_json.EndArray();
}

void Writer::WriteActions(Field field) {
  bool has_any = false;
  for (const Trigger& trigger : kTriggers) {
    const Obj* action = field.GetTriggerAction(trigger.event);
    if (!action) continue;
    // The object is opened at the first action found, so that a field without actions has no
    // "actions" member at all.
    if (!has_any) m_json.BeginObject("actions");
    has_any = true;
    WriteScripts(trigger.key, action);
  }
  if (has_any) m_json.EndObject();
}

// Follows the chain of Next entries and writes the scripts in that order. Actions of other types
// are passed over, but their successors still count. The set of visited actions ends a chain that
// runs in a circle: A, B, A gives two entries. A Next that isn't a dictionary ends it as well.
void Writer::WriteScripts(const char* key, const Obj* action) {
  std::unordered_set<const Obj*> visited;
  m_json.BeginArray(key);
  for (; action && action->IsDict() && visited.insert(action).second; action = SDF::FindLive(action, N::Next))
    if (SDF::HasName(action, N::S, N::JavaScript))
      m_json.BeginObject("").Write("name", "JavaScript").Write("javascript", GetActionScript(action)).EndObject();
  m_json.EndArray();
}

// Writes the names of the states that a check box or radio button has appearances for, taken from
// the keys of its N, R and D dictionaries. The objects under them stay empty, as the names are the
// whole information.
void Writer::WriteWidget(Field widget) {
  const Field::Type type = widget.GetType();
  if (type != Field::e_check && type != Field::e_radio) return;
  m_json.BeginObject("").Write("fieldName", widget.GetName().ConvertToUtf8()).BeginObject("appearances");
  const Obj* appearances = SDF::FindDict(widget.GetSDFObj(), N::AP);
  for (const SDF::Key state : {N::N, N::R, N::D})
    if (const Obj* states = SDF::FindDict(appearances, state))
      for (const SDF::DictEntry entry : states->Entries())
        if (const std::string name = GetText(*entry.key); !name.empty()) m_json.BeginObject(name).EndObject();
  m_json.EndObject().EndObject();
}

void Writer::WriteCalculationOrder() {
  const Obj* order = SDF::FindArray(m_doc.GetAcroForm(), N::CO);
  // Without an order the loop doesn't run and the array stays empty. Entries that aren't
  // dictionaries or valid fields are skipped.
  for (size_t i = 0; order && i < order->Size(); ++i)
    if (const Field field(order->GetAt(i)); field.GetSDFObj()->IsDict() && field.IsValid())
      m_json.Write("", field.GetName().ConvertToUtf8());
}

}  // namespace

std::string DescribeForm(SDF::Document& doc) { return Writer(doc).Write(); }

std::string GetActionScript(const Obj* action) { return SDF::GetObjText(SDF::FindLive(action, N::JS)).ConvertToUtf8(); }

}  // namespace qox::js
