/*
 * Runs the life of one element: Prepare clears what the last one left, an operation fills in its
 * data and calls Complete, and the accessors then answer by m_type. The graphics state lies in
 * m_states and outlasts single elements, so ConcatTransform changes it without completing
 * anything. Images, forms and shadings are plain pointers to objects that others own, while a tag
 * and inline properties are held here until ForgetMark.
 */
#include "pdf/content/ElementBuilderImpl.h"

#include "base/core/Exception.h"
#include "pdf/colour/Shading.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;

namespace {

// Some files leave out what an object is. Images have samples, forms don't.
bool IsImage(const SDF::Obj& object) {
  const SDF::Obj* subtype = object.FindObj(N::Subtype);
  // Without a Subtype, BitsPerComponent decides; an object with neither is taken for a form.
  return subtype ? subtype->IsName(N::Image) : object.FindObj(N::BitsPerComponent) != nullptr;
}

}  // namespace

ElementBuilderImpl::ElementBuilderImpl() { Reset(); }

void ElementBuilderImpl::Reset(const GStateImpl& state) {
  m_states.Reset(state);
  m_type = e_null;
  m_ready = false;
  is_oc_visible = true;
  operator_index = 0;
  struct_parents = nullptr;
  // The plain device spaces come back here, so a reader has to set the page's defaults after each
  // Reset, as Open does.
  m_device_spaces[size_t(DeviceSpace::gray)] = ColorSpace::CreateDeviceGray();
  m_device_spaces[size_t(DeviceSpace::rgb)] = ColorSpace::CreateDeviceRGB();
  m_device_spaces[size_t(DeviceSpace::cmyk)] = ColorSpace::CreateDeviceCMYK();
  m_has_defaults = false;
  m_codes.clear();
  m_points.clear();
  m_clip = m_stroke = m_fill = m_winding_fill = m_clip_winding = false;
  m_in_text = m_has_text_matrix = m_is_array = m_shows_on_new_line = m_has_offset = false;
  m_text_matrix = {};
  m_line = m_line_offset = m_start = m_pen = {};
  m_text.reset();
  m_text_data = {};
  m_shaped_length = 0;
  m_metrics.Clear({});
  m_pos_adjustment = m_trailing_adjustment = m_pending_adjustment = 0;
  m_object = nullptr;
  m_image = {};
  ForgetMark();
}

void ElementBuilderImpl::Prepare() {
  State().ForgetTransform();
  // Marks, and operations that made no element, leave the trailing adjustment in force for the
  // text behind them.
  if (m_type != e_null && m_type < e_marked_content_begin) m_trailing_adjustment = 0;
  switch (m_type) {
    case e_path:
      // A path that isn't ready keeps its codes and points for the segments still to come; only
      // its type goes back to e_null.
      if (!m_ready) break;
      m_codes.clear();
      m_points.clear();
      m_clip = false;
      break;
    case e_text:
      m_has_text_matrix = false;
      m_pos_adjustment = 0;
      // While the array has another run, that run is the next element. The return keeps its type
      // and ready flag from being cleared below.
      if (m_is_array && StartNextRun()) return;
      m_metrics.Clear({});
      break;
    case e_text_new_line:
      m_has_text_matrix = false;
      if (!m_shows_on_new_line) break;
      m_shows_on_new_line = false;
      // Second half of ShowTextOnNewLine: the line was one element, and its text follows without
      // another operator.
      return StartRun(SDF::BytesOf(*m_text));
    case e_inline_image:
      m_image = {};
      break;
    case e_marked_content_end:
    case e_marked_content_point:
      ForgetMark();
      break;
    default:
      break;
  }
  m_type = e_null;
  m_ready = false;
}

void ElementBuilderImpl::SaveState() {
  m_states.Push();
  Complete(e_group_begin);
}

void ElementBuilderImpl::RestoreState() {
  // An unmatched "Q" completes nothing, so a reader goes on to the next operator.
  if (m_states.Pop()) Complete(e_group_end);
}

void ElementBuilderImpl::ConcatTransform(const Matrix2D& matrix) {
  m_trailing_adjustment = m_pending_adjustment = 0;
  State().Concat(matrix);
}

void ElementBuilderImpl::ShowShading(SDF::Obj& shading) {
  m_object = &shading;
  Complete(e_shading);
}

void ElementBuilderImpl::SetXObject(SDF::Obj* xobject) {
  // Only a finished image or form can get another object. The type follows the new object, and is
  // e_null if that is neither.
  QOX_REQUIRE(xobject && (m_type == e_image || m_type == e_form), "Bad xobj");
  CompleteXObject(*xobject);
}

void ElementBuilderImpl::CompleteXObject(SDF::Obj& object) {
  // The name is written into the object itself, so whoever reads it next needn't guess.
  if (!object.FindObj(N::Subtype)) object.PutName(N::Subtype, IsImage(object) ? N::Image : N::Form);
  ShowXObject(object);
}

void ElementBuilderImpl::ShowXObject(SDF::Obj& object) {
  // Cleared first, so that a refused object leaves no element, even when SetXObject replaces that
  // of a finished one.
  m_object = nullptr;
  m_type = e_null;
  m_ready = false;
  if (!object.IsStream()) return;
  const bool is_image = IsImage(object);
  const SDF::Obj* subtype = object.FindObj(N::Subtype);
  // PS as Subtype2 marks a stream of PostScript, which can't be read as content.
  const bool is_form =
      !is_image && (!subtype || subtype->IsName(N::Form)) && !SDF::HasName(&object, N::Subtype2, N::PS);
  if (!is_image && !is_form) return;
  m_object = &object;
  Complete(is_image ? e_image : e_form);
}

FormXObj ElementBuilderImpl::GetFormXObj() const {
  if (m_type != e_form) return Element::GetFormXObj();
  return FormXObj(*m_object);
}

Shading ElementBuilderImpl::GetShading() const {
  if (m_type != e_shading) return {};
  Shading shading(m_object);
  if (m_has_defaults) shading.SetColorSpace(MapToDefault(shading->GetBaseColorSpace()));
  return shading;
}

void ElementBuilderImpl::MarkContent(Type type, SDF::ObjHolder tag, SDF::Obj* properties,
                                     SDF::ObjHolder owned_properties) {
  m_tag = std::move(tag);
  m_owned_properties = std::move(owned_properties);
  // The owned properties must be moved in before this, as the pointer may be to them.
  m_properties = properties ? properties : m_owned_properties.get();
  Complete(type);
}

void ElementBuilderImpl::BeginMarkedContent(SDF::ObjHolder tag, SDF::Obj* properties, SDF::ObjHolder owned) {
  MarkContent(e_marked_content_begin, std::move(tag), properties, std::move(owned));
}

void ElementBuilderImpl::MarkPoint(SDF::ObjHolder tag, SDF::Obj* properties, SDF::ObjHolder owned) {
  MarkContent(e_marked_content_point, std::move(tag), properties, std::move(owned));
}

void ElementBuilderImpl::EndMarkedContent() {
  // A begun mark outlives Prepare, so that elements inside it can still tell its number. The end
  // drops it and has no tag itself.
  ForgetMark();
  Complete(e_marked_content_end);
}

void ElementBuilderImpl::ForgetMark() {
  m_tag.reset();
  m_properties = nullptr;
  m_owned_properties.reset();
}

int ElementBuilderImpl::GetStructMCID() const {
  const SDF::Obj* id = SDF::FindNumber(m_properties, N::MCID);
  // Fractions are cut off, so 3.7 gives 3. A missing number, or one beyond the range of int, gives
  // -1.
  return id && std::abs(id->GetNumber()) <= INT32_MAX ? static_cast<int>(id->GetNumber()) : -1;
}

SDF::Obj* ElementBuilderImpl::GetParentStructElement() const {
  const int id = GetStructMCID();
  // The number is the index: with 5 entries, 4 is the last that is looked up. Negative ones must
  // go before the cast, which would make them huge.
  if (id < 0 || !struct_parents || !struct_parents->IsArray() || size_t(id) >= struct_parents->Size()) return nullptr;
  SDF::Obj* element = struct_parents->GetAt(size_t(id));
  return SDF::IsLiveDictOrStream(element) ? element : nullptr;
}

}  // namespace qox::PDF
