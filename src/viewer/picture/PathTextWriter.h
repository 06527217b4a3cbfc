// Writes drawings as text: the steps of SVG paths in 1/40 point, relative but for the first, and in braces what changes
// their look.
//
//   {h:0.025}{v:0.025}{f:ff0000ff}M40,80l400,0,0,400zm1000,0l40,0e
//
// A path that isn't closed ends with "e".
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>

namespace qox::View {

class PathTextWriter {
public:
  struct Place {
    int32_t x = 0, y = 0;
    friend bool operator==(const Place&, const Place&) = default;
  };
  struct Look {
    uint32_t fill = 0, stroke = 0;  // ARGB; nothing, while the alpha value is 0
    int32_t width = 0;
    char cap = 'b', join = 'm';  // butt, round, square; miter, round, bevel
    double miter_limit = 10;
    bool is_winding = false;  // else even-odd
    friend bool operator==(const Look&, const Look&) = default;
  };

  void SetLook(const Look& look) noexcept { m_next_look = look; }
  void MoveTo(Place place) noexcept { m_start = m_next = place; }
  void LineTo(Place end) { Add('l', {end}); }
  void ConicTo(Place control, Place end) { Add('q', {control, end}); }
  void CubicTo(Place first_control, Place second_control, Place end) { Add('c', {first_control, second_control, end}); }
  void Close();
  std::string Finish();  // empty when nothing was drawn

private:
  void Add(char command, std::initializer_list<Place> places);
  void AddPlace(Place place);  // seen from the pen
  void Begin();                // with what has changed since the last step
  void WriteLook();

  std::string m_text = "{h:0.025}{v:0.025}";
  Look m_look, m_next_look;
  Place m_pen, m_next, m_start;
  char m_last = 0;         // command
  bool m_is_open = false;  // a path, since the last "e" or "z"
  bool m_has_moved = false;
};

}  // namespace qox::View
