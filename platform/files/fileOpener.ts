/** Opens files in other apps of the phone. */
export interface FileOpener {
  /** Takes the device's URL of the file, and its media type. Returns false if no app can open such files. */
  open(url: string, contentType: string): Promise<boolean>;
}
