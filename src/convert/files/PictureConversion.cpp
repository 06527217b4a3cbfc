/*
 * Makes a page from one picture after the other, in steps that the base class asks for. The
 * options are read once into a look, which then decides how large a page is and how large the
 * picture on it. A step lists the pictures if none has done so, reads on until one gives a page,
 * and turns failures into warnings. The reader counts sources and pages of TIFF files, while the
 * conversion counts the pictures tried and the pages made.
 */
#include "convert/files/PictureConversion.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "convert/files/PicturePages.h"
#include "convert/flow/FlowConversion.h"
#include "pdf/image/ImageImport.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/SDFOptionsBase.h"

namespace qox::PDF {
namespace {

constexpr Point kUsualPage = {612, 792};
constexpr double kPointsPerInch = 72;
constexpr int kFirstTurned = 5;  // orientation of EXIF that swaps width and height

// Only an array that begins with two finite numbers above zero is a size; further entries are
// ignored. [595, 842] is one, [595] and [0, 842] give nothing.
std::optional<Point> ReadSize(OptionsBase& owner, const OptionValue& value) {
  if (value.m_val_type != kJsonArray) return {};
  const MaybeOwned<OptionsBase> pair = owner.MakeSubOptions(value);
  if (pair->GetCount() < 2) return {};
  const OptionValue width = pair->Get(0u);
  const Point size{width.m_number, 0};
  const OptionValue height = pair->Get(1u);
  const bool is_size = width.m_val_type == kJsonNumber && height.m_val_type == kJsonNumber && size.x > 0 &&
                       height.m_number > 0 && std::isfinite(size.x) && std::isfinite(height.m_number);
  if (!is_size) return {};
  return Point{size.x, height.m_number};
}

struct PageLook {
  explicit PageLook(OptionsBase& options) {
    if (const OptionValue sizes = options.Get("PageSizes"); sizes.m_val_type == kJsonArray) {
      has_size = true;
      const MaybeOwned<OptionsBase> list = options.MakeSubOptions(sizes);
      // An entry that is no size still takes its place, empty, so that the later ones stay with
      // their pictures.
      for (uint32_t i = 0; i < list->GetCount(); ++i) own_sizes.push_back(ReadSize(*list, list->Get(i)));
    }
    if (const OptionValue size = options.Get("DefaultPageSize"); size.m_val_type == kJsonArray) {
      has_size = true;
      usual_size = ReadSize(options, size).value_or(kUsualPage);
    }
    if (const OptionValue value = options.Get("DPI"); value.m_val_type == kJsonNumber) resolution = value.m_number;
    const OptionValue crops = options.Get("RemovePadding");
    removes_padding = crops.m_val_type == kJsonBool && crops.m_bool;
    const OptionValue fills = options.Get("StretchToPage");
    // Without the option, pictures are stretched only where a size was given and the padding isn't
    // to be removed.
    stretches = fills.m_val_type == kJsonBool ? fills.m_bool : has_size && !removes_padding;
  }

  // The resolution counts only when neither size option is an array: at 300 DPI, 1200 by 600
  // pixels make a page of 288 by 144 points. Otherwise a picture without a size of its own gets
  // the usual one.
  Point GetPage(size_t number, Point pixels) const {
    if (!has_size && resolution > 0) return pixels * (kPointsPerInch / resolution);
    return number < own_sizes.size() && own_sizes[number] ? *own_sizes[number] : usual_size;
  }
  // The largest one of its form that the page has room for
  Point GetPicture(Point page, Point picture) const {
    if (stretches) return page;
    // The smaller ratio keeps both sides within the page, and small pictures grow too: 300 by 100
    // on 612 by 792 has ratios of 2.04 and 7.92, and becomes 612 by 204.
    const double scale = std::min(page.x / picture.x, page.y / picture.y);
    return picture * scale;
  }

  std::vector<std::optional<Point>> own_sizes;
  Point usual_size = kUsualPage;
  bool has_size = false, stretches, removes_padding;
  double resolution = 0;
};

class PictureConversion final : public DocumentConversion {
public:
  PictureConversion(const PDFDoc& target, ListPicturesLater list, OptionsBase& options)
      : DocumentConversion(target), m_list(std::move(list)), m_look(options) {
    if (AddsStructure(options)) m_structure.emplace(target);
  }

private:
  Step MakePage(PDFDoc& doc, RunInfo& info) override {
    // Listing waits for the first step, so its errors come from there and not from the
    // constructor.
    if (!m_pictures) m_pictures.emplace(m_list());
    const size_t count = m_page_count;
    while (!m_pictures->IsAtEnd() && m_page_count == count) {
      info.Check();
      // Counted before the reading, so that a broken picture uses up its number and the next one
      // doesn't get its page size.
      ++m_number;
      try {
        AddPage(doc, *m_pictures->Read(), info);
      } catch (const Common::Exception& error) {
        info.Warn("A picture is missing: " + error.GetMessage());
      }
      info.progress = m_pictures->GetProgress();
    }
    // Without any page the loop has run to the end, and the last warning becomes the error.
    QOX_REQUIRE(m_page_count > 0, "%s",
                info.warnings.empty() ? "There are no pictures." : info.warnings.back().c_str());
    // Earlier steps made pages, but none of the pictures that were left could be used.
    if (m_page_count == count) return Step::found_no_page;
    return m_pictures->IsAtEnd() ? Step::made_last_page : Step::made_page;
  }

  void AddPage(PDFDoc& doc, const Img::ImageFile& picture, const RunInfo& info) {
    Point pixels(picture.m_width, picture.m_height);
    // The sizes are as stored: 4000 by 3000 pixels with orientation 6 are 3000 by 4000 when
    // upright, as the page has to be.
    if (picture.m_orientation >= kFirstTurned) std::swap(pixels.x, pixels.y);
    Point page = m_look.GetPage(m_number - 1, pixels);
    // The picture was read before this call, so the lock covers only its import and its page.
    const auto lock = LockFor(info, doc);
    const std::vector<SDF::Obj*> images = ImportImageParts(doc.GetDocument(), picture);
    const Point size = m_look.GetPicture(page, GetPictureSize(images));
    if (m_look.removes_padding) page = size;
    AppendPicturePage(doc, images, page, size, m_structure ? &*m_structure : nullptr);
    ++m_page_count;
  }

  void Close() noexcept override {
    // The functions in both may hold a file or an archive, which they let go here.
    m_pictures.reset();
    m_list = nullptr;
  }

  ListPicturesLater m_list;
  const PageLook m_look;
  std::optional<FlowStructure> m_structure;
  std::optional<PictureReader> m_pictures;
  size_t m_number = 0;      // of the picture in hand, from 1
  size_t m_page_count = 0;  // those that can't be read have none
};

}  // namespace

RefPtr<DocumentConversion> CreatePictureConversion(const PDFDoc& target, ListPicturesLater list, SDF::Obj* options) {
  SDF::SDFOptionsBase given(options);
  return MakeRef<PictureConversion>(target, std::move(list), given);
}

}  // namespace qox::PDF
