/*
 * Keeps a few settings for the whole process in one map behind a lock, so that any thread may
 * store or read them.
 */
#include "convert/context/base/GlobalWishes.h"

#include <map>
#include <mutex>

#include "addons/html/HtmlModule.h"

namespace qox::PDF {

namespace {

struct Wishes {
  std::mutex lock;
  std::map<std::string, JSONValue> values;
};

Wishes& GetWishes() {
  static Wishes wishes;
  return wishes;
}

}  // namespace

void StoreGlobalWishes(const JSONValue& wishes) {
  const auto store = [&](const char* name, bool is_number) {
    const JSONValue value = wishes.Get(name);
    // A missing value or one of the wrong kind leaves the setting stored earlier as it was.
    if (is_number ? !value.IsNumber() : value.GetType() != JSONValue::eString) return;
    const std::scoped_lock lock(GetWishes().lock);
    GetWishes().values[name] = value;
  };
  store("ExcelMaxAllowedCellCount", true);
  store("Locale", false);
  store("HTML2PDFModulePath", false);
  if (const std::string path = wishes.Get("HTML2PDFModulePath").GetString(); !path.empty()) SetHtmlModulePath(path);
}

JSONValue GetGlobalWish(const char* name) {
  const std::scoped_lock lock(GetWishes().lock);
  const auto found = GetWishes().values.find(name);
  // Returns a value, not a reference into the map, because the lock ends with this call.
  return found == GetWishes().values.end() ? JSONValue() : found->second;
}

}  // namespace qox::PDF
