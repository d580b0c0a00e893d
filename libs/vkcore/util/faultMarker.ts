import { type ItemChange, mergeItemChanges } from './changes.ts';

const memberName = '@fault';

/**
 * Stands in a stored record for a child collection that is kept apart from it. It says nothing of the collection, so it
 * must never count as a value: ask `isFaultMarker` wherever values are compared, merged or sent.
 */
export interface FaultMarker {
  /** Changes that wait for the collection to be put back. */
  readonly [memberName]: readonly ItemChange[];
}

export function createFaultMarker(waiting: readonly ItemChange[] = []): FaultMarker {
  return { [memberName]: waiting };
}

export function isFaultMarker(value: unknown): value is FaultMarker {
  return typeof value === 'object' && value !== null && memberName in value;
}

export function waitingChanges(marker: FaultMarker): readonly ItemChange[] {
  return marker[memberName];
}

export function addWaitingChanges(marker: FaultMarker, changes: readonly ItemChange[]): FaultMarker {
  return createFaultMarker(mergeItemChanges(waitingChanges(marker), changes));
}
