import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import type { ConflictSet } from './conflicts.ts';
import { writeReasons } from './writeReasons.ts';

/** Somebody else changed the same values, and the company leaves it to the user whose stay. */
export class ConflictError extends VKCoreError {
  constructor(
    private readonly conflicts: ConflictSet,
    { attributes, children }: ResourceTypeDefinition,
  ) {
    const labels = conflicts.keys().map((name) => (attributes.get(name) ?? children.get(name))?.label ?? name);
    super(VKCoreErrorCode.CONFLICT, writeReasons.current.changedFields(labels.join(', ')));
  }

  getConflicts(): ConflictSet {
    return this.conflicts;
  }
}

/** Somebody else changed a record that is to be deleted, and the company leaves it to the user whether it goes. */
export class DeletionConflictError extends VKCoreError {
  constructor(cause: unknown) {
    super(VKCoreErrorCode.PRECONDITION_FAILED, writeReasons.current.changedRecord(), cause);
  }
}
