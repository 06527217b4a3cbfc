/*
 * Writes the fill and line of an old shape as DrawingML elements, from the numbered options stored
 * with the shape. WriteLook adds the outline and decides whether there is a fill; the other
 * functions write one part each, through a LookWriter made for that call. Inside it, fills and
 * lines share the code for patterns and colours, and WriteColour resolves references between
 * options before it asks the LookSource for the colour element. Elements are inserted in the order
 * the schema demands, so the calls can't be swapped freely.
 */
#include "legacy/drawing/DrawingLook.h"

#include <algorithm>
#include <cmath>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "legacy/shapes/ShapeTypes.h"

namespace qox::Legacy {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using XML::Node;
using XML::Token;

// The number 1 with 16 bits behind the point, as opacities are stored. It is also what a missing
// opacity counts as.
constexpr uint32_t kOpaque = 0x10000;
constexpr double kFixedPoint = 65536, kWhole = 100000;
constexpr uint32_t kWhite = 0xFFFFFF;

namespace option {
enum : uint16_t {
  letters = 192,
  picture = 260,
  fill_type = 384,
  fill_colour = 385,
  fill_opacity = 386,
  fill_back_colour = 387,
  fill_back_opacity = 388,
  fill_picture = 390,
  fill_angle = 395,
  fill_focus = 396,
  fill_stops = 407,
  fill_turns = 442,
  is_filled = 443,
  line_colour = 448,
  line_opacity = 449,
  line_back_colour = 450,
  line_type = 452,
  line_picture = 453,
  line_width = 459,
  line_dashes = 462,
  line_start_arrow = 464,
  line_end_arrow = 465,
  line_end_cap = 471,
  has_line = 508,
  shadow_colour = 513,
};
}  // namespace option

// Goes through a signed number, so that values below zero survive: 0x8000 gives 50000 and
// 0xFFFF8000 gives -50000.
int32_t ToThousandths(uint32_t fixed) {
  return static_cast<int32_t>(std::lround(static_cast<int32_t>(fixed) / kFixedPoint * kWhole));
}

// A colour that refers to another one of the shape: bits 0 to 7 which, 8 to 11 how it is changed, 16 to 23 how much of
// it stays
constexpr uint32_t kRefers = 0x10000000;
// The values are those of bits 8 to 11. Others that may be stored there match neither test in
// WriteColour and change nothing.
enum Change : uint8_t { none, darker, lighter };

// Returns nothing for numbers that aren't listed, which WriteColour then takes for colours of the
// system.
std::optional<uint16_t> FindReferredOption(uint32_t which) {
  constexpr std::pair<uint8_t, uint16_t> kOptions[] = {
      {0xF0, option::fill_colour},      {0xF1, option::line_colour},      {0xF2, option::line_colour},
      {0xF3, option::shadow_colour},    {0xF4, option::fill_back_colour}, {0xF5, option::fill_back_colour},
      {0xF6, option::line_back_colour}, {0xF7, option::fill_colour}};
  for (const auto& [code, id] : kOptions)
    if (code == which) return id;
  return {};
}

// The colours of a desktop of that time: 0 scroll bar, 1 desktop, 5 window ...
uint32_t GetSystemColour(uint32_t which) {
  // Red is in the lowest bits, as in stored colours: 0xC56A31 has red 0x31, green 0x6A and blue
  // 0xC5.
  constexpr uint32_t kColours[] = {0xF0F0F0, 0x000000, 0xF0F0F0, 0xC56A31, 0xFFFFFF, 0x000000, 0xD1B499,
                                   0xFFFFFF, 0xA0A0A0, 0x000000, 0x6D6D6D, 0xDBCDBF, 0x000000, 0xE1FFFF,
                                   0x000000, 0x000000, 0xC8C8C8, 0xFFFFFF, 0x646464, 0xE3E3E3, 0x696969,
                                   0xB4B4B4, 0xFCF7F4, 0x000000, 0xABABAB};
  return which < std::size(kColours) ? kColours[which] : 0;
}

// Keeps references to what it is given and no state of its own, so it must not outlive the call
// that makes it.
class LookWriter {
public:
  LookWriter(XML::Tree& tree, const ShapeOptions& options, const LookSource& source)
      : m_tree(tree), m_options(options), m_source(source) {}

  void WriteFill(const Node& parent) {
    // The order is that of the stored numbers, from 0 to 7. A shape without the option counts as
    // solid.
    enum Kind : uint8_t { solid, pattern, texture, picture, shade, from_centre, from_shape, scaled_shade };
    switch (m_options.Get(option::fill_type, solid)) {
      case solid:
        return WriteColour(m_tree.Insert(parent, a::el::solidFill), m_options.Get(option::fill_colour, kWhite),
                           GetOpacity());
      case pattern:
        return WritePattern(parent, {option::fill_picture, option::fill_colour, option::fill_back_colour}, GetOpacity(),
                            m_options.Get(option::fill_back_opacity, kOpaque));
      case texture:
        return WritePicture(parent, true);
      case picture:
        return WritePicture(parent, false);
      case shade:
      case scaled_shade:
        return WriteLinearGradient(parent);
      case from_centre:
      case from_shape:
        return WriteRadialGradient(parent);
      default:  // that of the slide behind it
        return;
    }
  }

  void WriteLine(const Node& line) {
    // Attributes are written just where their option exists, so a line that states nothing can
    // still inherit them.
    if (const auto width = m_options.Get(option::line_width))
      m_tree.Set(line, a::LineProperties::w, static_cast<int32_t>(*width));
    // Indexed by the stored number, as are the tables of dashes, patterns and arrows: reordering
    // one changes what files mean. Numbers beyond the end are left out.
    constexpr Token kCaps[] = {tok::rnd, tok::sq, tok::flat};
    if (const auto cap = m_options.Get(option::line_end_cap); cap && *cap < std::size(kCaps))
      m_tree.Set(line, a::LineProperties::cap, kCaps[*cap]);
    // The schema wants the paint first, then the dashes, then the start's arrow and the end's.
    WriteLinePaint(line);
    constexpr Token kDashes[] = {tok::solid, tok::sysDash, tok::sysDot,  tok::sysDashDot, tok::sysDashDotDot, tok::dot,
                                 tok::dash,  tok::lgDash,  tok::dashDot, tok::lgDashDot,  tok::lgDashDotDot};
    if (const auto dashes = m_options.Get(option::line_dashes); dashes && *dashes < std::size(kDashes))
      m_tree.Set(m_tree.Insert(line, a::el::prstDash), a::PresetLineDashProperties::val, kDashes[*dashes]);
    WriteArrow(line, a::el::headEnd, option::line_start_arrow);
    WriteArrow(line, a::el::tailEnd, option::line_end_arrow);
  }

private:
  // Lets WritePattern serve both fills and lines, which keep the same three values under different
  // numbers.
  struct PatternOptions {
    uint16_t picture, colour, back_colour;
  };
  struct Stop {
    uint32_t colour;
    int32_t position;
    // Marks a stop that has the back colour, so that radial gradients can give it the back
    // opacity.
    bool is_back = false;
  };

  // Old programs leave a fill upright when they turn its shape, unless this says otherwise.
  bool FillTurns() const { return m_options.GetFlag(option::fill_turns, false); }
  uint32_t GetOpacity() const { return m_options.Get(option::fill_opacity, kOpaque); }

  void WriteColour(const Node& parent, uint32_t colour, uint32_t opacity) {
    // Options may refer to each other in a circle, such as fill to line and back to fill, so the
    // number of steps is limited.
    constexpr int kMostReferences = 4;
    Change change = none;
    double rest = 1;
    for (int i = 0; i < kMostReferences && colour & kRefers; ++i) {
      const std::optional<uint16_t> id = FindReferredOption(colour & 0xFF);
      // The first change that is met holds for the whole chain. In 0x108001F0, F0 refers to the
      // fill's colour, 1 means darker, and 0x80 leaves 128/255 of it, about 0.5.
      if (change == none) change = static_cast<Change>(colour >> 8 & 0xF), rest = (colour >> 16 & 0xFF) / 255.0;
      const bool is_of_line = id == option::line_colour;
      // A missing option falls back to a number in the scheme, 1 for lines and 4 for the rest.
      // Colours of the system carry no reference, so they end the loop.
      colour = id ? m_options.Get(*id, e_colour_by_number | (is_of_line ? 1 : 4)) : GetSystemColour(colour & 0xFF);
    }
    // The flag may still be set if the limit ended the loop. Clearing it keeps the promise that
    // write_colour gets no references.
    const Node& node = m_source.write_colour(m_tree, parent, colour & ~kRefers);
    // New files count in light where old ones counted in values of pixels.
    constexpr double kGamma = 2.2;
    // Half of the pixel's value is far less than half of its light: a rest of 128/255 gives a
    // shade of about 22 percent, and the same rest in a tint about 78.
    if (change == darker)
      m_tree.Set(m_tree.Insert(node, a::el::shade), a::Percentage::val,
                 static_cast<int32_t>(std::lround(std::pow(rest, kGamma) * kWhole)));
    if (change == lighter)
      m_tree.Set(m_tree.Insert(node, a::el::tint), a::Percentage::val,
                 static_cast<int32_t>(std::lround((1 - std::pow(1 - rest, kGamma)) * kWhole)));
    if (opacity != kOpaque) m_tree.Set(m_tree.Insert(node, a::el::alpha), a::Percentage::val, ToThousandths(opacity));
  }

  void WritePattern(const Node& parent, PatternOptions ids, uint32_t opacity, uint32_t back_opacity) {
    const Node& fill = m_tree.Insert(parent, a::el::pattFill);
    constexpr Token kPatterns[] = {
        tok::pct5,       tok::pct50,   tok::ltDnDiag,   tok::ltVert,    tok::dashDnDiag, tok::zigZag,
        tok::divot,      tok::smGrid,  tok::pct10,      tok::pct60,     tok::ltUpDiag,   tok::ltHorz,
        tok::dashUpDiag, tok::wave,    tok::dotGrid,    tok::lgGrid,    tok::pct20,      tok::pct70,
        tok::dkDnDiag,   tok::narVert, tok::dashHorz,   tok::diagBrick, tok::dotDmnd,    tok::smCheck,
        tok::pct25,      tok::pct75,   tok::dkUpDiag,   tok::narHorz,   tok::dashVert,   tok::horzBrick,
        tok::shingle,    tok::lgCheck, tok::pct30,      tok::pct80,     tok::wdDnDiag,   tok::dkVert,
        tok::smConfetti, tok::weave,   tok::trellis,    tok::openDmnd,  tok::pct40,      tok::pct90,
        tok::wdUpDiag,   tok::dkHorz,  tok::lgConfetti, tok::plaid,     tok::sphere,     tok::solidDmnd};
    constexpr uint8_t kFirstMark = 196;
    const auto number = m_options.Get(ids.picture);
    // Marks below 196 wrap to huge numbers and so fail the same test as ones that are too high.
    // The 48 patterns have marks 196 to 243, and 255, the mark of no pattern, fails too. The
    // colours are written even without a pattern.
    const size_t pattern = number ? static_cast<size_t>(m_source.get_pattern(*number)) - kFirstMark : SIZE_MAX;
    if (pattern < std::size(kPatterns)) m_tree.Set(fill, a::PatternFillProperties::prst, kPatterns[pattern]);
    WriteColour(m_tree.Insert(fill, a::el::fgClr), m_options.Get(ids.colour, 0), opacity);
    WriteColour(m_tree.Insert(fill, a::el::bgClr), m_options.Get(ids.back_colour, kWhite), back_opacity);
  }

  void WritePicture(const Node& parent, bool is_tiled) {
    // A picture fill without a picture of its own uses the one the shape shows.
    const auto own = m_options.Get(option::fill_picture);
    const std::string id = m_source.link_picture(own ? *own : m_options.Get(option::picture, 0));
    // Asked before anything is inserted, so a picture that can't be linked leaves no empty fill
    // behind.
    if (id.empty()) return;
    const Node& fill = m_tree.Insert(parent, a::el::blipFill);
    m_tree.Set(fill, a::BlipFillProperties::rotWithShape, FillTurns());
    const Node& picture = m_tree.Insert(fill, a::el::blip);
    m_tree.Set(picture, a::Blip::r_embed, id);
    // A picture has no colour that could carry an alpha, so its opacity becomes an effect inside
    // the blip.
    if (GetOpacity() != kOpaque)
      m_tree.Set(m_tree.Insert(picture, a::el::alphaModFix), a::AlphaModulateFixedEffect::amt,
                 ToThousandths(GetOpacity()));
    if (is_tiled)
      m_tree.Set(m_tree.Insert(fill, a::el::tile), a::TileInfoProperties::algn, tok::tl);
    else
      m_tree.Insert(m_tree.Insert(fill, a::el::stretch), a::el::fillRect);
  }

  const Node& BeginGradient(const Node& parent) {
    const Node& fill = m_tree.Insert(parent, a::el::gradFill);
    m_tree.Set(fill, a::GradientFillProperties::rotWithShape, FillTurns());
    return fill;
  }

  void WriteStop(const Node& list, Stop stop, uint32_t opacity) {
    const Node& node = m_tree.Insert(list, a::el::gs);
    // Stored positions may lie outside of the gradient, while the new format allows just 0 to
    // 100000.
    m_tree.Set(node, a::GradientStop::pos, std::clamp(stop.position, 0, static_cast<int32_t>(kWhole)));
    WriteColour(node, stop.colour, opacity);
  }

  std::vector<Stop> ReadStops() const {
    const OptionArray stored(m_options.GetData(option::fill_stops));
    std::vector<Stop> stops;
    // Elements under 8 bytes can't hold both a colour and a position, so such an array counts as
    // having no stops.
    for (size_t i = 0; i < stored.count && stored.element_size >= 8; ++i) {
      const ByteFields stop(stored[i]);
      stops.push_back({stop.Get<uint32_t>(0), ToThousandths(stop.Get<uint32_t>(4))});
    }
    return stops;
  }

  // The focus tells where, in percent, the first colour stands between two others.
  std::vector<Stop> MakeStops() const {
    constexpr int32_t kEnd = 100000, kPercent = 1000;
    const uint32_t back = m_options.Get(option::fill_back_colour, kWhite);
    // Stops that are stored take precedence; the focus matters just for gradients of two colours.
    if (std::vector<Stop> stops = ReadStops(); !stops.empty()) {
      std::ranges::reverse(stops);
      if (m_options.Has(option::fill_back_colour)) stops.insert(stops.begin(), {back, kEnd});
      return stops;
    }
    const uint32_t front = m_options.Get(option::fill_colour, kWhite);
    // The option is unsigned but holds a signed number: 0xFFFFFFCE is -50.
    const int32_t focus = std::clamp(static_cast<int32_t>(m_options.Get(option::fill_focus, 0)), -100, 100);
    if (focus == 0) return {{back, 0, true}, {front, kEnd}};
    if (focus == 100) return {{front, 0}, {back, kEnd, true}};
    // A focus of 50 gives front at 0, back at 50000 and front at 100000. One of -50 gives back,
    // front at 50000, back.
    if (focus > 0) return {{front, 0}, {back, focus * kPercent, true}, {front, kEnd}};
    return {{back, 0, true}, {front, kEnd + focus * kPercent}, {back, kEnd, true}};
  }

  void WriteLinearGradient(const Node& parent) {
    constexpr double kDegree = 60000;
    const Node& fill = BeginGradient(parent);
    const Node& list = m_tree.Insert(fill, a::el::gsLst);
    for (const Stop& stop : MakeStops()) WriteStop(list, stop, GetOpacity());
    const double turned = static_cast<int32_t>(m_options.Get(option::fill_angle, 0)) / kFixedPoint;
    // Old angles are turned from the vertical and may be negative. A stored 0xFFD30000 is -45
    // degrees, which gives 135, written as 8100000. fmod keeps the sign, so 360 is added and the
    // rest taken again: 180 gives -90 and then 270.
    const double angle = std::fmod(std::fmod(90 - turned, 360) + 360, 360);
    m_tree.Set(m_tree.Insert(fill, a::el::lin), a::LinearShadeProperties::ang,
               static_cast<int32_t>(std::lround(angle * kDegree)));
  }

  void WriteRadialGradient(const Node& parent) {
    constexpr int32_t kHalf = 50000;
    const Node& fill = BeginGradient(parent);
    const Node& list = m_tree.Insert(fill, a::el::gsLst);
    const std::vector<Stop> stored = ReadStops();
    // Stored stops keep their order here, unlike in MakeStops. Either way the loop runs over a
    // temporary list that lives until it ends.
    for (const Stop& stop : stored.empty() ? MakeStops() : stored)  // from the centre
      WriteStop(list, stop, stop.is_back ? m_options.Get(option::fill_back_opacity, kOpaque) : GetOpacity());
    const Node& path = m_tree.Insert(fill, a::el::path);
    m_tree.Set(path, a::PathShadeProperties::path, tok::shape);
    const Node& centre = m_tree.Insert(path, a::el::fillToRect);
    // Insets of one half from all four sides shrink the inner rectangle to the centre point.
    for (const auto side : {a::RelativeRect::l, a::RelativeRect::t, a::RelativeRect::r, a::RelativeRect::b})
      m_tree.Set(centre, side, kHalf);
  }

  // Silence leaves it to the shape's placeholder.
  void WriteLinePaint(const Node& line) {
    const std::optional<bool> has_line = m_options.GetFlag(option::has_line);
    // True just for a stored "no": an empty optional isn't equal to false.
    if (has_line == false) {
      m_tree.Insert(line, a::el::noFill);
      return;
    }
    // Without the flag, a colour is enough to show that the shape has a line of its own.
    if (!has_line && !m_options.Has(option::line_colour)) return;
    const uint32_t opacity = m_options.Get(option::line_opacity, kOpaque);
    // Lines have a single opacity, so both colours of a pattern get it.
    if (m_options.Get(option::line_type, 0) == 1)
      WritePattern(line, {option::line_picture, option::line_colour, option::line_back_colour}, opacity, opacity);
    else
      WriteColour(m_tree.Insert(line, a::el::solidFill), m_options.Get(option::line_colour, 0), opacity);
  }

  void WriteArrow(const Node& line, XML::Name name, uint16_t id) {
    constexpr Token kArrows[] = {tok::none, tok::triangle, tok::stealth,  tok::diamond,
                                 tok::oval, tok::arrow,    tok::triangle, tok::triangle};
    const uint32_t arrow = m_options.Get(id, 0);
    // Type 0 and a missing option both write nothing. Types 6 and 7 have no counterpart and become
    // triangles.
    if (arrow == 0 || arrow >= std::size(kArrows)) return;
    m_tree.Set(m_tree.Insert(line, name), a::LineEndProperties::type, kArrows[arrow]);
  }

  XML::Tree& m_tree;
  const ShapeOptions& m_options;
  const LookSource& m_source;
};

}  // namespace

void WriteLook(XML::Tree& tree, const Node& properties, uint16_t shape_code, const ShapeOptions& options,
               const LookSource& source, bool has_usual_fill) {
  // Comes first because the schema wants the geometry before the fill and the fill before the
  // line.
  WriteOutline(tree, properties, shape_code, options);
  const ShapeType* type = FindShapeType(shape_code);
  // A shape of letters that has no text falls through and is treated like any other.
  if (type && type->IsWordArt() && options.Has(option::letters)) {
    tree.Insert(properties, a::el::noFill);
    tree.Insert(tree.Insert(properties, a::el::ln), a::el::noFill);
    return;
  }
  const std::optional<bool> is_filled = options.GetFlag(option::is_filled);
  // A stored "no" writes noFill, which overrides an inherited fill. In the next test is_filled can
  // only be true or absent; if it is absent, has_usual_fill and a colour are both needed, or else
  // nothing is written.
  if (is_filled == false)
    tree.Insert(properties, a::el::noFill);
  else if (is_filled || (has_usual_fill && options.Has(option::fill_colour)))
    WriteFill(tree, properties, options, source);
  WriteLine(tree, properties, options, source);
}

void WriteFill(XML::Tree& tree, const Node& properties, const ShapeOptions& options, const LookSource& source) {
  LookWriter(tree, options, source).WriteFill(properties);
}

void WriteLine(XML::Tree& tree, const Node& properties, const ShapeOptions& options, const LookSource& source) {
  // The a:ln is inserted even if no option concerns the line, and then stays empty.
  WriteLineInto(tree, tree.Insert(properties, a::el::ln), options, source);
}

void WriteLineInto(XML::Tree& tree, const Node& line, const ShapeOptions& options, const LookSource& source) {
  LookWriter(tree, options, source).WriteLine(line);
}

}  // namespace qox::Legacy
