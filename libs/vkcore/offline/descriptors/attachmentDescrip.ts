import { withAccessors } from './accessors.ts';

class AttachmentFields {
  /** Id of the request for the list of attachments. -1 until it's stored. */
  urlId = -1;
  timestamp = 0;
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
}

/** A downloaded file of a record. */
export class AttachmentDescrip extends withAccessors(AttachmentFields) {}
