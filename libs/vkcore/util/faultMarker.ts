import { type ItemChange, mergeItemChanges } from './changes.ts';

const memberName = '@fault';

/**
 * Placeholder in a stored record for a child collection that is stored separately (a "fault"). It doesn't contain the
 * collection's values, so it must never be used as a value: check `isFaultMarker` wherever values are compared, merged
 * or sent.
 */
export interface FaultMarker {
  /** Changes to apply when the collection is restored. */
  readonly [memberName]: readonly ItemChange[];
}

export function createFaultMarker(pendingChanges: readonly ItemChange[] = []): FaultMarker {
  return { [memberName]: pendingChanges };
}

export function isFaultMarker(value: unknown): value is FaultMarker {
  return typeof value === 'object' && value !== null && memberName in value;
}

export function getPendingChanges(marker: FaultMarker): readonly ItemChange[] {
  return marker[memberName];
}

export function addPendingChanges(marker: FaultMarker, changes: readonly ItemChange[]): FaultMarker {
  return createFaultMarker(mergeItemChanges(getPendingChanges(marker), changes));
}
