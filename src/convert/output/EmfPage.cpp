/*
 * Turns the elements of a page into calls of an EmfRecorder. Record starts a walk that calls back
 * into this object: plain paths and text outlines are filled and stroked as vectors, while the
 * rest is drawn as pictures. Coordinates are brought from the element's space through its matrix
 * and m_to_file into the file's units. Outlines of clipping text are gathered across several
 * elements and applied together when the text ends.
 */
#include "convert/output/EmfPage.h"

#include <cmath>

#include "convert/pages/ElementPicture.h"
#include "convert/paint/PagePaint.h"
#include "graphics/image/ImageFile.h"
#include "graphics/vector/DashGenerator.h"
#include "graphics/vector/PathLines.h"
#include "graphics/vector/PathStorage.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"

namespace qox::PDF {
namespace {

constexpr double kResolution = 150;  // of what becomes a picture: the format can't pack it

// Red goes into the lowest byte: (1, 0.5, 0) becomes 255 | 128 << 8, which is 0x0080FF.
uint32_t GetEmfColor(const GState& state, bool fill) {
  const ColorPt rgb = GetScreenColor(state, fill);
  uint32_t color = 0;
  for (int i = 0; i < 3; ++i) color |= static_cast<uint32_t>(std::lround(std::clamp(rgb[i], 0., 1.) * 255)) << 8 * i;
  return color;
}

// True for opaque paint without patterns or a soft mask. A paint that isn't used doesn't count: a
// path that is filled but not stroked stays plain whatever its stroke opacity is.
bool IsPlain(const Element& element) {
  const GState& state = element.GetGState();
  const bool fills = element.IsFilled(), strokes = element.IsStroked();
  return !state.GetSoftMask() && (!fills || (state.GetFillOpacity() >= 1 && !IsPattern(state.GetFillColorSpace()))) &&
         (!strokes || (state.GetStrokeOpacity() >= 1 && !IsPattern(state.GetStrokeColorSpace())));
}

// Lines as a path again
struct DashedPath {
  std::vector<uint8_t> codes;
  std::vector<double> numbers;

  void Take(VertexSource& source) {
    double x = 0, y = 0;
    source.Rewind();
    for (VertexCommand c; (c = source.Vertex(x, y)) != VertexCommand::stop;) {
      // Commands without a point are dropped, so the dashes stay open lines.
      if (!IsVertex(c)) continue;
      codes.push_back(c == VertexCommand::move_to ? e_moveto : e_lineto);
      numbers.insert(numbers.end(), {x, y});
    }
  }
};

// The root of the determinant is a mean scale, as a pen has one width for all directions: factors
// of 10 and 40 give 20.
double GetScale(const Matrix2D& m) { return std::sqrt(std::abs(m.m_a * m.m_d - m.m_b * m.m_c)); }

}  // namespace

EmfPage::EmfPage(const Page& page)
    : m_page(page),
      m_to_file(Matrix2D(EmfRecorder::kUnit, 0, 0, EmfRecorder::kUnit) * page.GetDefaultMatrix(true)),
      m_box(0, 0, page.GetPageWidth() * EmfRecorder::kUnit, page.GetPageHeight() * EmfRecorder::kUnit),
      m_out(page.GetPageWidth(), page.GetPageHeight()) {}

std::string EmfPage::Record(OCG::Context* layers) {
  PageWalk walk(layers);
  // AddText and AddDrawn need the walk, which lives only in this call, so the pointer is set just
  // for the reading. Finish takes the records out of m_out, so a page is recorded once.
  m_walk = &walk;
  walk.Read(m_page, *this);
  m_walk = nullptr;
  return m_out.Finish();
}

void EmfPage::Clip(const Element& path) {
  const PathView view{path.GetPathTypes(), path.GetPathPoints()};
  // A path without codes is passed over here, because the recorder takes an empty path as one that
  // hides everything.
  if (!view.codes.empty()) m_out.Clip(view, m_to_file * path.GetCTM(), path.IsClipWindingFill());
}

bool EmfPage::BeginForm(const Element& element) {
  const FormXObj form = element.GetFormXObj();
  // EndForm restores this state, and with it the clip to the form's box.
  Save();
  if (Rect box; form.GetBBox(box)) {
    const uint8_t codes[] = {e_rect};
    const double numbers[] = {box.x1, box.y1, box.x2 - box.x1, box.y2 - box.y1};
    // Matrices apply from the right: the box goes through the form's matrix first, then the
    // element's, then to the file.
    m_out.Clip({codes, numbers}, m_to_file * element.GetCTM() * form.GetMatrix(), true);
  }
  return true;
}

void EmfPage::Add(const Element& element, int32_t) {
  const Element::Type type = element.GetType();
  // Text comes before the test for plain paint, as its outlines may be needed for clipping even
  // when it is drawn as a picture.
  if (type == Element::e_text) return AddText(element);
  if (type != Element::e_path || !IsPlain(element)) return AddDrawn();
  AddShape({element.GetPathTypes(), element.GetPathPoints()}, element, element.IsWindingFill());
}

void EmfPage::AddShape(PathView path, const Element& element, bool is_winding) {
  const GState& state = element.GetGState();
  // The fill comes first, so that the stroke lies on top of it.
  if (element.IsFilled() && !IsNone(state.GetFillColorSpace()))
    m_out.Fill(path, m_to_file * element.GetCTM(), is_winding, GetEmfColor(state, true));
  if (element.IsStroked() && !IsNone(state.GetStrokeColorSpace())) AddStroke(path, element);
}

// Programs draw the dashes of pens in ways of their own, so each is a line.
void EmfPage::AddStroke(PathView path, const Element& element) {
  const GState& state = element.GetGState();
  const Matrix2D matrix = m_to_file * element.GetCTM();
  const double scale = GetScale(matrix);
  const EmfRecorder::Pen pen{state.GetLineWidth() * scale, state.GetLineCap(), state.GetLineJoin(),
                             GetEmfColor(state, false)};
  const std::span<const double> dashes = state.GetDashes();
  double length = 0;
  for (const double dash : dashes) length += dash * scale;
  // Dashes that add up to one unit or less, a twentieth of a point, are drawn as a solid line, as
  // is a path without dashes.
  if (!(length > 1)) return m_out.Stroke(path, matrix, pen);

  DashGenerator generator;
  // Dashes come in pairs of line and gap, so an odd list is run through twice: 3, 1, 2 gives the
  // pairs 3-1, 2-3 and 1-2.
  for (size_t i = 0, count = dashes.size() * (1 + dashes.size() % 2); i < count; i += 2)
    generator.AddDash(dashes[i % dashes.size()] * scale, dashes[(i + 1) % dashes.size()] * scale);
  generator.SetPhase(state.GetPhase() * scale);
  PathStorage lines;
  // The path is moved to the file's space before it is cut, where the scaled dash lengths hold.
  // The stroke below thus has no matrix left to apply.
  AddLines(path, matrix, lines);
  GeneratorAdaptor source(lines, generator);
  DashedPath dashed;
  dashed.Take(source);
  m_out.Stroke({dashed.codes, dashed.numbers}, {}, pen);
}

void EmfPage::AddText(const Element& text) {
  const GState& state = text.GetGState();
  if (!state.GetFont()) return;
  if (state.GetFont().GetType() == Font::e_Type3) {
    // Glyphs of these fonts are drawings, so the walk reads each with this object as its writer.
    // Saving around each one keeps its clip from the next.
    for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
      Save();
      m_walk->ReadGlyph(*c, *this);
      Restore();
    }
    return;
  }
  const GlyphOutline outline = GetTextOutline(text);
  const PathView path{outline.codes, outline.points};
  if (IsPlain(text))
    AddShape(path, text, true);
  else
    AddDrawn();
  constexpr uint32_t kFirstThatClips = 4;
  // Modes 0 to 3 only paint; from 4 on the outlines also join the clip.
  if (state.GetTextRenderMode() < kFirstThatClips) return;
  const Matrix2D matrix = m_to_file * text.GetCTM();
  m_clip_codes.insert(m_clip_codes.end(), path.codes.begin(), path.codes.end());
  // Points are stored in the file's space, as texts gathered for one clip may have different
  // matrices. Moving numbers in pairs suits moves, lines and curves, but wouldn't suit a
  // rectangle's width and height.
  for (size_t i = 0; i + 1 < path.numbers.size(); i += 2) {
    double x = path.numbers[i], y = path.numbers[i + 1];
    matrix.Mult(&x, &y);
    m_clip_numbers.insert(m_clip_numbers.end(), {x, y});
  }
}

void EmfPage::EndText(const Element&) {
  // The texts form one clip together. Clipping to each in turn would leave only what they have in
  // common.
  m_out.Clip({m_clip_codes, m_clip_numbers}, {}, true);
  m_clip_codes.clear();
  m_clip_numbers.clear();
}

void EmfPage::AddDrawn() {
  // Pixels per unit of the file: an inch is 1440 units, which become 150 pixels.
  const double scale = kResolution / 72 / EmfRecorder::kUnit;
  const ElementPicture picture = DrawElement(*m_walk, m_renderer, m_to_file, m_box, scale);
  if (picture.png.empty()) return;
  const auto file = Img::ImageFile::Create(std::make_unique<Filters::ExtBufInputFilter>(
      reinterpret_cast<const uint8_t*>(picture.png.data()), picture.png.size()));
  // AddPicture wants bare pixels of four bytes, so the PNG is unpacked first.
  const auto pixels = Filters::ReadAll(*file->GetDecodedData());
  m_out.AddPicture({reinterpret_cast<const uint8_t*>(pixels.data()), pixels.size()}, picture.width, picture.height,
                   picture.area);
}

}  // namespace qox::PDF
