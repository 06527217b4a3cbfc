/*
 * Draws the icons of conditional formats as filled shapes around the point (0, 0). DrawIcon looks
 * up the set in a table, limits the index to its last icon and hands both to a fresh IconPainter.
 * The painter chooses by the kind of the set and collects shapes in the order in which they are to
 * lie over each other. Most outlines are path texts, which are brought to a common size before
 * they are turned or moved; discs, boxes and bars are built directly. Here y grows downwards.
 */
#include "ooxml/sheet/rules/RuleIcons.h"

#include <cmath>
#include <numbers>

#include "io/schema/office/Tokens.h"
#include "layout/drawing/PathText.h"

namespace qox::Sheets {

namespace {

namespace tok = XML::tok;
using Layout::Shape;
using Layout::Unit;
using Layout::Vec;

// Alpha is in the top byte and full, so each shape covers what lies under it.
constexpr uint32_t kRed = 0xFFD65532, kYellow = 0xFFEAC282, kGreen = 0xFF68A490, kBlue = 0xFF4D82B8;
constexpr uint32_t kDarkRed = 0xFF9F3818, kDarkYellow = 0xFFB99648, kDarkGreen = 0xFF528F78;
constexpr uint32_t kDarkGray = 0xFF505050, kGray = 0xFF808080, kLightGray = 0xFFB1B1B1;
constexpr uint32_t kBlack = 0xFF000000, kWhite = 0xFFFFFFFF;

// Outlines of any size
constexpr StringRef kArrow =
    "M110,277l0,-124 -55,54 -55,55 1,-61c2,-59 2,-60 77,-130l76,-71 76,71c75,70 76,71 77,130l1,61 -55,-55 -55,-54"
    " 0,124 0,123 -44,0 -44,0z";
constexpr StringRef kFlag =
    "M0,200c0,-124 5,-200 14,-200 9,0 15,76 15,200 0,124 -6,200 -15,200 -9,0 -14,-76 -14,-200zM43,114l0,-113"
    " 113,53c63,29 114,56 114,60 0,4 -51,31 -114,60l-113,53z";
constexpr StringRef kDiamond =
    "M91,288l-91,-94 100,-97 100,-97 100,97 100,97 -91,94c-51,52 -99,94 -109,94 -10,0 -58,-42"
    " -109,-94zM295,274l77,-81 -86,-82 -86,-82 -86,82 -86,82 77,81c43,44 85,80 95,80 10,0 52,-36 95,-80z";
constexpr StringRef kWarning =
    "M7,342c-7,-12 179,-342 193,-342 14,0 200,330 193,342 -4,6 -86,11 -193,11 -107,0 -189,-5 -193,-11z";
constexpr StringRef kStar =
    "M65,383c0,-5 10,-38 22,-73 12,-34 22,-67 22,-72 0,-5 -25,-25 -54,-45 -30,-19 -55,-39 -55,-43 0,-4 33,-9"
    " 73,-11l73,-3 20,-68c11,-37 24,-68 29,-68 6,0 19,31 30,68l21,68 73,3c40,2 73,7 73,11 0,4 -22,22 -49,39 -27,17"
    " -52,35 -55,41 -4,6 4,42 17,81 13,40 21,74 18,78 -4,3 -34,-17 -67,-45l-60,-52 -58,50c-59,50 -73,58 -73,41z";
// The left part of the star, to be laid in another color over a whole one
constexpr StringRef kHalfStar =
    "M65,383c0,-5 10,-38 22,-73 12,-34 22,-67 22,-72 0,-5 -25,-25 -54,-45 -30,-19 -55,-39 -55,-43 0,-4 33,-9"
    " 73,-11l73,-3 20,-68c11,-37 24,-68 29,-68 6,0 4,290 1,292l-58,50c-59,50 -73,58 -73,41z";
constexpr StringRef kCross =
    "M28,366l-27,-29 67,-68 68,-69 -68,-69 -68,-69 31,-31 31,-31 69,68 69,68 69,-68 69,-68 31,31 31,31 -68,69"
    " -68,69 68,69 68,69 -31,31 -31,31 -69,-68 -69,-68 -66,65c-37,36 -69,66 -73,66 -3,0 -18,-13 -33,-29z";
constexpr StringRef kExclamation =
    "M29,380c-29,-36 14,-90 52,-66 24,16 30,45 13,66 -17,20 -48,20 -65,0zM24,200c-4,-52 -10,-119 -13,-148l-6,-52"
    " 57,0 57,0 -6,52c-4,29 -10,96 -13,148l-7,97 -31,0 -31,0z";
constexpr StringRef kCheck =
    "M76,270c-42,-46 -76,-89 -76,-97 0,-19 34,-48 57,-48 10,0 36,19 57,43l38,43 83,-105c46,-58 91,-105 100,-106"
    " 10,0 28,9 42,20 22,18 23,23 11,43 -18,29 -222,286 -230,289 -4,1 -41,-35 -82,-82z";
constexpr StringRef kQuarter =
    "M3,394c0,-2 -1,-92 -2,-199l-1,-195 20,0c26,0 70,8 102,18 148,49 255,178 273,328 3,21 5,41 5,45l0,7 -198,0"
    "c-155,0 -198,-1 -199,-4z";
constexpr StringRef kHalf = "M0,200l0,-200 25,3c67,7 131,55 158,118 41,95 -2,212 -94,257 -25,13 -59,22 -79,22l-10,0z";
constexpr StringRef kThreeQuarters =
    "M149,378c-72,-14 -136,-84 -146,-159l-3,-20 96,0 96,0 0,-99 0,-100 24,3c103,11 179,110 164,214 -16,111"
    " -119,183 -231,161z";
constexpr StringRef kTriangle =
    "M0,225c0,-8 45,-61 100,-119l100,-106 100,106c55,58 100,111 100,119 0,11 -47,14 -200,14 -153,0 -200,-3"
    " -200,-14z";

// Sets that differ just in their number of icons share a kind.
enum class Kind : uint8_t {
  arrows,
  gray_arrows,
  discs,
  rimmed_discs,
  framed_discs,
  flags,
  signs,
  symbols,
  bare_symbols,
  stars,
  quarters,
  triangles,
  boxes,
  bars,
};
struct IconSetKind {
  XML::Token name;
  uint32_t count;
  Kind kind;
};
// The count limits the index in DrawIcon and chooses the angles in GetTurn. Kinds that read kRims
// or the symbols by index must have three icons, as those tables end there.
constexpr IconSetKind kSets[] = {{tok::_3Arrows, 3, Kind::arrows},
                                 {tok::_4Arrows, 4, Kind::arrows},
                                 {tok::_5Arrows, 5, Kind::arrows},
                                 {tok::_3ArrowsGray, 3, Kind::gray_arrows},
                                 {tok::_4ArrowsGray, 4, Kind::gray_arrows},
                                 {tok::_5ArrowsGray, 5, Kind::gray_arrows},
                                 {tok::_3TrafficLights1, 3, Kind::rimmed_discs},
                                 {tok::_3TrafficLights2, 3, Kind::framed_discs},
                                 {tok::_4TrafficLights, 4, Kind::discs},
                                 {tok::_4RedToBlack, 4, Kind::discs},
                                 {tok::_3Flags, 3, Kind::flags},
                                 {tok::_3Signs, 3, Kind::signs},
                                 {tok::_3Symbols, 3, Kind::symbols},
                                 {tok::_3Symbols2, 3, Kind::bare_symbols},
                                 {tok::_3Stars, 3, Kind::stars},
                                 {tok::_5Quarters, 5, Kind::quarters},
                                 {tok::_3Triangles, 3, Kind::triangles},
                                 {tok::_5Boxes, 5, Kind::boxes},
                                 {tok::_4Rating, 4, Kind::bars},
                                 {tok::_5Rating, 5, Kind::bars}};

// By the index of the icon, from the lowest values to the highest
constexpr uint32_t kLights[] = {kRed, kYellow, kGreen}, kRims[] = {kDarkRed, kDarkYellow, kDarkGreen};

// Good for one icon, as Draw gives its shapes away at the end.
class IconPainter {
public:
  std::vector<Shape> Draw(const IconSetKind& set, uint32_t index) {
    // Sets of four or five icons come through here too, though they don't use this color, so the
    // index is held inside the table.
    const uint32_t light = kLights[std::min(index, 2u)];
    const StringRef symbols[] = {kCross, kExclamation, kCheck};
    switch (set.kind) {
      case Kind::arrows:
        // The first is red and the last green, whatever the count; with five arrows, 1 to 3 are
        // yellow.
        Turn(Add(kArrow, index == 0 ? kRed : index + 1 == set.count ? kGreen : kYellow), GetTurn(set.count, index));
        break;
      case Kind::gray_arrows:
        Turn(Add(kArrow, kGray), GetTurn(set.count, index));
        break;
      case Kind::discs:
        AddDisc(kIconSize, GetDiscColor(set.name, index));
        break;
      case Kind::rimmed_discs:
        SetLine(AddDisc(kIconSize, light), kRims[index], 20);
        break;
      case Kind::framed_discs:
        // The square must come first, or it would cover the disc.
        AddSquare(kIconSize, kBlack);
        AddDisc(0.8 * kIconSize, light);
        break;
      case Kind::flags:
        Add(kFlag, light);
        break;
      case Kind::signs:
        index == 0 ? Add(kDiamond, light) : index == 1 ? Add(kWarning, light) : AddDisc(kIconSize, light);
        break;
      case Kind::symbols:
        AddDisc(kIconSize, light);
        // Smaller than the disc and added after it, so that a colored rim stays around the white
        // sign
        Add(symbols[index], kWhite, 5.76);
        break;
      case Kind::bare_symbols:
        Add(symbols[index], light);
        break;
      case Kind::stars:
        SetLine(Add(kStar, index == 2 ? kYellow : kWhite), kBlack, 0);
        // The half is centered by itself when it is fitted, so it has to go left to meet the
        // outline of the white star below.
        if (index == 1) Move(Add(kHalfStar, kYellow), {-110, 5});
        break;
      case Kind::quarters:
        DrawQuarters(index);
        break;
      case Kind::triangles:
        // The middle icon is a flat bar. The triangle points up as it is, and half a turn makes it
        // point down for index 0.
        if (index == 1)
          AddRect({-216, -36, 432, 72}, kYellow);
        else
          Turn(Add(kTriangle, light), index == 0 ? std::numbers::pi : 0);
        break;
      case Kind::boxes:
        // Boxes 0 and 1 are the lower row and odd ones are on the right, so they fill from the
        // bottom left to the top right. Index 0 leaves all gray, and 4 makes all blue.
        for (const uint32_t box : {0u, 1u, 2u, 3u})
          AddRect({box % 2 ? 4 : -176, box < 2 ? 6 : -179, 173, 173}, box < index ? kBlue : kLightGray);
        break;
      case Kind::bars:
        // A set of four starts with one bar lit, while a set of five starts with none; both end
        // with four.
        DrawBars(index + (set.count == 4 ? 1 : 0));
        break;
    }
    return std::move(m_shapes);
  }

private:
  // The tables count steps of 45 degrees, clockwise from an arrow that points up: 4 is down, 2 is
  // right. With five arrows, index 1 turns by 3 * 45 = 135 degrees.
  static double GetTurn(uint32_t count, uint32_t index) {
    constexpr double kQuarter = std::numbers::pi / 4;
    constexpr double kThree[] = {4, 2, 0}, kFour[] = {4, 1, 3, 0}, kFive[] = {4, 3, 2, 1, 0};
    return kQuarter * (count == 3 ? kThree[index] : count == 4 ? kFour[index] : kFive[index]);
  }
  // One set has its own row of colors. The other puts dark gray before the three lights, so its
  // index 1 is kLights[0], red.
  static uint32_t GetDiscColor(XML::Token set, uint32_t index) {
    constexpr uint32_t kFromBlack[] = {kDarkGray, kLightGray, kYellow, kRed};
    return set == tok::_4RedToBlack ? kFromBlack[index] : index == 0 ? kDarkGray : kLights[index - 1];
  }

  // The outlines have coordinates of their own, so fitting makes them comparable. Just the first
  // shape of the path is used. The reference holds until the next shape is added, as the vector
  // may then move; the same goes for AddDisc.
  Shape& Add(StringRef outline, uint32_t color, double size = kIconSize) {
    Shape shape = Layout::ReadPathText(outline).front();
    Layout::FitAroundPen(shape, {size});
    shape.fill = color;
    shape.stroke = 0;
    return m_shapes.emplace_back(std::move(shape));
  }
  Shape& AddDisc(double size, uint32_t color) {
    Shape& shape = m_shapes.emplace_back();
    shape.AddCircle({0, 0}, Layout::ToUnits({size / 2}));
    shape.fill = color;
    return shape;
  }
  void AddRect(Layout::Area area, uint32_t color) {
    Shape& shape = m_shapes.emplace_back();
    shape.AddRect(area);
    shape.fill = color;
  }
  void AddSquare(double size, uint32_t color) {
    const Unit side = Layout::ToUnits({size});
    AddRect({-side / 2, -side / 2, side, side}, color);
  }
  static void SetLine(Shape& shape, uint32_t color, Unit width) {
    shape.stroke = color;
    shape.width = width;
  }
  static void Move(Shape& shape, Vec distance) {
    for (Vec& point : shape.points) point = {point.x + distance.x, point.y + distance.y};
  }
  // Turns about (0, 0), so the shape must be centered there before. Rounding keeps the points on
  // whole units, although the sine of half a turn is not exactly 0.
  static void Turn(Shape& shape, double angle) {  // clockwise
    const double sine = std::sin(angle), cosine = std::cos(angle);
    for (Vec& point : shape.points)
      point = {static_cast<Unit>(std::lround(point.x * cosine - point.y * sine)),
               static_cast<Unit>(std::lround(point.x * sine + point.y * cosine))};
  }

  // Index 0 is an empty disc and 4 a full one. The pieces between are centered by themselves, so
  // the quarter goes right and up and the half goes right, while three quarters span the whole
  // disc and stay.
  void DrawQuarters(uint32_t index) {
    constexpr Unit kRim = 5;
    SetLine(AddDisc(kIconSize, index == 4 ? kDarkGray : kWhite), kDarkGray, kRim);
    if (index == 1) Move(Add(kQuarter, kDarkGray, 4.68), {90, -90});
    if (index == 2) Move(Add(kHalf, kDarkGray, 9.36), {90, 0});
    if (index == 3) Add(kThreeQuarters, kDarkGray, 9.36);
  }

  // Four, each higher than the one before
  void DrawBars(uint32_t lit) {
    // The top is 150 less the height, so all bars stand on y = 150. They begin at x = -128, -63, 2
    // and 67, with gaps of 5, and the last ends at 127.
    constexpr Unit kHeights[] = {150, 200, 250, 300}, kStep = 65, kWidth = 60;
    for (uint32_t i = 0; i < 4; ++i)
      AddRect({static_cast<Unit>(i) * kStep - 128, 150 - kHeights[i], kWidth, kHeights[i]},
              i < lit ? kBlue : kLightGray);
  }

  std::vector<Shape> m_shapes;
};

}  // namespace

// An unknown set gives no shapes. An index beyond the set gives its last icon, such as 2 for 7 in
// a set of three, which keeps the painter inside its tables.
std::vector<Shape> DrawIcon(const IconName& icon) {
  const auto* set = std::ranges::find(kSets, icon.set, &IconSetKind::name);
  if (set == std::end(kSets)) return {};
  return IconPainter().Draw(*set, std::min(icon.index, set->count - 1));
}

}  // namespace qox::Sheets
