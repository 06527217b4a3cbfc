#include "forms/script/ScriptEngine.h"

#include <duktape.h>

#include "base/core/Exception.h"
#include "forms/script/ScriptText.h"

namespace qox::js {

namespace {

// The library's scripts run inside this object, so it has a member for each variable that they use.
constexpr char kMakeOwnVariables[] =
    "Object.defineProperty(this, 'qox_variables', {value: Object.seal({name: 0, javascript: 0, field: 0, event: 0,"
    " jsImplementation: 0, compiled: 0, value: 0, change: 0, selStart: 0, selEnd: 0, k_event: 0, Acroforms_event: 0,"
    " update_name: 0, update_value: 0, has_field: 0, v_event: 0, f_event: 0, val: 0})})";
constexpr char kOwnVariables[] = "qox_variables";

ScriptEngine::Host& HostOf(void* data) { return static_cast<ScriptEngine::Host&>(*static_cast<ScriptLimits*>(data)); }

void* Allocate(void* data, duk_size_t size) { return HostOf(data).Reallocate(nullptr, size); }
void* Reallocate(void* data, void* memory, duk_size_t size) { return HostOf(data).Reallocate(memory, size); }
void Free(void* data, void* memory) { HostOf(data).Free(memory); }

// An error outside of any script, as when the system has no memory. It ends the event, and there won't be others.
void OnFatalError(void* data, const char* message) {
  HostOf(data).is_alive = false;
  QOX_FAIL("Fatal JavaScript error occurred: %s.Shutting down JS engine.", message ? message : "unknown");
}

duk_ret_t DoNothing(duk_context*) { return 0; }

void Tell(ScriptEngine::Host& host, const char* type, const char* data) noexcept {
  const ScriptLimits::Pause pause(host);  // people read an alert as long as they like
  host.listener(type, data, host.custom_data);
}

// The first argument stands for the document. A script can give any, so nothing relies on it.
duk_ret_t NativeEvent(duk_context* context) {
  duk_memory_functions heap;
  duk_get_memory_functions(context, &heap);
  const char* type = duk_to_string(context, 1);
  const char* data = duk_to_string(context, 2);
  if (HostOf(heap.udata).listener) Tell(HostOf(heap.udata), type, data);
  return 0;
}

void DefineFunction(duk_context* context, const char* name, duk_c_function function, int arguments) {
  duk_push_c_function(context, function, arguments);
  duk_put_global_string(context, name);
}

// Scripts may have put functions of theirs behind every name and value. So all that touches these runs with limits, in
// a call that catches errors. The result, or the error, is on top of the stack then.
bool Call(duk_context* context, ScriptLimits& limits, duk_safe_call_function function, const void* data,
          int arguments) {
  limits.StartScript();
  const bool succeeds = duk_safe_call(context, function, const_cast<void*>(data), arguments, 1) == DUK_EXEC_SUCCESS;
  limits.EndScript();
  return succeeds;
}

duk_ret_t EvaluateAsText(duk_context* context, void* data) {
  const auto& script = *static_cast<const std::string*>(data);
  duk_eval_lstring(context, script.data(), script.size());
  duk_to_string(context, -1);
  return 1;
}

duk_ret_t PutOwnVariable(duk_context* context, void* name) {
  duk_get_global_string(context, kOwnVariables);
  duk_insert(context, -2);
  duk_put_prop_string(context, -2, static_cast<const char*>(name));
  return 0;
}

duk_ret_t PutGlobalVariable(duk_context* context, void* name) {
  duk_put_global_string(context, static_cast<const char*>(name));
  return 0;
}

void PushText(duk_context* context, StringRef text) {
  const std::string units = ToScriptText(text);
  duk_push_lstring(context, units.data(), units.size());
}

}  // namespace

ScriptEngine::ScriptEngine(Host& host)
    : m_host(host),
      m_context(duk_create_heap(Allocate, Reallocate, Free, static_cast<ScriptLimits*>(&host), OnFatalError)) {
  QOX_REQUIRE(m_context, "There is no memory for scripts");
  DefineFunction(m_context, "print", DoNothing, DUK_VARARGS);
  DefineFunction(m_context, "Native_Event", NativeEvent, 3);
  RunInDocument("delete Duktape");  // it can make pointers of any bytes
  RunInDocument(kMakeOwnVariables);
}

ScriptEngine::~ScriptEngine() { duk_destroy_heap(m_context); }

bool ScriptEngine::RunInDocument(StringRef script) {
  const std::string text = ToScriptText(script);
  const bool succeeds = Call(m_context, m_host, EvaluateAsText, &text, 0);
  duk_pop(m_context);
  return succeeds;
}

std::string ScriptEngine::Run(StringRef script) {
  const std::string text = "with (" + std::string(kOwnVariables) + ") {" + script.ToStdString() + "}";
  std::string result;
  if (Call(m_context, m_host, EvaluateAsText, &text, 0)) {
    size_t size = 0;
    const char* units = duk_get_lstring(m_context, -1, &size);
    result = FromScriptText(StringRef(units, size));
  }
  duk_pop(m_context);
  return result;
}

void ScriptEngine::Set(const char* name, StringRef text) {
  PushText(m_context, text);
  Call(m_context, m_host, PutOwnVariable, name, 1);
  duk_pop(m_context);
}

void ScriptEngine::Set(const char* name, double number) {
  duk_push_number(m_context, number);
  Call(m_context, m_host, PutOwnVariable, name, 1);
  duk_pop(m_context);
}

void ScriptEngine::SetGlobal(const char* name, StringRef text) {
  PushText(m_context, text);
  Call(m_context, m_host, PutGlobalVariable, name, 1);
  duk_pop(m_context);
}

void ScriptEngine::SetGlobal(const char* name, double number) {
  duk_push_number(m_context, number);
  Call(m_context, m_host, PutGlobalVariable, name, 1);
  duk_pop(m_context);
}

}  // namespace qox::js
