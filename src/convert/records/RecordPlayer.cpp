/*
 * Plays recorded drawings into a PDF. Blocks are unpacked one after the other and their records go
 * to Play, which changes the state kept here (pen, paint, open groups, pending links and comments)
 * or draws through m_output. Path steps are gathered until a record of another sort needs the path
 * drawn. Comments are collected along the way and put into the document after its end, when the
 * areas of all pages are known.
 */
#include "convert/records/RecordPlayer.h"

#include <algorithm>

#include "base/text/Unicode.h"
#include "base/values/JSONValue.h"
#include "convert/flow/FlowConversion.h"
#include "convert/records/RecordedComment.h"
#include "convert/records/RecordedPaths.h"
#include "convert/records/RecordedPicture.h"
#include "convert/records/RecordedTags.h"
#include "convert/records/RecordedText.h"

namespace qox::PDF {
namespace {

using Layout::Vec;

// 612 by 792 points, in units of 1/40 point.
constexpr Vec kLetterPaper{24480, 31680};
constexpr Layout::Unit kLargestPage = 14400 * 40;

class RecordPlayer {
public:
  RecordPlayer(const PDFDoc& doc, RunInfo& info, StringRef blocks)
      : m_doc(doc), m_blocks(blocks), m_output(doc, info), m_text(info, m_output), m_tags(m_output) {}

  void Play() {
    try {
      for (StringRef blocks = m_blocks; const auto records = TakeRecordBlock(blocks);) PlayBlock(*records);
    } catch (const BadRecord&) {
      // The document has what came before the damage.
    }
    // The last page is still open if the drawing broke off or has no end_page. Closing it also
    // stores its comment areas, which AddComments needs.
    EndPage();
    m_output.EndDocument();
    AddComments();
  }

private:
  void PlayBlock(StringRef records) {
    while (!records.empty()) {
      const auto record = DrawingRecord::Take(records);
      // Bytes are left but make no whole record. The records before them have already been played.
      if (!record) throw BadRecord();
      Play(*record);
    }
  }

  void Play(const DrawingRecord& record);
  void BeginPage(Vec size);
  void EndPage();
  // The output moves by differences. If it was told (100, 50) and the place is (130, 90), it moves
  // by (30, 40) and (130, 90) is remembered.
  void MoveOutput(Vec place) { m_output.MoveBy(place - std::exchange(m_told_pen, place)); }
  void DrawPath();
  void DrawGlyphs(const DrawingRecord& record);
  void ObeyMarker(StringRef text);
  void BeginTag(StringRef text);
  void AddComments();
  uint32_t CountPages();

  // Clips and transforms lie in each other. Who ends one ends those in it; the clip of the page has no name.
  struct Group {
    std::string name;
    bool is_clip;
  };
  void BeginClip(StringRef name, StringRef path);
  void BeginTransform(const DrawingRecord& record);
  void EndGroup(StringRef name);
  void EndLastGroup();

  const PDFDoc& m_doc;
  const StringRef m_blocks;
  // Must stay before m_text and m_tags: they are given a reference to it when they are made, and
  // members are made in this order.
  FlowToPDFStream m_output;
  RecordedText m_text;
  RecordedPaths m_paths;
  std::optional<uint32_t> m_num_pages;  // of the whole drawing, once somebody has asked
  bool m_has_page = false;
  // m_pen is where the records have moved to, m_told_pen where the output is. They differ until
  // MoveOutput is called.
  Vec m_pen, m_told_pen;
  std::vector<Group> m_groups;
  RecordedTags m_tags;
  std::optional<Layout::LinkTarget> m_link;          // of the text that follows
  std::optional<Layout::LinkTarget> m_picture_link;  // of the next picture
  std::optional<std::string> m_page_count;           // the next glyphs stand for this text

  std::map<int32_t, Layout::Comment> m_comments;
  std::vector<FlowToPDFStream::CommentAreas> m_commented;  // by pages
  std::optional<int32_t> m_comment;                        // that the next area belongs to
};

// The page before is closed first, so it is complete even if the size of the new one is refused.
void RecordPlayer::BeginPage(Vec size) {
  EndPage();
  if (size.x <= 0 || size.y <= 0 || size.x > kLargestPage || size.y > kLargestPage) throw BadRecord();
  m_output.BeginPage(size);
  m_pen = m_told_pen = {};
  m_has_page = true;
}

// Does nothing without an open page, so it may be called at any time. The waiting path is drawn
// first, while the clips and transforms it lies in are still open.
void RecordPlayer::EndPage() {
  if (!m_has_page) return;
  DrawPath();
  while (!m_groups.empty()) EndLastGroup();
  m_tags.EndAll();
  m_output.EndPage();
  m_commented.push_back(m_output.TakeCommentAreas());
  m_has_page = false;
}

void RecordPlayer::DrawPath() {
  Vec begin;
  const auto shape = m_paths.Take(begin);
  if (!shape) return;
  MoveOutput(begin);
  m_output.AddShape(shape);
}

void RecordPlayer::Play(const DrawingRecord& record) {
  const RecordKind kind = record.kind;
  // Refused before anything else, so such a record doesn't open an empty page.
  if (kind == RecordKind::callback || kind == RecordKind::nested_buffer || kind == RecordKind::note) throw BadRecord();
  if (kind == RecordKind::begin_page) return BeginPage(record.GetOffset(0));
  if (kind == RecordKind::end_page) return EndPage();
  if (kind == RecordKind::resource) {  // a name and a font file, each with zeros up to whole units
    // A name of 5 bytes fills 8, so the font file begins at 8 + 8 = 16. The sum is made in size_t,
    // and GetBytes refuses what lies outside.
    const auto name_size = record.Get<uint32_t>(0), file_size = record.Get<uint32_t>(4);
    return m_text.AddFont(record.GetBytes(8, name_size),
                          record.GetBytes(8 + (size_t{name_size} + 7) / 8 * 8, file_size));
  }
  if (kind == RecordKind::text_style) return m_text.SetStyle(record);
  if (kind == RecordKind::font) return m_text.SetFont(record);
  // The steps gathered so far belong to the old paint, so they are drawn before it changes.
  if (RecordedPaths::IsPaint(kind)) {
    DrawPath();
    return m_paths.SetPaint(record, m_pen);
  }
  // A negative number gives an empty name.
  const auto get_name = [&] { return record.GetBytes(0, static_cast<size_t>(std::max(record.number, 0))); };
  const auto get_text = [&] { return Uni::IsStrictUTF8(get_name()) ? get_name() : throw BadRecord(); };
  if (kind == RecordKind::marker && !m_has_page) return ObeyMarker(get_text());  // it speaks of the document
  // Anything drawn before the first begin_page, or after an end_page, gets a page of its own.
  if (!m_has_page) BeginPage(kLetterPaper);
  // Returns without drawing, so that the steps that follow join the same path.
  if (RecordedPaths::IsPath(kind)) return m_paths.AddStep(record, m_pen);
  DrawPath();
  MoveOutput(m_pen);
  switch (kind) {
    case RecordKind::glyphs:
      return DrawGlyphs(record);
    case RecordKind::image:
      // If no picture can be read, a waiting link stays for the next one.
      if (auto picture = ReadRecordedPicture(record)) {
        picture->blend = m_paths.GetBlend();
        m_output.AddPicture(*picture);
        if (m_picture_link) m_output.AddLink(picture->area, *std::exchange(m_picture_link, {}));
      }
      return;
    case RecordKind::marker:
      return ObeyMarker(get_text());
    case RecordKind::bounding_box: {
      constexpr int32_t commented = 16;
      const Vec corner = record.GetOffset(0), size = record.GetOffset(8);
      // The box counts only with this number and after a marker that named a comment. The id is
      // used up by it.
      if (record.number == commented && m_comment)
        m_output.AddCommented({corner.x, corner.y, size.x, size.y}, *std::exchange(m_comment, {}));
      return;
    }
    case RecordKind::begin_tag:
      return BeginTag(get_text());
    case RecordKind::end_tag:
      return m_tags.End(RecordedTag(get_text()).key);
    case RecordKind::page_clip:
      // A page has one clip at a time: the old one ends, with all groups opened in it, before the
      // new one begins. A record without data only ends it.
      EndGroup({});
      return record.data.empty() ? void() : BeginClip({}, record.data);
    case RecordKind::begin_clip: {
      // With a name of 3 bytes the path begins at 8 + 8 = 16. Its length is told in units, so 4
      // means 32 bytes.
      const auto name_size = record.Get<uint32_t>(0);
      const size_t path = 8 + (size_t{name_size} + 7) / 8 * 8;
      return BeginClip(record.GetBytes(8, name_size), record.GetBytes(path, record.Get<uint32_t>(4) * size_t{8}));
    }
    case RecordKind::begin_transform:
      return BeginTransform(record);
    case RecordKind::end_clip:
    case RecordKind::end_transform:
      return EndGroup(get_name());
    default:
      return;  // what only layout needs
  }
}

// The characters' places, or an address, which means nothing here.
void RecordPlayer::DrawGlyphs(const DrawingRecord& record) {
  constexpr int32_t address = 3;  // the size of a record that has one
  if (record.number <= address) throw BadRecord();
  const std::optional<Matrix2D> turn = m_text.GetTurn();
  if (turn) m_output.BeginTransform(*turn);
  // The text replaces the glyphs of this one record, which were laid out before the count was
  // known.
  if (m_page_count) {
    m_text.DrawText(*std::exchange(m_page_count, {}));
  } else {
    const Layout::Area area = m_text.DrawGlyphs(record);
    if (m_link) m_output.AddLink(area, *m_link);
  }
  if (turn) m_output.EndTransform();
}

// Each prefix is cut off when it matches, so the text left is the marker's value. Unknown markers
// do nothing.
void RecordPlayer::ObeyMarker(StringRef text) {
  if (text.ConsumePrefix("{{URL}}") || text.ConsumePrefix("{{REF}}")) {
    m_link = text.ToStdString();
  } else if (text.ConsumePrefix("{{URL_END}}") || text.ConsumePrefix("{{REF_END}}")) {
    m_link.reset();
  } else if (text.ConsumePrefix("{{ImageURI}}")) {
    m_picture_link = text.ToStdString();
  } else if (text.ConsumePrefix("{{comment_bb}}")) {
    int32_t id = 0;
    // Forgotten first, so an id that can't be read doesn't leave the last one in force.
    m_comment.reset();
    if (text.ParseInt32(&id)) m_comment = id;
  } else if (text.ConsumePrefix("{{comment}}")) {
    ReadRecordedComment(text, m_comments);
  } else if (text.ConsumePrefix("{{version}}")) {
    m_output.SetLayoutVersion(text);
  } else if (text.ConsumePrefix("{{lang}}")) {
    PutInfo({.language = text.ToStdString()}, m_doc);
  } else if (text.ConsumePrefix("{{metadata}}")) {
    uint32_t offset = 0;
    const char* error = "";
    const JSONValue values = JSONValue::ParseJSON(text, &offset, &error);
    if (values.GetType() != JSONValue::eDict) return;
    const auto get = [&](const char* key) { return values.Get(key).GetString(); };
    std::string keywords;
    const JSONValue list = values.Get("keywords");
    for (uint32_t i = 0; i < list.ArraySize(); ++i)
      keywords += (keywords.empty() ? "" : ", ") + list.GetAt(i).GetString();
    PutInfo({get("title"), get("author"), get("subject"), std::move(keywords)}, m_doc);
  } else if (text.ConsumePrefix("{{NumberOfPages") && text.ConsumeSuffix("}}")) {
    int32_t more = 0;  // than there are
    const auto [shown, number] = text.SplitAtChar(',');
    number.ParseInt32(&more);
    // With 5 pages and -1 behind the comma, the text is "4". The sum has 64 bits, so it can't
    // overflow.
    m_page_count = std::to_string(int64_t{CountPages()} + more);
  }
}

// Each page may tell how many there are, so they are counted once.
uint32_t RecordPlayer::CountPages() {
  if (m_num_pages) return *m_num_pages;
  uint32_t& count = m_num_pages.emplace(0);
  for (StringRef blocks = m_blocks; const auto block = TakeRecordBlock(blocks);)
    for (StringRef records = *block; const auto record = DrawingRecord::Take(records);)
      count += record->kind == RecordKind::begin_page;
  return count;
}

// With a # it is a place that links lead to, a heading or a bookmark.
void RecordPlayer::BeginTag(StringRef text) {
  const RecordedTag tag(text);
  const bool is_anchor = tag.marker == '#';
  if (is_anchor) {
    uint32_t level = 0;
    StringRef name = tag.name;
    // "H2" is a heading of level 2, passed on as 1 since the output counts from 0. "H" and "H0"
    // are plain places.
    const bool is_heading = name.ConsumePrefix("H") && name.ParseUInt32(&level) && level > 0;
    // A heading leaves the title out here, as AddHeading brings it.
    m_output.AddAnchor(tag.place.ToStdString(), is_heading ? "" : tag.title.ToStdString());
    if (is_heading && !tag.title.empty()) m_output.AddHeading(level - 1, tag.title.ToStdString());
  }
  if (!is_anchor || tag.name != "NonStruct") m_tags.Begin(tag);
}

void RecordPlayer::AddComments() {
  CommentAnnots annots(m_comments);
  // EndPage adds one entry for each page, even without comments, so the index is the number of the
  // page.
  for (uint32_t page = 0; page < m_commented.size(); ++page) annots.AddPage(page, m_commented[page]);
  PDFDoc doc = m_doc;
  annots.PutInto(doc);
}

void RecordPlayer::BeginClip(StringRef name, StringRef path) {
  const Layout::Shape shape = ReadClip(path, m_pen);
  // No group is opened for an empty clip. The record that ends it then finds no such name, and
  // EndGroup ignores it.
  if (shape.steps.empty()) return;
  m_output.BeginClip(shape);
  m_groups.push_back({name.ToStdString(), true});
}

void RecordPlayer::BeginTransform(const DrawingRecord& record) {
  double values[6];
  for (size_t i = 0; i < 6; ++i) {
    values[i] = record.Get<double>(i * 8);
    // Written as a negation so that it refuses NaN, too.
    if (!(std::abs(values[i]) <= Layout::kMostUnits)) throw BadRecord();
  }
  // Six numbers of 8 bytes have been read, so the data has at least 48 and the difference can't
  // wrap. The zeros that fill the last unit are cut off, or the name would never match that of the
  // end record.
  StringRef name = record.GetBytes(48, record.data.size() - 48);
  while (!name.empty() && name[name.size() - 1] == '\0') name = name.SubView(0, name.size() - 1);
  m_output.BeginTransform({values[0], values[1], values[2], values[3], values[4], values[5]});
  m_groups.push_back({name.ToStdString(), false});
}

void RecordPlayer::EndGroup(StringRef name) {
  // Without this check, an unknown name would close all groups and then read the last of an empty
  // list.
  if (!std::ranges::count(m_groups, name.View(), &Group::name)) return;
  // The last group is closed after each look at its name. With a, b and c open, ending b closes c,
  // then b, and a stays.
  for (bool is_last = false; !is_last; EndLastGroup()) is_last = m_groups.back().name == name.View();
}

void RecordPlayer::EndLastGroup() {
  m_groups.back().is_clip ? m_output.EndClip() : m_output.EndTransform();
  m_groups.pop_back();
}

}  // namespace

PDFDoc CreateFromDrawingRecords(StringRef blocks) {
  PDFDoc doc;
  RunInfo info;
  RecordPlayer(doc, info, blocks).Play();
  return doc;
}

}  // namespace qox::PDF
