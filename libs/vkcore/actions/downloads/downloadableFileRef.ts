/**
 * Describes a downloadable file by its name, addresses and types, each of which may be undefined.
 * The constructor copies just these five values from the object it's given, so other properties
 * are dropped and later changes to that object have no effect. The getters return the copied
 * values unchanged, without defaults.
 */
interface FileFacts {
  readonly name?: string | undefined;
  readonly url?: string | undefined;
  readonly downloadUrl?: string | undefined;
  readonly fileType?: string | undefined;
  readonly contentType?: string | undefined;
}

export class DownloadableFileRef {
  readonly name: string | undefined;
  readonly url: string | undefined;
  readonly downloadUrl: string | undefined;
  readonly fileType: string | undefined;
  readonly contentType: string | undefined;

  constructor({ name, url, downloadUrl, fileType, contentType }: FileFacts) {
    this.name = name;
    this.url = url;
    this.downloadUrl = downloadUrl;
    this.fileType = fileType;
    this.contentType = contentType;
  }

  getName(): string | undefined {
    return this.name;
  }

  getUrl(): string | undefined {
    return this.url;
  }

  getDownloadUrl(): string | undefined {
    return this.downloadUrl;
  }

  getFileType(): string | undefined {
    return this.fileType;
  }

  getContentType(): string | undefined {
    return this.contentType;
  }
}
