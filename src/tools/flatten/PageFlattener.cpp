/*
 * Replaces what a page paints by pictures of it, except for the texts that FindStayingText allows
 * to stay. Flatten first draws the page without those texts and turns the inked parts into images,
 * then has TextKeeper strip the content, and last puts the images below what is left. The page
 * must be drawn before it is stripped, and the images added after, or they would be stripped as
 * well. IsSimple remembers its answers by page object, and Flatten updates them.
 */
#include "tools/flatten/PageFlattener.h"

#include <array>

#include "base/core/Exception.h"
#include "io/streams/ExtBufInputFilter.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/image/ImageCreation.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/PagePicture.h"
#include "tools/content/Rewrite.h"
#include "tools/content/TextKey.h"
#include "tools/flatten/HardContent.h"
#include "tools/flatten/InkBands.h"
#include "tools/flatten/StayingText.h"

namespace qox::PDF {
namespace {

constexpr uint32_t kInvisible = 3, kClips = 7;

// Leaves texts, clips and marks on the page, and nothing else that paints.
class TextKeeper final : public ContentJudge {
public:
  TextKeeper(const std::set<std::string>& staying, bool hides_others) : m_staying(staying), m_hides(hides_others) {}

  bool IsTouched(const Element& element) override {
    // Decide changes the text mode in a state that later elements share, so it is set back as soon
    // as the next element arrives.
    ShowAgain();
    return IsPaintingElement(element) &&
           !(element.GetType() == Element::e_text && m_staying.contains(GetTextKey(element)));
  }

  Fate Decide(Element& element, ElementWriter&) override {
    // A visible form stays as a container, and what it draws is judged element by element.
    if (element.GetType() == Element::e_form) return element.IsOCVisible() ? Fate::keep : Fate::drop;
    // Later elements depend on the clip, so such a path only loses its paint.
    if (element.GetType() == Element::e_path && element.IsClippingPath()) {
      element.SetPathFill(false);
      element.SetPathStroke(false);
      return Fate::keep;
    }
    if (element.GetType() != Element::e_text) return Fate::drop;
    const uint32_t mode = element.GetGState().GetTextRenderMode();
    // Modes 0 to 2 paint without clipping. Such text is in the picture already, so it is dropped
    // unless it shall still be found; text on a hidden layer is dropped in any case.
    if (mode < kInvisible && !(m_hides && element.IsOCVisible())) return Fate::drop;
    m_hidden = &element.GetGState();
    m_mode = mode;
    // Modes 4 to 6 also add to the clip and become 7, which clips without painting; modes 0 to 2
    // become 3.
    m_hidden->SetTextRenderMode(mode > kInvisible ? kClips : kInvisible);
    // Keeping an element doesn't tell that its mode is another now; EndContent reports it through
    // this mark.
    if (mode != kInvisible) m_are_changed.back() = true;
    return Fate::keep;
  }

  // Forms are no groups any more, even those in which all stays.
  void BeginContent(const SDF::Obj& content, const Matrix2D&) override {
    // A form with a group counts as changed from the start, so that it gets a copy, from which
    // OnCopy takes the group.
    m_are_changed.push_back(content.IsStream() && SDF::FindDict(&content, "Group"));
  }
  bool EndContent(ElementWriter&) override {
    const bool is_changed = m_are_changed.back();
    m_are_changed.pop_back();
    return is_changed;
  }
  void OnCopy(SDF::Obj& copy) override { copy.Erase("Group"); }

private:
  void ShowAgain() {  // later text may rely on it
    if (m_hidden) m_hidden->SetTextRenderMode(m_mode);
    m_hidden = nullptr;
  }

  const std::set<std::string>& m_staying;
  bool m_hides;
  GState* m_hidden = nullptr;
  uint32_t m_mode = 0;
  std::vector<bool> m_are_changed;  // contents that are open
};

struct Band {
  SDF::Obj* image;
  PixelBox box;
};

SDF::Obj* MakeImage(SDF::Document& doc, const PagePicture& picture, const PixelBox& box,
                    const FlattenSettings& settings) {
  const std::vector<uint8_t> rows = CopyPixels(picture, box);
  const SDF::ObjHolder hints(new SDF::Array);
  hints->PushBackName(settings.is_jpeg ? "JPEG" : settings.packs_content ? "Flate" : "RAW");
  if (settings.is_jpeg && settings.jpeg_quality >= 0) {
    // The name and its number go in as neighbours; a negative quality adds neither.
    hints->PushBackName("Quality");
    hints->PushBackNumber(settings.jpeg_quality);
  }
  Filters::ExtBufInputFilter source(rows.data(), rows.size());
  Filters::FilterReader samples(source);
  return CreateImage(doc, samples, {box.x2 - box.x1 + 1, box.y2 - box.y1 + 1, 8, ColorSpace::CreateDeviceRGB()},
                     hints.get());
}

void PutBelow(Page page, const std::vector<Band>& bands, const Matrix2D& to_page) {
  ElementBuilder builder;
  ElementWriter out;
  out.Begin(page, ContentPlacement::underlay, false);
  for (const Band& band : bands) {
    const Rect area = band.box.ToRect();
    // Rows of pixels count downwards, so the height is negative: for a box from y 10 to 40, the
    // bottom of the image, 0, lands on 40 and its top, 1, on 10.
    const Matrix2D unit(area.x2 - area.x1, 0, 0, area.y1 - area.y2, area.x1, area.y2);  // its y grows upwards
    out.WritePlacedElement(builder.CreateImage(*band.image, to_page * unit));
  }
  out.End();
}

}  // namespace

void FlattenSettings::SetThreshold(uint32_t level) {
  constexpr std::array<std::array<double, 2>, 5> kLevels = {
      {{0, 0}, {0.02, 75}, {0.1, 150}, {0.3, 500}, {0.99, 400e6}}};
  constexpr size_t kUsual = 2;
  // A level above 4 gets the values of level 2, which are also the defaults of the settings.
  const auto& [share, pixels] = kLevels[level < kLevels.size() ? level : kUsual];
  covered_share = share;
  covered_pixels = pixels;
}

PageFlattener::PageFlattener(const FlattenSettings& settings, OCG::Context* layers)
    : m_settings(settings), m_layers(layers) {
  QOX_REQUIRE(settings.resolution >= 1, "The resolution must be at least 1");  // else pages become blank
  m_renderer.Options().path_hinting = settings.path_hinting;
}

bool PageFlattener::IsSimple(const Page& page) {
  // The page is scanned only if its object has no entry yet, so a page that changes in other ways
  // keeps its old answer.
  const auto [entry, is_new] = m_are_simple.try_emplace(page.GetSDFObj());
  if (is_new) entry->second = !HasHardContent(page, m_settings, m_layers);
  return entry->second;
}

void PageFlattener::Flatten(Page page) {
  constexpr double kMostPixels = 1e8;
  const std::set<std::string> staying = FindStayingText(page, m_settings, m_layers, m_renderer);
  const PagePicture ground(page, m_layers, m_renderer,
                           {.left_out = staying,
                            .resolution = m_settings.resolution,
                            .most_pixels = kMostPixels,
                            .overprints = m_settings.overprints});
  std::vector<Band> bands;
  // All images are made while the page still has its old content, so a failure up to here leaves
  // that content alone.
  for (const PixelBox& box : FindInkBands(ground, m_settings.most_pixels))
    bands.push_back({MakeImage(page.GetSDFObj()->RequireDoc(), ground, box, m_settings), box});
  TextKeeper judge(staying, m_settings.keeps_hidden_text);
  judge.packs_content = m_settings.packs_content;
  judge.keeps_nothing_unread = !bands.empty();  // text that is hidden has not changed otherwise
  RewritePage(page, judge, m_layers);
  // The matrix of the picture leads from the page to pixels, and its inverse brings the boxes
  // back.
  if (!bands.empty()) PutBelow(page, bands, ground.GetMatrix().Inverse());
  // Overwrites an earlier answer, so that the page isn't taken for hard again.
  m_are_simple[page.GetSDFObj()] = true;
}

}  // namespace qox::PDF
