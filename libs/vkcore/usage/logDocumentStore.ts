import { NamedDocumentStore } from '../stores/namedDocumentStore.ts';

/** The log as documents: under the time of writing in milliseconds, one entry line or a list of them. */
export class LogDocumentStore extends NamedDocumentStore {
  constructor() {
    super('logDocumentStore');
  }
}
