/*
 * Draws a metafile as a form XObject that pages can show. ImportMetafile lets the metafile play
 * itself into a MetafilePage, which gathers operators in one string and their resources in one
 * dictionary, and End makes the form of both. Colours, line settings and fonts are written only
 * when they differ from the last ones, so the remembered state has to follow each q and Q. Clips
 * are only noted when they are set and are written before the next path, text or picture.
 */
#include "pdf/flow/MetafilePage.h"

#include <cmath>
#include <map>

#include "base/core/Exception.h"
#include "base/text/Unicode.h"
#include "graphics/metafile/MetafileDrawing.h"
#include "io/codecs/Codecs.h"
#include "pdf/annot/PageForm.h"
#include "pdf/content/ResourceNames.h"
#include "pdf/flow/ContentText.h"
#include "pdf/image/ImageImport.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

using Meta::Mix;
using SDF::N;

constexpr double kFreedom = 0.02;            // points by which a glyph may stand beside its place
constexpr double kBoldWidth = 1 / 35.0;      // of an outline that makes letters bold, in font sizes
constexpr size_t kMostClipWork = 3'000'000;  // points of clips that are written, most of them again and again

void Append(std::string& text, std::initializer_list<double> numbers, const char* op) {
  for (const double number : numbers) AppendNumber(text, number), text += ' ';
  text += op;
  text += '\n';
}
void Append(std::string& text, const Matrix2D& m, const char* op) {
  Append(text, {m.m_a, m.m_b, m.m_c, m.m_d, m.m_h, m.m_v}, op);
}
std::string Format(std::initializer_list<double> numbers, const char* op) {
  std::string text;
  Append(text, numbers, op);
  return text;
}
std::string FormatColor(uint32_t color, const char* op) {
  // The lowest byte is red: 0x0000FF gives 1 0 0.
  return Format({(color & 0xFF) / 255.0, (color >> 8 & 0xFF) / 255.0, (color >> 16 & 0xFF) / 255.0}, op);
}

void AppendPath(std::string& text, const PathStorage& path) {
  int points = 0;  // of the curve that waits for its end
  for (const PathStorage::Item& item : path.Items()) {
    if (item.command == VertexCommand::close_poly) text += "h\n";
    if (!IsVertex(item.command)) continue;
    AppendNumber(text, item.x), text += ' ';
    AppendNumber(text, item.y), text += ' ';
    // A curve comes as three vertices in a row and is written as six numbers with a single c
    // behind the last. The count is never reset, so it relies on curves being complete.
    if (item.command == VertexCommand::cubic_to && ++points % 3 != 0) continue;
    text += item.command == VertexCommand::move_to ? "m\n" : item.command == VertexCommand::line_to ? "l\n" : "c\n";
  }
}

SDF::Obj& AddStream(SDF::Document& doc, const std::string& content, const SDF::Obj& resources, Point size) {
  SDF::Obj& stream =
      *doc.CreateIndirectStream(content.data(), content.size(), std::make_unique<Filters::FlateEncode>(nullptr));
  // The box begins at the origin and cuts off whatever is drawn beyond the size.
  stream.PutRect(N::BBox, 0, 0, size.x, size.y);
  stream.PutCopy(N::Resources, resources);
  return stream;
}

class MetafilePage final : public Meta::iDrawingPage {
public:
  MetafilePage(SDF::Document& doc, FlowFontCache& fonts, Point size) : m_doc(doc), m_fonts(fonts), m_size(size) {
    m_names.Begin(doc, *m_resources, false);
  }
  SDF::Obj& End();

  void SetClip(const Meta::ClipChain& inmost) override { m_wanted_clip = inmost; }
  void DrawPath(const PathStorage& path, const Meta::PathFill* fill, const Meta::PathLine* line) override;
  void Write(const Meta::TextLook& look, std::span<const Meta::Letter> letters, const Matrix2D& matrix) override;
  void DrawPicture(const Meta::Picture& picture, const Matrix2D& matrix, Mix mix, double opacity) override;
  bool ShowDocument(std::span<const uint8_t> pdf_file) override;

private:
  // The operators that were written last. Empty: the state is that of the page around.
  struct State {
    // Each holds the whole text of its operators, which makes comparing them enough to find out
    // whether anything changes.
    std::string fill, stroke, width, cap, join, miter_limit, dashes, font, text_mode;
  };

  void Set(std::string& last, std::string operators) {
    // Must not be called between a q and its Q, unless m_state is restored as FollowClip does: the
    // Q would undo the operators while they still counted as written.
    if (last == operators) return;
    m_content += operators;
    last = std::move(operators);
  }
  void FollowClip();
  SDF::Obj* Import(const Img::ImageFile& picture);  // null for one that is damaged: all else is still drawn
  void SetFill(const Meta::Paint& paint);
  void SetLine(const Meta::PathLine& line);
  void SetMix(Mix mix, double opacity = 1);
  const std::string& GetPattern(const Meta::Paint& paint);
  void AppendLetters(FlowFont& font, std::span<const Meta::Letter> letters, double size);

  SDF::Document& m_doc;
  FlowFontCache& m_fonts;
  const Point m_size;
  SDF::ObjHolder m_resources{new SDF::Dict};
  ResourceNames m_names;
  std::string m_content;
  State m_state, m_state_before_clip;
  Meta::ClipChain m_clip, m_wanted_clip;  // what is written, what is in force
  size_t m_clip_work = 0;
  std::map<std::pair<std::shared_ptr<const Meta::Cell>, std::string>, std::string>
      m_patterns;  // names, by their places
};

// A clip only gets smaller. For a wider one, everything begins anew.
void MetafilePage::FollowClip() {
  if (m_clip == m_wanted_clip) return;
  std::vector<const Meta::ClipPart*> parts;
  // Walks from the inmost part outwards until it meets the clip that is written. With A, B written
  // and A, B, C wanted, only C is added. With A, D wanted, the walk reaches the end, and A and D
  // are written anew.
  const Meta::ClipPart* part = m_wanted_clip.get();
  for (; part && part != m_clip.get(); part = part->around.get()) parts.push_back(part);
  const bool goes_on = m_clip && part;
  // Q undoes all that was set since the q, so what is remembered goes back too. At most one q is
  // open for clips, however deep they are, so one saved state is enough.
  if (m_clip && !goes_on) m_content += "Q\n", m_state = m_state_before_clip;
  if (m_wanted_clip && !goes_on) m_content += "q\n", m_state_before_clip = m_state;
  // The parts were gathered from the inside, so taking them from the back writes the outermost
  // first.
  for (; !parts.empty(); parts.pop_back()) {
    const Meta::ClipPart& added = *parts.back();
    // Counts a part again each time it is written, as drawings that switch between clips repeat
    // them and could make the content huge.
    m_clip_work += added.path.Items().size();
    QOX_REQUIRE(m_clip_work <= kMostClipWork, "The metafile has too many clips");
    if (added.box)
      Append(m_content, {added.box->x1, added.box->y1, added.box->x2 - added.box->x1, added.box->y2 - added.box->y1},
             "re");
    else
      AppendPath(m_content, added.path);
    // W clips by the nonzero winding rule, W* by the even-odd rule. The n ends the path without
    // painting it.
    m_content += added.fills_all ? "W n\n" : "W* n\n";
  }
  m_clip = m_wanted_clip;
}

SDF::Obj* MetafilePage::Import(const Img::ImageFile& picture) {
  try {
    return ImportImage(m_doc, picture);
  } catch (const Common::BadAllocException&) {
    // Running out of memory says nothing about the picture, so it is passed on and not taken for
    // damage.
    throw;
  } catch (const Common::Exception&) {
    return nullptr;
  }
}

// Patterns without colours of their own take that of the paint.
const std::string& MetafilePage::GetPattern(const Meta::Paint& paint) {
  const Meta::Cell& cell = *paint.cell;
  std::string place;
  // The place is compared as it would be written, so places that differ only in digits that are
  // left out share a pattern.
  Append(place, paint.cell_place, "");
  // The new entry has an empty name until the last line fills it. References to names stay valid
  // when more patterns come, as a map doesn't move its entries.
  const auto [known, is_new] = m_patterns.try_emplace({paint.cell, std::move(place)});
  if (!is_new) return known->second;
  const SDF::ObjHolder resources(new SDF::Dict);
  std::string content;
  if (cell.picture) {
    if (SDF::Obj* const image = Import(*cell.picture)) {
      resources->PutDict(N::XObject)->Put("I", image);
      // An image fills the unit square with its top at y = 1. This matrix puts the top at 0 and
      // the bottom at the height of the cell, so it is upside down within the cell.
      Append(content, {cell.size.x, 0, 0, -cell.size.y, 0, cell.size.y}, "cm /I Do");
    }
  } else {
    content = "1 w 0 J []0 d\n";
    AppendPath(content, cell.path);
    content += cell.is_line ? "S" : "f";
  }
  SDF::Obj& pattern = AddStream(m_doc, content, *resources, cell.size);
  pattern.PutName(N::Type, N::Pattern);
  pattern.PutNumber("PatternType", 1);
  // Type 1 brings its own colours; type 2 must not set any and gets one from scn, which is why the
  // path above is written without a colour.
  pattern.PutNumber("PaintType", cell.picture ? 1 : 2);
  pattern.PutNumber("TilingType", 1);
  pattern.PutNumber(N::XStep, cell.size.x);
  pattern.PutNumber(N::YStep, cell.size.y);
  pattern.PutMatrix("Matrix", paint.cell_place);
  return known->second = m_names.GetName(N::Pattern, "P", pattern);
}

void MetafilePage::SetFill(const Meta::Paint& paint) {
  if (!paint.cell) return Set(m_state.fill, FormatColor(paint.color, "rg"));
  const std::string& name = GetPattern(paint);
  if (paint.cell->picture) return Set(m_state.fill, "/Pattern cs /" + name + " scn\n");
  // A pattern without colours needs a colour space that names the one its colour is given in.
  SDF::ObjHolder space(new SDF::Array);
  space->PushBackName("Pattern");
  space->PushBackName("DeviceRGB");
  std::string operators = '/' + m_names.GetName(N::ColorSpace, "C", *space) + " cs ";
  operators += FormatColor(paint.color, "");
  // FormatColor ends with a line break even without an operator. The space in its place keeps
  // colour and pattern name together for one scn.
  operators.back() = ' ';
  Set(m_state.fill, operators + '/' + name + " scn\n");
}

void MetafilePage::SetLine(const Meta::PathLine& line) {
  Set(m_state.stroke, FormatColor(line.color, "RG"));
  Set(m_state.width, Format({line.width}, "w"));
  // The enumerators of cap and join are written as they are, so their values have to be the
  // numbers that J and j take.
  Set(m_state.cap, Format({static_cast<double>(line.cap)}, "J"));
  Set(m_state.join, Format({static_cast<double>(line.join)}, "j"));
  // Other joins don't use the limit, so the one written last stays in force and remembered.
  if (line.join == Meta::PathLine::Join::miter) Set(m_state.miter_limit, Format({line.miter_limit}, "M"));
  std::string dashes = "[";
  for (const double dash : line.dashes) AppendNumber(dashes, dash), dashes += ' ';
  Set(m_state.dashes, dashes + "] 0 d\n");
}

void MetafilePage::SetMix(Mix mix, double opacity) {
  // Settings written here aren't part of m_state, so callers open a q first and let the Q take
  // them back.
  if (mix == Mix::copy && opacity == 1) return;
  const SDF::ObjHolder settings(new SDF::Dict);
  if (mix != Mix::copy) settings->PutName(N::BM, mix == Mix::darken ? "Multiply" : "Screen");
  if (opacity != 1) settings->PutNumber("ca", opacity);
  m_content += '/' + m_names.GetExtGStateName(static_cast<const SDF::Dict&>(*settings)) + " gs\n";
}

void MetafilePage::DrawPath(const PathStorage& path, const Meta::PathFill* fill, const Meta::PathLine* line) {
  // At least one of fill and line has to be given. When both are, the mix of the fill holds for
  // the line too.
  const Mix mix = fill ? fill->paint.mix : line->mix;
  FollowClip();
  // Colours and line settings go before the q, so that they outlast the Q and m_state stays true.
  if (fill) SetFill(fill->paint);
  if (line) SetLine(*line);
  if (mix != Mix::copy) m_content += "q\n", SetMix(mix);
  AppendPath(m_content, path);
  // With fill and line this gives B, with a fill alone f, each with a star for the even-odd rule;
  // a line alone gives S.
  if (fill) m_content += line ? 'B' : 'f';
  if (fill && !fill->fills_all) m_content += '*';
  if (!fill) m_content += 'S';
  m_content += mix != Mix::copy ? "\nQ\n" : "\n";
}

void MetafilePage::Write(const Meta::TextLook& look, std::span<const Meta::Letter> letters, const Matrix2D& matrix) {
  constexpr double kLeastSize = 0.001;  // more digits aren't written
  // The root of the determinant is the mean scale: a matrix of 20 0 0 5 gives size 10, and what
  // remains for Tm is 2 0 0 0.5. The lower limit keeps flat matrices from leading to a division by
  // zero.
  const double exact_size = std::sqrt(std::abs(matrix.m_a * matrix.m_d - matrix.m_b * matrix.m_c));
  const double size = std::max(std::round(exact_size / kLeastSize) * kLeastSize, kLeastSize);
  FlowFont& font = m_fonts.Get(look.face);
  // Has to come before the calls of Set, as it may put back m_state.
  FollowClip();
  Set(m_state.fill, FormatColor(look.color, "rg"));
  Set(m_state.text_mode, look.is_made_bold ? "2 Tr\n" : "0 Tr\n");
  // Mode 2 also draws the outlines, in the colour of the text: at size 14 they are 14 / 35 = 0.4
  // wide.
  if (look.is_made_bold) SetLine({look.color, Mix::copy, size * kBoldWidth});
  Set(m_state.font, '/' + m_names.GetName(N::Font, "F", *font.GetFont().GetSDFObj()) + ' ' + Format({size}, "Tf"));
  m_content += "BT\n";
  const double unit = 1 / size;
  // Divides by the rounded size, the same that Tf gets, so that rounding doesn't change how large
  // the letters come out.
  Append(m_content,
         {matrix.m_a * unit, matrix.m_b * unit, matrix.m_c * unit, matrix.m_d * unit, matrix.m_h, matrix.m_v}, "Tm");
  AppendLetters(font, letters, size);
  m_content += "ET\n";
}

// One array, but for letters that readers would take for others: marks around them tell what they stand for.
void MetafilePage::AppendLetters(FlowFont& font, std::span<const Meta::Letter> letters, double size) {
  double pen = 0;  // in thousandths of the font size
  m_content += "[(";
  for (const Meta::Letter& letter : letters) {
    const double ahead = std::round(pen - letter.place * 1000);
    // The number in the array moves the pen back by thousandths of the size. At size 10, with the
    // pen at 500 and a letter at 0.53, ahead is -30, or 0.3 points, so -30 is written and the pen
    // goes to 530. Smaller gaps are left but stay in pen, so they can't add up unnoticed.
    if (std::abs(ahead) * size > kFreedom * 1000) {
      m_content += ')';
      AppendNumber(m_content, ahead);
      m_content += '(';
      pen -= ahead;
    }
    const bool speaks = font.Use(letter.glyph, letter.character);
    if (!speaks) {
      // Characters beyond FFFF take two units of UTF-16. FEFF in front tells readers that the text
      // is in that encoding.
      char16_t units[2];
      size_t count = 0;
      Uni::CodePoint_to_UTF16Nat(letter.character, units, std::size(units), &count);
      m_content += ")]TJ\n/Span<</ActualText<FEFF";
      AppendHex(m_content, {units, count});
      m_content += ">>>BDC\n[(";
    }
    // Letters are written as glyph numbers of two bytes, the higher one first.
    AppendByte(m_content, letter.glyph >> 8 & 0xFF);
    AppendByte(m_content, letter.glyph & 0xFF);
    if (!speaks) m_content += ")]TJ\nEMC\n[(";
    pen += font.GetWidth(letter.glyph);
  }
  m_content += ")]TJ\n";
}

void MetafilePage::DrawPicture(const Meta::Picture& picture, const Matrix2D& matrix, Mix mix, double opacity) {
  SDF::Obj* const image = Import(*picture);
  // A picture that can't be read leaves no trace in the content, not even its clip.
  if (!image) return;
  image->PutBool("Interpolate", true);
  if (SDF::Obj* const mask = image->FindObj("SMask")) mask->PutBool("Interpolate", true);
  FollowClip();
  m_content += "q\n";
  SetMix(mix, opacity);
  Append(m_content, matrix, "cm");
  m_content += '/' + m_names.GetName(N::XObject, "I", *image) + " Do\nQ\n";
}

bool MetafilePage::ShowDocument(std::span<const uint8_t> pdf_file) {
  try {
    const PDFDoc stored = PDFDoc::CreateFromBuffer(pdf_file.data(), pdf_file.size());
    // Only a single page can stand for the whole drawing. With false, nothing has been added to
    // the content.
    if (stored.GetPageCount() != 1) return false;
    const Page page = stored.GetPage(1);
    PDFDoc target{RefPtr<SDF::Document>(&m_doc)};
    const SDF::Obj& form = CreatePageForm(page, target);
    m_content += "q\n";
    // Stretches the page to the size of the metafile, each direction by itself: 600 by 800 shown
    // at 300 by 200 gets the factors 0.5 and 0.25.
    Append(m_content, {m_size.x / page.GetPageWidth(), 0, 0, m_size.y / page.GetPageHeight(), 0, 0}, "cm");
    m_content += '/' + m_names.GetName(N::XObject, "X", form) + " Do\nQ\n";
    return true;
  } catch (const Common::BadAllocException&) {
    throw;
  } catch (const Common::Exception&) {
    return false;
  }
}

SDF::Obj& MetafilePage::End() {
  // Closes the q that FollowClip leaves open while a clip is written. Nothing may be drawn after
  // this.
  if (m_clip) m_content += "Q\n";
  SDF::Obj& form = AddStream(m_doc, m_content, *m_resources, m_size);
  form.PutName(N::Type, N::XObject);
  form.PutName(N::Subtype, N::Form);
  return form;
}

}  // namespace

ImportedDrawing ImportMetafile(SDF::Document& doc, std::vector<uint8_t> file, FlowFontCache& fonts,
                               FT::FreeTypeLibrary& library) {
  const Meta::MetafileDrawing drawing(std::move(file));
  MetafilePage page(doc, fonts, drawing.GetSize());
  // Must be finished before End, which takes the content and resources as they are then.
  drawing.Draw(page, library);
  return {page.End(), drawing.GetSize()};
}

}  // namespace qox::PDF
