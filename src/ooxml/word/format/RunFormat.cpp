/*
 * Turns the optional properties of a run into a complete layout format. MakeFormat fills in a
 * default for what the run leaves out, and GetFlags and SetOutline then work from the size and
 * colours it has already set. MakeMarkerStyle builds the same full format but keeps little beyond
 * what the run states. The two ChooseSlot functions find a font slot, one for a whole run and one
 * for a single character, and RunStyles keeps one style for each distinct format.
 */
#include "ooxml/word/format/RunFormat.h"

#include <algorithm>

#include "io/schema/Schema.h"
#include "io/schema/office/Tokens.h"
#include "layout/values/Contrast.h"
#include "ooxml/values/Lengths.h"

namespace qox::OOXML {

namespace {

namespace tok = XML::tok;
using Layout::ResolvedFormat;
using Layout::Style;
using Layout::Underline;

constexpr TokenRow<Underline> kUnderlines[] = {
    {tok::single, Underline::plain},
    {tok::words, Underline::words},
    {tok::double_, Underline::two},
    {tok::thick, Underline::thick},
    {tok::dotted, Underline::dots},
    {tok::dottedHeavy, Underline::thick_dots},
    {tok::dash, Underline::dashes},
    {tok::dashedHeavy, Underline::thick_dashes},
    {tok::dashLong, Underline::long_dashes},
    {tok::dashLongHeavy, Underline::thick_long_dashes},
    {tok::dotDash, Underline::dash_dot},
    {tok::dashDotHeavy, Underline::thick_dash_dot},
    {tok::dotDotDash, Underline::dash_dot_dot},
    {tok::dashDotDotHeavy, Underline::thick_dash_dot_dot},
    {tok::wave, Underline::wave},
    {tok::wavyHeavy, Underline::thick_wave},
    {tok::wavyDouble, Underline::two_waves},
};

// "standardContextual" is both of these.
uint32_t GetLigatures(XML::Token token) {
  // The words lack their first letter because it is small at the start of a name and a capital
  // further on: "tandard" and "ontextual" both match "standardContextual".
  constexpr std::pair<StringRef, uint32_t> kWords[] = {{"tandard", Layout::e_standard_ligatures},
                                                       {"ontextual", Layout::e_contextual_ligatures},
                                                       {"istorical", Layout::e_historical_ligatures},
                                                       {"iscretional", Layout::e_discretionary_ligatures}};
  uint32_t flags = 0;
  const StringRef name = XML::Schema::Literal(token);
  // "all" contains none of the four words, so it is tested by itself. A name that matches nothing
  // leaves the flags at 0.
  for (const auto& [word, flag] : kWords)
    if (name == "all" || name.Find(word) != StringRef::kNotFound) flags |= flag;
  return flags;
}

// `size` is the resolved size, so MakeFormat has to set format.size before it calls this.
uint32_t GetFlags(const RunProperties& run, Layout::Unit size) {
  const bool complex = run.UsesComplexFormat();
  uint32_t flags = run.ligatures ? GetLigatures(*run.ligatures) : 0;
  const auto add = [&](bool is_set, uint32_t flag) { flags |= is_set ? flag : 0; };
  // A complex run looks only at its own pair of switches: if it states just `bold`, it gets no
  // bold flag.
  add((complex ? run.complex_bold : run.bold).value_or(false), Layout::e_bold);
  add((complex ? run.complex_italic : run.italic).value_or(false), Layout::e_italic);
  add(run.double_strike.value_or(false), Layout::e_double_strike);
  // Double strike wins over single, as capitals win over small capitals below, so at most one flag
  // of each pair is set.
  add(run.strike.value_or(false) && !run.double_strike.value_or(false), Layout::e_strike);
  add(run.capitals.value_or(false), Layout::e_all_capitals);
  add(run.small_capitals.value_or(false) && !run.capitals.value_or(false), Layout::e_small_capitals);
  add(run.place == VerticalPlace::superscript, Layout::e_superscript);
  add(run.place == VerticalPlace::subscript, Layout::e_subscript);
  // `kerning` is the smallest size that is kerned: with 14 points stated, text of 14 points gets
  // the flag and text of 12 does not. The first test also guards the dereference.
  add(run.kerning.value_or(0) > 0 && size >= ToUnits(*run.kerning), Layout::e_kerning);
  add(run.contextual_alternates.value_or(false), Layout::e_contextual_alternates);
  add(run.right_to_left.value_or(false), Layout::e_right_to_left);
  return flags;
}

struct Range {
  uint32_t first, last;
};
// Besides ASCII itself, these cover Hebrew and Arabic with their presentation forms, and
// zero-width and direction marks. Both ends of a range belong to it.
constexpr Range kAsciiRanges[] = {{0x00, 0x7F}, {0x590, 0x7BF}, {0x200B, 0x200F}, {0xFB1D, 0xFDFF}, {0xFE70, 0xFEFF}};
constexpr Range kEastAsianRanges[] = {{0x1100, 0x11FF}, {0x2F00, 0x2FDF},   {0x2FF0, 0x4DBF},  {0x4E00, 0x9FFF},
                                      {0xA000, 0xA4CF}, {0xAC00, 0xD7AF},   {0xF900, 0xFAFF},  {0xFE30, 0xFE6F},
                                      {0xFF00, 0xFFEF}, {0x1F200, 0x1F2FF}, {0x20000, 0x3FFFF}};
// With the hint of the run only
constexpr Range kHintedRanges[] = {
    {0xA1, 0xA1},   {0xA4, 0xA4},     {0xA7, 0xA8},     {0xAA, 0xAA},     {0xAD, 0xAD},    {0xAF, 0xAF},
    {0xB0, 0xB4},   {0xB6, 0xBA},     {0xBC, 0xBF},     {0xD7, 0xD7},     {0xF7, 0xF7},    {0x2B0, 0x3CF},
    {0x400, 0x4FF}, {0x2000, 0x27BF}, {0x2E80, 0x2EFF}, {0xE000, 0xF8FF}, {0xFB00, 0xFB1C}};

template <size_t N>
bool IsIn(const Range (&ranges)[N], uint32_t code_point) {
  return std::ranges::any_of(ranges, [=](Range r) { return code_point >= r.first && code_point <= r.last; });
}

// Needs the final size, text colour and underline colour in `format`. A stated line wins over
// hollow letters, which get a thin one of their own only if there is none.
void SetOutline(const RunProperties& run, ResolvedFormat& format) {
  constexpr Layout::Unit kThin = 50;  // in font sizes
  format.outline = ToUnits(run.outline.value_or(0));
  const bool is_hollow = run.hollow.value_or(false) && !format.outline;
  // The division drops the fraction, so sizes below 50 units would get no line without the lower
  // limit of 1. A size of 600 gives 12.
  if (is_hollow) format.outline = std::max(format.size / kThin, 1);
  if (!format.outline) return;
  // Has to come before the alpha of format.color is cleared, or a line in the colour of the text
  // would turn transparent, too.
  format.outline_color = is_hollow ? format.color : run.outline_color.value_or(format.color);
  if (!is_hollow && !run.has_no_fill.value_or(false)) return;
  // 0 stands for no stated colour. The underline takes that of the text here, while it is still
  // opaque, and so stays visible under empty letters.
  if (!format.underline_color) format.underline_color = format.color;
  // Only the alpha goes: 0xFF112233 becomes 0x00112233.
  format.color &= 0xFFFFFF;
}

}  // namespace

ResolvedFormat MakeFormat(const RunProperties& run, FontSlot slot, uint32_t paper) {
  ResolvedFormat format;
  const StringRef font = run.GetFont(slot);
  format.font = font.empty() ? "Times New Roman" : font.ToStdString();
  const auto& language = slot == FontSlot::complex      ? run.complex_language
                         : slot == FontSlot::east_asian ? run.east_asian_language
                                                        : run.language;
  format.language = language.value_or(StringRef()).ToStdString();
  // A complex run that states no size of its own falls back to the ordinary one.
  const bool has_complex_size = run.UsesComplexFormat() && run.complex_size;
  format.size = ToUnits((has_complex_size ? run.complex_size : run.size).value_or(0));
  // A highlight of 0 means none and lets the shading through; any other highlight hides it.
  format.background = run.highlight.value_or(0) ? *run.highlight : run.shading.value_or(0);
  const bool on_dark = Layout::IsDark(format.background ? format.background : paper);
  // Both a run without a colour and one whose TextColor is empty end up with the automatic white
  // or black.
  format.color = run.color.value_or(TextColor()).argb.value_or(on_dark ? 0xFFFFFFFF : 0xFF000000);
  format.flags = GetFlags(run, format.size);
  format.stretch = static_cast<uint32_t>(run.scale.value_or(100));
  // With 2 points of spacing at 200 percent, 1 point is stored and the layout makes 2 of it again.
  // The scale must not be 0 here; ReadOther accepts 1 to 600 only.
  format.spacing = ToUnits(run.spacing.value_or(0) * 100 / format.stretch);  // the layout stretches it, too
  format.border = run.border.value_or(Layout::Border());
  format.raise = ToUnits(run.position.value_or(0));
  format.underline = Map(kUnderlines, run.underline, Underline::none);
  format.underline_color = run.underline_color.value_or(0);
  format.emphasis = run.emphasis.value_or(Layout::Emphasis::none);
  SetOutline(run, format);
  return format;
}

std::shared_ptr<Style> RunStyles::Get(const ResolvedFormat& format) {
  // The reference points into the map, so a style made on the next line is stored at once. Callers
  // share it: a change to a returned style shows in every run of that format.
  std::shared_ptr<Style>& style = m_styles[format];
  if (!style) (style = std::make_shared<Style>())->SetFormat(format);
  return style;
}

std::shared_ptr<Style> MakeMarkerStyle(const RunProperties& run, bool is_numbered) {
  auto style = std::make_shared<Style>();
  const ResolvedFormat format = MakeFormat(run, FontSlot::ascii);
  if (!run.GetFont(FontSlot::ascii).empty()) style->Set<&ResolvedFormat::font>(format.font);
  if (run.size) style->Set<&ResolvedFormat::size>(format.size);
  if (run.color) style->Set<&ResolvedFormat::color>(format.color);
  if (run.spacing) style->Set<&ResolvedFormat::spacing>(format.spacing);
  if (run.position) style->Set<&ResolvedFormat::raise>(format.raise);
  if (run.scale) style->Set<&ResolvedFormat::stretch>(format.stretch);
  if (run.highlight || run.shading) style->Set<&ResolvedFormat::background>(format.background);
  // Set even when the run states no underline; it is `none` then, and the marker does not take on
  // that of its paragraph.
  style->Set<&ResolvedFormat::underline>(format.underline);
  // Collects the flags to be decided here; those left out stay open in the style. Pairs go in
  // together, so that stating superscript also turns subscript off.
  uint32_t stated = 0;
  for (const auto& [is_stated, flags] :
       {std::pair{run.bold || !is_numbered, uint32_t{Layout::e_bold}},
        {run.italic || !is_numbered, Layout::e_italic},
        {run.strike || run.double_strike, Layout::e_strike | Layout::e_double_strike},
        {run.capitals || run.small_capitals, Layout::e_all_capitals | Layout::e_small_capitals},
        {run.place.has_value(), Layout::e_superscript | Layout::e_subscript}})
    if (is_stated) stated |= flags;
  // For a run that states only `strike` as true, this turns double strike off and single strike
  // on.
  style->SetFlags(stated & ~format.flags, false).SetFlags(stated & format.flags, true);
  return style;
}

std::optional<FontSlot> ChooseSlot(const RunProperties& run) {
  if (run.UsesComplexFormat()) return FontSlot::complex;
  // Word takes this font for Western text only.
  const bool is_western = run.east_asian == StringRef("Times New Roman");
  // Both slots have to name the same font, as one slot must serve all characters of the run.
  // Otherwise the result is empty and leaves the choice to the single characters.
  if (is_western && run.GetFont(FontSlot::ascii) == run.GetFont(FontSlot::high_ansi)) return FontSlot::ascii;
  return {};
}

// The ascii ranges come first because a hinted one overlaps them: 0x200E lies in 0x2000 to 0x27BF
// but stays in the ascii slot. A degree sign, 0xB0, is east_asian with the hint and high_ansi
// without it.
FontSlot ChooseSlot(uint32_t code_point, const RunProperties& run) {
  if (IsIn(kAsciiRanges, code_point)) return FontSlot::ascii;
  if (IsIn(kEastAsianRanges, code_point)) return FontSlot::east_asian;
  if (run.prefers_east_asian.value_or(false) && IsIn(kHintedRanges, code_point)) return FontSlot::east_asian;
  return FontSlot::high_ansi;
}

}  // namespace qox::OOXML
