/* Reads a letter z: program MODEL_FOLDER */

#include <scrb/scrb.h>
#include <stdio.h>

/* Sets the language and mode, draws the letter as a single stroke and prints the first candidate.
   The stroke runs along y = 300, slants from (200, 300) to (75, 457) and ends along y = 490. The
   setting is handed over before the ink is read. Exits with 2 for wrong arguments and 1 if nothing
   was recognised. */
int main(int argc, char** argv) {
  if (argc != 2) return 2;
  SCRBCreate();
  SCRBSetExternalResourcePath(argv[1]);

  SCRBSetting setting = SCRBCreateSettingObject();
  SCRBAddLanguage(setting, SCRB_ENGLISH, 0);
  SCRBSetRecognitionMode(setting, SCRB_MULTI_CHARACTER);
  SCRBSetAttribute(setting);

  SCRBInk ink = SCRBCreateInkObject();
  for (int x = 50; x < 200; x += 25) SCRBAddPoint(ink, x, 300);
  for (int x = 200; x > 50; x -= 25) SCRBAddPoint(ink, x, 550 - 5 * x / 4);
  for (int x = 50; x <= 200; x += 25) SCRBAddPoint(ink, x, 490);
  SCRBEndStroke(ink);

  SCRBResult result = SCRBCreateResultObject();
  const uint32_t code = SCRBRecognize(ink, result);
  int32_t length = 0;
  const char16_t* text = SCRBGetCandidate(SCRBGetBlock(SCRBGetLine(result, 0), 0), 0, &length);
  for (int32_t i = 0; i < length; ++i) putchar(text[i]);
  putchar('\n');

  SCRBDestroyResultObject(result);
  SCRBDestroyInkObject(ink);
  SCRBDestroySettingObject(setting);
  SCRBClose();
  return code == SCRB_OK ? 0 : 1;
}
