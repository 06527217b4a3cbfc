// Draws a page to see what each of its transparent elements makes of what lies below it: the same look without
// transparency.
#pragma once

#include <array>
#include <map>
#include <optional>

#include "base/values/ColorPt.h"
#include "pdf/content/ElementReaderImpl.h"
#include "render/pixel/PixelTarget.h"
#include "tools/conformance/steps/TransparentPages.h"

namespace qox::PDF::PDFA {

// A plain colour, or a picture that the matrix puts on the page
struct OpaqueLook {
  ColorPt color{};
  SDF::Obj* picture = nullptr;
  Matrix2D place{};
};

bool IsGroup(const Element& form);  // which is mixed with the page as a whole

// Equal for elements that show the same in the same place
std::string Identify(const Element& element);

// Part of the pixels of a page
struct Cutout {
  Cutout(const PixelTarget& page, const PixelBox& area);
  PixelBox box;
  std::vector<uint8_t> bytes;
};

// The pictures of a document. The same logo on the same ground is one for all pages.
class LookPictures {
public:
  explicit LookPictures(SDF::Document& doc) : m_doc(doc) {}
  // From the pixels of a page; the mask has a bit for each, 0 where the picture paints. Photos are packed as such.
  SDF::Obj& Get(const PixelTarget& page, const PixelBox& box, const std::vector<uint8_t>& mask, bool is_photo);

private:
  using Digest = std::array<uint8_t, 16>;
  SDF::Document& m_doc;
  std::map<std::array<Digest, 2>, SDF::Obj*> m_known;
};

// A reader for whoever draws: the next element is asked for when one is finished.
class PaintWatch final : public ElementReaderImpl {
public:
  PaintWatch(const PixelTarget& page, const Matrix2D& to_pixels, TransparencyTest& test, LookPictures& pictures)
      : m_page(page), m_to_pixels(to_pixels), m_test(test), m_pictures(pictures) {}

  Element* Next() override;

  std::map<std::string, OpaqueLook> looks;
  bool is_hard = false;  // the page needs too many pictures, or text that no picture can stand for

private:
  void Start(Element& element);
  void Finish();
  std::optional<ColorPt> Mix(const std::vector<uint8_t>& ground) const;

  const PixelTarget& m_page;
  const Matrix2D m_to_pixels;
  TransparencyTest& m_test;
  LookPictures& m_pictures;
  Element* m_element = nullptr;    // that is being drawn
  std::optional<Cutout> m_before;  // what its place has shown
  double m_covered = 0;            // pixels, by all of them
  size_t m_num_pictures = 0;
};

}  // namespace qox::PDF::PDFA
