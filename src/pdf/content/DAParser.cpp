/*
 * Runs the operators of a default appearance string on an element's graphics state, and rewrites
 * the font and size within such a string. Parse sets up the resources and the input, then hands
 * one keyword after another to Execute, whose helpers take the operands from the stack that the
 * base parser fills. What the operators set goes into the state; font name, size and text spacings
 * are kept in public members as well. UpdateDAStringFont uses the same stream and stack but
 * executes nothing, so those members keep their values.
 */
#include "pdf/content/DAParser.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/NumberText.h"
#include "pdf/content/Word.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;

void DAParser::Parse(ElementBuilderImpl& element, const SDF::Obj& text, std::vector<SDF::Obj*> resources) {
  element.Reset();
  // A parser can be used again, so everything an earlier text left in the resources and members is
  // cleared before the first operator runs.
  m_resources = {};
  m_resources.doc = text.GetDoc();
  m_resources.content = const_cast<SDF::Obj*>(&text);
  // The caller's first dictionary counts first, but ContentResources searches from the back: {A,
  // B} becomes the stack {B, A}, and A is asked before B.
  m_resources.stack.assign(resources.rbegin(), resources.rend());  // which is searched from its end
  font_name.clear();
  font_size = 0;
  char_spacing = word_spacing = horizontal_scale = leading = rise = -1;

  Filters::ExtBufInputFilter input(text.GetBuffer(), text.Size());
  m_stream.AttachFilter(input);
  while (!ParseToKeyword(true).empty()) Execute(m_token, element);
  // The input is local to this call while the stream is a member, so the stream lets go of it
  // here.
  m_stream = {};
}

// Surplus operands pass, as only too few are an error. The count is also the index into the table
// of messages, so it must not exceed 6.
void DAParser::RequireOperands(size_t count) const {
  constexpr const char* kConditions[] = {"",
                                         "m_operand_stack.size() == 1",
                                         "m_operand_stack.size() == 2",
                                         "m_operand_stack.size() == 3",
                                         "m_operand_stack.size() == 4",
                                         "",
                                         "m_operand_stack.size() == 6"};
  if (m_operand_stack.Size() < count)
    Common::Throw(kConditions[count], __LINE__, __FILE__, "qox::PDF::DAParser::Parse", "%s", "");
}

// Takes the operands nearest to the operator: with 9 1 0 0 on the stack and a count of 3, it gives
// 1 0 0. The result points into m_numbers, so the next call overwrites it, and a count above 6
// would not fit.
const double* DAParser::Numbers(size_t count) {
  RequireOperands(count);
  for (size_t i = 0; i < count; ++i) m_numbers[i] = m_operand_stack.GetNumberAt(m_operand_stack.Size() - count + i);
  return m_numbers;
}

void DAParser::Execute(StringRef keyword, ElementBuilderImpl& element) {
  GState& state = element.State();
  // For operators whose operand is a small code. Clamping comes before the cast, as a negative
  // double has no unsigned value: -1 becomes 0, 300 becomes 255 and 1.9 becomes 1.
  const auto code = [this] { return static_cast<uint32_t>(std::clamp(*Numbers(1), 0.0, 255.0)); };
  switch (Word(keyword.View())) {
    case Word("g"):
      return SetDeviceColor(element, true, DeviceSpace::gray, 1);
    case Word("G"):
      return SetDeviceColor(element, false, DeviceSpace::gray, 1);
    case Word("rg"):
      return SetDeviceColor(element, true, DeviceSpace::rgb, 3);
    case Word("RG"):
      return SetDeviceColor(element, false, DeviceSpace::rgb, 3);
    case Word("k"):
      return SetDeviceColor(element, true, DeviceSpace::cmyk, 4);
    case Word("K"):
      return SetDeviceColor(element, false, DeviceSpace::cmyk, 4);
    case Word("cs"):
      return SetColorSpace(element, true);
    case Word("CS"):
      return SetColorSpace(element, false);
    case Word("sc"):
      return SetColor(state, true, false);
    case Word("SC"):
      return SetColor(state, false, false);
    case Word("scn"):
      return SetColor(state, true, true);
    case Word("SCN"):
      return SetColor(state, false, true);
    case Word("gs"):
      RequireOperands(1);
      // Settings that the resources don't have are passed over, unlike a missing colour space or
      // pattern, which is an error.
      if (SDF::Obj* settings =
              m_resources.FindResource(N::ExtGState, m_operand_stack.GetNameAt(m_operand_stack.Size() - 1)))
        element.ApplyExtGState(*settings);
      return;
    case Word("d"):
      return SetDashes(state);
    case Word("i"):
      return state.SetFlatness(*Numbers(1));
    case Word("j"):
      return state.SetLineJoin(code());
    case Word("J"):
      return state.SetLineCap(code());
    case Word("w"):
      return state.SetLineWidth(*Numbers(1));
    case Word("ri"):
      RequireOperands(1);
      if (m_operand_stack.IsNameAtTop())
        state.SetRenderingIntent(GetRenderingIntentType(m_operand_stack.GetNameAt(m_operand_stack.Size() - 1).Text()));
      return;
    case Word("Tf"):
      return SetFont(element);
    case Word("Tc"):
      return state.SetCharSpacing(char_spacing = *Numbers(1));
    case Word("Tw"):
      return state.SetWordSpacing(word_spacing = *Numbers(1));
    case Word("Tz"):
      return state.SetHorizontalScale(horizontal_scale = *Numbers(1));
    case Word("TL"):
      return state.SetLeading(leading = *Numbers(1));
    case Word("Ts"):
      return state.SetTextRise(rise = *Numbers(1));
    case Word("Tr"):
      return state.SetTextRenderMode(code());
    case Word("Tm"): {
      const double* n = Numbers(6);
      return element.SetTextMatrix({n[0], n[1], n[2], n[3], n[4], n[5]});
    }
    // Other operators have no effect, and reading goes on with the next one.
    default:
      break;
  }
}

void DAParser::SetDeviceColor(ElementBuilderImpl& element, bool fill, DeviceSpace device, size_t components) {
  const double* n = Numbers(components);
  ColorPt color;
  for (size_t i = 0; i < components; ++i) color[static_cast<int>(i)] = n[i];
  element.SetDeviceColor(fill, device, color);
}

void DAParser::SetColorSpace(ElementBuilderImpl& element, bool fill) {
  RequireOperands(1);
  SDF::Obj* operand = m_operand_stack.GetObjAt(m_operand_stack.Size() - 1);
  // The operand may be a colour space in itself, not a name to look up. It is then taken off the
  // stack and shared with the element, because the ColorSpace is made from a bare pointer and the
  // definition has to outlive this call.
  if (ColorSpace::GetType(operand) != ColorSpace::e_null) {
    const std::shared_ptr<SDF::Obj> definition(m_operand_stack.Pop(), SDF::ObjReleaser());
    return element.SetColorSpace(fill, ColorSpace(definition.get()), definition);
  }
  element.SetColorSpace(fill, ColorSpace(m_resources.GetResource(N::ColorSpace, operand->GetName())));
}

void DAParser::SetColor(GState& state, bool fill, bool may_be_pattern) {
  // Here the whole stack counts, read from its bottom, since the number of operands tells how many
  // components the colour has.
  const size_t count = m_operand_stack.Size();
  if (!may_be_pattern && count != 1 && count != 3 && count != 4)
    QOX_FAIL(fill ? "Invalid number of arguments for sc operator." : "Invalid number of arguments for SC operator.");
  RequireOperands(1);
  const bool is_pattern = may_be_pattern && m_operand_stack.IsNameAtTop();
  ColorPt color;
  color.SetColorantNum(static_cast<int>(count));
  // A pattern's name stands behind the components and is left out: for 0.2 0.5 0.1 /P1 scn the
  // count is 4, three numbers are read, and the name is at index 3.
  for (size_t i = 0; i < count - is_pattern; ++i) color[static_cast<int>(i)] = m_operand_stack.GetNumberAt(i);
  if (!is_pattern) return fill ? state.SetFillColor(color) : state.SetStrokeColor(color);
  const PatternColor pattern(m_resources.GetResource(N::Pattern, m_operand_stack.GetNameAt(count - 1)));
  fill ? state.SetFillColor(pattern, color) : state.SetStrokeColor(pattern, color);
}

void DAParser::SetDashes(GState& state) {
  RequireOperands(2);
  const size_t last = m_operand_stack.Size() - 1;
  // The array stands before the phase, as in [3 2] 0 d, which gives the dashes 3 and 2 and the
  // phase 0.
  const SDF::Obj& array = *m_operand_stack.GetObjAt(last - 1);
  std::vector<double> dashes;
  for (size_t i = 0; i < array.Size(); ++i) dashes.push_back(array.GetAt(i)->GetNumber());
  state.SetDashPattern(dashes, m_operand_stack.GetNumberAt(last));
}

void DAParser::SetFont(ElementBuilderImpl& element) {
  RequireOperands(2);
  const size_t last = m_operand_stack.Size() - 1;
  const SDF::Key name = m_operand_stack.GetNameAt(last - 1);
  font_name = name.Text().ToStdString();
  font_size = m_operand_stack.GetNumberAt(last);
  SDF::Obj* font = m_resources.FindResource(N::Font, name);
  element.SetFont(Font::TryToRead(font), font_size);
  // Renamed only after the lookup, which needs the name as the resources have it.
  if (font_name == "Helv") font_name = "Helvetica";
}

// Replaces the last "Tf" with its operands and leaves the rest of the text: "/Helv 12 Tf 0 g" with
// size 9 and no font becomes "/Helv 9 Tf 0 g". Without a "Tf", one is added at the end, so "0 g"
// becomes "0 g /helv 12 Tf".
std::string DAParser::UpdateDAStringFont(StringRef text, const std::optional<std::string>& font,
                                         std::optional<double> size) {
  const std::string padded = text.ToStdString() + ' ';  // behind its end, the input doesn't know where it is
  Filters::ExtBufInputFilter input(StringRef(padded).Bytes(), padded.size());
  m_stream.AttachFilter(input);
  std::string old_font = "helv";
  double old_size = 12;
  size_t end = 0;  // behind the last "Tf"
  // Goes through the whole text, so that a later "Tf" overrides the font, size and end of an
  // earlier one.
  while (!ParseToKeyword(true).empty()) {
    if (m_token != "Tf") continue;
    const size_t count = m_operand_stack.Size();
    QOX_REQUIRE_AS("m_operand_stack.size() == 2", count >= 2, "Invalid Tf operand");
    old_font = m_operand_stack.GetNameAt(count - 2).Text().ToStdString();
    old_size = m_operand_stack.GetNumberAt(count - 1);
    end = static_cast<size_t>(m_stream.Tell());
  }
  m_stream = {};

  const std::string_view all = text.View();
  // Searching back from the end of the operator finds the slash that begins its font name. An end
  // of 0 means that there was no "Tf", and all of the text is kept in front.
  std::string_view before = all.substr(0, end ? all.rfind('/', end) : all.size());
  // With what doesn't belong to anything: blanks, and the slashes of empty names
  before = before.substr(0, before.find_last_not_of(std::string_view(" \t\r\n\f\0/", 7)) + 1);
  // If nothing but blanks and slashes was in front, the search gave npos, and npos + 1 wraps to 0:
  // the result starts empty and gets no leading blank.
  std::string result(before);
  if (!result.empty()) result += ' ';
  result += '/' + SDF::GetEscapedNameText(SDF::Name(SDF::Key(font.value_or(old_font))));
  result += ' ' + Filters::GetNumberText(size.value_or(old_size)) + " Tf";
  return result.append(end ? all.substr(end) : std::string_view());
}

}  // namespace qox::PDF
