import type { LegendItem, LegendOptions } from './legendOptions.ts';

/** Undefined for an item without an ID or text. */
export function getItemCategory({ id, text }: LegendItem): string | undefined {
  return id === undefined || id === null ? text : String(id);
}

export function isItemHidden({ hiddenCategories = [] }: LegendOptions, item: LegendItem): boolean {
  const category = getItemCategory(item);
  return item.categoryVisibility === 'hidden' || (category !== undefined && hiddenCategories.includes(category));
}

/** Whether clicking an item hides or shows its category. */
export const areItemsToggles = ({ hideAndShowBehavior = 'off' }: LegendOptions) =>
  hideAndShowBehavior !== 'none' && hideAndShowBehavior !== 'off';

export function isItemDrillable({ drilling = 'off' }: LegendOptions, item: LegendItem): boolean {
  return item.drilling === 'on' || (drilling === 'on' && item.drilling !== 'off');
}
