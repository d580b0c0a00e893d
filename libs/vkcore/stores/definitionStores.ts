/*
 * Both classes pass the inherited deletion through `nothingOnFailure` and turn a missing result
 * into false, so callers get a boolean either way.
 */
import { JsonFileStore } from './jsonFileStore.ts';
import { NamedDocumentStore } from './namedDocumentStore.ts';
import { nothingOnFailure } from './nothingOnFailure.ts';

/** Application definitions and settings: what cannot be deleted counts as not there. */
export class DefinitionDocumentStore extends NamedDocumentStore {
  override async delete(key: string): Promise<boolean> {
    return (await nothingOnFailure(this.storeName, () => super.delete(key))) ?? false;
  }
}

/**
 * Applies the same rule to definitions stored as files, with the folder's name in place of the
 * store's.
 */
export class DefinitionFileStore extends JsonFileStore {
  override async delete(key: string): Promise<boolean> {
    return (await nothingOnFailure(this.dirName, () => super.delete(key))) ?? false;
  }
}
