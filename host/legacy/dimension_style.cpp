#include "host/legacy/dimension_style.h"

#include <cstddef>
#include <type_traits>

namespace {

// From which parameters the fields of a style are read, found once.
class StyleParameters {
 public:
  static const StyleParameters& Get() {
    static const StyleParameters parameters;
    return parameters;
  }
  void Read(const LegacyParameters& from, LegacyDimensionStyle& style) const {
    for (const auto& [key, place] : fields_) from.Read(key, reinterpret_cast<std::byte*>(&style) + place);
  }

 private:
  StyleParameters() {
    const LegacyDimensionStyle style;
    LegacyDimensionStyle::ForEach(style, [&](const char* name, const auto& field) {
      Add(name, field, reinterpret_cast<const std::byte*>(&field) - reinterpret_cast<const std::byte*>(&style));
    });
  }
  template <class T>
  static constexpr int Type = std::is_same_v<T, int>       ? LegacyInteger
                              : std::is_same_v<T, double>  ? LegacyReal
                              : std::is_same_v<T, char[8]> ? LegacyText8
                                                           : LegacyText16;
  template <class T>
  void Add(const char* name, const T&, std::ptrdiff_t place) {
    fields_.push_back({LegacyParameters::FindKey(name, Type<T>, 1), place});
  }
  template <class T, int N>
  void Add(const char* name, const T (&)[N], std::ptrdiff_t place) {
    fields_.push_back({LegacyParameters::FindKey(name, Type<T>, N), place});
  }
  template <class T>
  void Add(const char* name, const LegacyRepeated<T>&, std::ptrdiff_t place) {
    constexpr int times = LegacyRepeated<T>::times, both = 2 * times;
    for (int side = 0; side < 2; ++side)
      fields_.push_back({LegacyParameters::FindKey(name, Type<T>, both, side * times + 1),
                         place + side * static_cast<std::ptrdiff_t>(sizeof(T))});
  }

  struct Field {
    LegacyParameters::Key key;
    std::ptrdiff_t place;  // in the style
  };
  std::vector<Field> fields_;
};

}  // namespace

void LegacyDimensionStyle::Read(const LegacyParameters& from) { StyleParameters::Get().Read(from, *this); }
