/*
 * Sorts loose curves into chains and loops by their ends. ChainUp merges ends that lie within the
 * length tolerance into places, then walks from curve to curve through places where exactly two
 * ends meet. MakeWires feeds it the end points of edges and turns the chains back into lists of
 * edges.
 */
#include "host/modeler/shape.h"

namespace kernel {

std::vector<std::vector<Link>> ChainUp(const std::vector<std::pair<gp_Pnt, gp_Pnt>>& ends) {
  const int count = static_cast<int>(ends.size());
  std::vector<gp_Pnt> places;
  std::vector<std::vector<Link>> leaving;  // by place; reversed: the curve ends there
  std::vector<std::pair<int, int>> placesOf;
  const auto placeOf = [&](const gp_Pnt& point, const Link& link) {
    std::size_t place = 0;
    while (place < places.size() && places[place].Distance(point) > QORGetDefaultTolerance().length) ++place;
    if (place == places.size()) {
      places.push_back(point);
      leaving.emplace_back();
    }
    leaving[place].push_back(link);
    return static_cast<int>(place);
  };
  for (int i = 0; i < count; ++i) {
    const int start = placeOf(ends[i].first, {i, false});
    placesOf.emplace_back(start, placeOf(ends[i].second, {i, true}));
  }

  std::vector<std::vector<Link>> chains;
  std::vector<bool> used(count);
  const auto follow = [&](Link link) {
    std::vector<Link> chain;
    for (bool goesOn = true; goesOn;) {
      used[link.index] = true;
      chain.push_back(link);
      const int place = link.reversed ? placesOf[link.index].first : placesOf[link.index].second;
      goesOn = false;
      // One end here is a loose end, three or more are a branch, and both stop the chain. With
      // curve 0 from A to B and curve 1 from C to B, the walk reaches B, takes curve 1 reversed,
      // leaves it at C and stops.
      if (leaving[place].size() == 2)
        for (const Link& next : leaving[place])
          if (!used[next.index]) {
            link = next;
            goesOn = true;
            break;
          }
    }
    chains.push_back(chain);
  };
  for (int i = 0; i < count; ++i)  // from loose ends and branches first; what is left then are loops
    for (const bool reversed : {false, true}) {
      const int place = reversed ? placesOf[i].second : placesOf[i].first;
      if (!used[i] && leaving[place].size() != 2) follow({i, reversed});
    }
  // A closed curve has both its ends at one place, and so becomes a chain of one.
  for (int i = 0; i < count; ++i)
    if (!used[i]) follow({i, false});
  return chains;
}

std::vector<QORListValQORBaseUnknown_var> MakeWires(const QORListValQORBaseUnknown_var& edges) {
  std::vector<std::pair<gp_Pnt, gp_Pnt>> ends;
  for (const QOREdge_var edge : edges) {
    QORCrvParam start, end;
    edge->GetEnds(start, end);
    const QORCurve_var curve = edge->GetCurve();
    ends.emplace_back(Pnt(curve->EvalPoint(start)), Pnt(curve->EvalPoint(end)));
  }
  std::vector<QORListValQORBaseUnknown_var> wires;
  for (const auto& chain : ChainUp(ends)) {
    wires.emplace_back();
    // Links count from 0, the list of edges from 1.
    for (const Link& link : chain) wires.back().Append(edges[link.index + 1]);
  }
  return wires;
}

}  // namespace kernel
