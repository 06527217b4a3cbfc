/*
 * Turns elements into the operators of a content stream and stores the result on a page, in a
 * given stream or in a new one. A Begin goes through Start, which drops what an unfinished run
 * left; operators then go through m_out into m_buffer, and End encodes the buffer and stores it
 * with its resources. In between, m_states follows the graphics state that the written operators
 * lead to, and m_names gives the names under which resources are used. Elements can be written
 * only between a Begin and End. On a page, unless its content is replaced, the " q" from Begin and
 * the " Q " from End enclose what is written.
 */
#include "pdf/content/ElementWriter.h"

#include "base/core/Exception.h"
#include "io/codecs/Codecs.h"
#include "pdf/content/BorrowedResources.h"
#include "pdf/content/EnclosedContent.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

using SDF::N;

// Unless the user has chosen another one. The usual level makes content 3 % smaller, but takes twice the time.
constexpr int kContentLevel = 4;

// Content that was written over is enclosed, so that it can't disturb what lies above: [" q " old " Q " new ...]. Marks
// on the first and the last stream say so.
bool IsEnclosed(const SDF::Obj* contents) {
  // The shortest enclosed content has four streams: " q ", one old stream, " Q " and one new one.
  // The last stream has to carry its mark too, so a page to which an unmarked stream was appended
  // later counts as not enclosed, and its content is enclosed again.
  if (!contents || !contents->IsArray() || contents->Size() < 4) return false;
  return SDF::FindLive(contents->GetAt(0), N::_q) && SDF::FindLive(contents->GetAt(contents->Size() - 1), N::_qQ);
}

// The operator comes with blanks on both sides because the streams of a page are read as one:
// without them it could run together with the last token before or the first one after. The mark
// is an entry in the stream's dictionary, where IsEnclosed looks for it.
SDF::Obj* CreateMark(SDF::Document& doc, StringRef op, N mark) {
  SDF::Obj* stream = doc.CreateIndirectStream(op.data(), op.size(), nullptr);
  stream->PutBool(mark, true);
  return stream;
}

}  // namespace

// Leaves m_given alone, since Begin for a page may just have filled it and the resources passed
// here may be that very object. The fields for a page or a target are cleared, so callers set them
// after this call.
void ElementWriter::Start(SDF::Document& doc, bool compress, SDF::Obj& resources, bool reuse_names) {
  m_doc = &doc;
  m_page = m_target = nullptr;
  m_replaced = nullptr;
  m_compresses = compress;
  m_names.Begin(doc, resources, reuse_names);
  // The window goes back before the buffer is emptied, so that nothing of an unfinished run can
  // end up in the new content.
  m_out.ReturnWindow();
  m_buffer.Reset();
  m_states.Reset({});
  m_queued.reset();
  m_text.clear();
  m_balanced.reset();
}

void ElementWriter::Begin(const Page& page, ContentPlacement placement, bool upright, bool compress,
                          SDF::Obj* resources) {
  SDF::Obj* dictionary = page.GetSDFObj();
  QOX_REQUIRE_AS("m_page", dictionary, "%s", "");
  QOX_REQUIRE(dictionary->GetDoc(), "The page belongs to no document");
  SDF::Document& doc = dictionary->RequireDoc();
  EnclosedContent old;
  // Only an overlay comes after the old content and can suffer from what that leaves open. An
  // underlay comes first, and a replacement has no old content beside it.
  if (placement == ContentPlacement::overlay && !IsEnclosed(page.GetContents())) old = PrepareToEnclose(page);

  // The page gets new resources at the end: until then, somebody may read its old content.
  const SDF::Obj* const old_resources = page.FindInheritedAttribute(N::Resources);
  const bool are_given = resources;
  m_given.reset();
  if (resources) {
    // A direct dictionary that isn't the page's own is part of some other object, so a clone is
    // used and names are added to that. Indirect ones, and the page's own, are used as they are.
    if (!resources->IsIndirect() && dictionary->FindObj(N::Resources) != resources) {
      m_given.reset(resources->Clone());
      resources = m_given.get();
    }
  } else if (placement == ContentPlacement::replacement) {
    resources = doc.CreateIndirectDict();
  } else {
    resources = page.FindInheritedAttribute(N::Resources);
    // A page without usable resources gets an empty dictionary at once, so m_changes_resources can
    // stay false and End has nothing to exchange.
    if (!resources || !resources->IsDict()) resources = dictionary->Put(N::Resources, doc.CreateIndirectDict()).Value();
  }
  Start(doc, compress, *resources, are_given);
  m_page = dictionary;
  m_placement = placement;
  m_changes_resources = are_given || placement == ContentPlacement::replacement;
  // Set only when the page really loses its former resources. KeepResources and End then pass them
  // on to what still depends on them.
  if (placement == ContentPlacement::replacement && old_resources != resources) m_replaced = old_resources;

  m_balanced = std::move(old.balanced);
  // Closes what the old content leaves open, before anything of the new one. If the old has two
  // "q" too many, the " Q " behind it ends only the enclosing group, so two more are written here.
  // Only then comes the new content's own " q".
  for (; old.open_marks > 0; --old.open_marks) WriteOperator(" EMC");
  for (; old.open_groups > 0; --old.open_groups) WriteOperator(" Q");
  if (placement != ContentPlacement::replacement) WriteOperator(" q");
  // Elements are placed on the page as seen, so the inverse of the default matrix leads back to
  // the page's own space. It is written without telling m_states, whose transform therefore counts
  // from the upright space. An identity matrix is left out.
  const Matrix2D to_page = upright ? page.GetDefaultMatrix().Inverse() : Matrix2D();
  if (to_page != Matrix2D()) WriteMatrix(to_page, " cm");
}

void ElementWriter::Begin(SDF::Document& doc, bool compress, SDF::Obj* resources) {
  // Names are reused only when the caller gave resources; a new dictionary has none. End puts a
  // copy of the dictionary on the stream.
  Start(doc, compress, resources ? *resources : *doc.CreateIndirectDict(), resources);
}

// The stream keeps its old data until End, which replaces them in one step, so the content can
// still be read while the new one is written.
void ElementWriter::BeginOnObj(SDF::Obj& stream, bool compress, SDF::Obj* resources) {
  QOX_REQUIRE(stream.IsStream(), "Content needs a stream");
  SDF::Document& doc = stream.RequireDoc();
  Start(doc, compress, resources ? *resources : *doc.CreateIndirectDict(), resources);
  m_target = &stream;
}

SDF::Obj* ElementWriter::End() {
  QOX_REQUIRE_AS("m_doc", m_doc, "No content is being written");
  // Waiting text has to go out before the closing " Q ", or it would stand outside the group and
  // its state.
  Flush();
  if (m_page && m_placement != ContentPlacement::replacement) m_out.WriteString(" Q ");
  m_out.ReturnWindow();
  std::unique_ptr<Filters::Filter> encoder;
  const int level = Filters::GetDefaultFlateCompressionLevel();
  // A negative default means that no level was chosen, and kContentLevel is used. Without an
  // encoder the data are stored as they are.
  if (m_compresses) encoder = std::make_unique<Filters::FlateEncode>(nullptr, level < 0 ? kContentLevel : level);
  SDF::Obj* content = m_target;
  if (content)
    content->SetStreamData(m_buffer.GetBuffer(), m_buffer.Count(), std::move(encoder));
  else
    content = m_doc->CreateIndirectStream(m_buffer.GetBuffer(), m_buffer.Count(), std::move(encoder));
  SDF::Obj* resources = m_names.GetResources();
  if (m_page) {
    // m_replaced may be the very entry that the next step overwrites, so it has to be used before.
    if (m_replaced) KeepForLooks(*m_page, *m_replaced);
    if (m_changes_resources && m_page->FindObj(N::Resources) != resources) m_page->PutCopy(N::Resources, *resources);
    PutOnPage(*content);
  } else if (content->FindObj(N::Resources) != resources) {
    content->PutCopy(N::Resources, *resources);
  }
  // From here on, writing an element or calling End again is an error until the next Begin.
  m_doc = nullptr;
  m_queued.reset();
  return content;
}

// The page gets an array of its own, unless it has one: others may share the old one.
void ElementWriter::PutOnPage(SDF::Obj& content) {
  SDF::Obj* const old = SDF::FindLive(m_page, N::Contents);
  // A missing entry, an empty array and anything that is neither stream nor array count as no
  // content. The new stream then becomes the entry itself, without array or marks.
  const bool is_empty = !old || !(old->IsStream() || (old->IsArray() && old->Size() > 0));
  if (is_empty || m_placement == ContentPlacement::replacement) {
    m_page->Put(N::Contents, &content);
    return;
  }
  const bool encloses = m_placement == ContentPlacement::overlay && !IsEnclosed(old);
  if (m_placement == ContentPlacement::overlay) {
    // The new stream will be the last one, so it carries the closing mark that IsEnclosed looks
    // for.
    content.PutBool(N::_qQ, true);
    // The old content is enclosed already and each overlay has its own "q" and "Q", so appending
    // is enough. That is done in place only for a direct array, which belongs to this page alone.
    if (!encloses && !m_balanced && old->IsArray() && !old->IsIndirect()) {
      old->PushBack(&content);
      return;
    }
  }
  // For a single old stream, an overlay gives [" q ", old, " Q ", new] and an underlay [new, old].
  // When Begin got a balanced version of the old content, that one stream stands in for all the
  // old ones.
  SDF::ObjHolder streams(new SDF::Array);
  if (m_placement == ContentPlacement::underlay) streams->PushBack(&content);
  if (encloses) streams->PushBack(CreateMark(*m_doc, " q ", N::_q));
  if (m_balanced)
    streams->PushBack(m_doc->CreateIndirectStream(m_balanced->data(), m_balanced->size(),
                                                  std::make_unique<Filters::FlateEncode>(nullptr)));
  else if (old->IsStream())
    streams->PushBackCopy(*old);
  else
    for (size_t i = 0; i < old->Size(); ++i) streams->PushBackCopy(*old->GetAt(i));
  if (encloses) streams->PushBack(CreateMark(*m_doc, " Q ", N::_Q));
  if (m_placement == ContentPlacement::overlay) streams->PushBack(&content);
  m_page->Put(N::Contents, std::move(streams));
}

// Blanks go only between numbers, since the operator brings its own: two numbers and " m" become
// "x y m" and a carriage return.
void ElementWriter::Write(std::initializer_list<double> numbers, const char* op) {
  bool is_first = true;
  for (const double number : numbers) {
    if (!std::exchange(is_first, false)) m_out.WriteUChar(' ');
    WriteNumber(number);
  }
  WriteOperator(op);
}

void ElementWriter::WriteMatrix(const Matrix2D& m, const char* op) {
  Write({m.m_a, m.m_b, m.m_c, m.m_d, m.m_h, m.m_v}, op);
}

void ElementWriter::WriteResource(N category, const char* prefix, const SDF::Obj& resource, const char* op) {
  // The name is fetched before the slash is written, so that a failure leaves no half operator
  // behind. The operator has to bring both its blank and its carriage return.
  const std::string name = m_names.GetName(category, prefix, resource);
  m_out.WriteUChar('/');
  m_out.WriteString(name);
  m_out.WriteString(op);
}

// m_states learns nothing of these operators. They should leave the graphics state as it was,
// because later elements are written as differences from the state that is known here.
void ElementWriter::WriteBuffer(StringRef operators) { m_out.WriteString(operators); }

// A text array is one element with several runs: NextTextArrayRun moves it on to the next, and
// each is written in turn. For other elements the first pass is all.
void ElementWriter::WriteElement(Element& element) {
  QOX_REQUIRE_AS("m_doc", m_doc, "No content is being written");
  WriteOne(element, true);
  while (element.NextTextArrayRun()) WriteOne(element, false);
}

void ElementWriter::WriteOne(Element& element, bool is_first_of_array) {
  const Element::Type type = element.GetType();
  // "Q" discards whatever the group has set, so changes in front of it would have no effect;
  // queued ones are dropped for the same reason.
  if (type == Element::e_group_end)
    m_queued.reset();
  else
    WriteGState(element, false);
  if (type == Element::e_text) return AddText(element, is_first_of_array);
  Flush();
  switch (type) {
    case Element::e_path:
      return WritePath(element);
    case Element::e_text_begin:
      // "BT" sets the line matrix back to identity, and m_line follows. The pen is taken from the
      // element, so that later places can be counted from the beginning of the line.
      m_line = {};
      m_line_shift = {};
      element.GetCurrentPoint(m_line_pen.x, m_line_pen.y);
      return WriteOperator("BT");
    case Element::e_text_new_line: {
      double dx = 0, dy = 0;
      element.GetNewTextLineOffset(dx, dy);
      element.GetCurrentPoint(m_line_pen.x, m_line_pen.y);
      return StartTextLine(dx, dy);
    }
    case Element::e_text_end:
      return WriteOperator("ET");
    case Element::e_image:
      return WriteResource(N::XObject, "Im", *element.GetXObject(), " Do\r");
    case Element::e_form:
      return WriteForm(*element.GetXObject());
    case Element::e_shading:
      return WriteResource(N::Shading, "Sh", *element.GetXObject(), " sh\r");
    case Element::e_inline_image:
      return WriteInlineImage(element);
    case Element::e_group_begin:
      // Push and Pop go along with "q" and "Q". Without them, the next element would be compared
      // with a state that the reader of the content no longer has.
      m_states.Push();
      return WriteOperator("q");
    case Element::e_group_end:
      m_states.Pop();
      return WriteOperator("Q");
    case Element::e_marked_content_begin:
      return WriteMark(element, " BMC", " BDC");
    case Element::e_marked_content_point:
      return WriteMark(element, " MP", " DP");
    case Element::e_marked_content_end:
      return WriteOperator("EMC");
    case Element::e_null:
    case Element::e_text:
      break;
  }
}

void ElementWriter::WritePlacedElement(Element& element) {
  QOX_REQUIRE_AS("m_doc", m_doc, "No content is being written");
  // Text that waits belongs in front of the group. If it were written after the "q", its changes
  // of state would be lost at the "Q".
  Flush();
  WriteOperator("q");
  m_states.Push();
  const auto close = [this] {
    WriteOperator("Q");
    m_states.Pop();
  };
  try {
    WriteElement(element);
    // The element's own text must be written before the group closes.
    Flush();
  } catch (...) {  // later content isn't to stand where this element would have
    m_text.clear();
    close();
    throw;
  }
  close();
}

void ElementWriter::WritePath(const Element& path) {
  const std::span<const double> points = path.GetPathPoints();
  size_t needed = 0;
  // The points are counted first, so that the loop below can read them without checks and a
  // damaged path fails before any of it is written.
  for (const uint8_t code : path.GetPathTypes()) needed += static_cast<size_t>(GetPointNumbers(code));
  QOX_REQUIRE(points.size() >= needed, "Corrupted path data.");
  const double* p = points.data();
  Point pen{};
  for (const uint8_t code : path.GetPathTypes()) {
    const auto count = static_cast<size_t>(GetPointNumbers(code));
    switch (code) {
      case e_moveto:
        Write({p[0], p[1]}, " m");
        break;
      case e_lineto:
        Write({p[0], p[1]}, " l");
        break;
      case e_cubicto:
        Write({p[0], p[1], p[2], p[3], p[4], p[5]}, " c");
        break;
      case e_conicto: {  // content has only cubic curves
        // The cubic's control points lie two thirds of the way from each end to the conic's one.
        // With start 0, control 6 and end 6, they are 4 and 6. The start is the pen, which is why
        // the loop keeps track of it.
        const auto towards = [&](double end, double control) { return end + 2 * (control - end) / 3; };
        Write({towards(pen.x, p[0]), towards(pen.y, p[1]), towards(p[2], p[0]), towards(p[3], p[1]), p[2], p[3]}, " c");
        break;
      }
      case e_rect:
        Write({p[0], p[1], p[2], p[3]}, " re");
        break;
      case e_closepath:
        WriteOperator("h");
        break;
      default:
        break;
    }
    // The last two numbers of a rectangle are its width and height, so the pen goes to its corner,
    // the first two.
    if (code == e_rect)
      pen = {p[0], p[1]};
    else if (count > 0)
      pen = {p[count - 2], p[count - 1]};
    p += count;
  }
  // The clipping operator has to stand between the path and the operator that paints it. A path
  // that only clips is ended with "n", which paints nothing.
  if (path.IsClippingPath()) WriteOperator(path.IsClipWindingFill() ? "W" : "W*");
  const bool winding = path.IsWindingFill();
  if (path.IsFilled())
    WriteOperator(path.IsStroked() ? (winding ? "B" : "B*") : (winding ? "f" : "f*"));
  else
    WriteOperator(path.IsStroked() ? "S" : "n");
}

void ElementWriter::WriteMark(const Element& mark, const char* plain_op, const char* op_with_properties) {
  const SDF::Obj* properties = mark.GetMCPropertyDict();
  std::string name;
  // Properties that belong to a document are named in the resources; others are written out in
  // place. The name is fetched before the tag goes out, so that a failure can't leave half an
  // operator.
  if (properties && properties->GetDoc()) name = '/' + m_names.GetName(N::Properties, "Pr", *properties);
  if (const SDF::Obj* tag = mark.GetMCTag())
    tag->Write(m_out);
  else
    m_out.WriteString("/null");
  if (!properties) return WriteOperator(plain_op);
  m_out.WriteUChar(' ');
  if (name.empty())
    properties->Write(m_out);
  else
    m_out.WriteString(name);
  WriteOperator(op_with_properties);
}

// Forms and Type 3 fonts without resources use those of their page, which loses them.
void ElementWriter::KeepResources(SDF::Obj& content) {
  // The copy goes into the form or font itself. One that has resources of its own is left as it
  // is, and so is everything while the page keeps its resources.
  if (m_replaced && !content.FindObj(N::Resources)) content.PutCopy(N::Resources, *m_replaced);
}

void ElementWriter::WriteForm(SDF::Obj& form) {
  KeepResources(form);
  WriteResource(N::XObject, "Fm", form, " Do\r");
}

void ElementWriter::WriteInlineImage(const Element& image) {
  // What can fail comes first.
  const bool is_mask = image.IsImageMask();
  const SDF::Obj* space = nullptr;
  ColorSpace color_space;
  std::string space_name;
  if (!is_mask) {
    color_space = image.GetImageColorSpace();
    space = color_space.GetSDFObj();
    // A colour space that belongs to a document is used by name, any other is written out in the
    // image's dictionary. A mask has none.
    if (space && space->GetDoc()) space_name = '/' + m_names.GetName(N::ColorSpace, "CS", *space);
  }
  const std::unique_ptr<Filters::Filter> samples = image.GetImageData();

  WriteOperator("BI");
  m_out.WriteString("/W ");
  m_out.WriteInt32(image.GetImageWidth());
  m_out.WriteString("/H ");
  m_out.WriteInt32(image.GetImageHeight());
  m_out.WriteString("/BPC ");
  m_out.WriteInt32(image.GetBitsPerComponent());
  if (space) {
    m_out.WriteString("/CS ");
    if (space_name.empty())
      space->Write(m_out);
    else
      m_out.WriteString(space_name);
    m_out.WriteUChar('\r');
  }
  if (const SDF::Obj* decode = image.GetDecodeArray()) {
    m_out.WriteString("/D ");
    decode->Write(m_out);
    m_out.WriteUChar('\r');
  }
  if (is_mask) WriteOperator("/IM true");
  if (image.IsImageInterpolate()) WriteOperator("/I true");
  // As unsigned numbers, negative values become large, so one comparison leaves out everything but
  // the four intents that have names.
  if (const auto intent = static_cast<uint32_t>(image.GetImageRenderingIntent()); intent < 4) {
    m_out.WriteString("/Intent /");
    WriteOperator(GetRenderingIntentName(static_cast<RenderingIntent>(intent)));
  }
  // No filter is named in the dictionary, so readers take the bytes that follow as plain samples.
  // The carriage return after "ID" is the one separator before them, and another one parts them
  // from "EI".
  WriteOperator("ID");
  if (samples) {
    Filters::FilterReader reader(*samples);
    m_out.WriteFilter(reader);
  }
  WriteOperator("\rEI");
}

}  // namespace qox::PDF
