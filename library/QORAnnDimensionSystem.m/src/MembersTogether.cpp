// What is done to a dimension system as if it were one annotation happens to each of its members: it is moved, cut off
// from its part, tagged and coloured.
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/MembersTogether.h"

#include "interfaces/annotation.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"

// Two failures are told apart: E_UNEXPECTED when the object is no dimension system, E_FAIL when
// its list can't be read. An empty list is still S_OK, so whoever needs a member has to check the
// size.
HRESULT ListMembers(QORBaseUnknown* system, QORListValQORBaseUnknown_var& members) {
  const QORIDrwDimSystem_var list = system;
  if (AnnMissing(list)) return E_UNEXPECTED;
  return AnnFails(SUCCEEDED(list->GetDimensions(members))) ? E_FAIL : S_OK;
}

namespace {

// For what can't be done to nothing: E_UNEXPECTED also without members.
HRESULT ListAnyMembers(QORBaseUnknown* system, QORListValQORBaseUnknown_var& members) {
  // Both failures of ListMembers become E_UNEXPECTED here. After S_OK there is at least one
  // member, which GetOwner relies on when it reads members[1].
  return FAILED(ListMembers(system, members)) || AnnFails(members.Size() > 0) ? E_UNEXPECTED : S_OK;
}

}  // namespace

// ------------------------------------------------------------------------------------------------------------------
// Moves

class QORDrwDimSystemMove2D : public QORImplements<QORIMove2D, QORIDftEquivMatrixForExplode> {
  QOR_CLASS(QORDrwDimSystemMove2D, QORBaseUnknown, QORInterfaceExtension, "DrwDimSystem")

 public:
  HRESULT BeforeMove() override {
    return Tell<QORIMove2D>([](QORIMove2D& member) { return member.BeforeMove(); });
  }
  void Move(const QORMathTransformation2D& transformation) override {
    // Move has no result, neither here nor in the members, so each answers S_OK and what Tell
    // returns is dropped.
    Tell<QORIMove2D>([&](QORIMove2D& member) {
      member.Move(transformation);
      return S_OK;
    });
  }
  HRESULT AfterMove() override {
    // The result is kept before the layout runs, so the members are lined up even if one of them
    // failed, and the answer tells of the members alone.
    const HRESULT result = Tell<QORIMove2D>([](QORIMove2D& member) { return member.AfterMove(); });
    // How much room their values need shows when all are drawn at their new place.
    if (const QORIDrwDimLineUp_var layout = GetImpl()) layout->LineUp(nullptr);
    return result;
  }
  QORListValQORBaseUnknown_var GetMovable() override { return {}; }

  HRESULT BeforeEquivMove() override { return BeforeMove(); }
  HRESULT EquivMove(const QORMathTransformation2D& transformation) override {
    // Asking for the base type brings every member here, whichever interface it has. The
    // equivalent move is preferred, a plain move stands in for it, and a member with neither
    // counts as done.
    return Tell<QORBaseUnknown>([&](QORBaseUnknown& member) {
      if (const QORIDftEquivMatrixForExplode_var equivalent = &member) return equivalent->EquivMove(transformation);
      if (const QORIMove2D_var movable = &member) movable->Move(transformation);
      return S_OK;
    });
  }
  // Goes through AfterMove so that the values are lined up after this kind of move too.
  HRESULT AfterEquivMove() override { return AfterMove(); }

 private:
  template <class Itf, class Call>
  HRESULT Tell(Call call) {
    QORListValQORBaseUnknown_var members;
    // The members are listed afresh for each call, and either failure of ListMembers becomes
    // E_FAIL. An empty system isn't refused here, unlike in Isolate and SetOwner.
    return FAILED(ListMembers(GetImpl(), members)) ? E_FAIL : TellMembers<Itf>(members, Unable::Skip, call);
  }
};
QOR_TIE(QORDrwDimSystemMove2D, QORIDftEquivMatrixForExplode, QORIMove2D)

// ------------------------------------------------------------------------------------------------------------------
// Isolation

class QOREDrwDimSystemIsolate : public QORImplements<QORIIsolate> {
  QOR_CLASS(QOREDrwDimSystemIsolate, QORBaseUnknown, QORCodeExtension, "DrwDimSystem")

 public:
  HRESULT Isolate(int) override {
    QORListValQORBaseUnknown_var members;
    const HRESULT listed = ListAnyMembers(GetImpl(), members);
    if (FAILED(listed)) return listed;
    // The argument of Isolate isn't looked at: each member is told 0.
    return TellMembers<QORIIsolate>(members, Unable::Report, [](QORIIsolate& member) { return member.Isolate(0); });
  }
};
QOR_TIE(QOREDrwDimSystemIsolate, QORIIsolate)

// ------------------------------------------------------------------------------------------------------------------
// Origin

// The tag is that of the first member, S_DEFAULTED when another has another one.
class QOREDrwDimSystemOwner : public QORImplements<QORIOwner> {
  QOR_CLASS(QOREDrwDimSystemOwner, QORBaseUnknown, QORCodeExtension, "DrwDimSystem")

 public:
  HRESULT SetOwner(const char16_t* owner) override { return SetOwner(QORUnicodeString(owner)); }
  HRESULT SetOwner(const QORUnicodeString& owner) override {
    QORListValQORBaseUnknown_var members;
    const HRESULT listed = ListAnyMembers(GetImpl(), members);
    if (FAILED(listed)) return listed;
    return TellMembers<QORIOwner>(members, Unable::Report, [&](QORIOwner& member) { return member.SetOwner(owner); });
  }
  HRESULT GetOwner(char16_t*& owner) override {
    owner = nullptr;
    QORUnicodeString tag;
    const HRESULT result = GetOwner(tag);
    // The result is returned as it is, so a caller has to check the pointer too: it stays null
    // when reading failed or the tag is null.
    if (!AnnFails(SUCCEEDED(result)) && !tag.IsNull()) owner = tag.ConvertToWideChar();
    return result;
  }
  HRESULT GetOwner(QORUnicodeString& owner) override {
    owner = "";
    QORListValQORBaseUnknown_var members;
    const HRESULT listed = ListAnyMembers(GetImpl(), members);
    if (FAILED(listed)) return listed;
    // Only the first is checked here, because its tag is the one to answer with.
    if (AnnMissing(QORIOwner_var(members[1]))) return E_UNEXPECTED;
    // One that was never tagged fails, and has another tag than one that was.
    HRESULT read = S_OK;
    const auto readTag = [&](QORIOwner& member, QORUnicodeString& tag) {
      // Answering S_OK lets the comparison go on past a member that fails. The failure is kept in
      // read instead: a failed HRESULT has its top bit set, and or-ing never clears it, though
      // codes of several failures may mix.
      read |= member.GetOwner(tag);
      return S_OK;
    };
    const HRESULT common = ReadCommonValue<QORIOwner>(members, Unable::Report, readTag, owner);
    // A difference between the tags outranks a failure to read one. Only when the comparison gives
    // S_OK does the failure collected in read come out.
    return common == S_OK ? read : common;
  }
};
QOR_TIE(QOREDrwDimSystemOwner, QORIOwner)

// ------------------------------------------------------------------------------------------------------------------
// Colour

class QOREDimSystem2DSubstituteColor : public QORImplements<QORI2DSubstituteColor> {
  QOR_CLASS(QOREDimSystem2DSubstituteColor, QORI2DSubstituteColor, QORInterfaceExtension, "DrwDimSystem")

 public:
  // S_OK, whatever the members make of it.
  HRESULT SubstituteColor(unsigned oldRed, unsigned oldGreen, unsigned oldBlue, unsigned oldAlpha, unsigned newRed,
                          unsigned newGreen, unsigned newBlue, unsigned newAlpha) override {
    // Each member is converted to the interface by the loop variable, which is null for one that
    // doesn't have it. Such a member is reported and the others are still recoloured.
    for (const QORI2DSubstituteColor_var member : GetMembers(GetImpl()))
      if (member)
        member->SubstituteColor(oldRed, oldGreen, oldBlue, oldAlpha, newRed, newGreen, newBlue, newAlpha);
      else
        AnnReport("It doesn't implement QORI2DSubstituteColor interface?");
    return S_OK;
  }
};
QOR_BOA(QOREDimSystem2DSubstituteColor, QORI2DSubstituteColor)
