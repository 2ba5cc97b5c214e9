package com.kavrin.scrb;

/**
 * The handwriting recogniser for Java. The methods are those of the C interface; its header, {@code scrb/scrb.h}, tells
 * their meaning, the result codes, and the numbers of languages and options. {@link #RecognizeWithContext} is
 * {@code SCRBRecognize} there. Objects are handles that the caller destroys. An array that is missing or too short is
 * answered with the code 6.
 *
 * <p>An application loads the native library first: {@code System.loadLibrary("scrb")}.
 */
public class SCRB {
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
