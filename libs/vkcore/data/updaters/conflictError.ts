import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import type { Row } from '../../model/row.ts';
import type { ConflictSet } from './conflicts.ts';
import { writeReasons } from './writeReasons.ts';

/** Another user has changed the same values, and the company's policy lets the user decide which to keep. */
export class ConflictError extends VKCoreError {
  constructor(
    private readonly conflicts: ConflictSet,
    { attributes, children }: ResourceTypeDefinition,
  ) {
    const deletions = [...conflicts.findDeletions().keys()];
    const changes = conflicts.findChanges();
    // The key and the name of a related record have the same label.
    const label = (names: readonly string[]) =>
      [...new Set(names.map((name) => (attributes.get(name) ?? children.get(name))?.label ?? name))].join(', ');
    const reasons = writeReasons.current;
    const texts = [
      changes.length > 0 ? reasons.changedFields(label(changes)) : [],
      deletions.length > 0 ? reasons.deletedItems(label(deletions)) : [],
    ];
    super(VKCoreErrorCode.CONFLICT, texts.flat().join(' '));
  }

  getConflicts(): ConflictSet {
    return this.conflicts;
  }
}

/** Another user has changed a record that this user is deleting, and the company's policy lets this user decide. */
export class DeletionConflictError extends VKCoreError {
  constructor(
    /** The record as it is on the server. */
    readonly server: Row,
    cause: unknown,
  ) {
    super(VKCoreErrorCode.PRECONDITION_FAILED, writeReasons.current.changedRecord(), cause);
  }
}
