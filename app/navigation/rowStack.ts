import type { model } from 'vkcore';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { Constants } from '../vocabulary/index.ts';

/**
 * Records of the screens that the user came through. The last one belongs to the current screen. Undefined for screens
 * without a record.
 */
export type RowStack = readonly (model.Row | undefined)[];

const cache = () => ApplicationCacheService.getInstance();

/** Each change creates a new list, so that callers can detect later changes. */
export function getRowStack(): RowStack | undefined {
  return cache().get<RowStack>(Constants.NAVIGATION_ITEM_ROW);
}

export function setRowStack(stack: RowStack | undefined): void {
  if (stack) cache().set(Constants.NAVIGATION_ITEM_ROW, stack);
  else cache().delete(Constants.NAVIGATION_ITEM_ROW);
}

/** Returns the record that the current screen was opened for. */
export function getCurrentRow(): model.Row | undefined {
  return getRowStack()?.at(-1);
}

/** Call this when a screen continues with another copy of its record. */
export function replaceCurrentRowInNavigationStack(row: model.Row): void {
  setRowStack([...(getRowStack() ?? []).slice(0, -1), row]);
}
