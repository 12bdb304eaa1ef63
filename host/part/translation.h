// What a part has for the cells and features of another one: its next revision or size, or its mirror image. For the
// sources of this folder alone.
#pragma once

#include <optional>
#include <string>

#include "host/features/document.h"
#include "host/features/link_name.h"
#include "host/modeler/renumbered.h"
#include "host/part/designation.h"
#include "host/part/same_part.h"

namespace part {

// A tool of another document, which can be read as long as this lasts.
class ToolElsewhere {
 public:
  ToolElsewhere(const std::string& document, const std::string& place);

  QORDocument* GetHome() const { return home_; }              // null: nobody knows it any more
  const QORFeature* Get() const { return tool_; }             // null: it is gone there
  const std::string& GetFullPlace() const { return place_; }  // which no other tool has

 private:
  QORDocument* const home_;
  const std::string place_;
  std::optional<QORDocument::Reading> reading_;
  QORVar<QORFeature> tool_;
};

// For all of its features. The tool keeps them: they are many, and each cell asks for them.
const QORFaceName::Numbers& FindAllNumbers(const QORFeature& tool, const ToolElsewhere& other);
// The other one as it would lie here. The numbers have to outlive it.
QORPartThere SeeFromHere(const ToolElsewhere& other, const QORFeature& tool, const QORFaceName::Numbers& numbers);
// Whether the number of a feature that is gone at home can be trusted: no other one has it, nor has it been given since
// both parts were compared, all have kept theirs, and none that was made after it there has moved up to its place, as
// far as anybody can tell. The mirror image of what is left at home has nothing else. Only the next size of the part:
// in a revision as large, it would stand where it stood, which nobody knows any more.
bool IsFree(const QORFeature& tool, const QORFeature& feature, QORDocument& home);

// What the same part has at the place to which the motion takes it. Null: it can't be told.
QORIBRepAccess_var FindAfterMotion(const QORIBRepAccess_var& access, const QORMathTransformation& motion);

// The cell that another part designates, as this one does.
class Translation {
 public:
  Translation(const QORFeature& tool, const QORBody_var& body, const QORLinkName& foreign);
  // Of what the same body has after a motion that leaves its shape as it is.
  Translation(const QORFeature& tool, const QORBody_var& body, const Designation& before,
              const QORMathTransformation& motion);

  Designation designation;
  bool isThere = true;     // false: the part has no such cell
  bool isComplete = true;  // the designation says all that the other one did

 private:
  void Translate(const QORFeature& tool, const QORLinkName& foreign);
  // In the part where it was picked, it is that again, whatever other sizes had instead of it.
  void ReturnToStart(const std::string& toolHere);
  // What it was before others joined it tells more than what it is since.
  bool GoOnFromOrigin(const QORFeature& tool, const QORLinkName& foreign);
  bool FindInSamePart(const QORFeature& tool, const ToolElsewhere& other);
  bool Carry(const QORSamePart& same, const QORFeature& tool, const ToolElsewhere& other);
  // It was one of the cells that have grown together there, and is that again once they are apart here.
  void GoOnByLabel(const std::string& label, const QORCell_var& merged);
  void Renumber(const QORPartThere& part);
  bool HaveJoined(const QORCellName& there, const QORPartThere& part) const;
  // Whether slots were drawn with their face or cut on their own, the lands between them are the same ones. False:
  // their names tell it.
  bool FindAmongLands(const Designation& there, const QORPartThere& part);
  // Of the pieces of a face, each is told by the oldest one beside it. Where that is gone, like one hole of many, all
  // others that lie only there tell the same.
  Cells FindBesideOthers(const QORCellName& there, const QORPartThere& part) const;
  void ListPieces(const QORCellName& there);  // that grooves have left of the cell
  // Where a groove parts a step, the edge at its end is that of the piece there.
  Cells FindAtOtherPieces(const QORCellName& there, const QORPartThere& part) const;

  QORBody_var body_;
  QORFaceName::Numbers numbers_;
};

}  // namespace part
