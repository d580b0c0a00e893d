/*
 * Declares plain fields, for which withAccessors generates the getters and setters.
 */
import { withAccessors } from './accessors.ts';

class DocumentFields {
  documentId = '';
  timestamp = 0;
  documentName = '';
  filePath = '';
}

/** A stored document. */
export class DocumentDescrip extends withAccessors(DocumentFields) {}
