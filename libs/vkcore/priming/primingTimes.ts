import { Constants } from '../constants/index.ts';
import { isObject } from '../runtime/isObject.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

const minute = 60_000;
/**
 * Data that was read within this time isn't read again, for example after an interrupted run or a restart of the app.
 */
const freshFor = 30 * minute;
/** Data that the user hasn't opened for this long is no longer read in advance. */
const wantedFor = 14 * 24 * 60 * minute;

/** Key for the time of the last full run. All other keys are names of entities. */
const fullRun = '*';

function readTimes(): Record<string, number> {
  const times = WebStoreFactory.getLocalStore().get(Constants.TRAVERSAL_TIMES_KEY);
  return Object.fromEntries(Object.entries(isObject(times) ? times : {}).map(([name, time]) => [name, Number(time)]));
}

/**
 * Returns when an entity was last read completely. Without an entity, returns when the last full run ended. 0 means
 * never.
 */
export const getTraversalTime = (entity = fullRun): number => readTimes()[entity] ?? 0;

export function setTraversalTime(entity = fullRun): void {
  WebStoreFactory.getLocalStore().set(Constants.TRAVERSAL_TIMES_KEY, { ...readTimes(), [entity]: Date.now() });
}

/** Times in the future don't count, since the clock must have changed. */
export function isFresh(entity: string): boolean {
  const age = Date.now() - getTraversalTime(entity);
  return age >= 0 && age < freshFor;
}

/**
 * Whether to read a saved search or a record in advance. Depends on its last use, and on how often it was used since it
 * was last read.
 */
export const isWanted = (lastUse: number, count: number): boolean => count > 0 && Date.now() - lastUse < wantedFor;
