// A lever that gets narrower towards its hook, in the sizes of a scale and in both hands. Nobody has named its holes.
#include "tests/creation/unnamed.h"
#include "tests/profile.h"

namespace {

struct Lever {
  double length, height, narrow, pin, hook, width;  // the holes are seen from its high end; the hook has that width

  Made Make(bool isOtherHand, bool isHookFirst) const {
    const auto at = [&](double x, double y) { return QORMathPoint2D(isOtherHand ? length - x : x, y); };
    const double step = length / 3;
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Lever"));
    Made made = {
        QORPartBuilder::AddPad(tool, {},
                               ToProfile(JoinCorners({at(0, 0), at(length, 0), at(length, narrow), at(step, narrow),
                                                      at(step - 10, height), at(0, height)})),
                               8)};
    const auto drill = [&](double x, double diameter) {
      const QORMathPoint2D place = at(x, 5);
      return QORPartBuilder::AddHole(tool, {place.x, place.y, 8}, {0, 0, -1}, diameter, 8);
    };
    const QORISpecObject_var first = isHookFirst ? drill(hook, width) : drill(pin, 5),
                             second = isHookFirst ? drill(pin, 5) : drill(hook, width);
    made.push_back(isHookFirst ? second : first);
    made.push_back(isHookFirst ? first : second);
    return made;
  }
};

}  // namespace

TEST(OtherHandOfLever, KeepsItsHolesApartInAnotherSizeAndOrder) {
  constexpr Lever sizes[] = {{240, 20, 12, 45, 230, 6}, {360, 26, 17, 60, 350, 7}, {480, 30, 18, 80, 470, 7}};
  for (const Lever& size : sizes)
    for (const Lever& next : sizes)
      for (const bool isHookFirst : {false, true})
        ExpectCounterparts(size.Make(false, true), next.Make(true, isHookFirst),
                           testing::Message()
                               << size.length << " to " << next.length << (isHookFirst ? "" : " in another order"));
}
