/*
 * Swaps the fill and stroke patterns of a graphics state for copies whose matrix has the move in
 * it. Move hands each pattern paint to GetMoved, which has Copy clone the object at its first use
 * with a move and gives out the same clone for the same pair later.
 */
#include "editor/page/write/MovedPattern.h"

#include "editor/page/write/OwnObjects.h"
#include "io/streams/FilterRW.h"
#include "pdf/content/MatrixEntry.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::Editor {
namespace {

SDF::Obj& Copy(const SDF::Obj& pattern) {
  SDF::Document& doc = pattern.RequireDoc();
  SDF::Obj* copy = nullptr;
  if (pattern.IsStream()) {
    const std::unique_ptr<Filters::Filter> data = pattern.GetRawStream(true);
    Filters::FilterReader reader(*data);
    copy = doc.CreateIndirectStream(reader, nullptr);
  } else {
    copy = doc.CreateIndirectDict();
  }
  for (const SDF::DictEntry entry : pattern.Entries())
    if (!entry.key->IsName(SDF::N::Length)) copy->PutCopy(*entry.key, *entry.value);
  // Only streams take the mark, as IsOwn looks for it there; it lets a later edit find and free
  // the copy.
  if (copy->IsStream()) MarkOwn(*copy);
  return *copy;
}

}  // namespace

PatternColor MovedPatterns::GetMoved(const PatternColor& pattern, const Matrix2D& move) {
  // A new key begins as null, and the reference stores the copy in the map.
  SDF::Obj*& copy = m_copies[{pattern.GetSDFObj(), {move.m_a, move.m_b, move.m_c, move.m_d, move.m_h, move.m_v}}];
  if (!copy) {
    copy = &Copy(*pattern.GetSDFObj());
    copy->PutMatrix(SDF::N::Matrix, move * GetMatrixEntry(copy));
  }
  return PatternColor(copy, pattern.GetLevel());
}

void MovedPatterns::Move(GState& state, const Matrix2D& move) {
  if (state.GetFillColorSpace().GetType() == ColorSpace::e_pattern && state.GetFillPattern().IsValid())
    state.SetFillColor(GetMoved(state.GetFillPattern(), move), ColorPt(state.GetFillColor()));
  if (state.GetStrokeColorSpace().GetType() == ColorSpace::e_pattern && state.GetStrokePattern().IsValid())
    state.SetStrokeColor(GetMoved(state.GetStrokePattern(), move), ColorPt(state.GetStrokeColor()));
}

}  // namespace qox::PDF::Editor
