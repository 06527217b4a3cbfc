#include "convert/records/RecordPlayer.h"

#include <algorithm>

#include "base/text/Unicode.h"
#include "base/values/WorkerVar.h"
#include "convert/flow/FlowConversion.h"
#include "convert/records/RecordedPaths.h"
#include "convert/records/RecordedPicture.h"
#include "convert/records/RecordedTag.h"
#include "convert/records/RecordedText.h"

namespace qox::PDF {
namespace {

using Layout::Vec;

constexpr Vec kLetterPaper{24480, 31680};
constexpr Layout::Unit kLargestPage = 14400 * 40;

class RecordPlayer {
public:
  RecordPlayer(const PDFDoc& doc, RunInfo& info, StringRef blocks)
      : m_doc(doc), m_blocks(blocks), m_output(doc, info), m_text(info, m_output) {}

  void Play() {
    try {
      for (StringRef blocks = m_blocks; const auto records = TakeRecordBlock(blocks);) PlayBlock(*records);
    } catch (const BadRecord&) {
      // The document has what came before the damage.
    }
    EndPage();
  }

private:
  void PlayBlock(StringRef records) {
    while (!records.empty()) {
      const auto record = DrawingRecord::Take(records);
      if (!record) throw BadRecord();
      Play(*record);
    }
  }

  void Play(const DrawingRecord& record);
  void BeginPage(Vec size);
  void EndPage();
  void MoveOutput(Vec place) { m_output.MoveBy(place - std::exchange(m_told_pen, place)); }
  void DrawPath();
  void DrawGlyphs(const DrawingRecord& record);
  void ObeyMarker(StringRef text);
  void BeginTag(StringRef text);
  void EndTag(StringRef text);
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
  FlowToPDFStream m_output;
  RecordedText m_text;
  RecordedPaths m_paths;
  std::optional<uint32_t> m_num_pages;  // of the whole drawing, once somebody has asked
  bool m_has_page = false;
  Vec m_pen, m_told_pen;
  std::vector<Group> m_groups;
  struct OpenTag {
    std::string key;
    bool is_told;
  };
  std::vector<OpenTag> m_tags;
  std::map<std::string, uint64_t, std::less<>> m_serials;  // of tags that may go on, by their keys
  std::optional<Layout::LinkTarget> m_link;                // of the text that follows
  std::optional<Layout::LinkTarget> m_picture_link;        // of the next picture
  std::optional<std::string> m_page_count;                 // the next glyphs stand for this text
};

void RecordPlayer::BeginPage(Vec size) {
  EndPage();
  if (size.x <= 0 || size.y <= 0 || size.x > kLargestPage || size.y > kLargestPage) throw BadRecord();
  m_output.BeginPage(size);
  m_pen = m_told_pen = {};
  m_has_page = true;
}

void RecordPlayer::EndPage() {
  if (!m_has_page) return;
  DrawPath();
  while (!m_groups.empty()) EndLastGroup();
  for (; !m_tags.empty(); m_tags.pop_back())
    if (m_tags.back().is_told) m_output.EndTag();
  m_output.EndPage();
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
  if (kind == RecordKind::callback || kind == RecordKind::nested_buffer || kind == RecordKind::note) throw BadRecord();
  if (kind == RecordKind::begin_page) return BeginPage(record.GetOffset(0));
  if (kind == RecordKind::end_page) return EndPage();
  if (kind == RecordKind::resource) {  // a name and a font file, each with zeros up to whole units
    const auto name_size = record.Get<uint32_t>(0), file_size = record.Get<uint32_t>(4);
    return m_text.AddFont(record.GetBytes(8, name_size),
                          record.GetBytes(8 + (size_t{name_size} + 7) / 8 * 8, file_size));
  }
  if (kind == RecordKind::text_style) return m_text.SetStyle(record);
  if (kind == RecordKind::font) return m_text.SetFont(record);
  if (RecordedPaths::IsPaint(kind)) {
    DrawPath();
    return m_paths.SetPaint(record, m_pen);
  }
  if (!m_has_page) BeginPage(kLetterPaper);
  if (RecordedPaths::IsPath(kind)) return m_paths.AddStep(record, m_pen);
  const auto get_name = [&] { return record.GetBytes(0, static_cast<size_t>(std::max(record.number, 0))); };
  const auto get_text = [&] { return Uni::IsStrictUTF8(get_name()) ? get_name() : throw BadRecord(); };
  DrawPath();
  MoveOutput(m_pen);
  switch (kind) {
    case RecordKind::glyphs:
      return DrawGlyphs(record);
    case RecordKind::image:
      if (const auto picture = ReadRecordedPicture(record)) {
        m_output.AddPicture(*picture);
        if (m_picture_link) m_output.AddLink(picture->area, *std::exchange(m_picture_link, {}));
      }
      return;
    case RecordKind::marker:
      return ObeyMarker(get_text());
    case RecordKind::begin_tag:
      return BeginTag(get_text());
    case RecordKind::end_tag:
      return EndTag(get_text());
    case RecordKind::page_clip:
      EndGroup({});
      return record.data.empty() ? void() : BeginClip({}, record.data);
    case RecordKind::begin_clip: {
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
  if (m_page_count) return m_text.DrawText(*std::exchange(m_page_count, {}));
  const Layout::Area area = m_text.DrawGlyphs(record);
  if (m_link) m_output.AddLink(area, *m_link);
}

void RecordPlayer::ObeyMarker(StringRef text) {
  if (text.ConsumePrefix("{{URL}}") || text.ConsumePrefix("{{REF}}")) {
    m_link = text.ToStdString();
  } else if (text.ConsumePrefix("{{URL_END}}") || text.ConsumePrefix("{{REF_END}}")) {
    m_link.reset();
  } else if (text.ConsumePrefix("{{ImageURI}}")) {
    m_picture_link = text.ToStdString();
  } else if (text.ConsumePrefix("{{lang}}")) {
    PutInfo({.language = text.ToStdString()}, m_doc);
  } else if (text.ConsumePrefix("{{metadata}}")) {
    uint32_t offset = 0;
    const char* error = "";
    const WorkerVar values = WorkerVar::ParseJSON(text, &offset, &error);
    if (values.GetType() != WorkerVar::eDict) return;
    const auto get = [&](const char* key) { return values.Get(key).GetString(); };
    std::string keywords;
    const WorkerVar list = values.Get("keywords");
    for (uint32_t i = 0; i < list.ArraySize(); ++i)
      keywords += (keywords.empty() ? "" : ", ") + list.GetAt(i).GetString();
    PutInfo({get("title"), get("author"), get("subject"), std::move(keywords)}, m_doc);
  } else if (text.ConsumePrefix("{{NumberOfPages") && text.ConsumeSuffix("}}")) {
    int32_t more = 0;  // than there are
    const auto [shown, number] = text.SplitAtChar(',');
    number.ParseInt32(&more);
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

void RecordPlayer::BeginTag(StringRef text) {
  const RecordedTag tag(text);
  if (tag.marker == '#') m_output.AddAnchor(tag.third.ToStdString(), {});
  const auto found = std::ranges::find(kTagTypes, tag.name, [](const TagType& type) { return StringRef(type.name); });
  const bool is_decorative = tag.name == "Decorative", is_told = found != std::end(kTagTypes) || is_decorative;
  m_tags.push_back({tag.key.ToStdString(), is_told});
  if (!is_told) return;
  uint64_t& serial = m_serials[m_tags.back().key];
  if (tag.marker != '&' || !serial) serial = Layout::Element::MakeSerial();
  m_output.BeginTag(
      {is_decorative ? nullptr : found->type, serial, tag.third.ToStdString(), tag.GetSpan("cs:"), tag.GetSpan("rs:")});
  const bool is_heading = tag.name.size() == 2 && tag.name[0] == 'H';
  if (is_heading && !tag.title.empty())
    m_output.AddHeading(static_cast<uint32_t>(tag.name[1] - '1'), tag.title.ToStdString());
}

void RecordPlayer::EndTag(StringRef text) {
  const std::string key = RecordedTag(text).key.ToStdString();
  if (!std::ranges::count(m_tags, key, &OpenTag::key)) return;
  for (bool is_last = false; !is_last; m_tags.pop_back()) {
    is_last = m_tags.back().key == key;
    if (m_tags.back().is_told) m_output.EndTag();
  }
}

void RecordPlayer::BeginClip(StringRef name, StringRef path) {
  const Layout::Shape shape = ReadClip(path, m_pen);
  if (shape.steps.empty()) return;
  m_output.BeginClip(shape);
  m_groups.push_back({name.ToStdString(), true});
}

void RecordPlayer::BeginTransform(const DrawingRecord& record) {
  double values[6];
  for (size_t i = 0; i < 6; ++i) {
    values[i] = record.Get<double>(i * 8);
    if (!(std::abs(values[i]) <= Layout::kMostUnits)) throw BadRecord();
  }
  StringRef name = record.GetBytes(48, record.data.size() - 48);
  while (!name.empty() && name[name.size() - 1] == '\0') name = name.SubView(0, name.size() - 1);
  m_output.BeginTransform({values[0], values[1], values[2], values[3], values[4], values[5]});
  m_groups.push_back({name.ToStdString(), false});
}

void RecordPlayer::EndGroup(StringRef name) {
  if (!std::ranges::count(m_groups, name.View(), &Group::name)) return;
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
