// Reducers of a duct, seen from above: level below, and above with a slope from the inlet at the left to the outlet.
#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"

namespace {

struct Sizes {
  QORRawColldouble Draw() const {
    const double start = 60, end = start + slope, last = end + 80;
    return {0, 0, 1, last, 0, 1, last, outlet, 1, end, outlet, 1, start, inlet, 1, 0, inlet};
  }
  double inlet, outlet, slope, height = 250;
};

struct Reducer {
  explicit Reducer(const Sizes& sizes) : body(QORPartBuilder::AddPad(tool, {}, sizes.Draw(), sizes.height)) {
    AddFlange(0, sizes.inlet, sizes.height);
    AddFlange(140 + sizes.slope, sizes.outlet, sizes.height);
  }
  void AddFlange(double x, double width, double height) const {
    constexpr double beyond = 30, thickness = 4;
    QORPartBuilder::AddPad(
        tool, {{x, 0, 0}, {0, 1, 0}, {0, 0, 1}},
        {-beyond, -beyond, 1, width + beyond, -beyond, 1, width + beyond, height + beyond, 1, -beyond, height + beyond},
        x > 0 ? -thickness : thickness);
    for (const double y : {-beyond / 2, width + beyond / 2})
      for (const double z : {-beyond / 2, height + beyond / 2})
        QORPartBuilder::AddHole(tool, {x, y, z}, {x > 0 ? -1.0 : 1.0, 0, 0}, 9, thickness);
  }

  QORDocument* const document = QORPartBuilder::CreatePart("Reducer");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document), body;
};

class ReducerDimension : public PartDimension {
 protected:
  void Measure(const Reducer& reducer, const Sizes& sizes) {
    view = sheet.Show(QORPartBuilder::GetRoot(reducer.document), Sheet::Top());
    const double last = 140 + sizes.slope;
    inlet_ = Create(DrwDimDistance, {{{20, 0}}, {{20, sizes.inlet}}}, {-60, 50});
    outlet_ = Create(DrwDimDistance, {{{20, 0}}, {{last - 20, sizes.outlet}}}, {last + 60, 50});
  }
  void Expect(const Sizes& sizes) const {
    SCOPED_TRACE(testing::Message() << sizes.inlet << " to " << sizes.outlet);
    PartDimension::Expect(inlet_, sizes.inlet);
    PartDimension::Expect(outlet_, sizes.outlet);
  }

 private:
  QORIDrwDimDimension_var inlet_, outlet_;
};

}  // namespace

TEST_F(ReducerDimension, KeepsItsEndWhenTheSlopeRisesInsteadOfFalling) {
  for (const auto& [before, after] : {std::pair(Sizes{630, 500, 200}, Sizes{400, 500, 400}),
                                      {{400, 250, 300}, {200, 400, 400}},
                                      {{315, 500, 200}, {630, 200, 300}}}) {
    const Reducer reducer(before);
    Measure(reducer, before);
    for (const Sizes& sizes : {after, before}) {
      const QORRawColldouble profile = sizes.Draw();
      QORFields(reducer.body).SetReals("Profile", {profile.begin(), profile.end()});
      Expect(sizes);
    }
  }
}

// It looks like the left hand in another size, or like one that lies on its side.
TEST_F(ReducerDimension, KeepsItsEndInTheNextSizeThatGetsWiderInsteadOfNarrower) {
  for (const auto& [before, after] : {std::pair(Sizes{400, 315, 300}, Sizes{250, 315, 300}),
                                      {{500, 315, 300}, {250, 315, 300}},
                                      {{500, 630, 300}, {315, 630, 300}},
                                      {{400, 250, 300}, {250, 630, 300, 400}},
                                      {{400, 315, 300, 200}, {200, 500, 300}}}) {
    const Reducer first(before), next(after);
    Measure(first, before);
    QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId());
    Expect(after);
  }
}
