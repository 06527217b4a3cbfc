// Writes an enhanced metafile of Windows: records of a kind, a size and fields of 32 bits. Its space is that of a page
// in twentieths of a point, with y downwards.
//
//   header, white page, { pen or brush, path, what becomes of it } ..., end
#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

#include "base/values/Matrix2D.h"
#include "base/values/Point.h"
#include "base/values/Rect.h"
#include "graphics/vector/PathCodes.h"

namespace qox::PDF {

class EmfRecorder {
public:
  static constexpr double kUnit = 20;  // of a point

  EmfRecorder(double width, double height);  // in points

  void Save();
  void Restore();  // always after it

  // The matrices lead from the path to the file's space, and colours are 0xBBGGRR.
  void Clip(PathView path, const Matrix2D& matrix, bool is_winding);
  void Fill(PathView path, const Matrix2D& matrix, bool is_winding, uint32_t color);
  struct Pen {
    double width;
    uint32_t cap, join;  // as in PDF
    uint32_t color;
  };
  void Stroke(PathView path, const Matrix2D& matrix, const Pen& pen);
  void AddPicture(std::span<const uint8_t> rgba, uint32_t width, uint32_t height, const Rect& area);

  std::string Finish();

private:
  using Fields = std::vector<uint32_t>;
  void Add(uint32_t kind, const Fields& fields, const std::string& data = {});
  bool AddPath(PathView path, const Matrix2D& matrix);  // false when nothing is in it
  void AddPoints(uint32_t kind);                        // all that wait
  void SetWinding(bool is_winding);
  void Select(uint32_t kind, const Fields& tool, uint32_t& selected);

  double m_width, m_height;
  std::string m_records;
  uint32_t m_count = 0;
  std::map<Fields, uint32_t> m_tools;  // pens and brushes that were made, and their numbers
  uint32_t m_most_tools = 0;           // at once: readers make room for so many
  struct State {
    uint32_t pen = 0, brush = 0;
    bool is_winding = false;
  };
  std::vector<State> m_selected{1};
  std::vector<Point> m_points;
};

}  // namespace qox::PDF
