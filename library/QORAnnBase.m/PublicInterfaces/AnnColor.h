// A colour by its parts, each from 0 to 255, and as the one number in which texts and dimensions store it.
#pragma once

struct AnnColor {
  unsigned red = 0, green = 0, blue = 0, alpha = 0xFF;

  static constexpr AnnColor Unpack(unsigned color) {
    return {color >> 24, color >> 16 & 0xFF, color >> 8 & 0xFF, color & 0xFF};
  }
  constexpr int Pack() const {
    return static_cast<int>((red & 0xFF) << 24 | (green & 0xFF) << 16 | (blue & 0xFF) << 8 | (alpha & 0xFF));
  }
};
