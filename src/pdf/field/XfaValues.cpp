#include "pdf/field/XfaValues.h"

#include <mutex>

#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldValue.h"
#include "pdf/field/XfaData.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// An array of names and the packets that they stand for, or all packets in one stream
const Obj* FindPacket(const Obj* xfa) {
  if (!xfa || !xfa->IsArray()) return xfa && xfa->IsStream() ? xfa : nullptr;
  for (size_t i = 0; i + 1 < xfa->Size(); ++i)
    if (xfa->GetAt(i)->IsString() && xfa->GetAt(i)->GetAsPDFText() == UString(u"datasets") &&
        xfa->GetAt(i + 1)->IsStream())
      return xfa->GetAt(i + 1);
  return nullptr;
}

class XfaValues final : public SDF::DocPart {
public:
  explicit XfaValues(SDF::Document& doc) noexcept : m_doc(doc) {}
  void Restored() override { m_is_read = false; }

  Obj* Find(Field field) {
    std::lock_guard lock(m_mutex);
    if (!m_is_read) Read();
    if (m_values.empty()) return nullptr;
    const auto value = m_values.find(field.GetName().ConvertToUtf8());
    return value == m_values.end() ? nullptr : value->second.get();
  }

  // They don't count any more: nobody finds them while they go into their fields.
  std::map<std::string, SDF::ObjHolder> Take() {
    std::lock_guard lock(m_mutex);
    if (!m_is_read) Read();
    return std::exchange(m_values, {});
  }

private:
  Obj* FindForm() const { return SDF::FindDict(m_doc.GetRoot(), N::AcroForm); }

  void Read() {
    m_is_read = true;
    m_values.clear();
    const Obj* packet = FindPacket(SDF::FindLive(FindForm(), N::XFA));
    if (!packet) return;
    XFAFieldMatcher fields;
    std::map<std::string, Field> buttons;
    for (FieldIterator field(FindForm()); !field.AtEnd(); field.Next()) {
      const std::string name = field.Current().GetName().ConvertToUtf8();
      fields.Add(name);
      const Obj* const type = field.Current().FindAttribute(N::FT);
      if (type && type->IsName(N::Btn)) buttons.emplace(name, field.Current());
    }
    try {
      const auto data = packet->GetDecodedStream();
      Filters::FilterReader reader(*data);
      for (const auto& [name, text] : ReadXfaData(reader, fields)) {
        const auto button = buttons.find(name);
        UString value{StringRef(text)};
        if (const char* state = button != buttons.end() ? FindStateByText(button->second, value) : nullptr)
          value = UString(StringRef(state), UString::e_src_escaped_bytes);
        m_values.emplace(name, new SDF::Str(value));
      }
    } catch (const Common::Exception&) {  // the fields have values of their own
    }
  }

  SDF::Document& m_doc;
  std::mutex m_mutex;
  bool m_is_read = false;
  std::map<std::string, SDF::ObjHolder> m_values;  // by the full names of fields
};

SDF::Document* DocOf(Field field) {
  SDF::Document* doc = field.GetSDFObj() ? field.GetSDFObj()->GetDoc() : nullptr;
  return doc;
}

// Data hold the state of a button in words of their own, so those that none of its widgets knows say nothing.
bool CanTake(Field field, const Obj& value) {
  const Field::Type type = field.GetType();
  if (type != Field::e_check && type != Field::e_radio) return type == Field::e_text || type == Field::e_choice;
  return HasState(field, value.GetAsPDFText());
}

}  // namespace

Obj* FindXfaValue(Field field) {
  SDF::Document* doc = DocOf(field);
  Obj* value = doc ? doc->Part<XfaValues>().Find(field) : nullptr;
  return value && CanTake(field, *value) ? value : nullptr;
}

void CommitXfaValues(SDF::Document& doc) {
  Obj* form = SDF::FindDict(doc.GetRoot(), N::AcroForm);
  if (!form || !form->FindObj(N::XFA)) return;
  const auto values = doc.Part<XfaValues>().Take();
  form->Erase(N::XFA);
  for (const auto& [name, value] : values) {
    try {
      const Field field = FindField(form, UString(StringRef(name))).Current();
      if (field.IsValid() && CanTake(field, *value)) SetFieldValue(field, value.get());
    } catch (const Common::Exception&) {  // a damaged field doesn't cost the others their values
    }
  }
}

}  // namespace qox::PDF
