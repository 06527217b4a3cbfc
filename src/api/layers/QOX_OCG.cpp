/*
 * Exposes PDF layers through C functions, each a thin call into PDF::OCG with its body run by
 * Guard, which supplies the returned QOX_Exception. Groups, configurations and memberships have no
 * state of their own here: their handles stand for SDF objects, and a small wrapper is built
 * around the object for each call. A context is different: it is a heap object with the current
 * on/off states, made from a configuration and ended with QOX_OCGContextDestroy. Initial states
 * are therefore asked of a group together with a configuration, current states and visibility of a
 * context.
 */
#include "lumosa/QOX_OCG.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/frame/SameValues.h"
#include "pdf/ocg/OCMD.h"
#include "sdf/doc/Document.h"
#include "sdf/security/DocSecurity.h"

using namespace qox;
using namespace qox::api;
using PDF::OCG::Config;
using PDF::OCG::Context;
using PDF::OCG::Group;
using PDF::OCG::OCMD;

// Policies cross this API by value, with a plain cast on the way out in
// QOX_OCMDGetVisibilityPolicy. The build must stop if the two enumerations drift apart, or callers
// would silently get another policy.
static_assert(SameValues({QOX_OCMDAllOff}, {OCMD::e_AllOff}));
static_assert(SameValues({QOX_OCGContextExport}, {Context::e_export}));

namespace {

SDF::Document& Doc(QOX_PDFDoc doc) { return Unwrap<SDF::Document>(doc); }
// The wrapper is a temporary around the object's address, so what a setter changes has to land in
// the SDF object to outlast the call. Settings and Membership work the same way.
Group Layer(QOX_OCG handle) { return Group(&Unwrap<SDF::Obj>(handle)); }
Config Settings(QOX_OCGConfig handle) { return Config(&Unwrap<SDF::Obj>(handle)); }
OCMD Membership(QOX_OCMD handle) { return OCMD(&Unwrap<SDF::Obj>(handle)); }
// Gives the caller's own context rather than a wrapper or a copy, so changes made through it are
// seen by later calls with the same handle.
Context& States(QOX_OCGContext handle) { return Unwrap<Context>(handle); }
// Ownership leaves the unique_ptr here and passes to whoever holds the handle. Nothing in this
// layer remembers the context, so each one made must be given to QOX_OCGContextDestroy once.
QOX_OCGContext NewContext(std::unique_ptr<Context> context) {
  return reinterpret_cast<QOX_OCGContext>(context.release());
}

}  // namespace

QOX_Exception QOX_OCGCreate(QOX_PDFDoc doc, QOX_UString name, QOX_OCG* result) {
  return Guard([&] { *result = Lend(Group::Create(Doc(doc), Text(name)).GetSDFObj()); });
}
// Object and group handles are the same kind of pointer, so nothing is converted or checked. An
// object that is no group is accepted here; QOX_OCGIsValid is the call that tells.
QOX_Exception QOX_OCGCreateFromObj(QOX_Obj object, QOX_OCG* result) {
  return Guard([&] { *result = object; });
}
// Copies the handle, not the group: both handles name one SDF object, and a new name set through
// one shows through the other.
QOX_Exception QOX_OCGCopy(QOX_OCG group, QOX_OCG* result) {
  return Guard([&] { *result = group; });
}
QOX_Exception QOX_OCGGetSDFObj(QOX_OCG group, QOX_Obj* result) {
  return Guard([&] { *result = group; });
}
QOX_Exception QOX_OCGIsValid(QOX_OCG group, bool* result) {
  // Builds the wrapper from ObjectOf instead of Layer, so that the verdict on the object is left
  // to IsValid.
  return Guard([&] { *result = Group(ObjectOf(group)).IsValid(); });
}
QOX_Exception QOX_OCGGetName(QOX_OCG group, QOX_UString* result) {
  return Guard([&] {
    // Runs before the name is read, so if it throws, no text handle is made and *result keeps its
    // old value.
    SDF::RequireTexts(ObjectOf(group));
    *result = NewHandle(Layer(group).GetName());
  });
}
QOX_Exception QOX_OCGSetName(QOX_OCG group, QOX_UString name) {
  return Guard([&] { Layer(group).SetName(Text(name)); });
}
QOX_Exception QOX_OCGGetIntent(QOX_OCG group, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Layer(group).GetIntent()); });
}
QOX_Exception QOX_OCGSetIntent(QOX_OCG group, QOX_Obj intent) {
  return Guard([&] { Layer(group).SetIntent(ObjectOf(intent)); });
}
QOX_Exception QOX_OCGHasUsage(QOX_OCG group, bool* result) {
  return Guard([&] { *result = Layer(group).HasUsage(); });
}
QOX_Exception QOX_OCGGetUsage(QOX_OCG group, const char* key, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Layer(group).GetUsage(key)); });
}
// The state comes from the context alone; the group only serves as the key. This is the same
// lookup as QOX_OCGContextGetState with the arguments in the other order.
QOX_Exception QOX_OCGGetCurrentState(QOX_OCG group, QOX_OCGContext context, bool* result) {
  return Guard([&] { *result = States(context).GetState(ObjectOf(group)); });
}
QOX_Exception QOX_OCGSetCurrentState(QOX_OCG group, QOX_OCGContext context, bool on) {
  return Guard([&] { States(context).SetState(ObjectOf(group), on); });
}
// Asks for the state that the configuration gives the group, not for the one in a running context.
// A context is built from a configuration but changed separately, so the two answers can differ.
QOX_Exception QOX_OCGGetInitialState(QOX_OCG group, QOX_OCGConfig config, bool* result) {
  return Guard([&] { *result = Layer(group).GetInitialState(Settings(config)); });
}
QOX_Exception QOX_OCGSetInitialState(QOX_OCG group, QOX_OCGConfig config, bool on) {
  return Guard([&] { Layer(group).SetInitialState(Settings(config), on); });
}
QOX_Exception QOX_OCGIsLocked(QOX_OCG group, QOX_OCGConfig config, bool* result) {
  return Guard([&] { *result = Layer(group).IsLocked(Settings(config)); });
}
QOX_Exception QOX_OCGSetLocked(QOX_OCG group, QOX_OCGConfig config, bool locked) {
  return Guard([&] { Layer(group).SetLocked(Settings(config), locked); });
}

QOX_Exception QOX_OCGConfigCreate(QOX_PDFDoc doc, bool default_config, QOX_OCGConfig* result) {
  return Guard([&] { *result = Lend(Config::Create(Doc(doc), default_config).GetSDFObj()); });
}
QOX_Exception QOX_OCGConfigCreateFromObj(QOX_Obj object, QOX_OCGConfig* result) {
  return Guard([&] { *result = object; });
}
// As with groups, the copy is a second handle to the same configuration object, not an independent
// configuration.
QOX_Exception QOX_OCGConfigCopy(QOX_OCGConfig config, QOX_OCGConfig* result) {
  return Guard([&] { *result = config; });
}
QOX_Exception QOX_OCGConfigGetSDFObj(QOX_OCGConfig config, QOX_Obj* result) {
  return Guard([&] { *result = config; });
}
QOX_Exception QOX_OCGConfigGetName(QOX_OCGConfig config, QOX_UString* result) {
  return Guard([&] {
    // The same step as in QOX_OCGGetName, here on the configuration object, and again it has to
    // come before the text is read.
    SDF::RequireTexts(ObjectOf(config));
    *result = NewHandle(Settings(config).GetName());
  });
}
QOX_Exception QOX_OCGConfigSetName(QOX_OCGConfig config, QOX_UString name) {
  return Guard([&] { Settings(config).SetName(Text(name)); });
}
QOX_Exception QOX_OCGConfigGetCreator(QOX_OCGConfig config, QOX_UString* result) {
  return Guard([&] {
    SDF::RequireTexts(ObjectOf(config));
    *result = NewHandle(Settings(config).GetCreator());
  });
}
QOX_Exception QOX_OCGConfigSetCreator(QOX_OCGConfig config, QOX_UString creator) {
  return Guard([&] { Settings(config).SetCreator(Text(creator)); });
}
// Hands out the pointer just as the configuration returns it. No handle is made for it, so there
// is nothing for the caller to release, unlike the texts from the name and creator getters.
QOX_Exception QOX_OCGConfigGetInitBaseState(QOX_OCGConfig config, const char** result) {
  return Guard([&] { *result = Settings(config).GetInitBaseState(); });
}
QOX_Exception QOX_OCGConfigSetInitBaseState(QOX_OCGConfig config, const char* state) {
  return Guard([&] { Settings(config).SetInitBaseState(state); });
}
QOX_Exception QOX_OCGConfigGetInitOnStates(QOX_OCGConfig config, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Settings(config).GetInitOnStates()); });
}
// The groups travel as one SDF object, not as a list of handles, and the getter likewise lends an
// object back. The off, locked, order and RBGroups pairs follow this pattern.
QOX_Exception QOX_OCGConfigSetInitOnStates(QOX_OCGConfig config, QOX_Obj groups) {
  return Guard([&] { Settings(config).SetInitOnStates(ObjectOf(groups)); });
}
QOX_Exception QOX_OCGConfigGetInitOffStates(QOX_OCGConfig config, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Settings(config).GetInitOffStates()); });
}
QOX_Exception QOX_OCGConfigSetInitOffStates(QOX_OCGConfig config, QOX_Obj groups) {
  return Guard([&] { Settings(config).SetInitOffStates(ObjectOf(groups)); });
}
QOX_Exception QOX_OCGConfigGetIntent(QOX_OCGConfig config, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Settings(config).GetIntent()); });
}
QOX_Exception QOX_OCGConfigSetIntent(QOX_OCGConfig config, QOX_Obj intent) {
  return Guard([&] { Settings(config).SetIntent(ObjectOf(intent)); });
}
QOX_Exception QOX_OCGConfigGetLockedOCGs(QOX_OCGConfig config, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Settings(config).GetLockedOCGs()); });
}
QOX_Exception QOX_OCGConfigSetLockedOCGs(QOX_OCGConfig config, QOX_Obj groups) {
  return Guard([&] { Settings(config).SetLockedOCGs(ObjectOf(groups)); });
}
QOX_Exception QOX_OCGConfigGetOrder(QOX_OCGConfig config, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Settings(config).GetOrder()); });
}
QOX_Exception QOX_OCGConfigSetOrder(QOX_OCGConfig config, QOX_Obj order) {
  return Guard([&] { Settings(config).SetOrder(ObjectOf(order)); });
}
QOX_Exception QOX_OCGConfigGetRBGroups(QOX_OCGConfig config, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Settings(config).GetRBGroups()); });
}
QOX_Exception QOX_OCGConfigSetRBGroups(QOX_OCGConfig config, QOX_Obj groups) {
  return Guard([&] { Settings(config).SetRBGroups(ObjectOf(groups)); });
}

// The new context is the caller's to destroy. Settings makes only a temporary wrapper, which is
// gone when this call returns.
QOX_Exception QOX_OCGContextCreateFromConfig(QOX_OCGConfig config, QOX_OCGContext* result) {
  return Guard([&] { *result = NewContext(std::make_unique<Context>(Settings(config))); });
}
// Unlike the other Copy functions this makes a second Context with the copy constructor, so the
// copy needs its own QOX_OCGContextDestroy.
QOX_Exception QOX_OCGContextCopy(QOX_OCGContext context, QOX_OCGContext* result) {
  return Guard([&] { *result = NewContext(std::make_unique<Context>(States(context))); });
}
QOX_Exception QOX_OCGContextDestroy(QOX_OCGContext context) {
  // Takes back the ownership that NewContext gave away and drops it at once. The handle must not
  // be used afterwards.
  return Guard([&] { Take<Context>(context); });
}
QOX_Exception QOX_OCGContextGetState(QOX_OCGContext context, QOX_OCG group, bool* result) {
  return Guard([&] { *result = States(context).GetState(ObjectOf(group)); });
}
QOX_Exception QOX_OCGContextSetState(QOX_OCGContext context, QOX_OCG group, bool on) {
  return Guard([&] { States(context).SetState(ObjectOf(group), on); });
}
QOX_Exception QOX_OCGContextResetStates(QOX_OCGContext context, bool all_on) {
  return Guard([&] { States(context).ResetStates(all_on); });
}
QOX_Exception QOX_OCGContextSetNonOCDrawing(QOX_OCGContext context, bool draw) {
  return Guard([&] { States(context).SetNonOCDrawing(draw); });
}
QOX_Exception QOX_OCGContextGetNonOCDrawing(QOX_OCGContext context, bool* result) {
  return Guard([&] { *result = States(context).GetNonOCDrawing(); });
}
QOX_Exception QOX_OCGContextSetOCDrawMode(QOX_OCGContext context, uint32_t mode) {
  return Guard([&] { States(context).SetOCDrawMode(mode); });
}
QOX_Exception QOX_OCGContextGetOCMode(QOX_OCGContext context, uint32_t* result) {
  return Guard([&] { *result = States(context).GetOCMode(); });
}
QOX_Exception QOX_OCGContextAdjustState(QOX_OCGContext context, QOX_OCGContextEvent event) {
  return Guard([&] { States(context).AdjustState(event); });
}

// The policy goes in without a cast, which relies on the enumerators having equal values on both
// sides.
QOX_Exception QOX_OCMDCreate(QOX_PDFDoc doc, QOX_Obj groups, QOX_OCMDVisibilityPolicy policy, QOX_OCMD* result) {
  return Guard([&] { *result = Lend(OCMD::Create(Doc(doc), ObjectOf(groups), policy).GetSDFObj()); });
}
QOX_Exception QOX_OCMDCreateFromObj(QOX_Obj object, QOX_OCMD* result) {
  return Guard([&] { *result = object; });
}
QOX_Exception QOX_OCMDCopy(QOX_OCMD membership, QOX_OCMD* result) {
  return Guard([&] { *result = membership; });
}
QOX_Exception QOX_OCMDGetSDFObj(QOX_OCMD membership, QOX_Obj* result) {
  return Guard([&] { *result = membership; });
}
QOX_Exception QOX_OCMDIsValid(QOX_OCMD membership, bool* result) {
  // Goes through ObjectOf for the same reason as QOX_OCGIsValid.
  return Guard([&] { *result = OCMD(ObjectOf(membership)).IsValid(); });
}
QOX_Exception QOX_OCMDGetOCGs(QOX_OCMD membership, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Membership(membership).GetOCGs()); });
}
QOX_Exception QOX_OCMDGetVisibilityExpression(QOX_OCMD membership, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Membership(membership).GetVisibilityExpression()); });
}
QOX_Exception QOX_OCMDGetVisibilityPolicy(QOX_OCMD membership, QOX_OCMDVisibilityPolicy* result) {
  return Guard([&] { *result = static_cast<QOX_OCMDVisibilityPolicy>(Membership(membership).GetVisibilityPolicy()); });
}
QOX_Exception QOX_OCMDSetVisibilityPolicy(QOX_OCMD membership, QOX_OCMDVisibilityPolicy policy) {
  return Guard([&] { Membership(membership).SetVisibilityPolicy(policy); });
}
// Visibility is worked out against the states in the given context, so one membership can be
// visible in one context and hidden in another.
QOX_Exception QOX_OCMDIsCurrentlyVisible(QOX_OCMD membership, QOX_OCGContext context, bool* result) {
  return Guard([&] { *result = Membership(membership).IsCurrentlyVisible(States(context)); });
}
