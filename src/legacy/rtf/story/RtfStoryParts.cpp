// What stands in the texts of RTF besides letters, and the groups that hold something else.
#include "base/format/SerialDateTime.h"
#include "io/schema/Schema.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/v.h"
#include "legacy/drawing/InlinePicture.h"
#include "legacy/parts/WordNodes.h"
#include "legacy/rtf/objects/RtfFields.h"
#include "legacy/rtf/objects/RtfPictures.h"
#include "legacy/rtf/objects/RtfShapes.h"
#include "legacy/rtf/story/RtfStory.h"
#include "legacy/shapes/ShapeTypes.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
namespace tok = XML::tok;
using XML::Name;
using XML::Node;

constexpr size_t kMostFields = 100;  // one in the other; of deeper ones the result stays

std::string GetLiteral(int32_t token) { return XML::Schema::Literal(static_cast<XML::Token>(token)).ToStdString(); }

// As Word writes it without another wish: "4:05 PM"
std::string DescribeTime() {
  const auto now = Common::SerialDateTime::Now();
  // Hour 0 gives (0 + 11) % 12 + 1 = 12 and hour 13 gives 1, so midnight and noon both show as 12.
  // Adding 100 to the minutes and cutting the first digit keeps the leading zero: 5 becomes "105",
  // then "05".
  const int hour = static_cast<int>(now.hours), minute = static_cast<int>(now.minutes);
  return std::to_string((hour + 11) % 12 + 1) + ":" + std::to_string(100 + minute).substr(1) +
         (hour < 12 ? " AM" : " PM");
}

// An endnote says so before its text.
bool IsEndnote(RtfReader reader) {
  // The reader is taken by value, so this looks ahead on a copy and ReadNote can still read the
  // whole note from its start.
  for (RtfGroup group(reader); const RtfToken* token = group.Next();) {
    if (token->Is("ftnalt")) return true;
    // Once letters come, the note's text has begun and the word can no longer precede it, so it
    // counts as a footnote.
    if (token->kind == RtfToken::letters) return false;
  }
  return false;
}

}  // namespace

// True means that the word is dealt with here, even if its group was skipped or nothing was done;
// false leaves the word to the caller.
bool RtfStory::DoGroup(const RtfWord& word) {
  const bool is_text = m_state.mode == Mode::shown || m_state.mode == Mode::label;
  switch (word.GetAction()) {
    case RtfAction::fonts:
      m_header.ReadFonts(m_reader);
      // The fonts just read can change which code page the bytes of the following text belong to,
      // so this has to come after the table.
      UpdateCodePages();
      return true;
    case RtfAction::colours:
      m_header.ReadColours(m_reader);
      return true;
    case RtfAction::styles:
      m_header.ReadStyles(m_reader);
      return true;
    case RtfAction::lists:
      m_header.ReadLists(m_reader);
      return true;
    case RtfAction::list_overrides:
      m_header.ReadListOverrides(m_reader);
      return true;
    case RtfAction::skip:
      m_reader.SkipGroup();
      return true;
    case RtfAction::label:
      // GetPieces chooses between label and text by the mode, so what was read so far must be
      // flushed while the old mode still holds. Only shown text turns into a label; a hidden group
      // stays hidden.
      Flush();
      if (m_state.mode == Mode::shown) m_state.mode = Mode::label;
      return true;
    case RtfAction::note:
      if (m_kind == Kind::body && is_text) ReadNote();
      return true;
    case RtfAction::header:
      if (m_kind == Kind::body)
        ReadHeader(static_cast<size_t>(word.value));
      else
        m_reader.SkipGroup();
      return true;
    case RtfAction::picture:
      if (is_text)
        AddPicture();
      else
        m_reader.SkipGroup();
      return true;
    case RtfAction::shape_picture:
      return true;
    case RtfAction::shape:
      // The level is counted in the document, which all nested stories share, so shapes within the
      // text of shapes are bounded too. Deeper ones are skipped whole.
      if (is_text && m_document.level < RtfDocument::kMostLevels)
        AddShape();
      else
        m_reader.SkipGroup();
      return true;
    case RtfAction::field:
      BeginField();
      return true;
    case RtfAction::instruction:
      // Without a field around it there is no entry in m_fields to take the instruction, so the
      // group is passed over.
      if (m_fields.empty())
        m_reader.SkipGroup();
      else
        m_state.mode = Mode::instruction;
      return true;
    case RtfAction::result:
      if (!m_fields.empty()) ReadResult();
      return true;
    case RtfAction::form_field: {
      std::string kind;
      // The group is read even when no field is open, so that the reader gets past it; what came
      // out is then dropped.
      std::unique_ptr<XML::Tree> form = ReadRtfFormField(m_reader, m_state.code_page, kind);
      if (m_fields.empty()) return true;
      m_fields.back().form = std::move(form);
      m_fields.back().form_kind = std::move(kind);
      return true;
    }
    default:
      return false;
  }
}

bool RtfStory::DoText(const RtfWord& word, const RtfToken& token) {
  const bool is_shown = m_state.mode == Mode::shown;
  const auto put_break = [this](XML::Token type) {
    Add(MakePiece(el::br, {{w::Br::type.name, XML::Schema::Literal(type).ToStdString()}}));
  };
  switch (word.GetAction()) {
    case RtfAction::character:
    case RtfAction::unicode:
      if (m_state.mode != Mode::hidden) m_text.Add(token, m_state.replaced);
      return true;
    case RtfAction::tab:
      Add(MakePiece(el::tab));
      return true;
    case RtfAction::line:
      Add(MakePiece(el::br));
      return true;
    case RtfAction::column:
      put_break(tok::column);
      return true;
    case RtfAction::page:
      put_break(tok::page);
      return true;
    case RtfAction::paragraph:
      // Only shown text can end a paragraph. The same word in a label or an instruction is taken
      // as handled and changes nothing.
      if (is_shown) EndParagraph(GetDepth());
      return true;
    case RtfAction::section:
      // The paragraph has to end before its section does, and at depth 0, outside of tables.
      // EndSection gets the node that EndParagraph returns.
      if (is_shown && m_kind == Kind::body) EndSection(EndParagraph(0));
      return true;
    case RtfAction::note_mark:
      AddNoteMark();
      return true;
    case RtfAction::page_number:
      AddField("PAGE");
      return true;
    case RtfAction::date:
      AddField("DATE");
      return true;
    case RtfAction::time:
      AddField("TIME", DescribeTime());
      return true;
    case RtfAction::section_number:
      AddField("SECTION", std::to_string(m_document.section));
      return true;
    case RtfAction::positional_tab:
      // One value packs two tokens: the low 16 bits tell what the tab is relative to, the bits
      // above them its alignment. With 0x00050007 these are tokens 7 and 5. A leader of 0 means
      // that none was set.
      Add(MakePiece(el::ptab, {{w::PTab::relativeTo.name, GetLiteral(word.value & 0xFFFF)},
                               {w::PTab::alignment.name, GetLiteral(word.value >> 16)},
                               {w::PTab::leader.name, m_state.tab_leader ? GetLiteral(m_state.tab_leader) : "none"}}));
      return true;
    default:
      return false;
  }
}

void RtfStory::ReadHeader(size_t slot) {
  // Slots 0 to 3 are headers and 4 to 7 footers, which fills the eight places of m_headers.
  constexpr size_t kFirstFooter = 4;
  const bool is_header = slot < kFirstFooter;
  std::string& id = m_headers[slot];  // the last one of its kind counts
  // An empty id means that this slot has no part yet; AddPart gets its address to fill it in. A
  // later group for the same slot finds the id and reuses the part, whose tree is then replaced.
  opc::Part& part = id.empty() ? AddPart(m_document.part, is_header ? PartKind::header : PartKind::footer, &id)
                               : *m_document.part.Related(id);
  XML::Tree tree;
  const Node& root = tree.Insert(tree.Root(), is_header ? el::hdr : el::ftr);
  RtfStory(m_document, part, tree, root, Kind::header).Read();
  // The story writes into the tree through a reference, so the tree may move into the part only
  // after Read is done.
  part.SetTree(std::move(tree));
}

// In the text it stands for the note that follows, in that for its number.
void RtfStory::AddNoteMark() {
  // This mark has no id yet. ReadNote finds it as the last piece and completes it, changing the
  // element if the note turns out to be an endnote.
  if (m_kind == Kind::body) Add(MakePiece(el::footnoteReference));
  if (m_kind == Kind::footnote) Add(MakePiece(el::footnoteRef));
  if (m_kind == Kind::endnote) Add(MakePiece(el::endnoteRef));
}

void RtfStory::ReadNote() {
  // The text before the note must be among the pieces before GetLast is asked, or an older mark
  // could be taken for the one next to this note.
  Flush();
  const bool is_endnote = IsEndnote(m_reader);
  RtfNotes& notes = is_endnote ? m_document.endnotes : m_document.footnotes;
  const Node& note = notes.Add(m_document.part);
  // Add comes first, so the count already includes this note and the first id is 1. Footnotes and
  // endnotes are counted apart.
  const std::pair<Name, std::string> id{w::FtnEdnRef::id.name, std::to_string(notes.GetCount())};
  const Name reference = is_endnote ? el::endnoteReference : el::footnoteReference;
  RtfPiece* last = GetPieces().GetLast();
  if (last && last->IsOpenNoteMark()) {
    last->element = reference;
    last->attributes = {id};
  } else {
    // No automatic mark came just before, so the text there, such as the star in "a*", serves as
    // the mark. The reference goes in front of it and says that a custom mark follows.
    GetPieces().AddBeforeText(MakePiece(reference, {{w::FtnEdnRef::customMarkFollows.name, "1"}, id}));
  }
  // The kind makes the note mark inside stand for the note's own number, and keeps notes within
  // notes from being read as such, since DoGroup wants the body for that.
  RtfStory(m_document, notes.GetPart(), notes.GetTree(), note, is_endnote ? Kind::endnote : Kind::footnote).Read();
}

void RtfStory::AddPicture() {
  const RtfPicture picture = ReadRtfPicture(m_reader, m_part.GetPackage());
  if (!picture.file) return;
  RtfPiece piece = MakePiece({});
  piece.object = std::make_unique<XML::Tree>();
  XML::Tree& tree = *piece.object;
  const Node& shape =
      PutInlinePicture(tree, tree.Root(), m_part, {*picture.file, picture.width, picture.height, picture.crops});
  // What a horizontal rule needs is put on the same shape that holds the picture.
  picture.rule.Put(tree, shape);
  Add(std::move(piece));
}

void RtfStory::AddShape() {
  ++m_document.level;
  // The shape reader calls back for text inside a shape. It is read by a story of its own, into
  // the same part but under the node that it is given.
  RtfShapes shapes(m_document, m_part, [this](XML::Tree& tree, const Node& into) {
    RtfStory(m_document, m_part, tree, into, Kind::text_box).Read();
  });
  RtfPiece piece = MakePiece({});
  piece.object = shapes.Read();
  Add(std::move(piece));
  --m_document.level;
}

// Writes a whole field at once, from begin to end, so it needs no entry in m_fields and does not
// count among the open ones.
void RtfStory::AddField(StringRef instruction, StringRef result) {
  const auto mark = [this](const char* type) { Add(MakePiece(el::fldChar, {{w::FldChar::fldCharType.name, type}})); };
  mark("begin");
  RtfPiece text = MakePiece(el::instrText);
  text.text = instruction.ToStdString();
  Add(std::move(text));
  if (!result.empty()) {
    mark("separate");
    RtfPiece shown = MakePiece(el::t);
    shown.text = result.ToStdString();
    Add(std::move(shown));
  }
  mark("end");
}

void RtfStory::BeginField() {
  Flush();
  if (m_state.mode == Mode::instruction) {
    // A field inside an instruction is not kept. The flag makes OpenField leave out the outer
    // field too, as its instruction would be incomplete, and only the outer result remains.
    m_fields.back().has_others = true;
    return m_reader.SkipGroup();
  }
  m_fields.push_back({m_groups.size(), m_state.mode});
  // Hidden until an instruction or a result sets another mode, so stray text in the field's group
  // does not show. The outer mode was saved just before.
  m_state.mode = Mode::hidden;
}

void RtfStory::ReadResult() {
  Field& field = m_fields.back();
  // The outer mode must be back before OpenField adds pieces, because it decides where they go.
  m_state.mode = field.outer_mode;
  OpenField(field);
  if (field.is_open) Add(MakePiece(el::fldChar, {{w::FldChar::fldCharType.name, "separate"}}));
  // OpenField has already written the symbol itself, so its result would show it twice.
  if (GetRtfFieldKind(field.instruction) == RtfFieldKind::symbol) m_state.mode = Mode::hidden;
}

// Once, when its result or its end comes.
void RtfStory::OpenField(Field& field) {
  // ReadResult and EndField both call this; the exchange lets only the first call through.
  if (std::exchange(field.is_known, true)) return;
  const std::string instruction = field.form_kind.empty() ? CleanRtfInstruction(field.instruction) : field.form_kind;
  const RtfFieldKind kind = GetRtfFieldKind(instruction);
  if (kind == RtfFieldKind::symbol) {
    const RtfSymbol symbol = ReadRtfSymbol(instruction);
    char code[8];
    // The code is cut to 16 bits and moved into the range from F000, so 74 becomes "F04A". It is
    // four digits long at most, which fits the buffer.
    std::snprintf(code, sizeof code, "%04X", (symbol.code & 0xFFFF) | 0xF000);
    RtfPiece piece = MakePiece(el::sym, {{w::Sym::font.name, symbol.font}, {w::Sym::char_.name, code}});
    // Sizes are kept in half points, so 12 becomes 24. Without a size the format of the text
    // around stays.
    if (symbol.size > 0) piece.format.Edit().Set(rtf::Text::size, symbol.size * 2);
    return Add(std::move(piece));
  }
  // If this is false, no field characters are written at all, and the result stands as plain text.
  field.is_open = kind == RtfFieldKind::stays && !field.has_others && m_open_fields < kMostFields;
  if (!field.is_open) return;
  ++m_open_fields;
  RtfPiece begin = MakePiece(el::fldChar, {{w::FldChar::fldCharType.name, "begin"}});
  begin.format = field.format;
  begin.object = std::move(field.form);
  Add(std::move(begin));
  RtfPiece text = MakePiece(el::instrText);
  text.format = field.format;
  text.text = instruction;
  Add(std::move(text));
}

void RtfStory::EndField() {
  Field& field = m_fields.back();
  m_state.mode = field.outer_mode;
  // A field without a result is first opened here, so its end follows the instruction with no
  // "separate" between them.
  OpenField(field);
  if (field.is_open) {
    Add(MakePiece(el::fldChar, {{w::FldChar::fldCharType.name, "end"}}));
    --m_open_fields;
  }
  // This must come last, since field refers to the entry that is removed.
  m_fields.pop_back();
}

}  // namespace qox::Legacy
