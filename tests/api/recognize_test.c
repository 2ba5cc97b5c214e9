/* Reads ink, with good and with damaged models: recognize_test MODEL_FOLDER */

#define _GNU_SOURCE
#include <dirent.h>
#include <stdarg.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "common.h"

/* One setting, one ink and one result serve all tests and are made once in main. Whatever a test
   sets stays for the next, so each begins with Choose or a helper that clears the ink, and puts
   back special settings such as the character set. */
static SCRBSetting setting;
static SCRBInk ink;
static SCRBResult result;

/* Takes the library's log in place of its own function. */
static char log_text[1 << 16];
int __android_log_vprint(int priority, const char* tag, const char* format, va_list arguments);
__attribute__((visibility("default"))) int __android_log_vprint(int priority, const char* tag, const char* format,
                                                                va_list arguments) {
  (void)priority;
  (void)tag;
  /* Appends to what is there. vsnprintf gets only the room left and ends the text with a zero, so
     a full buffer stays a string and further messages are cut off. */
  const size_t size = strlen(log_text);
  return vsnprintf(log_text + size, sizeof(log_text) - size, format, arguments);
}

/* The first four are language ids, the last two are option bits that can be combined. */
enum { kEnglish = 0, kUnknown = 32, kGesture = 128, kNumeric = 131, kMultiLine = 0x20, kCursive = 0x80 };

/* A negative language leaves the list empty. Return codes aren't looked at here: a bad choice has
   to show in the code of the next request, as the cases of TestRequests expect. */
static void Choose(int language, int options, int mode) {
  SCRBClearLanguage(setting);
  if (language >= 0) SCRBAddLanguage(setting, language, options);
  SCRBSetRecognitionMode(setting, mode);
  SCRBSetAttribute(setting);
}

/* Starts from empty ink, so nothing of an earlier request is read again. An empty second line adds
   no strokes; otherwise it lies 800 units from the first. */
static uint32_t Recognize(const char* first_line, const char* second_line) {
  SCRBInkClear(ink);
  Write(ink, first_line, 100, 0);
  Write(ink, second_line, 100, 800);
  return SCRBRecognize(ink, result);
}

static void TestRequests(void) {
  /* A "/" in the text stands between two lines. The same shape, z, is expected as a letter in
     English and as "2" with the numeric language. */
  static const struct {
    int language, options, mode;
    const char *first_line, *second_line;
    uint32_t code;
    const char* text;
  } kCases[] = {
      {kEnglish, 0, SCRB_MULTI_CHARACTER, "zv", "", SCRB_OK, "zv"},
      {kEnglish, 0, SCRB_SINGLE_CHARACTER, "v", "", SCRB_OK, "v"},
      {kEnglish, kMultiLine, SCRB_MULTI_CHARACTER, "zvzvzvzv", "vzvzvzvz", SCRB_OK, "zvzvzvzv/vzvzvzvz"},
      {kUnknown, 0, SCRB_MULTI_CHARACTER, "z", "", SCRB_FAILED, ""},
      {-1, 0, SCRB_MULTI_CHARACTER, "z", "", SCRB_INVALID_PARAMETER, ""},
      {kEnglish, 0, 2, "z", "", SCRB_NOT_SUPPORTED, ""},
      {kEnglish, 0, SCRB_MULTI_CHARACTER, "", "", SCRB_EMPTY_INK, ""},
      {kNumeric, 0, SCRB_SINGLE_CHARACTER, "z", "", SCRB_OK, "2"},
  };
  for (size_t i = 0; i < sizeof(kCases) / sizeof(kCases[0]); ++i) {
    Choose(kCases[i].language, kCases[i].options, kCases[i].mode);
    EXPECT(Recognize(kCases[i].first_line, kCases[i].second_line), kCases[i].code);
    /* A refused request leaves the last result. */
    if (kCases[i].code <= SCRB_FAILED) EXPECT_TEXT(Read(result), kCases[i].text);
  }
  /* Joined words are few strokes, but lines all the same. */
  Choose(kEnglish, kMultiLine | kCursive, SCRB_MULTI_CHARACTER);
  /* One stroke on each line must be enough to tell two lines apart. */
  EXPECT(Recognize("v", "v"), SCRB_OK);
  EXPECT(SCRBGetLineSize(result), 2);
}

static void TestResult(void) {
  Choose(kEnglish, 0, SCRB_MULTI_CHARACTER);
  Recognize("zv", "");
  SCRBBlock block = SCRBGetBlock(SCRBGetLine(result, 0), 0);
  int32_t info[3] = {0};
  EXPECT(SCRBGetBlockInfo(block, info), 1);
  EXPECT(info[0], 1); /* more ink may follow */
  EXPECT(info[1], 2); /* strokes */
  /* Those of earlier blocks count, too. */
  SCRBInkClear(ink);
  Write(ink, "zv", 100, 0);
  Write(ink, "zv", 1200, 0);
  EXPECT(SCRBRecognize(ink, result), SCRB_OK);
  EXPECT(SCRBGetBlockInfo(SCRBGetBlock(SCRBGetLine(result, 0), 1), info), 1);
  /* The second block has two strokes of its own; the count runs on from the two of the first. */
  EXPECT(info[1], 4);
  Recognize("zv", "");
  /* Fetched anew, since the request has filled the result again. */
  block = SCRBGetBlock(SCRBGetLine(result, 0), 0);
  EXPECT(SCRBGetBlockInfo(block, NULL), 0);
  int32_t length = -5;
  /* The size is the first index past the end. It gives NULL and leaves the length as it was, which
     the -5 shows. */
  EXPECT(SCRBGetCandidate(block, SCRBGetCandidateSize(block), &length), NULL);
  EXPECT(length, -5);
  /* The length is optional. */
  EXPECT(SCRBGetCandidate(block, 0, NULL) != NULL, 1);
  EXPECT(SCRBGetBlock(SCRBGetLine(result, 0), SCRBGetBlockSize(SCRBGetLine(result, 0))), NULL);
  EXPECT(SCRBGetLine(result, SCRBGetLineSize(result)), NULL);
}

/* Rubs along the shapes of letters. */
static void Erase(const char* letters, int left, int thickness) {
  /* Ink type belongs to the ink, not to one stroke, so it is set back to writing at the end. The
     thickness stays as set. */
  SCRBSetInkType(ink, SCRB_ERASE);
  SCRBSetEraseThick(ink, thickness);
  Write(ink, letters, left, 0);
  SCRBSetInkType(ink, SCRB_WRITING);
}

static void TestSettings(void) {
  Choose(kEnglish, kMultiLine, SCRB_MULTI_CHARACTER);
  /* Changed after SCRBSetAttribute, and still expected to count in the next request, as are the
     candidate sizes further down. */
  SCRBSetContinuity(setting, 1);
  SCRBSetUserCharSet(setting, u"zZ"); /* each case is limited by itself */
  Recognize("v", "");
  EXPECT(strcmp(Read(result), "v") != 0, 1);
  int32_t info[3] = {0};
  SCRBGetBlockInfo(SCRBGetBlock(SCRBGetLine(result, 0), 0), info);
  EXPECT(info[0], 2); /* no more ink follows */
  SCRBSetContinuity(setting, 0);
  SCRBSetUserCharSet(setting, NULL);

  /* The four rounds pair both line modes with both thicknesses: 0 and 1 use several lines, 2 and 3
     don't, and the odd ones rub thickly. Only the thick rubbing takes the v away; a thickness of 1
     must leave both letters. */
  for (int round = 0; round < 4; ++round) {
    const int thick = round % 2;
    Choose(kEnglish, round < 2 ? kMultiLine : 0, SCRB_MULTI_CHARACTER);
    SCRBInkClear(ink);
    Write(ink, "zv", 100, 0);
    Erase("z", 360, thick ? 60 : 1);
    EXPECT(SCRBRecognize(ink, result), SCRB_OK);
    EXPECT_TEXT(Read(result), thick ? "z" : "zv");
  }

  /* What is left may begin with an empty stroke. */
  Choose(kEnglish, kMultiLine, SCRB_MULTI_CHARACTER);
  SCRBInkClear(ink);
  /* The type changes between the point and the end of its stroke. The second SCRBEndStroke then
     comes without any point, which makes the empty stroke. */
  SCRBAddPoint(ink, 5000, 5000);
  SCRBSetInkType(ink, SCRB_ERASE);
  SCRBEndStroke(ink);
  SCRBSetInkType(ink, SCRB_WRITING);
  SCRBEndStroke(ink);
  Write(ink, "zvz", 100, 0);
  Write(ink, "vzv", 100, 800);
  EXPECT(SCRBRecognize(ink, result), SCRB_OK);
  EXPECT_TEXT(Read(result), "zvz/vzv");

  for (uint32_t size = 0; size < 4; ++size) {
    SCRBSetCandidateSize(setting, size);
    EXPECT(Recognize("zv", ""), SCRB_OK);
    /* A size of 0 still gives one candidate; 1 to 3 give just as many as asked for. */
    EXPECT(SCRBGetCandidateSize(SCRBGetBlock(SCRBGetLine(result, 0), 0)), size == 0 ? 1 : size);
  }
  /* The setting is shared, so later tests would otherwise get no more than three candidates. */
  SCRBSetCandidateSize(setting, 10);
}

/* A request that finds all ink erased, or a gesture, must not make the next one use the wrong language's chain. */
static void TestLanguageAfterErasedInk(void) {
  Choose(kEnglish, 0, SCRB_MULTI_CHARACTER);
  EXPECT(Recognize("z", ""), SCRB_OK);
  Choose(kNumeric, kMultiLine, SCRB_MULTI_CHARACTER);
  SCRBInkClear(ink);
  Erase("z", 100, 1);
  /* Ink that holds only rubbing isn't empty ink: the code is SCRB_FAILED, not SCRB_EMPTY_INK. */
  EXPECT(SCRBRecognize(ink, result), SCRB_FAILED);
  Choose(kGesture, 0, SCRB_MULTI_CHARACTER);
  /* The answer doesn't matter here, only what the gesture request leaves behind for the next one. */
  Recognize("z", "");
  Choose(kNumeric, kMultiLine, SCRB_MULTI_CHARACTER);
  EXPECT(Recognize("z", ""), SCRB_OK);
  EXPECT_TEXT(Read(result), "2");
}

/* The ink files of a folder, and whether each holds one sample with this text, a stroke for each letter. */
static int CountInkFiles(const char* folder, const char* text) {
  int count = 0;
  DIR* entries = opendir(folder);
  for (struct dirent* entry; entries != NULL && (entry = readdir(entries)) != NULL;) {
    /* Looks anywhere in the name, as a folder given without "/" stands in front of "ink_". */
    if (strstr(entry->d_name, "ink_") == NULL) continue;
    char path[600];
    snprintf(path, sizeof(path), "%s/%s", folder, entry->d_name);
    FILE* file = fopen(path, "rb");
    uint16_t units[50] = {0};
    EXPECT(fread(units, sizeof(*units), 50, file), 50);
    fclose(file);
    EXPECT(units[0], 1);
    /* A text of several units stands behind a blank and its length. */
    const uint16_t* unit = units + (units[2] == ' ' ? 4 : 2);
    int strokes = 0;
    for (const char* c = text; *c != '\0'; ++c) {
      /* A line break in the text is no stroke: "zvzvzvzv\nvzvzvzvz" has 16 strokes and so 352
         points. */
      strokes += isalpha(*c) != 0;
      EXPECT(tolower(*unit++), *c);
    }
    EXPECT(unit[0], strokes);
    EXPECT(unit[1], 22 * strokes); /* points: a repeated one is dropped */
    ++count;
  }
  if (entries != NULL) closedir(entries);
  return count;
}

/* Four processes write 20 files each into one folder at the same time. Finding all 80 shows that
   no two chose the same name, and the content check that none was mixed up. */
static void TestInkFiles(void) {
  enum { kProcesses = 4, kInks = 20 };
  Choose(kEnglish, 0, SCRB_SINGLE_CHARACTER);
  EXPECT(SCRBSetParam(SCRB_INK_DIRECTORY, "together/"), SCRB_OK);
  for (int i = 0; i < kProcesses; ++i) {
    if (fork() != 0) continue;
    /* The child reports only its own failures; those of the parent are counted there already. */
    failures = 0;
    for (int k = 0; k < kInks; ++k) EXPECT(Recognize("z", ""), SCRB_OK);
    /* Leaves without the exit handlers and without writing out buffered output copied from the
       parent. */
    _exit(failures);
  }
  for (int i = 0, status; i < kProcesses; ++i) {
    wait(&status);
    /* Also not 0 if a signal ended the child. */
    EXPECT(status, 0);
  }
  EXPECT(CountInkFiles("together", "z"), kProcesses * kInks);

  Choose(kEnglish, kMultiLine, SCRB_MULTI_CHARACTER);
  EXPECT(SCRBSetParam(SCRB_INK_DIRECTORY, "lines/"), SCRB_OK);
  EXPECT(Recognize("zvzvzvzv", "vzvzvzvz"), SCRB_OK);
  /* Both lines of a request go into one file. */
  EXPECT(CountInkFiles("lines", "zvzvzvzv\nvzvzvzvz"), 1);
  Choose(kEnglish, 0, SCRB_SINGLE_CHARACTER);

  /* Without its "/" the folder's name begins that of the file. */
  EXPECT(SCRBSetParam(SCRB_INK_DIRECTORY, "beside"), SCRB_OK);
  EXPECT(Recognize("z", ""), SCRB_OK);
  EXPECT(CountInkFiles(".", "z"), 1);
  EXPECT(SCRBSetParam(SCRB_INK_DIRECTORY, NULL), SCRB_OK);
  EXPECT(Recognize("z", ""), SCRB_OK);
  /* Still the one file from before: with NULL as the folder the last request has written none. */
  EXPECT(CountInkFiles(".", "z"), 1);
}

static void TestModelPath(const char* models) {
  const int32_t everything = 4;
  const int32_t nothing = 0;
  /* The link's name would do harm as a format: printed as one, "%s" and "%n" would take arguments
     that aren't there. The log must show it letter by letter. */
  EXPECT(symlink(models, "%s%n"), 0);
  SCRBSetParam(SCRB_LOG_LEVEL, &everything);
  EXPECT(SCRBSetExternalResourcePath("%s%n"), SCRB_OK);
  SCRBSetParam(SCRB_LOG_LEVEL, &nothing);
  EXPECT(strstr(log_text, "Resource Path: %s%n\n") != NULL, 1);
  EXPECT(Recognize("z", ""), SCRB_OK);
  const char16_t* list = NULL;
  int32_t length = 0;
  EXPECT(SCRBAvailableLanguageList(&list, &length), SCRB_OK);
  /* The list ends with a zero that its length doesn't count. */
  EXPECT(length > 0 && list[length] == 0, 1);
}

/* Each damage gives the same answer as a missing file. */
static void TestDamagedModels(const char* models) {
  static const struct {
    size_t size;   /* 0 for all */
    size_t offset; /* of a wrong byte */
  } kCases[] = {
      {95, 0},   /* no whole header */
      {96, 0},   /* a record count and no record */
      {1000, 0}, /* cut inside the record */
      {0, 0},    /* signature */
      {0, 4},    /* language */
      {0, 135},  /* size of the record: 4 gigabytes */
      {0, 140},  /* first item of the templates */
  };
  /* Static, as a megabyte is much for the stack. */
  static char bytes[1 << 20];
  char path[600];
  snprintf(path, sizeof(path), "%s/la.hdb", models);
  FILE* file = fopen(path, "rb");
  EXPECT(file != NULL, 1);
  if (file == NULL) return;
  const size_t size = fread(bytes, 1, sizeof(bytes), file);
  fclose(file);

  mkdir("damaged", 0700);
  EXPECT(SCRBSetExternalResourcePath("damaged"), SCRB_OK);
  /* The folder is still empty, so this is the answer for a missing file that each damage below is
     held against. */
  EXPECT(Recognize("z", ""), SCRB_FAILED);
  for (size_t i = 0; i < sizeof(kCases) / sizeof(kCases[0]); ++i) {
    const char right = bytes[kCases[i].offset];
    /* Only whole files get a wrong byte; the cut ones are damaged by their length alone. The case
       {0, 135} writes the full file with 0xFF at 135, while {95, 0} writes its first 95 bytes
       unchanged. */
    if (kCases[i].size == 0) bytes[kCases[i].offset] = (char)0xFF;
    file = fopen("damaged/la.hdb", "wb");
    fwrite(bytes, 1, kCases[i].size == 0 ? size : kCases[i].size, file);
    fclose(file);
    /* Put back at once, so that each case has just one damage. */
    bytes[kCases[i].offset] = right;
    SCRBSetExternalResourcePath("damaged/");
    const uint32_t code = Recognize("z", "");
    if (code != SCRB_FAILED) printf("damage %zu:\n", i);
    EXPECT(code, SCRB_FAILED);
  }
  SCRBSetExternalResourcePath(models);
  /* Failed loads must not keep the good models from being read afterwards. */
  EXPECT(Recognize("z", ""), SCRB_OK);
}

int main(int argc, char** argv) {
  if (argc != 2) return 2;
  char folder[] = "/tmp/recognize_test-XXXXXX";
  /* Everything the tests create has a relative name and lands in this folder, which RemoveFolder
     takes away at the end. MODEL_FOLDER is used only after the change of folder, so it has to be
     an absolute path. */
  if (mkdtemp(folder) == NULL || chdir(folder) != 0) return 2;

  EXPECT(SCRBCreate(), SCRB_OK);
  EXPECT(SCRBSetExternalResourcePath(argv[1]), SCRB_OK);
  setting = SCRBCreateSettingObject();
  ink = SCRBCreateInkObject();
  result = SCRBCreateResultObject();
  TestRequests();
  TestResult();
  TestSettings();
  TestLanguageAfterErasedInk();
  TestInkFiles();
  TestModelPath(argv[1]);
  TestDamagedModels(argv[1]);
  SCRBDestroyResultObject(result);
  SCRBDestroyInkObject(ink);
  SCRBDestroySettingObject(setting);
  SCRBClose();
  RemoveFolder(folder);
  return failures != 0;
}
