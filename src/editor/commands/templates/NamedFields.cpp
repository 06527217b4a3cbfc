/*
 * Maps the letters of a page to the named fields whose marks enclose them. The constructor reads
 * the page once: marks set the current field, and text shown after them records where the field
 * changes. Find then searches these records by a letter's position.
 */
#include "editor/commands/templates/NamedFields.h"

#include <algorithm>

#include "sdf/objects/Lookup.h"
#include "tools/content/ShownText.h"

namespace qox::PDF::Editor {
namespace {

constexpr char kFields[] = "Field", kId[] = "ID", kFieldOfText[] = "FID", kName[] = "CalloutName";
constexpr char kTranslated[] = "TRANSEG";  // the name of those that only translations need

}  // namespace

std::string GetFieldName(const SDF::Obj& field) {
  const std::string name = SDF::FindText(&field, kName).ConvertToUtf8();
  return name == kTranslated ? std::string() : name;
}

NamedFields::NamedFields(EditSession& session, const Page& page) {
  const SDF::Obj* field = nullptr;
  ShownText texts;
  texts.on_other = [&](const Element& element) {
    const SDF::Obj* const tag = element.GetType() == Element::e_marked_content_point ? element.GetMCTag() : nullptr;
    if (!tag) return;
    const SDF::Obj* const properties = element.GetMCPropertyDict();
    if (tag->IsName("TextAttribsEnd")) field = nullptr;
    // A start mark replaces the field before it even without an end mark between them. If its
    // field is unknown or nameless, the text behind it belongs to none.
    if (!tag->IsName(kObjectMark) || !SDF::HasName(properties, "Type", "TextAttribs")) return;
    const SDF::Obj* const id = SDF::FindNumber(properties, kFieldOfText);
    field = id ? session.Styles().Find(kFields, kId, *id) : nullptr;
    if (field && GetFieldName(*field).empty()) field = nullptr;
  };
  texts.Read(page, [&](const Element&, int32_t position) {
    // Only changes are kept, and nothing before the first field, so HasAny means that some text
    // really is in a named one. Text between two fields gets an entry with null.
    if (field != (m_fields.empty() ? nullptr : m_fields.back().second)) m_fields.emplace_back(position, field);
  });
}

const SDF::Obj* NamedFields::Find(const Letter& letter) const {
  if (letter.IsBlank()) return nullptr;
  // The entry just before the first one beyond the letter covers it: with entries at 0, 10 and 17,
  // position 12 takes the one at 10.
  const auto next =
      std::ranges::upper_bound(m_fields, letter.position, {}, &std::pair<int32_t, const SDF::Obj*>::first);
  return next == m_fields.begin() ? nullptr : next[-1].second;
}

}  // namespace qox::PDF::Editor
