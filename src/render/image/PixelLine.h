// A run of pixels of the page, in a row or a column, and where each of their centres lies in one direction of the
// picture. Slices share it out: all of them find the same borders.
#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>

namespace qox::PDF {

class PixelLine {
public:
  PixelLine(double step, double start, int64_t begin, int64_t end) noexcept
      : m_step(step), m_start(start), m_begin(begin), m_end(end) {}

  double At(int64_t pixel) const noexcept { return m_step * (static_cast<double>(pixel) + 0.5) + m_start; }

  // The pixels from `top` to before `bottom`: the first one, and the one behind the last.
  std::pair<int64_t, int64_t> Between(double top, double bottom) const noexcept {
    return std::minmax({Find(top), Find(bottom)});
  }

private:
  // The first pixel on the far side of the edge. It is nearly always where division says, but rounding decides.
  int64_t Find(double edge) const noexcept {
    const bool is_backwards = m_step < 0;
    const auto is_behind = [&](int64_t pixel) { return (At(pixel) < edge) == is_backwards; };
    int64_t low = m_begin, high = m_end;
    const double guess = (edge - m_start) / m_step;
    if (guess > static_cast<double>(low) + 2 && guess < static_cast<double>(high) - 2) {
      const auto near = static_cast<int64_t>(guess);
      if (!is_behind(near - 2)) low = near - 1;
      if (is_behind(near + 1)) high = near + 1;
    }
    while (low < high) {
      const int64_t middle = low + (high - low) / 2;
      if (is_behind(middle))
        high = middle;
      else
        low = middle + 1;
    }
    return low;
  }

  double m_step, m_start;
  int64_t m_begin, m_end;
};

}  // namespace qox::PDF
