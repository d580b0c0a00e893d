export class DocumentDescrip {
  documentId = '';
  timestamp = 0;
  documentName = '';
  filePath = '';

  getDocumentId(): string {
    return this.documentId;
  }

  setDocumentId(documentId: string): void {
    this.documentId = documentId;
  }

  getTimestamp(): number {
    return this.timestamp;
  }

  setTimestamp(timestamp: number): void {
    this.timestamp = timestamp;
  }

  getDocumentName(): string {
    return this.documentName;
  }

  setDocumentName(documentName: string): void {
    this.documentName = documentName;
  }

  getFilePath(): string {
    return this.filePath;
  }

  setFilePath(filePath: string): void {
    this.filePath = filePath;
  }
}
