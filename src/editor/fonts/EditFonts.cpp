/*
 * Finds a font that shows given letters in the style of another one, with the codes and widths to
 * write them. The constructor collects the fonts of pages, of their forms and of the resource
 * pages kept for edits, and sorts them; this order decides between fonts that fit equally well.
 * Find goes from the nearest choice to the farthest and ends with a font that it makes. A font
 * counts only when it has all the letters. Which codes the content uses is read once, when first
 * needed, and serves fonts that aren't whole and the guess at serifs.
 */
#include "editor/fonts/EditFonts.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "pdf/content/Element.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/font/FontImpl.h"
#include "pdf/font/FontSubst.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/Usage.h"

namespace qox::PDF::Editor {
namespace {

using SDF::N;
using SDF::Obj;

// FontSearch asks for it before each dictionary of resources, not before each font, so the last
// dictionary may bring the list above it.
constexpr size_t kMostFonts = 1024;

// Falls back from BaseFont to Name, and to an empty text when the font has neither. "ABCDEF+Times"
// gives "Times"; only the place of the plus sign is checked, not the letters before it.
std::string GetFontName(const Obj& font) {
  const Obj* name = SDF::FindName(&font, N::BaseFont);
  if (!name) name = SDF::FindName(&font, N::Name);
  std::string text = name ? name->GetName() : "";
  constexpr size_t kTag = 7;  // "ABCDEF+"
  if (text.size() > kTag && text[kTag - 1] == '+') text.erase(0, kTag);
  return text;
}

UString ToText(std::u32string_view letters) {
  const std::vector<uint32_t> units(letters.begin(), letters.end());
  return FromUtf32(units.data(), static_cast<int>(units.size()));
}

// Of names without hyphens, what stands behind the family may be no style, but the maker's sign: "ArialMT"
FontSupport::FontFaceInfo GetFace(StringRef name) {
  // "TimesNewRomanPSMT" loses MT and then PS, while "Arial-BoldMT" stays whole because of its
  // hyphen. PS goes only where MT stood behind it.
  if (!name.Contains('-') && !name.Contains(' ') && name.ConsumeSuffix("MT")) name.ConsumeSuffix("PS");
  return FontSupport::FontFaceInfo::FromName(name);
}

// A font that isn't in the file is whole, but what it says of widths may only hold for the letters that were used.
bool HasLettersElsewhere(const Font& font, std::u16string_view letters) {
  if (!font.IsSimple() || font.IsEmbedded()) return false;
  // Each letter has to survive the way to a code and back. A code that gives another letter, or
  // several, would show something else than was asked for, and a width of 0 says that the font
  // tells nothing of the letter.
  return std::ranges::all_of(letters, [&font](char16_t letter) {
    uint32_t code = 0;
    char16_t shown[8]{};
    int32_t count = 0;
    return font.MapToCharcode(letter, code) && font.MapToUnicode(code, shown, count) && count == 1 &&
           shown[0] == letter && font.GetWidth(code) > 0;
  });
}

// Those in resources, and in the resources of their forms
class FontSearch {
public:
  std::vector<EditFont> fonts;

  // Works off a list instead of calling itself, so deeply nested forms can't use up the stack.
  // Forms that contain themselves end at m_seen.
  void Add(const Obj* resources) {
    std::vector<const Obj*> waiting{resources};
    while (!waiting.empty() && fonts.size() < kMostFonts) {
      const Obj* const next = waiting.back();
      waiting.pop_back();
      // Images and forms without resources put a null on the list, which is passed over here.
      // GetDirect makes two references to one object the same, so shared resources are searched
      // once.
      if (!next || !m_seen.insert(next->GetDirect()).second) continue;
      if (const Obj* const list = SDF::FindDict(next, N::Font))
        for (const SDF::DictEntry entry : list->Entries()) AddFont(entry.value);
      if (const Obj* const list = SDF::FindDict(next, N::XObject))
        for (const SDF::DictEntry entry : list->Entries()) waiting.push_back(SDF::FindDict(entry.value, N::Resources));
    }
  }

private:
  void AddFont(Obj* font) {
    if (!font->IsDict() || !m_seen.insert(font->GetDirect()).second) return;
    const std::string name = GetFontName(*font);
    fonts.push_back({font, name, GetFace(name)});
  }

  // Holds dictionaries of resources as well as fonts, and lasts over all calls of Add, so a font
  // on many pages is listed once.
  std::set<const Obj*> m_seen;
};

}  // namespace

// Makes names comparable that differ only in blanks and signs: "ABCDEF+Times New-Roman" gives
// "TimesNewRoman".
std::string GetPlainFontName(StringRef name) {
  constexpr size_t kTag = 7;
  std::string text = (name.size() > kTag && name[kTag - 1] == '+' ? name.SubView(kTag) : name).ToStdString();
  // Bytes from 128 on stay, because they are parts of letters outside ASCII. Without the cast they
  // would be negative where char is signed, and would pass the test as ASCII.
  std::erase_if(text, [](char c) { return static_cast<unsigned char>(c) < 128 && !IsLetter(c) && !IsDigit(c); });
  return text;
}

std::string GetFontFamily(StringRef name) { return GetPlainFontName(GetFace(name).family); }

EditFonts::EditFonts(const PDFDoc& doc) : m_doc(doc.GetDocument()) {
  FontSearch search;
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page)
    if (page.Current().IsValid()) search.Add(page.Current().FindInheritedAttribute(N::Resources));
  // Pages that aren't shown may have fonts for edits, too: one, or as many as the document says.
  if (const Obj* const ulvex = SDF::FindDict(m_doc.GetRoot(), kEditorData)) {
    const Obj* const pages = SDF::FindLive(ulvex, "ResourcePage");
    if (pages && pages->IsDict()) search.Add(SDF::FindDict(pages, N::Resources));
    if (pages && pages->IsArray())
      for (size_t i = 0; i < pages->Size(); ++i) search.Add(SDF::FindDict(pages->GetAt(i), N::Resources));
  }
  m_fonts = std::move(search.fonts);
  // Sorts by family and then by name; fonts that agree in both stay in the order in which they
  // were found. FindVariant gives out pointers into this list, so it must not change later.
  std::ranges::stable_sort(m_fonts, {}, [](const EditFont& font) { return std::tie(font.face.family, font.name); });
}

// Compares plain families, so that "Times New Roman" finds "TimesNewRoman". FindVariant below is
// stricter and takes the family as it is read from the name.
bool EditFonts::HasFamily(StringRef name) const {
  const std::string family = GetFontFamily(name);
  return std::ranges::any_of(m_fonts, [&](const EditFont& font) { return GetFontFamily(font.name) == family; });
}

const EditFont* EditFonts::FindVariant(StringRef name, bool is_bold, bool is_italic) const {
  const std::string family = GetFace(name).family;
  const auto found = std::ranges::find_if(m_fonts, [&](const EditFont& font) {
    return font.face.family == family && font.IsBold() == is_bold && font.IsItalic() == is_italic;
  });
  return found == m_fonts.end() ? nullptr : &*found;
}

const EditFonts::Codes* EditFonts::GetCodes(const SDF::Obj& font) const {
  // Going through the content takes long, so it waits until someone asks for codes. Calls from
  // several threads wait for the one that reads. Later changes of the content don't show in the
  // map.
  std::call_once(m_codes_once, [this] { ReadCodes(); });
  const auto codes = m_codes.find(font.GetDirect());
  return codes == m_codes.end() ? nullptr : &codes->second;
}

std::optional<uint32_t> EditFonts::FindCode(const SDF::Obj& font, char32_t letter) const {
  const Codes* const codes = GetCodes(font);
  if (!codes) return {};
  const auto code = codes->find(letter);
  return code == codes->end() ? std::nullopt : std::optional(code->second.code);
}

// Turns the codes that the content uses around, into a map from letters to codes. A font that
// can't be read gets no entry, and GetCodes gives null for it.
void EditFonts::ReadCodes() const {
  for (const auto& [object, used] : FindUsage(PDFDoc(RefPtr<SDF::Document>(&m_doc))).codes) {
    const Font font = Font::TryToRead(object);
    if (!font) continue;
    Codes& codes = m_codes[object->GetDirect()];
    for (const auto& [code, length] : used) {
      char16_t units[8];
      int32_t count = 0;
      if (!font.MapToUnicode(code, units, count)) continue;
      const std::u32string text = UString(units, count).ConvertToUtf32();
      // Counted in whole letters, so a surrogate pair is one letter and is kept, while a ligature
      // that stands for "fi" is two and is left out. If several codes show the same letter, the
      // first one stays.
      if (text.size() == 1) codes.emplace(text[0], Code{code, length});
    }
  }
}

// Fonts that the document names for others:
//
//   catalog /Ulvex << /ReplaceFonts << /Old [/New (identifier)]  /SubstituteAllChars true >> >>
//
// The new one may have a replacement itself.
std::string EditFonts::FindReplacement(std::string name) const {
  const Obj* const list = SDF::FindDict(SDF::FindDict(m_doc.GetRoot(), kEditorData), kReplaceFonts);
  // Ends chains that go in circles, such as A to B and back to A.
  constexpr int kMostSteps = 5;
  constexpr char kKeep[] = "(ignore)";
  std::string found;
  for (int i = 0; list && i < kMostSteps; ++i) {
    const Obj* const entry = SDF::FindArray(list, name);
    if (!entry || entry->Size() == 0 || !entry->GetAt(0)->IsName()) break;
    // Goes on with the new name and remembers it, so a chain that breaks off gives the last name
    // it reached. If that is the word for ignoring, there is no replacement.
    found = name = entry->GetAt(0)->GetName();
  }
  return found == kKeep ? std::string() : found;
}

// Without a wish the order is: the font itself, others of its name, the replacement from the
// document or newly made, others of its family and style, and last a font made after it. If the
// replacement is to take all letters, the first two are left out. With a wish only fonts of the
// wanted face are tried before one is made, and replacements aren't asked.
LetterFont EditFonts::Find(const Font& like, const std::u32string& letters, const FontWish& wish) const {
  const std::string name = like ? GetFontName(*like.GetSDFObj()) : std::string();
  if (!wish.IsEmpty()) {
    // Without a wanted name the face comes from the font at hand, and bold or italic change only
    // what the wish mentions.
    FontSupport::FontFaceInfo face = GetFace(wish.name.empty() ? name : wish.name);
    constexpr uint32_t kBold = 6, kBoldest = 15;
    if (wish.is_bold) face.SetWeightCode(*wish.is_bold ? kBold : 0);
    if (wish.is_italic)
      face.style_flags = static_cast<uint16_t>((face.style_flags & ~FontSupport::e_italic) |
                                               (*wish.is_italic ? FontSupport::e_italic : 0));
    for (const EditFont& font : m_fonts) {
      // Weights from 5 on count as bold here, one below the code that a wish for bold sets. Fonts
      // are compared by their faces first, so that only those that fit have to be read.
      const bool fits = font.face.family == face.family && font.IsItalic() == face.IsItalic() &&
                        font.IsBold() == (face.WeightCode() >= kBold - 1 && face.WeightCode() <= kBoldest);
      const Font other = fits ? Font::TryToRead(font.object) : Font();
      if (!other || !other.IsHorizontalMode()) continue;
      if (LetterFont found = TryFont(other, letters); found.font) return found;
    }
    FontSupport::FontFaceInfo request = wish.name.empty() ? GetRequest(like) : face;
    // Weight and slant come from the wanted face, while the other flags, such as serifs, stay as
    // the request has them.
    request.style_flags =
        static_cast<uint16_t>((request.style_flags & ~(FontSupport::e_weight_mask | FontSupport::e_italic)) |
                              (face.style_flags & (FontSupport::e_weight_mask | FontSupport::e_italic)));
    return MakeFont(std::move(request), face.GetStyledName().ConvertToUtf8(), letters);
  }
  const std::string replacement = FindReplacement(name);
  const Obj* const replaces_all =
      SDF::FindLive(SDF::FindDict(SDF::FindDict(m_doc.GetRoot(), kEditorData), kReplaceFonts), kReplaceAllLetters);
  // The entry may be missing or of another type, and then the font itself comes first as usual.
  const bool comes_first = !replacement.empty() && replaces_all && replaces_all->IsBool() && replaces_all->GetBool();
  if (!comes_first)
    if (LetterFont own = TryFont(like, letters); own.font) return own;
  if (LetterFont found = TryFonts(name, true, like, letters); !comes_first && found.font) return found;
  if (!replacement.empty()) {
    if (LetterFont found = TryFonts(replacement, true, like, letters); found.font) return found;
    if (LetterFont made = MakeFont(GetFace(replacement), replacement, letters); made.font) return made;
  }
  if (LetterFont found = TryFonts(name, false, like, letters); found.font) return found;
  return MakeFont(GetRequest(like), name, letters);
}

// Those of this name, or of its family and style
LetterFont EditFonts::TryFonts(const std::string& name, bool exactly, const Font& like,
                               const std::u32string& letters) const {
  const FontSupport::FontFaceInfo face = GetFace(name);
  for (const EditFont& font : m_fonts) {
    const bool fits =
        exactly ? font.name == name : font.face.family == face.family && font.face.style_flags == face.style_flags;
    // The font itself is passed over, because Find decides on its own whether and when to try it.
    if (!fits || font.object->GetDirect() == like.GetSDFObj()->GetDirect()) continue;
    const Font other = Font::TryToRead(font.object);
    if (!other || !other.IsHorizontalMode()) continue;
    // A font that lacks one of the letters doesn't end the search; the next that fits may have
    // them all.
    if (LetterFont found = TryFont(other, letters); found.font) return found;
  }
  return {};
}

// Gives codes and widths for all letters, in their order, or an empty result. Fonts that are whole
// may use any letter they can map, the others only codes that the content already uses.
LetterFont EditFonts::TryFont(const Font& font, const std::u32string& letters) const {
  LetterFont found{font, {}, {}};
  const std::u16string units = ToText(letters).Body();
  const bool has_pairs = SDF::HasName(font.GetSDFObj(), N::Encoding, "Identity-H");  // of bytes
  // The sizes differ when a letter needs two UTF-16 units. Such text can't go this way, since the
  // loop below takes units and letters by the same index.
  const bool is_whole = (font.IsSimple() || has_pairs) && font.GetType() != Font::e_Type3 && !font.IsSubsetted() &&
                        units.size() == letters.size() && (font.CanMapText(units) || HasLettersElsewhere(font, units));
  const Codes* const used = is_whole ? nullptr : GetCodes(*font.GetSDFObj());
  if (!is_whole && !used) return {};
  for (size_t i = 0; i < letters.size(); ++i) {
    Code code{0, static_cast<uint8_t>(has_pairs ? 2 : 1)};
    if (is_whole) {
      font.MapToCharcode(units[i], code.code);
    } else {
      const auto known = used->find(letters[i]);
      if (known == used->end()) return {};
      code = known->second;
    }
    // Subsets may keep the places of glyphs that they don't have.
    if (letters[i] != U' ' && !font.IsVisible(code.code)) return {};
    std::string bytes;
    // Writes the highest byte first: code 0x0141 of length 2 gives 0x01 and then 0x41.
    for (int byte = code.length; byte-- > 0;) bytes += static_cast<char>(code.code >> 8 * byte);
    found.codes.emplace_back(bytes);
    // Widths are in thousandths of the font size. Those of Type 3 fonts are in the units of their
    // matrix: 50 with a scale of 0.01 gives 500. The scale may be negative in mirrored fonts, but
    // a width must not be.
    found.widths.push_back(font.GetWidth(code.code) *
                           (font.GetType() == Font::e_Type3 ? 1000 * std::abs(font.GetType3FontMatrix().m_a) : 1));
  }
  return found;
}

FontSupport::FontFaceInfo EditFonts::GetRequest(const Font& like) const {
  FontSupport::FontFaceInfo request = Fnt::GetSubstRequest(like.GetImpl().GetCarrier());
  // Serifs are only added here, by the name or by the widths, and stay if the request has them
  // already.
  request.style_flags |= FontSupport::FontFaceInfo::FromName(like.GetName()).style_flags & FontSupport::e_serif;
  if (HasSerifs(like)) request.style_flags |= FontSupport::e_serif;
  return request;
}

LetterFont EditFonts::MakeFont(FontSupport::FontFaceInfo request, const std::string& name,
                               const std::u32string& letters) const {
  // The font has to be chosen with these letters in mind, as one that merely looks right may lack
  // them.
  request.coverage = FontSupport::CoverageRanges::FromText(ToText(letters).ConvertToUtf8());
  LetterFont made{Fnt::CreateSubstFont(m_doc, request, name, Fnt::TextCodes::UTF16), {}, {}};
  for (const char32_t letter : letters) {
    // The made font takes UTF-16 as its codes, so no map is needed: a letter is two bytes, or four
    // for a surrogate pair.
    const std::string bytes = ToUnicodeBytes(ToText({&letter, 1}).Body());
    const uint32_t code = GetCharCode(StringRef(bytes).Bytes(), static_cast<int32_t>(bytes.size()));
    if (!made.font.IsVisible(code)) return {};
    made.codes.emplace_back(bytes);
    made.widths.push_back(made.font.GetWidth(code));
  }
  return made;
}

// Many fonts, such as those of TeX, don't say it. But the widths of their letters are more like those of Times than
// like those of Helvetica.
bool EditFonts::HasSerifs(const Font& font) const {
  // The widths of a to z, in this order, because the loop below takes the letter from the index.
  // Both tables need the same length.
  constexpr int kTimes[] = {444, 500, 444, 500, 444, 333, 500, 500, 278, 278, 500, 278, 778,
                            500, 500, 500, 500, 333, 389, 278, 500, 500, 722, 500, 500, 444};
  constexpr int kHelvetica[] = {556, 556, 500, 556, 556, 278, 556, 556, 222, 222, 500, 222, 833,
                                556, 556, 556, 556, 333, 500, 278, 556, 500, 722, 500, 500, 500};
  constexpr size_t kFewest = 8;  // letters that tell something
  constexpr double kMuchNearer = 0.7;
  std::vector<std::array<double, 3>> widths;
  std::array<double, 3> sums{};
  for (size_t i = 0; i < std::size(kTimes); ++i) {
    // Only letters that the document writes in this font are known. The sums take in the same
    // letters for all three fonts, so a missing one doesn't shift the comparison.
    const std::optional<uint32_t> code = FindCode(*font.GetSDFObj(), U'a' + static_cast<char32_t>(i));
    if (!code) continue;
    widths.push_back({font.GetWidth(*code), double(kTimes[i]), double(kHelvetica[i])});
    for (size_t k = 0; k < sums.size(); ++k) sums[k] += widths.back()[k];
  }
  // With too few letters, or widths that add up to nothing, the answer is no. This also keeps the
  // division below from a sum of 0.
  if (widths.size() < kFewest || sums[0] <= 0) return false;
  double to_times = 0, to_helvetica = 0;
  for (const auto& [own, times, helvetica] : widths) {
    // Compares shares of the sums instead of widths, so a font that is wider or narrower as a
    // whole still shows its proportions.
    to_times += std::abs(own / sums[0] - times / sums[1]);
    to_helvetica += std::abs(own / sums[0] - helvetica / sums[2]);
  }
  // Times has to be clearly nearer: distances of 0.10 and 0.20 are enough, since 0.10 is below
  // 0.14, but 0.15 and 0.20 are not.
  return to_times < kMuchNearer * to_helvetica;
}

}  // namespace qox::PDF::Editor
