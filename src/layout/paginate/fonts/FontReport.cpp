/*
 * Counts how often each character stands in each font of a document's text, and finds out which of
 * them the document's own fonts can't show. TextCounter gathers the counts from the body, the
 * headers and the footers. MakeFontReport then takes one entry of its map after the other, asks
 * the embedded fonts for a face and notes the characters that this face doesn't cover. Write works
 * from the finished report alone and needs neither the document nor its fonts.
 */
#include "layout/paginate/fonts/FontReport.h"

#include <algorithm>
#include <set>
#include <tuple>

#include "base/core/Exception.h"
#include "base/text/Unicode.h"
#include "layout/paginate/fonts/EmbeddedFonts.h"

namespace qox::Layout {
namespace {

struct FontName {
  std::string family;
  bool is_bold, is_italic;

  std::string GetStyle() const { return std::string(is_bold ? "Bold" : "") + (is_italic ? "Italic" : ""); }
  // This is also the order of the report: longer families first, those of equal length in reverse
  // alphabetical order, then styles in alphabetical order. "Somebody's" thus comes before
  // "Broken", and "Whole" before "Empty".
  friend bool operator<(const FontName& a, const FontName& b) {
    if (a.family != b.family) return std::pair(a.family.size(), a.family) > std::pair(b.family.size(), b.family);
    return a.GetStyle() < b.GetStyle();
  }
};

class TextCounter {
public:
  explicit TextCounter(const FlowDocument& document) {
    Count(document);
    for (const Element* section = document.First(); section; section = section->Next())
      for (const RepeatedContent* content : {&As<Section>(section)->header, &As<Section>(section)->footer})
        for (const auto& group : {content->first, content->even, content->other})
          if (group && m_known.insert(group.get()).second) Count(*group);
  }

  std::map<FontName, std::map<uint32_t, uint32_t>> fonts;

private:
  void Count(const ContentNode& node) {
    // The walk begins with the node itself and stays below it.
    for (const Element* element = &node; element; element = NextInTree(*element, node))
      if (const TextRun* run = As<TextRun>(element)) Count(*run);
  }
  void Count(const TextRun& run) {
    const uint32_t flags = run.style->GetFlags();
    // The entry is made before a character is counted, so a font that has nothing but spaces is
    // still reported, with a count of 0.
    auto& characters = fonts[{run.style->Get<&ResolvedFormat::font>(), (flags & e_bold) != 0, (flags & e_italic) != 0}];
    StringRef text = run.text;
    uint32_t character = 0;
    // A length of 0 ends the loop, at the end of the text as well as at bytes that can't be
    // decoded; what follows such bytes in the run isn't counted.
    while (const size_t length = Uni::TryCodePointFromUTF8(text.Bytes(), text.size(), &character)) {
      text.TakeFront(static_cast<uint32_t>(length));
      if (character != ' ') ++characters[character];
    }
  }

  std::set<const Group*> m_known;  // sections may share them
};

// Nothing for a font that is missing, or so damaged that it can't be used.
FontSupport::CoverageRanges FindCoverage(EmbeddedFontProvider& fonts, const FontSupport::FontFaceInfo& wanted) {
  try {
    const auto face = fonts.FindFace(wanted, FT::FaceSize());
    return face ? face->GetCoverage() : FontSupport::CoverageRanges();
  } catch (const Common::Exception&) {
    // With no coverage, each character of the font counts as missed.
    return {};
  }
}

}  // namespace

uint32_t FontReport::Font::Count() const {
  uint32_t count = 0;
  for (const auto& [character, times] : characters) count += times;
  return count;
}

uint32_t FontReport::Font::CountMissed() const {
  uint32_t count = 0;
  // at() throws for a character without a count, so missed may hold only keys of characters.
  for (const uint32_t character : missed) count += characters.at(character);
  return count;
}

FontReport MakeFontReport(const FlowDocument& document) {
  // The empty set spares the code below a check for null. It and the library are declared before
  // the provider, so they outlive it.
  const EmbeddedFonts none, &embedded = document.fonts ? *document.fonts : none;
  FT::FreeTypeLibrary library;
  EmbeddedFontProvider provider(embedded, library);
  FontReport report;
  // The loop keeps the whole temporary counter alive, not just its map, and the counts may be
  // moved out since only the keys are const.
  for (auto& [name, characters] : TextCounter(document).fonts) {
    FontReport::Font font{name.family, name.GetStyle(), std::move(characters), {}};
    font.is_embedded = embedded.Contains(name.family, name.is_bold, name.is_italic);
    // A font can be listed without data, so this may be false where is_embedded is true.
    font.has_data = embedded.Find(name.family, name.is_bold, name.is_italic) != nullptr;
    FontSupport::FontFaceInfo wanted;
    wanted.family = name.family;
    if (name.is_bold) wanted.SetWeightCode(FontSupport::WeightCodeOfWeight(700));
    if (name.is_italic) wanted.style_flags |= FontSupport::e_italic;
    const FontSupport::CoverageRanges coverage = FindCoverage(provider, wanted);
    // The keys come in ascending order, and so do the missed characters.
    for (const auto& [character, times] : font.characters)
      if (!coverage.CoversCodePoint(character)) font.missed.push_back(character);
    report.fonts.push_back(std::move(font));
  }
  return report;
}

void FontReport::Write(KeyValueSerializerBase& into) const {
  const auto write_characters = [&](const char* key, const auto& characters, const auto& get) {
    into.BeginArray(key);
    // Elements of an array have no key of their own; get takes the number from a map entry or from
    // a plain element.
    for (const auto& one : characters) into.Write(StringRef(), uint32_t{get(one)});
    into.EndArray();
  };
  into.BeginObject("documentFonts");
  for (const Font& font : fonts) {
    into.BeginObject(font.GetFullName()).Write("font", font.GetFullName());
    into.Write("numCharsInDoc", font.Count()).Write("numCharsMissed", font.CountMissed());
    write_characters("codepointsInDoc", font.characters, [](const auto& one) { return one.first; });
    into.EndObject();
  }
  into.EndObject();
  into.BeginObject("substituteFonts");
  for (const Font& font : fonts) {
    if (font.missed.empty()) continue;
    into.BeginObject(font.GetFullName()).Write("font", font.GetFullName());
    // A missed character stands in the text at least once, so the count isn't 0 here.
    into.Write("textFractionMissing", static_cast<double>(font.CountMissed()) / font.Count());
    into.Write("totalMissCount", font.CountMissed());
    write_characters("missedCodepoints", font.missed, [](uint32_t character) { return character; });
    into.Write("nonEmbedded", !font.is_embedded).Write("incompleteEmbeddedFont", font.is_embedded);
    into.Write("emptyEmbeddedFont", font.is_embedded && !font.has_data).EndObject();
  }
  into.EndObject();
  into.Write("requiresFontSubstitution",
             std::ranges::any_of(fonts, [](const Font& font) { return !font.missed.empty(); }));
}

}  // namespace qox::Layout
