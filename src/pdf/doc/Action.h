// What a viewer does when a link is followed, a page opens or a field is touched. A bare destination stands for going
// there.
#pragma once

#include <string>
#include <vector>

#include "base/text/UString.h"
#include "pdf/doc/Destination.h"

namespace qox::PDF {

// In the order of the names that /S may have.
enum class ActionType : uint32_t {
  GoTo,
  GoToR,
  GoToE,
  Launch,
  Thread,
  URI,
  Sound,
  Movie,
  Hide,
  Named,
  SubmitForm,
  ResetForm,
  ImportData,
  JavaScript,
  SetOCGState,
  Rendition,
  Trans,
  GoTo3DView,
  RichMediaExecute,
  GoToDp,
  Unknown
};

// The bits of /Flags of an action on a form.
enum class FormActionFlag : uint32_t {
  e_exclude,
  e_include_no_value_fields,
  e_export_format,
  e_get_method,
  e_submit_coordinates,
  e_xfdf,
  e_include_append_saves,
  e_include_annotations,
  e_submit_pdf,
  e_canonical_format,
  e_excl_non_user_annots,
  e_excl_F_key,
  e_embed_form = 13
};

class Action {
public:
  explicit Action(SDF::Obj* object = nullptr) noexcept : mp_obj(object) {}
  bool IsValid() const noexcept { return mp_obj; }
  SDF::Obj* GetSDFObj() const noexcept { return mp_obj; }
  friend bool operator==(const Action& a, const Action& b) noexcept { return a.mp_obj == b.mp_obj; }

  static Action CreateGoto(const SDF::Obj& destination);  // an explicit one, or the name of one
  static Action CreateGoto(SDF::Document& doc, SDF::ObjHolder destination);
  static Action CreateGoto(StringRef key, const Destination& destination);  // under a name, which the document learns
  static Action CreateGotoRemote(SDF::Obj* file_spec, int32_t page_number);
  static Action CreateGotoRemote(SDF::Obj* file_spec, int32_t page_number, bool new_window);
  static Action CreateURI(SDF::Document& doc, StringRef uri);
  static Action CreateSubmitForm(SDF::Obj* url);
  static Action CreateLaunch(SDF::Document& doc, StringRef path);
  static Action CreateHideField(SDF::Document& doc, const std::vector<std::string>& fields);
  static Action CreateImportData(SDF::Document& doc, StringRef path);
  static Action CreateResetForm(SDF::Document& doc);
  static Action CreateJavaScript(SDF::Document& doc, const UString& script);

  ActionType GetType() const;
  bool GetFormActionFlag(FormActionFlag flag) const;
  void SetFormActionFlag(FormActionFlag flag, bool on) const;
  Destination GetDest() const;
  int32_t FindPageNumber() const;  // of the page in this document that it goes to, see Destination; -1: it goes to none
  SDF::Obj* GetDestObj() const;
  SDF::Obj* GetNext() const;  // an action or an array of them
  bool NeedsWriteLock() const;

private:
  SDF::Obj* mp_obj;
};

// The action that an annotation, field, page or catalog has for an event: 0 is its activation, the others are the keys
// of its /AA. Null when it has none.
SDF::Obj* GetTriggerAction(SDF::Obj* object, uint32_t event);

}  // namespace qox::PDF
