/*
 * Fetches the texts of descriptions from message catalogues: a title by its 16-character key, and
 * a field's name and comment from two catalogues, the second named like the first with "Comment"
 * appended.
 */
#include "library/QORAnnYqStd.m/LocalInterfaces/DescriptionFields.h"

#include "host/runtime/error.h"

QORUnicodeString GetDescriptionTitle(const QORDrwSTDValue& name) {
  QORUnicodeString title;
  char key[17];
  // Without a key the title stays empty.
  if (name.AsCharX16(key)) QORMsgCatalog::GetText("QORDrwDescription", std::string(key) + ".Name", title);
  return title;
}

int GetDescriptionFieldStrings(const char* catalog, const char* field, QORUnicodeString& name,
                               QORUnicodeString& comment) {
  comment = "";
  QORMsgCatalog::GetText(catalog, std::string(field) + ".Name", name);
  QORMsgCatalog::GetText((std::string(catalog) + "Comment").c_str(), std::string(field) + ".Comment", comment);
  // Returns 1 whatever the lookups find.
  return 1;
}
