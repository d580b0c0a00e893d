import { JsonFileStore } from './jsonFileStore.ts';
import { NamedDocumentStore } from './namedDocumentStore.ts';

async function falseOnFailure(removal: Promise<boolean>): Promise<boolean> {
  try {
    return await removal;
  } catch {
    return false;
  }
}

/** Application definitions and settings: what cannot be deleted counts as not there. */
export class DefinitionDocumentStore extends NamedDocumentStore {
  override delete(key: string): Promise<boolean> {
    return falseOnFailure(super.delete(key));
  }
}

export class DefinitionFileStore extends JsonFileStore {
  override delete(key: string): Promise<boolean> {
    return falseOnFailure(super.delete(key));
  }
}
