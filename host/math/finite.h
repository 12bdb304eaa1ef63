// What an operation is given from outside may be infinite or no number at all. It is refused at the door, before
// anything is stored:
//
//   if (!AreFinite(x, y)) return E_INVALIDARG;
#pragma once

#include <cmath>
#include <type_traits>

// Real numbers, and points and vectors of a view. Arguments of other types are as good as finite.
template <class... T>
bool AreFinite(const T&... values) {
  const auto isFinite = [](const auto& value) {
    using Value = std::decay_t<decltype(value)>;
    if constexpr (std::is_floating_point_v<Value>)
      return std::isfinite(value);
    else if constexpr (requires { value.x + value.y; })
      return std::isfinite(value.x) && std::isfinite(value.y);
    else
      return true;
  };
  return (isFinite(values) && ...);
}
