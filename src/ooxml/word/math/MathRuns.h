// The runs of a formula: their format, their letters, and the fields among these.
#pragma once

#include "ooxml/word/math/OfficeMath.h"

namespace qox::OOXML {

constexpr int kDeepestMath = 50;  // what lies deeper is text only

// Where we stand in a formula. It is passed by value, so that nothing is put back after nested content.
struct MathContext {
  int script_level = 0;
  int depth = 0;
  bool is_alone = false;
  bool is_aligned = false;            // in a row of an equation array
  const XML::Node* change = nullptr;  // tracked
  int changes = 0;                    // in each other, inside of a run

  MathContext Script() const;
  MathContext Inner() const;
};

class MathRuns {
public:
  // Fields go into `whole`, unlike the letters.
  MathRuns(const MathPlace& place, MathContent& whole);

  // `run` is m:r, or w:r among formulas.
  void Read(const XML::Node& run, const MathContext& context, math::Row& into);
  // `owner` has w:rPr or a:rPr; null: the format is that of the formula.
  Layout::ResolvedFormat MakeFormat(const XML::Node* owner, const MathContext& context) const;

private:
  void ReadText(const XML::Node& run, const Layout::ResolvedFormat& format, const MathLook& look,
                const MathContext& context, math::Row& into);
  void AddField(FieldContent shown, const Layout::ResolvedFormat& format, const MathLook& look, bool is_inner,
                math::Row& into);

  const MathPlace& m_place;
  MathContent& m_whole;
  RunProperties m_base;
};

}  // namespace qox::OOXML
