/*
 * Writes the content of a page anew while a ContentJudge decides what becomes of each element.
 * Walk reads from m_reader and gives each element to Add, which first rewrites the patterns and
 * the mask in the state and then writes, drops or replaces the element. Content of forms, patterns
 * and masks goes through GetCopy, which calls Walk again with a writer of its own and hands back
 * the original where it needs no copy. The flags at the end of Rewriter are shared by all levels
 * of this recursion; m_is_loose and m_has_text are saved around nested content.
 */
#include "tools/content/Rewrite.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>

#include "base/core/Exception.h"
#include "pdf/content/ElementReaderImpl.h"
#include "pdf/content/ShadowElement.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/KnownEntries.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

// Of a stream that holds content: how it was written, and what tells of its old content
bool IsOfOldContent(StringRef key) {
  // GetCopy doesn't take these over. The copy has data and resources of its own, which an old
  // Length or Filter would describe wrongly.
  static constexpr const char* kKeys[] = {"Length",       "Filter",       "DecodeParms",   "DL",        "F",
                                          "FFilter",      "FDecodeParms", "Resources",     "PieceInfo", "Metadata",
                                          "LastModified", "StructParent", "StructParents", "OPI"};
  return std::find(std::begin(kKeys), std::end(kKeys), key) != std::end(kKeys);
}

// Where the pen stands for the character. Readers tell where its glyph begins, which is another place in vertical text.
Point GetOrigin(const GState& state, const CharData& character) {
  const Font& font = state.GetFont();
  Point origin{character.x, character.y};
  if (font.IsHorizontalMode()) return origin;
  double x = 0, y = 0;
  font.GetDescendant().GetVerticalAdvance(character.char_code, x, y);
  // The font measures in thousandths of its size: an advance of 500 at size 12 moves the origin by
  // 6.
  return {origin.x + x * state.GetFontSize() / 1000, origin.y + y * state.GetFontSize() / 1000};
}

// Lets the run start where that character does, whatever text came before.
void StartAt(ShadowElement& run, const CharData& first) {
  const Point origin = GetOrigin(run.GetGState(), first);
  // The origin is in text space, so the shift is the right factor, which the text matrix then
  // scales and turns: under a scale of 2, an origin at 30 moves the start by 60.
  run.SetTextMatrix(run.GetTextMatrix() * Matrix2D(1, 0, 0, 1, origin.x, origin.y));
  run.SetPosAdjustment(0);
  if (run.GetGState().GetFont().IsHorizontalMode()) run.GetGState().SetTextRise(0);  // the place has it
}

// Made for one page and used once. Its maps share copies among all places of that page that draw
// the same object in the same way.
class Rewriter {
public:
  Rewriter(SDF::Document& doc, ContentJudge& judge) : m_doc(doc), m_judge(judge) {}

  bool Rewrite(const Page& page, OCG::Context* layers) {
    const Obj* const old_spaces = SDF::FindDict(page.FindInheritedAttribute(N::Resources), N::ColorSpace);
    const SDF::ObjHolder spaces(old_spaces ? old_spaces->Clone() : nullptr);  // the page loses its resources
    const IPDFElementReader::Scope content = m_reader.ScopedBegin(page, layers);
    ElementWriter out;
    out.keeps_digits = true;
    out.Begin(page, ContentPlacement::replacement, false, m_judge.packs_content);
    // False means that nothing has changed, and the writer is not ended. A judge that keeps
    // nothing unread has the page written even then.
    if (!Walk(*page.GetSDFObj(), out) && !m_judge.keeps_nothing_unread) return false;
    out.End();
    KeepColorSpaces(spaces.get(), *page.GetSDFObj());
    return true;
  }

private:
  // The object that has content, the patterns and the mask that it finds set, where it stands, and what shows of the
  // cell of a pattern
  using Place = std::pair<std::array<const Obj*, 4>, std::array<double, 10>>;

  bool Walk(const Obj& content, ElementWriter& out) {
    Ask([&] { m_judge.BeginContent(content, m_reader.GetCurrentGState()->GetCTM()); });
    const bool has_changed = WalkElements(out);
    // The question to the judge stands first so that it is asked in any case. The other way round,
    // a change would cut the expression short and EndContent would be left out.
    return Ask([&] { return m_judge.EndContent(out); }) || has_changed;
  }

  bool WalkElements(ElementWriter& out) {
    bool has_changed = false;
    // Nested content starts with a clean slate, and the outer text gets its own flag back at the
    // end.
    const bool was_loose = std::exchange(m_is_loose, false);
    for (bool has_more = true; has_more;) {
      try {
        Element* const element = m_reader.Next();
        has_more = element;
        if (element && Add(*element, out)) has_changed = true;
      } catch (const Common::Exception&) {
        // An error of the judge, or a font that is needed, ends the whole rewriting and must pass
        // through all levels. Any other error costs only the element that was being read.
        if (m_has_failed) throw;
        RequireFont();
        has_changed = true;
        m_is_loose = true;  // it may have been text
      }
    }
    m_is_loose = was_loose;
    return has_changed;
  }

  void RequireFont() {
    if (!m_judge.loses_no_text || !m_is_in_text || State().GetFont()) return;
    // Set before the throw, as the loop in WalkElements would otherwise swallow the exception and
    // go on without the text.
    m_has_failed = true;
    QOX_FAIL("The page has text in a font that can't be read, which would be lost");
  }

  bool Add(Element& element, ElementWriter& out) {
    if (element.GetType() == Element::e_text_begin) m_is_loose = false, m_is_in_text = true;
    if (element.GetType() == Element::e_text_end) m_is_in_text = false;
    // Asked before the paints are rewritten, so the judge sees the element with its original
    // patterns and mask.
    const bool is_touched = Ask([&] { return m_judge.IsTouched(element); });
    GStateImpl& state = static_cast<GStateImpl&>(element.GetGState());
    const PaintsOf original(state);
    // Taken away for now, since rewriting the paints below can run through other content with
    // texts of its own. It comes back only if this element is text, too.
    const bool follows_text = std::exchange(m_follows_text, false);
    const bool has_new_paints = RewritePaints(element);
    if (element.GetType() != Element::e_form) LeaveOutUnusedPatterns(element);
    // A shared_ptr calls its deleter for a null pointer, too, so this runs on each way out,
    // exceptions included. The state belongs to the reader, and later elements go on with it: they
    // must find the original paints, not those meant for this element.
    const std::shared_ptr<void> end(nullptr, [&](void*) {
      original.RestoreSpaces(state);
      if (has_new_paints) original.Restore(state);
    });
    m_follows_text = follows_text && element.GetType() == Element::e_text;
    const bool has_changed = is_touched ? AddTouched(element, out) : Write(element, false, out);
    return has_changed || has_new_paints;
  }

  bool AddTouched(Element& element, ElementWriter& out) {
    const Fate fate = element.GetType() == Element::e_text ? DecideText(element, out) : Decide(element, out);
    if (fate == Fate::keep) return Write(element, true, out);
    // Written like one that is kept, but it counts as a change, so the page or form is written
    // anew.
    if (fate == Fate::mark) return Write(element, true, out), true;
    // The element goes, but the changes of state that came with it still apply to what follows.
    if (fate == Fate::drop) out.QueueGStateChanges(element);
    if (element.GetType() == Element::e_text) m_is_loose = true;
    m_follows_text = false;
    // For an insertion the element follows what the judge has put out. For a replacement nothing
    // is left to write: DecideText, for one, has already written the glyphs that stay.
    if (fate == Fate::insert) Write(element, true, out);
    return true;
  }

  // An error of the judge is none of the content: the page stays as it is, unless all must go that nobody can judge.
  template <class Question>
  std::invoke_result_t<Question> Ask(const Question& question) {
    try {
      return question();
    } catch (const Common::Exception&) {
      // With the flag set, WalkElements passes the exception on. Without it, the element is lost
      // like a damaged one, and reading goes on.
      m_has_failed = !m_judge.keeps_nothing_unread;
      throw;
    }
  }

  Fate Decide(Element& element, ElementWriter& out) {
    return Ask([&] { return m_judge.Decide(element, out); });
  }

  Fate DecideText(Element& text, ElementWriter& out) {
    const std::vector<bool> are_kept = Ask([&] { return m_judge.ChooseGlyphs(text); });
    // No answer for single glyphs means that the judge decides on the text as a whole. Otherwise
    // all true keeps it, all false drops it, and only a mixture is written in pieces.
    if (are_kept.empty()) return Decide(text, out);
    if (std::ranges::find(are_kept, false) == are_kept.end()) return Fate::keep;
    if (std::ranges::find(are_kept, true) == are_kept.end()) return Fate::drop;
    // Only the glyphs that stay count here: a pattern that just a removed Type 3 glyph paints with
    // would otherwise remain in the file.
    LeaveOutUnusedPatterns(text, &are_kept);
    WriteGlyphs(text, are_kept, out);
    return Fate::replace;
  }

  bool Write(Element& element, bool is_touched, ElementWriter& out) {
    const Element::Type type = element.GetType();
    if (type == Element::e_form) return AddForm(element, is_touched, out);
    if (type == Element::e_text) return WriteText(element, out);
    // After a gap StartAt gives texts their places, so the step to a new line is not written. Its
    // changes of state still are needed.
    if (m_is_loose && type == Element::e_text_new_line)
      out.QueueGStateChanges(element);
    else
      out.WriteElement(element);
    return false;
  }

  bool WriteText(Element& text, ElementWriter& out) {
    // GetCopy reads this to learn whether the content needs fonts.
    m_has_text = true;
    ShadowElement run(text);  // the element itself would bring the other runs of its array along
    std::string codes;
    const bool has_new_codes = m_judge.Recode(text, codes);
    if (has_new_codes) run.SetTextData(codes);
    const CharIterator first = text.GetCharIterator();
    const GState& state = text.GetGState();
    const bool can_follow = state.GetTextRise() == 0 && state.GetFont().IsHorizontalMode();
    // A text can go without a place only if it has no matrix of its own, no rise, and runs
    // horizontally. If A, B and C share a line and A is dropped, B gets a matrix from StartAt and
    // C simply follows B.
    m_follows_text &= can_follow && !text.HasTextMatrix();
    if (m_is_loose && !m_follows_text && first != text.GetCharIteratorEnd()) {
      StartAt(run, *first);
      m_follows_text = can_follow;
    }
    out.WriteElement(run);
    // A new place alone is not reported, as it comes only after a loss that has been reported
    // already.
    return has_new_codes;
  }

  // A form without resources, or fonts among them, has those of its page, which gets new ones.
  bool AddForm(Element& element, bool is_touched, ElementWriter& out) {
    Obj* const form = element.GetXObject();
    Obj* shown = form;
    // An untouched form with fonts of its own is not even opened and stays the same object.
    if (is_touched || !SDF::FindDict(SDF::FindDict(form, N::Resources), N::Font))
      shown = GetCopy(
          *form, element.GetCTM(), [this] { m_reader.FormBegin(); }, {}, is_touched);
    if (shown != form) element.SetXObject(shown);
    LeaveOutUnusedPatterns(element);  // now that it has lost what it loses
    out.WriteElement(element);
    return shown != form;
  }

  struct PaintsOf {
    explicit PaintsOf(const GState& state)
        : fill(state.GetFillPattern()),
          stroke(state.GetStrokePattern()),
          fill_color(state.GetFillColor()),
          stroke_color(state.GetStrokeColor()),
          fill_definition(CopyDefinition(state.GetFillColorSpace())),
          stroke_definition(CopyDefinition(state.GetStrokeColorSpace())),
          fill_space(fill_definition ? ColorSpace(fill_definition.get()) : state.GetFillColorSpace()),
          stroke_space(stroke_definition ? ColorSpace(stroke_definition.get()) : state.GetStrokeColorSpace()),
          mask(state.GetSoftMask() ? *state.GetSoftMask() : SoftMask()),
          mask_place(state.GetSoftMaskTransform()) {}
    void Restore(GStateImpl& state) const {
      if (fill.IsValid()) state.SetFillColor(fill, fill_color);
      if (stroke.IsValid()) state.SetStrokeColor(stroke, stroke_color);
      if (mask.IsValid()) state.SetSoftMask(&mask, mask_place);
    }

    // LeaveOutPattern swaps a pattern space for a gray one, so a type that differs from the saved
    // one shows where it did. The colour is set after the space that it belongs to.
    void RestoreSpaces(GStateImpl& state) const {
      if (fill_space.GetType() != state.GetFillColorSpace().GetType()) {
        state.SetColorSpace(true, fill_space, fill_definition);
        state.SetFillColor(fill, fill_color);
      }
      if (stroke_space.GetType() != state.GetStrokeColorSpace().GetType()) {
        state.SetColorSpace(false, stroke_space, stroke_definition);
        state.SetStrokeColor(stroke, stroke_color);
      }
    }

    // Of a space for patterns that stands in the content: it would go with the state that has it.
    static std::shared_ptr<Obj> CopyDefinition(const ColorSpace& space) {
      const Obj* const definition = space.GetType() == ColorSpace::e_pattern ? space.GetSDFObj() : nullptr;
      // Null means that the space can be kept as it is: it is none for patterns, is only a name,
      // or its definition belongs to a document.
      if (!definition || definition->IsName() || definition->GetDoc()) return nullptr;
      return {definition->Clone(), SDF::ObjReleaser()};
    }

    PatternColor fill, stroke;
    ColorPt fill_color, stroke_color;
    // Members are initialized in the order of their declaration. The spaces below are built from
    // these definitions, so these must stay ahead of them.
    std::shared_ptr<Obj> fill_definition, stroke_definition;
    ColorSpace fill_space, stroke_space;
    SoftMask mask;
    Matrix2D mask_place;
  };

  // Also what the element doesn't use: its state would keep that in the file.
  bool RewritePaints(const Element& element) {
    if (m_judge.judges_each_drawing) return false;
    constexpr double kFar = 1e7;
    Rect box;
    const bool paints = IsPaintingElement(element), is_form = element.GetType() == Element::e_form;
    // Where the bounds are unknown, the element counts as painting everywhere, so nothing of a
    // pattern is taken for hidden.
    if (paints && !element.GetBBox(box)) box = {-kFar, -kFar, kFar, kFar};
    const bool fills = paints && (element.IsFilled() || element.IsImageMask() || is_form);
    const bool strokes = paints && (element.IsStroked() || is_form);
    const bool has_new_fill = RewritePattern(true, fills ? box : Rect());
    const bool has_new_stroke = RewritePattern(false, strokes ? box : Rect());
    // The mask comes first in the expression, and both patterns were done before it, so that no
    // result keeps another rewriting from being run.
    return RewriteMask() || has_new_fill || has_new_stroke;
  }

  void LeaveOutUnusedPatterns(Element& element, const std::vector<bool>* shown_glyphs = nullptr) {
    if (m_judge.judges_each_drawing) return;
    GState& state = element.GetGState();
    for (const bool fill : {true, false}) {
      const Obj* const pattern = FindPattern(state, fill);
      // What is not shown is replaced by plain gray in the state, so that the writer finds no
      // pattern to refer to. RestoreSpaces undoes that when the element is done.
      if (pattern && !Shows(element, *pattern, shown_glyphs)) LeaveOutPattern(state, fill);
    }
  }

  static const Obj* FindPattern(const GState& state, bool fill) {
    const ColorSpace& space = fill ? state.GetFillColorSpace() : state.GetStrokeColorSpace();
    if (space.GetType() != ColorSpace::e_pattern) return nullptr;
    return (fill ? state.GetFillPattern() : state.GetStrokePattern()).GetSDFObj();
  }

  // Forms and glyphs with content of their own may paint with what they find set, or not.
  bool Shows(const Element& element, const Obj& pattern, const std::vector<bool>* shown_glyphs = nullptr) {
    if (!IsPaintingElement(element)) return false;
    const GState& state = element.GetGState();
    if (element.GetType() == Element::e_form) {
      // Opens the form for ContentShows, whose scope takes it from there. The same goes for the
      // glyphs below.
      m_reader.FormBegin();
      return ContentShows(pattern);
    }
    if (element.GetType() == Element::e_text && state.GetFont().GetType() == Font::e_Type3) {
      size_t i = 0;
      for (CharIterator c = element.GetCharIterator(); c != element.GetCharIteratorEnd(); c.Next()) {
        // The index must move with each glyph, skipped or not, or the flags would no longer fit
        // the characters.
        if (shown_glyphs && !(*shown_glyphs)[i++]) continue;
        m_reader.Type3FontBegin(*c);
        if (ContentShows(pattern)) return true;
      }
      return false;
    }
    return ((element.IsFilled() || element.IsImageMask()) && FindPattern(state, true) == &pattern) ||
           (element.IsStroked() && FindPattern(state, false) == &pattern);
  }

  bool ContentShows(const Obj& pattern) {  // the content that was just opened
    const IPDFElementReader::Scope content(m_reader);
    for (;;) {
      try {
        const Element* const element = m_reader.Next();
        if (!element) return false;
        if (Shows(*element, pattern)) return true;
      } catch (const Common::Exception&) {  // what is damaged shows nothing
      }
    }
  }

  GStateImpl& State() { return static_cast<GStateImpl&>(*m_reader.GetCurrentGState()); }

  bool RewritePattern(bool fill, const Rect& painted) {
    GStateImpl& state = State();
    const PatternColor pattern = fill ? state.GetFillPattern() : state.GetStrokePattern();
    if (!pattern.IsValid() || pattern.GetType() == PatternColor::e_shading || IsPlain(pattern, state, fill))
      return false;
    const Tiling tiling{m_reader.GetPatternBaseMatrix(state, fill) * pattern.GetMatrix(), pattern.GetXStep(),
                        pattern.GetYStep(), painted};
    // The judge sees the tiling only while the cell is read. It is a local object, so the pointer
    // to it must go on every way out; a pattern within a pattern gives the outer one back.
    const Tiling* const outer = std::exchange(m_judge.tiling, &tiling);
    const std::shared_ptr<void> end(nullptr, [&](void*) { m_judge.tiling = outer; });
    Obj* const copy = GetCopy(
        *pattern.GetSDFObj(), tiling.to_page, [&] { m_reader.PatternBegin(state, fill); }, painted);
    if (copy == pattern.GetSDFObj()) return false;
    const PatternColor replacement(copy, pattern.GetLevel());
    fill ? state.SetFillColor(replacement, ColorPt(state.GetFillColor()))
         : state.SetStrokeColor(replacement, ColorPt(state.GetStrokeColor()));
    return true;
  }

  // Hatches and the like are used for thousands of elements, and hold nothing but lines.
  bool IsPlain(const PatternColor& pattern, const GState& state, bool fill) {
    // Entered as plain, and corrected at the first element that is neither a path nor the bound of
    // a group. Later uses of the same pattern take the answer from the map.
    const auto [known, is_new] = m_plain_patterns.try_emplace(pattern.GetSDFObj(), true);
    if (!is_new) return known->second;
    m_reader.PatternBegin(state, fill);
    const IPDFElementReader::Scope content(m_reader);
    while (const Element* const element = m_reader.Next()) {
      const Element::Type type = element->GetType();
      if (type != Element::e_path && type != Element::e_group_begin && type != Element::e_group_end)
        return known->second = false;
    }
    return true;
  }

  bool RewriteMask() {
    GStateImpl& state = State();
    const SoftMask* const mask = state.GetSoftMask();
    if (!mask || !mask->IsValid() || !mask->GetGroup()) return false;
    const Matrix2D place = state.GetSoftMaskTransform();
    Obj* const group = GetCopy(*mask->GetGroup(), place, [this] { m_reader.SoftMaskBegin(); });
    if (group == mask->GetGroup()) return false;
    // One dictionary serves all uses of the same copied group. It is a new object, so the original
    // mask stays as it was for others that refer to it.
    Obj*& dictionary = m_masks[group];
    if (!dictionary) {
      dictionary = m_doc.CreateIndirectDict();
      for (const SDF::DictEntry entry : mask->GetSDFObj()->Entries()) dictionary->PutCopy(*entry.key, *entry.value);
      // After the loop, which has copied the entry for the old group as well.
      dictionary->Put(N::G, group);
    }
    const SoftMask replacement(dictionary);
    state.SetSoftMask(&replacement, place);
    return true;
  }

  // The same object when nothing in it changes.
  template <class Open>
  Obj* GetCopy(Obj& original, const Matrix2D& place, Open open, const Rect& painted = {}, bool is_touched = false) {
    if (m_copies.contains(&original)) return &original;  // elements within a form find the new paints set
    const GState& state = State();
    const Obj* const mask = state.GetSoftMask() ? state.GetSoftMask()->GetSDFObj() : nullptr;
    Obj* own = &original;
    // Points to where the result is kept: the entry in m_places, or just the local variable when
    // each drawing is judged by itself and nothing may be shared.
    Obj** known = &own;
    if (!is_touched || !m_judge.judges_each_drawing) {
      // The key has all that can make the result differ: the object, the paints it finds set, its
      // place and the painted area. The entry holds the original until the copy is done, so
      // content that leads back to itself in the same way ends there. Nested calls add entries
      // meanwhile, but a std::map never moves those it has.
      const auto [entry, is_new] =
          m_places.try_emplace({{&original, FindPattern(state, true), FindPattern(state, false), mask},
                                {place.m_a, place.m_b, place.m_c, place.m_d, place.m_h, place.m_v, painted.x1,
                                 painted.y1, painted.x2, painted.y2}},
                               &original);
      if (!is_new) return entry->second;
      known = &entry->second;
    }
    open();
    const IPDFElementReader::Scope content(m_reader);
    m_reader.ClearChangeList();
    ElementWriter out;
    out.keeps_digits = true;
    out.Begin(m_doc, m_judge.packs_content);
    out.SetDefaultGState(*m_reader.GetCurrentGState());
    const Obj* const resources = SDF::FindDict(&original, N::Resources);
    const bool outer_has_text = std::exchange(m_has_text, false);
    const bool has_changed = Walk(original, out);
    // The exchange must be the left operand: it yields what the inner content had and puts the
    // outer flag back, which a short cut would prevent.
    const bool borrows_fonts = std::exchange(m_has_text, outer_has_text) && !SDF::FindDict(resources, N::Font);
    // Unchanged content is still copied if it lacks resources or shows text without fonts of its
    // own, because it can't rely on those of a page that gets new ones.
    if (!has_changed && resources && !borrows_fonts) return &original;
    Obj* const copy = out.End();
    for (const SDF::DictEntry entry : original.Entries()) {
      if (!IsOfOldContent(entry.key->GetName())) copy->PutCopy(*entry.key, *entry.value);
    }
    if (SDF::HasName(copy, N::Subtype, N::Form)) KeepKnownEntries(*copy, kFormEntries);
    KeepColorSpaces(SDF::FindDict(resources, N::ColorSpace), *copy);
    Ask([&] { m_judge.OnCopy(*copy); });
    // From now on GetCopy returns this object as it is instead of judging its content a second
    // time.
    m_copies.insert(copy);
    return *known = copy;
  }

  // Shadings call them by their names, and the default ones decide what images in colours of the device look like.
  static void KeepColorSpaces(const Obj* spaces, Obj& content) {
    if (!spaces || spaces->Size() == 0) return;
    // The content must have its resources by now, so this is called only after the writer has
    // ended.
    Obj* const own = content.FindObj(N::Resources);
    Obj* own_spaces = own->FindObj(N::ColorSpace);
    if (!own_spaces) own_spaces = own->PutDict(N::ColorSpace);
    for (const SDF::DictEntry entry : spaces->Entries()) {
      // A name that is there already wins, since the new content refers to its spaces by these
      // names.
      if (!own_spaces->FindObj(*entry.key)) own_spaces->PutCopy(*entry.key, *entry.value);
    }
  }

  SDF::Document& m_doc;
  ContentJudge& m_judge;
  ElementReaderImpl m_reader;
  std::map<Place, Obj*> m_places;
  std::set<const Obj*> m_copies;
  std::map<const Obj*, bool> m_plain_patterns;
  std::map<const Obj*, Obj*> m_masks;  // the dictionaries of copied groups
  bool m_has_text = false;             // the content that is read now
  bool m_is_loose = false;             // text has gone, so the text after it needs places of its own
  bool m_is_in_text = false;
  bool m_has_failed = false;    // the judge, or what it asks for
  bool m_follows_text = false;  // that has one, so the next in its line is right without
};

}  // namespace

bool RewritePage(Page page, ContentJudge& judge, OCG::Context* layers) {
  QOX_REQUIRE_AS("page.IsValid()", page.IsValid(), "The page is not valid");
  return Rewriter(page.GetSDFObj()->RequireDoc(), judge).Rewrite(page, layers);
}

void LeaveOutPattern(GState& state, bool fill) {
  const ColorSpace& space = fill ? state.GetFillColorSpace() : state.GetStrokeColorSpace();
  if (space.GetType() != ColorSpace::e_pattern) return;
  fill ? state.SetFillColorSpace(ColorSpace::CreateDeviceGray())
       : state.SetStrokeColorSpace(ColorSpace::CreateDeviceGray());
}

void WriteGlyphs(Element& text, const std::vector<bool>& are_kept, ElementWriter& out) {
  size_t i = 0;
  // Writes each unbroken run of kept glyphs as one text. For the flags 1, 1, 0, 1 the first run
  // has glyphs 0 and 1, glyph 2 is passed over, and glyph 3 is a run of its own. There must be a
  // flag for each glyph.
  for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd();) {
    if (!are_kept[i++]) {
      c.Next();
      continue;
    }
    const CharData first = *c;
    CharData last;
    do {
      last = *c;
      // The step of the index in the condition below is never zero, so it only counts. At a glyph
      // that goes, the index stays, and the outer loop reads that flag again.
      c.Next();
    } while (c != text.GetCharIteratorEnd() && are_kept[i] && ++i);
    WriteGlyphs(text, first, last, out);
  }
}

void WriteGlyphs(Element& text, const CharData& first, const CharData& last, ElementWriter& out) {
  // Both characters must point into the same string, as the run takes all bytes between them:
  // three codes of two bytes give six.
  const unsigned char* const end = last.char_data + last.bytes;
  ShadowElement run(text);
  run.SetTextData(
      StringRef(reinterpret_cast<const char*>(first.char_data), static_cast<size_t>(end - first.char_data)));
  // The glyphs before the run are no longer there to move the pen, so it needs a place of its own.
  StartAt(run, first);
  out.WriteElement(run);
}

}  // namespace qox::PDF
