/* One thread recognises while another changes everything that it works with: threads_test MODEL_FOLDER */

#define _GNU_SOURCE
#include <pthread.h>
#include <sched.h>
#include <stdatomic.h>
#include <unistd.h>

#include "common.h"

static const char* models;
static SCRBSetting setting;
static _Atomic(SCRBInk) ink;
static _Atomic(SCRBResult) result;
static atomic_int calls, texts;
static atomic_bool done;

static void* Recognize(void* unused) {
  for (; !done; ++calls) {
    const uint32_t code = SCRBRecognize(ink, result);
    if (code == SCRB_OK) ++texts;
    /* The ink, a setting or the engine may be gone for a moment. */
    if (code > SCRB_NO_ENGINE) EXPECT(code, SCRB_EMPTY_INK);
    /* Else the other thread hardly finds the engine free. */
    usleep(500);
  }
  return unused;
}

static void Install(void) {
  uint32_t code;
  while ((code = SCRBSetAttribute(setting)) == SCRB_LOCKED) sched_yield();
  EXPECT(code, SCRB_OK);
}

static void ReplaceSetting(void) {
  SCRBDestroySettingObject(setting);
  setting = SCRBCreateSettingObject();
  SCRBSetRecognitionMode(setting, SCRB_MULTI_CHARACTER);
  Install();
}

static void ReplaceEngine(void) {
  uint32_t code;
  EXPECT(SCRBClose(), SCRB_OK);
  while ((code = SCRBCreate()) == SCRB_LOCKED) sched_yield();
  EXPECT(code, SCRB_OK);
  EXPECT(SCRBSetExternalResourcePath(models), SCRB_OK);
  Install();
}

static void ReplaceInk(void) {
  SCRBInk old = ink;
  ink = SCRBCreateInkObject();
  EXPECT(SCRBDestroyInkObject(old), SCRB_OK);
}

static void ReplaceResult(void) {
  SCRBResult old = result;
  result = SCRBCreateResultObject();
  EXPECT(SCRBDestroyResultObject(old), SCRB_OK);
}

int main(int argc, char** argv) {
  if (argc != 2) return 2;
  models = argv[1];
  ink = SCRBCreateInkObject();
  result = SCRBCreateResultObject();
  SCRBCreate();
  ReplaceSetting();
  pthread_t recogniser;
  pthread_create(&recogniser, NULL, Recognize, NULL);

  static void (*const kReplace[])(void) = {ReplaceEngine, ReplaceInk, ReplaceResult, ReplaceSetting};
  for (int round = 0; round < 100; ++round) {
    kReplace[round % 4]();
    SCRBClearLanguage(setting);
    SCRBAddLanguage(setting, round % 3 == 0 ? 131 : 0, 0);
    Write(ink, "vz", 100, 0);
    for (const int before = calls; calls < before + 2;) sched_yield();
  }
  done = 1;
  pthread_join(recogniser, NULL);
  EXPECT(texts > 0, 1);

  SCRBDestroyResultObject(result);
  SCRBDestroyInkObject(ink);
  SCRBDestroySettingObject(setting);
  SCRBClose();
  return failures != 0;
}
