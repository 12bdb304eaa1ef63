// The version chain of drafting standards: what each version adds to the content of the one before it, or changes in
// it.
#pragma once

class StandardEditor;

// A step declared here joins the chain only through its row in UpgradeSteps.
void UpgradeTo2(StandardEditor& editor);
void UpgradeTo30(StandardEditor& editor);
void UpgradeTo40(StandardEditor& editor);
void UpgradeTo50(StandardEditor& editor);
void UpgradeTo60(StandardEditor& editor);
// From here on the numbers in the names are not the versions of the chain: this step takes content
// from 60 to 70, as its row says.
void Migrate14To15(StandardEditor& editor);
void Migrate15To16n201(StandardEditor& editor);
void Migrate16To17n1X(StandardEditor& editor);
void Migrate17To18n1X1(StandardEditor& editor);
void Migrate18To20n208(StandardEditor& editor);
void Migrate20To21n209(StandardEditor& editor);
void Migrate209To21n210(StandardEditor& editor);
void Migrate210To21n211(StandardEditor& editor);
void Migrate211To23n213(StandardEditor& editor);
void Migrate213To23n214(StandardEditor& editor);
void Migrate214To24n215(StandardEditor& editor);
void Migrate215To24n216(StandardEditor& editor);
void Migrate216To25n417(StandardEditor& editor);
void Migrate417To27n419(StandardEditor& editor);
void Migrate419To28n420(StandardEditor& editor);
void Migrate420To29n421(StandardEditor& editor);
void Migrate421To30n422(StandardEditor& editor);
void Migrate422To31n423(StandardEditor& editor);
void Migrate423To32n424(StandardEditor& editor);
void Migrate424To33n425(StandardEditor& editor);
void Migrate425To34n426(StandardEditor& editor);
void Migrate426To35n427(StandardEditor& editor);

struct UpgradeStep {
  int version;  // that it reaches, from that of the row before
  // It gets the editor alone and returns nothing, so a step cannot report failure through its
  // result.
  void (*upgrade)(StandardEditor& editor);
};
// Rows stay in rising order, because each step builds on the content that the row before it left.
// Content at 50 that has to reach 80 needs the rows 60, 70 and 80, in that order. A new version
// goes at the end: a row put in between would change the content from which the next step starts.
inline constexpr UpgradeStep UpgradeSteps[] = {
    {2, UpgradeTo2},           {30, UpgradeTo30},         {40, UpgradeTo40},         {50, UpgradeTo50},
    {60, UpgradeTo60},         {70, Migrate14To15},       {80, Migrate15To16n201},   {90, Migrate16To17n1X},
    {100, Migrate17To18n1X1},  {110, Migrate18To20n208},  {120, Migrate20To21n209},  {130, Migrate209To21n210},
    {140, Migrate210To21n211}, {150, Migrate211To23n213}, {160, Migrate213To23n214}, {170, Migrate214To24n215},
    {180, Migrate215To24n216}, {190, Migrate216To25n417}, {200, Migrate417To27n419}, {210, Migrate419To28n420},
    {220, Migrate420To29n421}, {230, Migrate421To30n422}, {240, Migrate422To31n423}, {250, Migrate423To32n424},
    {260, Migrate424To33n425}, {270, Migrate425To34n426}, {280, Migrate426To35n427},
};
