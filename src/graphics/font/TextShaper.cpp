/*
 * Shapes UTF-8 text with HarfBuzz and turns the result into glyph records that carry both a
 * position and a character. Text for some symbol fonts is converted first; then the text goes into
 * one reused buffer, between its surroundings. After shaping, the glyphs are grouped into clusters
 * by their byte offsets, and the characters of each cluster are dealt out to its records. Glyphs,
 * clusters and converted text live in members that the next run overwrites, while the font object
 * is immutable and can be shared.
 */
#include "graphics/font/TextShaper.h"

#include <hb-ft.h>
#include <hb-ot.h>
#include <hb.h>

#include "base/core/Rounding.h"
#include "base/text/ScriptClass.h"
#include "base/text/Unicode.h"
#include "graphics/font/SymbolFonts.h"

namespace qox {
namespace {

using FontSupport::IsPrivateUse;
using FontSupport::kSymbolPage;

// The place of a tag is its bit in a FeatureKey, so the order must match the constants in the
// header: 0x33C07 has bits 0 to 2, 10 to 13, 16 and 17, which are liga, rlig, dlig, ccmp, locl,
// mark, mkmk, kern and calt.
constexpr const char* kFeatureTags[] = {"liga", "rlig", "dlig", "smcp", "sups", "subs", "falt", "hist",
                                        "init", "hlig", "ccmp", "locl", "mark", "mkmk", "rclt", "curs",
                                        "kern", "calt", "clig", "half", "mset", "abvm"};

// Decoding is a call; most text needs none.
uint32_t PopCharacter(StringRef& text) {
  const unsigned char first = text.Bytes()[0];
  if (first >= 0x80) return text.PopFrontCodePoint();
  text.TakeFront(1);
  return first;
}

// HarfBuzz reads the tables of the font by itself, without a lock, when it then finds the glyphs that FreeType finds.
bool HasSameCharacters(hb_font_t* font, FT_Face face) {
  const bool is_symbol = face->charmap->encoding == FT_ENCODING_MS_SYMBOL;
  for (FT_CharMap map : std::span(face->charmaps, face->num_charmaps))
    if (map->encoding == FT_ENCODING_MS_SYMBOL && !is_symbol) return false;  // HarfBuzz would prefer that one
  // The first character of the selected map serves as the sample: both libraries must give it the
  // same glyph.
  FT_UInt expected;
  const FT_ULong first = FT_Get_First_Char(face, &expected);
  hb_codepoint_t glyph = 0;
  return hb_font_get_nominal_glyph(font, static_cast<hb_codepoint_t>(first), &glyph) && glyph == expected;
}

// The blob borrows the bytes without a copy, so they must outlive the font. ShaperFont holds both
// and declares the data first, which makes it the last to be destroyed.
hb_font_t* CreateOwnFont(FT_Face face, const FT::FontData& data) {
  hb_blob_t* blob =
      hb_blob_create(reinterpret_cast<const char*>(data.Bytes().data()), static_cast<unsigned>(data.Bytes().size()),
                     HB_MEMORY_MODE_READONLY, nullptr, nullptr);
  hb_face_t* tables = hb_face_create(blob, face->face_index & 0xFFFF);
  hb_font_t* font = hb_font_create(tables);
  hb_face_destroy(tables);
  hb_blob_destroy(blob);
  // The factor is 16.16 fixed point, from font units to 1/64 pixel. At 12 pixels and 2048 units
  // per em it is 24576, and 24576 * 2048 >> 16 gives 768, the em in 1/64 pixel. Adding 1 << 15
  // rounds to the nearest.
  const auto scale = [face](FT_Fixed factor) {
    return static_cast<int>((int64_t{factor} * face->units_per_EM + (1 << 15)) >> 16);
  };
  hb_font_set_scale(font, scale(face->size->metrics.x_scale), scale(face->size->metrics.y_scale));
  // The upper half of the face index counts named instances from 1, with 0 for none; HarfBuzz
  // counts them from 0.
  if (const FT_Long instance = face->face_index >> 16) hb_font_set_var_named_instance(font, instance - 1);
  return font;
}

bool IsMark(uint32_t character) {
  const auto kind = hb_unicode_general_category(hb_unicode_funcs_get_default(), character);
  return kind >= HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK && kind <= HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK;
}

}  // namespace

ShaperFont::ShaperFont(FT_FaceRec_* face, std::shared_ptr<const FT::FontData> data) : m_data(std::move(data)) {
  m_needs_face = true;
  // SFNT fonts try HarfBuzz's own reader first. When the characters differ, and for other formats,
  // the font is made over the FreeType face without owning it, so the face must outlive it.
  if (FT_IS_SFNT(face)) {
    m_font = {CreateOwnFont(face, *m_data), hb_font_destroy};
    m_needs_face = !HasSameCharacters(m_font.get(), face);
  }
  if (m_needs_face) m_font = {hb_ft_font_create(face, nullptr), hb_font_destroy};
  QOX_REQUIRE_AS("m_font", m_font.get() != hb_font_get_empty(), "Failed to Create hb_font object");
  hb_font_make_immutable(m_font.get());
}

// How the character of a record follows from the shaped text.
struct TextShaper::CharacterMap {
  uint32_t symbol_page = 0;
  bool is_remapped = false;
  bool to_unicode = false;
  bool mirror = false;

  // The steps build on each other: on page 0xF000 a no-break space becomes U+0020 and then U+F020.
  // Remapped text skips the page step, because its codes were settled before shaping.
  uint32_t operator()(uint32_t c) const {
    if (c == 0xA0) c = ' ';
    if (symbol_page != 0 && !is_remapped && (c < 0x100 || IsPrivateUse(c))) c = symbol_page + (c & 0xFF);
    if (to_unicode) c = FontSupport::FromSymbolPage(c);
    const uint32_t mirrored = mirror ? Uni::GetMirroredChar(c) : 0;
    return mirrored ? mirrored : c;
  }
};

TextShaper::TextShaper() : m_buffer(hb_buffer_create(), hb_buffer_destroy) { m_glyphs.reserve(1024); }
TextShaper::~TextShaper() = default;

const std::vector<hb_feature_t>& TextShaper::GetFeatures(FeatureKey key) {
  const auto [place, is_new] = m_features.try_emplace(key);
  if (!is_new) return place->second;
  const auto on = static_cast<uint32_t>(key), off = static_cast<uint32_t>(key >> 32);
  const auto add = [&features = place->second](uint32_t bits, uint32_t value) {
    for (size_t i = 0; i < std::size(kFeatureTags); ++i)
      if (bits >> i & 1)
        features.push_back(
            {hb_tag_from_string(kFeatureTags[i], 4), value, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END});
  };
  // A feature in both halves ends up off; one in neither is not listed and keeps HarfBuzz's
  // default.
  add(on & ~off, 1);
  add(off, 0);
  return place->second;
}

// Returns the byte offset where a second script starts, or the whole size. Neutral characters do
// not end a run: in "ab " before a Hebrew letter the space stays with the Latin text, and the
// result is 3. Everything below U+0590 counts as Latin or neutral, Greek and Cyrillic too.
uint32_t FindScriptEnd(StringRef utf8) {
  constexpr uint32_t kFirstOfThem = 0x590, kAccent = 0x300, kLastAccent = 0x36F;
  hb_unicode_funcs_t* const characters = hb_unicode_funcs_get_default();
  const auto find_script = [&](uint32_t code_point) {
    if (code_point < kFirstOfThem) {
      const bool is_letter = code_point < 0x80
                                 ? (code_point | 0x20) >= 'a' && (code_point | 0x20) <= 'z'
                                 : code_point >= 0xC0 && (code_point < kAccent || code_point > kLastAccent);
      return is_letter ? HB_SCRIPT_LATIN : HB_SCRIPT_COMMON;
    }
    const hb_script_t script = hb_unicode_script(characters, code_point);
    const bool is_plain = script == HB_SCRIPT_HAN || script == HB_SCRIPT_HIRAGANA || script == HB_SCRIPT_KATAKANA;
    return is_plain ? HB_SCRIPT_LATIN : script == HB_SCRIPT_INHERITED ? HB_SCRIPT_COMMON : script;
  };
  hb_script_t script = HB_SCRIPT_COMMON;
  StringRef rest = utf8;
  while (!rest.empty()) {
    const uint32_t place = utf8.size() - rest.size();
    const hb_script_t next = find_script(rest.Bytes()[0] < 0x80 ? rest.TakeFront(1)[0] : rest.PopFrontCodePoint());
    if (next == HB_SCRIPT_COMMON || next == script) continue;
    if (script != HB_SCRIPT_COMMON) return place;
    script = next;
  }
  return utf8.size();
}

ShapedRun TextShaper::Shape(StringRef utf8, const FT::FreeTypeFace& face, const ShapeSettings& settings) {
  m_glyphs.clear();
  if (utf8.empty()) return {};

  CharacterMap characters;
  characters.symbol_page = face.GetSymbolPage();
  characters.mirror = settings.right_to_left;
  // The converted text is kept in a member because the returned run refers to it and the clusters
  // count its bytes, not those of the caller's text.
  if (characters.symbol_page != 0 && characters.symbol_page != kSymbolPage) {
    m_symbol_text = utf8.ToStdString();
    characters.is_remapped = !face.GetRemapping().ranges.empty();
    characters.to_unicode = face.IsBoxFont();
    if (characters.is_remapped)
      FontSupport::MapCodePoints(m_symbol_text, [&face](uint32_t c) { return face.MapSymbolCode(c); });
    else
      FontSupport::ToSymbolPrivateUse(m_symbol_text);
    utf8 = m_symbol_text;
  }

  hb_buffer_t* buffer = m_buffer.get();
  hb_buffer_clear_contents(buffer);
  // A count of 0 adds context without glyphs. The order matters: HarfBuzz takes the context before
  // only while the buffer is empty, and each call replaces the context behind. The text itself is
  // added from 0, so cluster values are byte offsets into it.
  const auto add = [buffer](StringRef text, size_t begin, size_t count) {
    hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), static_cast<unsigned>(begin),
                       static_cast<int>(count));
  };
  if (!settings.before.empty()) add(settings.before, settings.before.size(), 0);
  add(utf8, 0, utf8.size());
  if (!settings.behind.empty()) add(settings.behind, 0, 0);
  hb_buffer_set_direction(buffer, settings.right_to_left ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  static const hb_language_t no_language = hb_language_from_string("und", -1);  // else the one of the host's locale
  hb_buffer_set_language(buffer, no_language);
  hb_buffer_guess_segment_properties(buffer);

  const std::vector<hb_feature_t>& features = GetFeatures(settings.features);
  const std::shared_ptr<const ShaperFont> font = face.GetShaperFont();
  const auto shape = [&] { hb_shape(font->get(), buffer, features.data(), static_cast<unsigned>(features.size())); };
  if (font->NeedsFace())
    face.With([&](FT_FaceRec_*) { shape(); });
  else
    shape();
  if (hb_buffer_get_length(buffer) == 0) return {utf8, {}};

  FindClusters(utf8.size(), settings.right_to_left);
  PlaceGlyphs(utf8, settings, characters);
  const uint32_t script = hb_script_to_iso15924_tag(hb_buffer_get_script(buffer));
  return {utf8, m_glyphs, script, script == 0 ? 'N' : settings.right_to_left ? 'L' : 'R'};
}

// The first glyph of a cluster, in the order of the glyphs, stands for its text.
void TextShaper::FindClusters(uint32_t text_length, bool right_to_left) {
  // Relies on cluster values that rise from left to right and fall from right to left. Two Hebrew
  // letters of two bytes each come as 2 and 0: the first gets {2, 2}, because previous starts at
  // 4, and the second {0, 2}.
  unsigned count;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(m_buffer.get(), &count);
  m_clusters.resize(count);
  uint32_t previous = text_length;  // from right to left, a cluster ends where the one before begins
  for (unsigned i = 0; i < count;) {
    const uint32_t start = infos[i].cluster;
    unsigned next = i + 1;
    while (next < count && infos[next].cluster == start) ++next;
    const uint32_t end = right_to_left ? previous : next < count ? infos[next].cluster : text_length;
    m_clusters[i] = {start, end - start};
    std::fill(m_clusters.begin() + i + 1, m_clusters.begin() + next, Cluster{end, 0});
    previous = start;
    i = next;
  }
}

// Each glyph takes one character of its cluster's pending text. A ligature of "fi" gives a record
// with 'f' and then one without a glyph for 'i'; when one letter is drawn by two glyphs, the
// second has the character 0.
void TextShaper::PlaceGlyphs(StringRef text, const ShapeSettings& settings, const CharacterMap& characters) {
  const size_t count = m_clusters.size();
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(m_buffer.get(), nullptr);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(m_buffer.get(), nullptr);
  m_glyphs.reserve(text.size());

  double pen_x = 0, pen_y = 0;
  StringRef pending;         // the text of the cluster that no record stands for yet
  size_t cluster_begin = 0;  // its first record
  const auto next_character = [&] { return pending.empty() ? 0 : characters(PopCharacter(pending)); };

  for (size_t i = 0; i < count; ++i) {
    const hb_glyph_position_t& position = positions[i];
    const Cluster& cluster = m_clusters[i];
    if (infos[i].codepoint == 0 && position.x_advance == 0 && cluster.length == 0 && pending.empty()) continue;

    // The pen moves by the unrounded advance so that errors do not add up: advances of 0.4 put
    // three glyphs at 0, 0 and 1.
    double advance = position.x_advance * settings.scale_x;
    ShapedGlyph glyph;
    glyph.x = RoundEven(position.x_offset * settings.scale_x + pen_x) + settings.origin_x;
    glyph.y = settings.origin_y + RoundEven(pen_y - position.y_offset * settings.scale_y);
    glyph.glyph = infos[i].codepoint;
    glyph.advance = RoundEven(advance);
    glyph.cluster_bytes = static_cast<uint8_t>(cluster.length);
    // Spacing waits until the marks of a letter are past. With a spacing of 2, a letter of width
    // 10 and a mark of width 0, the letter gets no extra, the mark gets 2, and the next letter
    // starts at 12.
    if (settings.spacing != 0 && (i + 1 == count || positions[i + 1].x_advance != 0)) {
      advance += settings.spacing;
      glyph.extra = static_cast<int16_t>(RoundEven(advance) - glyph.advance);
    }
    if (cluster.length != 0) pending = StringRef(text.data() + cluster.start, cluster.length);
    // Must be found before next_character shortens pending, or the last character of a cluster
    // would not count as inner.
    const bool is_inner = cluster.length == 0 && !pending.empty();
    glyph.character = next_character();
    if (glyph.glyph == 0 && is_inner && IsMark(glyph.character)) {  // letters and emoji that are joined have own boxes
      glyph.advance = 0;
      glyph.extra = 0;
      advance = 0;
    }
    m_glyphs.push_back(glyph);

    if (i + 1 == count || m_clusters[i + 1].length != 0) {
      while (!pending.empty()) {
        ShapedGlyph rest;
        rest.x = glyph.x;
        rest.y = glyph.y;
        rest.glyph = ShapedGlyph::kNoGlyph;
        rest.character = next_character();
        m_glyphs.push_back(rest);
      }
    }
    // From right to left, glyphs come in visual order but characters in reading order. A letter
    // with a mark arrives as mark, letter and was dealt letter, mark; the swap gives each glyph
    // its own character.
    if (pending.empty()) {
      if (settings.right_to_left)
        for (size_t a = cluster_begin, b = m_glyphs.size(); a + 1 < b; ++a)
          std::swap(m_glyphs[a].character, m_glyphs[--b].character);
      cluster_begin = m_glyphs.size();
    }
    pen_x += advance;
    pen_y += position.y_advance * settings.scale_y;
  }
}

}  // namespace qox
