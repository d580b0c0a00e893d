import { BrowserFileUrls } from '../files/fileUrls.ts';

export class SimulatedFileUrls extends BrowserFileUrls {
  /** The address under which phones serve the app's files to their web view. */
  override forWebView(url: string): string {
    return url.replace(/^file:\/\//, 'https://localhost/_files');
  }

  /** Other apps share "content://<app>/temp/photo.jpg", which lies in our temporary folder. */
  override async ofContent(uri: string): Promise<string> {
    return uri.replace(/^content:\/\/[^/]*/, 'file://');
  }
}
