// A cabinet in a kitchen is exchanged for others of the same panels. Nobody has named them, and there are several of
// each kind: all dimensions of the kitchen are right then, or marked.
#include "tests/creation/part_scene.h"

namespace {

enum Kind { Side, Shelf, Door };
struct Panel {
  Kind kind;
  double x, z;
};

class UnnamedComponents : public PartDimension {
 protected:
  QORIProduct_var Build(const std::vector<Panel>& panels) const {
    const QORIProduct_var cabinet = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Cabinet"));
    for (const auto& [kind, x, z] : panels) QORProductBuilder::AddInstance(cabinet, documents_[kind], {{}, {x, 0, z}});
    return cabinet;
  }

 private:
  static QORDocument* Make(const char* name, double width, double height) {
    QORDocument* const document = QORPartBuilder::CreatePart(name);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), Sheet::Front(),
                           {0, 0, 1, width, 0, 1, width, height, 1, 0, height}, 19);
    return document;
  }

  QORDocument* const documents_[3] = {Make("Side", 19, 720), Make("Shelf", 562, 16), Make("Door", 297, 716)};
};

}  // namespace

TEST_F(UnnamedComponents, AreKnownInEachCabinet) {
  constexpr Panel left{Side, 0, 0}, right{Side, 581, 0}, low{Shelf, 19, 200}, middle{Shelf, 19, 350},
      high{Shelf, 19, 500}, door{Door, 2, 2}, other{Door, 301, 2};
  const QORIProduct_var first = Build({left, right, low, middle, high, door, other}),
                        kitchen = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Kitchen")),
                        cabinet = QORProductBuilder::AddInstance(kitchen, QORILinkableObject_var(first)->GetDocument());
  view = sheet.Show(kitchen, Sheet::Front());
  const auto measureUpTo = [&](const Panel& shelf) {
    return Create(DrwDimDistance, {{{10, 0}}, {{100, shelf.z}}}, {-30, 100});
  };
  const QORIDrwDimDimension_var doors = Create(DrwDimDistance, {{{2, 100}}, {{598, 100}}}, {300, -30}),
                                toLow = measureUpTo(low), toMiddle = measureUpTo(middle), toHigh = measureUpTo(high);
  const struct {
    const char* what;
    QORIProduct_var shown;
    bool hasLow, hasMiddle, hasHigh;
  } cabinets[] = {
      {"without the high shelf", Build({left, right, low, middle, door, other}), true, true, false},
      {"without the low one", Build({left, right, middle, high, door, other}), false, true, true},
      {"without the middle one", Build({left, right, low, high, door, other}), true, false, true},
      {"in another order", Build({other, high, right, low, middle, door, left}), true, true, true},
      {"with a shelf more", Build({left, right, {Shelf, 19, 100}, low, middle, high, door, other}), true, true, true},
      {"the first one", first, true, true, true},
  };
  for (const auto& [what, shown, hasLow, hasMiddle, hasHigh] : cabinets) {
    SCOPED_TRACE(what);
    QORFields(cabinet).SetObject("Reference", shown);
    Expect(doors, 596);
    const struct {
      QORIDrwDimDimension_var dimension;
      bool isThere;
      double height;
    } shelves[] = {{toLow, hasLow, low.z}, {toMiddle, hasMiddle, middle.z}, {toHigh, hasHigh, high.z}};
    for (const auto& [dimension, isThere, height] : shelves)
      if (isThere)
        Expect(dimension, height);
      else
        EXPECT_TRUE(QORIDrwDimDimensionMdl_var(dimension)->IsImpossibleUpdateColor(nullptr))
            << dimension->GetValue()->GetValue() << " to a shelf that is gone from " << height;
  }
}
