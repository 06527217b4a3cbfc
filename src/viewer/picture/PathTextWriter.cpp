/*
 * Each drawing step goes through Add, which first lets Begin write what is pending: a changed
 * look, then a move. SetLook and MoveTo therefore leave no text until something is drawn with
 * them. m_pen is where a reader of the text stands, m_next where the next step starts.
 */
#include "viewer/picture/PathTextWriter.h"

#include <cstdio>

namespace qox::View {

void PathTextWriter::Add(char command, std::initializer_list<Place> places) {
  Begin();
  // A repeated command is only a comma: two lines give l400,0,0,400.
  m_text += m_last == command ? ',' : command;
  m_last = command;
  for (const Place& place : places) {
    if (&place != places.begin()) m_text += ',';
    AddPlace(place);
  }
  // All places of a step are relative to the pen before it, so the pen moves only now.
  m_pen = m_next = *(places.end() - 1);
  m_is_open = true;
}

void PathTextWriter::AddPlace(Place place) {
  m_text += std::to_string(int64_t{place.x} - m_pen.x) + ',' + std::to_string(int64_t{place.y} - m_pen.y);
}

void PathTextWriter::Close() {
  if (!m_is_open) return;
  m_text += m_last = 'z';
  m_is_open = false;
  // After M40,80l400,0,0,400z the pen is at 440,480, and a LineTo without MoveTo first writes
  // m-400,-400.
  m_next = m_start;  // readers leave the pen where it is
}

std::string PathTextWriter::Finish() {
  if (!m_has_moved) return {};
  if (m_is_open) m_text += 'e';
  return std::move(m_text);
}

void PathTextWriter::Begin() {
  const bool moves = m_next != m_pen || !m_has_moved;
  if (!moves && m_look == m_next_look) return;
  if (m_is_open) m_text += 'e';
  m_is_open = false;
  WriteLook();
  // Makes Add write its letter again after the braces, even when the same command goes on from the
  // same place.
  m_last = 'm';
  if (!moves) return;
  m_text += m_has_moved ? 'm' : 'M';
  AddPlace(m_next);
  m_pen = m_next;
  m_has_moved = true;
}

void PathTextWriter::WriteLook() {
  const auto write = [this](bool is_changed, const char* format, auto value) {
    char text[40];
    if (is_changed) m_text.append(text, static_cast<size_t>(std::snprintf(text, sizeof text, format, value)));
  };
  const Look &now = m_next_look, &before = m_look;
  write(now.cap != before.cap, "{ec:%c}", now.cap);
  write(now.join != before.join, "{j:%c}", now.join);
  write(now.miter_limit != before.miter_limit, "{ml:%g}", now.miter_limit);
  write(now.is_winding != before.is_winding, "{wr:%s}", now.is_winding ? "nz" : "eo");
  write(now.fill != before.fill, "{f:%x}", now.fill);
  write(now.stroke != before.stroke, "{s:%x}", now.stroke);
  write(now.width != before.width, "{w:%d}", now.width);
  m_look = now;
}

}  // namespace qox::View
