/*
 * Makes tables of contents in two passes. While the document is read, field handlers and record
 * functions note in the build's Contents where tables stand, which paragraphs carry entries or
 * sequence numbers, and which style a paragraph has. Once the flow is complete, FillContents makes
 * one ContentsWriter, which indexes the paragraphs by serial, turns each noted place into a list
 * of entries and inserts a linked line for each entry beside the field's paragraph. Serials join
 * the two passes, so a record whose paragraph isn't in the flow is passed over. Emptied paragraphs
 * go only after all tables are filled.
 */
#include "ooxml/word/fields/TableOfContents.h"

#include <algorithm>
#include <climits>
#include <unordered_map>

#include "io/schema/office/Tokens.h"
#include "layout/elements/PlainText.h"
#include "layout/paginate/lists/ListMarkers.h"
#include "ooxml/word/format/StyleNames.h"

namespace qox::OOXML {

namespace {

using Layout::Paragraph;
using Layout::ResolvedFormat;
using Layout::ResolvedParagraph;

// Each lists all headings, so that a small file could become thousands of pages.
constexpr size_t kMostTables = 50;

// Both ends belong to the range. One whose last is below its first, such as {1, 0}, holds no
// level, which ListHeadings uses to shut out outline levels.
struct Levels {
  int32_t first, last;
  bool Has(int32_t level) const { return level >= first && level <= last; }
};

// "1-3" or "2". What can't be read stays as it was.
Levels ReadLevels(StringRef text, Levels levels) {
  const auto [first, last] = text.SplitAtChar('-');
  uint32_t number = 0;
  // A lone number gives both ends, so "2" becomes {2, 2}. "1-3" is {1, 1} for a moment, until the
  // next line sets its end to 3.
  if (first.Trim(" ").ParseUInt32(&number)) levels = {static_cast<int32_t>(number), static_cast<int32_t>(number)};
  // An open range such as "2-" has no readable end and reaches to INT_MAX. With "-3" the start
  // stays the one that was passed in.
  if (text.Contains('-')) levels.last = last.Trim(" ").ParseUInt32(&number) ? static_cast<int32_t>(number) : INT_MAX;
  return levels;
}

// "Titre,1;Annexe,2"
std::map<std::string, int32_t> ReadStyleLevels(StringRef text) {
  std::map<std::string, int32_t> levels;
  const auto take = [&text] {
    const StringRef word = text.TakeUntilAnyOf(",;").Trim(" ");
    // The separator still stands at the front after the word is taken. At the end of the text
    // there is none to drop.
    if (!text.empty()) text.TakeFront(1);
    return word;
  };
  while (!text.empty()) {
    // Names and levels alternate, whichever of the two separators stands between them, so
    // "A;1,B;2" reads like "A,1;B,2". When a name comes twice, its later level replaces the
    // earlier one.
    const std::string name = NormalizeStyleName(take());
    uint32_t level = 1;
    take().ParseUInt32(&level);
    if (!name.empty()) levels[name] = static_cast<int32_t>(level);
  }
  return levels;
}

// One line of a table before it is laid out. When the text is empty, MakeLine takes the title from
// the paragraph itself.
struct Entry {
  uint64_t paragraph;  // its serial
  int32_t level = 0;   // 0: in the style of the table's own paragraph
  std::string text = {};
};

// What the fields of the document have said. Paragraphs are known by their serials.
struct ContentsPlace {
  uint64_t paragraph;
  bool follows;  // the paragraph, as that begins with other text; else it comes first
  // Held by value, since the tables are filled long after the call that brought the instruction
  // has ended.
  FieldInstruction instruction;
};
// From a TC field. `kind` is what its \f switch says, empty without one, and the level is at most
// 9.
struct ContentsEntry {
  uint64_t paragraph;
  int32_t level;
  std::string kind, text;
};
// From a SEQ field. The name is its first argument, which ListEntries compares exactly, letter
// case included.
struct SequenceEntry {
  uint64_t paragraph;
  std::string name;
};
// One for the whole build, shared through Part<Contents>(). The vectors keep the order in which
// the fields were read, and that becomes the order of the tables and of the lines made from
// entries and sequences.
struct Contents {
  std::vector<ContentsPlace> places = {};
  std::vector<ContentsEntry> entries = {};
  std::vector<SequenceEntry> sequences = {};
  // The styles aren't owned here and have to live until FillContents is done.
  std::unordered_map<uint64_t, const WordStyle*> styles = {};  // of all paragraphs
  std::set<uint64_t> note_marks = {};                          // serials of texts
};

// Indexes the paragraphs once, when it is made. Lines that Fill inserts later are in neither
// m_order nor m_paragraphs, so one table doesn't list the lines of another.
class ContentsWriter {
public:
  explicit ContentsWriter(WordBuild& build)
      : m_build(build), m_contents(build.Part<Contents>()), m_markers(build.flow) {
    // Goes through the whole tree, so that headings inside nested elements are found too. m_order
    // keeps the order of this walk, and ListHeadings lists in it.
    for (Layout::Element* element = &build.flow; element; element = Layout::NextInTree(*element, build.flow))
      if (Paragraph* paragraph = Layout::As<Paragraph>(element)) {
        m_paragraphs[paragraph->GetSerial()] = paragraph;
        m_order.push_back(paragraph);
      }
  }

  // Puts the lines next to the field's paragraph, in the same parent. Each one goes in before the
  // same element `behind`, so they end up in the order of the entries.
  void Fill(const ContentsPlace& place) {
    const auto found = m_paragraphs.find(place.paragraph);
    if (found == m_paragraphs.end()) return;
    // The characters of a heading that \w and \x ask to keep: tabs and line breaks. GetPieceOfText
    // receives them for each piece of a title.
    const std::string kept =
        std::string(place.instruction.Find('w') ? "\t" : "") + (place.instruction.Find('x') ? "\n" : "");
    Paragraph& own = *found->second;
    // Settled before the first insertion. If other text precedes the field, the lines go before
    // the paragraph's next sibling and so come after that text; else they go before the paragraph
    // itself.
    Layout::Element* behind = place.follows ? own.Next() : &own;
    for (const Entry& entry : ListEntries(place.instruction))
      if (auto line = MakeLine(entry, kept, own)) own.Parent()->Insert(std::move(line), behind);
  }

  // Takes the table's own paragraph away when nothing else stands in it. Tables that are still to be filled would miss
  // it.
  void RemoveEmpty(const ContentsPlace& place) {
    const auto found = m_paragraphs.find(place.paragraph);
    // Two fields may begin in one paragraph. Since the entry is erased below, the second call
    // finds nothing instead of a paragraph that is gone. A paragraph that a table has listed holds
    // an anchor by now and so stays.
    if (found == m_paragraphs.end() || found->second->First()) return;
    // m_order keeps its pointer to the paragraph, so no Fill may come after this.
    found->second->Parent()->Take(*found->second);
    m_paragraphs.erase(found);
  }

private:
  std::vector<Entry> ListEntries(const FieldInstruction& instruction) const;
  std::vector<Entry> ListHeadings(const FieldInstruction& instruction) const;
  // `own` is the paragraph that the table's field begins in.
  std::unique_ptr<Paragraph> MakeLine(const Entry& entry, StringRef kept, const Paragraph& own);
  const WordStyle* FindStyle(int32_t level, const Paragraph& own) const;
  std::shared_ptr<Layout::Style> MakeLook(const Entry& entry, bool keeps_tabs, const Paragraph& target,
                                          const Paragraph& own) const;
  void AddTitle(const Paragraph& heading, StringRef kept, const ResolvedFormat& format, Paragraph& line) const;
  const std::string& GetAnchor(Paragraph& target);

  const WordStyle* GetStyle(const Paragraph& paragraph) const {
    const auto found = m_contents.styles.find(paragraph.GetSerial());
    return found == m_contents.styles.end() ? nullptr : found->second;
  }

  WordBuild& m_build;
  const Contents& m_contents;
  const Layout::ListMarkers m_markers;
  std::vector<const Paragraph*> m_order;
  std::unordered_map<uint64_t, Paragraph*> m_paragraphs;  // by their serials
  std::unordered_map<uint64_t, std::string> m_anchors;    // likewise
};

std::vector<Entry> ContentsWriter::ListEntries(const FieldInstruction& instruction) const {
  // The sources exclude each other: a sequence (\c, else \a) goes before TC entries (\f or \l),
  // and those go before headings.
  const std::string* sequence = instruction.Find('c') ? instruction.Find('c') : instruction.Find('a');
  const std::string *kind = instruction.Find('f'), *levels = instruction.Find('l');
  std::vector<Entry> entries;
  if (sequence) {
    // The level stays 0, so FindStyle gives these lines the style of the field's own paragraph. An
    // empty name takes all sequences.
    for (const SequenceEntry& one : m_contents.sequences)
      if (sequence->empty() || one.name == *sequence) entries.push_back({one.paragraph});
  } else if (kind || levels) {
    // Without \l all levels from 1 on are wanted, while "2-3" leaves out an entry of level 1. An
    // empty \f takes entries of every kind.
    const Levels wanted = ReadLevels(levels ? StringRef(*levels) : StringRef(), {1, INT_MAX});
    for (const ContentsEntry& one : m_contents.entries)
      if ((!kind || kind->empty() || one.kind == *kind) && wanted.Has(one.level))
        entries.push_back({one.paragraph, one.level, one.text});
  } else {
    return ListHeadings(instruction);
  }
  return entries;
}

std::vector<Entry> ContentsWriter::ListHeadings(const FieldInstruction& instruction) const {
  const std::string *outline = instruction.Find('o'), *named = instruction.Find('t');
  const auto style_levels = ReadStyleLevels(named ? StringRef(*named) : StringRef());
  // When \t names styles and there is no \o, outline levels don't count at all, hence the empty
  // range {1, 0}. Otherwise all levels from 1 on are the start, which \o may narrow: "1-3" gives
  // {1, 3}, and a bare \o leaves it as it is.
  const Levels all = style_levels.empty() || outline ? Levels{1, INT_MAX} : Levels{1, 0};
  const Levels levels = outline ? ReadLevels(*outline, all) : all;
  std::vector<Entry> entries;
  for (const Paragraph* paragraph : m_order) {
    const WordStyle* style = GetStyle(*paragraph);
    // end() also stands for a paragraph without a recorded style, so the checks below need no case
    // of their own for it.
    const auto by_name = style ? style_levels.find(NormalizeStyleName(style->GetName())) : style_levels.end();
    const int32_t stated = instruction.Find('u') ? paragraph->style->Get<&ResolvedParagraph::outline_level>()
                           : style               ? style->paragraph.outline_level.value_or(-1)
                                                 : -1;
    // Outline levels count from 0 and table levels from 1: a stated 0 becomes 1 and 8 becomes 9,
    // while 9 or -1 becomes 0, which is no heading.
    const int32_t level = by_name != style_levels.end() ? by_name->second : stated >= 0 && stated < 9 ? stated + 1 : 0;
    // A style named by \t is listed whatever its level: with \o "1-3" and "Annexe,5" the
    // paragraphs in that style still come in, at level 5.
    if (by_name != style_levels.end() || (level && levels.Has(level)))
      entries.push_back({paragraph->GetSerial(), level});
  }
  return entries;
}

// The style of an entry of this level; null when the document has none.
const WordStyle* ContentsWriter::FindStyle(int32_t level_number, const Paragraph& own) const {
  const WordStyle* usual = GetStyle(own);
  if (!level_number) return usual;
  // The family of the field paragraph's style. From "Contents 1" this leaves "Contents ", and an
  // entry of level 3 then looks for "Contents 3" before "toc 3".
  const StringRef base = usual ? usual->GetName().TrimEnd("0123456789") : StringRef();
  const std::string level = std::to_string(level_number);
  const StyleSheet& styles = m_build.document.styles;
  // A name without a number at its end equals its base. It belongs to no numbered family, so the
  // search goes straight to the "toc" styles.
  const WordStyle* found = usual && base != usual->GetName() ? styles.FindNamed(base.ToStdString() + level) : nullptr;
  return found ? found : styles.FindNamed("toc " + level);
}

const std::string& ContentsWriter::GetAnchor(Paragraph& target) {
  // The lookup adds the entry when it is missing, so the size below already counts it and the
  // first name is "_TocEntry0". Further lines for the same target, in this or another table, find
  // the name and share its anchor.
  std::string& name = m_anchors[target.GetSerial()];
  if (name.empty()) {
    name = "_TocEntry" + std::to_string(m_anchors.size() - 1);
    target.Insert(std::make_unique<Layout::Anchor>(name), target.First());
  }
  return name;
}

std::shared_ptr<Layout::Style> ContentsWriter::MakeLook(const Entry& entry, bool keeps_tabs, const Paragraph& target,
                                                        const Paragraph& own) const {
  const WordStyle* known = FindStyle(entry.level, own);
  const WordStyle& word_style = known ? *known : m_build.document.styles.GetDefault(XML::tok::paragraph);
  std::shared_ptr<Layout::Style> look = MakeNamedStyle(m_build, {}, word_style.GetId());
  // With no style to build on, the line looks like the field's paragraph. It gets a copy, as the
  // changes below mustn't reach that paragraph.
  if (!look) look = std::make_shared<Layout::Style>(*own.style);
  // Level 1 gets an indent of 0 and level 3 one of 11.0 * 2 = 22.0. Entries of level 0 keep the
  // indents they have.
  if (!known && entry.level)  // as such a style is when nobody has changed it
    look->Set<&ResolvedParagraph::start_indent>(Layout::ToUnits({11.0 * (entry.level - 1)}))
        .Set<&ResolvedParagraph::before>(0)
        .Set<&ResolvedParagraph::after>(Layout::ToUnits({5}));
  auto tabs = look->Get<&ResolvedParagraph::tabs>();
  // Adds only stops whose positions are still free. The look's own stops thus go before those of
  // the field's paragraph, and these before the heading's.
  const auto take_tabs = [&tabs](const Paragraph& from) {
    for (const Layout::TabStop& tab : from.style->Get<&ResolvedParagraph::tabs>())
      if (std::ranges::find(tabs, tab.position, &Layout::TabStop::position) == tabs.end()) tabs.push_back(tab);
  };
  take_tabs(own);
  if (keeps_tabs) take_tabs(target);
  // The page number needs a stop that aligns to the end. If there is none, a dotted one is put at
  // the full width of the room on the section's page.
  if (std::ranges::find(tabs, Layout::TabAlignment::end, &Layout::TabStop::alignment) == tabs.end()) {
    const Layout::Element* section = &own;
    while (section && section->GetKind() != Layout::Kind::section) section = section->Parent();
    if (section)
      tabs.push_back({Layout::As<Layout::Section>(section)->page.GetRoom().x, Layout::TabAlignment::end, "."});
  }
  // The stops were appended source by source, so their positions may be out of order until here.
  std::ranges::sort(tabs, {}, &Layout::TabStop::position);
  look->Set<&ResolvedParagraph::tabs>(std::move(tabs));
  return look;
}

// What the runs of a heading have beyond its style comes along, such as italics. Their size, weight, colour and
// underlines don't.
ResolvedFormat TakeOwnFormat(const ResolvedFormat& run, const ResolvedFormat& heading, ResolvedFormat entry) {
  // Copies a property only where the run differs from its heading's usual format. Where they
  // agree, the entry keeps what its own style says.
  const auto take = [&](auto... properties) {
    ((run.*properties == heading.*properties ? void() : void(entry.*properties = run.*properties)), ...);
  };
  take(&ResolvedFormat::font, &ResolvedFormat::language, &ResolvedFormat::background, &ResolvedFormat::border,
       &ResolvedFormat::spacing, &ResolvedFormat::raise, &ResolvedFormat::stretch, &ResolvedFormat::emphasis);
  // The exclusive or marks the flags in which run and heading differ, and only these are carried
  // over, whether on or off. If a flag is set in the heading but not in the run, it is cleared in
  // the entry. Bold is masked out and stays the entry's.
  const uint32_t own = (run.flags ^ heading.flags) & ~Layout::e_bold;
  entry.flags = (entry.flags & ~own) | (run.flags & own);
  return entry;
}

void ContentsWriter::AddTitle(const Paragraph& heading, StringRef kept, const ResolvedFormat& format,
                              Paragraph& line) const {
  const std::string& marker = m_markers.GetText(heading);
  if (!marker.empty()) {
    // A tab after the number becomes three spaces, because a real one would use up a tab stop
    // before the tab that leads to the page number.
    const std::string& separator = heading.item->style->GetLevels()[heading.item->level].separator;
    line.Add<Layout::TextRun>(marker + (separator == "\t" ? "   " : separator), m_build.run_styles.Get(format));
  }
  const WordStyle* word_style = GetStyle(heading);
  const auto named = word_style ? MakeNamedStyle(m_build, {}, word_style->GetId()) : nullptr;
  // What the runs are compared with in TakeOwnFormat. Without a named style for the heading, its
  // paragraph's own look serves.
  const ResolvedFormat usual = (named ? named : heading.style)->Resolve().text;
  bool has_begun = false;
  for (const Layout::Element* element = heading.First(); element; element = element->Next()) {
    if (m_contents.note_marks.contains(element->GetSerial())) continue;
    std::string text = GetPieceOfText(*element, kept);
    // Spaces are trimmed only until the first text is written. Later ones part the words of
    // neighbouring runs and have to stay.
    if (!has_begun) text = StringRef(text).TrimStart(" ").ToStdString();
    if (text.empty()) continue;
    const auto* run = Layout::As<Layout::TextRun>(element);
    const ResolvedFormat own = run ? TakeOwnFormat(run->style->Resolve().text, usual, format) : format;
    line.Add<Layout::TextRun>(std::move(text), m_build.run_styles.Get(own));
    has_begun = true;
  }
}

// The heading, a tab, and the number of its page at the end of the line
std::unique_ptr<Paragraph> ContentsWriter::MakeLine(const Entry& entry, StringRef kept, const Paragraph& own) {
  const auto found = m_paragraphs.find(entry.paragraph);
  if (found == m_paragraphs.end()) return nullptr;
  Paragraph& target = *found->second;
  // An empty heading gives no line. An entry with a text of its own is listed even if its
  // paragraph shows none.
  if (entry.text.empty() && GetPlainText(target).empty()) return nullptr;

  const auto look = MakeLook(entry, kept.Contains('\t'), target, own);
  // Comes after the checks above, since it puts an anchor into the target, which a paragraph
  // without a line doesn't need.
  const std::string& anchor = GetAnchor(target);
  ResolvedFormat format = look->Resolve().text;
  format.link = "@" + anchor;
  const auto style = m_build.run_styles.Get(format);
  auto line = std::make_unique<Paragraph>(look);
  if (entry.text.empty())
    AddTitle(target, kept, format, *line);
  else
    line->Add<Layout::TextRun>(entry.text, style);
  line->Add<Layout::TextRun>("\t", style);
  line->Add<Layout::Field>(Layout::Field::Shows::page_of_anchor, style).anchor = anchor;
  return line;
}

}  // namespace

// Notes where the table goes and returns no result, as the lines come later from FillContents.
// When updating is off, or kMostTables places are already noted, the result in the file is kept
// instead.
FieldContent ShowContents(const FieldCall& call) {
  std::vector<ContentsPlace>& places = call.build.Part<Contents>().places;
  if (!call.build.document.options.updates_contents || places.size() == kMostTables)
    return {.keeps_result = true, .is_contents = true};
  // Anchors don't count as text before the field. If the paragraph holds nothing else so far, the
  // table goes before it.
  const Layout::Element* last = call.paragraph.Last();
  while (last && last->GetKind() == Layout::Kind::anchor) last = last->Previous();
  places.push_back({call.paragraph.GetSerial(), last != nullptr, call.instruction});
  return {.is_contents = true};
}

// Records a TC field that has exactly one argument, the entry's text. The level is capped, so 12
// becomes 9.
FieldContent RecordContentsEntry(const FieldCall& call) {
  uint32_t level = 1;
  if (const std::string* given = call.instruction.Find('l')) StringRef(*given).ParseUInt32(&level);
  const std::string* kind = call.instruction.Find('f');
  if (call.instruction.arguments.size() == 1)
    call.build.Part<Contents>().entries.push_back({call.paragraph.GetSerial(),
                                                   static_cast<int32_t>(std::min(level, 9u)), kind ? *kind : "",
                                                   call.instruction.GetArgument(0)});
  return {.keeps_result = true};
}

// Only the paragraph and the name are noted. The number shown stays the one in the file.
FieldContent RecordSequence(const FieldCall& call) {
  if (!call.instruction.arguments.empty())
    call.build.Part<Contents>().sequences.push_back({call.paragraph.GetSerial(), call.instruction.GetArgument(0)});
  return {.keeps_result = true};
}

// Has to run when the flow is complete, since the writer indexes the paragraphs as they stand
// then. The two loops stay apart because a removal leaves the writer unfit for further filling.
void FillContents(WordBuild& build) {
  const std::vector<ContentsPlace>& places = build.Part<Contents>().places;
  if (places.empty()) return;
  ContentsWriter writer(build);
  for (const ContentsPlace& place : places) writer.Fill(place);
  for (const ContentsPlace& place : places) writer.RemoveEmpty(place);
}

// Keeps the address of `style`, not a copy. A second call for the same paragraph replaces the
// first.
void RecordStyle(WordBuild& build, const Paragraph& paragraph, const WordStyle& style) {
  if (build.document.options.updates_contents) build.Part<Contents>().styles[paragraph.GetSerial()] = &style;
}

void RecordNoteMark(WordBuild& build, const Layout::TextRun& mark) {
  if (build.document.options.updates_contents) build.Part<Contents>().note_marks.insert(mark.GetSerial());
}

// A copy has a serial of its own, so without this its style would be unknown and its note marks
// would show in titles. A style that is already recorded for the copy stays.
void InheritRecords(WordBuild& build, const Layout::Element& element, const Layout::Element& copy) {
  Contents& contents = build.Part<Contents>();
  const auto style = contents.styles.find(element.GetSerial());
  if (style != contents.styles.end()) contents.styles.emplace(copy.GetSerial(), style->second);
  if (contents.note_marks.contains(element.GetSerial())) contents.note_marks.insert(copy.GetSerial());
}

// The "#" keeps the two names of a style apart: the id "Heading1" gives "Heading1" for its text
// and "#Heading1" for its number.
std::string GetRunningName(const WordStyle& style, bool is_number) {
  return (is_number ? "#" : "") + style.GetId().ToStdString();
}

}  // namespace qox::OOXML
