// Graphics state parameter dictionaries: much of a graphics state at once. A value of the wrong kind is passed over.
#include <algorithm>

#include "pdf/content/ElementBuilderImpl.h"
#include "pdf/content/Word.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/read/PDFAComplianceImpl.h"

namespace qox::PDF {
namespace {

using SDF::N;

// The code of a finding in a check of PDF/A conformance
constexpr int32_t kUnknownBlendMode = 21021;

// Elements of another kind are left out, so that the result can be shorter than the array: [3 /X
// 2] gives 3 and 2.
std::vector<double> GetNumbers(const SDF::Obj& array) {
  std::vector<double> numbers;
  for (size_t i = 0; i < array.Size(); ++i)
    if (array.GetAt(i)->IsNumber()) numbers.push_back(array.GetAt(i)->GetNumber());
  return numbers;
}

void ApplyNumber(GState& state, uint64_t key, double value) {
  // Clamped before the cast, because converting a double beyond the range of int32_t is undefined:
  // 1e12 becomes 2147483647. Fractions are cut off, so that 1.9 gives 1.
  const auto whole = static_cast<int32_t>(std::clamp<double>(value, INT32_MIN, INT32_MAX));
  switch (key) {
    case Word("LW"):
      return state.SetLineWidth(value);
    case Word("LC"):
      return state.SetLineCap(whole);
    case Word("LJ"):
      return state.SetLineJoin(whole);
    case Word("ML"):
      return state.SetMiterLimit(value);
    case Word("OPM"):
      return state.SetOverprintMode(whole);
    case Word("FL"):
      return state.SetFlatness(value);
    case Word("SM"):
      return state.SetSmoothnessTolerance(value);
    case Word("CA"):
      // Opacities are brought into 0 to 1: 1.5 is set as 1, and -0.2 as 0.
      return state.SetStrokeOpacity(std::clamp(value, 0.0, 1.0));
    case Word("ca"):
      return state.SetFillOpacity(std::clamp(value, 0.0, 1.0));
  }
}

void ApplyFlag(GState& state, uint64_t key, bool value, const SDF::Obj& dictionary) {
  switch (key) {
    case Word("OP"):
      state.SetStrokeOverprint(value);
      // "OP" stands for both kinds of painting unless the dictionary has an "op" too. Asking the
      // dictionary, not the state, makes the result independent of which entry comes first.
      if (!dictionary.FindObj(N::op)) state.SetFillOverprint(value);
      return;
    case Word("op"):
      return state.SetFillOverprint(value);
    case Word("SA"):
      return state.SetAutoStrokeAdjust(value);
    case Word("AIS"):
      return state.SetAISFlag(value);
    case Word("TK"):
      return state.SetTextKnockout(value);
  }
}

void ApplySoftMask(GStateImpl& state, SDF::Obj& value) {
  if (value.IsDict()) {
    const SoftMask mask(&value);
    // The mask keeps the CTM of this moment; a later change of the CTM doesn't move it.
    state.SetSoftMask(&mask, state.GetCTM());
  } else if (value.IsName()) {
    // Any name removes the mask, not just "None".
    state.SetSoftMask(nullptr, {});
  }
}

// The first mode that is known, or Normal.
BlendMode ChooseBlendMode(const SDF::Obj& value, bool& has_unknown) {
  const bool is_array = value.IsArray();
  // A single value is treated like an array of one. An empty array runs no round, and gives Normal
  // without setting has_unknown.
  for (size_t i = 0; i < (is_array ? value.Size() : 1); ++i) {
    const SDF::Obj& name = is_array ? *value.GetAt(i) : value;
    const BlendMode mode = name.IsName() ? GetBlendModeFromName(name.GetName()) : BlendMode::unknown;
    if (mode != BlendMode::unknown) return mode;
    // Only what stands before the chosen mode counts: [/X /Multiply] sets the flag and gives
    // multiply, while [/Multiply /X] returns before it sees the unknown name.
    has_unknown = true;
  }
  return BlendMode::normal;
}

// The profiles for archives know no other modes: a check reports them, and a conversion leaves the one that is used.
void ApplyBlendMode(GState& state, SDF::Obj& dictionary, const SDF::Obj& value, PDFA::PDFAComplianceImpl* log) {
  bool has_unknown = false;
  const BlendMode mode = ChooseBlendMode(value, has_unknown);
  state.SetBlendMode(mode);
  if (!has_unknown || !log || log->level < 3 || log->level > 11) return;
  log->AddError(kUnknownBlendMode);
  // This replaces the entry that value refers to, so it comes last, and value must not be used
  // behind it.
  if (log->converts) dictionary.PutName(N::BM, GetBlendModeName(mode));
}

}  // namespace

// Goes through the entries in the dictionary's own order, on which the pairs such as "BG" and
// "BG2" rely. The kind of a value is looked at before its key: numbers and flags go to their own
// functions, and the switch gets the rest. So a number under "HT" ends in ApplyNumber, which has
// no case for it, and changes nothing.
void ElementBuilderImpl::ApplyExtGState(SDF::Obj& dictionary) {
  SDF::Document* owner = dictionary.GetDoc();
  PDFA::PDFAComplianceImpl* log = owner ? PDFA::FindLog(owner) : nullptr;
  GStateImpl& state = State();
  for (auto [name, object] : dictionary.Entries()) {
    SDF::Obj& value = *object;
    const uint64_t key = Word(name->Text().View());
    if (value.IsNumber()) {
      ApplyNumber(state, key, value.GetNumber());
      continue;
    }
    if (value.IsBool()) {
      ApplyFlag(state, key, value.GetBool(), dictionary);
      continue;
    }
    switch (key) {
      case Word("D"):
        // An array of dashes, then the phase: [[3 2] 0] sets the dashes 3 and 2 with phase 0.
        // SetDashPattern ignores the whole entry when a dash is negative.
        if (value.IsArray() && value.Size() == 2 && value.GetAt(0)->IsArray() && value.GetAt(1)->IsNumber())
          state.SetDashPattern(GetNumbers(*value.GetAt(0)), value.GetAt(1)->GetNumber());
        break;
      case Word("RI"):
        if (value.IsName()) state.SetRenderingIntent(GetRenderingIntentType(value.GetName()));
        break;
      case Word("Font"):
        if (value.IsArray() && value.Size() == 2 && value.GetAt(0)->IsDict() && value.GetAt(1)->IsNumber()) {
          const double size = value.GetAt(1)->GetNumber();
          const Font font = Font::TryToRead(value.GetAt(0));
          // A dictionary that gives no font is still set with its size, so that the state names
          // the font that the content asked for.
          font ? SetFont(font, size) : SetFontObj(value.GetAt(0), size);
        }
        break;
      case Word("BG"):
      case Word("BG2"):  // comes later and counts more; so do the next two
        // The state holds a bare pointer to the object and doesn't own it, so the dictionary must
        // outlive its use. The same goes for the functions and the halftone below.
        state.SetBlackGenFunct(&value);
        break;
      case Word("UCR"):
      case Word("UCR2"):
        state.SetUCRFunct(&value);
        break;
      case Word("TR"):
      case Word("TR2"):
        state.SetTransferFunct(&value);
        break;
      case Word("HT"):
        state.SetHalftone(&value);
        break;
      case Word("BM"):
        ApplyBlendMode(state, dictionary, value, log);
        break;
      case Word("SMask"):
        ApplySoftMask(state, value);
        break;
    }
  }
}

}  // namespace qox::PDF
