// What the operators of content do. Their operands lie on the stack of the lexer; those that an operator needs are the
// last ones, and more in front of them don't matter.
#include <algorithm>

#include "base/core/Exception.h"
#include "pdf/content/ElementReaderImpl.h"
#include "pdf/content/Word.h"
#include "sdf/objects/Lookup.h"
#include "sdf/read/PDFAComplianceImpl.h"
#include "sdf/read/PDFALevel.h"

namespace qox::PDF {
namespace {

using SDF::N;

// The code of a finding in a check of PDF/A conformance
constexpr int32_t kForeignXObject = 271;

// Some files set colours or the state of text within an array that is shown.
constexpr uint64_t kDoneWithinArrays[] = {Word("Tc"), Word("Tw"), Word("Tz"), Word("TL"), Word("Ts"),
                                          Word("Tr"), Word("Tf"), Word("g"),  Word("rg"), Word("k"),
                                          Word("G"),  Word("RG"), Word("K")};
// Behind these, an open array or dictionary would swallow the rest of the page.
constexpr uint64_t kEndArrays[] = {Word("TJ"), Word("Td"), Word("TD"), Word("T*"), Word("Tm"), Word("BT"), Word("ET"),
                                   Word("q"),  Word("Q"),  Word("cm"), Word("Do"), Word("sh"), Word("gs"), Word("d"),
                                   Word("m"),  Word("l"),  Word("c"),  Word("v"),  Word("y"),  Word("re"), Word("h"),
                                   Word("W"),  Word("W*"), Word("n"),  Word("S"),  Word("s"),  Word("f"),  Word("F"),
                                   Word("f*"), Word("B"),  Word("B*"), Word("b"),  Word("b*"), Word("ID"), Word("EMC")};

// Here N is the length of the array and hides SDF::N. Operators are compared as the integers that
// Word() makes of them, as in the switch of Execute().
template <size_t N>
bool Contains(const uint64_t (&words)[N], StringRef token) {
  return std::find(std::begin(words), std::end(words), Word(token.View())) != std::end(words);
}

// Far more than any operator needs, and any text that is shown at once. A little data must not fill the memory.
constexpr size_t kMostOperands = 1 << 20;

// Clamped first because converting a double that is out of range to an unsigned integer is
// undefined. -1 becomes 0, 300 becomes 255, and 1.7 is cut to 1.
uint32_t ToCode(double number) { return static_cast<uint32_t>(std::clamp(number, 0.0, 255.0)); }

}  // namespace

bool ElementReaderImpl::ProcessNextOperator() {
  if (!ReadOperator()) return false;
  Execute(m_token);
  return true;
}

// Reads the content to its end without executing it, and so uses up the input. For "q Q Q q" the
// result is one open group and the place of the second "Q", which closes nothing.
ElementReaderImpl::Groups ElementReaderImpl::MatchGroups() {
  Groups groups;
  // An exception skips what raised it and leaves at_end false. The loop still ends, since
  // ReadOperator() drops the input before it raises the error about a bad end, and returns false
  // on the next call.
  for (bool at_end = false; !at_end;) {
    try {
      at_end = !ReadOperator();
      if (at_end) break;
      if (m_token == "q")
        ++groups.open;
      else if (m_token == "Q" && groups.open > 0)
        --groups.open;
      else if (m_token == "Q")
        groups.closed.push_back(m_stream.Count() - 1);
      if (m_token == "BMC" || m_token == "BDC") ++groups.open_marks;
      if (m_token == "EMC" && groups.open_marks > 0) --groups.open_marks;
      if (m_token == "ID") ReadInlineImage();  // its data may look like operators
    } catch (const Common::Exception&) {
    }
  }
  return groups;
}

bool ElementReaderImpl::ReadOperator() {
  if (Top().record) return ReadRecorded();
  if (!Top().input) return false;
  // It is put back when all went well. Content within content has a recording of its own.
  std::unique_ptr<ContentRecords::Recording> recording = std::move(Top().recording);
  m_operand_stack.Clear();
  StartAtDepthZero();
  m_is_damaged = false;
  // The size before the last call of GetObj(), the one that returned false. If the content breaks
  // off within a value, what this call pushed makes the stack larger than that.
  size_t complete;  // values
  do complete = m_operand_stack.Size();
  while (GetObj());
  // The data of an inline image is in the stream, not among the operands, so a record of operands
  // and operators can't repeat it. Damaged content may have executed operators inside an array,
  // which a record would miss as well.
  if (m_is_damaged || m_token == "ID") recording.reset();
  if (!m_token.empty()) {
    // Add() may refuse; then the recording is dropped, but the operator is executed all the same.
    if (recording && recording->Add(m_operand_stack, m_token)) Top().recording = std::move(recording);
    return true;
  }

  const bool m_content_end = m_operand_stack.Size() == complete;
  if (Top().input->HasSkipped()) Report(kCorruptContent);
  // Only content read to a proper end, with nothing skipped, is kept, because ReadRecorded() later
  // uses a record in place of the content.
  if (recording && m_content_end && !Top().input->HasSkipped()) recording->Keep();
  // Given up before the check below raises its error, so that a further call returns false instead
  // of reading on.
  Top().input.reset();
  m_stream = {};
  QOX_REQUIRE(m_content_end, "Illegal content stream end");
  return false;
}

// Fills the same stack and m_token as reading from the stream does, so Execute() works alike for
// both. At its end the record is released.
bool ElementReaderImpl::ReadRecorded() {
  Level& level = Top();
  m_operand_stack.Clear();
  StartAtDepthZero();
  if (level.record->Read(level.next_in_record, m_operand_stack, m_token)) return true;
  level.record.reset();
  return false;
}

// Executes an operator that stands among the values of an open array. In "[(a) 0.5 Tc (b)] TJ",
// "Tc" uses one operand, 0.5 is discarded, and "TJ" gets an array of the two strings.
bool ElementReaderImpl::ContainerOperator(StringRef token) {
  if (!Contains(kDoneWithinArrays, token)) return false;
  m_is_damaged = true;
  Report(kCorruptContent);
  // Stays 0 when the operands are too few, so that nothing is discarded then. Otherwise
  // HasOperands() sets it. The operators in kDoneWithinArrays must leave their operands on the
  // stack; if one popped them itself, Discard() would take earlier values of the array as well.
  m_used_operands = 0;
  Execute(token);
  m_operand_stack.Discard(m_used_operands);
  return true;
}

bool ElementReaderImpl::EndsContainer(StringRef token) const {
  if (!Contains(kEndArrays, token)) return false;
  m_is_damaged = true;
  Report(token == "TJ" ? kCorruptFile : kCorruptContent);
  return true;
}

void ElementReaderImpl::PushNumber(double value) {
  // The bound of 1048576 values is tested before the push, so the number that would exceed it
  // raises the error and is not stored.
  QOX_REQUIRE(m_operand_stack.Size() < kMostOperands, "Too many operands");
  Parser::PushNumber(value);
}

// Must come before an operand is touched. It also notes the count for ContainerOperator(), which
// discards that many.
bool ElementReaderImpl::HasOperands(size_t count) {
  if (ContainerSize() >= count) return m_used_operands = count, true;
  ReportSyntaxError();
  return false;
}

// Gives the last operands as numbers, or null after a report. "9 10 20 m" yields 10 and 20. They
// lie in m_numbers, which the next call overwrites, so they have to be used before that.
const double* ElementReaderImpl::Numbers(size_t count) {
  if (!HasOperands(count)) return nullptr;
  if (!m_operand_stack.GetLastNumbers({m_numbers, count})) return ReportSyntaxError(), nullptr;
  return m_numbers;
}

void ElementReaderImpl::Execute(StringRef keyword) {
  // Counts the operators of the outermost content only; deeper levels leave the index as it is.
  if (m_depth == 1) ++m_operator_index;
  ElementBuilderImpl& e = Top().element;
  GStateImpl& state = e.State();
  switch (Word(keyword.View())) {
    // Paths
    case Word("m"):
      if (const double* n = Numbers(2)) e.MoveTo(n[0], n[1]);
      break;
    case Word("l"):
      if (const double* n = Numbers(2)) e.LineTo(n[0], n[1]);
      break;
    case Word("c"):
      if (const double* n = Numbers(6)) e.CurveTo(n[0], n[1], n[2], n[3], n[4], n[5]);
      break;
    case Word("v"):
      if (const double* n = Numbers(4)) e.CurveToV(n[0], n[1], n[2], n[3]);
      break;
    case Word("y"):
      if (const double* n = Numbers(4)) e.CurveToY(n[0], n[1], n[2], n[3]);
      break;
    case Word("re"):
      if (const double* n = Numbers(4)) e.Rect(n[0], n[1], n[2], n[3]);
      break;
    case Word("h"):
      e.ClosePath();
      break;
    case Word("W"):
      e.Clip(true);
      break;
    case Word("W*"):
      e.Clip(false);
      break;
    case Word("n"):
      e.EndPath();
      break;
    case Word("s"):
      e.ClosePath();
      [[fallthrough]];
    case Word("S"):
      e.PaintPath(false, true, true);
      // The arguments are fill, stroke and the winding rule: true for nonzero, false for even-odd,
      // as with Clip().
      break;
    case Word("f"):
    case Word("F"):
      e.PaintPath(true, false, true);
      break;
    case Word("f*"):
      e.PaintPath(true, false, false);
      break;
    case Word("b"):
      e.ClosePath();
      [[fallthrough]];
    case Word("B"):
      e.PaintPath(true, true, true);
      break;
    case Word("b*"):
      e.ClosePath();
      [[fallthrough]];
    case Word("B*"):
      e.PaintPath(true, true, false);
      break;

    // The graphics state
    case Word("q"):
      e.SaveState();
      break;
    case Word("Q"):
      e.RestoreState();
      break;
    case Word("cm"):
      if (const double* n = Numbers(6)) e.ConcatTransform({n[0], n[1], n[2], n[3], n[4], n[5]});
      break;
    case Word("w"):
      if (const double* n = Numbers(1)) state.SetLineWidth(n[0]);
      break;
    case Word("J"):
      if (const double* n = Numbers(1)) state.SetLineCap(ToCode(n[0]));
      break;
    case Word("j"):
      if (const double* n = Numbers(1)) state.SetLineJoin(ToCode(n[0]));
      break;
    case Word("M"):
      if (const double* n = Numbers(1)) state.SetMiterLimit(n[0]);
      break;
    case Word("d"):
      SetDashes();
      break;
    case Word("i"):
      if (const double* n = Numbers(1)) state.SetFlatness(n[0]);
      break;
    case Word("ri"):
      // Something other than a name leaves the intent as it was, without a report.
      if (HasOperands(1) && m_operand_stack.IsNameAtTop())
        state.SetRenderingIntent(GetRenderingIntentType(m_operand_stack.GetNameAt(m_operand_stack.Size() - 1).Text()));
      break;
    case Word("gs"):
      ApplyExtGState();
      break;

    // Colours
    case Word("G"):
      // Capital operators set the colour for strokes, small ones the colour for fills.
      SetDeviceColor(false, DeviceSpace::gray, 1);
      break;
    case Word("g"):
      SetDeviceColor(true, DeviceSpace::gray, 1);
      break;
    case Word("RG"):
      SetDeviceColor(false, DeviceSpace::rgb, 3);
      break;
    case Word("rg"):
      SetDeviceColor(true, DeviceSpace::rgb, 3);
      break;
    case Word("K"):
      SetDeviceColor(false, DeviceSpace::cmyk, 4);
      break;
    case Word("k"):
      SetDeviceColor(true, DeviceSpace::cmyk, 4);
      break;
    case Word("CS"):
      SetColorSpace(false);
      break;
    case Word("cs"):
      SetColorSpace(true);
      break;
    case Word("SC"):
    case Word("SCN"):
      SetColor(false);
      break;
    case Word("sc"):
    case Word("scn"):
      SetColor(true);
      break;

    // Text
    case Word("BT"):
      e.BeginText();
      break;
    case Word("ET"):
      e.EndText();
      break;
    case Word("Tc"):
      if (const double* n = Numbers(1)) state.SetCharSpacing(n[0]);
      break;
    case Word("Tw"):
      if (const double* n = Numbers(1)) state.SetWordSpacing(n[0]);
      break;
    case Word("Tz"):
      // In percent; Type3FontBegin() divides it by 100.
      if (const double* n = Numbers(1)) state.SetHorizontalScale(n[0]);
      break;
    case Word("TL"):
      if (const double* n = Numbers(1)) state.SetLeading(n[0]);
      break;
    case Word("Ts"):
      if (const double* n = Numbers(1)) state.SetTextRise(n[0]);
      break;
    case Word("Tr"):
      if (const double* n = Numbers(1)) state.SetTextRenderMode(ToCode(n[0]));
      break;
    case Word("Tf"):
      SetFont();
      break;
    case Word("TD"):
      // For "0 -14 TD" the leading becomes 14, and the step shared with "Td" then moves by (0,
      // -14).
      if (const double* n = Numbers(2)) state.SetLeading(-n[1]);
      [[fallthrough]];
    case Word("Td"):
      if (const double* n = Numbers(2)) e.NewLine(n[0], n[1]);
      break;
    case Word("T*"):
      e.NewLine();
      break;
    case Word("Tm"):
      if (const double* n = Numbers(6)) e.MoveTextTo({n[0], n[1], n[2], n[3], n[4], n[5]});
      break;
    case Word("Tj"):
    case Word("TJ"):
      ShowText(false);
      break;
    case Word("\""):
      if (!HasOperands(3)) break;
      // For the operands 2 1 (a), word spacing becomes 2 and character spacing 1. If either isn't
      // a number, both stay as they were, and the text is shown regardless.
      if (const size_t first = m_operand_stack.Size() - 3;
          m_operand_stack.IsNumberAt(first) && m_operand_stack.IsNumberAt(first + 1)) {
        state.SetWordSpacing(m_operand_stack.GetNumberAt(first));
        state.SetCharSpacing(m_operand_stack.GetNumberAt(first + 1));
      }
      [[fallthrough]];
    case Word("'"):
      ShowText(true);
      break;
    case Word("d0"):
      if (const double* n = Numbers(2)) state.SetType3GlyphMetrics({n, 2});
      break;
    case Word("d1"):
      if (const double* n = Numbers(6)) {
        state.SetType3GlyphMetrics({n, 6});
        // A glyph that gives these six numbers takes the colour of the text, so colour operators
        // that follow in it must not count. "d0" leaves them free.
        state.LockColors();
      }
      break;

    // Objects and marks
    case Word("Do"):
      ShowXObject();
      break;
    case Word("sh"):
      ShowShading();
      break;
    case Word("BMC"):
      MarkContent(false, false);
      break;
    case Word("BDC"):
      MarkContent(false, true);
      break;
    case Word("MP"):
      MarkContent(true, false);
      break;
    case Word("DP"):
      MarkContent(true, true);
      break;
    case Word("EMC"):
      // Takes back the mark that MarkContent() pushed; the two must stay in pairs.
      PopMark();
      e.EndMarkedContent();
      break;
    case Word("ID"):
      ReadInlineImage();
      break;
    case Word("BI"):  // the dictionary follows as operands of "ID"
    case Word("EI"):
    case Word("BX"):
    case Word("EX"):
      break;
    default:
      if (keyword != "endstream") ReportUnknownOperator();
  }
}

void ElementReaderImpl::SetDashes() {
  if (!HasOperands(2)) return;
  const size_t last = m_operand_stack.Size() - 1;
  const SDF::Obj* array = m_operand_stack.GetObjAt(last - 1);
  if (!array || !array->IsArray() || !m_operand_stack.IsNumberAt(last)) return ReportSyntaxError();
  std::vector<double> dashes;
  // Entries that aren't numbers are left out, so [3 /x 2] gives the dashes 3 and 2.
  for (size_t i = 0; i < array->Size(); ++i)
    if (array->GetAt(i)->IsNumber()) dashes.push_back(array->GetAt(i)->GetNumber());
  Top().element.State().SetDashPattern(dashes, m_operand_stack.GetNumberAt(last));
}

void ElementReaderImpl::ApplyExtGState() {
  if (!HasOperands(1)) return;
  SDF::Obj* settings = m_resources.FindResource(N::ExtGState, m_operand_stack.GetNameAt(m_operand_stack.Size() - 1));
  if (!settings || !settings->IsDict()) return ReportSyntaxError();
  // The content of a soft mask may not set that mask.
  if (IsOpen(SDF::FindDict(settings, N::SMask))) return ReportSyntaxError();
  Top().element.ApplyExtGState(*settings);
}

void ElementReaderImpl::SetDeviceColor(bool fill, DeviceSpace device, size_t components) {
  const double* n = Numbers(components);
  if (!n) return;
  NoteDeviceColor(static_cast<int>(device));
  ColorPt color;
  for (size_t i = 0; i < components; ++i) color[static_cast<int>(i)] = n[i];
  Top().element.SetDeviceColor(fill, device, color);
}

void ElementReaderImpl::SetColorSpace(bool fill) {
  if (!HasOperands(1)) return;
  ElementBuilderImpl& e = Top().element;
  if (!m_operand_stack.IsNameAtTop()) {
    if (const SDF::Obj* operand = m_operand_stack.GetObjAt(m_operand_stack.Size() - 1); !operand->IsArray())
      return ReportSyntaxError();
    // Pop() gives the array up, so from here the shared pointer owns it. It goes along with the
    // colour space, whose definition it is.
    std::shared_ptr<SDF::Obj> definition(m_operand_stack.Pop(), SDF::ObjReleaser());
    NoteColorSpace(*definition);
    return e.SetColorSpace(fill, ColorSpace(definition.get()), definition);
  }
  const SDF::Key name = m_operand_stack.GetNameAt(m_operand_stack.Size() - 1);
  const auto use_device = [&](DeviceSpace device) {
    NoteDeviceColor(static_cast<int>(device));
    e.SetColorSpace(fill, e.GetDeviceSpace(device));
  };
  // The device names and Pattern are settled here, before the resources are searched, so a
  // resource with such a name isn't used.
  switch (name.IsBuiltIn() ? name.Slot() : N()) {
    case N::DeviceGray:
      return use_device(DeviceSpace::gray);
    case N::DeviceRGB:
      return use_device(DeviceSpace::rgb);
    case N::DeviceCMYK:
      return use_device(DeviceSpace::cmyk);
    case N::Pattern:
      NoteDeviceColor(ColorSpace::e_pattern);
      return e.SetColorSpace(fill, ColorSpace::CreatePattern());
    default:
      break;
  }
  SDF::Obj* space = m_resources.FindResource(N::ColorSpace, name);
  if (!space) return ReportUnknownOperator();
  NoteColorSpace(*space);
  e.SetColorSpace(fill, GetColorSpace(*space));
}

void ElementReaderImpl::SetColor(bool fill) {
  if (!HasOperands(1)) return;
  const bool is_pattern = m_operand_stack.IsNameAtTop();
  // How many components the colour has isn't known here, so the whole stack counts, not just the
  // last operands. For "0.2 0.5 0.1 /P1 scn" the size is 4 and the count 3, and the name is at
  // index 3.
  const int count = static_cast<int>(m_operand_stack.Size()) - is_pattern;
  ColorPt color;
  color.SetColorantNum(count);
  for (int i = 0; i < count; ++i) {
    if (!m_operand_stack.IsNumberAt(i)) return ReportSyntaxError();
    color[i] = m_operand_stack.GetNumberAt(i);
  }
  GState& state = Top().element.State();
  if (!is_pattern) return fill ? state.SetFillColor(color) : state.SetStrokeColor(color);

  int index;
  SDF::Obj* object = m_resources.GetResource(N::Pattern, m_operand_stack.GetNameAt(count), &index);
  if (IsOpen(object)) return Top().element.SetDeviceColor(fill, DeviceSpace::rgb, ColorPt());  // it would draw itself
  // The level is stored with the pattern because the pattern may be painted from deeper content
  // later; PatternBegin() and GetPatternBaseMatrix() find the base matrix by it.
  const PatternColor pattern = Top().element.MapToDefault(PatternColor(object, LevelOfResources(index)));
  fill ? state.SetFillColor(pattern, color) : state.SetStrokeColor(pattern, color);
}

void ElementReaderImpl::SetFont() {
  if (!HasOperands(2)) return;
  const size_t last = m_operand_stack.Size() - 1;
  const SDF::Key name = m_operand_stack.GetNameAt(last - 1);
  if (!m_operand_stack.IsNumberAt(last)) return ReportSyntaxError();
  SDF::Obj* font = m_resources.GetFont(name, repairs_fonts);
  if (!font) return ReportSyntaxError();
  const double size = m_operand_stack.GetNumberAt(last);
  // A font that can't be read is still selected, by its dictionary alone.
  if (const Font& found = FindFont(font))
    Top().element.SetFont(found, size);
  else
    Top().element.SetFontObj(font, size);
}

// All fonts of the content stay loaded until it ends: many documents have more than their cache keeps of idle ones. One
// that can't be read isn't tried again.
const Font& ElementReaderImpl::FindFont(SDF::Obj* dictionary) {
  // The entry is made first and filled only when it is new, so a failure is remembered as well.
  const auto [place, is_new] = m_fonts.try_emplace(dictionary);
  if (is_new) place->second = Font::TryToRead(dictionary);
  return place->second;
}

void ElementReaderImpl::ShowText(bool on_new_line) {
  if (!HasOperands(1)) return;
  SDF::ObjHolder text = PopOperand();
  ElementBuilderImpl& e = Top().element;
  // Strings and arrays are told apart by their type, not by the operator, so "Tj" takes an array
  // and "TJ" a string. An array on a new line is an error.
  if (text && text->IsString())
    on_new_line ? e.ShowTextOnNewLine(std::move(text)) : e.ShowText(std::move(text));
  else if (text && text->IsArray() && !on_new_line)
    e.ShowTextArray(std::move(text));
  else
    ReportSyntaxError();
}

void ElementReaderImpl::ShowXObject() {
  if (!HasOperands(1)) return;
  SDF::Obj* object = m_resources.GetResource(N::XObject, m_operand_stack.GetNameAt(m_operand_stack.Size() - 1));
  if (IsOpen(object)) return ReportSyntaxError();  // a form that draws itself
  ElementBuilderImpl& e = Top().element;
  e.ShowXObject(*object);
  if (e.IsReady()) {
    // The mark is pushed even when the object has no such dictionary, and marks_object notes that
    // it belongs to the object, not to a "BMC" or "BDC".
    PushMark(SDF::FindDict(object, N::OC));
    Top().marks_object = true;
    return;
  }
  PDFA::PDFAComplianceImpl* log = FindLog(11);
  if (log && PDFA::GetPart(log->level) < 4) log->AddError(kForeignXObject, object);
}

void ElementReaderImpl::ShowShading() {
  if (!HasOperands(1)) return;
  if (!m_operand_stack.IsNameAtTop()) return ReportSyntaxError();
  Top().element.ShowShading(
      *m_resources.GetResource(N::Shading, m_operand_stack.GetNameAt(m_operand_stack.Size() - 1)));
}

// The properties are a dictionary, or the name of one in the resources. A mark whose properties are missing raises an
// error, but its end still comes.
void ElementReaderImpl::MarkContent(bool is_point, bool has_properties) {
  // Pushed before the operands are checked, since "EMC" pops a mark even if this operator fails
  // below.
  if (!is_point) PushMark(nullptr);
  if (!HasOperands(has_properties ? 2 : 1)) return;
  SDF::Obj* properties = nullptr;
  SDF::ObjHolder own_properties;
  if (has_properties && m_operand_stack.IsNameAtTop()) {
    properties = m_resources.GetResource(N::Properties, m_operand_stack.GetNameAt(m_operand_stack.Size() - 1));
    m_operand_stack.PopAndDiscard();
  } else if (has_properties) {
    own_properties = PopOperand();
  }
  SDF::ObjHolder tag = PopOperand();
  // Properties named in the resources decide about optional content, so the empty mark is replaced
  // by one that has them. Replacing instead of adding keeps one mark for one "EMC".
  if (!is_point && properties && tag->IsName(N::OC)) {
    PopMark();
    PushMark(properties);
  }
  ElementBuilderImpl& e = Top().element;
  is_point ? e.MarkPoint(std::move(tag), properties, std::move(own_properties))
           : e.BeginMarkedContent(std::move(tag), properties, std::move(own_properties));
}

}  // namespace qox::PDF
