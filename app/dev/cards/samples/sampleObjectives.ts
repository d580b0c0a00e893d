/*
 * Makes objectives for the objective picker and can fill the store with the meanings of their
 * codes.
 */
import { observable } from 'kxs/kxobservable';
import { state } from 'vkcore';
import type { Objective } from '../../../kestrix-composites/kx-vkm/objective-picker/index.ts';
import { sampleField } from './sampleItems.ts';

interface ObjectiveDetails {
  readonly code?: unknown;
  readonly meaning?: string;
  readonly isCompleted?: boolean;
}

/**
 * Without a meaning, the code itself becomes the tertiary value. The key is a new random UUID on
 * each call, so two objectives with the same text still have different keys.
 */
export const sampleObjective = (
  text: string,
  { code, meaning, isCompleted = false }: ObjectiveDetails = {},
): Objective => ({
  itemKey: { name: 'ObjectiveId', value: observable(crypto.randomUUID()) },
  primaryItem: sampleField(text),
  secondaryItem: sampleField(isCompleted),
  tertiaryItem: { ...sampleField(code), value: observable(meaning ?? code) },
});

/** Puts the meanings of objective codes into the store, as if a screen had fetched them. */
export function publishObjectiveCodes(resource: string, meanings: Readonly<Record<string, string>>): void {
  // The pair A1: 'Price' becomes { LookupCode: 'A1', Meaning: 'Price' }.
  const data = Object.entries(meanings).map(([LookupCode, Meaning]) => ({ LookupCode, Meaning }));
  state.store.dispatch({ type: 'FETCH_LOV_SUCCESS', resource, path: 'ActivityObjectives.ObjectiveCode', data });
}
