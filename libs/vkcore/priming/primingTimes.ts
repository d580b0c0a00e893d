import { Constants } from '../constants/index.ts';
import { isObject } from '../runtime/isObject.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

const minute = 60_000;
/** For that long, what was read is good enough: a run that was interrupted, or an app that is started again, passes it over. */
const freshFor = 30 * minute;
/** What the user has not opened for that long is no longer read ahead. */
const wantedFor = 14 * 24 * 60 * minute;

/** Stands beside the names of the entities. */
const fullRun = '*';

function readTimes(): Record<string, number> {
  const times = WebStoreFactory.getLocalStore().get(Constants.TRAVERSAL_TIMES_KEY);
  return Object.fromEntries(Object.entries(isObject(times) ? times : {}).map(([name, time]) => [name, Number(time)]));
}

/** When an entity was last read whole, or else when the last full run ended. 0 for never. */
export const getTraversalTime = (entity = fullRun): number => readTimes()[entity] ?? 0;

export function setTraversalTime(entity = fullRun): void {
  WebStoreFactory.getLocalStore().set(Constants.TRAVERSAL_TIMES_KEY, { ...readTimes(), [entity]: Date.now() });
}

/** A time ahead of the clock says nothing. */
export function isFresh(entity: string): boolean {
  const age = Date.now() - getTraversalTime(entity);
  return age >= 0 && age < freshFor;
}

/** Whether a saved search or a record is read ahead, by its last use and its uses since it was last read. */
export const isWanted = (time: number, count: number): boolean => count > 0 && Date.now() - time < wantedFor;
