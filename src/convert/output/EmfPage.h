// Records a page while a walk reads it. Pages with groups, masks or blend modes must have been flattened.
#pragma once

#include "convert/output/EmfRecorder.h"
#include "convert/pages/PageWalk.h"
#include "render/page/RenderPage.h"

namespace qox::PDF {

class EmfPage final : public iPageWriter {
public:
  explicit EmfPage(const Page& page);
  std::string Record(OCG::Context* layers);

private:
  void Save() override { m_out.Save(); }
  void Restore() override { m_out.Restore(); }
  void Clip(const Element& path) override;
  bool BeginForm(const Element& form) override;
  void EndForm() override { Restore(); }
  void Add(const Element& element, int32_t place) override;
  void EndText(const Element& end) override;

  void AddShape(PathView path, const Element& element, bool is_winding);
  void AddStroke(PathView path, const Element& element);
  void AddText(const Element& text);
  void AddDrawn();

  Page m_page;
  Matrix2D m_to_file;
  Rect m_box;
  EmfRecorder m_out;
  PageWalk* m_walk = nullptr;
  RenderPage m_renderer;
  std::vector<uint8_t> m_clip_codes;  // outlines of texts since the last end of one, in the file's space
  std::vector<double> m_clip_numbers;
};

}  // namespace qox::PDF
