// Text of the writer. Runs wait until something else is written, and become one operator then:
//
//   (AV) Tj                       runs that follow each other
//   [(A)120(V)] TJ                runs that were moved
//   3 0 Td (A) Tj 7.5 1 Td ...    glyphs with places of their own, as shaped text has them
#include "pdf/content/ElementWriter.h"
#include "pdf/font/FontEmbedding.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

// A subset gets the glyphs of the codes that were written.
void NoteUsedCodes(const GState& state, StringRef text) {
  SDF::Obj* dictionary = state.GetFontObj();
  if (!dictionary || !Fnt::CollectsUsedCodes(*dictionary)) return;
  const Font& font = state.GetFont();
  // Without a font that can be asked, the text is read as codes of one byte.
  const bool is_simple = !font || font.IsSimple();
  for (uint32_t at = 0; at < text.size();) {
    uint32_t code, cid;
    // At least one byte is taken even if the mapping finds no code, otherwise the loop would not
    // move on.
    const int32_t size = is_simple ? 1 : std::max(font.MapToCID(text.SubView(static_cast<int32_t>(at)), code, cid), 1);
    // A last code that lacks some of its bytes is not noted: of three bytes in a font with codes
    // of two, the third is left out.
    if (text.size() - at < static_cast<uint32_t>(size)) return;
    Fnt::AddUsedCode(*dictionary, GetCharCode(text.Bytes() + at, size), static_cast<uint32_t>(size));
    at += static_cast<uint32_t>(size);
  }
}

}  // namespace

void ElementWriter::AddText(const Element& text, bool is_first_of_array) {
  const StringRef bytes = text.GetTextData();
  NoteUsedCodes(text.GetGState(), bytes);
  const double adjustment = text.GetPosAdjustment();
  const Point* offset = text.GetTextArrayOffset();
  if (!offset) {
    // Text joins the run before it when nothing moves it and that run has no place of its own, so
    // A and V become (AV) Tj.
    if (adjustment == 0 && !m_text.empty() && !m_text.back().place)
      m_text.back().text.append(bytes.View());
    else
      m_text.push_back({adjustment, bytes.ToStdString(), {}, {}});
    return;
  }
  // Places are kept relative to the pen at the start of the line. The first glyph of an array sets
  // the base, and the offsets of the later ones add up from there.
  if (is_first_of_array) {
    Point pen{};
    text.GetStartPoint(pen.x, pen.y);
    m_place = {pen.x - m_line_pen.x, pen.y - m_line_pen.y};
  }
  m_place = {m_place.x + offset->x, m_place.y + offset->y};
  const SDF::Obj* meaning = text.GetTextArrayString();
  m_text.push_back({0, bytes.ToStdString(), m_place, meaning ? SDF::BytesOf(*meaning).ToStdString() : std::string()});
}

void ElementWriter::Flush() {
  if (m_text.empty()) return;
  // Goes through the runs in order: placed ones one by one, neighbours without a place as one
  // group whose end WriteAdjustedRuns returns.
  for (size_t i = 0; i < m_text.size();) {
    if (m_text[i].place)
      WritePlacedRun(m_text[i++]);
    else
      i = WriteAdjustedRuns(i);
  }
  m_text.clear();
}

size_t ElementWriter::WriteAdjustedRuns(size_t first) {
  size_t end = first + 1;
  while (end < m_text.size() && !m_text[end].place) ++end;
  // TJ is needed once there is a second run or a movement, even one before a single run.
  if (end == first + 1 && m_text[first].adjustment == 0) {
    SDF::Str(StringRef(m_text[first].text)).Write(m_out);
    WriteOperator(" Tj");
    return end;
  }
  m_out.WriteUChar('[');
  for (size_t i = first; i < end; ++i) {
    if (m_text[i].adjustment != 0) WriteNumber(m_text[i].adjustment);
    SDF::Str(StringRef(m_text[i].text)).Write(m_out);
  }
  WriteOperator("] TJ");
  return end;
}

void ElementWriter::WritePlacedRun(const TextRun& run) {
  if (!run.meaning.empty()) {
    const bool has_text = run.meaning != "\xFE\xFF";  // else the glyph before it stands for all
    // ActualText starts with the byte order mark FEFF, so the meaning follows as UTF-16 bytes,
    // high byte first: 00 41 gives FEFF0041.
    m_out.WriteString("/Span<</ActualText<FEFF");
    if (has_text) m_out.WriteHex(reinterpret_cast<const unsigned char*>(run.meaning.data()), run.meaning.size());
    WriteOperator(">>> BDC");
  }
  // Td counts from the start of the line, which the last placed run has moved. For places 3 0 and
  // 10.5 1 this writes 3 0 Td and then 7.5 1 Td.
  MoveText(run.place->x - m_line_shift.x, run.place->y - m_line_shift.y);
  m_line_shift = *run.place;
  SDF::Str(StringRef(run.text)).Write(m_out);
  WriteOperator(" Tj");
  if (!run.meaning.empty()) WriteOperator("EMC");
}

void ElementWriter::MoveText(double dx, double dy) {
  // Keeps m_line equal to the line matrix that a reader of the content has after the Td.
  m_line *= Matrix2D(1, 0, 0, 1, dx, dy);
  Write({dx, dy}, " Td");
}

void ElementWriter::StartTextLine(double dx, double dy) {
  // Placed runs have moved the start of the line by Td, so their shift has to be taken off the way
  // to the next one.
  dx -= m_line_shift.x;
  dy -= m_line_shift.y;
  m_line_shift = {};
  // T* moves by 0 and minus the leading, so it fits a dy of -12 under a leading of 12; other moves
  // need a Td.
  if (dx != 0 || -dy != m_states.Top().GetLeading()) return MoveText(dx, dy);
  m_line *= Matrix2D(1, 0, 0, 1, dx, dy);
  WriteOperator("T*");
}

void ElementWriter::WriteTextMatrix(const Element& text) {
  // Waiting runs have places relative to the old line and must be written before the line changes.
  Flush();
  const Matrix2D& matrix = text.GetTextMatrix();
  text.GetStartPoint(m_line_pen.x, m_line_pen.y);
  // m_line already contains the moves of placed runs, so StartTextLine must not take them off
  // again.
  m_line_shift = {};
  const double determinant = m_line.m_a * m_line.m_d - m_line.m_b * m_line.m_c;
  if (moves_relatively && determinant != 0 && AlmostEqual(matrix.m_a, m_line.m_a) &&
      AlmostEqual(matrix.m_b, m_line.m_b) && AlmostEqual(matrix.m_c, m_line.m_c) &&
      AlmostEqual(matrix.m_d, m_line.m_d)) {
    const double dx = matrix.m_h - m_line.m_h, dy = matrix.m_v - m_line.m_v;
    // Td works in text units, so the distance goes through the inverse of the line matrix. Scaled
    // by 2, a move of 0 -24 has determinant 4 and gives dy = 2 * -24 / 4 = -12.
    return StartTextLine((m_line.m_d * dx - m_line.m_c * dy) / determinant,
                         (m_line.m_a * dy - m_line.m_b * dx) / determinant);
  }
  WriteMatrix(matrix, " Tm");
  m_line = matrix;
}

}  // namespace qox::PDF
