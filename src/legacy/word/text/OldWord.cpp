/*
 * Converts an old Word file into a package: the document with its styles, lists, fonts, notes,
 * comments, headers and settings, then the glossary of AutoText. OldWordConverter first gathers in
 * a StorySource what the writers of stories share, including callbacks through which they reach
 * sections, pictures and drawings. The stories are written after that, and the settings come last,
 * as they need what the writing has found. AutoText is a second document inside the same file and
 * passes through the same class, with the glossary in the place of the main part.
 */
#include "legacy/word/text/OldWord.h"

#include <algorithm>
#include <bit>

#include "base/core/Exception.h"
#include "legacy/cfb/TextDecode.h"
#include "legacy/parts/OfficeParts.h"
#include "legacy/parts/OldProperties.h"
#include "legacy/word/drawings/OldDrawings.h"
#include "legacy/word/file/StringTable.h"
#include "legacy/word/format/OldSectionFormat.h"
#include "legacy/word/styles/OldEmbeddedFonts.h"
#include "legacy/word/styles/SettingsPart.h"
#include "legacy/word/styles/StyleParts.h"
#include "legacy/word/text/OldCustomizations.h"
#include "legacy/word/text/OldPictures.h"
#include "legacy/word/text/StoryWriter.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
using XML::Name;
using XML::Node;
using Story = OldWordFile::Story;

// The first six places belong to separators of notes, so in Word 97 the headers of section 0 start
// at place 6.
constexpr size_t kHeadersOfSection = 6, kSeparators = 6;  // stories in front of those of the first section

// Converts one document into the part given. The callbacks in m_source and m_drawings hold `this`,
// and m_source points to m_sessions, so an object must not be copied or moved once it is set up.
// The file and the part have to outlive it.
class OldWordConverter {
public:
  OldWordConverter(const OldWordFile& file, opc::Part& text) : m_file(file), m_source(file), m_text(text) {}

  void Convert() {
    // Has to be first: the steps below use the bookmarks, authors and callbacks that it sets.
    ReadMarks();
    AddCustomizations(m_text, m_file.GetTable(OldWordTable::customizations));
    AddPart(m_text, PartKind::styles).SetTree(MakeStyles(m_source.formats));
    AddNumbering();
    AddFonts();
    // The result is needed by the settings, which tell that a background is to be shown.
    const bool has_background = AddBody();
    AddNotes(Story::footnotes, OldWordTable::footnote_texts, PartKind::footnotes, el::footnotes, el::footnote,
             StoryWriter::Kind::footnote);
    AddNotes(Story::endnotes, OldWordTable::endnote_texts, PartKind::endnotes, el::endnotes, el::endnote,
             StoryWriter::Kind::endnote);
    AddNotes(Story::comments, OldWordTable::comment_texts, PartKind::comments, el::comments, el::comment,
             StoryWriter::Kind::comment);
    // Must stay last. This class itself adds nothing to m_sessions; the set is reached through the
    // pointer in m_source while stories are written.
    AddPart(m_text, PartKind::settings).SetTree(MakeSettings(m_file, has_background, m_sessions));
  }

  // Pieces of text that a program inserts by their names
  void ConvertAutoText() {
    ReadMarks();
    // m_text is the glossary here, so it gets styles, lists and fonts of its own, apart from those
    // of the main document.
    AddPart(m_text, PartKind::styles).SetTree(MakeStyles(m_source.formats));
    AddNumbering();
    AddFonts();
    const StringTable names(m_file.GetTable(OldWordTable::auto_text_names), GetTextKind());
    // This table has positions and no elements. Text i runs from position i to position i + 1.
    const Plex texts(m_file.GetTable(OldWordTable::auto_texts), 0);
    XML::Tree tree;
    const Node& parts = tree.Insert(tree.Insert(tree.Root(), el::glossaryDocument), el::docParts);
    StoryWriter writer(m_source, m_text, tree, StoryWriter::Kind::text_box);
    for (size_t i = 0; i + 1 < texts.GetCount(); ++i) {  // the last one is empty
      // Both ends are held within the text: with 500 letters, 480 to 520 becomes 480 to 500. A
      // beginning behind the end gives an empty range, not a reversed one.
      const uint32_t end = std::min<uint64_t>(texts.GetPosition(i + 1), m_file.GetText().size());
      const Node& part = tree.Insert(parts, el::docPart);
      DescribeAutoText(tree, tree.Insert(part, el::docPartPr), names.GetText(i));
      writer.Write(tree.Insert(part, el::docPartBody), {std::min(texts.GetPosition(i), end), end});
    }
    m_text.SetTree(std::move(tree));
    AddPart(m_text, PartKind::settings).SetTree(MakeSettings(m_file, false, m_sessions));
  }

private:
  StringTable::Kind GetTextKind() const {
    return m_file.GetInfo().IsWord97() ? StringTable::Kind::word_97 : StringTable::Kind::older;
  }

  // A mark may stand behind the name.
  static void DescribeAutoText(XML::Tree& tree, const Node& properties, std::string name) {
    // Must go before CleanText, so that the mark is seen as it is stored.
    if (name.ends_with('\1')) name.pop_back();
    PutValue(tree, properties, el::name, CleanText(std::move(name)));
    const Node& category = tree.Insert(properties, el::category);
    PutValue(tree, category, el::name, "General");
    PutValue(tree, category, el::gallery, "autoTxt");
    PutValue(tree, tree.Insert(properties, el::behaviors), el::behavior, "content");
  }

  // The size must be the true one although the elements aren't used, because positions and
  // elements share one table.
  std::vector<uint32_t> ReadPositions(OldWordTable table, size_t element_size) const {
    const Plex plex(m_file.GetTable(table), element_size);
    std::vector<uint32_t> positions;
    for (size_t i = 0; i < plex.GetCount(); ++i) positions.push_back(plex.GetPosition(i));
    return positions;
  }

  // Fills m_source for the writers. It appends to the lists of authors and bookmarks, so it must
  // run just once for an object.
  void ReadMarks() {
    m_source.sessions = &m_sessions;
    using Kind = StringTable::Kind;
    const bool is_new = m_file.GetInfo().IsWord97();
    m_source.footnotes = ReadPositions(OldWordTable::footnote_references, 2);
    m_source.endnotes = ReadPositions(OldWordTable::endnote_references, 2);
    const StringTable authors(m_file.GetTable(OldWordTable::revision_authors), GetTextKind());
    for (size_t i = 0; i < authors.entries.size(); ++i) m_source.authors.push_back(authors.GetText(i));

    const StringTable names(m_file.GetTable(OldWordTable::bookmark_names),
                            is_new ? Kind::word_97 : Kind::older_without_rest);
    // Starts and ends are tables of their own. The first 16 bits of a start's element give the
    // index of its end: with 2 there, the bookmark closes at position 2 of the ends.
    const Plex starts(m_file.GetTable(OldWordTable::bookmark_starts), 4),
        ends(m_file.GetTable(OldWordTable::bookmark_ends), 0);
    for (size_t i = 0; i < starts.GetCount(); ++i) {
      const size_t end = ByteFields(starts[i]).Get<uint16_t>(0);
      const int number = static_cast<int>(i);
      // Leaves out both marks together, so that no beginning is written without its end.
      if (end >= ends.GetCount() || names.GetText(i).empty()) continue;
      m_source.bookmarks.push_back({starts.GetPosition(i), number, false, names.GetText(i)});
      // An end before its beginning is moved up to it, which makes the bookmark empty. Both marks
      // share the number; the name stands at the beginning alone.
      m_source.bookmarks.push_back({std::max(ends.GetPosition(end), starts.GetPosition(i)), number, true, {}});
    }
    // Has to be stable: for an empty bookmark from 40 to 40 the beginning was added first and must
    // stay in front of the end.
    std::ranges::stable_sort(m_source.bookmarks, {}, &StorySource::Mark::position);
    // Sections end in the middle of the text, so the writer calls back here when it gets to one.
    m_source.put_section = [this](XML::Tree& tree, const Node& node, size_t number) { PutSection(tree, node, number); };
    m_source.put_picture = [this](XML::Tree& tree, const Node& run, opc::Part& part, uint32_t,
                                  const ModifierLists& modifiers) { m_pictures.Put(tree, run, part, modifiers); };
    m_source.put_drawing = [this](XML::Tree& tree, const Node& run, opc::Part& part, uint32_t position,
                                  const ModifierLists&) { m_drawings.Put(tree, run, part, position); };
  }

  // The last text of all boxes is empty.
  void WriteTextBox(XML::Tree& tree, const Node& into, opc::Part& part, size_t box, bool in_header) {
    constexpr size_t kDescription = 22;
    const Plex texts(m_file.GetTable(in_header ? OldWordTable::header_text_box_texts : OldWordTable::text_box_texts),
                     kDescription);
    StoryWriter writer(m_source, part, tree, StoryWriter::Kind::text_box);
    // Without a text for the box, an empty range is still written into it.
    if (box >= texts.GetCount()) return writer.Write(into, {});
    // The positions count from the beginning of the boxes' story; GetPart places them in the whole
    // text.
    writer.Write(into, m_file.GetPart(in_header ? Story::header_text_boxes : Story::text_boxes, texts.GetPosition(box),
                                      texts.GetPosition(box + 1)));
  }

  void AddFonts() {
    opc::Part& part = AddPart(m_text, PartKind::font_table);
    XML::Tree tree = MakeFonts(m_source.formats);
    // Needs the part as well as the tree, since the files of fonts are related to the part. The
    // tree is handed over after this.
    PutEmbeddedFonts(tree, part, m_source.formats);
    part.SetTree(std::move(tree));
  }

  void AddNumbering() {
    opc::Part& part = AddPart(m_text, PartKind::numbering);
    XML::Tree tree = MakeNumbering(m_source.formats);
    // The pictures become related to the part of the numbering and not to the document, because
    // the bullets stand in its XML.
    PutPictureBullets(tree, part);
    part.SetTree(std::move(tree));
  }

  // The pictures that stand for numbers lie in the text, under a bookmark; lists count its runs.
  void PutPictureBullets(XML::Tree& tree, opc::Part& part) {
    using Mark = StorySource::Mark;
    // Marks of ends have no name, so this finds a beginning.
    const auto begin = std::ranges::find(m_source.bookmarks, "_PictureBullets", &Mark::name);
    if (begin == m_source.bookmarks.end()) return;
    // Searching from the beginning on is enough, as the marks are sorted and an end is not before
    // its beginning.
    const auto end = std::find_if(begin, m_source.bookmarks.end(),
                                  [&](const Mark& mark) { return mark.is_end && mark.number == begin->number; });
    if (end == m_source.bookmarks.end()) return;
    const auto& runs = m_file.GetRuns();
    const size_t first = OldWordFile::FindAt(runs, begin->position);
    // Goes on while the run before ends inside of the bookmark. If that ends at 12, a run up to 11
    // is followed by one more, and a run up to 12 is the last.
    for (size_t i = first; i < runs.size() && (i == first || runs[i - 1].end < end->position); ++i) {
      const Node& bullet = tree.Insert(*tree.Root().Child(el::numbering), el::numPicBullet);
      // Counts runs and not pictures, as lists refer to the place of a run. When a run without a
      // picture is removed below, its number stays unused and those behind it still fit.
      SetNumber(tree, bullet, w::NumPicBullet::numPicBulletId.name, static_cast<int64_t>(i - first));
      m_pictures.Put(tree, bullet, part, runs[i].modifiers);
      if (!bullet.First()) tree.Remove(bullet);
    }
  }

  // Whether its pages have a background.
  bool AddBody() {
    XML::Tree tree;
    const Node& document = tree.Insert(tree.Root(), el::document);
    // Must come before the body is inserted, as the background stands in front of it in the
    // document.
    const bool has_background = m_drawings.PutBackground(tree, document);
    const Node& body = tree.Insert(document, el::body);
    StoryWriter(m_source, m_text, tree, StoryWriter::Kind::body).Write(body, m_file.GetStory(Story::main));
    // The last section is described at the end of the body; those before it come through
    // put_section. Without sections the number is 0, and PutSection uses no modifiers.
    PutSection(tree, tree.Insert(body, el::sectPr), std::max<size_t>(m_file.GetSections().size(), 1) - 1);
    m_text.SetTree(std::move(tree));
    return has_background;
  }

  // Before Word 97, only those are stored that there are: three bits of the document's properties tell the separators,
  // six bits of each section its headers.
  size_t FindHeader(size_t section, size_t kind) const {
    // Each section has six places, whether used or not: kind 3 of section 2 is at 6 + 2 * 6 + 3 =
    // 21.
    if (m_file.GetInfo().IsWord97()) return kSeparators + section * kHeadersOfSection + kind;
    const ByteFields properties(m_file.GetTable(OldWordTable::document_properties));
    // The separators that exist come first, one story for each bit that is set.
    size_t story = std::popcount(static_cast<uint8_t>(properties.Get<uint8_t>(1) & 7));
    for (size_t i = 0; i <= section && i < m_file.GetSections().size(); ++i) {
      uint8_t kinds = 0;
      Modifier modifier;
      // Goes through the section's modifiers to the end, so the last one with this code counts.
      // Without one the section has no headers.
      for (Modifiers list(m_file.GetSections()[i].modifiers, m_file.GetForm()); list.Next(modifier);)
        if (modifier.code == 0x3014) kinds = modifier.Get<uint8_t>() & 63;
      // Sections in front add the stories that they have.
      if (i < section) {
        story += std::popcount(kinds);
        continue;
      }
      // Counts the lower kinds that are there. With kinds 0x0B and kind 3, bits 0 and 1 are set
      // below it, so its story is the third of the section.
      const auto before = static_cast<uint8_t>(kinds & ((1 << kind) - 1));
      // Half of the maximum lies behind any real table, and the caller can still add 1 without
      // wrapping to 0.
      return kinds >> kind & 1 ? story + std::popcount(before) : SIZE_MAX / 2;
    }
    return SIZE_MAX / 2;
  }

  // Headers that a section doesn't have are those of the one before.
  void PutSection(XML::Tree& tree, const Node& node, size_t number) {
    const auto& sections = m_file.GetSections();
    PutSectionFormat(tree, node, number < sections.size() ? sections[number].modifiers : Bytes(), m_file.GetForm());
    // The order is that of the stories and of the bits in FindHeader; it must not change.
    constexpr std::pair<PartKind, StringRef> kOrder[kHeadersOfSection] = {
        {PartKind::header, "even"},    {PartKind::header, "default"}, {PartKind::footer, "even"},
        {PartKind::footer, "default"}, {PartKind::header, "first"},   {PartKind::footer, "first"}};
    const Plex stories(m_file.GetTable(OldWordTable::headers), 0);
    for (size_t i = 0; i < kHeadersOfSection; ++i) {
      const size_t story = FindHeader(number, i);
      const uint32_t begin = stories.GetPosition(story), end = stories.GetPosition(story + 1);
      // An empty story gets no part and no reference, which is how a section takes over the header
      // before it.
      if (story >= stories.GetCount() || end <= begin) continue;
      const auto& [kind, type] = kOrder[i];
      std::string id;
      // Leaves out the last letter of the story, its closing mark; `end` is greater than `begin`
      // here, so this can't go below it. AddPart also fills the id that the reference needs.
      AddHeader(AddPart(m_text, kind, &id), kind, m_file.GetPart(Story::headers, begin, end - 1));
      const Node& reference = tree.Insert(node, kind == PartKind::header ? el::headerReference : el::footerReference);
      SetText(tree, reference, w::HdrFtrRef::type.name, type);
      SetText(tree, reference, w::HdrFtrRef::r_id.name, id);
    }
  }

  void AddHeader(opc::Part& part, PartKind kind, OldWordFile::Range range) {
    // A tree of its own, because this can run while the tree of the body is still being written.
    XML::Tree tree;
    const Node& root = tree.Insert(tree.Root(), kind == PartKind::header ? el::hdr : el::ftr);
    StoryWriter(m_source, part, tree, StoryWriter::Kind::header).Write(root, range);
    part.SetTree(std::move(tree));
  }

  void AddNotes(Story story, OldWordTable table, PartKind kind, Name all, Name one, StoryWriter::Kind story_kind) {
    const OldWordFile::Range range = m_file.GetStory(story);
    const Plex texts(m_file.GetTable(table), 0);
    // One position alone bounds no text, so at least two are needed. Without notes no part is
    // made.
    if (range.begin == range.end || texts.GetCount() < 2) return;
    opc::Part& part = AddPart(m_text, kind);
    XML::Tree tree;
    const Node& notes = tree.Insert(tree.Root(), all);
    const bool is_comment = story_kind == StoryWriter::Kind::comment;
    const std::vector<std::string> authors = is_comment ? ReadCommentAuthors() : std::vector<std::string>();
    if (!is_comment) AddSeparators(tree, notes, one);
    StoryWriter writer(m_source, part, tree, story_kind);
    for (size_t i = 0; i + 1 < texts.GetCount(); ++i) {  // the last one is empty
      const Node& note = tree.Insert(notes, one);
      // Notes count from 1, as the separators have -1 and 0, and comments from 0. References in
      // the text must count the same way.
      SetNumber(tree, note, w::FtnEdn::id.name, static_cast<int64_t>(is_comment ? i : i + 1));
      if (is_comment) DescribeComment(tree, note, i, authors);
      // The positions count from the beginning of this story, not of the whole text.
      writer.Write(note, m_file.GetPart(story, texts.GetPosition(i), texts.GetPosition(i + 1)));
    }
    part.SetTree(std::move(tree));
  }

  void AddSeparators(XML::Tree& tree, const Node& notes, Name one) {
    // Notes need these two special ones in front, each a paragraph with a single run.
    constexpr std::tuple<int, StringRef, Name> kKinds[] = {{-1, "separator", el::separator},
                                                           {0, "continuationSeparator", el::continuationSeparator}};
    for (const auto& [id, type, element] : kKinds) {
      const Node& note = tree.Insert(notes, one);
      SetNumber(tree, note, w::FtnEdn::id.name, id);
      SetText(tree, note, w::FtnEdn::type.name, type);
      tree.Insert(tree.Insert(tree.Insert(note, el::p), el::r), element);
    }
  }

  std::vector<std::string> ReadCommentAuthors() const {
    const bool is_new = m_file.GetInfo().IsWord97();
    std::vector<std::string> authors;
    for (ByteReader names(m_file.GetTable(OldWordTable::comment_authors)); !names.AtEnd();) {
      // Word 97 counts units of 16 bits, before that a byte counts letters of one byte: a length
      // of 4 takes 8 or 4 bytes.
      const size_t size = is_new ? size_t{names.Read<uint16_t>()} * 2 : names.Read<uint8_t>();
      // Empty names are kept too, since comments refer to authors by their place in this list.
      authors.push_back(
          CleanText(DecodeText(names.ReadBytes(size), is_new ? uint32_t{e_page_utf16} : uint32_t{e_page_western})));
    }
    return authors;
  }

  // The reference: 0 initials behind their length, 20 number of the author
  void DescribeComment(XML::Tree& tree, const Node& comment, size_t number, const std::vector<std::string>& authors) {
    const bool is_new = m_file.GetInfo().IsWord97();
    // The initials have a fixed room of a length and 9 letters, 20 bytes in Word 97 and 10 before.
    // This is why the author's number stands at 20 or 10.
    const Plex references(m_file.GetTable(OldWordTable::comment_references), is_new ? 30 : 20);
    ByteReader reader(references[number]);
    // Held to the 9 letters that there is room for, so that a wrong length can't reach into the
    // author's number.
    const size_t length = std::min<size_t>(is_new ? reader.Read<uint16_t>() : reader.Read<uint8_t>(), 9);
    const Bytes initials = reader.ReadBytes(is_new ? 2 * length : length);
    SetText(tree, comment, w::Comment::initials.name,
            CleanText(DecodeText(initials, is_new ? uint32_t{e_page_utf16} : uint32_t{e_page_western})));
    // Read from the beginning of the reference again, because the reader stands behind initials of
    // varying length.
    const size_t author = ByteFields(references[number]).Get<uint16_t>(is_new ? 20 : 10);
    // A number without an author gives an empty name; the attribute is written in either case.
    SetText(tree, comment, w::Comment::author.name, author < authors.size() ? StringRef(authors[author]) : StringRef());
    const ByteFields extra(m_file.GetTable(OldWordTable::comment_dates));
    // The entries have 18 bytes, with the time first: that of comment 2 is at 36. A time that
    // can't be written leaves the date out.
    if (const std::string time = FormatTime(extra.Get<uint32_t>(18 * number)); !time.empty())
      SetText(tree, comment, w::Comment::date.name, time);
  }

  const OldWordFile& m_file;
  StorySource m_source;
  std::set<uint32_t> m_sessions;
  // One object for the body, headers, notes and bullets, so that they share the pictures stored
  // before. It is declared behind m_file, which it is made from.
  OldPictures m_pictures{m_file};
  OldDrawings m_drawings{m_file, [this](XML::Tree& tree, const Node& into, opc::Part& part, size_t box,
                                        bool in_header) { WriteTextBox(tree, into, part, box, in_header); }};
  opc::Part& m_text;
};

// Damaged ones are left out: the document itself doesn't need them.
void AddAutoText(const OldWordFile& document, const std::shared_ptr<const CompoundFile>& file, StringRef password,
                 opc::Part& text) {
  const uint32_t place = document.GetInfo().auto_text;
  // 0 means that the file has no AutoText.
  if (place == 0) return;
  std::optional<OldWordFile> auto_text;
  try {
    // Opens the same file again at another place; the password is the same.
    auto_text.emplace(file, password, place);
  } catch (const Common::BadAllocException&) {
    // Running out of memory tells nothing about the AutoText, so it must not be passed over as
    // damage.
    throw;
  } catch (const Common::Exception&) {
    return;
  }
  // The part is made just when there are texts, so that no empty glossary arises.
  if (!auto_text->GetTable(OldWordTable::auto_texts).empty())
    OldWordConverter(*auto_text, AddPart(text, PartKind::glossary)).ConvertAutoText();
}

}  // namespace

std::unique_ptr<opc::Package> ConvertOldWord(CompoundFile file, StringRef password, RunInfo&) {
  // Shared, because the document and its AutoText both read from this file.
  const auto shared = std::make_shared<const CompoundFile>(std::move(file));
  const OldWordFile document(shared, password);
  auto package = std::make_unique<opc::Package>();
  opc::Part& text = AddPart(*package, PartKind::document);
  // Writes the main document in full before the glossary is added to the same part.
  OldWordConverter(document, text).Convert();
  AddAutoText(document, shared, password, text);
  AddProperties(*package, *shared);
  return package;
}

}  // namespace qox::Legacy
