import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import type { Row } from '../../model/row.ts';
import type { RecordValues } from '../../util/values.ts';
import type { ConflictSet } from './conflicts.ts';
import { writeReasons } from './writeReasons.ts';

/**
 * Returns the labels of attributes and child collections. The key and the name of a related record have the same one.
 * Values that users never see have none.
 */
const labelFields = ({ attributes, children }: ResourceTypeDefinition, names: readonly string[]) =>
  [...new Set(names.map((name) => (attributes.get(name) ?? children.get(name))?.label ?? name))]
    .filter(Boolean)
    .join(', ');

/** Another user has changed the same values, and the company's policy lets the user decide which to keep. */
export class ConflictError extends VKCoreError {
  constructor(
    private readonly conflicts: ConflictSet,
    type: ResourceTypeDefinition,
    /** The record as it is on the server. Undefined if only its items were read. */
    readonly server?: Row,
  ) {
    const deletions = [...conflicts.findDeletions().keys()];
    const changes = conflicts.findChanges();
    const reasons = writeReasons.current;
    const texts = [
      changes.length > 0 ? reasons.changedFields(labelFields(type, changes)) : [],
      deletions.length > 0 ? reasons.deletedItems(labelFields(type, deletions)) : [],
    ];
    super(VKCoreErrorCode.CONFLICT, texts.flat().join(' '));
  }

  getConflicts(): ConflictSet {
    return this.conflicts;
  }
}

/** Another user's changes of related records speak against a write. This user decides whether to send it anyway. */
export class DisputedWriteError extends VKCoreError {
  constructor(reason: string) {
    super(VKCoreErrorCode.PRECONDITION_FAILED, reason);
  }
}

/** Another user has changed a record that this user is deleting, and the company's policy lets this user decide. */
export class DeletionConflictError extends VKCoreError {
  constructor(
    /** The record as it is on the server. */
    readonly server: Row,
    /** Values that another user has changed, in the format of a conflict. Empty if unknown. */
    readonly serverValues: RecordValues,
    cause: unknown,
    /** Names of other records that refer to this one, and that another user has changed. */
    otherRecords: readonly string[] = [],
  ) {
    const { changedFields, changedRecord, linkedRecords } = writeReasons.current;
    const fields = labelFields(server.getDefinition().typeDefinition, Object.keys(serverValues));
    const reason = fields ? changedFields(fields) : changedRecord();
    super(
      VKCoreErrorCode.PRECONDITION_FAILED,
      otherRecords.length > 0 ? linkedRecords(otherRecords.join(', ')) : reason,
      cause,
    );
  }
}
