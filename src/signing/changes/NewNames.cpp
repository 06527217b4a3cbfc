#include "signing/changes/NewNames.h"

#include <algorithm>
#include <string_view>

#include "base/core/Ascii.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/content/ContentInput.h"
#include "pdf/doc/Page.h"
#include "pdf/field/FieldIterator.h"
#include "sdf/doc/PageTree.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/StreamData.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

using Names = std::set<std::string, std::less<>>;

// "F#31" is F1.
std::string Unescape(std::string_view name) {
  std::string text;
  for (size_t i = 0; i < name.size(); ++i) {
    const bool is_escape =
        name[i] == '#' && i + 2 < name.size() && HexDigit(name[i + 1]) >= 0 && HexDigit(name[i + 2]) >= 0;
    text += is_escape ? static_cast<char>(HexDigit(name[i + 1]) * 16 + HexDigit(name[i + 2])) : name[i];
    if (is_escape) i += 2;
  }
  return text;
}

// Whatever looks like a name counts as one, also inside strings and pictures. What the content has itself doesn't.
bool HasOneOf(const Names& names, std::string_view content, const Obj* own = nullptr) {
  constexpr std::string_view kEnds("\0\t\n\f\r ()<>[]{}/%", 16);
  for (size_t at = content.find('/'); at < content.size();) {
    const size_t end = std::min(content.find_first_of(kEnds, at + 1), content.size());
    const std::string name = Unescape(content.substr(at + 1, end - at - 1));
    if (names.contains(name) && !(own && own->FindObj(name))) return true;
    at = content.find('/', end);
  }
  return false;
}

// A small number can turn what is shown, and the same text is other colours in a palette.
bool IsEqual(const Obj* a, const Obj* b) {
  SDF::EqualityOptions exactly;
  exactly.is_exact = true;
  return a && b ? a->IsEqualValue(b, SDF::ObjSkipSet(), true, exactly) : a == b;
}

// The names of the fonts, or of another kind, that are new in the resources. Nothing when an old one is missing, or
// another one now.
std::optional<Names> FindNewNames(const Obj& resources, const Obj* old_resources, const std::string& kind) {
  const Obj* const held = SDF::FindDict(&resources, kind);
  const Obj* const old_held = SDF::FindDict(old_resources, kind);
  Names names;
  if (held)
    for (const SDF::DictEntry entry : held->Entries()) names.insert(entry.key->Text().ToStdString());
  if (!old_held) return names;
  for (const SDF::DictEntry old : old_held->Entries()) {
    const Obj* const same = held ? held->FindObj(old.key->Text()) : nullptr;
    if (!IsEqual(same, old.value)) return std::nullopt;
    names.erase(old.key->Text().ToStdString());
  }
  return names;
}

// Searches content for calls of fonts, or of another kind, that its own resources lack. Programs then look into those
// that it lies in, some however far up.
class CallSearch {
public:
  CallSearch(const std::string& kind, const Names& names) : m_kind(kind), m_names(names) {}

  // Adds all looks of an annotation: one for each kind, or for each state of a kind.
  void AddAppearances(const Obj& annotation) {
    ForEach(SDF::FindDict(&annotation, "AP"), [&](const Obj& appearance) {
      if (appearance.IsStream()) return Add(appearance, nullptr);
      ForEach(&appearance, [&](const Obj& state) { Add(state, nullptr); });
    });
  }
  // Adds what the resources have.
  void AddHeld(const Obj* resources) {
    ForEach(SDF::FindDict(resources, N::XObject), [&](const Obj& each) {
      if (SDF::HasName(&each, N::Subtype, "Form")) Add(each, resources);
    });
    ForEach(SDF::FindDict(resources, N::Pattern), [&](const Obj& each) { Add(each, resources); });
    ForEach(SDF::FindDict(resources, N::ExtGState), [&](const Obj& each) {
      if (const Obj* const mask = SDF::FindDict(SDF::FindDict(&each, N::SMask), "G")) Add(*mask, resources);
    });
    ForEach(SDF::FindDict(resources, N::Font), [&](const Obj& font) {
      const Obj* const own = SDF::FindDict(&font, N::Resources);
      ForEach(SDF::FindDict(&font, "CharProcs"), [&](const Obj& glyph) { Add(glyph, own ? own : resources); });
    });
  }
  // `outer` are the resources of what the stream lies in, for streams that have none.
  void Add(const Obj& stream, const Obj* outer) {
    const Obj* const own = SDF::FindDict(&stream, N::Resources);
    const Content content{stream.GetDirect(), own ? own : outer};
    if (stream.IsStream() && m_seen.insert(content).second) m_waiting.push_back(content);
  }

  bool FindsAny() {
    while (!m_waiting.empty()) {
      const auto [stream, resources] = m_waiting.back();
      m_waiting.pop_back();
      const std::vector<unsigned char> bytes = Filters::ReadAll(*stream->GetDecodedStream());
      if (HasOneOf(m_names, {reinterpret_cast<const char*>(bytes.data()), bytes.size()},
                   SDF::FindDict(resources, m_kind)))
        return true;
      AddHeld(resources);
    }
    return false;
  }

private:
  using Content = std::pair<const Obj*, const Obj*>;  // a stream and its resources

  template <class Visit>
  static void ForEach(const Obj* dict, Visit visit) {
    if (!dict || !dict->IsDict()) return;
    for (const SDF::DictEntry entry : dict->Entries()) visit(*entry.value);
  }

  const std::string& m_kind;
  const Names& m_names;
  std::vector<Content> m_waiting;
  std::set<Content> m_seen;
};

// Whether a field without an appearance shows a text all the same.
bool HasText(const Field& field, Field::Type type) {
  return field.FindAttribute(N::V) || (type == Field::e_button && SDF::FindDict(field.GetSDFObj(), "MK")) ||
         (type == Field::e_choice && !field.GetFlag(Field::e_combo) && field.FindAttribute(N::Opt));
}

// Viewers draw fields when the form asks for it, and those with a text that lack an appearance. Calls back with the
// default appearance of each, which may be null, until the answer is true.
template <class Visit>
bool AnyDrawnField(SDF::Document& doc, Visit visit) {
  Obj* const form = SDF::FindDict(doc.GetRoot(), N::AcroForm);
  const Obj* const is_redrawn = SDF::FindLive(form, "NeedAppearances");
  const bool are_all = is_redrawn && is_redrawn->IsBool() && is_redrawn->GetBool();
  for (FieldIterator at(form); !at.AtEnd(); at.Next()) {
    const Field field = at.Current();
    const Obj* const type = field.FindAttribute(N::FT);
    if (!type || type->IsName("Sig")) continue;
    const bool is_drawn =
        are_all || (!SDF::FindDict(field.GetSDFObj(), "AP") && HasText(field, field.GetTypeFromFT(*type)));
    if (is_drawn && visit(field.GetDefaultAppearance())) return true;
  }
  return false;
}

bool CallsForOne(const Names& names, const Obj* default_appearance) {
  return default_appearance && default_appearance->IsString() &&
         HasOneOf(names, SDF::BytesOf(*default_appearance).View());
}

// Whether viewers draw fields or text notes with these fonts of the form.
bool AreDrawn(const Names& names, SDF::Document& doc) {
  if (names.empty()) return false;
  for (const SDF::Indirect* const page : SDF::ListPages(doc)) {
    const Obj* const notes = SDF::FindArray(page, N::Annots);
    for (size_t i = 0; notes && i < notes->Size(); ++i) {
      const Obj* const note = notes->GetAt(i);
      if (note->IsDict() && SDF::HasName(note, N::Subtype, "FreeText") && !SDF::FindDict(note, "AP") &&
          CallsForOne(names, SDF::FindLive(note, N::DA)))
        return true;
    }
  }
  return AnyDrawnField(doc, [&names](const Obj* appearance) { return CallsForOne(names, appearance); });
}

// Without those that viewers take for these names anyway. Some programs add them to each form that they fill.
Names WithoutUsual(Names names, const Obj& resources) {
  constexpr std::string_view kPlain[] = {"Type", "Subtype", "BaseFont", "Encoding", "Name"};
  for (const auto& [name, base_font] : {std::pair("Helv", "Helvetica"), {"ZaDb", "ZapfDingbats"}}) {
    const Obj* const font = SDF::FindDict(SDF::FindDict(&resources, N::Font), name);
    const Obj* const encoding = SDF::FindLive(font, N::Encoding);
    if (!SDF::HasName(font, N::Subtype, "Type1") || !SDF::HasName(font, N::BaseFont, base_font) ||
        (encoding && !encoding->IsName("WinAnsiEncoding")))
      continue;
    bool is_plain = true;
    for (const SDF::DictEntry entry : font->Entries())
      is_plain &= std::ranges::find(kPlain, entry.key->Text().View()) != std::end(kPlain);
    if (is_plain) names.erase(name);
  }
  return names;
}

bool DoFieldsUse(const std::string& kind, const Names& names, SDF::Document& doc) {
  CallSearch search(kind, names);
  for (FieldIterator at(SDF::FindDict(doc.GetRoot(), N::AcroForm)); !at.AtEnd(); at.Next())
    search.AddAppearances(*at.Current().GetSDFObj());
  return search.FindsAny();
}

bool HaveSameEntries(const Obj& a, const Obj& b, std::initializer_list<StringRef> except) {
  const auto has_all = [except](const Obj& from, const Obj& in) {
    for (const SDF::DictEntry entry : from.Entries())
      if (std::ranges::find(except, entry.key->Text()) == except.end() && !IsEqual(entry.value, in.FindObj(*entry.key)))
        return false;
    return true;
  };
  return has_all(a, b) && has_all(b, a);
}

bool IsSameAppearance(const Obj& appearance, const Obj& old_appearance) {
  const Obj* const resources = SDF::FindDict(&appearance, N::Resources);
  const Obj* const old_resources = SDF::FindDict(&old_appearance, N::Resources);
  const std::string kinds[] = {"Font", "XObject"};
  if (!resources || !old_resources || !HaveSameEntries(appearance, old_appearance, {"Resources"}) ||
      !HaveSameEntries(*resources, *old_resources, {kinds[0], kinds[1]}) ||
      !SDF::HasSameData(appearance, old_appearance))
    return false;
  return std::ranges::all_of(kinds, [&](const std::string& kind) {
    const std::optional<Names> names = FindNewNames(*resources, old_resources, kind);
    if (!names) return false;
    CallSearch search(kind, *names);
    search.Add(old_appearance, nullptr);
    return !search.FindsAny();
  });
}

}  // namespace

bool NewNames::DoesFormUse(const std::string& kind, const Names& names, const Names& unusual) {
  const auto [known, is_new] = m_in_form.try_emplace({kind, names, unusual}, false);
  if (is_new) known->second = DoFieldsUse(kind, names, m_signed) || AreDrawn(unusual, m_signed);
  return known->second;
}

bool NewNames::DoPagesUse(const std::string& kind, const Names& names, const Obj* resources) {
  if (m_pages.empty())
    for (SDF::Indirect* const page : SDF::ListPages(m_signed))
      if (const Obj* const used = Page(page).FindInheritedAttribute(N::Resources))
        m_pages.emplace(used->GetDirect(), page);
  const auto [first, last] = m_pages.equal_range(resources);
  CallSearch search(kind, names);
  search.AddHeld(resources);
  return std::any_of(first, last, [&](const auto& page) {
    const Obj* const notes = SDF::FindArray(page.second, N::Annots);
    for (size_t i = 0; notes && i < notes->Size(); ++i) search.AddAppearances(*notes->GetAt(i));
    if (search.FindsAny()) return true;
    const Obj* const contents = Page(page.second).GetContents();
    if (!contents) return false;
    ContentInput input(ContentInput::Parts{*contents});
    const std::vector<unsigned char> bytes = Filters::ReadAll(input);
    return HasOneOf(names, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
  });
}

bool NewNames::DoFieldsLackDefault() const {
  return AnyDrawnField(m_signed, [](const Obj* appearance) { return !appearance; });
}

bool NewNames::AreUnused(const Obj& resources, const Obj* old_resources, const std::string& kind) {
  if (old_resources) old_resources = old_resources->GetDirect();
  const auto [known, is_new] = m_known.try_emplace({kind, resources.GetDirect(), old_resources}, false);
  if (!is_new) return known->second;
  const std::optional<Names> names = FindNewNames(resources, old_resources, kind);
  if (!names) return false;
  const Names unusual = kind == "Font" ? WithoutUsual(*names, resources) : Names();
  known->second = names->empty() || !(DoesFormUse(kind, *names, unusual) || DoPagesUse(kind, *names, old_resources));
  return known->second;
}

// One for each kind, or for each state of a kind.
bool NewNames::ShowSame(const Obj& appearances, const Obj& old_appearances, int levels) {
  if (levels == 0 || !appearances.IsDict() || !old_appearances.IsDict() || appearances.Size() != old_appearances.Size())
    return false;
  for (const SDF::DictEntry entry : appearances.Entries()) {
    const Obj* const old = old_appearances.FindObj(*entry.key);
    if (!old || entry.value->IsIndirect() != old->IsIndirect()) return false;  // some programs look here only
    const bool are_streams = entry.value->IsStream() && old->IsStream();
    if (!IsEqual(entry.value, old) &&
        !(are_streams ? IsSameAppearance(*entry.value, *old) : ShowSame(*entry.value, *old, levels - 1)))
      return false;
  }
  return true;
}

}  // namespace qox::PDF
