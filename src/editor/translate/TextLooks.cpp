/*
 * Walks the text of a page once and notes, by position, where each string stands and where the
 * look changes. Get and FindString search these two lists for the last entry at or before a
 * position, so the positions must arrive in rising order. For a letter that is new or has a dress,
 * the second Get starts from the look at its position and lays font, height and colour over it.
 */
#include "editor/translate/TextLooks.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "base/values/PackedColor.h"
#include "editor/fonts/EditFonts.h"
#include "tools/content/ShownText.h"

namespace qox::PDF::Editor {
namespace {

std::shared_ptr<const TextLook::Face> ReadFace(const Font& font) {
  const auto face = std::make_shared<TextLook::Face>();
  if (!font) return face;
  StringRef name = font.GetName();
  constexpr size_t kTag = 7;  // "ABCDEF+"
  // "ABCDEF+Times" becomes "Times", so that two subsets of one font have the same name.
  if (name.size() > kTag && name[kTag - 1] == '+') name = name.SubView(kTag);
  const FontSupport::FontFaceInfo info = FontSupport::FontFaceInfo::FromName(name);
  constexpr uint32_t kSemibold = 5;
  *face = {name.ToStdString(), GetPlainFontName(name), info.family, info.WeightCode() >= kSemibold, info.IsItalic()};
  return face;
}

Paint GetPaint(const GState& state) {
  // Modes 4 to 7 are the same with clipping, which the mask drops: 5 strokes as 1 does. Mode 3,
  // which draws nothing, counts as filled.
  const uint32_t mode = state.GetTextRenderMode() & 3;  // 0 fills, 1 strokes, 2 does both
  if (mode == 1) return {state.GetStrokeColorSpace(), state.GetStrokeColor()};
  return {state.GetFillColorSpace(), state.GetFillColor()};
}

uint32_t GetColour(const Paint& paint) {
  // A pattern has no single colour, so it counts as 0, as does paint without a space.
  if (!paint.space || paint.space.GetType() == ColorSpace::e_pattern) return 0;
  ColorPt rgb;
  paint.space.Convert2RGB(paint.color, rgb);
  return PackColor(rgb);
}

Point ToDirection(double x, double y) {
  const double length = std::hypot(x, y);
  return length > 0 ? Point{x / length, y / length} : Point{};
}

ShownString ReadString(const Element& text, const Matrix2D& place) {
  const GState& state = text.GetGState();
  ShownString string;
  if (const CharIterator first = text.GetCharIterator(); first != text.GetCharIteratorEnd())
    string.place = {first->x, first->y};
  place.Mult(&string.place.x, &string.place.y);
  // A negative font size turns the text round, so both directions are turned with it.
  const double side = state.GetFontSize() < 0 ? -1 : 1;
  string.along = ToDirection(side * place.m_a, side * place.m_b);
  string.up = ToDirection(side * place.m_c, side * place.m_d);
  string.is_plain = state.GetTextRenderMode() == 0 && state.GetFillOpacity() == 1 && !state.GetSoftMask() &&
                    state.GetBlendMode() <= BlendMode::normal &&
                    state.GetFillColorSpace().GetType() != ColorSpace::e_pattern;
  return string;
}

}  // namespace

bool TextLook::LooksLike(const TextLook& other) const {
  // Sizes may differ by half a unit and widths by 10, but colours must be equal.
  constexpr double kSize = 0.5, kRise = 0.5, kWidth = 10;
  return std::abs(size - other.size) <= kSize && std::abs(rise - other.rise) <= kRise &&
         std::abs(width - other.width) <= kWidth && colour == other.colour &&
         (face == other.face || face->plain_name == other.face->plain_name);
}

TextLooks::TextLooks(const Page& page) {
  std::unordered_map<const SDF::Obj*, std::shared_ptr<const TextLook::Face>> faces;
  ShownText().Read(page, [&](const Element& text, int32_t position) {
    const GState& state = text.GetGState();
    const Matrix2D place = text.GetCTM() * text.GetTextMatrix();
    m_strings.emplace_back(position, ReadString(text, place));
    const double up = std::hypot(place.m_c, place.m_d), along = std::hypot(place.m_a, place.m_b);
    std::shared_ptr<const TextLook::Face>& face = faces[state.GetFontObj()];
    if (!face) face = ReadFace(state.GetFont());
    TextLook look{.face = face, .size = std::abs(state.GetFontSize()) * up, .rise = state.GetTextRise() * up};
    // A scale of 100 under a matrix twice as wide as high gives 200. Without height, the width
    // keeps its default.
    if (up > 0) look.width = state.GetHorizontalScale() * along / up;
    look.paint = GetPaint(state);
    const TextLook* const last = m_looks.empty() ? nullptr : &m_looks.back().second;
    look.colour = GetColour(look.paint);
    // Compared with the last one stored, not the last one seen, so slow changes are noted once
    // they add up.
    if (!last || !last->LooksLike(look)) m_looks.emplace_back(position, std::move(look));
  });
}

const TextLook& TextLooks::Get(int32_t position) const {
  static const TextLook kNone;
  // With entries at 10 and 50, position 49 gets that of 10, and position 9 gets the empty look.
  const auto next = std::ranges::upper_bound(m_looks, position, {}, &std::pair<int32_t, TextLook>::first);
  return next == m_looks.begin() ? kNone : next[-1].second;
}

const ShownString* TextLooks::FindString(int32_t position) const {
  if (position >= Letter::kPlaced) return nullptr;
  const auto next = std::ranges::upper_bound(m_strings, position, {}, &std::pair<int32_t, ShownString>::first);
  return next == m_strings.begin() ? nullptr : &next[-1].second;
}

const TextLooks::Face& TextLooks::FindFace(const Story& story, const Letter& letter) const {
  // A new letter may have another font than the text at its position; all others keep the face
  // that was read from the page.
  const Font font = letter.IsNew() ? story.GetFont(letter) : Font();
  if (!font) return Get(letter.position).face;
  Face& face = m_new_faces[font.GetSDFObj()];
  if (!face) face = ReadFace(font);
  return face;
}

TextLook TextLooks::Get(const Story& story, const Letter& letter) const {
  TextLook look = Get(letter.position);
  if (!letter.IsNew() && letter.dress == 0) return look;
  look.face = FindFace(story, letter);
  const Dress& dress = story.GetDress(letter);
  // The height of the old look times the dress: 10 and 1.2 give 12.
  if (const Look* const old = story.FindLook(letter.position)) look.size = old->height * dress.size;
  if (dress.fill) {
    look.paint = *dress.fill;
    look.colour = GetColour(look.paint);
  }
  return look;
}

}  // namespace qox::PDF::Editor
