// Lines under text, and through it. Content has them as paths of their own, which only lie there; once text is edited,
// they belong to its letters.
//
//   DecorationFinder finder(page);
//   for (const DecorationFinder::Found& found : finder.Find(letters)) ...  // and remove found.path from the page
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "editor/page/PageItems.h"

namespace qox::PDF::Editor {

enum class DecorationKind : uint8_t { underline, strike_through };

struct Decoration {
  // Of its middle from the baseline. None: as usual for the size of the letters, which goes for the next one, too
  std::optional<double> offset;
  std::optional<double> thickness;
  double before = 0, behind = 0;      // how far it goes beyond its letters
  const PageItem* colored = nullptr;  // that has its colour; null: that of the letters
};

double GetUsualOffset(DecorationKind kind, double size);
double GetUsualThickness(double size);

struct LetterPlace {
  Point begin, end;  // on the baseline, on the page
  double size;
  const GState* state;  // with the fill colour
};

// From where to where, and how thick, it has to be drawn for letters that stand on one line.
struct DecorationLine {
  Point begin, end;
  double thickness;
};
DecorationLine GetDecorationLine(const Decoration& decoration, DecorationKind kind,
                                 std::span<const LetterPlace> letters);

class DecorationFinder {
public:
  explicit DecorationFinder(const PageItems& page);

  struct Found {
    const PageItem* path;
    DecorationKind kind;
    size_t begin, end;  // of the letters
    Decoration decoration;
  };
  // The letters stand on one line, in the order in which they are read.
  std::vector<Found> Find(std::span<const LetterPlace> letters) const;

private:
  struct Rule {  // a straight line or a bar
    const PageItem* path;
    std::vector<Point> points;
    Rect box;
    double thickness;
    uint32_t whole;  // the first rule of those that touch each other, such as the lines of a table
  };
  class Joiner;
  class Adopter;

  std::vector<Rule> m_rules;                    // by their lower edges
  std::vector<std::vector<uint32_t>> m_wholes;  // all rules of a whole, by the first one
};

}  // namespace qox::PDF::Editor
