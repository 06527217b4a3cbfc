// Finds the shapes that pages consist of, and which of them may stand for others.
#pragma once

#include <memory>
#include <unordered_set>
#include <vector>

#include "io/images/jbig2enc/Bitmap.h"

struct JbClasser;
struct Pix;
struct Pixa;

namespace qox::Filters::JBIG2 {

struct Placement {
  uint32_t shape;
  int32_t x, y;  // of its upper left corner
};

class SymbolClassifier {
public:
  // Only shapes whose correlation reaches the threshold are compared.
  explicit SymbolClassifier(double threshold);
  SymbolClassifier(const SymbolClassifier&) = delete;

  // The connected shapes of a page, each drawn by one that looks alike; none when they are more than `max_shapes`. What
  // is too large to be shared is left in `page`.
  std::vector<Placement> TakeShapes(Bitmap& page, size_t max_shapes);

  size_t GetNumShapes() const { return m_shapes.size(); }
  const Bitmap& GetShape(uint32_t shape) const { return m_shapes[shape].bitmap; }

private:
  struct Point {
    double x, y;
  };
  struct Shape {
    Bitmap bitmap;
    Point center;
    Placement drawn_as;  // relative to this one
  };
  struct Hash {
    const std::vector<Shape>* shapes;
    size_t operator()(uint32_t shape) const;
  };
  struct IsSame {
    const std::vector<Shape>* shapes;
    bool operator()(uint32_t a, uint32_t b) const { return (*shapes)[a].bitmap == (*shapes)[b].bitmap; }
  };
  struct ClasserDeleter {
    void operator()(JbClasser* classer) const;
  };

  uint32_t FindShape(Pix& pix, Pixa& new_shapes);
  static Point FindCenter(const Bitmap& bitmap);
  void Classify(Pixa& new_shapes);
  void ChooseDrawing(uint32_t shape, std::vector<uint32_t>& drawn);

  std::unique_ptr<JbClasser, ClasserDeleter> m_classer;
  std::vector<Shape> m_shapes;                            // no two are the same
  std::unordered_set<uint32_t, Hash, IsSame> m_distinct;  // all of them
  std::vector<std::vector<uint32_t>> m_classes;           // the shapes of each class that are drawn
};

}  // namespace qox::Filters::JBIG2
