package com.kavello.pdf;

import java.io.File;
import java.io.IOException;
import java.nio.file.Path;

/** A key with a certificate that nobody vouches for, in a PKCS #12 file that is deleted at the end. */
public final class KeyFile {
  public static final String PASSWORD = "secret";

  private static String path;

  private KeyFile() {}

  public static synchronized String getPath() throws IOException, InterruptedException {
    if (path != null) return path;
    File file = File.createTempFile("lumosa", ".p12");
    file.delete(); // the tool wants to make it
    String tool = Path.of(System.getProperty("java.home"), "bin", "keytool").toString();
    Process process = new ProcessBuilder(
        tool, "-genkeypair", "-keyalg", "RSA", "-keysize", "2048", "-dname", "CN=Ada Gärtner, C=DE", "-alias", "key",
        "-storetype", "PKCS12", "-keystore", file.getPath(), "-storepass", PASSWORD)
        .redirectError(ProcessBuilder.Redirect.DISCARD).start();
    if (process.waitFor() != 0) throw new IOException("keytool failed");
    file.deleteOnExit();
    path = file.getPath();
    return path;
  }
}
