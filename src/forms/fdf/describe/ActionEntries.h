// Actions in the description of a form: what they refer to stands there by name or number, so that another document can
// have them.
//
//   << /Name /GoTo        /Dest << /Page 1 /Fit /XYZ /Left 0 /Top 792 /Zoom 0 >> >>   pages from 1
//   << /Name /GoToR       /Dest (as above, or /a-name)  /F (file)  /NewWindow >>
//   << /Name /URI         /URI (address) >>              << /Name /Named  /Action /NextPage >>
//   << /Name /JavaScript  /JavaScript (script) >>        << /Name /Hide  /Fields [(a)]  /Hide true >>
//   << /Name /ResetForm   /Fields [(a)]  /Exclude false >>
//   << /Name /SubmitForm  /Fields /Exclude  /URL (address)  /Method /POST  /Format /FDF  /Flags [/EmbedForm] >>
//
// What triggers them has a list each: << /U [entries]  /D [entries] >>
#pragma once

#include "base/text/UString.h"
#include "sdf/objects/Objects.h"

namespace qox::FDF {

// Adds the action and those that follow it.
void DescribeActions(const SDF::Obj& action, SDF::Obj& list);

// Describes the actions of an object's /AA, and the one that its activation starts; both may be null. Fields have other
// events than their widgets.
enum class TriggersOf { field, widget };
void DescribeTriggers(const SDF::Obj* additional, const SDF::Obj* activation, TriggersOf what, SDF::Obj& triggers);

// The way back. Pages count from 0 there, as in all FDF documents. The first action gets the key, the others follow it.
void RestoreActions(const SDF::Obj& list, SDF::Obj& owner, SDF::Key key);
// /A and /AA of the object
void RestoreTriggers(const SDF::Obj& triggers, SDF::Obj& object);

// A field stands in actions with its name, or as its dictionary. Empty for anything else.
UString GetFieldName(const SDF::Obj& reference);
// An array with the names of one field, or of a list of them
void PutFieldNames(const SDF::Obj& fields, SDF::Obj& owner, SDF::Key key);

}  // namespace qox::FDF
