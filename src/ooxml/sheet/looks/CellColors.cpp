/*
 * Turns the colours that a workbook's elements state into ARGB numbers. The constructor copies the
 * colours of the theme and the workbook's own palette, and the lookups only read these copies.
 * Find takes the first kind of statement it meets, in the order theme, rgb, automatic, index, and
 * passes themes and indexes on to GetThemeColor and GetIndexed. Both can end in GetSlot, which
 * bounds the number.
 */
#include "ooxml/sheet/looks/CellColors.h"

#include <algorithm>

#include "graphics/pixel/Color32.h"
#include "io/schema/office/x.h"

namespace qox::Sheets {

namespace {

namespace x = XML::x;
using OOXML::ThemeColor;

constexpr uint32_t kBlack = 0xFF000000, kWhite = 0xFFFFFFFF;

// The first eight come twice.
constexpr uint32_t kPalette[] = {0x000000, 0xFFFFFF, 0xFF0000, 0x00FF00, 0x0000FF, 0xFFFF00, 0xFF00FF, 0x00FFFF,
                                 0x800000, 0x008000, 0x000080, 0x808000, 0x800080, 0x008080, 0xC0C0C0, 0x808080,
                                 0x9999FF, 0x993366, 0xFFFFCC, 0xCCFFFF, 0x660066, 0xFF8080, 0x0066CC, 0xCCCCFF,
                                 0x000080, 0xFF00FF, 0xFFFF00, 0x00FFFF, 0x800080, 0x800000, 0x008080, 0x0000FF,
                                 0x00CCFF, 0xCCFFFF, 0xCCFFCC, 0xFFFF99, 0x99CCFF, 0xFF99CC, 0xCC99FF, 0xFFCC99,
                                 0x3366FF, 0x33CCCC, 0x99CC00, 0xFFCC00, 0xFF9900, 0xFF6600, 0x666699, 0x969696,
                                 0x003366, 0x339966, 0x003300, 0x333300, 0x993300, 0x993366, 0x333399, 0x333333};
constexpr uint32_t kPaletteSize = 64, kRepeated = 8;

// Amounts beyond -1 and 1 are cut off. A tint of -0.25 mixes in black with a weight of 0.25.
uint32_t Tint(uint32_t color, std::optional<double> tint) {
  if (!tint) return color;
  const double amount = std::clamp(*tint, -1.0, 1.0);
  return amount > 0 ? Common::LerpRGBA(color, kWhite, amount) : Common::LerpRGBA(color, kBlack, -amount);
}

}  // namespace

CellColors::CellColors(const OOXML::FlowTheme& theme, const XML::Node* styles) : m_theme(theme.colors) {
  const XML::Node* colors = Descend(styles, x::el::colors, x::el::indexedColors);
  // An entry without a colour becomes black instead of being skipped, since the later ones are
  // found by their position.
  for (const XML::Node* color = colors ? colors->First() : nullptr; color; color = color->Next())
    m_palette.push_back(kBlack | color->Get(x::RgbColor::rgb).value_or(0));
}

uint32_t CellColors::GetSlot(uint32_t number) const {
  // Any number past the twelve slots gives light1.
  return kBlack | m_theme[number < m_theme.size() ? number : static_cast<size_t>(ThemeColor::light1)];
}

uint32_t CellColors::GetIndexed(uint32_t index) const {
  if (!m_palette.empty() && index < m_palette.size()) return m_palette[index];
  // An index that the palette in use doesn't have is taken for a theme slot after wrapping at 64:
  // 65 gives slot 1, and 20 in a palette of 16 gives light1.
  if (!m_palette.empty() || index >= kPaletteSize) return GetSlot(index % kPaletteSize);
  // Indexes 8 to 63 move down by 8, so 2 and 10 are the same red.
  return kBlack | kPalette[index < kRepeated ? index : index - kRepeated];
}

uint32_t CellColors::GetThemeColor(uint32_t number, std::optional<double> tint) const {
  // Swaps the first two pairs, as cells count light before dark: number 0 reads slot 1, and 1
  // reads slot 0.
  constexpr uint32_t kSwapped[] = {1, 0, 3, 2};
  return Tint(GetSlot(number < std::size(kSwapped) ? kSwapped[number] : number), tint);
}

std::optional<uint32_t> CellColors::Find(const XML::Node* color) const {
  if (!color) return std::nullopt;
  const std::optional<double> tint = color->Get(x::Color::tint);
  if (const auto theme = color->Get(x::Color::theme)) return GetThemeColor(*theme, tint);
  if (const auto rgb = color->Get(x::Color::rgb)) {
    // Many programs write 0 for the opacity of colours that are meant to be seen.
    return Tint(*rgb >> 24 ? *rgb : kBlack | *rgb, tint);
  }
  if (color->Get(x::Color::auto_) == true) return Tint(kBlack, tint);
  if (const auto index = color->Get(x::Color::indexed)) return GetIndexed(*index);
  return std::nullopt;
}

}  // namespace qox::Sheets
