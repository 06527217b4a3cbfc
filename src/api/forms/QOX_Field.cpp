#include "lumosa/QOX_Field.h"

#include "api/content/Content.h"
#include "api/frame/Frame.h"
#include "api/frame/SameValues.h"
#include "api/values/RectHandle.h"
#include "forms/fields/ChangeField.h"
#include "forms/fields/TextState.h"
#include "forms/pages/Flatten.h"
#include "forms/script/SetValue.h"
#include "pdf/field/ChoiceOptions.h"
#include "pdf/field/FieldRename.h"
#include "pdf/field/FieldValue.h"
#include "sdf/security/DocSecurity.h"
#include "signing/field/SignOnSave.h"
#include "signing/field/SignatureLock.h"

using namespace qox;
using namespace qox::api;

static_assert(SameValues({QOX_FieldNull}, {PDF::Field::e_null}));
static_assert(SameValues({QOX_FieldCommitOnSelChange}, {PDF::Field::e_commit_on_sel_change}));
static_assert(SameValues({QOX_FieldRightJustified}, {PDF::Field::e_right_justified}));

namespace {

PDF::Field Get(const QOX_Field* field) { return PDF::Field(ObjectOf(Unwrap<const QOX_Field>(field).mp_leaf_node)); }

PDF::Field WithTexts(const QOX_Field* field) {
  SDF::RequireTexts(Get(field).GetSDFObj());
  return Get(field);
}

void DropBuilder(QOX_Field& field) {
  delete static_cast<PDF::ElementBuilderImpl*>(std::exchange(field.mp_builder, nullptr));
}

template <class Value>
QOX_Exception SetValue(QOX_Field* handle, QOX_ViewChangeCollection* result, Value&& value) {
  return Guard([&] {
    const PDF::Field field = Get(handle);
    auto changes = std::make_unique<PDF::ViewChangeCollection>(PDF::ChangeField(field, value()));
    *result = reinterpret_cast<QOX_ViewChangeCollection>(changes.release());
  });
}

}  // namespace

QOX_Exception QOX_FieldCreate(QOX_Obj field_dict, QOX_Field* result) {
  return Guard([&] { *result = {field_dict, nullptr}; });
}
QOX_Exception QOX_FieldAssign(QOX_Field* left, const QOX_Field* right) {
  return Guard([&] {
    const QOX_Obj node = Unwrap<const QOX_Field>(right).mp_leaf_node;
    if (left == right) return;
    DropBuilder(Unwrap<QOX_Field>(left));
    *left = {node, nullptr};
  });
}
QOX_Exception QOX_FieldDestroy(QOX_Field* field) {
  return Guard([&] { DropBuilder(Unwrap<QOX_Field>(field)); });
}
QOX_Exception QOX_FieldIsValid(const QOX_Field* field, bool* result) {
  return Guard([&] { *result = Get(field).IsValid(); });
}
QOX_Exception QOX_FieldGetType(const QOX_Field* field, QOX_FieldType* result) {
  return Guard([&] { *result = static_cast<QOX_FieldType>(Get(field).GetType()); });
}
QOX_Exception QOX_FieldGetSDFObj(const QOX_Field* field, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Get(field).GetSDFObj()); });
}
QOX_Exception QOX_FieldIsAnnot(const QOX_Field* field, bool* result) {
  return Guard([&] { *result = Get(field).IsAnnot(); });
}
QOX_Exception QOX_FieldGetName(const QOX_Field* field, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(WithTexts(field).GetName()); });
}
QOX_Exception QOX_FieldGetPartialName(const QOX_Field* field, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(WithTexts(field).GetPartialName()); });
}
QOX_Exception QOX_FieldRename(QOX_Field* field, QOX_UString new_name) {
  return Guard([&] { field->mp_leaf_node = Lend(PDF::RenameField(Get(field), Text(new_name)).GetSDFObj()); });
}

QOX_Exception QOX_FieldGetValue(const QOX_Field* field, QOX_Obj* result) {
  return Guard([&] { *result = Lend(PDF::GetFieldValue(Get(field))); });
}
QOX_Exception QOX_FieldGetValueAsString(const QOX_Field* field, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(PDF::GetValueText(WithTexts(field), PDF::GetFieldValue(Get(field)))); });
}
QOX_Exception QOX_FieldGetValueAsBool(const QOX_Field* field, bool* result) {
  return Guard([&] { *result = PDF::GetFieldValueAsBool(Get(field)); });
}
QOX_Exception QOX_FieldGetDefaultValue(const QOX_Field* field, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Get(field).FindAttribute(SDF::N::DV)); });
}
QOX_Exception QOX_FieldGetDefaultValueAsString(const QOX_Field* field, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(PDF::GetValueText(WithTexts(field), Get(field).FindAttribute(SDF::N::DV))); });
}
QOX_Exception QOX_FieldSetValue(QOX_Field* field, QOX_Obj value, QOX_ViewChangeCollection* result) {
  return SetValue(field, result, [&] { return ObjectOf(value); });
}
QOX_Exception QOX_FieldSetValueAsString(QOX_Field* field, QOX_UString value, QOX_ViewChangeCollection* result) {
  return SetValue(field, result, [&] { return Text(value); });
}
QOX_Exception QOX_FieldSetValueAsBool(QOX_Field* field, bool value, QOX_ViewChangeCollection* result) {
  return SetValue(field, result, [&] { return value; });
}
QOX_Exception QOX_FieldGetTriggerAction(const QOX_Field* field, int32_t trigger, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Get(field).GetTriggerAction(static_cast<uint32_t>(trigger))); });
}

QOX_Exception QOX_FieldUseSignatureHandler(QOX_Field* field, uint64_t handler, QOX_Obj* result) {
  return Guard([&] { *result = Lend(PDF::UseSignatureHandler(Get(field), handler)); });
}
QOX_Exception QOX_FieldIsLockedByDigitalSignature(const QOX_Field* field, bool* result) {
  return Guard([&] { *result = PDF::IsLockedByDigitalSignature(Get(field)); });
}

QOX_Exception QOX_FieldGetFlag(const QOX_Field* field, QOX_FieldFlag flag, bool* result) {
  return Guard([&] { *result = Get(field).GetFlag(static_cast<PDF::Field::Flag>(flag)); });
}
QOX_Exception QOX_FieldSetFlag(QOX_Field* field, QOX_FieldFlag flag, bool value) {
  return Guard([&] { Get(field).SetFlag(static_cast<PDF::Field::Flag>(flag), value); });
}
QOX_Exception QOX_FieldGetJustification(const QOX_Field* field, QOX_FieldTextJustification* result) {
  return Guard([&] { *result = static_cast<QOX_FieldTextJustification>(Get(field).GetJustification()); });
}
QOX_Exception QOX_FieldSetJustification(QOX_Field* field, QOX_FieldTextJustification justification) {
  return Guard([&] { Get(field).SetJustification(static_cast<PDF::Field::Justification>(justification)); });
}
QOX_Exception QOX_FieldGetMaxLen(const QOX_Field* field, int32_t* result) {
  return Guard([&] { *result = Get(field).GetMaxLen(); });
}
QOX_Exception QOX_FieldSetMaxLen(QOX_Field* field, int32_t max_len) {
  return Guard([&] { Get(field).SetMaxLen(max_len); });
}
QOX_Exception QOX_FieldGetOptCount(const QOX_Field* field, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(PDF::ChoiceOptions(Get(field)).Count()); });
}
QOX_Exception QOX_FieldGetOpt(const QOX_Field* field, int32_t index, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(PDF::ChoiceOptions(WithTexts(field)).GetText(static_cast<size_t>(index))); });
}
QOX_Exception QOX_FieldFindInheritedAttribute(const QOX_Field* field, const char* attribute, QOX_Obj* result) {
  return Guard([&] {
    SDF::Obj* node = Get(field).GetSDFObj();
    *result = Lend(PDF::acroforms::FindInheritableAttribute(node, attribute));
  });
}

QOX_Exception QOX_FieldGetDefaultAppearance(QOX_Field* field, QOX_GState* result) {
  return Guard([&] {
    auto* builder = static_cast<PDF::ElementBuilderImpl*>(Unwrap<QOX_Field>(field).mp_builder);
    if (!builder) {
      auto made = std::make_unique<PDF::ElementBuilderImpl>();
      PDF::DAParser parser;
      PDF::ReadTextState(Get(field), *made, parser);
      field->mp_builder = builder = made.release();
    }
    *result = Lend(&builder->State());
  });
}
QOX_Exception QOX_FieldRefreshAppearance(QOX_Field* field) {
  return Guard([&] { PDF::RefreshFieldAppearance(Get(field)); });
}
QOX_Exception QOX_FieldEraseAppearance(QOX_Field* field) {
  return Guard([&] { Get(field).EraseAppearance(); });
}
QOX_Exception QOX_FieldGetUpdateRect(const QOX_Field* field, QOX_Rect* result) {
  return Guard([&] { Value(result) = Get(field).GetUpdateRect(); });
}
QOX_Exception QOX_FieldFlatten(QOX_Field* field, QOX_Page page) {
  return Guard([&] { PDF::Flatten(Get(field), PDF::Page(&Unwrap<SDF::Obj>(page))); });
}
