import com.kavrin.scrb.SCRB;
import java.util.Arrays;
import java.util.Objects;

/** Drives the library from Java: SCRBTest MODEL_FOLDER. Run with -Xcheck:jni. */
public class SCRBTest {
  private static boolean failed = false;

  private static void expect(Object actual, Object expected) {
    if (Objects.equals(actual, expected)) return;
    failed = true;
    new AssertionError(actual + " instead of " + expected).printStackTrace(System.out);
  }

  private static void addLine(long ink, int x1, int y1, int x2, int y2) {
    for (int i = 0; i <= 8; ++i) expect(SCRB.AddPoint(ink, x1 + (x2 - x1) * i / 8, y1 + (y2 - y1) * i / 8), true);
  }

  private static void testParameters() {
    char[] revision = new char[51];
    revision[50] = 'x';
    expect(SCRB.GetRevision(revision), 0);
    expect(new String(revision), "SCRB.4.12.1.9941" + "\0".repeat(34) + "x");
    char[] start = new char[4];
    expect(SCRB.GetRevision(start), 0);
    expect(new String(start), "SCRB");

    byte[] level = {2, 0, 0, 0, 9};
    expect(SCRB.SetParam(8, level), 0);
    level[0] = 0;
    expect(SCRB.GetParam(8, level), 0);
    expect(Arrays.toString(level), "[2, 0, 0, 0, 9]");
    level[0] = 0;
    expect(SCRB.SetParam(8, level), 0);
    expect(SCRB.SetParam(8, new byte[3]), 6);
    expect(SCRB.GetParam(8, new byte[3]), 6);
    expect(SCRB.SetParam(9, new byte[8]), 0);
    expect(SCRB.SetParam(24, new byte[0]), 0);
    expect(SCRB.SetParam(24, "x/".getBytes()), 0);
    expect(SCRB.SetParam(24, new byte[0]), 0);

    expect(SCRB.GetLanguageStatus(0), 3);
    expect(SCRB.GetLanguagePackage(0), "com.brv.android.scrb.addon.en");
    expect(SCRB.GetLanguagePackage(-1), "com.brv.android.scrb.addon.");
  }

  private static void testMissingObjects(long setting) {
    expect(SCRB.GetRevision(null), 6);
    expect(SCRB.SetParam(24, null), 6);
    expect(SCRB.GetParam(1, null), 6);
    expect(SCRB.SetExternalResourcePath(null), 6);
    expect(SCRB.SetExternalResourcePath(new char[1]), 6);
    expect(SCRB.SetExternalLibraryPath(new char[5000]), 0);
    expect(SCRB.SetUserCharSet(setting, null), 6);
    expect(SCRB.SetUserVowelCharSet(null, 0), 6);
    expect(SCRB.GetLanguageSize(0), 0);
    expect(SCRB.AddPoint(0, 1, 1), false);
    expect(SCRB.EndStroke(0), false);
    expect(SCRB.GetInkCount(0), -1);
    expect(SCRB.GetInkPoint(0, 0, new SCRB.InkPoint()), 0);
    expect(SCRB.GetBlockInfo(0, new SCRB.BlockInfo()), 0);
    expect(SCRB.GetCandidate(0, 0), null);
    expect(SCRB.RecognizeWithContext(0, 0), 2);
  }

  /** In any language. Java itself may be unable to name such a file. */
  private static void testFolderNames(String models) throws Exception {
    String command = "d=$(mktemp -d) && ln -s \"$0\" \"$d/$(printf '\\303\\251\\352\\260\\200')\" && printf %s \"$d\"";
    Process process = new ProcessBuilder("sh", "-c", command, models).start();
    String folder = new String(process.getInputStream().readAllBytes());
    expect(SCRB.SetExternalResourcePath((folder + "/\u00e9\uac00").toCharArray()), 0);
    expect(SCRB.AvailableLanguageList().contains("el"), true);
    new ProcessBuilder("rm", "-r", folder).start().waitFor();
  }

  private static void testRecognition(long setting, String models) {
    expect(SCRB.SetExternalResourcePath(models.toCharArray()), 0);
    expect(SCRB.AvailableLanguageList().contains("el"), true);
    expect(SCRB.AddLanguage(setting, 0, 0), 0);
    expect(SCRB.GetLanguageSize(setting), 1);
    expect(SCRB.SetRecognitionMode(setting, 1), 0);
    expect(SCRB.SetUserCharSet(setting, "xyz".toCharArray()), 0);
    expect(SCRB.SetUserCharSet(setting, new char[0]), 0);
    expect(SCRB.SetAttribute(setting), 0);

    long ink = SCRB.CreateInkObject();
    addLine(ink, 50, 300, 200, 300);
    addLine(ink, 200, 300, 50, 490);
    addLine(ink, 50, 490, 200, 490);
    expect(SCRB.EndStroke(ink), true);
    SCRB.InkPoint point = new SCRB.InkPoint();
    expect(SCRB.GetInkPoint(ink, 0, point), 1);
    expect(point.x + "," + point.y, "50,300");
    try {
      SCRB.GetInkPoint(ink, 0, "no point");
      expect("no exception", "NoSuchFieldError");
    } catch (NoSuchFieldError expected) {
    }

    long result = SCRB.CreateResultObject();
    expect(SCRB.RecognizeWithContext(ink, result), 0);
    expect(SCRB.GetLineSize(result), 1);
    long block = SCRB.GetBlock(SCRB.GetLine(result, 0), 0);
    expect(SCRB.GetCandidate(block, 0), "z");
    expect(SCRB.GetCandidate(block, SCRB.GetCandidateSize(block)), null);
    SCRB.BlockInfo info = new SCRB.BlockInfo();
    expect(SCRB.GetBlockInfo(block, info), 1);
    expect(info.complete + "," + info.stroke, "1,1");

    long copy = SCRB.CopyInk(ink, 0, 0, -1);
    expect(SCRB.GetInkCount(copy), SCRB.GetInkCount(ink));
    expect(SCRB.DestroyInkObject(copy), 0);
    expect(SCRB.DestroyInkObject(ink), 0);
    expect(SCRB.DestroyResultObject(result), 0);
  }

  public static void main(String[] arguments) throws Exception {
    System.loadLibrary("scrb");
    expect(SCRB.Create(), 0);
    long setting = SCRB.CreateSettingObject();
    testParameters();
    testMissingObjects(setting);
    testFolderNames(arguments[0]);
    testRecognition(setting, arguments[0]);
    SCRB.DestroySettingObject(setting);
    expect(SCRB.Close(), 0);
    System.exit(failed ? 1 : 0);
  }
}
