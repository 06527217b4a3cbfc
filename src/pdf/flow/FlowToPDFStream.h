// Adds the pages of a layout to a document. A page comes in one piece, while nobody else uses the document, or not at
// all.
#pragma once

#include <map>
#include <mutex>
#include <optional>

#include "base/sys/RecursiveSharedMutex.h"
#include "base/sys/RunInfo.h"
#include "layout/drawing/ContentHandler.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/flow/FlowNavigation.h"
#include "pdf/flow/FlowPictures.h"
#include "pdf/flow/FlowStructure.h"
#include "pdf/flow/FlowTextWriter.h"

namespace qox::PDF {

// Waits until nobody else uses the document. Raises Cancelled when that happens meanwhile.
std::unique_lock<Common::RecursiveSharedMutex> LockFor(const RunInfo& info, const PDFDoc& doc);

struct FlowOutput {
  bool structure = true, outline = true;  // that pages get besides what they show
};

class FlowToPDFStream final : public Layout::iContentHandler {
public:
  FlowToPDFStream(const PDFDoc& doc, RunInfo& info, FlowOutput output = {true, true});

  void BeginPage(Layout::Vec size) override;  // raises Cancelled when that happens while others use the document
  void EndPage() override;
  void MoveBy(Layout::Vec move) override { m_pen = {m_pen.x + move.x, m_pen.y + move.y}; }
  void BeginTag(const Layout::Tag& tag) override;
  void EndTag() override;
  void BeginTransform(const Matrix2D& matrix) override;
  void EndTransform() override;
  void BeginClip(Layout::Area area) override;
  void BeginClip(const Layout::Shape& shape);  // of any form
  void EndClip() override;
  void AddGlyphs(const Layout::GlyphRun& run) override;
  void FillRect(Layout::Area area, uint32_t color) override;
  void AddPicture(const Layout::Picture& picture) override;
  void AddShape(const std::shared_ptr<const Layout::Shape>& shape) override;
  void AddLink(Layout::Area area, const Layout::LinkTarget& target) override;
  void AddCommented(Layout::Area area, int32_t comment) override;
  void AddAnchor(const std::string& name, const std::string& title) override {
    m_navigation.AddAnchor(name, m_adds_outline ? title : std::string(), GetPlaceOnPage());
  }
  void AddHeading(uint32_t level, const std::string& title) override {
    if (m_adds_outline) m_navigation.AddHeading(level, title, GetPlaceOnPage());
  }

  // That of the layout, so that pictures share its fonts. It must outlive the pages that come.
  void SetFontLibrary(FT::FreeTypeLibrary& library) noexcept { m_pictures.SetFontLibrary(&library); }
  void SetLayoutVersion(StringRef version) { m_layout_version = version.ToStdString(); }  // who has drawn the pages
  void EndDocument();  // behind the last page, while nobody else uses the document

  const Page& GetLastPage() const { return m_page; }
  // The areas of the last page that comments are about, by the numbers of the comments
  using CommentAreas = std::map<int32_t, std::vector<Rect>>;
  CommentAreas TakeCommentAreas() { return std::exchange(m_commented, {}); }

private:
  SDF::Obj& GetGroup();
  bool IsArtifact() const;
  void Mark();
  void EndMark();
  void PutProducer();
  Point GetPlace() const { return {Layout::ToPoints(m_pen.x), m_height - Layout::ToPoints(m_pen.y)}; }
  Rect GetRect(Layout::Area area) const;  // seen from the pen
  // Where the content stands on the page: links and form fields have their places there.
  const Matrix2D& GetTransform() const { return m_transforms.back(); }
  Point GetPlaceOnPage(double up = 0) const;  // so many points above the pen
  Rect GetRectOnPage(Layout::Area area) const;
  std::optional<Rect> FindSeen(Layout::Area area) const;  // on the page; nothing when all of it is hidden

  PDFDoc m_doc;
  const RunInfo& m_info;
  std::unique_lock<Common::RecursiveSharedMutex> m_lock;
  FlowFontCache m_fonts;
  FlowPictures m_pictures;
  FlowNavigation m_navigation;
  const bool m_adds_outline;
  std::optional<FlowStructure> m_structure;
  std::optional<ElementWriter> m_writer;  // of the page in hand
  std::optional<FlowTextWriter> m_text;
  SDF::KeptObj m_group;  // the object that all pages have for theirs
  Page m_page;
  double m_height = 0;
  Layout::Vec m_pen;
  CommentAreas m_commented;
  std::string m_layout_version;
  std::vector<Matrix2D> m_transforms{{}};  // the open ones, each with those around it
  std::vector<Rect> m_clips;               // the page and the open ones, each as far as seen
  std::vector<Layout::Tag> m_tags;         // the open ones
  bool m_is_marked = false;                // is the content of the last one of them
};

}  // namespace qox::PDF
