#include "convert/records/RecordPlayer.h"

#include <algorithm>

#include "base/text/Unicode.h"
#include "base/values/FourLaneHasher.h"
#include "base/values/WorkerVar.h"
#include "convert/flow/FlowConversion.h"
#include "convert/records/RecordedPaths.h"
#include "convert/records/RecordedText.h"
#include "io/streams/MemoryFilter.h"

namespace qox::PDF {
namespace {

using Layout::Vec;

constexpr Vec kLetterPaper{24480, 31680};
constexpr Layout::Unit kLargestPage = 14400 * 40;

// What tags may say, and which type of the logical structure that is. Others are groups without a meaning.
struct TagType {
  const char *name, *type;
};
constexpr TagType kTagTypes[] = {
    {"P", "P"},        {"H1", "H1"},         {"H2", "H2"},        {"H3", "H3"},         {"H4", "H4"},
    {"H5", "H5"},      {"H6", "H6"},         {"Table", "Table"},  {"TR", "TR"},         {"TH", "TH"},
    {"TD", "TD"},      {"L", "L"},           {"UL", "L"},         {"OL", "L"},          {"LI", "LI"},
    {"Lbl", "Lbl"},    {"LBody", "LBody"},   {"Link", "Link"},    {"Figure", "Figure"}, {"Diagram", "Figure"},
    {"Note", "Note"},  {"Footnote", "Note"}, {"EndNote", "Note"}, {"Span", "Span"},     {"Caption", "Caption"},
    {"Sect", "Sect"},  {"Header", "Sect"},   {"Footer", "Sect"},  {"Textbox", "Sect"},  {"Chart", "Sect"},
    {"Slide", "Part"}, {"Worksheet", "Part"}};

// A tag is written as <<*name:second:third>>title: one of *, &, # and @ may stand in front, and all but the name may be
// missing.
struct RecordedTag {
  explicit RecordedTag(StringRef text) {
    if (!text.ConsumePrefix("<<")) throw BadRecord();
    const auto [inside, behind] =
        text.View().find(">>") == text.View().npos ? std::pair(text, StringRef()) : text.After(">>");
    StringRef parts = inside.Trim(" ");
    if (!parts.empty() && StringRef("*&#@").View().find(parts[0]) != std::string_view::npos)
      marker = parts.TakeFront(1)[0];
    key = parts;
    const std::vector<StringRef> fields = parts.Split(':');
    name = fields.empty() ? StringRef() : fields[0];
    if (fields.size() > 2) third = fields[2];
    title = behind;
  }

  char marker = '\0';
  StringRef key, name, third, title;
};

class RecordPlayer {
public:
  RecordPlayer(const PDFDoc& doc, RunInfo& info, StringRef blocks)
      : m_doc(doc), m_blocks(blocks), m_output(doc, info), m_text(info, m_output) {}

  void Play() {
    try {
      for (StringRef blocks = m_blocks; const auto records = TakeRecordBlock(blocks);) PlayBlock(*records);
    } catch (const BadRecord&) {
      // What came before it is drawn.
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
  void DrawPicture(const DrawingRecord& record);
  void ObeyMarker(StringRef text);
  void BeginTag(StringRef text);
  void EndTag(StringRef text);
  uint32_t CountPages() const;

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
    const auto name = record.Get<uint32_t>(0), size = record.Get<uint32_t>(4);
    return m_text.AddFont(record.GetBytes(8, name), record.GetBytes(8 + (size_t{name} + 7) / 8 * 8, size));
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
      return DrawPicture(record);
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
      const auto name = record.Get<uint32_t>(0);
      const size_t path = 8 + (size_t{name} + 7) / 8 * 8;
      return BeginClip(record.GetBytes(8, name), record.GetBytes(path, record.Get<uint32_t>(4) * size_t{8}));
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

// A head, and then what its flags tell.
void RecordPlayer::DrawPicture(const DrawingRecord& record) {
  enum Flags { crop = 1, rotation = 2, flip_down = 4, flip_across = 8, opacity = 0x10, package = 0x20, name = 0x40 };
  enum MoreFlags { own_bytes = 0x80, rotation_in_space = 0x100, tiles = 0x200, own_rotation = 0x400 };
  const auto size = record.Get<uint32_t>(8), flags = record.Get<uint32_t>(12);
  if (!(flags & own_bytes) || flags & package) throw BadRecord();  // they lie in the memory of the writer
  const Vec area = record.GetOffset(16);
  Layout::Picture picture;
  picture.area = {0, 0, area.x, area.y};
  size_t next = 24;
  const auto get_number = [&] {
    const auto value = record.Get<double>(next);
    next += 8;
    if (!std::isfinite(value)) throw BadRecord();
    return value;
  };
  if (flags & crop)
    for (double& side : picture.crop.of) {
      side = record.Get<float>(next);
      if (!(side > -1000 && side < 1)) throw BadRecord();
      next += 4;
    }
  if (flags & rotation) picture.rotation = get_number();
  if (flags & rotation_in_space) next += 24;
  if (flags & opacity) picture.opacity = std::clamp(get_number(), 0.0, 1.0);
  if (flags & name) next += (record.Get<uint32_t>(next) + size_t{11}) / 8 * 8;
  const StringRef bytes = record.GetBytes(next, size);
  next += (size_t{size} + 7) / 8 * 8;
  if (flags & tiles) {
    picture.tiles_across = std::clamp(record.Get<int32_t>(next), -10000, 10000);
    picture.tiles_down = std::clamp(record.Get<int32_t>(next + 4), -10000, 10000);
  }
  if (bytes.empty() || area.x <= 0 || area.y <= 0) return;
  picture.flips_across = flags & flip_across;
  picture.flips_down = flags & flip_down;
  const auto open = [bytes] {  // a copy, which may live longer than the record
    auto file = std::make_unique<Filters::MemoryFilter>(bytes.size(), true);
    std::memcpy(file->GetBuffer(), bytes.data(), bytes.size());
    return file;
  };
  const auto digest = Common::FourLaneHasher().Update(bytes).Digest();
  picture.source = std::make_shared<Layout::ImageSource>(std::string(digest.begin(), digest.end()), open);
  m_output.AddPicture(picture);
}

void RecordPlayer::ObeyMarker(StringRef text) {
  if (text.ConsumePrefix("{{URL}}") || text.ConsumePrefix("{{REF}}")) {
    m_link = text.ToStdString();
  } else if (text.ConsumePrefix("{{URL_END}}") || text.ConsumePrefix("{{REF_END}}")) {
    m_link.reset();
  } else if (text.ConsumePrefix("{{metadata}}")) {
    uint32_t offset = 0;
    const char* error = "";
    const WorkerVar values = WorkerVar::ParseJSON(text, &offset, &error);
    if (values.GetType() != WorkerVar::eDict) return;
    const auto get = [&](const char* key) {
      const WorkerVar value = values.Get(key);
      return value.GetType() == WorkerVar::eString ? value.GetStringRef().ToStdString() : std::string();
    };
    PutInfo({get("title"), get("author"), get("subject"), {}}, m_doc);
  } else if (text.ConsumePrefix("{{NumberOfPages") && text.ConsumeSuffix("}}")) {
    int32_t more = 0;  // than there are
    const auto [shown, number] = text.SplitAtChar(',');
    number.ParseInt32(&more);
    m_page_count = std::to_string(int64_t{CountPages()} + more);
  }
}

uint32_t RecordPlayer::CountPages() const {
  uint32_t count = 0;
  for (StringRef blocks = m_blocks; const auto block = TakeRecordBlock(blocks);)
    for (StringRef records = *block; const auto record = DrawingRecord::Take(records);)
      count += record->kind == RecordKind::begin_page;
  return count;
}

void RecordPlayer::BeginTag(StringRef text) {
  const RecordedTag tag(text);
  if (tag.marker == '#') m_output.AddAnchor(tag.third.ToStdString());
  const auto found = std::ranges::find(kTagTypes, tag.name, [](const TagType& type) { return StringRef(type.name); });
  const bool is_decorative = tag.name == "Decorative", is_told = found != std::end(kTagTypes) || is_decorative;
  m_tags.push_back({tag.key.ToStdString(), is_told});
  if (!is_told) return;
  uint64_t& serial = m_serials[m_tags.back().key];
  if (tag.marker != '&' || !serial) serial = Layout::Element::MakeSerial();
  m_output.BeginTag({is_decorative ? nullptr : found->type, serial, tag.third.ToStdString()});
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
