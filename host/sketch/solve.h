// Driving constraints: what moves when a value is typed, and why.
//
// An outline stays what was drawn. This comes before all rules about who moves:
//
//   1. Joined ends stay joined, curves that touch go on touching, level and upright lines stay so. A closed outline
//      never comes to cross or touch itself. No round corner folds up, and no chamfer that is shorter than the edges
//      beside it, unless its own angle is typed. Forms that are known by more than their corners keep that, too:
//        - the right angles of a plate that lies askew, or the level sides of a sheet pile, which has none
//        - slopes that meet squarely by chance, like those of a roof, as long as nothing but their ends has to move for
//          that. By another pitch they turn. The points of a chevron that gets wider stay in the middle.
//        - the rail of a stair, cut upright at its ends, whose sides get another slope together
//        - the sides of a slot, which stay parallel, so that both its ends have one radius
//        - regular outlines, which grow about their middle, like a hexagon or a quatrefoil
//        - the equal sides of what stands on its corner, like a longish pane in a lattice. A square, like a warning
//          sign, counts where it is measured from corner to corner.
//        - the ends of a ring's segment, which lead to its centre, or pass by it as far as they did
//        - curves that end squarely on their lines, like the cove of a moulding. A new radius leaves those lines in
//          place. The top of half an arch, as over one of two shutters, stays level where its heights allow it and the
//          stile below it doesn't lean.
//        - a keyway in the middle of its bore or shaft, with which it goes along where nothing of its flanks would be
//          left
//        - bowed edges, whose ends stay level where the values allow it. One between round corners stays in the middle
//          between its sides, and equal ones in a row, like scallops, stay equal.
//        - arches, which stand level: those that come to a point, with their top in the middle, and flat ones that
//          mullions part
//        - the sign that tells on which side a door is hung, whose tip stays in the middle of the other side
//        - ribs that others meet on their way, which stay straight when they turn. But the braces of a scaffold end in
//          each corner of its bays.
//   2. A new radius changes its corner and nothing else: the edges beside it get shorter or longer, the plate keeps its
//      size, and a hole in the corner goes along. So does a new length or angle of a chamfer, also where its corners
//      are round. Beside a fixed edge the corner stays as it is, and the value is refused. Others move only where the
//      sizes beside the corner leave no choice: its edges stay even then, and what lies at the far end of those sizes
//      makes room, unless it is fixed. A bowed edge keeps its corners, and its centre moves. All of a track makes room
//      for a curve that goes over into the next one, and no straight of it turns.
//   3. A round end grows about its centre, unless a side of its outline is measured from another one, like a gate from
//      its wall: then that side stays. Round ends are
//        - half circles, which stay that, and more, also where bars end on them
//        - both ends of a lever, whether or not they have a hole or a size, also where several arms have one hub. They
//          stay on its centre line, and its sides turn, be they lines or arcs.
//        - arcs beside other arcs, like the nose of a cam, if a hole or a line shares their centre
//        - all arcs of an outline about the corners of another one, or about the ends of an open one, like those of a
//          safety zone around a swing. But a zone keeps a width of its own, and what is in it makes room.
//      So does a shaft about its centre line, where that is drawn, and any part that the line runs along, and beyond
//      one of its ends, if at least half of its corners lie alike on both sides. Both halves of a tube in section are
//      one part:
//        - Both sides stay alike and level with each other, also when the value belongs to one of them alone, like half
//          of a diameter or one wall. Shoulders stay square to the line.
//        - But a side that has a size of its own stays when the one opposite changes, like the wall of a tower or the
//          second of two notches.
//        - Where no line is drawn, a round end tells the middle of what is alike on both its sides, like a bottle or a
//          lug with its foot, and so does a width between smooth sides, like that of a vase. By another height,
//          the point of a picket tells it, too.
//        - By another diameter, or radius of a round end, a cone gets another slope, and the other diameters rest.
//          Chamfers and grooves go along with their step, and a bore or a chamber stays in the middle. This also holds
//          where only half of a hub is drawn, and its diameters are measured from the line.
//        - By another angle, both sides of a cone turn, and so do those of a tube that becomes one. Its chamfers go
//          along, its ends slide, and the shaft keeps its length. A cone whose angle is given ends elsewhere on a step
//          that gets another diameter.
//        - The ridge of a house rises when a rafter gets longer. Where its height is given, the eaves get lower. Where
//          both rafters have a length or a pitch, the eaves stay level, and the ridge leaves the line. A tip that hangs
//          free, like that of an umbrella's rib, moves alone.
//        - A boss, a groove or a lug anywhere on a part gets wider about a centre line of its own, unless one of its
//          sides is measured from elsewhere.
//        - What is measured alike from both sides, like the holes in a plate, goes along with its side. A hole that is
//          measured from one side alone stays with that one, and the other side moves.
//        - Two holes on both sides of an axis move alike by another distance, and so do two equal parts, like the
//          latches of a case, which keep their width.
//        - A pipe gets wider on both sides, wherever branches lead off. What is measured from the line itself, like the
//          end of a branch, moves alone.
//   4. Radii that nobody typed stay, but for these:
//        - the sides of a bent slot go along with its ends, and the pieces of a circle stay on it and keep their
//          angles. What lies across the circle stays, like the joints in a disc of boards.
//        - the corners of a safety zone stay equal, so that it is as wide all round. So do those of a plate about holes
//          that are measured, which would come to lie askew: only a radius or the distance from a hole to an edge
//          changes these corners.
//        - curves that go over into each other, like the sides of a ski, give way where the outline would have to go
//          far for them: it would get shorter by a metre for a tail that is 2 mm wider. Their joints rest then, and the
//          sharpest curves keep their radii.
//        - both halves of a pointed arch get one radius, and an arch gets another one where the old one wouldn't span
//          its width or reach its top
//        - both radii of a bent pipe change when its rows get farther apart: it stays as thick as it is. So do those of
//          anything that is bent like it, from a sheet to a road, when one of them is typed, and the straights stay.
//          Nothing but the centres of its curves need join the kerbs of a road. When a pipe gets thicker, a radius that
//          is given for one of its bends counts for all that have the same one.
//
// Who moves:
//
//   5. What is fixed stays, with all that is measured from it. Across and upwards are asked apart. A line that gets
//      another distance from a fixed corner doesn't turn.
//   6. Of two elements that may move the second one moves; the first one only when the second is held, or when an edge
//      would have to turn or to vanish. Where an edge would vanish either way, it keeps its length, and the slanting
//      one beside it turns. Where none of this leads to the value, all move, as little as they can.
//        - The outline of the one that stays rests as a whole where it can, like the masonry of a room whose tiles get
//          thicker.
//        - Half a part, like the template of a spindle, stays on its centre line, whichever element comes first.
//        - Where a formula gives several distances in a row, like the gaps between drawers, all move away from the
//          first one.
//        - Several parameters that change together, as for the next size of a carton, lead where they would one after
//          the other.
//        - An edge gets another length at the end that less holds: what that would take along, above all what its
//          outline is measured from or leans on, like the wall behind a row of cabinets; then edges in one line with
//          the next one and a round head that it leads to; else beside its notch and not at the side of the plate.
//          Where the size of the plate is given, it moves beside a chamfer or a roof, and the plate stays. An arm moves
//          at its tip.
//        - Of two lines that get another angle the less firm one turns (QORFirmness): a branch or a wing before a
//          slanting line, that before one that lies along its outline or across, and a level one last. Where both are
//          as firm, the end of a wall turns, or else the second line.
//        - Ribs with given angles between them, like those of a canopy, turn together, and their base stays, which goes
//          on in its line. So do the lines between parking bays whose widths are given. They keep their length and
//          their kerb, with those behind it, and beyond the aisle where both rows are measured from the walls beside
//          them: these lean along.
//        - The post of a frame with several storeys leans in one line when it gets another angle to its sill, whichever
//          was picked first. All floors stay level and get longer or shorter. Parking bays that are closed at both ends
//          count as floors where they lie level on the sheet. The flap of a tray turns alone.
//        - The flank of a dovetail slides along its shoulder by another angle, where the top has a length and the
//          shoulder has none.
//   7. What is measured from a moved element keeps its distance and goes along. But
//        - a point that gets another distance from a line doesn't move aside, unless it is also measured from a
//          slanting edge: it slides along that. Nor does the centre of an arc between corners, if it is measured or has
//          a hole, like the basket that a line surrounds: both ends of the arc slide alike.
//        - what stands on the line that it is measured from stays there, like a door on the ground, whichever was
//          picked first. So does what a moving line only touches, like the core of a breakwater on the sea bed.
//        - a line whose ends keep their places on others, like the rail of a gate, gets as long as those make it. So
//          does one that only touches them, like a louvre, as long as it has no length: it takes neither side along
//          with the other. Where one end is free, as those of parking bays are, it keeps its length.
//      What lies alike on both sides of a centre line of its own, like a boss, a groove or a hole, is as good as
//      measured from that: it goes along when the line gets another place, and its part stays, whichever was picked
//      first. But a place that it has itself holds.
//        - A line that nobody has measured goes along with all that lies so about it, and stays in the middle of a boss
//          that gets wider on one side.
//        - The axis of a whole part is no such line, nor is one that ends at others, like a shelf or the fold of a
//          sheet.
//   8. Joined curves rest up to where they have to move. There an edge gets longer or shorter in its line, also one
//      that only nearly runs along the motion, since all edges of a measured room slant. One that would have to turn,
//      or an arc like that of a notch, goes along as it is, unless what is behind it has to rest. What slants, like a
//      louvre seen from its end, moves straight up or down, and not aside to stay in its lines. But
//        - an edge that nearly lies across the motion and can't move holds its ends: they would slide far.
//        - an edge that would get far longer in its line, like a flat ramp under a deck that gets higher, turns
//          instead, and the deck doesn't move aside. Nor does a tip where two slopes meet, like that of an arrow, or
//          the top of a rib whose width is given. Both rafters of a frame turn between its posts.
//        - a ramp with posts that move apart turns, and so does a brace between posts that stand level: it meets them
//          where it did. So do those of a mast, each in its bay. A post that moves alone slides along the rafter above
//          it. The rails of a stair keep their slopes: nothing holds their ends.
//        - where another zone begins on an arc of a safety zone, the end of the arc slides along its circle.
//        - a door rests with the wall on one side of it, and the wall on its other side gets longer. But the lips of a
//          channel keep their length, and the gap between them gets wider: they are as long as each other, or shorter
//          than that gap.
//      Edges in one line stay so where the values allow it, like those on both sides of a notch: where one has to move,
//      all do.
//        - Those that the typed distance leads to rest together, so a groove gets deeper in a plate that stays,
//          wherever its depth is measured from.
//        - They move together when the opposite side of the plate or the floor of their notch is measured from one of
//          them, and when nothing stands between them outside, like the shoulders of a T-slot or the crests of a row of
//          sheet piles. But the foot of a clamp gets thicker alone.
//        - What slants between them by less than 45 degrees turns for that, like the floor of a basin between its rims.
//          Its level base goes along with what gets another depth, and neither rim does.
//      The walls of a profile, like the web of a channel, stay as thick as they are, also when they lean or turn, and
//      where they get thinner to their end, as the flanges of rolled beams do.
//        - Short ones count where they are flanges at the ends of a long tube, or where nothing would be left of them.
//        - A rebate in their end, as in the rim of a housing, stays as deep when they get longer. When it gets deeper,
//          they stay.
//        - All pieces of an elbow get another width together, and so do those of a bent sheet, up to where it turns
//          squarely, also when it is typed as the length of an end. None turns for that. Its bevels go along as they
//          are, like chamfers.
//        - Tracks side by side, as in a yard, stay as far from the next one.
//   9. What hangs on both ends of a bar turns with it. Everything stays on its side of its neighbour.
//        - Links, slots and levers keep their length when they get another angle, and turn about a hole that they are
//          measured from, else about the point where they meet the other line. So does a branch, like that of a cable,
//          with all that hangs on it, and the line that it branches off stays.
//        - Levers and planks turn as they are, with their holes, and so does a blade of scissors about the rivet in
//          both. But a wall or a chimney, which stands on something, gets a slanting face.
//        - A socket that leans on its part, like the one for the stick of a broom, turns as a whole, however short it
//          is, unless the part would have to lean or to get a step for that.
//        - The marks of a dial turn about its centre, and so do equal buckets of a wheel, each as it is.
//        - The slope between two parallel lines of a bank, like sea bed and berm, keeps its height, and what is behind
//          it goes aside.
//        - An outline that is measured from what turns goes along as it is, like a cabinet with its wall. One that is
//          also measured from what stays, like a worktop in the corner, keeps the right angles beside both.
//
// Loose lines may turn although they are level. Bars lie as lengths and angles make them, in triangles, trusses and
// linkages, and so does a line that is joined to nothing as the distances of its ends make it, like a rail beside a
// wall that leans by little. What a value has made level or parallel, nobody has drawn so: a lever whose ends get equal
// radii is a lever still. Where nothing else leads to a new angle, its lines are loose too, and last what is measured
// from them, as the far side of a plate is. On a plate that lies askew, a slanting edge may be level by chance: it
// counts as slanting.
//
// A value that can't be is refused: nothing moves, and the log names the value that stands against it, or says that the
// outline has no room for it. So is an angle that its dimension couldn't show any more, as between parallel lines.
#pragma once

#include <optional>
#include <vector>

#include "host/runtime/object.h"

// Gives the constraint its stored value, or another one, which is stored when its elements have it. S_FALSE: it can't
// be, and nothing has changed.
HRESULT QORDriveConstraint(const QORBaseUnknown_var& constraint, std::optional<double> value = {});

// The same for all constraints of a sketch. S_FALSE: some can't have their values, and what hangs together with them
// has stayed.
HRESULT QORDriveConstraints(const QORBaseUnknown_var& sketch);

// What driving constraints tie to a part, with all that hangs together with it and may move. Where the axes of the view
// are laid anew, it has to go along with the part: a distance alone could also be had on the other side. An outline
// that is joined to something fixed isn't among it: it would be torn, and its values alone lead it.
std::vector<QORBaseUnknown_var> QORListHeldByPart(const QORBaseUnknown_var& sketch);
