/*
 * Writes quads as one list of letters and numbers with commas between them. EncodeQuads takes
 * quads from the front: an upright letter goes out together with the neighbours that share its
 * row, as R when it is alone and as S otherwise, and turned letters follow a Q with all their
 * corners.
 */
#include "convert/wvp/data/QuadCode.h"

#include <initializer_list>

#include "convert/paint/PathMarkup.h"

namespace qox::WVP {
namespace {

// Half a degree off counts as upright.
bool IsUprightLetter(const Quad& q) {
  constexpr double kSlant = 0.00872664625;  // half a degree
  const Point along = q[1] - q[0], back = q[3] - q[2], up = q[2] - q[1];
  const double length = Length(along), other = Length(back), height = Length(up);
  if (length == 0 || other == 0) return false;
  // Both long sides must be nearly level. The absolute values let them run either way.
  if (std::abs(along.x) < std::cos(kSlant) * length || std::abs(back.x) < std::cos(kSlant) * other) return false;
  return height == 0 || std::abs(Dot(along, up)) <= std::sin(kSlant) * length * height;
}

class Code {
public:
  void Mark(char letter) { Begin() += letter; }
  void Add(std::initializer_list<double> values) {
    for (const double value : values) PDF::AppendNumber(Begin(), value, 2);
  }
  std::string Take() { return std::move(m_text); }

private:
  // Puts a comma before whatever comes next, except at the very start.
  std::string& Begin() { return m_text.empty() ? m_text : m_text += ','; }
  std::string m_text;
};

void AddRow(std::span<const Quad> row, Code& code) {
  const Quad& first = row[0];
  if (row.size() == 1) {
    code.Mark('R');
    return code.Add({first[0].x, first[0].y, first[2].x, first[2].y});
  }
  // The row shares the two heights of its first letter, so ten letters take 22 numbers instead of
  // 40.
  code.Mark('S');
  code.Add({first[0].y, first[3].y});
  for (const Quad& q : row) code.Add({q[0].x, q[1].x});
}

// How many letters stand beside the first one
size_t CountRow(std::span<const Quad> quads) {
  const Quad& first = quads[0];
  // A tenth of the mean height: sides of 10 and 10 allow 1. Comparing with the first letter keeps
  // small steps from adding up along the row.
  const double tolerance = std::abs(first[3].y - first[0].y + first[2].y - first[1].y) * 0.05;
  size_t count = 1;
  while (count < quads.size() && IsUprightLetter(quads[count]) &&
         std::abs(quads[count][0].y - first[0].y) < tolerance && std::abs(quads[count][3].y - first[3].y) < tolerance)
    ++count;
  return count;
}

}  // namespace

std::string EncodeQuads(std::span<const Quad> quads) {
  Code code;
  bool is_open = false;  // a run of turned letters
  while (!quads.empty()) {
    size_t count = 1;
    if (IsUprightLetter(quads[0])) {
      count = CountRow(quads);
      AddRow(quads.first(count), code);
      is_open = false;
    } else {
      // One Q serves a whole run of turned letters, eight numbers for each; an R or S in between
      // ends the run.
      if (!is_open) code.Mark('Q');
      for (const Point& p : quads[0]) code.Add({p.x, p.y});
      is_open = true;
    }
    quads = quads.subspan(count);
  }
  return code.Take();
}

}  // namespace qox::WVP
