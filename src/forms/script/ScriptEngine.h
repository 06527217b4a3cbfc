// The interpreter of a document's scripts. It knows nothing of forms: what scripts see of them is the script runtime of
// resources/script, which runs in it like any script.
//
// Documents run their scripts in one scope, the global one. The library's own variables lie apart, so that scripts find
// what they have under names such as `value` and `field` themselves.
#pragma once

#include <atomic>
#include <string>

#include "base/core/StringRef.h"
#include "forms/script/ScriptLimits.h"

struct duk_hthread;

namespace qox::js {

class ScriptEngine {
public:
  // Is told what scripts want the program around the document to do, such as to show an alert.
  using Listener = void (*)(const char* type, const char* data, void* custom_data);
  struct Host : ScriptLimits {
    Listener listener = nullptr;
    void* custom_data = nullptr;
    std::atomic<bool> is_alive = true;  // until an error that no script can be blamed for
  };

  explicit ScriptEngine(Host& host);
  ScriptEngine(const ScriptEngine&) = delete;
  ~ScriptEngine();

  // A script of the document, or the runtime. False when an error ended it.
  bool RunInDocument(StringRef script);
  // A script of the library: its result as text, empty when an error ended it.
  std::string Run(StringRef script);
  // The library's own variables
  void Set(const char* name, StringRef text);
  void Set(const char* name, double number);
  // Variables that all scripts see
  void SetGlobal(const char* name, StringRef text);
  void SetGlobal(const char* name, double number);

private:
  Host& m_host;
  duk_hthread* m_context;
};

}  // namespace qox::js
