import { TimedDescrip } from './timedDescrip.ts';

/** A downloaded file of a record. */
export class AttachmentDescrip extends TimedDescrip {
  /** Id of the request for the list of attachments. -1 until it's stored. */
  urlId = -1;
  documentId = '';
  /** "attachment", or "avatar" for a record's picture. */
  type = '';
  resourceName = '';
  filePath = '';
  fileContentType = '';
  fileName = '';
  title = '';
  /** URL under which the device can show the file. Not stored. */
  nativeFilePath = '';

  getUrlId(): number {
    return this.urlId;
  }

  setUrlId(urlId: number): void {
    this.urlId = urlId;
  }

  getDocumentId(): string {
    return this.documentId;
  }

  setDocumentId(documentId: string): void {
    this.documentId = documentId;
  }

  getType(): string {
    return this.type;
  }

  setType(type: string): void {
    this.type = type;
  }

  getResourceName(): string {
    return this.resourceName;
  }

  setResourceName(resourceName: string): void {
    this.resourceName = resourceName;
  }

  getFilePath(): string {
    return this.filePath;
  }

  setFilePath(filePath: string): void {
    this.filePath = filePath;
  }

  getFileContentType(): string {
    return this.fileContentType;
  }

  setFileContentType(fileContentType: string): void {
    this.fileContentType = fileContentType;
  }

  getFileName(): string {
    return this.fileName;
  }

  setFileName(fileName: string): void {
    this.fileName = fileName;
  }

  getTitle(): string {
    return this.title;
  }

  setTitle(title: string): void {
    this.title = title;
  }

  getNativeFilePath(): string {
    return this.nativeFilePath;
  }

  setNativeFilePath(nativeFilePath: string): void {
    this.nativeFilePath = nativeFilePath;
  }
}
