// What a kind of content has to remember while a document is built lies with the code for it, not in WordBuild:
//   struct OpenComments { std::vector<int32_t> ids; };
//   build.Part<OpenComments>()   made when it is first asked for
#pragma once

#include <map>
#include <memory>

namespace qox::OOXML {

class BuildParts {
public:
  template <class T>
  T& Get() {
    std::shared_ptr<void>& part = m_parts[&kType<T>];
    if (!part) part = std::make_shared<T>();
    return *static_cast<T*>(part.get());
  }

private:
  template <class T>
  static inline char kType = 0;  // its address stands for the type

  std::map<const void*, std::shared_ptr<void>> m_parts;
};

}  // namespace qox::OOXML
