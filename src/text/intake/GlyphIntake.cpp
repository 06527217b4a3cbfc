/*
 * Turns the content of a page into runs of glyphs and hands each to the taker. Walk pulls elements
 * from the reader and Add sends them on; forms call Walk again for their own content. AddText
 * collects glyphs in m_word, EndWord moves them into the last fragment of m_run, and EndRun gives
 * the run away or, inside replacement text, keeps it until EndActualText. Clips, open marks, the
 * pen and the last blank outlive single elements. HasBlank searches a list that Read sorts at its
 * end, so it is for use after Read.
 */
#include "text/intake/GlyphIntake.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "base/text/BIDIwrap.h"
#include "base/text/ScriptClass.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Text {
namespace {

constexpr double kDegree = 3.14159265358979323846 / 180;
constexpr double kNear = 0.08;     // in font sizes: what begins so near to something touches it
constexpr double kSpacedOut = 10;  // letters further apart than this are no words

// Boxes that merely touch do meet, so a glyph without width still counts.
bool Meet(const Rect& a, const Rect& b) noexcept {
  return a.x1 <= b.x2 && b.x1 <= a.x2 && a.y1 <= b.y2 && b.y1 <= a.y2;
}

// By quarter turns at most, so that rectangles stay as large as their boxes
bool KeepsUpright(const Matrix2D& m) noexcept {
  // A level matrix has b and c at 0, a quarter turn a and d. At 45 degrees both sums are alike and
  // the test fails. The bound is relative, so scale plays no part.
  const double level = std::abs(m.m_a) + std::abs(m.m_d), turned = std::abs(m.m_b) + std::abs(m.m_c);
  return std::min(level, turned) <= 1e-6 * std::max(level, turned);
}

// What one glyph stands for may hold both scripts: Latin letters stay behind the others then.
void ToDrawnOrder(std::span<char16_t> units) {
  const auto first = std::find_if(units.begin(), units.end(), Uni::IsRightToLeftChar);
  if (first == units.end()) return;
  const auto is_latin = [](char16_t u) { return (u | 0x20) >= 'a' && (u | 0x20) <= 'z'; };
  // Without Latin letters everything is turned round, whatever stands before the first
  // right-to-left character included.
  if (std::none_of(units.begin(), units.end(), is_latin)) return std::reverse(units.begin(), units.end());
  // The loop stops behind first at the latest, since that one runs from right to left. Of two
  // Hebrew letters and an "a" behind them, the two change places and the "a" stays last.
  auto end = units.end();
  while (!Uni::IsRightToLeftChar(end[-1])) --end;
  std::reverse(first, end);
}

// Many programs draw a rectangle as four lines, of which the last one may be left to the filling.
bool IsRectangle(const Element& path) {
  const std::span<const uint8_t> codes = path.GetPathTypes();
  if (codes.empty()) return false;
  if (codes[0] == e_rect) return codes.size() <= 2;
  const std::span<const double> p = path.GetPathPoints();
  // Counts the starting point too: 4 means three drawn sides with the fourth left to the filling,
  // 5 means that the last line has to return to the start.
  const size_t lines = codes.size() - (codes.back() == e_closepath);
  if ((lines != 4 && lines != 5) || p.size() != 2 * lines || codes[0] != e_moveto ||
      std::any_of(codes.begin() + 1, codes.begin() + static_cast<ptrdiff_t>(lines),
                  [](uint8_t code) { return code != e_lineto; }))
    return false;
  if (lines == 5 && (p[8] != p[0] || p[9] != p[1])) return false;
  // Sides must be exactly level or upright in the path's own coordinates: 0,0 10,0 10,5 0,5 starts
  // with a level side, 0,0 0,5 10,5 10,0 with an upright one. AddShape checks the matrix
  // separately.
  const bool is_level_first = p[1] == p[3] && p[2] == p[4] && p[5] == p[7] && p[6] == p[0];
  const bool is_level_last = p[0] == p[2] && p[3] == p[5] && p[4] == p[6] && p[7] == p[1];
  return is_level_first || is_level_last;
}

}  // namespace

// Control characters, zero-width spaces and direction marks count as blanks as well. Zero doesn't;
// GetCharacter puts U+FFFD in its place.
bool IsBlank(char16_t u) noexcept {
  return (u >= 1 && u <= 0x20) || u == 0xA0 || (u >= 0x2000 && u <= 0x200F) || (u >= 0x2028 && u <= 0x202F) ||
         (u >= 0x206A && u <= 0x206F);
}

GlyphIntake::GlyphIntake(const Settings& settings, Taker taker)
    : m_settings(settings), m_take(std::move(taker)), m_clips{settings.box} {}

// Gives null for a direction that no text has had yet. Codes run from 0 to 39, so the list stays
// short enough to be searched from the front.
const Direction* GlyphIntake::FindDirection(uint32_t code) const noexcept {
  for (const Direction& direction : m_directions) {
    if (direction.code == code) return &direction;
  }
  return nullptr;
}

void GlyphIntake::Read(const Page& page) {
  const IPDFElementReader::Scope scope = m_reader.ScopedBegin(page, m_settings.layers);
  Walk();
  if (m_actual_marks) EndActualText();  // the content has left it open
  // HasBlank searches by halves and needs this order.
  std::sort(m_blanks.begin(), m_blanks.end());
}

bool GlyphIntake::HasBlank(uint32_t direction, double baseline, double left, double right) const {
  const int64_t row = RowOf(baseline);
  // A baseline close to the border of a row may have been counted to the next one, so the
  // neighbours are searched too. A blank exactly at left counts, one at right doesn't.
  for (int64_t near = row - 1; near <= row + 1; ++near) {
    const auto found = std::lower_bound(m_blanks.begin(), m_blanks.end(), Blank{direction, near, left});
    if (found != m_blanks.end() && *found < Blank{direction, near, right}) return true;
  }
  return false;
}

void GlyphIntake::Walk() {
  for (bool has_more = true; has_more && !(m_settings.cancel && *m_settings.cancel);) {
    try {
      const Element* const element = m_reader.Next();
      has_more = element;
      if (element) Add(*element);
    } catch (const Common::Exception&) {  // what is damaged costs itself
      // What was read before the damage is still handed out, and the loop goes on behind it.
      EndRun();
    }
  }
  EndRun();
}

void GlyphIntake::Add(const Element& element) {
  // A run can span several text elements, but nothing else may lie between them. This also gives
  // the run its number before AddShape notes which runs a shape covers.
  if (element.GetType() != Element::e_text) EndRun();
  switch (element.GetType()) {
    case Element::e_text:
      return AddText(element);
    case Element::e_text_begin:
      // Stays set until AddText gets to an element that it doesn't skip.
      m_begins_text = true;
      return;
    case Element::e_form:
      return AddForm(element);
    case Element::e_marked_content_begin:
      return BeginMark(element);
    case Element::e_marked_content_end:
      return EndMark();
    case Element::e_group_begin:
      // The copy takes the clips of the group, and dropping it brings back those from before.
      m_clips.push_back(m_clips.back());
      return;
    case Element::e_group_end:
      // A surplus group end must not remove the clip of the form or of the page.
      if (m_clips.size() > m_first_clip) m_clips.pop_back();
      return;
    case Element::e_path:
    case Element::e_image:
    case Element::e_inline_image:
      if (m_settings.options & e_drop_hidden) AddShape(element);
      return;
    default:
      return;
  }
}

void GlyphIntake::AddForm(const Element& form) {
  const SDF::Obj* const object = form.GetXObject();
  // m_forms holds the forms that are open now. One that draws itself, directly or through others,
  // would otherwise never end.
  if (std::find(m_forms.begin(), m_forms.end(), object) != m_forms.end()) return;
  const SDF::Obj* const layer = SDF::FindDict(SDF::FindDict(object, SDF::N::OC), SDF::N::OCGs);
  const bool is_watermark =
      (m_settings.options & e_drop_watermarks) && layer && SDF::FindText(layer, SDF::N::Name) == UString("Watermark");
  Rect clip = m_clips.back();
  if (Rect box; form.GetBBox(box)) {
    box.Normalize();
    clip.IntersectRect(Rect(clip), box);
  }
  const IPDFElementReader::Scope content = m_reader.ScopedFormBegin();
  // The form's own clip goes to index depth, and group ends may not reach it. With a depth of 1,
  // the form has the second clip and a group the third; a surplus end leaves two.
  const size_t depth = m_clips.size(), first = std::exchange(m_first_clip, depth + 1);
  const int skipped = m_skipped_marks, actual = m_actual_marks;
  m_clips.push_back(clip);
  m_forms.push_back(object);
  // Any count above 0 makes AddText skip the glyphs, so the whole form is passed over.
  if (is_watermark) ++m_skipped_marks;
  Walk();
  m_skipped_marks = skipped;  // marks that the form has left open end with it
  // Replacement text that began inside the form ends with it; for one that began outside, the
  // count from before the form is restored.
  if (m_actual_marks && !actual) EndActualText();
  m_actual_marks = actual;
  m_forms.pop_back();
  // Also drops the clips of groups that the form has left open.
  m_clips.resize(depth);
  m_first_clip = first;
}

// Clips, and what covers text that is there already
void GlyphIntake::AddShape(const Element& element) {
  Rect box;
  if (!element.IsOCVisible() || !element.GetBBox(box)) return;
  box.Normalize();
  if (element.IsClippingPath()) {
    // The bounding box stands for the path, so a round clip cuts off no more than its box does.
    m_clips.back().IntersectRect(Rect(m_clips.back()), box);
    return;
  }
  const GState& state = element.GetGState();
  // A cover has to hide all that lies beneath it: turned boxes would be too large, and opacity
  // below 1, soft masks or blending let text show through.
  if (!KeepsUpright(element.GetCTM()) || state.GetFillOpacity() < 1 || state.GetSoftMask() ||
      state.GetBlendMode() > BlendMode::normal)
    return;
  if (element.GetType() == Element::e_path) {
    if (!element.IsFilled() || !IsRectangle(element)) return;
  } else if (element.IsImageMask() || element.GetMask() || element.GetSoftMask()) {
    return;
  }
  Rect visible;
  // Runs are numbered as they end, so those up to this number were drawn before the shape and may
  // lie under it; later ones lie above.
  if (visible.IntersectRect(box, m_clips.back())) m_covers.push_back({visible, m_run_number});
}

void GlyphIntake::BeginMark(const Element& mark) {
  const SDF::Obj* const properties = mark.GetMCPropertyDict();
  if (m_skipped_marks) {
    // Nested marks are counted to find the end that belongs to the first. A watermark with one
    // mark inside goes 1, 2, 1, 0.
    ++m_skipped_marks;
  } else if ((m_settings.options & e_drop_watermarks) && SDF::HasName(properties, SDF::N::Subtype, "Watermark")) {
    m_skipped_marks = 1;
  } else if (m_actual_marks) {
    ++m_actual_marks;
  } else if (m_settings.options & e_drawn_text) {
    return;
  } else if (UString text = SDF::FindText(properties, SDF::N::ActualText); !text.Empty()) {
    std::u16string& units = text.Body();
    // Text with U+FFFD or above names no real characters, so the mark is passed over and the drawn
    // glyphs speak for themselves.
    if (std::any_of(units.begin(), units.end(), [](char16_t u) { return u >= 0xFFFD; })) return;
    for (char16_t& u : units) {
      // As blanks, control characters separate words in EndActualText.
      if (u < 0x20 || (u >= 0x7F && u < 0x81)) u = ' ';
    }
    // The glyphs are met in drawn order, so the text has to be in that order too before both are
    // paired one by one.
    m_actual_text = ICU::LogicalToVisual(text, m_settings.right_to_left).Body();
    if (m_settings.right_to_left) std::reverse(m_actual_text.begin(), m_actual_text.end());  // as the frame is mirrored
    m_actual_marks = 1;
    EndRun();
  }
}

void GlyphIntake::EndMark() {
  // A watermark may open inside replacement text, but not the other way round, as BeginMark then
  // counts everything here. So these marks end first. Marks that were not counted find both at 0
  // and change nothing.
  if (m_skipped_marks) {
    --m_skipped_marks;
  } else if (m_actual_marks && --m_actual_marks == 0) {
    EndActualText();
  }
}

// The text takes the places of the glyphs one by one; a surplus stays at the last one.
void GlyphIntake::EndActualText() {
  m_actual_marks = 0;
  const std::u16string text = std::exchange(m_actual_text, {});
  RunPtr run = std::exchange(m_actual_run, nullptr);
  // Without a drawn glyph there is no place to put the text.
  if (!run || text.empty()) return;
  Fragment all = std::move(run->fragments.front());
  for (size_t i = 1; i < run->fragments.size(); ++i) {
    const std::vector<Glyph>& more = run->fragments[i].glyphs;
    all.glyphs.insert(all.glyphs.end(), more.begin(), more.end());
  }
  // Two glyphs for "abc" give the "c" the place of the "b"; five glyphs for it lose the last two.
  all.glyphs.resize(text.size(), all.glyphs.back());
  run->fragments.clear();
  // Goes one step past the end to close the last word. "an ox" gives the words 0 to 2 and 3 to 5.
  for (size_t i = 0, begin = 0; i <= text.size(); ++i) {
    if (i < text.size()) all.glyphs[i].unit = text[i];
    if (i < text.size() && !IsBlank(text[i])) continue;
    if (i > begin) {
      Fragment& word = run->fragments.emplace_back();
      word.glyphs.assign(all.glyphs.begin() + static_cast<ptrdiff_t>(begin),
                         all.glyphs.begin() + static_cast<ptrdiff_t>(i));
      // A word that begins past 0 has a blank before it, since begin moves on just behind blanks.
      // The first one takes over what held for the first glyph.
      word.after_blank = begin ? true : all.after_blank || IsBlank(text[0]);
    }
    begin = i + 1;
  }
  // Set before the return below, because text of nothing but blanks makes no run yet still
  // separates what follows.
  m_after_blank = IsBlank(text.back());
  if (run->fragments.empty()) return;
  run->fragments.back().before_blank = m_after_blank;
  run->glyph_count = static_cast<uint32_t>(text.size());
  m_take(std::move(run), m_actual_direction);
}

GlyphIntake::FontMeasures& GlyphIntake::GetMeasures(const Font& font) {
  const auto [place, is_new] = m_fonts.try_emplace(font.GetSDFObj());
  FontMeasures& measures = place->second;
  if (!is_new) return measures;
  measures.font = font;
  measures.is_upright = font.IsHorizontalMode();
  // A width of -1 means that GetCharacter hasn't asked the font yet.
  measures.simple.resize(256, Character{.width = -1, .units = {}});
  measures.height = GetFontHeight(font);
  return measures;
}

GlyphIntake::Character& GlyphIntake::GetCharacter(FontMeasures& measures, uint32_t code) const {
  // Codes of simple fonts lie in a plain array, others in a map that grows with the codes in use.
  Character& character = code < measures.simple.size() && measures.font.IsSimple()
                             ? measures.simple[code]
                             : measures.others.try_emplace(code, Character{.width = -1, .units = {}}).first->second;
  if (character.width >= 0) return character;
  const Font& font = measures.font;
  // Widths become parts of the font size: 500 thousandths are 0.5. Type 3 fonts have their own
  // matrix for this instead.
  const double unit = font.GetType() == Font::e_Type3 ? std::abs(font.GetType3FontMatrix().m_a) : 0.001;
  character.width = std::abs(font.GetWidth(code) * unit);
  int32_t count = 0;
  if (m_settings.options & e_raw_codes) {
    character.units[count++] = static_cast<char16_t>(code);
  } else {
    font.MapToUnicode(code, character.units, count);
    count = std::clamp(count, 0, 10);
    // Several units that begin with a control character are taken as one unknown character.
    if (count > 1 && character.units[0] < 0x20) count = 1, character.units[0] = 0xFFFD;
    std::replace(character.units, character.units + count, u'\0', u'\xFFFD');
    if (count > 1) ToDrawnOrder({character.units, static_cast<size_t>(count)});
  }
  character.count = static_cast<uint8_t>(count);
  character.is_blank = count == 1 && IsBlank(character.units[0]);
  return character;
}

// Text that runs in nearly the same direction shares the frame of the first one. Quarter turns are exact.
uint32_t GlyphIntake::FindDirectionOf(double x, double y) {
  double angle = std::atan2(y, x) / kDegree;
  if (angle < 0) angle += 360;
  // Sectors are 9 degrees wide and begin 4 degrees early: 356 up to 5 degrees give code 0, and 90
  // degrees give 94 / 9, which is 10. Quarter turns thus have the codes 0, 10, 20 and 30, which
  // GoToCell relies on.
  const double shifted = angle + 4 >= 360 ? angle + 4 - 360 : angle + 4;
  const uint32_t code = static_cast<uint32_t>(shifted / 9);
  if (FindDirection(code)) return code;
  const double quarters = std::round(angle / 90);
  // 89.5 degrees become 90, and 359.5 become 360, which needs no matrix, just like 0.
  if (std::abs(angle - quarters * 90) < 1) angle = quarters * 90;
  Matrix2D to_frame;
  if (angle != 0 && angle != 360) {
    // In floating point, the cosine of 90 degrees and the sine of 180 are not quite 0, which would
    // tilt the frame a little.
    const double c = angle == 90 || angle == 270 ? 0 : std::cos(angle * kDegree);
    const double s = angle == 180 ? 0 : std::sin(angle * kDegree);
    to_frame = Matrix2D(c, -s, s, c);
  }
  // Mirrored after the turn, so that x grows in the direction of reading.
  if (m_settings.right_to_left) to_frame = Matrix2D(-1, 0, 0, 1) * to_frame;
  m_directions.push_back({code, to_frame});
  return code;
}

std::optional<GlyphIntake::TextPlace> GlyphIntake::FindPlace(const Element& text, const FontMeasures& measures) {
  const GState& state = text.GetGState();
  TextPlace place;
  place.to_page = text.GetCTM() * text.GetTextMatrix();
  const Matrix2D& m = place.to_page;
  const double size = state.GetFontSize(), scale = state.GetHorizontalScale() < 0 ? -size : size;
  // A negative size or a negative horizontal scale turns the text round, and both together cancel
  // out. Which way is up depends on the size alone: -12 with a scale of -100 gives sign 1 and
  // upwards -1.
  const double sign = scale < 0 ? -1 : 1, upwards = size < 0 ? -1 : 1;
  // Measured along the height of the letters, so stretching them sideways doesn't change it.
  place.size = std::abs(size) * std::hypot(m.m_c, m.m_d);
  // The negated comparison catches NaN too. Without a horizontal axis the text has no angle.
  if (!(place.size > 0) || !std::isfinite(place.size) || !std::isfinite(m.m_h + m.m_v) || (m.m_a == 0 && m.m_b == 0))
    return std::nullopt;
  // Vertical text runs down, against the upward axis of its letters.
  place.direction = measures.is_upright ? FindDirectionOf(m.m_a * sign, m.m_b * sign)
                                        : FindDirectionOf(-m.m_c * upwards, -m.m_d * upwards);
  // Left empty for the plain frame, which spares AddGlyph the turning.
  if (const Matrix2D& to_frame = FindDirection(place.direction)->to_frame; to_frame != Matrix2D())
    place.to_frame = to_frame;
  place.style = GetStyle(state, place.size);
  return place;
}

Style GlyphIntake::GetStyle(const GState& state, double size) const {
  Style style{.font = state.GetFont().GetSDFObj(), .size = size};
  // A pattern has no single colour, so the style keeps its default one.
  if (state.GetFillColorSpace().GetType() == ColorSpace::e_pattern) return style;
  const InkColor& color = GetColor(state);
  style.red = color.red;
  style.green = color.green;
  style.blue = color.blue;
  return style;
}

// Most text has the colour of the text before it.
const GlyphIntake::InkColor& GlyphIntake::GetColor(const GState& state) const {
  const ColorSpace& space = state.GetFillColorSpace();
  const ColorPt& color = state.GetFillColor();
  const SDF::Obj* const object = space.GetSDFObj();
  const ColorSpace::Type type = space.GetType();
  if (m_color.type == type && m_color.space == object && m_color.color.Compare(color, ColorPt::ExactlyEqual))
    return m_color;
  ColorPt rgb;
  space.Convert2RGB(color, rgb);
  // Held to 0 and 1 before the cast, which cuts off: 0.5 gives 127.
  const auto to_byte = [&rgb](int i) { return static_cast<uint8_t>(std::clamp(rgb[i], 0.0, 1.0) * 255); };
  m_color = {type, object, color, to_byte(0), to_byte(1), to_byte(2)};
  return m_color;
}

bool GlyphIntake::HasInk(const GState& state) {
  const uint32_t mode = state.GetTextRenderMode();
  const bool fills = state.GetFillOpacity() > 0, strokes = state.GetStrokeOpacity() > 0;
  if (mode == 3) return false;
  // Type 3 glyphs are painted by their own content, so stroking doesn't matter for them. Modes
  // from 4 on, which add to the clip, count as having ink.
  if (state.GetFont().GetType() == Font::e_Type3 || mode == 0) return fills;
  return mode == 1 ? strokes : mode == 2 ? fills || strokes : true;
}

void GlyphIntake::AddText(const Element& text) {
  const Font& font = text.GetGState().GetFont();
  const auto skip = [&] {
    EndRun();
    // Skipped bytes count as well, so that the positions of later glyphs still match the content.
    m_position += static_cast<int32_t>(text.GetTextData().size());
  };
  if (!font || !text.IsOCVisible() || m_skipped_marks) return skip();
  if ((m_settings.options & e_drop_invisible) && !HasInk(text.GetGState())) {
    m_has_left_out = true;
    return skip();
  }
  FontMeasures& measures = GetMeasures(font);
  const std::optional<TextPlace> place = FindPlace(text, measures);
  if (!place) return skip();

  const GState& state = text.GetGState();
  const double size = state.GetFontSize(), wide = size * state.GetHorizontalScale() / 100;
  const Rect& clip = m_settings.options & e_drop_hidden ? m_clips.back() : m_settings.box;
  // The flag is cleared in either case. Text that begins away from the pen is no longer held to
  // follow the last blank.
  if (std::exchange(m_begins_text, false) && !IsAtPen(text, *place)) m_after_blank = false;
  const bool is_spaced_out = state.GetCharSpacing() > kSpacedOut && !m_actual_marks;
  if (!GoesOn(text, *place)) {
    EndRun();
    BeginRun(*place, text.GetPosAdjustment());
  }
  Point pen;
  std::optional<Point> blank;
  const size_t old_blanks = m_blanks.size();
  bool has_letters = false;
  for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
    const Character& character = GetCharacter(measures, c->char_code);
    // In text space, with the baseline at c->y; the matrix comes later.
    const Rect cell(c->x, c->y + measures.height.descent * size, c->x + character.width * wide,
                    c->y + measures.height.ascent * size);
    // Inside replacement text a blank is a glyph like others, because its place may be taken by a
    // letter.
    if (character.is_blank && !m_actual_marks) {
      blank = {cell.x1, c->y};
      if (!has_letters) AddLoneBlank(*place, {(cell.x1 + cell.x2) / 2, c->y});
      AddBlank();
      // AddBlank may have ended the run, and what follows relies on there being one.
      if (!m_run) BeginRun(*place, 0);
    } else if (character.count) {
      const Quad quad = ToQuad(cell, place->to_page);
      const PlacedQuad glyph{quad, BoxOf(quad), {cell.x1, c->y}};
      if (Meet(glyph.box, clip)) {
        // May begin another run, so it has to come before the glyph is added.
        if (m_settings.cells) GoToCell(*place, glyph.box);
        AddGlyph(*place, character, glyph);
        has_letters = true;
        if (is_spaced_out) EndRun(), BeginRun(*place, 0);
      }
    }
    // Moved on afterwards, so a glyph has the position where its code begins.
    m_position += c->bytes;
    pen = {cell.x2, c->y};
  }
  // Blanks from before the first letter are taken back: they stay in the list just for elements
  // without any letter.
  if (has_letters) m_blanks.resize(old_blanks);
  // The next element may have another matrix, so IsAtPen compares in page coordinates.
  place->to_page.Mult(&pen.x, &pen.y);
  m_pen = pen;
  // Text from right to left is often drawn word by word, each up to the blank before it.
  if (m_run && !m_run->fragments.empty() && Length(m_blank - pen) < kNear * place->size)
    m_run->fragments.back().before_blank = true;
  // Stored after the check above, which has to look at the blank of an earlier element and not at
  // one of this.
  if (!blank) return;
  place->to_page.Mult(&blank->x, &blank->y);
  m_blank = *blank;
}

// Letters are often moved a little towards each other, which makes elements of them. Words are further apart.
bool GlyphIntake::IsAtPen(const Element& text, const TextPlace& place) const {
  const CharIterator first = text.GetCharIterator();
  if (first == text.GetCharIteratorEnd()) return false;
  Point start{first->x, first->y};
  place.to_page.Mult(&start.x, &start.y);
  return Length(start - m_pen) < kNear * place.size;
}

bool GlyphIntake::GoesOn(const Element& text, const TextPlace& place) const {
  if (!m_run || m_run->fragments.empty()) return false;
  const Style &a = m_run->style, &b = place.style;
  // A run has one direction, size, font and colour, all compared exactly.
  if (place.direction != m_direction || place.size != m_run->size || a.font != b.font || a.red != b.red ||
      a.green != b.green || a.blue != b.blue)
    return false;
  return IsAtPen(text, place);
}

// Replaces the run without handing it out: an open one has to go through EndRun first, which also
// empties m_word.
void GlyphIntake::BeginRun(const TextPlace& place, double adjustment) {
  m_run = std::make_unique<Run>();
  m_run->style = place.style;
  m_run->size = place.size;
  m_run->adjustment = adjustment;
  m_direction = place.direction;
}

// Text that isn't level or upright belongs to no cell.
void GlyphIntake::GoToCell(const TextPlace& place, const Rect& glyph) {
  // 0 and 20 are level, 10 and 30 upright; the second argument is true for the upright ones.
  const bool is_quarter = place.direction % 10 == 0;
  const CellPlace cell = is_quarter ? m_settings.cells->Find(glyph, place.direction % 20 != 0) : CellPlace();
  if (cell == m_run->cell) return;
  EndRun();
  BeginRun(place, 0);
  m_run->cell = cell;
}

void GlyphIntake::AddLoneBlank(const TextPlace& place, Point middle) {
  place.to_page.Mult(&middle.x, &middle.y);
  // In the same frame as the baselines of runs, so that HasBlank can compare them. FindPlace has
  // made sure that the direction exists.
  FindDirection(place.direction)->to_frame.Mult(&middle.x, &middle.y);
  m_blanks.push_back({place.direction, RowOf(middle.y), middle.x});
}

// The first blank ends a word, the second one the run.
void GlyphIntake::AddBlank() {
  // For "a", two blanks and "b", the first blank marks the fragment of "a", the second hands out
  // the run, and "b" starts a new one.
  if (m_after_blank) {
    EndRun();
  } else if (!m_run->fragments.empty()) {
    m_run->fragments.back().before_blank = true;
  }
  m_after_blank = true;
}

void GlyphIntake::AddGlyph(const TextPlace& place, const Character& character, const PlacedQuad& glyph) {
  Rect box = glyph.box;
  Point origin = glyph.origin;
  place.to_page.Mult(&origin.x, &origin.y);
  if (place.to_frame) {
    // Box and origin are turned into the frame; the quad that the glyph keeps stays in page
    // coordinates.
    Quad turned = glyph.quad;
    for (Point& p : turned) place.to_frame->Mult(&p.x, &p.y);
    box = BoxOf(turned);
    place.to_frame->Mult(&origin.x, &origin.y);
  }
  if (m_run->fragments.empty() || m_after_blank) {
    // m_word belongs to the last fragment, so it is stored before another one is added.
    EndWord();
    m_run->fragments.emplace_back().after_blank = m_after_blank;
  }
  m_after_blank = false;
  std::vector<Glyph>& glyphs = m_word;
  // In a mirrored frame, text that is drawn to the right runs to the left.
  const bool in_front = !glyphs.empty() && m_settings.right_to_left && box.x1 < glyphs.front().x;
  // All units of a character share one place, so a ligature for "fi" gives two glyphs with the
  // same box and position. Going in at i keeps them in order when they are put in front.
  for (int i = 0; i < character.count; ++i) {
    const char16_t unit = character.units[m_settings.right_to_left ? character.count - 1 - i : i];
    glyphs.insert(in_front ? glyphs.begin() + i : glyphs.end(), Glyph{box.x1, glyph.quad, unit, m_position});
  }
  // Before the first glyph the box holds nothing to unite with.
  m_run->box = m_run->glyph_count ? Unite(m_run->box, box) : box;
  m_run->glyph_count += character.count;
  m_run->baseline = origin.y;
}

// Pages may have many words: each takes no more memory than it needs.
void GlyphIntake::EndWord() {
  if (!m_word.empty()) m_run->fragments.back().glyphs.assign(m_word.begin(), m_word.end());
  m_word.clear();
}

void GlyphIntake::EndRun() {
  // Comes first because it writes into the run that is taken away next.
  EndWord();
  RunPtr run = std::exchange(m_run, nullptr);
  // A run with no glyphs vanishes, so this may be called at any time, even twice in a row.
  if (!run || run->fragments.empty()) return;
  if (m_settings.right_to_left) {  // what is drawn before a word is read behind it
    std::reverse(run->fragments.begin(), run->fragments.end());
    for (Fragment& fragment : run->fragments) std::swap(fragment.after_blank, fragment.before_blank);
  }
  // Rises in the order of drawing, which the covers from AddShape depend on.
  run->number = ++m_run_number;
  run->is_actual_text = m_actual_marks;
  if (!m_actual_marks) return m_take(std::move(run), m_direction);
  // The first run inside replacement text carries the style and number for all; later ones add
  // their fragments and box to it.
  if (!m_actual_run) {
    m_actual_run = std::move(run);
    m_actual_direction = m_direction;
    return;
  }
  for (Fragment& fragment : run->fragments) m_actual_run->fragments.push_back(std::move(fragment));
  m_actual_run->box = Unite(m_actual_run->box, run->box);
}

}  // namespace qox::PDF::Text
