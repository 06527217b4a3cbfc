// Content within content: forms, patterns, soft masks and glyph procedures.
#include "base/core/Exception.h"
#include "pdf/content/ElementReaderImpl.h"
#include "pdf/content/MatrixEntry.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;

// Opens the ready form as a new level whose parent is the level that draws it, starting from the
// state of the drawing element.
void ElementReaderImpl::FormBegin() {
  ElementBuilderImpl* mp_element = GetReadyElement();
  QOX_REQUIRE(mp_element && mp_element->GetType() == Element::e_form, "Failed to open a Form XObject");
  SDF::Obj& form = *mp_element->GetXObject();
  Level& level = Open({Kind::form, TopIndex(), &form, SDF::FindDict(&form, N::Resources)},
                      std::make_unique<ContentInput>(form), mp_element->State());
  level.element.ConcatTransform(GetMatrixEntry(&form));
  // Taken after the form's matrix is applied and before its first operator runs, since
  // PatternBegin() places the patterns of these resources relative to it. A later "cm" in the form
  // must not move them.
  level.base = level.element.GetCTM();
  UseRecord(level, form);
}

void ElementReaderImpl::TransparencyGroupBegin() {
  FormBegin();
  // Top() is now the level that FormBegin() has opened. A group is blended as a whole with the
  // opacity of its drawer; were 0.5 kept inside too, an object in it would come out at 0.25.
  Top().kind = Kind::group;
  GState& state = Top().element.State();
  state.SetStrokeOpacity(1);
  state.SetFillOpacity(1);
  state.SetSoftMask(nullptr);
  state.SetBlendMode(BlendMode::normal);
}

// Goes down from the top to the first level whose resources don't start after this index. With
// levels that start at 0, 2 and 3, index 2 belongs to level 1. A negative index gives -1, the
// unknown level.
int ElementReaderImpl::LevelOfResources(int index) const {
  int level = TopIndex();
  while (level >= 0 && index < static_cast<int>(m_levels[level]->first_resources)) --level;
  return level;
}

Matrix2D ElementReaderImpl::GetPatternBaseMatrix(const GState& state, bool fill) const {
  const int level = (fill ? state.GetFillPattern() : state.GetStrokePattern()).GetLevel();
  // The level may have been closed since the pattern was selected, so its number is checked
  // against the depth.
  return level >= 0 && size_t(level) < m_depth ? m_levels[level]->base : Matrix2D();
}

// A pattern begins with the state that the content began with whose resources it is in. For a form, that is the state
// of whoever draws it.
GStateImpl ElementReaderImpl::MakePatternState(int level) const {
  while (level > 0 && m_levels[level]->kind == Kind::pattern) level = m_levels[level]->parent;
  // This also returns before m_levels is touched when no level is open, as PatternBegin() passes 0
  // then.
  if (level <= 0 || m_levels[level]->kind == Kind::soft_mask) return {};
  GStateImpl state = m_levels[m_levels[level]->parent]->element.State();
  if (m_levels[level]->kind == Kind::group) {
    state.SetStrokeOpacity(1);
    state.SetFillOpacity(1);
    state.SetSoftMask(nullptr);
  }
  return state;
}

void ElementReaderImpl::PatternBegin(const GState& gs, bool fill, bool reflect) {
  const PatternColor pattern = fill ? gs.GetFillPattern() : gs.GetStrokePattern();
  QOX_REQUIRE_AS("pattern.GetSDFObj()", pattern.GetSDFObj(), "Failed to open a Pattern.");
  SDF::Obj& object = *pattern.GetSDFObj();
  QOX_REQUIRE(object.IsStream(), "Failed to open a Pattern.");
  const int owner = pattern.GetLevel() >= 0 && pattern.GetLevel() <= TopIndex() ? pattern.GetLevel() : 0;

  GStateImpl state = MakePatternState(owner);
  // The pattern hangs on the base of the content that owns it, not on the current matrix, so it
  // stays in place when a shape is moved by "cm".
  const Matrix2D base = reflect || m_depth == 0 ? Matrix2D() : m_levels[owner]->base * pattern.GetMatrix();
  state.SetCTM(base);
  // The content of such a pattern has no colours of its own: fills and strokes alike take the
  // colour that was selected with the pattern.
  if (pattern.GetType() == PatternColor::e_uncolored_tiling_pattern) {
    const ColorSpace space = (fill ? gs.GetFillColorSpace() : gs.GetStrokeColorSpace()).GetBaseColorSpace();
    const ColorPt color = fill ? gs.GetFillColor() : gs.GetStrokeColor();
    if (space) {
      state.SetFillColorSpace(space);
      state.SetFillColor(color);
      state.SetStrokeColorSpace(space);
      state.SetStrokeColor(color);
    }
  }
  // The parent is the owner of the resources here, not the top level: MakePatternState() follows
  // these links for a pattern within a pattern.
  Level& level = Open({Kind::pattern, owner, &object, SDF::FindDict(&object, N::Resources)},
                      std::make_unique<ContentInput>(object), state);
  level.base = base;
  UseRecord(level, object);
}

void ElementReaderImpl::SoftMaskBegin(bool ignore_transform) {
  ElementBuilderImpl* mp_element = GetReadyElement();
  QOX_REQUIRE_AS("mp_element", mp_element, "Bad stream");
  const GStateImpl& painted = mp_element->State();
  const SoftMask* smask = painted.GetSoftMask();
  QOX_REQUIRE_AS("smask", smask, "Failed to open a Soft Mask.");
  SDF::Obj& group = *smask->GetGroup();

  GStateImpl state;
  const Matrix2D base = ignore_transform ? Matrix2D() : painted.GetSoftMaskTransform() * smask->GetMatrix();
  state.SetCTM(base);
  state.SetFillColorSpace(painted.GetFillColorSpace());
  state.SetFillColor(painted.GetFillColor());
  state.SetStrokeColorSpace(painted.GetStrokeColorSpace());
  state.SetStrokeColor(painted.GetStrokeColor());
  // The level is known by the mask's dictionary rather than by its group, as ApplyExtGState()
  // looks for that dictionary with IsOpen().
  Level& level = Open({Kind::soft_mask, TopIndex(), smask->GetSDFObj(), SDF::FindDict(&group, N::Resources)},
                      std::make_unique<ContentInput>(group), state);
  level.base = base;
  UseRecord(level, group);
}

// A character without a procedure, and one whose procedure shows it again, opens content that is empty.
void ElementReaderImpl::Type3FontBegin(const CharData& character, SDF::Obj* resources) {
  ElementBuilderImpl* mp_element = GetReadyElement();
  QOX_REQUIRE_AS("mp_element && mp_element->GetType() == Element::e_text",
                 mp_element && mp_element->GetType() == Element::e_text, "Bad stream");
  GStateImpl state = mp_element->State();
  const Font font = state.GetFont();
  SDF::Obj* procedure = font.GetType3GlyphStream(character.char_code);
  if (procedure && (!procedure->IsStream() || IsOpen(procedure))) procedure = nullptr;
  SDF::Obj* own = SDF::FindDict(font.GetSDFObj(), N::Resources);

  // What the glyph strokes has the colour of the text, too.
  state.SetStrokeColorSpace(state.GetFillColorSpace());
  state.SetStrokeColor(state.GetFillPattern(), state.GetFillColor());
  const double size = state.GetFontSize();
  Matrix2D to_page = mp_element->GetTextMatrix();
  // From the last factor back: the font's matrix comes first, then size and position, then the
  // text matrix. At size 12 and a scale of 50, the width factor is 12 * 50 / 100 = 6 and the
  // height factor 12.
  to_page.Concat(size * state.GetHorizontalScale() / 100, 0, 0, size, character.x, character.y);
  to_page *= font.GetType3FontMatrix();
  // Without a procedure the level has no input, and ReadOperator() ends it at once.
  Level& level = Open({Kind::glyph, TopIndex(), procedure, own ? own : resources},
                      procedure ? std::make_unique<ContentInput>(*procedure) : nullptr, state);
  level.element.ConcatTransform(to_page);
  level.base = level.element.GetCTM();
  if (procedure) UseRecord(level, *procedure);
}

// Opens a procedure by itself, without the size and place that Type3FontBegin() gives it.
void ElementReaderImpl::GlyphBegin(SDF::Obj& procedure, SDF::Obj& font, SDF::Obj* resources) {
  SDF::Obj* own = SDF::FindDict(&font, N::Resources);
  Open({Kind::glyph, TopIndex(), &procedure, own ? own : resources}, std::make_unique<ContentInput>(procedure),
       m_depth ? Top().element.State() : GStateImpl());
}

bool ElementReaderImpl::IsFormEmpty() {
  const ElementBuilderImpl& element = CheckedTop().element;
  return element.IsReady() && element.GetType() == Element::e_form &&
         element.GetXObject()->GetDecodedStream()->Size() == 0;
}

}  // namespace qox::PDF
