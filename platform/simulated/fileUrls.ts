import { BrowserFileUrls } from '../files/fileUrls.ts';

export class SimulatedFileUrls extends BrowserFileUrls {
  /** Returns the URL at which phones serve the app's files to their web view. */
  override forWebView(url: string): string {
    return url.replace(/^file:\/\//, 'https://localhost/_files');
  }

  /** Other apps share "content://<app>/temp/photo.jpg", which is a file in this app's temporary folder. */
  override async ofContent(uri: string): Promise<string> {
    return uri.replace(/^content:\/\/[^/]*/, 'file://');
  }
}
