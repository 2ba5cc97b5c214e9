package com.kavrin.scrb;

/**
 * The handwriting recogniser for Java. The methods are those of the C interface; its header, {@code scrb/scrb.h}, tells
 * their meaning and that of the constants, which have no {@code SCRB_} in front here. {@link #RecognizeWithContext} is
 * {@code SCRBRecognize} there. Objects are handles that the caller destroys. An array that is missing or too short is
 * answered with the code 6.
 *
 * <p>An application loads the native library first: {@code System.loadLibrary("scrb")}.
 */
public class SCRB {
  // The numbers of the C interface, by the same names.

  // Result codes.
  public static final int OK = 0;
  public static final int FAILED = 1;
  public static final int INVALID_PARAMETER = 2;
  public static final int NO_ENGINE = 3;
  public static final int OUT_OF_RANGE = 4;
  public static final int EMPTY_INK = 5;
  public static final int NO_INK = 6;
  public static final int NOT_SUPPORTED = 9;
  public static final int LOCKED = 12;

  // Types of parameters.
  public static final int LOG_LEVEL = 8;
  public static final int LOG_CALLBACK = 9;
  public static final int INK_DIRECTORY = 24;

  // Recognition modes.
  public static final int SINGLE_CHARACTER = 0;
  public static final int MULTI_CHARACTER = 1;

  // Languages.
  public static final int ENGLISH = 0;
  public static final int BRITISH_ENGLISH = 1;
  public static final int ALBANIAN = 2;
  public static final int GERMAN = 3;
  public static final int BASQUE = 4;
  public static final int CATALAN = 5;
  public static final int CROATIAN = 6;
  public static final int CZECH = 7;
  public static final int DANISH = 8;
  public static final int DUTCH = 9;
  public static final int ESTONIAN = 10;
  public static final int FINNISH = 11;
  public static final int FRENCH = 12;
  public static final int IRISH = 13;
  public static final int SPANISH = 14;
  public static final int HUNGARIAN = 15;
  public static final int ICELANDIC = 16;
  public static final int ITALIAN = 17;
  public static final int LATVIAN = 18;
  public static final int LITHUANIAN = 19;
  public static final int NORWEGIAN = 20;
  public static final int POLISH = 21;
  public static final int PORTUGUESE = 22;
  public static final int BRAZILIAN_PORTUGUESE = 23;
  public static final int ROMANIAN = 24;
  public static final int SERBIAN_LATIN = 25;
  public static final int SLOVAK = 26;
  public static final int SLOVENIAN = 27;
  public static final int SWEDISH = 28;
  public static final int TURKISH = 29;
  public static final int VIETNAMESE = 30;
  public static final int TATAR_LATIN = 31;
  public static final int BELARUSIAN = 33;
  public static final int BULGARIAN = 34;
  public static final int GREEK = 35;
  public static final int KAZAKH = 36;
  public static final int MACEDONIAN = 37;
  public static final int MONGOLIAN = 38;
  public static final int RUSSIAN = 39;
  public static final int SERBIAN_CYRILLIC = 40;
  public static final int UKRAINIAN = 41;
  public static final int TATAR_CYRILLIC = 42;
  public static final int FIJIAN = 43;
  public static final int MAORI = 44;
  public static final int SAMOAN = 45;
  public static final int TAHITIAN = 46;
  public static final int TONGAN = 47;
  public static final int OROMO = 48;
  public static final int SOUTHERN_SOTHO = 49;
  public static final int SWAHILI = 51;
  public static final int SWATI = 52;
  public static final int XHOSA = 53;
  public static final int ZULU = 54;
  public static final int INDONESIAN = 56;
  public static final int MALAY = 57;
  public static final int GALICIAN = 58;
  public static final int KOREAN = 101;
  public static final int CHINESE = 103;
  public static final int TRADITIONAL_CHINESE = 105;
  public static final int HIRAGANA = 112;
  public static final int KATAKANA = 113;
  public static final int JAPANESE = 114;
  public static final int BOPOMOFO = 115;
  public static final int ARABIC = 116;
  public static final int PERSIAN = 117;
  public static final int URDU = 118;
  public static final int ARABIC_SIGNS = 119;
  public static final int ARABIC_DIGITS = 120;
  public static final int HINDI = 121;
  public static final int BENGALI = 122;
  public static final int HEBREW = 123;
  public static final int THAI = 124;
  public static final int DIGIT_GESTURES = 127;
  public static final int GESTURES = 128;
  public static final int NUMBERS = 131;
  public static final int PUNCTUATION = 132;
  public static final int SYMBOLS = 133;

  // Options of a language, to be added up.
  public static final int CAPITALS = 0x4;
  public static final int SMALL_LETTERS = 0x8;
  public static final int DIGITS = 0x100000;
  public static final int SIGNS = 0x200000;
  public static final int CONSONANTS = 0x400;
  public static final int VOWELS = 0x1000;
  public static final int DEPENDENT_VOWELS = 0x2000;
  public static final int COMMON_SYLLABLES = 0x100;
  public static final int ALL_SYLLABLES = 0x200;
  public static final int MULTI_LINE = 0x20;
  public static final int UNISTROKES = 0x40;
  public static final int CURSIVE = 0x80;
  public static final int AUTO_SPACE = 0x1;
  public static final int TONES = 0x4000;
  public static final int CURRENCY = 0x8000;

  // Types of ink.
  public static final int WRITING = 0;
  public static final int ERASE = 1;

  /** Filled by {@link #GetBlockInfo}. */
  public static class BlockInfo {
    public int complete;
    public int stroke;
  }

  /** Filled by {@link #GetInkPoint}. */
  public static class InkPoint {
    public int x;
    public int y;
  }

  // The engine.
  public static native int Create();
  /** The same as {@link #Create}. */
  public static native int CreateEngine();
  public static native int Close();
  /** Does nothing. */
  public static native void SetInkBuff();
  /** Writes up to 50 characters, zeros behind the text. */
  public static native int GetRevision(char[] revision);
  public static native int SetParam(int type, byte[] value);
  public static native int GetParam(int type, byte[] value);
  /** A path has two characters or more. */
  public static native int SetExternalResourcePath(char[] path);
  public static native int SetExternalLibraryPath(char[] path);
  public static native String AvailableLanguageList();
  public static native int GetLanguageStatus(int language);
  public static native String GetLanguagePackage(int language);

  // Settings.
  public static native long CreateSettingObject();
  public static native void DestroySettingObject(long setting);
  public static native int SetAttribute(long setting);
  public static native int ClearLanguage(long setting);
  public static native int AddLanguage(long setting, int language, int options);
  public static native int GetLanguageSize(long setting);
  public static native int SetContinuity(long setting, boolean continuity);
  public static native int SetCandidateSize(long setting, int size);
  public static native int SetRecognitionMode(long setting, int mode);
  public static native int SetWritingArea(long setting, int left, int top, int right, int bottom, int sizeRate);
  public static native int SetUserCharSet(long setting, char[] characters);
  public static native int SetUserVowelCharSet(char[] characters, int count);
  public static native int FreeUserVowelCharSet();

  // Ink.
  public static native long CreateInkObject();
  public static native int DestroyInkObject(long ink);
  public static native boolean AddPoint(long ink, int x, int y);
  public static native boolean EndStroke(long ink);
  public static native int InkClear(long ink);
  public static native int SetInkType(long ink, int type);
  public static native int SetEraseThick(long ink, int thickness);
  public static native long CopyInk(long ink, int start, int end, int line);
  /** -1 without an ink. */
  public static native int GetInkCount(long ink);
  /** 1, or 0 for a point that isn't there. */
  public static native int GetInkPoint(long ink, int index, Object point);

  // Recognition and its result.
  public static native int RecognizeWithContext(long ink, long result);
  public static native long CreateResultObject();
  public static native int DestroyResultObject(long result);
  public static native int GetLineSize(long result);
  public static native long GetLine(long result, int index);
  public static native int GetBlockSize(long line);
  public static native long GetBlock(long line, int index);
  public static native int GetBlockInfo(long block, Object info);
  public static native int GetCandidateSize(long block);
  public static native String GetCandidate(long block, int index);
}
