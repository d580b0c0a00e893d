import type { model } from 'vkcore';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { Constants } from '../vocabulary/index.ts';

/** The records that the user came by. The last one belongs to the screen that is shown; a screen may have none. */
export type RowStack = readonly (model.Row | undefined)[];

const cache = () => ApplicationCacheService.getInstance();

/** Each change makes a new list, so that one can be told from a later one. */
export function getRowStack(): RowStack | undefined {
  return cache().get<RowStack>(Constants.NAVIGATION_ITEM_ROW);
}

export function setRowStack(stack: RowStack | undefined): void {
  if (stack) cache().set(Constants.NAVIGATION_ITEM_ROW, stack);
  else cache().delete(Constants.NAVIGATION_ITEM_ROW);
}

/** The record that the screen was opened for. */
export function getCurrentRow(): model.Row | undefined {
  return getRowStack()?.at(-1);
}

/** For a screen that goes on with another copy of its record. */
export function replaceCurrentRowInNavigationStack(row: model.Row): void {
  setRowStack([...(getRowStack() ?? []).slice(0, -1), row]);
}
