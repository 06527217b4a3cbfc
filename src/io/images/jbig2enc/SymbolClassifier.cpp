// Leptonica finds the connected shapes and sorts them into classes by their correlation. In small type that alone would
// take a 6 for an 8: within a class, a shape is drawn by another one only when they look alike.
#include "io/images/jbig2enc/SymbolClassifier.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <string_view>

#include "base/core/Exception.h"
#include "io/images/Leptonica.h"
#include "io/images/jbig2enc/LookAlike.h"

namespace qox::Filters::JBIG2 {
namespace {

// Frames and pictures are not worth the memory that they would take in every page that shares shapes with theirs.
constexpr l_int32 kMaxSize = 256;

struct PixaDeleter {
  // Leptonica's destroy functions take the address of a pointer and set it to null; here that is
  // the local copy.
  void operator()(PIXA* pixa) const { pixaDestroy(&pixa); }
};
using PixaPtr = std::unique_ptr<PIXA, PixaDeleter>;

// Whole words can be copied because both sides keep 32 pixels in a word, the leftmost in the
// highest bit. Each row starts where the pix's own words per line put it.
PixPtr ToPix(const Bitmap& bitmap) {
  PixPtr pix(pixCreate(bitmap.GetWidth(), bitmap.GetHeight(), 1));
  QOX_REQUIRE(pix, "There is no memory for the shapes of an image");
  for (uint32_t y = 0; y < bitmap.GetHeight(); ++y) {
    std::memcpy(pixGetData(pix.get()) + size_t{y} * pixGetWpl(pix.get()), bitmap.GetRow(y),
                bitmap.GetRowWords() * sizeof(uint32_t));
  }
  return pix;
}

Bitmap ToBitmap(PIX& pix) {
  Bitmap bitmap(pixGetWidth(&pix), pixGetHeight(&pix));
  // Bits beyond the width must be 0: Hash reads whole words and FindCenter counts each set bit, so
  // stray ones would tell equal shapes apart.
  pixSetPadBits(&pix, 0);
  for (uint32_t y = 0; y < bitmap.GetHeight(); ++y) {
    std::memcpy(bitmap.GetRow(y), pixGetData(&pix) + size_t{y} * pixGetWpl(&pix),
                bitmap.GetRowWords() * sizeof(uint32_t));
  }
  return bitmap;
}

PixaPtr FindConnected(PIX& page) {
  constexpr l_int32 kAlsoDiagonally = 8;
  PIXA* found = nullptr;
  // The boxes come back twice, on their own and inside the pixa. Only the latter are read later,
  // so the former are freed at once. A white page gives an empty pixa, not null.
  BOXA* boxes = pixConnComp(&page, &found, kAlsoDiagonally);
  boxaDestroy(&boxes);
  QOX_REQUIRE(found, "There is no memory for the shapes of an image");
  return PixaPtr(found);
}

}  // namespace

// The set holds indices, so a shape has to be in m_shapes before its index can be looked up.
size_t SymbolClassifier::Hash::operator()(uint32_t shape) const {
  const std::vector<uint32_t>& words = (*shapes)[shape].bitmap.GetWords();
  return std::hash<std::string_view>()({reinterpret_cast<const char*>(words.data()), words.size() * sizeof(uint32_t)});
}

void SymbolClassifier::ClasserDeleter::operator()(JbClasser* classer) const { jbClasserDestroy(&classer); }

// The set points to the vector m_shapes, not to its elements: this outlasts the vector's growth,
// but not a copy of the classifier, so copying must stay deleted.
SymbolClassifier::SymbolClassifier(double threshold) : m_distinct(0, Hash{&m_shapes}, IsSame{&m_shapes}) {
  constexpr l_int32 kAnySize = 99999;
  constexpr l_float32 kWeight = 0.5;  // how much the threshold rises with the blackness of a shape
  SilenceLeptonica();
  m_classer.reset(jbCorrelationInitWithoutComponents(JB_CONN_COMPS, kAnySize, kAnySize, threshold, kWeight));
  QOX_REQUIRE(m_classer, "Shapes can't be compared with the threshold %g", threshold);
}

std::vector<Placement> SymbolClassifier::TakeShapes(Bitmap& page, size_t max_shapes) {
  const PixPtr rest = ToPix(page);
  const PixaPtr found = FindConnected(*rest);
  const PixaPtr new_shapes(pixaCreate(0));
  const l_int32 count = pixaGetCount(found.get());
  std::vector<Placement> places;
  // Nothing has changed yet at this point: `page` still holds all its pixels and m_shapes has not
  // grown.
  if (static_cast<size_t>(count) > max_shapes) return places;

  for (l_int32 i = 0; i < count; ++i) {
    l_int32 x, y, width, height;
    pixaGetBoxGeometry(found.get(), i, &x, &y, &width, &height);
    // A side of 256 still passes, 257 does not. What is skipped is never erased from `rest` and so
    // returns to the caller in `page`.
    if (std::max(width, height) > kMaxSize) continue;
    const PixPtr pix(pixaGetPix(found.get(), i, L_CLONE));
    places.push_back({FindShape(*pix, *new_shapes), x, y});
    // XOR erases just the pixels of this shape, which are all black in `rest`. Clearing the whole
    // box would also take those of neighbours that reach into it.
    pixRasterop(rest.get(), x, y, width, height, PIX_SRC ^ PIX_DST, pix.get(), 0, 0);
  }
  // Classify sets drawn_as for the new shapes, so it must run before the places are rewritten. A
  // shape at (100, 50) with drawn_as {3, 1, 0} becomes shape 3 at (101, 50).
  Classify(*new_shapes);
  for (Placement& place : places) {
    const Placement& drawn_as = m_shapes[place.shape].drawn_as;
    place = {drawn_as.shape, place.x + drawn_as.x, place.y + drawn_as.y};
  }
  page = ToBitmap(*rest);
  return places;
}

// The shape is appended first, since the set compares through m_shapes, and removed again when an
// equal one is known. New shapes thus end up last in m_shapes, in the order of `new_shapes`, which
// Classify relies on.
uint32_t SymbolClassifier::FindShape(PIX& pix, PIXA& new_shapes) {
  m_shapes.push_back({ToBitmap(pix), {}, {}});
  const auto [shape, is_new] = m_distinct.insert(m_shapes.size() - 1);
  if (is_new) {
    pixaAddPix(&new_shapes, &pix, L_CLONE);
    pixaAddBox(&new_shapes, boxCreate(0, 0, pixGetWidth(&pix), pixGetHeight(&pix)), L_INSERT);
  } else {
    m_shapes.pop_back();
  }
  return *shape;
}

// The classer numbers shapes in the order it receives them, over all pages, so its index in
// naclass is also the index in m_shapes. Each shape must therefore be passed to it exactly once.
void SymbolClassifier::Classify(PIXA& new_shapes) {
  const uint32_t count = pixaGetCount(&new_shapes);
  if (count == 0) return;
  QOX_REQUIRE(jbClassifyCorrelation(m_classer.get(), new_shapes.boxa, &new_shapes) == 0,
              "The shapes of an image can't be compared");
  m_classes.resize(m_classer->nclass);
  for (uint32_t shape = m_shapes.size() - count; shape < m_shapes.size(); ++shape) {
    l_int32 number = -1;
    numaGetIValue(m_classer->naclass, shape, &number);
    ChooseDrawing(shape, m_classes.at(number));
  }
}

// The mean column and row of the black pixels. Without a black pixel it would divide by zero, but
// a connected shape has at least one.
SymbolClassifier::Point SymbolClassifier::FindCenter(const Bitmap& bitmap) {
  double x = 0, y = 0, count = 0;
  for (uint32_t row = 0; row < bitmap.GetHeight(); ++row) {
    for (size_t i = 0; i < bitmap.GetRowWords(); ++i) {
      for (uint32_t word = bitmap.GetRow(row)[i]; word; word &= word - 1, ++count) {
        // `word &= word - 1` drops the lowest set bit in each round. In the second word (i = 1)
        // the lowest bit is column 32 + 31 - 0 = 63, the highest 32 + 31 - 31 = 32.
        x += 32 * i + 31 - std::countr_zero(word);
        y += row;
      }
    }
  }
  return {x / count, y / count};
}

// `drawn` lists only shapes that are drawn as themselves, so drawn_as leads to its target in one
// step. The first that looks alike is taken, not the best.
void SymbolClassifier::ChooseDrawing(uint32_t index, std::vector<uint32_t>& drawn) {
  Shape& shape = m_shapes[index];
  shape.center = FindCenter(shape.bitmap);
  for (const uint32_t candidate : drawn) {
    const Shape& other = m_shapes[candidate];
    // Laying center on center gives the offset of the other's corner: centers at x = 7.6 and 6.2
    // make dx = 1.
    const int32_t dx = std::lround(shape.center.x - other.center.x);
    const int32_t dy = std::lround(shape.center.y - other.center.y);
    if (LookAlike(shape.bitmap, other.bitmap, dx, dy)) {
      shape.drawn_as = {candidate, dx, dy};
      return;
    }
  }
  shape.drawn_as = {index, 0, 0};
  drawn.push_back(index);
}

}  // namespace qox::Filters::JBIG2
