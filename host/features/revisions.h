// Who is who in two revisions: documents that hold the same part or assembly, but perhaps made in another order, with
// other sizes, or without some of it. Numbers tell features only in their own document, and most features have no name.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "host/features/document.h"
#include "host/math/math3d.h"

class QORFeature;

// What tells a feature from others of its type.
struct QORFeatureLook {
  using Spot = std::array<double, 4>;  // x, y and z in the part, and how wide it is there
  static constexpr int CutOut = 1;     // the sort of what takes something away from a part

  int sort = 0;                      // what is of two sorts is never the same feature
  std::vector<double> place = {};    // but for the height
  std::vector<double> outline = {};  // x and y of each corner, at that place
  std::vector<double> sizes = {};
  std::vector<double> middle = {};  // x, y and z in the part, or assembly; none: it has no place of its own
  std::vector<Spot> spots = {};     // that show its shape in the part
  bool hasSides = false;            // it looks otherwise when it is turned, though its spots stay the same
  // Where it begins along its own direction, and how deep it goes: a thicker part changes both for all that it has.
  double height = 0, depth = 0;
  std::string content = {}, file = {};  // of an instance: the document that it shows, and where that is stored
  // Of an instance that is there because another assembly has it: that document, and the place of the feature in it.
  QORUnicodeString home = {};
  std::string original = {};
};

QOR_INTERFACE(QORIFeatureLook)
class QORIFeatureLook : public QORInterface<QORIFeatureLook> {
 public:
  virtual QORFeatureLook GetLook() = 0;  // also of a feature whose document is closed: by its attributes alone
};

// Answered by components, whose parts may be their own mirror images.
QOR_INTERFACE(QORIMirroredComponents)
class QORIMirroredComponents : public QORInterface<QORIMirroredComponents> {
 public:
  struct Component {
    const QORFeature* feature;
    int number;        // its twin has the same one. 0: nobody knows it
    std::string part;  // also has one name in both assemblies
  };
  struct Image {
    QORMath3x3Matrix turn;  // a mirror; else all have turned round together, and nothing else is told
    std::vector<std::pair<std::size_t, std::size_t>> pairs;  // which stands at the mirrored place of which
    std::vector<QORMathTransformation> places;               // where each of the others would stand in the same hand
  };
  // Whether the others are the mirror image of these, or have turned round. None: they aren't. Other revisions may have
  // told the mirror.
  virtual std::optional<Image> FindMirror(const std::vector<Component>& own, const std::vector<Component>& others,
                                          const std::optional<QORMath3x3Matrix>& told) = 0;
};

struct QORRevisions {
  // What the other document has for the feature, whether they are open or not. Null: it has none, or it can't be told
  // which. What was found once stays the same as long as the program runs, whatever is changed in either of them.
  //
  // One that stands elsewhere is known by its number, as long as all others have kept theirs. For what was missed in a
  // revision since, that is enough only where everything stands elsewhere, as in a mirror image, or has another size,
  // as in the next part of a family. Nor is it enough that a component shows the same part.
  static const QORFeature* FindCounterpart(const QORFeature& feature, QORDocument& other, bool wasMissed = false);
  // The same for a link that goes there. From there it finds the way back, whatever misses the feature in the meantime.
  // Missed by: the first revision that didn't show what the link leads to, by its identity. It may still have the
  // feature, and only lack a side of it, or have that in pieces.
  static const QORFeature* Follow(const QORFeature& feature, QORDocument& other, const std::string& missedBy);
  // The same of one that is no longer there, by the place that it had. Null: nobody asked for it in time.
  static const QORFeature* FindCounterpartOfGone(const std::string& place, QORDocument& own, QORDocument& other);
  // The other way round: where the other document had what is no longer there. Empty: nowhere.
  static std::string FindPlaceOfGone(const QORFeature& feature, QORDocument& other);
  // What takes the directions of the part that has the feature to those of the one that has its counterpart: the
  // identity where that lies as it did, else a mirror, or a turn by right angles, or by any angle where its body is
  // round. Who asks which feature is which, or which of its sides, goes by this.
  static QORMath3x3Matrix FindTurn(const QORFeature& feature, const QORFeature& counterpart);
  // The same for all that the father bears. None: the other document has nothing of it.
  static std::optional<QORMath3x3Matrix> FindTurn(const QORFeature& father, QORDocument& other);
  // The same for a part that was edited in place, by how its features looked and look now.
  struct Edited {
    const QORFeature* feature;
    QORFeatureLook before, now;
  };
  static QORMath3x3Matrix FindTurn(const std::vector<Edited>& features);
  // A component shows the next part instead of the former one. The motion takes places in the one to those in the other
  // that are the same in the assembly. Where all that one of them has stands there in the other one, too, that tells
  // who is who: a symmetrical part may lie in its own axes in several ways.
  // Where it was moved later, before anybody asked, tells that only if the place where it was put in doesn't.
  enum class Put { In, Later };
  static void Place(QORDocument& former, QORDocument& next, const QORMathTransformation& motion, Put put = Put::In);
  // Whether anybody has asked who is who since the one was put in place of the other.
  static bool AreCompared(QORDocument& former, QORDocument& next);
  // How the part of a father lies in the other revision, if that has told it.
  static std::optional<QORMath3x3Matrix> FindPlaced(const QORFeature& father, const QORFeature& counterpart);
  // Whether a feature of the father was made after that had been compared with its counterpart: so it is nothing that
  // the other document had before.
  static bool IsMadeSince(const QORFeature& feature, const QORFeature& father, const QORFeature& counterpart);
  // Whether both stand at one place and are as wide, however high and deep: so a thicker part has all that it had.
  static bool AreAlikeFromAbove(const QORFeature& feature, const QORFeature& counterpart);
  // What somebody called it; empty while it goes by its type and number.
  static std::string GetGivenName(const QORFeature& feature);
};
