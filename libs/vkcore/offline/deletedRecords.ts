import { getRealTypeOfResource } from '../definition/resourceNames.ts';
import type { Row } from '../model/row.ts';
import { Runtime } from '../runtime/runtime.ts';
import { indexLag } from './newRecords.ts';

/** Records that were deleted from this device, or are about to be. The search service still finds them for a while. */
export class DeletedRecords {
  readonly #times = new Map<string, number>();

  static get current(): DeletedRecords {
    return Runtime.current.getOfUser(DeletedRecords);
  }

  add(objectType: string, primaryKey: unknown): void {
    this.#times.set(nameRecord(objectType, primaryKey), performance.now());
  }

  /** Call this if the record wasn't deleted. */
  remove(objectType: string, primaryKey: unknown): void {
    this.#times.delete(nameRecord(objectType, primaryKey));
  }

  /** Adds the record of a deletion, unless the company's policy has kept the record because of a conflict. */
  addUnlessKept(objectType: string, row: Row): void {
    if (row.getConflictValues()) this.remove(objectType, row.getPrimaryKeyValue());
    else this.add(objectType, row.getPrimaryKeyValue());
  }

  /** Whether the search service may not know about the deletion yet. */
  has(objectType: string, primaryKey: unknown): boolean {
    const time = this.#times.get(nameRecord(objectType, primaryKey));
    return time !== undefined && performance.now() - time < indexLag;
  }
}

/**
 * Returns the same text for all resources that share the record's real type, because a record can also be known by an
 * alias. Records of different types can have the same key.
 */
export const nameRecord = (objectType: string, primaryKey: unknown) =>
  `${getRealTypeOfResource(objectType)} ${primaryKey}`;
