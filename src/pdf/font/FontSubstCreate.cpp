// Fonts that are made by description: they have no program, and draw whatever text with the substitutes that the
// description leads to. Their codes are the UTF-16 units of the text.
#include "base/text/ScriptClass.h"
#include "base/text/Unicode.h"
#include "pdf/font/FontCreation.h"
#include "pdf/font/FontEmbedding.h"
#include "pdf/font/FontSubst.h"
#include "pdf/font/UnfinishedFonts.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/PrivateKeys.h"

namespace qox::PDF::Fnt {
namespace {

using FontSupport::FontFaceInfo;
using SDF::N;

constexpr uint32_t kAnyCharSet = 1;
constexpr int32_t kTagSize = 7;  // of a subset

// Guesses the character set from the text that the font has to cover; without such text any set
// will do.
uint32_t FindCharSet(const FontFaceInfo& request) {
  const std::vector<uint32_t> text = request.coverage.ToCodePoints();
  return text.empty() ? kAnyCharSet : Uni::GuessCharSet(text.data(), static_cast<int>(text.size())).m_char_set;
}

// For "Arial", set 1, any name allowed and UTF-16 codes this gives "Arial_1_fuzzy_0". Nothing else
// of the request enters, so requests that differ only elsewhere share one font.
std::string MakeKey(const std::string& name, uint32_t char_set, const FontFaceInfo& request, TextCodes codes) {
  std::string key = name + '_' + std::to_string(char_set);
  if (request.request_flags & FontSupport::e_any_name) key += "_fuzzy";
  return key + '_' + std::to_string(static_cast<int>(codes));
}

// Looks up a font made earlier under this key and compares the character set stored in its
// descendant. If any link is missing, the answer is null and the caller makes a new font.
SDF::Obj* FindMade(SDF::Document& doc, const std::string& key, uint32_t char_set) {
  SDF::Obj* font = doc.Part<UnfinishedFonts>().Find(key);
  const SDF::Obj* descendant = font ? font->FindObjWithPath("DescendantFonts/0") : nullptr;
  const SDF::Obj* made_for = SDF::FindNumber(descendant, SDF::kCharSet);
  return made_for && made_for->GetNumber() == char_set ? font : nullptr;
}

SDF::Obj& MakeDescendant(SDF::Document& doc, const std::string& name, uint32_t char_set) {
  SDF::Obj& font = *doc.CreateIndirectDict();
  font.PutName(N::Type, N::Font);
  font.PutName(N::Subtype, N::CIDFontType0);
  font.PutName(N::BaseFont, name);
  // FindMade reads this private entry back to recognise the font.
  font.PutNumber(SDF::kCharSet, char_set);
  SDF::Obj& collection = *doc.CreateIndirectDict();
  collection.PutString(N::Registry, "Adobe");
  // Adobe-Identity gives the CIDs no meaning as characters, which suits codes passed through
  // unchanged.
  collection.PutString(N::Ordering, "Identity");
  collection.PutNumber(N::Supplement, 0);
  font.Put(N::CIDSystemInfo, &collection);
  return font;
}

void Describe(SDF::Obj& descendant, const FontFaceInfo& request, const std::string& name) {
  SDF::Obj& descriptor = *descendant.PutDict(N::FontDescriptor);
  descriptor.PutName(N::Type, N::FontDescriptor);
  const FontSubst substitute(request, true);
  if (const auto face = substitute.GetFirstFace()) {
    face->With([&](FT_FaceRec_* program) { FillFontDescriptor(program, descriptor); });
  } else {
    // Without any face, only the request can tell something: the slant. The font is declared
    // symbolic.
    descriptor.PutNumber(N::Flags, e_symbolic | (request.IsItalic() ? uint32_t{e_italic} : 0));
  }
  // Comes after the face was read, so that name, family and weight are those requested and not
  // those of the substitute.
  descriptor.PutName(N::FontName, name);
  descriptor.PutString(N::FontFamily, request.family);
  descriptor.PutNumber(N::FontWeight, FontSupport::WeightOfCode(request.WeightCode()));
}

}  // namespace

Font CreateSubstFont(SDF::Document& doc, const FontFaceInfo& request, StringRef wanted_name, TextCodes codes) {
  std::string name = request.GetStyledName().ConvertToUtf8();
  // The longer name is taken to say more, and on a tie the caller's wins. If the styled name has
  // 10 letters, a wanted name of 5 is dropped.
  if (wanted_name.size() >= name.size()) name = wanted_name.View();
  const uint32_t char_set = FindCharSet(request);
  const std::string key = MakeKey(name, char_set, request, codes);
  if (SDF::Obj* made = FindMade(doc, key, char_set)) return Font(made);

  SDF::Obj& descendant = MakeDescendant(doc, name, char_set);
  SDF::Obj& font = *doc.CreateIndirectDict();
  font.PutName(N::Type, N::Font);
  font.PutName(N::Subtype, N::Type0);
  // Each two-byte code is used as the CID unchanged, so the UTF-16 unit 0x0041 becomes CID 0x41.
  font.PutName(N::Encoding, "Identity-H");
  font.PutName(N::BaseFont, name);
  MarkForSubset(font);
  font.PutArray(N::DescendantFonts)->PushBack(&descendant);
  // Here the codes are numbers of glyphs, so CID and glyph are the same.
  if (codes == TextCodes::GlyphIndices) descendant.PutName(N::CIDToGIDMap, N::Identity);
  // Here the codes are text already, and mapping them to themselves lets it be extracted. Glyph
  // numbers would come out as wrong characters, so they get no such map.
  if (codes == TextCodes::UTF16) font.PutName(N::ToUnicode, "Identity-H");
  // Under the same key that FindMade searches, so the next equal request ends at the early return
  // above.
  doc.Part<UnfinishedFonts>().Put(key, font);
  Describe(descendant, request, name);
  // Both dictionaries carry the request, so later readers get the original description instead of
  // guessing it from the font's look.
  for (SDF::Obj* part : {&font, &descendant}) StoreSubstRequest(*part, request);
  return Font(&font);
}

Font CreateSubstFont(SDF::Document& doc, const Font& like, const std::u16string* text) {
  FontFaceInfo request = GetSubstRequest(like.GetImpl().GetCarrier());
  // The flags of many fonts, as those of TeX, don't tell of their serifs.
  request.style_flags |= FontFaceInfo::FromName(like.GetName()).style_flags & FontSupport::e_serif;
  // The text becomes the coverage, from which FindCharSet derives the character set; texts of
  // different scripts can thus lead to different fonts.
  if (text) request.coverage = FontSupport::CoverageRanges::FromText(Uni::FromUTF16Native(*text));
  const StringRef name = like.GetName();
  // A subset's name starts with six letters and a plus sign: "ABCDEF+Arial" goes on as "Arial".
  return CreateSubstFont(doc, request, like.IsSubsetted() ? name.SubView(kTagSize) : name, TextCodes::UTF16);
}

Font CreateSubstFont(SDF::Document& doc, StringRef name, const std::u16string* text) {
  FontFaceInfo request = GetRequestByName(name);
  if (text) request.coverage = FontSupport::CoverageRanges::FromText(Uni::FromUTF16Native(*text));
  // A name with a space or several hyphens isn't used for the font; "Foo-Bold" passes,
  // "Foo-Bar-Bold" doesn't. The styled name of the request then takes its place.
  const bool is_usable = !name.Contains(' ') && std::ranges::count(name, '-') <= 1;
  return CreateSubstFont(doc, request, is_usable ? name : StringRef(), TextCodes::UTF16);
}

Font CreateSubstFont(SDF::Document& doc, const FontSupport::LogicalFont& description) {
  return CreateSubstFont(doc, FontFaceInfo::FromLogFont(description), {}, TextCodes::UTF16);
}

}  // namespace qox::PDF::Fnt
