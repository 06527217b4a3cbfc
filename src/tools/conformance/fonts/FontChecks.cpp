/*
 * Gathers the fonts that text uses, checks each against its program and embeds anew those that
 * can't stay. CheckText comes first, for all text: it records codes, CIDs and problems by font.
 * Finish needs these complete, because they decide which glyphs a new program gets. WriteText
 * comes last, as it relies on the replacements for code 0 that Finish has chosen. Type 3 fonts go
 * their own way, through CheckType3, and are never embedded anew.
 */
#include "tools/conformance/fonts/FontChecks.h"

#include <algorithm>
#include <cmath>

#include "base/core/StringConcat.h"
#include "graphics/font/CFFFontBuilder.h"
#include "io/codecs/Codecs.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/content/ElementWriter.h"
#include "pdf/content/ShadowElement.h"
#include "pdf/content/Type3Glyphs.h"
#include "pdf/structure/STree.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/conformance/fonts/EncodingChecks.h"
#include "tools/conformance/run/TextMeaning.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;
using SDF::Obj;

constexpr uint32_t kInvisible = 3;  // as text is rendered

// The first number of a glyph's procedure is its advance: "600 0 d0".
void PutAdvance(Obj& procedure, double advance) {
  constexpr size_t kLargest = 1 << 26;
  const std::vector<unsigned char> bytes = Filters::ReadAll(*procedure.GetDecodedStream(), kLargest);
  std::string text(bytes.begin(), bytes.end());
  const size_t first = text.find_first_not_of(" \t\r\n");
  const size_t end = text.find_first_of(" \t\r\n", first);
  // A procedure without a first word, or with nothing after it, stays as it is.
  if (first == std::string::npos || end == std::string::npos) return;
  // With an advance of 512.5, "600 0 d0" becomes "512.5 0 d0". "%g" keeps six significant digits.
  text.replace(first, end - first, StringPrintf("%g", advance));
  procedure.SetStreamData(reinterpret_cast<const unsigned char*>(text.data()), text.size(),
                          std::make_unique<Filters::FlateEncode>(nullptr));
}

Finding MissingGlyphOf(const Font& font) {
  const Font::Type type = font.GetType();
  return type == Font::e_Type0      ? Finding::composite_lacks_glyphs
         : type == Font::e_TrueType ? Finding::truetype_lacks_glyphs
                                    : Finding::type1_lacks_glyphs;
}

// One bit for each CID, the highest of a byte first. False when some were missing.
bool Include(const std::set<uint16_t>& cids, std::vector<unsigned char>& bits) {
  bool had_all = true;
  for (const uint16_t cid : cids) {
    if (bits.size() <= cid / 8U) bits.resize(cid / 8U + 1);
    const auto bit = static_cast<unsigned char>(0x80 >> cid % 8);
    // Has to look before the next line sets the bit. CID 10 is in byte 1 with bit 0x80 >> 2 =
    // 0x20. CID 0 never counts as missing, though its bit is set as well.
    had_all &= cid == 0 || (bits[cid / 8] & bit);
    bits[cid / 8] |= bit;
  }
  return had_all;
}

void PutCIDSet(Obj& descriptor, const std::vector<unsigned char>& bits) {
  // A new stream, not a change to the old one, so another descriptor that refers to the old one
  // keeps its bits.
  descriptor.Put(N::CIDSet, descriptor.RequireDoc().CreateIndirectStream(
                                bits.data(), bits.size(), std::make_unique<Filters::FlateEncode>(nullptr)));
}

}  // namespace

FontChecks::FontChecks(ConformanceRun& run, ContentChecks& content) : m_run(run), m_content(content) {
  const Obj* const resources = SDF::FindDict(run.doc.GetAcroForm(), N::DR);
  if (const Obj* const fonts = SDF::FindDict(resources, N::Font)) {
    // Direct objects, so that AddFieldCodes can compare by identity, however a font is referred
    // to.
    for (const SDF::DictEntry entry : fonts->Entries()) m_field_fonts.insert(entry.value->GetDirect());
  }
}

void FontChecks::CheckText(Element& text, const ContentPlace& place) {
  const Font font = text.GetGState().GetFont();
  QOX_REQUIRE(font, "The text has no font that can be read");
  if (font.GetType() == Font::e_Type3) return CheckType3(text, place, font);
  const bool is_visible = text.GetGState().GetTextRenderMode() != kInvisible;
  const auto [found, is_new] = m_uses.try_emplace(font.GetSDFObj());
  Use& use = found->second;
  // A font first met in invisible text is checked again at its first visible use. Until then Look
  // gave empty results, so these are forgotten, while codes, CIDs and a wish for embedding stay.
  if (is_new || (is_visible && !use.is_visible)) {
    use.is_visible = is_visible;
    use.shown.clear();
    m_run.Try(Finding::damaged_font, font.GetSDFObj(), [&] { CheckFont(font, use); });
  }
  CheckCodes(text, place, font, use);
}

bool FontChecks::IsEmbedded(const Font& font) const {
  font.GetFamilyName();  // reads the program, which shows whether that can be read
  return font.IsEmbedded();
}

// A program of another kind than the dictionary says is reported by whoever reads it.
bool FontChecks::HasForeignProgram(const Font& font) const {
  // A flag left by an earlier font would be taken for this one's, so the order is clear, read,
  // ask.
  m_run.GetLog().ClearErrorFlags();
  font.GetEmbeddedFont();
  return m_run.GetLog().IsErrorFlagged(static_cast<int32_t>(Finding::not_embedded));
}

void FontChecks::CheckFont(const Font& font, Use& use) {
  // The flag is only ever switched on, so a later check can't take back what an earlier one found.
  if (use.is_visible && !IsEmbedded(font)) use.needs_embedding |= m_run.Report(Finding::not_embedded, font.GetSDFObj());
  if (m_run.Converts() && font.IsEmbedded()) use.needs_embedding |= HasForeignProgram(font);
  if (m_run.Converts()) font.GetSDFObj()->PutName(N::Type, N::Font);
  if (font.GetType() == Font::e_Type0) CheckComposite(m_run, font, use.is_visible);
  if (font.GetType() == Font::e_TrueType) use.needs_embedding |= CheckTrueTypeEncoding(m_run, font, use.is_visible);
  if (use.is_visible && font.IsEmbedded()) use.needs_embedding |= CheckCharSet(m_run, font);
}

FontChecks::Shown FontChecks::Look(const Font& font, uint32_t code, bool is_visible) const {
  Shown shown;
  // Without a visible glyph or a program there is nothing to compare, and the empty result means
  // no complaint.
  if (!is_visible || !font.IsEmbedded()) return shown;
  uint32_t glyph = 0;
  const bool is_known = font.GetGlyphIndex(code, glyph);
  GlyphOutline outline;
  bool has_outline = false;
  try {
    // An outline that throws is treated like none, so one bad glyph doesn't end the check of the
    // whole font.
    has_outline = font.GetGlyphPath(code, outline);
  } catch (const Common::Exception&) {  // a damaged one
  }
  // No outline counts as missing if the code leads nowhere or to a glyph other than 0. A code that
  // is known to lead to glyph 0 goes on to the test for .notdef instead.
  if (!has_outline && (!is_known || glyph != 0)) {
    shown.is_missing = true;
    return shown;
  }
  const bool forbids_notdef = m_run.IsFrom2On() || m_run.IsPDFUA();
  if (forbids_notdef && glyph == 0) {
    shown.is_notdef = is_known;
    return shown;
  }
  const double scale = font.GetUnitsPerEm() / 1000.0;
  // Widths in the dictionary are thousandths of an em, those of the program its own units; one
  // thousandth may differ. With 2048 units per em, a width of 500 means 1024: a built-in 1026
  // passes, 1027 doesn't.
  shown.has_other_width = std::abs(font.GetWidth(code) * scale - font.GetBuiltInWidth(code)) > scale;
  return shown;
}

void FontChecks::CheckCodes(Element& text, const ContentPlace& place, const Font& font, Use& use) {
  const bool is_visible = text.GetGState().GetTextRenderMode() != kInvisible;
  const Obj* const dictionary = font.GetSDFObj();
  const bool is_composite = font.GetType() == Font::e_Type0;
  for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
    const uint32_t code = c->char_code;
    // The byte count is kept with the code because EmbedAnew must know how long a code is.
    use.codes.emplace(code, static_cast<uint8_t>(c->bytes));
    if (is_composite) use.cids.insert(static_cast<uint16_t>(font.MapToCID(code)));
    // A code is looked at once, and later uses take the stored result, so its findings aren't
    // reported for each letter.
    const auto [known, is_new] = use.shown.try_emplace(code);
    if (is_new) {
      const Shown shown = known->second = Look(font, code, is_visible);
      if (shown.is_notdef) use.needs_embedding |= m_run.Report(Finding::notdef, dictionary);
      if (shown.is_missing) use.needs_embedding |= m_run.Report(MissingGlyphOf(font), dictionary);
      if (shown.has_other_width) use.needs_embedding |= m_run.Report(Finding::widths_differ, dictionary);
    }
    // Whether code 0 will be replaced is known only in Finish, so the content is marked for
    // rewriting now, just in case.
    if (code == 0 && m_run.Converts()) m_content.Rewrite(place);
    if (!known->second.is_notdef) CheckUnicode(font, code, text, place);
  }
}

void FontChecks::CheckUnicode(const Font& font, uint32_t code, const Element& text, const ContentPlace& place) {
  if (!((m_run.NeedsUnicode() && !m_run.IsPart1()) || m_run.IsPart4() || m_run.IsPDFUA())) return;
  const bool wants_replacement = m_run.NeedsStructure() && !place.is_replaced;
  // If a replacement text matters, each place has to be looked at, since the same letter may have
  // one here and none there. Otherwise once for a font and code is enough.
  if (!wants_replacement && !m_texts.insert({font.GetSDFObj(), code}).second) return;
  char16_t units[10];
  int32_t count = 0;
  if (!font.MapToUnicode(code, units, count)) {
    // Part 4 lets a code without Unicode pass and objects only to bad values.
    if (!m_run.IsPart4()) m_run.Report(Finding::no_unicode, font.GetSDFObj());
    return;
  }
  for (const char16_t unit : std::span(units, static_cast<size_t>(count))) {
    if (wants_replacement && IsPrivate(unit)) {
      const Struct::SElement parent(text.GetParentStructElement());
      // A private character is accepted if the structure element around it has an ActualText.
      if (!parent.IsValid() || !parent.HasActualText()) m_run.Report(Finding::private_character, font.GetSDFObj());
      return;
    }
    if (unit == 0 || unit == 0xFEFF || unit == 0xFFFE) {
      m_run.Report(Finding::bad_unicode, font.GetSDFObj());
      return;
    }
  }
}

void FontChecks::CheckType3(Element& text, const ContentPlace& place, const Font& font) {
  Obj* const dictionary = font.GetSDFObj();
  for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
    Obj* const procedure = font.GetType3GlyphStream(c->char_code);
    if (!procedure) {
      m_run.Report(Finding::type1_lacks_glyphs, dictionary);
      continue;
    }
    // Known by its object, so a procedure that several codes or fonts share is checked only once.
    if (m_glyphs.insert(procedure->GetDirect()).second) {
      m_content.CheckGlyph(*c, place);
      const auto metrics = GetType3GlyphMetrics(font, c->char_code);
      const double width = std::abs(font.GetWidth(c->char_code));
      // Without metrics the dictionary's width stands in for the glyph's own, so the comparison
      // passes and the procedure isn't touched.
      const double own = metrics ? std::abs(metrics->advance.x) : width;
      // One percent either way, rounded outward: a width of 600 allows 594 to 606, and 50 allows
      // 49 to 51.
      const bool fits = own >= std::floor(width - width / 100) && own <= std::ceil(width + width / 100);
      if (!fits && m_run.Report(Finding::widths_differ, dictionary)) PutAdvance(*procedure, width);
    }
    CheckUnicode(font, c->char_code, text, place);
  }
}

// The CIDs that a subset has, a bit each. Later parts of the standard can do without; a list must be complete there.
void FontChecks::CheckCIDSet(const Font& font, const Use& use) {
  if (font.GetType() != Font::e_Type0 || !use.is_visible || !font.GetDescendant().IsSubsetted()) return;
  Obj& descendant = *font.GetDescendant().GetSDFObj();
  Obj* const descriptor = font.GetDescendant().GetDescriptor();
  if (!descriptor) {
    m_run.Report(Finding::corrupt_document, &descendant);
    return;
  }
  const Obj* const set = SDF::FindLive(descriptor, N::CIDSet);
  if (!set || !set->IsStream()) {
    if (set) m_run.Report(Finding::corrupt_document, set);
    if (m_run.IsPart1() && m_run.Report(Finding::no_cid_set, descriptor)) {
      // Takes away a CIDSet that isn't a stream; then the font is no longer called a subset.
      descriptor->Erase(N::CIDSet);
      RemoveSubsetTag(font, *descriptor, &descendant);
    }
    return;
  }
  if (m_run.IsPart4()) return;
  // 8192 bytes hold a bit for each of the 65536 CIDs. Twice that is the most that is read.
  constexpr size_t kLargest = 65536 / 8;
  std::vector<unsigned char> bits = Filters::ReadAll(*set->GetDecodedStream(), 2 * kLargest);
  // Include also adds the CIDs in use to `bits`, so these are ready to be written back if some
  // were missing.
  const bool mends = !Include(use.cids, bits) && m_run.Report(Finding::incomplete_cid_set, font.GetSDFObj());
  // A conversion to a later part drops even a complete set.
  if (m_run.Converts() && !m_run.IsPart1())
    descriptor->Erase(N::CIDSet);
  else if (mends)
    PutCIDSet(*descriptor, bits);
}

// Who fills in a form may write any letter.
void FontChecks::AddFieldCodes(const Obj& dictionary, Use& use) const {
  if (!m_field_fonts.contains(dictionary.GetDirect())) return;
  const Font font(const_cast<Obj*>(&dictionary));
  if (!font.IsSimple() || font.GetType() == Font::e_Type0) return;
  const Font::Encoding encoding = font.GetEncoding();
  // Starts at 1, because code 0 would make EmbedAnew look for a replacement. Codes already
  // recorded keep their length.
  for (uint32_t code = 1; code < encoding.size(); ++code)
    if (encoding[code]) use.codes.emplace(code, 1);
}

// Of a subset that was just made: its program has these glyphs and no others.
void FontChecks::PutNewCIDSet(const Font& font, const Use& use) const {
  Obj* const descriptor = font.GetDescendant().GetDescriptor();
  std::set<uint16_t> cids = use.cids;
  // CID 0 is the .notdef glyph, which belongs to the program even if no text uses it.
  cids.insert(0);
  for (const auto& code : use.codes) cids.insert(static_cast<uint16_t>(font.MapToCID(code.first)));
  // Starts empty, so nothing of the set of the old program remains.
  std::vector<unsigned char> bits;
  Include(cids, bits);
  if (descriptor) PutCIDSet(*descriptor, bits);
}

void FontChecks::EmbedAnew(Obj& font, Use& use) {
  // Must precede the making of the program, which gets its glyphs from these codes.
  AddFieldCodes(font, use);
  if (use.codes.empty()) use.codes.emplace('a', 1);
  const uint8_t length = use.codes.begin()->second;
  // Asked before the program is made, while the dictionary still describes the old font.
  const bool has_own_codes =
      Font::GetTypeFromObj(font) != Font::e_Type0 || SDF::HasName(&font, N::Encoding, "Identity-H");
  const bool replaces_0 = use.codes.contains(0) && has_own_codes;
  SDF::Indirect* const place = font.GetIndirect();
  Fnt::CFFFontBuilder builder;
  const auto code = Fnt::CreateCIDFontProgram(m_run.doc.GetDocument(), font, use.codes, builder,
                                              {.keeps_code_0_visible = replaces_0});
  if (code) use.cids.insert(*code);
  if (m_run.IsPart1()) PutNewCIDSet(Font(place), use);
  // The replacement must fit into the length of the old codes: 300 can't stand in a single byte.
  // Then nothing is stored, and WriteText leaves the text alone.
  if (code && (length > 1 || *code < 256)) m_codes_for_0[place] = *code;
}

void FontChecks::Finish() {
  for (auto& [dictionary, use] : m_uses) {
    // Waits until here because the answer depends on all codes that the document uses with the
    // font.
    m_run.Try(Finding::damaged_font, dictionary,
              [&] { use.needs_embedding |= CheckToUnicode(m_run, Font(dictionary), use.codes); });
    // A font about to be embedded anew is skipped, since its old set goes with its old program.
    if (!use.needs_embedding || !m_run.Converts())
      m_run.Try(Finding::damaged_font, dictionary, [&] { CheckCIDSet(Font(dictionary), use); });
  }
  if (!m_run.Converts()) return;
  // A second loop, so that all checks are done before the first font is rewritten.
  for (auto& [dictionary, use] : m_uses) {
    if (use.needs_embedding) m_run.Try(Finding::damaged_font, dictionary, [&] { EmbedAnew(*dictionary, use); });
  }
}

bool FontChecks::WriteText(Element& text, ElementWriter& out) {
  const Obj* const font = text.GetGState().GetFontObj();
  const auto found = font ? m_codes_for_0.find(font->GetIndirect()) : m_codes_for_0.end();
  // False means that nothing was written, and the element is still the caller's to write.
  if (found == m_codes_for_0.end()) return false;
  std::string codes;
  for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
    const uint32_t code = c->char_code ? c->char_code : found->second;
    if (c->char_code)
      codes.append(reinterpret_cast<const char*>(c->char_data), static_cast<size_t>(c->bytes));
    else
      for (int32_t i = c->bytes; i-- > 0;) codes += static_cast<char>(code >> 8 * i);
  }
  // Only after the loop, because the iterator still reads the old data.
  text.SetTextData(codes);
  out.WriteElement(text);
  return true;
}

}  // namespace qox::PDF::PDFA
