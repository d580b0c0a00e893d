import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import type { ConflictSet } from './conflicts.ts';

/** Somebody else changed the same values, and the company leaves it to the user whose stay. */
export class ConflictError extends VKCoreError {
  constructor(private readonly conflicts: ConflictSet) {
    super(VKCoreErrorCode.CONFLICT, `Somebody else has changed ${conflicts.keys().join(', ')} since`);
  }

  getConflicts(): ConflictSet {
    return this.conflicts;
  }
}
