/*
 * Turns the events of a layout into PDF pages, with tags, links, anchors and an outline besides
 * what is seen. BeginPage takes the lock of the document and sets up a writer, the handlers in
 * between fill the page, and EndPage appends it and lets go of the lock. Transforms, clips and
 * tags are stacks that the Begin and End calls must keep balanced. Positions come from one pen
 * that runs downwards in layout units and are turned into points that run upwards; what lies
 * outside the content stream, such as links, also goes through the open transforms and clips.
 */
#include "pdf/flow/FlowToPDFStream.h"

#include <algorithm>

#include "base/core/PlatformInfo.h"
#include "base/text/NumberFormat.h"
#include "pdf/flow/FlowShapes.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

using SDF::N;

constexpr int32_t kPatience = 10;  // milliseconds until the caller is asked whether he still wants the page

std::string FormatNumbers(std::initializer_list<double> numbers) {
  std::string text;
  for (const double number : numbers) text += (text.empty() ? "" : " ") + FormatDouble(number, 6);
  return text;
}

}  // namespace

std::unique_lock<Common::RecursiveSharedMutex> LockFor(const RunInfo& info, const PDFDoc& doc) {
  Common::RecursiveSharedMutex& lock = doc.GetDocument().lock;
  // The check comes before each try, so that a cancelled run doesn't take the lock, and it is
  // repeated every 10 milliseconds while others hold it.
  do info.Check();
  while (!lock.timed_lock(kPatience));
  // The lock is held already; adopting it keeps it from being taken a second time, which would
  // leave it locked after the one release.
  return std::unique_lock(lock, std::adopt_lock);
}

FlowToPDFStream::FlowToPDFStream(const PDFDoc& doc, RunInfo& info, FlowOutput output)
    : m_doc(doc),
      m_info(info),
      m_fonts(doc.GetDocument()),
      m_pictures(doc, info, m_fonts),
      m_navigation(doc),
      m_adds_outline(output.outline) {
  if (output.structure) m_structure.emplace(doc);
}

SDF::Obj& FlowToPDFStream::GetGroup() {
  // The first page creates the group and the later ones refer to the same object.
  if (SDF::Obj* known = m_group.Find()) return *known;
  SDF::Obj& group = *m_doc.GetDocument().CreateIndirectDict();
  group.PutName(N::CS, N::DeviceRGB);
  group.PutBool(N::I, false);
  group.PutBool(N::K, false);
  group.PutName(N::S, N::Transparency);
  group.PutName(N::Type, N::Group);
  m_group = SDF::KeptObj(&group);
  return group;
}

void FlowToPDFStream::BeginPage(Layout::Vec size) {
  m_lock = LockFor(m_info, m_doc);
  m_fonts.DropFinished();
  m_height = Layout::ToPoints(size.y);
  // The lowest clip is the page itself, so m_clips.back() is valid for as long as the page is
  // open.
  m_clips = {{0, 0, Layout::ToPoints(size.x), m_height}};
  m_page = m_doc.PageCreate(m_clips[0]);
  m_page.GetSDFObj()->Put(N::Group, &GetGroup());
  if (m_structure) m_structure->BeginPage(m_page);
  m_pen = {};
  m_writer.emplace();
  m_writer->Begin(m_page, ContentPlacement::replacement);
  m_text.emplace(*m_writer, m_fonts);
}

void FlowToPDFStream::EndPage() {
  m_text->EndText();
  m_writer->End();
  // Only now does the page become part of the document. PutProducer counts the pages, so it has to
  // come later.
  m_doc.PagePushBack(m_page);
  if (m_structure) m_structure->EndPage();
  m_navigation.EndPage(m_page);
  PutProducer();
  // The text writer was made with a reference to m_writer, so it goes first.
  m_text.reset();
  m_writer.reset();
  m_lock.unlock();
}

void FlowToPDFStream::EndDocument() { m_navigation.EndDocument(); }

// Of documents that begin with a page of ours.
void FlowToPDFStream::PutProducer() {
  SDF::Obj* info = SDF::FindDict(&**m_doc.GetDocument().xref.GetEntry(0), N::Info);
  if (!info || m_doc.GetPageCount() != 1) return;
  std::string producer = std::string("Kavello built-in office converter, V") + kVersionString;
  if (!m_layout_version.empty()) producer += ", layout engine V" + m_layout_version;
  info->PutString(N::Producer, producer + '\n');
}

void FlowToPDFStream::BeginTag(const Layout::Tag& tag) {
  // Content of the tag around must not run on into this one. When the inner tag has ended, the
  // next content of the outer one gets a mark of its own.
  EndMark();
  m_tags.push_back(tag);
  const bool is_cell = tag.type == StringRef("TD") || tag.type == StringRef("TH");
  if (is_cell && m_structure && !IsArtifact()) m_structure->AddElements(m_tags);  // a row without it would be shifted
}

void FlowToPDFStream::EndTag() {
  EndMark();
  m_tags.pop_back();
}

// A tag whose type is null makes an artifact of all that is inside it, including tags that do have
// a type.
bool FlowToPDFStream::IsArtifact() const { return std::ranges::count(m_tags, nullptr, &Layout::Tag::type) > 0; }

// A tag without content has no mark.
void FlowToPDFStream::Mark() {
  // Marks are made late, by the first content that needs one, and further content of the same tag
  // shares it.
  if (m_tags.empty() || m_is_marked || !m_structure) return;
  if (IsArtifact())
    m_text->BeginArtifact();
  else
    m_text->BeginMark(m_tags.back().type, m_structure->AddMark(m_tags));
  m_is_marked = true;
}

void FlowToPDFStream::EndMark() {
  if (std::exchange(m_is_marked, false)) m_text->EndMark();
}

void FlowToPDFStream::BeginTransform(const Matrix2D& matrix) {
  // A mark that is open here would end inside the group, and the two have to nest.
  EndMark();
  const Point pen = GetPlace();  // what is seen from there, with y growing downwards, is seen from the corner here
  const Matrix2D from_pen(1, 0, 0, -1, pen.x, pen.y);
  const double unit = Layout::ToPoints(1);
  const Matrix2D in_points(matrix.m_a, matrix.m_b, matrix.m_c, matrix.m_d, matrix.m_h * unit, matrix.m_v * unit);
  // Read from the right: from the page to the pen, through the matrix, and back. A matrix that
  // moves by 10 points down, as seen from the pen, thus becomes a move by -10 in y on the page.
  const Matrix2D on_page = from_pen * in_points * from_pen.Inverse();
  m_transforms.push_back(GetTransform() * on_page);
  m_text->BeginGroup(FormatNumbers({on_page.m_a, on_page.m_b, on_page.m_c, on_page.m_d, on_page.m_h, on_page.m_v}) +
                     " cm");
}

void FlowToPDFStream::EndTransform() {
  EndMark();
  m_text->EndGroup();
  m_transforms.pop_back();
}

void FlowToPDFStream::BeginClip(Layout::Area area) {
  EndMark();
  // Kept in page coordinates and cut to the clip around it. When nothing is left, the empty
  // rectangle makes FindSeen find nothing for all that is inside. The operators below use
  // untransformed coordinates instead, as the open groups already apply their matrices.
  m_clips.push_back(FindSeen(area).value_or(Rect()));
  const Rect rect = GetRect(area);
  m_text->BeginGroup(FormatNumbers({rect.x1, rect.y1, rect.x2 - rect.x1, rect.y2 - rect.y1}) + " re W n");
}

void FlowToPDFStream::BeginClip(const Layout::Shape& shape) {
  EndMark();
  // The form of the shape isn't considered for what is seen. The rectangle around is repeated so
  // that EndClip has one to remove.
  m_clips.push_back(m_clips.back());
  m_text->BeginGroup(FormatClip(shape, GetPlace()));
}

void FlowToPDFStream::EndClip() {
  EndMark();
  m_clips.pop_back();
  m_text->EndGroup();
}

void FlowToPDFStream::FillRect(Layout::Area area, uint32_t color) {
  // With structure, all content needs a mark. A fill within an open mark belongs to that; any
  // other is decoration.
  const bool is_artifact = m_structure && !m_is_marked;
  if (is_artifact) m_text->BeginArtifact();
  m_text->FillRect(GetRect(area), color);
  if (is_artifact) m_text->EndMark();
}

Rect FlowToPDFStream::GetRect(Layout::Area area) const {
  // On a page 800 high, with the pen at 100, an area with y = 20 and height 30 reaches from 650 to
  // 680.
  const double left = Layout::ToPoints(m_pen.x + area.x), top = m_height - Layout::ToPoints(m_pen.y + area.y);
  return {left, top - Layout::ToPoints(area.height), left + Layout::ToPoints(area.width), top};
}

Point FlowToPDFStream::GetPlaceOnPage(double up) const {
  Point place = GetPlace() + Point{0, up};
  GetTransform().Mult(&place.x, &place.y);
  return place;
}

Rect FlowToPDFStream::GetRectOnPage(Layout::Area area) const {
  const Rect rect = GetRect(area);
  return GetTransform().IsIdentity() ? rect : rect.Transform(GetTransform());
}

std::optional<Rect> FlowToPDFStream::FindSeen(Layout::Area area) const {
  const Rect rect = GetRectOnPage(area), &clip = m_clips.back();
  const Rect seen{std::max(rect.x1, clip.x1), std::max(rect.y1, clip.y1), std::min(rect.x2, clip.x2),
                  std::min(rect.y2, clip.y2)};
  // An area without width still counts as seen, one without height doesn't.
  if (seen.x1 > seen.x2 || seen.y1 >= seen.y2) return {};
  return seen;
}

void FlowToPDFStream::AddPicture(const Layout::Picture& picture) {
  Mark();
  m_text->EndText();
  m_pictures.Draw(picture, GetRect(picture.area), GetTransform(), *m_writer);
}

void FlowToPDFStream::AddShape(const std::shared_ptr<const Layout::Shape>& shape) {
  // Only directly within a figure does a shape open the mark of its tag. Elsewhere it joins a mark
  // that is open or becomes an artifact.
  if (!m_tags.empty() && m_tags.back().type == StringRef("Figure")) Mark();
  const bool is_artifact = m_structure && !m_is_marked;
  if (is_artifact) m_text->BeginArtifact();
  m_text->EndText();
  DrawShape(*shape, GetPlace(), GetTransform(), m_pictures, *m_writer);
  if (is_artifact) m_text->EndMark();
}

void FlowToPDFStream::AddLink(Layout::Area area, const Layout::LinkTarget& target) {
  if (const std::optional<Rect> seen = FindSeen(area))
    m_navigation.AddLink(target, *seen, m_structure ? m_structure->FindElement(m_tags) : nullptr);
}

// A comment about hidden text only stands where that begins, as nobody would find it otherwise.
void FlowToPDFStream::AddCommented(Layout::Area area, int32_t comment) {
  std::vector<Rect>& areas = m_commented[comment];
  const std::optional<Rect> seen = FindSeen(area);
  // A hidden area is kept only as the first of its comment; once there is one, only seen areas are
  // added.
  if (seen || areas.empty()) areas.push_back(seen.value_or(GetRectOnPage(area)));
}

void FlowToPDFStream::AddGlyphs(const Layout::GlyphRun& run) {
  // Has to come before Mark, or an empty run would leave a mark without content.
  if (run.glyphs.empty()) return;
  Mark();
  // The text is registered by its upper edge, one font size above the baseline: 768 / 64 = 12
  // points.
  m_navigation.AddText(GetPlaceOnPage(run.face->GetSize().size / 64.0).y);
  m_text->Write(run, GetPlace());
}

}  // namespace qox::PDF
