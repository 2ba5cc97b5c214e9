// The native methods of the Java class com.kavrin.scrb.SCRB. Each converts its arguments, calls one function of the C
// interface and converts the result. Handles travel as long.

#include <jni.h>

#include <algorithm>
#include <cstring>

#include "porting/library/debug.h"
#include "porting/string.h"
#include "scrb/scrb.h"

// A method named f of the class, with the two arguments that every native method gets.
#define SCRB_METHOD(type, f, ...) \
  JNIEXPORT type JNICALL Java_com_kavrin_scrb_SCRB_##f([[maybe_unused]] JNIEnv* env, jobject __VA_OPT__(, ) __VA_ARGS__)

namespace {

using kavrin::String;
using kavrin::WideString;

// The code below reinterprets pointers between jchar and char16_t in both directions, which needs
// units of equal size.
static_assert(sizeof(jchar) == sizeof(char16_t));

// Goes through intptr_t, so where a pointer has 32 bits the jlong is cut back to the same bits
// that ToJava widened. A handle of 0 becomes a null pointer.
void* Handle(jlong handle) { return reinterpret_cast<void*>(static_cast<intptr_t>(handle)); }
// A null pointer becomes 0, which is how the Create methods and getters of handles tell Java that
// there is no object.
jlong ToJava(const void* handle) { return static_cast<jlong>(reinterpret_cast<intptr_t>(handle)); }

// The length counts UTF-16 units, so the text needs no terminator. When the JVM is out of memory,
// the null goes back to Java with the exception still pending.
jstring NewString(JNIEnv* env, const char16_t* text, int32_t length) {
  jstring string = env->NewString(reinterpret_cast<const jchar*>(text), length);
  if (string == nullptr) KAVRIN_LOG(kError, "NewString Failed\n");
  return string;
}

// A null array counts as empty, because JNI doesn't allow GetArrayLength on null.
jint Length(JNIEnv* env, jarray array) { return array == nullptr ? 0 : env->GetArrayLength(array); }

// Copies a Java array into a string of our own. False for a null array or when there is no memory;
// an empty array succeeds and gives an empty text.
bool Widen(JNIEnv* env, jcharArray array, WideString* text) {
  if (array == nullptr || !text->Resize(Length(env, array))) return false;
  env->GetCharArrayRegion(array, 0, text->size(), reinterpret_cast<jchar*>(text->data()));
  return true;
}

// Lets JNI do the conversion from UTF-16: the units become a temporary Java string, which is then
// read back as bytes and handed to `set`.
jint SetPath(JNIEnv* env, jcharArray path, uint32_t (*set)(const char*)) {
  // A null array counts as 0 here, so it is refused along with paths of a single unit such as "/".
  if (Length(env, path) < 2) return SCRB_NO_INK;
  WideString text;
  // The array can't be null any more, so what fails here is the allocation.
  if (!Widen(env, path, &text)) return SCRB_NO_ENGINE;
  // File names are UTF-8.
  const auto length = static_cast<jsize>(kavrin::Memory::StrLen(text.CStr()));
  // Takes the units before the first zero, so an array with zeros behind the path gives the same
  // string as one of the exact length.
  jstring string = env->NewString(reinterpret_cast<const jchar*>(text.data()), length);
  String narrow;
  // The buffer is measured in bytes, not units: "/é" has 2 units but takes 3 bytes.
  if (string == nullptr || !narrow.Resize(env->GetStringUTFLength(string))) return SCRB_NO_ENGINE;
  // The range is given in UTF-16 units although bytes are written, hence `length` and not the size
  // of the buffer.
  env->GetStringUTFRegion(string, 0, length, narrow.data());
  set(narrow.CStr());
  return SCRB_OK;
}

// False, with an exception for the caller, when the object has no such field.
bool SetInt(JNIEnv* env, jobject object, const char* field, jint value) {
  // The signature "I" finds the field only if it is declared as int. Otherwise JNI returns null
  // and leaves NoSuchFieldError pending.
  jfieldID id = env->GetFieldID(env->GetObjectClass(object), field, "I");
  if (id != nullptr) env->SetIntField(object, id, value);
  return id != nullptr;
}

}  // namespace

extern "C" {

// The engine.

SCRB_METHOD(jint, Create) { return SCRBCreate(); }
SCRB_METHOD(jint, CreateEngine) { return SCRBCreate(); }
SCRB_METHOD(jint, Close) { return SCRBClose(); }
// Kept for applications that still call it.
SCRB_METHOD(void, SetInkBuff) {}

// Fills the caller's array with the revision, one unit for each byte, and zeros behind it. With 8
// characters and an array of 20, 12 zeros follow; in an array of 60 the last 10 units keep their
// old values.
SCRB_METHOD(jint, GetRevision, jcharArray out) {
  constexpr jint kUnits = 50;
  if (out == nullptr) return SCRB_NO_INK;
  const char* revision = nullptr;
  const uint32_t code = SCRBGetRevision(&revision);
  jchar units[kUnits] = {};
  std::copy_n(revision, std::min<size_t>(std::strlen(revision), kUnits), units);
  // Limited by both lengths, since a range beyond the end of the array would raise an exception
  // instead of copying a part. A revision that fills the array gets no zero behind it.
  env->SetCharArrayRegion(out, 0, std::min(kUnits, Length(env, out)), units);
  return code;
}

// Passes a copy of the bytes that lives until the call returns.
SCRB_METHOD(jint, SetParam, jint type, jbyteArray value) {
  if (value == nullptr) return SCRB_NO_INK;
  const jint length = env->GetArrayLength(value);
  // The one parameter that may be empty: an empty array is passed on as null.
  if (type == SCRB_INK_DIRECTORY && length == 0) return SCRBSetParam(type, nullptr);
  // The log level needs four bytes, the size of the int32_t that GetParam writes; other types need
  // at least one.
  if (length < (type == SCRB_LOG_LEVEL ? 4 : 1)) return SCRB_NO_INK;
  String bytes;
  if (!bytes.Resize(length)) return SCRB_NO_INK;
  env->GetByteArrayRegion(value, 0, length, reinterpret_cast<jbyte*>(bytes.data()));
  return SCRBSetParam(type, bytes.CStr());
}

// Only the log level is written to the array. For other types the interface gets a null output and
// Java gets just the code.
SCRB_METHOD(jint, GetParam, jint type, jbyteArray value) {
  if (value == nullptr) return SCRB_NO_INK;
  if (type != SCRB_LOG_LEVEL) return SCRBGetParam(type, nullptr);
  int32_t level;
  // Checked before the call, so that the copy below stays within the array.
  if (env->GetArrayLength(value) < static_cast<jint>(sizeof(level))) return SCRB_NO_INK;
  const uint32_t code = SCRBGetParam(type, &level);
  // The bytes keep the machine's own order, so Java must assemble the number in native order.
  // Bytes after the fourth stay as they were.
  env->SetByteArrayRegion(value, 0, sizeof(level), reinterpret_cast<const jbyte*>(&level));
  return code;
}

SCRB_METHOD(jint, SetExternalResourcePath, jcharArray path) { return SetPath(env, path, SCRBSetExternalResourcePath); }
SCRB_METHOD(jint, SetExternalLibraryPath, jcharArray path) { return SetPath(env, path, SCRBSetExternalLibraryPath); }

SCRB_METHOD(jstring, AvailableLanguageList) {
  const char16_t* list = nullptr;
  int32_t length = 0;
  // Java gets its own copy of the list and keeps no pointer into the engine's memory.
  if (SCRBAvailableLanguageList(&list, &length) == SCRB_OK) return NewString(env, list, length);
  KAVRIN_LOG(kError, "NewString Failed\n");
  return nullptr;
}

// Asks for the status alone, hence the two nulls; GetLanguagePackage makes the same call for the
// sake of the text.
SCRB_METHOD(jint, GetLanguageStatus, jint language) { return SCRBGetLanguageStatus(language, nullptr, nullptr); }

SCRB_METHOD(jstring, GetLanguagePackage, jint language) {
  const char16_t* package = nullptr;
  int32_t length = 0;
  SCRBGetLanguageStatus(language, &package, &length);
  // The status isn't looked at: a length still at 0 means that there is no package, and Java gets
  // null rather than an empty string.
  return length == 0 ? nullptr : NewString(env, package, length);
}

// Settings.

SCRB_METHOD(jlong, CreateSettingObject) { return ToJava(SCRBCreateSettingObject()); }
SCRB_METHOD(void, DestroySettingObject, jlong setting) { SCRBDestroySettingObject(Handle(setting)); }
SCRB_METHOD(jint, SetAttribute, jlong setting) { return SCRBSetAttribute(Handle(setting)); }
SCRB_METHOD(jint, ClearLanguage, jlong setting) { return SCRBClearLanguage(Handle(setting)); }
SCRB_METHOD(jint, AddLanguage, jlong setting, jint language, jint options) {
  return SCRBAddLanguage(Handle(setting), language, options);
}
// Java gets no error code from this one; if the call leaves the size alone, the answer is 0.
SCRB_METHOD(jint, GetLanguageSize, jlong setting) {
  int32_t size = 0;
  SCRBGetLanguageSize(Handle(setting), &size);
  return size;
}
// A jboolean is a byte, so whatever isn't 0 is brought to 1 first.
SCRB_METHOD(jint, SetContinuity, jlong setting, jboolean continuity) {
  return SCRBSetContinuity(Handle(setting), continuity != JNI_FALSE ? 1 : 0);
}
SCRB_METHOD(jint, SetCandidateSize, jlong setting, jint size) { return SCRBSetCandidateSize(Handle(setting), size); }
SCRB_METHOD(jint, SetRecognitionMode, jlong setting, jint mode) {
  return SCRBSetRecognitionMode(Handle(setting), mode);
}
SCRB_METHOD(jint, SetWritingArea, jlong setting, jint left, jint top, jint right, jint bottom, jint size_rate) {
  return SCRBSetWritingArea(Handle(setting), left, top, right, bottom, size_rate);
}

SCRB_METHOD(jint, SetUserCharSet, jlong setting, jcharArray characters) {
  WideString text;
  // Without a text the interface isn't called at all. The braces give both branches the type
  // uint32_t.
  return Widen(env, characters, &text) ? SCRBSetUserCharSet(Handle(setting), text.CStr()) : uint32_t{SCRB_NO_INK};
}
// Takes no setting, unlike SetUserCharSet, and FreeUserVowelCharSet takes none either.
SCRB_METHOD(jint, SetUserVowelCharSet, jcharArray characters, jint count) {
  WideString text;
  return Widen(env, characters, &text) ? SCRBSetUserVowelCharSet(text.CStr(), count) : uint32_t{SCRB_NO_INK};
}
SCRB_METHOD(jint, FreeUserVowelCharSet) { return SCRBFreeUserVowelCharSet(); }

// Ink.

SCRB_METHOD(jlong, CreateInkObject) { return ToJava(SCRBCreateInkObject()); }
SCRB_METHOD(jint, DestroyInkObject, jlong ink) { return SCRBDestroyInkObject(Handle(ink)); }
// Here and in EndStroke the error codes collapse into false, so Java can't tell one reason from
// another.
SCRB_METHOD(jboolean, AddPoint, jlong ink, jint x, jint y) { return SCRBAddPoint(Handle(ink), x, y) == SCRB_OK; }
SCRB_METHOD(jboolean, EndStroke, jlong ink) { return SCRBEndStroke(Handle(ink)) == SCRB_OK; }
SCRB_METHOD(jint, InkClear, jlong ink) { return SCRBInkClear(Handle(ink)); }
SCRB_METHOD(jint, SetInkType, jlong ink, jint type) { return SCRBSetInkType(Handle(ink), type); }
SCRB_METHOD(jint, SetEraseThick, jlong ink, jint thickness) { return SCRBSetEraseThick(Handle(ink), thickness); }
SCRB_METHOD(jlong, CopyInk, jlong ink, jint start, jint end, jint line) {
  return ToJava(SCRBCopyInk(Handle(ink), start, end, line));
}
// A failure gives -1, which keeps it apart from an ink without points, 0.
SCRB_METHOD(jint, GetInkCount, jlong ink) {
  int32_t count = 0;
  return SCRBGetInkCount(Handle(ink), &count) == SCRB_OK ? count : -1;
}
SCRB_METHOD(jint, GetInkPoint, jlong ink, jint index, jobject point) {
  int32_t x = 0;
  int32_t y = 0;
  if (point == nullptr || SCRBGetInkPoint(Handle(ink), index, &x, &y) != SCRB_OK) return 0;
  // Gives 1 when both are stored. The && also matters to JNI: once a field is missing an exception
  // is pending, and looking up the next field isn't allowed then.
  return SetInt(env, point, "x", x) && SetInt(env, point, "y", y);
}

// Recognition and its result.

SCRB_METHOD(jint, RecognizeWithContext, jlong ink, jlong result) {
  const uint32_t code = SCRBRecognize(Handle(ink), Handle(result));
  // SCRB_FAILED and SCRB_LOCKED go back to Java without a log entry; other errors are logged as
  // well.
  if (code != SCRB_OK && code != SCRB_FAILED && code != SCRB_LOCKED) {
    KAVRIN_LOG(kError, "SCRBRecognize Failed: 0x%08x", code);
  }
  // The unsigned code keeps its bits as a jint, so one with the top bit set is negative in Java:
  // 0x80000001 reads as -2147483647.
  return code;
}

SCRB_METHOD(jlong, CreateResultObject) { return ToJava(SCRBCreateResultObject()); }
SCRB_METHOD(jint, DestroyResultObject, jlong result) { return SCRBDestroyResultObject(Handle(result)); }
SCRB_METHOD(jint, GetLineSize, jlong result) { return SCRBGetLineSize(Handle(result)); }
// Handles descend from here: a result gives lines, a line gives blocks, and a block gives its
// candidates. Lines and blocks have no Destroy method; the result has one.
SCRB_METHOD(jlong, GetLine, jlong result, jint index) { return ToJava(SCRBGetLine(Handle(result), index)); }
SCRB_METHOD(jint, GetBlockSize, jlong line) { return SCRBGetBlockSize(Handle(line)); }
SCRB_METHOD(jlong, GetBlock, jlong line, jint index) { return ToJava(SCRBGetBlock(Handle(line), index)); }
SCRB_METHOD(jint, GetBlockInfo, jlong block, jobject info) {
  int32_t values[3];
  // A 0 from this call means that there are no values. It isn't compared with SCRB_OK as other
  // calls are.
  if (info == nullptr || SCRBGetBlockInfo(Handle(block), values) == 0) return 0;
  // Fills two fields of the Java object from the first two values; the third isn't passed on.
  // Stops at a missing field, as GetInkPoint does.
  return SetInt(env, info, "complete", values[0]) && SetInt(env, info, "stroke", values[1]);
}
SCRB_METHOD(jint, GetCandidateSize, jlong block) { return SCRBGetCandidateSize(Handle(block)); }
SCRB_METHOD(jstring, GetCandidate, jlong block, jint index) {
  int32_t length = 0;
  const char16_t* text = SCRBGetCandidate(Handle(block), index, &length);
  // No text gives null without an exception, whereas a null from NewString comes with one.
  return text == nullptr ? nullptr : NewString(env, text, length);
}

}  // extern "C"
