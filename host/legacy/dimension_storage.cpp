// How a legacy dimension is written into its block, and read again.
#include <algorithm>
#include <cstring>

#include "host/legacy/blocks.h"
#include "host/legacy/description_blocks.h"
#include "host/legacy/dimension.h"

struct LegacyDimension::Stored {
  YqDimHead head;
  YqDimSel sel;
  YqDimVal val;
  YqDimGeo geo;
  YqDimVisu visu;
  GivenCurve curve;
};

// One walk serves both ways: the dimension is constant when it is written.
template <class Block, class Self, class AnyStored, class AnyExtras>
void LegacyDimension::Transfer(Block& block, Self& d, AnyStored& stored, AnyExtras& extras) {
  const auto point = [](Block& block, auto& point) { block(point.x), block(point.y); };
  const auto optional = [](Block& block, auto& value) {
    bool isSet = value.has_value();
    double number = value.value_or(0);
    block(isSet), block(number);
    if constexpr (!std::is_const_v<std::remove_reference_t<decltype(value)>>)
      value = isSet ? std::optional(number) : std::nullopt;
  };
  block(stored.head.kind), block(stored.head.subKind), block(stored.head.representation), block(stored.head.lineMode);
  block(stored.head.lineKind), block(stored.head.extensionKind), block(stored.head.sides);
  block(stored.sel.first), block(stored.sel.second), block(stored.sel.lineStart), block(stored.sel.lineEnd),
      block(stored.sel.turned);
  block(stored.val.kind), block(stored.val.format), block(stored.val.chamfer), block(stored.val.value),
      block(stored.val.second);
  for (auto* place :
       {&stored.geo.Pt1LDC, &stored.geo.Pt2LDC, &stored.geo.PtLDCC, &stored.geo.Pt1LDR, &stored.geo.Pt2LDR})
    point(block, *place);
  for (int i = 0; i < 3; ++i) point(block, stored.geo.circle1[i]), point(block, stored.geo.circle2[i]);
  block(stored.geo.lineCode1), block(stored.geo.lineCode2), block(stored.geo.codeA), block(stored.geo.codeB),
      block(stored.geo.reals);
  block(stored.geo.real1), block(stored.geo.real2), block(stored.geo.real3), block(stored.geo.slope);
  block(stored.geo.lineCount), block(stored.geo.swap1), block(stored.geo.swap2), block(stored.geo.side);
  block(stored.visu.firstLine), block(stored.visu.secondLine);
  block.List(stored.curve.points, [](Block& block, auto& value) { block(value); });
  block(stored.curve.parameters);

  optional(block, d.along_), optional(block, d.across_), optional(block, d.secondPartOverrun_), block(d.evasion_);
  block(d.valueSide_), block(d.overrunMode_), block(d.overrunSide_), block(d.showsFalseValue_);
  for (auto& text : extras.texts) block(text);
  for (auto* texts : {&extras.falseTexts, &extras.signs, &extras.toleranceTexts})
    for (auto& text : *texts) block(text);
  for (const int i : {0, 1}) {
    optional(block, d.sides_[i].gap), optional(block, d.sides_[i].overrun);
    block.List(extras.sides[i].interruptions, point);
    block(extras.sides[i].hasFunnel);
  }
  block(extras.cut.end), point(block, extras.cut.point), block(extras.innerSymbols);
  block(d.symbols_);
}

namespace {

// A list whose elements are all alike, as those of a style mostly are, is stored as one of them.
template <class Block, class T>
void TransferField(Block& block, T& field) {
  if constexpr (std::is_array_v<T>) {
    const auto isFirst = [&field](const auto& element) { return !std::memcmp(&element, &field[0], sizeof element); };
    bool isUniform = std::ranges::all_of(field, isFirst);
    block(isUniform), block(field[0]);
    for (std::size_t i = 1; i < std::size(field); ++i) {
      if (!isUniform)
        block(field[i]);
      else if constexpr (!std::is_const_v<std::remove_all_extents_t<T>>)
        std::memcpy(&field[i], &field[0], sizeof field[0]);
    }
  } else if constexpr (requires { field.of; }) {
    TransferField(block, field.of);
  } else {
    block(field);
  }
}

}  // namespace

template <class Block, class AnyLook>
void LegacyDimension::TransferLook(Block& block, AnyLook& look) {
  LegacyDimensionStyle::ForEach(look.style, [&block](const char*, auto& field) { TransferField(block, field); });
  const auto description = [](Block& block, auto& description) {
    TransferDescription(block, description);
    ForEachWholeText(description, [&block](auto& text) { block(text); });
  };
  block.List(look.displays, description);
  block.List(look.tolerances, description);
  block.List(look.fonts, [](Block& block, Font& font) {
    block(font.number), block(font.index), block(font.ratio), block(font.spacing);
  });
}

void LegacyDimension::Save(LegacyBlockWriter& block) const {
  Stored stored;
  Records(stored.head, stored.sel, stored.val, stored.geo, stored.visu);
  stored.curve = *curve_;
  Transfer(block, *this, std::as_const(stored), GetExtras());
  TransferLook(block, *look_);
}

void LegacyDimension::Load(LegacyBlockReader& block) {
  Extras extras;
  Stored stored;
  Transfer(block, *this, stored, extras);
  TakeRecords(stored.val, stored.geo,
              {stored.head, stored.sel, stored.val, stored.geo, {stored.visu.firstLine, stored.visu.secondLine}});
  if (!stored.curve.points.empty()) curve_ = QORCopied(stored.curve);
  if (!(extras == Extras())) extras_ = QORCopied(std::move(extras));
  const auto look = std::make_shared<Look>();
  look_ = look;
  TransferLook(block, *look);
  // Every item has its description; a block that says otherwise is damaged.
  look->displays.resize(ValueCount());
  look->tolerances.resize(sideCount);
  ShareLook();
}
