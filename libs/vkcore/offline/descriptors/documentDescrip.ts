import { TimedDescrip } from './timedDescrip.ts';

export class DocumentDescrip extends TimedDescrip {
  documentId = '';
  documentName = '';
  filePath = '';

  getDocumentId(): string {
    return this.documentId;
  }

  setDocumentId(documentId: string): void {
    this.documentId = documentId;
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
