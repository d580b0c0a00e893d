/** Hands a file to another app of the phone. */
export interface FileOpener {
  /** Takes the device's URL of the file, and its media type. False when no app can open such files. */
  open(url: string, contentType: string): Promise<boolean>;
}
