#include "editor/commands/render/RenderCommands.h"

#include <map>

#include "base/core/StringConcat.h"
#include "base/sys/PathOps.h"
#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/objects/PageReport.h"
#include "editor/commands/render/AreaMacros.h"
#include "editor/commands/render/HiddenSigns.h"
#include "editor/commands/render/PictureArea.h"
#include "editor/commands/render/PictureFormat.h"
#include "editor/formats/CallerPath.h"
#include "editor/recognition/Stories.h"
#include "editor/session/PagePreviews.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

struct Picture {
  uint32_t page;
  PictureArea area;
  std::string path;
};

// Pages whose names are the same get numbers: page.png, page-2.png
class PictureNames {
public:
  std::string Add(const std::string& path) {
    const int number = ++m_uses[path];
    if (number == 1) return path;
    const auto [stem, ending] = SplitFileExtension(path);
    return Add(StringPrintf("%s-%d%s", stem.ToStdString().c_str(), number, ending.ToStdString().c_str()));
  }

private:
  std::map<std::string, int> m_uses;
};

std::vector<Picture> GetPictures(CommandRun& run) {
  const std::string name = GetText(Require(run.command, "File"));
  PageSteps pages = GetPageSteps(run);
  if (const uint32_t page = GetParagraphPage(run)) {
    if (page > run.document.Get().GetPageCount()) FailEdit(EditCode::not_available, "Page %u not available", page);
    pages = {page, page, 1};
  }
  PictureNames names;
  std::vector<Picture> pictures;
  for (uint32_t page = pages.first; page <= pages.last; page += pages.step) {
    const PictureArea area = GetPictureArea(run, page);
    Macros macros = MakeMacros(run);
    AddAreaMacros(macros, area.seen, Map(GetView(run, page), Rect(run.document.Get().GetPage(page).GetCropBox())));
    pictures.push_back({page, area, names.Add(ToSystemPath(macros.Expand(name)))});
  }
  return pictures;
}

void MakeFolder(const std::string& path) {
  const size_t end = path.rfind('/');
  if (end == path.npos || end == 0) return;
  const std::string folder = path.substr(0, end);
  if (PathOps::Exists(folder) && !PathOps::IsDirectory(folder))
    FailEdit(EditCode::create_failed, "'%s' already exists", folder.c_str());
  if (!PathOps::CreateDirectories(folder))
    FailEdit(EditCode::create_failed, "directory '%s' can't be made", folder.c_str());
}

class PageDrawer {
public:
  explicit PageDrawer(CommandRun& run)
      : m_run(run),
        m_format(GetPictureFormat(run)),
        m_shows_fields(IsYes(run.command.child("ShowFields"))),
        m_shows_annots(run.command.child("RenderAnnots")),
        m_is_turned(IsSeenTurned(run)),
        m_previews(run.document.GetSession()) {
    m_draw.SetPageBox(PageBox::media);
    m_draw.SetPageTransparent(m_format.is_transparent);
    PDFRasterizer::Options& options = m_draw.GetRasterizer().GetOptions();
    options.box = PageBox::media;
    options.draw_annotations = m_shows_annots || m_shows_fields;
    options.print_mode = IsYes(run.command.child("Printing"));
    options.render.pixel_grid_fit = IsYes(run.command.child("Subhinting"));
    if (run.command.child("ShowEdits")) m_previews.MarkNewText({ColorSpace::CreateDeviceRGB(), ColorPt(1, 0, 0)});
  }

  void Draw(const Picture& picture) {
    const bool has_signs = m_run.command.child("ShowInvisibles");
    const Page page = has_signs ? m_previews.Copy(picture.page) : m_previews.Show(picture.page);
    if (has_signs) DrawHiddenSigns(page, GetStory(m_run.document.GetSession(), picture.page));
    if (m_shows_fields && !m_shows_annots) HideOthers(page);
    const auto turns = static_cast<uint32_t>(page.GetRotation());
    m_draw.SetRotate(m_is_turned ? PageRotate::none : static_cast<PageRotate>((4 - turns) % 4));
    m_draw.SetClipRect(picture.area.box);
    m_draw.SetImageSize(picture.area.width, picture.area.height, false);
    FailAs(EditCode::rendering,
           [&] { m_draw.Export(page, UString(picture.path), m_format.name, m_format.hints.get()); });
  }

private:
  void HideOthers(const Page& page) {
    for (uint32_t i = 0; i < page.GetNumAnnots(); ++i)
      if (const SDF::Obj* const annot = page.GetAnnot(i); annot && !SDF::HasName(annot, SDF::N::Subtype, "Widget"))
        m_draw.GetRasterizer().HideAnnotation(*annot, true);
  }

  CommandRun& m_run;
  const PictureFormat m_format;
  const bool m_shows_fields, m_shows_annots, m_is_turned;
  PagePreviews m_previews;
  PDFDraw m_draw;
};

void Render(CommandRun& run) {
  PageDrawer drawer(run);
  const std::vector<Picture> pictures = GetPictures(run);
  for (const Picture& picture : pictures) {
    MakeFolder(picture.path);
    drawer.Draw(picture);
    pugi::xml_node box = run.answer.append_child("BBox");
    SetAttribute(box, "PageNum", std::to_string(picture.page));
    AddEdges(box, picture.area.GetPlace());
  }
}

constexpr Command kCommands[] = {{"Render", Render}, {"Page BBox", PageBBox}};

}  // namespace

CommandTable GetRenderCommands() { return kCommands; }

}  // namespace qox::PDF::Editor
